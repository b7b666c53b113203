/*
 * Turns shapes into a block file, packs it with gzip and puts a mark of 32 characters before it.
 * Each shape is copied into a block and rounded there, so the caller's stay as they are. The mark
 * is made from the bytes before packing, so it follows the content and not the compression.
 */
#include "tools/make-content/figure/ShapeFile.h"

#include <zlib.h>

#include <algorithm>
#include <stdexcept>

#include "engine/base/Hash.h"
#include "module/QUVELO/description/QVLFile.h"

namespace {

constexpr size_t prefix = 32;

std::vector<uint8_t> Packed(std::span<const uint8_t> bytes) {
    z_stream stream{};
    constexpr int gzip = 15 + 16;
    deflateInit2(&stream, 6, Z_DEFLATED, gzip, 9, Z_DEFAULT_STRATEGY);
    // The bound covers the worst case, so a single call with Z_FINISH has room for everything.
    std::vector<uint8_t> packed(prefix + deflateBound(&stream, bytes.size()));
    stream.next_in = const_cast<uint8_t*>(bytes.data());
    stream.avail_in = uint32_t(bytes.size());
    stream.next_out = packed.data() + prefix;
    stream.avail_out = uint32_t(packed.size() - prefix);
    int result = deflate(&stream, Z_FINISH);
    packed.resize(prefix + stream.total_out);
    // Comes before the check, so that a failure frees the stream too.
    deflateEnd(&stream);
    if (result != Z_STREAM_END) throw std::runtime_error("can't pack the shapes");
    // Tells copies of these shapes from those of others.
    std::string mark =
        engine::Hash::Md5({reinterpret_cast<const char*>(bytes.data()), bytes.size()});
    std::copy_n(mark.begin(), prefix, packed.begin());
    return packed;
}

/// Numbers with few digits pack better.
void Round(std::vector<engine::Vector3>& list, float step) {
    for (engine::Vector3& each : list) each = glm::round(each / step) * step;
}

}  // namespace

std::vector<uint8_t> ShapeFile(std::span<const engine::Shape> shapes) {
    QVLFile file{.Version = 1};
    for (const engine::Shape& shape : shapes) {
        file.Blocks.push_back(
            {.type = QVLFile::BlockType::BlendShape, .name = shape.name, .shape = shape});
        // Both steps are powers of two, so rounded numbers end in zero bits.
        constexpr float finest = 1 / 262144.0F;
        constexpr float turns = 1 / 512.0F;
        Round(file.Blocks.back().shape.positions, finest);
        Round(file.Blocks.back().shape.normals, turns);
    }
    return Packed(*file.Write());
}
