#pragma once

#include <array>
#include <cstdint>
#include <span>

#include "engine/graphics/Image.h"

namespace engine {

/// The colours of one picture of a GIF: 255 that fit it, and a last one for what is transparent.
struct Palette {
    static constexpr uint8_t transparent = 255;
    /// 0xAARRGGBB.
    std::array<uint32_t, 256> colors{};
    /// By the five upper bits of red, green and blue.
    std::array<uint8_t, 32768> places{};

    explicit Palette(const Image& picture);
    uint8_t PlaceOf(const uint8_t* pixel) const {
        return pixel[3] < 128 ? transparent : places[CellOf(pixel)];
    }

private:
    static size_t CellOf(const uint8_t* pixel) {
        return size_t(pixel[0] >> 3 << 10 | pixel[1] >> 3 << 5 | pixel[2] >> 3);
    }
};

}  // namespace engine
