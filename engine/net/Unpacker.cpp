/*
 * Unpacks a gzip stream piece by piece with zlib, which keeps its state between calls of Take, and
 * hands the result to a sink in blocks of at most 64 KiB.
 */
#include "engine/net/Unpacker.h"

#include <zlib.h>

#include <array>

namespace engine {

struct Unpacker::Stream : z_stream {};

Unpacker::Unpacker() : stream_(new Stream()) {
    constexpr int gzip = 16;
    inflateInit2(stream_.get(), MAX_WBITS + gzip);
}
Unpacker::~Unpacker() { inflateEnd(stream_.get()); }

bool Unpacker::Take(std::span<const uint8_t> packed, const Sink& sink) {
    std::array<uint8_t, 65536> block;
    stream_->next_in = const_cast<uint8_t*>(packed.data());
    stream_->avail_in = uInt(packed.size());
    // What follows the end is ignored.
    while (!isWhole_) {
        stream_->next_out = block.data();
        stream_->avail_out = uInt(block.size());
        int result = inflate(stream_.get(), Z_NO_FLUSH);
        // Z_BUF_ERROR only says that no progress was possible, as when the input ended just as the
        // last block was filled.
        if (result != Z_OK && result != Z_STREAM_END && result != Z_BUF_ERROR) return false;
        isWhole_ = result == Z_STREAM_END;
        size_t count = block.size() - stream_->avail_out;
        if (count > 0 && !sink(std::span(block).first(count))) return false;
        // A full block may leave more output inside zlib; room left over means the input is used
        // up.
        if (stream_->avail_out > 0) break;
    }
    return true;
}

}  // namespace engine
