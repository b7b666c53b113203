#pragma once

#include <filesystem>
#include <string>

#include "engine/base/Answer.h"

namespace QuveloHesparo {

/// Pictures and videos of the store that are kept on the phone. Services name them, so a name leads to no other place.
class VLogFiles {
public:
    enum class Kind : uint8_t { Thumbnail, Preview, Template };

    /// The kept file, else the address.
    static std::string Find(Kind kind, const std::string& name);
    /// The file; brought and kept when it isn't there yet.
    static engine::Answer<std::filesystem::path> Bring(Kind kind, const std::string& name);
    /// Also when it is there: the user may have changed it since.
    static engine::Answer<std::filesystem::path> BringAnew(Kind kind, const std::string& name);
    /// Deletes what is too much, the oldest first, and nothing that was brought since the application began. On a worker.
    static void AutoClearCache();
};

}  // namespace QuveloHesparo
