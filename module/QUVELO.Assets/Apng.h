#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "engine/graphics/Image.h"

namespace Quvelo::APNG {

/// Pictures in a row as one PNG that moves. Their pixels are packed once, as for still ones.
class APNGEncoder {
public:
    static constexpr std::array<uint8_t, 8> Signature{0x89, 'P', 'N', 'G', '\r', '\n', 0x1A, '\n'};

    struct Chunk {
        /// Four letters.
        std::string ChunkType;
        std::vector<uint8_t> ChunkData;

        void Write(std::vector<uint8_t>& file) const;
        /// The data of the first one of that type. Throws std::invalid_argument for what is no PNG and
        /// std::length_error for a broken one.
        static std::optional<std::vector<uint8_t>> GetChunk(std::string_view chunkType,
                                                            std::span<const uint8_t> png);
        static std::vector<Chunk> ReadAll(std::span<const uint8_t> png);
    };

    /// Of equal size and format. It plays for ever. Empty without pictures.
    static std::vector<uint8_t> Encode(const std::vector<engine::Image>& pictures,
                                       double framesPerSecond);
};

}  // namespace Quvelo::APNG
