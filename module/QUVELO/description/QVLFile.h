#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <vector>

#include "engine/base/Answer.h"
#include "engine/graphics/Mesh.h"

/// A file of typed blocks, in which the avatar's shapes lie.
class QVLFile {
public:
    enum class BlockType : uint16_t {
        Unknown,
        Header,
        FloatProperty = 10,
        StringProperty = 11,
        BlendShape = 100
    };
    struct Block {
        BlockType type = BlockType::Unknown;
        /// Of a shape, or the key of a property.
        std::string name;
        float number = 0;
        std::string text;
        engine::Shape shape;
        /// Where the shape's corners lie in the file that it was read from.
        uint32_t dataOffset = 0;
        uint32_t dataLength = 0;
    };
    uint16_t Version = 0;
    /// Unknown ones are there, empty.
    std::vector<Block> Blocks;

    /// Without the data shapes have a name and a place, but no corners.
    static engine::Result<QVLFile> Read(std::span<const uint8_t> file, bool readData = true);
    /// An error for names above 255 bytes and corners above 65535, which the format can't hold.
    engine::Result<std::vector<uint8_t>> Write() const;
};
