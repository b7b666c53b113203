/*
 * Reads a marked file of typed blocks. After the mark come the version at byte 6, the number of
 * blocks at byte 8 and the blocks from byte 12, each telling its own length. Reads of values and
 * texts go through Part, which throws at the file's end, and Read turns that into an Error.
 */
#include "module/QUVELO/QVLFile.h"

#include <cstring>
#include <stdexcept>

#include "engine/base/Binary.h"

namespace {

using Bytes = std::span<const uint8_t>;
using engine::Vector3;

// A corner number of 2 bytes and three vectors of 12 bytes each.
constexpr size_t bytesPerCorner = 38;

Bytes Part(Bytes file, size_t from, size_t length) {
    // Checked in this order, the subtraction can't wrap, and no sum is formed that could. Of 10
    // bytes, 5 from place 8 are refused, since 2 are left.
    if (from > file.size() || length > file.size() - from) {
        throw std::length_error("the file ends early");
    }
    return file.subspan(from, length);
}

/// A byte with the length before it.
std::string ShortText(Bytes header, size_t& at) {
    size_t length = Part(header, at, 1)[0];
    Bytes text = Part(header, at + 1, length);
    // Moves on to what follows the text: 4 letters at place 6 leave it at 11.
    at += 1 + length;
    return {text.begin(), text.end()};
}

template <typename T>
T Value(Bytes bytes, size_t at) {
    T value;
    // Copied because values may lie at any place, such as a vector at byte 2, where a direct read
    // would be misaligned.
    std::memcpy(static_cast<void*>(&value), Part(bytes, at, sizeof value).data(), sizeof value);
    return value;
}

void ReadShape(Bytes data, engine::Shape& shape) {
    // A remainder too short for a corner is left out: 100 bytes give 2 corners.
    for (; data.size() >= bytesPerCorner; data = data.subspan(bytesPerCorner)) {
        shape.corners.push_back(Value<uint16_t>(data, 0));
        shape.positions.push_back(Value<Vector3>(data, 2));
        shape.normals.push_back(Value<Vector3>(data, 14));
        shape.tangents.push_back(Value<Vector3>(data, 26));
    }
}

}  // namespace

engine::Result<QVLFile> QVLFile::Read(Bytes bytes) {
    try {
        QVLFile file;
        if (!engine::BinaryReader::HasMark(bytes, "QUVELO")) {
            return engine::Error{"Invalid Header Signature"};
        }
        file.Version = Value<uint16_t>(bytes, 6);
        auto count = Value<uint32_t>(bytes, 8);
        size_t place = 12;
        for (uint32_t i = 0; i < count; ++i) {
            auto length = Value<uint32_t>(bytes, place + 2);
            // Type and length alone take 6 bytes. A length of 0 would also keep the loop at the
            // same place.
            if (length < 6) throw std::length_error("a block is too short");
            Bytes header = Part(bytes, place, length);
            Block block;
            block.type = BlockType(Value<uint16_t>(header, 0));
            size_t at = 6;
            if (block.type == BlockType::BlendShape) {
                // Place and length of the shape's data come before the name here, so the name
                // begins at 14.
                at = 14;
                block.name = block.shape.name = ShortText(header, at);
                // The data's place counts from the beginning of the file, not of the block.
                ReadShape(Part(bytes, Value<uint32_t>(header, 6), Value<uint32_t>(header, 10)),
                          block.shape);
            } else if (block.type == BlockType::FloatProperty) {
                block.name = ShortText(header, at);
                block.number = Value<float>(header, at);
            } else if (block.type == BlockType::StringProperty) {
                block.name = ShortText(header, at);
                Bytes text = Part(header, at + 4, Value<uint32_t>(header, at));
                block.text.assign(text.begin(), text.end());
            }
            // Blocks of other types are kept too, with nothing but their type.
            file.Blocks.push_back(std::move(block));
            place += length;
        }
        return file;
    } catch (const std::length_error& error) {
        return engine::Error{error.what()};
    }
}
