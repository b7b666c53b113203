#pragma once

#include <cstdint>
#include <filesystem>
#include <string>

#include "engine/base/Answer.h"

namespace engine {

/// The one place that makes room on a full disk: it drops what can be loaded again and isn't in use. Any thread.
class DiskRoom {
public:
    using Path = std::filesystem::path;

    /// Below the cache: all of its files can be loaded again at any time. A constant outside of functions.
    ///
    ///     const engine::DiskRoom::Spare bundles("bundles");
    class Spare {
    public:
        explicit Spare(std::string folder);
    };
    /// While it lives, that file stays.
    class Use {
    public:
        explicit Use(Path file);
        ~Use();
        Use(const Use&) = delete;

    private:
        Path file_;
    };

    /// For whoever has found no room for so many bytes, and tries once more then. False: the phone is full.
    static bool Make(uint64_t bytes);
    /// Whether something failed for want of room.
    static bool IsMissing(const Error& error);
};

namespace detail {
/// For tests: a disk that takes so many bytes more; negative: the real one.
void SetDiskRoom(int64_t bytes);
/// False with errno when the test's disk is full.
bool TakeDiskRoom(size_t bytes);
}  // namespace detail

}  // namespace engine
