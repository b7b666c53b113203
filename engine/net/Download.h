#pragma once

#include <filesystem>
#include <memory>
#include <optional>

#include "engine/net/Http.h"

namespace engine {

struct DownloadRequest {
    std::string url;
    std::filesystem::path file;
    HttpHeaders headers;
    /// Compared before the file gets its name, where they are known.
    std::optional<int64_t> size;
    std::optional<uint32_t> crc32;
    /// Each version has a place of its own: what lies there is a part of this one.
    bool isOwnPlace = false;
    std::shared_ptr<HttpProgress> progress;
    float silenceTimeout = 60;
};

/// Brings a file to the disk. Until it is whole it lies beside its place with ".part" at its end, and a
/// later download goes on from there when the server allows it and still has the same version.
class Download {
public:
    /// The file's path.
    static Answer<std::filesystem::path> Start(DownloadRequest request);
};

}  // namespace engine
