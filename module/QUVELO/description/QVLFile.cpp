/*
 * Reads and writes a binary file of typed blocks: a 12-byte file header, then the block headers,
 * then the corner data of the shapes. A shape's header holds the offset and length of its data, so
 * Read can jump there, or leave the data out, while it steps through the headers. Write therefore
 * has to know the length of all headers before it writes the first. Part checks the ranges that
 * are read, and a std::length_error from it or from the writing helpers becomes an engine::Error
 * in Read or Write.
 */
#include "module/QUVELO/description/QVLFile.h"

#include <cstring>
#include <stdexcept>

#include "engine/base/Binary.h"

namespace {

using Bytes = std::span<const uint8_t>;
using engine::Vector3;

// A 16-bit index and three vectors of 12 bytes: 2 + 3 * 12.
constexpr size_t bytesPerCorner = 38;

Bytes Part(Bytes file, size_t from, size_t length) {
    // Subtracting only after the first test keeps the difference from wrapping below zero, and
    // there is no sum of from and length that could overflow.
    if (from > file.size() || length > file.size() - from) {
        throw std::length_error("the file ends early");
    }
    return file.subspan(from, length);
}

/// A byte with the length before it.
std::string ShortText(Bytes header, size_t& at) {
    size_t length = Part(header, at, 1)[0];
    Bytes text = Part(header, at + 1, length);
    at += 1 + length;
    return {text.begin(), text.end()};
}

template <typename T>
T Value(Bytes bytes, size_t at) {
    T value;
    // Copied because values may lie unaligned: a corner's position starts at its byte 2.
    std::memcpy(static_cast<void*>(&value), Part(bytes, at, sizeof value).data(), sizeof value);
    return value;
}

void ReadShape(Bytes data, engine::Shape& shape) {
    size_t corners = data.size() / bytesPerCorner;
    shape.indices.reserve(corners);
    for (auto* list : {&shape.positions, &shape.normals, &shape.tangents}) list->reserve(corners);
    // Fewer than 38 bytes at the end are left out: 80 bytes give two corners.
    for (; data.size() >= bytesPerCorner; data = data.subspan(bytesPerCorner)) {
        shape.indices.push_back(Value<uint16_t>(data, 0));
        shape.positions.push_back(Value<Vector3>(data, 2));
        shape.normals.push_back(Value<Vector3>(data, 14));
        shape.tangents.push_back(Value<Vector3>(data, 26));
    }
}

// --- Writing ---------------------------------------------------------------------------------------

constexpr size_t blockStart = 6;

void AddText(engine::BinaryWriter& write, const std::string& text) {
    for (char letter : text) write(letter);
}
void AddShortText(engine::BinaryWriter& write, const std::string& text) {
    if (text.size() > 255) throw std::length_error("a name is too long: " + text);
    write(uint8_t(text.size()));
    AddText(write, text);
}

// Must equal what Write puts out for the block, or the data offsets and the step to the next block
// go wrong. A number named "k" takes 6 + 1 + 1 + 4 = 12 bytes, a shape named "a" 6 + 8 + 1 + 1 =
// 16.
size_t HeaderLength(const QVLFile::Block& block) {
    constexpr size_t nameLength = 1;
    switch (block.type) {
        case QVLFile::BlockType::BlendShape: return blockStart + 8 + nameLength + block.name.size();
        case QVLFile::BlockType::FloatProperty:
            return blockStart + nameLength + block.name.size() + sizeof(float);
        case QVLFile::BlockType::StringProperty:
            return blockStart + nameLength + block.name.size() + 4 + block.text.size();
        default: return blockStart;
    }
}

void AddShape(engine::BinaryWriter& write, const engine::Shape& shape) {
    // Missing entries become zero vectors, so each index yields the 38 bytes that Write has
    // counted for it.
    auto change = [](const std::vector<Vector3>& list, size_t i) {
        return i < list.size() ? list[i] : Vector3{0, 0, 0};
    };
    for (size_t i = 0; i < shape.indices.size(); ++i) {
        // Cast to 16 bits, 70000 would turn into 4464 without notice.
        if (shape.indices[i] > 0xFFFF) throw std::length_error("a shape has too many corners");
        write(uint16_t(shape.indices[i]));
        write(change(shape.positions, i));
        write(change(shape.normals, i));
        write(change(shape.tangents, i));
    }
}

}  // namespace

engine::Result<std::vector<uint8_t>> QVLFile::Write() const {
    try {
        engine::BinaryWriter write("QUVELO");
        write(Version);
        write(uint32_t(Blocks.size()));
        // Corner data begins behind all headers: after 12 bytes of file header and blocks of 16,
        // 12, 6 and 16 bytes, the first shape's lies at 62.
        size_t data = write.bytes.size();
        for (const Block& block : Blocks) data += HeaderLength(block);
        for (const Block& block : Blocks) {
            write(block.type);
            write(uint32_t(HeaderLength(block)));
            if (block.type == BlockType::BlendShape) {
                size_t length = block.shape.indices.size() * bytesPerCorner;
                write(uint32_t(data));
                write(uint32_t(length));
                data += length;
                AddShortText(write, block.name);
            } else if (block.type == BlockType::FloatProperty) {
                AddShortText(write, block.name);
                write(block.number);
            } else if (block.type == BlockType::StringProperty) {
                AddShortText(write, block.name);
                write(uint32_t(block.text.size()));
                AddText(write, block.text);
            }
        }
        // Must keep the order in which the offsets were handed out above.
        for (const Block& block : Blocks) {
            if (block.type == BlockType::BlendShape) AddShape(write, block.shape);
        }
        return std::move(write.bytes);
    } catch (const std::length_error& error) {
        return engine::Error{error.what()};
    }
}

engine::Result<QVLFile> QVLFile::Read(Bytes bytes, bool readData) {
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
            // With a length of 0 the place would stand still, and the same block would be read
            // again up to count times.
            if (length < 6) throw std::length_error("a block is too short");
            // Limited to the block, so a wrong text length can't reach into the next one.
            Bytes header = Part(bytes, place, length);
            Block block;
            block.type = BlockType(Value<uint16_t>(header, 0));
            size_t at = 6;
            if (block.type == BlockType::BlendShape) {
                at = 14;
                block.name = block.shape.name = ShortText(header, at);
                block.dataOffset = Value<uint32_t>(header, 6);
                block.dataLength = Value<uint32_t>(header, 10);
                // Checked even without readData, so a cut file is an error in both cases.
                Bytes data = Part(bytes, block.dataOffset, block.dataLength);
                if (readData) ReadShape(data, block.shape);
            } else if (block.type == BlockType::FloatProperty) {
                block.name = ShortText(header, at);
                block.number = Value<float>(header, at);
            } else if (block.type == BlockType::StringProperty) {
                block.name = ShortText(header, at);
                Bytes text = Part(header, at + 4, Value<uint32_t>(header, at));
                block.text.assign(text.begin(), text.end());
            }
            file.Blocks.push_back(std::move(block));
            place += length;
        }
        return file;
    } catch (const std::length_error& error) {
        return engine::Error{error.what()};
    }
}
