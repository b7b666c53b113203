#pragma once

#include <cstdint>
#include <span>
#include <string_view>

namespace engine {

/// How much memory a file takes once it is read, for kinds whose files say so at their beginning. A static variable of
/// the kind's .cpp.
struct FileWeight {
    using Weigh = uint64_t (*)(std::span<const uint8_t> file);

    /// With the point: ".png".
    FileWeight(std::string_view ending, Weigh weigh);
    /// Of other kinds as much as the file has. Any thread.
    static uint64_t Of(std::string_view path, std::span<const uint8_t> file);
};

}  // namespace engine
