/*
 * Turns shapes into the bytes of a gzip-packed file. ShapeFile writes a short start, then one
 * header for each shape, then the corners of all shapes in the same order. Headers hold offsets
 * into the unpacked bytes, so the sizes of all headers are added up before the first is written.
 * Packed compresses the result and leaves 32 zero bytes in front.
 */
#include "tools/make-content/ShapeFile.h"

#include <zlib.h>

#include <stdexcept>

#include "engine/base/Binary.h"

using engine::Vector3;

namespace {

constexpr uint16_t shapeBlock = 100;
// A corner's number takes 2 bytes and its three vectors 12 each: 2 + 3 * 12.
constexpr uint32_t bytesPerCorner = 38;
constexpr size_t prefix = 32;

std::vector<uint8_t> Packed(std::span<const uint8_t> bytes) {
    z_stream stream{};
    constexpr int gzip = 15 + 16;
    deflateInit2(&stream, 6, Z_DEFLATED, gzip, 9, Z_DEFAULT_STRATEGY);
    // deflateBound gives room for the worst case, so a single call with Z_FINISH can complete the
    // stream.
    std::vector<uint8_t> packed(prefix + deflateBound(&stream, bytes.size()));
    stream.next_in = const_cast<uint8_t*>(bytes.data());
    stream.avail_in = uint32_t(bytes.size());
    stream.next_out = packed.data() + prefix;
    stream.avail_out = uint32_t(packed.size() - prefix);
    int result = deflate(&stream, Z_FINISH);
    packed.resize(prefix + stream.total_out);
    deflateEnd(&stream);
    if (result != Z_STREAM_END) throw std::runtime_error("can't pack the shapes");
    return packed;
}

}  // namespace

std::vector<uint8_t> ShapeFile(std::span<const engine::Shape> shapes) {
    // The fixed fields take 2 + 4 + 4 + 4 + 1 bytes; the name follows, and its length must fit in
    // one byte.
    auto headerOf = [](const engine::Shape& shape) { return uint32_t(15 + shape.name.size()); };
    engine::BinaryWriter write("QUVELO");
    write(uint16_t(1));
    write(uint32_t(shapes.size()));
    // The start takes 6 + 2 + 4 bytes. With a single shape named "smile" the header has 20, so its
    // corners begin at 32.
    uint32_t at = 12;
    for (const engine::Shape& shape : shapes) at += headerOf(shape);
    for (const engine::Shape& shape : shapes) {
        auto length = uint32_t(shape.corners.size()) * bytesPerCorner;
        write(shapeBlock);
        write(headerOf(shape));
        write(at);
        write(length);
        write(uint8_t(shape.name.size()));
        for (char letter : shape.name) write(letter);
        at += length;
    }
    for (const engine::Shape& shape : shapes) {
        for (size_t i = 0; i < shape.corners.size(); ++i) {
            write(uint16_t(shape.corners[i]));
            write(shape.positions[i]);
            write(shape.normals[i]);
            write(Vector3());
        }
    }
    return Packed(write.bytes);
}
