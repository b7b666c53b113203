#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <span>

namespace engine {

/// Unpacks gzip as it comes. Any thread, one at a time.
class Unpacker {
public:
    Unpacker();
    ~Unpacker();
    Unpacker(const Unpacker&) = delete;

    using Sink = std::function<bool(std::span<const uint8_t> chunk)>;
    /// False for what is no gzip, and when the sink says so.
    bool Take(std::span<const uint8_t> packed, const Sink& sink);
    /// Whether the end was among it.
    bool IsWhole() const { return isWhole_; }

private:
    struct Stream;
    std::unique_ptr<Stream> stream_;
    bool isWhole_ = false;
};

}  // namespace engine
