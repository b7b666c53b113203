#pragma once

#include "engine/base/Files.h"

namespace engine {

/// A file that is written as its bytes come; a full disk makes room for them. Any thread, one at a time.
class GrowingFile {
public:
    enum class From : uint8_t { Beginning, End };

    GrowingFile(const Files::Path& path, From from);
    ~GrowingFile();
    GrowingFile(const GrowingFile&) = delete;

    /// The first fault stays: nothing is written behind it.
    Result<> Write(std::span<const uint8_t> bytes);

private:
    int file_;
    Error fault_;
};

}  // namespace engine
