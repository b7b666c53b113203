#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "engine/base/Answer.h"

namespace engine {

/// How pixels lie in memory. Argb32 is only another label of Rgba32.
enum class PixelFormat : uint8_t { Rgba32, Argb32, Rgb24, R8, Rgb565 };

/// 0 for what isn't supported (Rgb565).
int BytesPerPixel(PixelFormat format);

/// Pixels off the GPU, the bottom row first, without gaps. Straight alpha.
struct Image {
    int width = 0;
    int height = 0;
    PixelFormat format = PixelFormat::Rgba32;
    std::vector<uint8_t> pixels;

    Image() = default;
    Image(int width, int height, PixelFormat format = PixelFormat::Rgba32);
};

/// Somebody else's pixels, laid out as in an Image.
struct ImageView {
    int width = 0;
    int height = 0;
    PixelFormat format = PixelFormat::Rgba32;
    std::span<const uint8_t> pixels;

    ImageView(const Image& image);
    ImageView(int width, int height, PixelFormat format, std::span<const uint8_t> pixels);
};

struct DecodeOptions {
    /// Larger pictures are refused before anything is unpacked.
    int maxSide = 8192;
    /// When set, a JPEG is unpacked at the smallest scale whose shorter side still has so many pixels.
    int wantedSide = 0;
};

/// The size that a PNG or JPEG claims, without unpacking it; `pixels` stays empty. Any thread.
Result<Image> PeekImage(std::span<const uint8_t> file);

/// PNG becomes Rgba32, or Rgb24 without alpha; JPEG becomes Rgb24. Any thread.
Result<Image> DecodeImage(std::span<const uint8_t> file, const DecodeOptions& options = {});

/// Bands of rows are packed by the workers. The last 12 bytes are the bare IEND chunk. Any thread.
std::vector<uint8_t> EncodePng(const ImageView& image);

/// Alpha is dropped. Quality 1 to 100. Any thread.
std::vector<uint8_t> EncodeJpeg(const ImageView& image, int quality = 75);

}  // namespace engine
