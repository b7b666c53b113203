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
    /// Deletes thumbnails and previews when there are too many; on a worker.
    static void AutoClearCache();
};

}  // namespace QuveloHesparo
