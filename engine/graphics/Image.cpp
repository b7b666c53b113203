/*
 * Checks that pictures in memory have the bytes their size asks for, and passes encoded files on
 * to the PNG or JPEG code. The choice rests on a file's first bytes alone, and PeekImage and
 * DecodeImage make it in the same way. What begins like neither comes back as an Error, while a
 * bad size in a constructor throws.
 */
#include "engine/graphics/Image.h"

#include <algorithm>
#include <stdexcept>

#include "engine/graphics/ImageFormats.h"

namespace engine {

int BytesPerPixel(PixelFormat format) {
    switch (format) {
        case PixelFormat::Rgba32:
        case PixelFormat::Argb32: return 4;
        case PixelFormat::Rgb24: return 3;
        case PixelFormat::R8: return 1;
        case PixelFormat::Rgb565: return 0;
    }
    return 0;
}

Image::Image(int width, int height, PixelFormat format)
    : width(width), height(height), format(format) {
    if (width < 0 || height < 0) throw std::invalid_argument("a picture has a negative size");
    // Rgb565 counts 0 bytes a pixel, so its picture keeps a size but has no pixels.
    pixels.resize(size_t(width) * height * BytesPerPixel(format));
}

ImageView::ImageView(const Image& image)
    : ImageView(image.width, image.height, image.format, image.pixels) {}

ImageView::ImageView(int width, int height, PixelFormat format, std::span<const uint8_t> pixels)
    : width(width), height(height), format(format), pixels(pixels) {
    // Negative sides count as 0, so they fail like empty pictures and Rgb565. A 2 by 3 view in
    // Rgb24 needs 18 bytes; more are accepted.
    size_t needed = size_t(std::max(width, 0)) * std::max(height, 0) * BytesPerPixel(format);
    if (!needed || pixels.size() < needed) {
        throw std::invalid_argument("a picture's pixels don't fill its size");
    }
}

namespace {

enum class FileKind : uint8_t { Unknown, Png, Jpeg };

FileKind KindOfFile(std::span<const uint8_t> file) {
    constexpr uint8_t png[] = {0x89, 'P', 'N', 'G', '\r', '\n', 0x1A, '\n'};
    constexpr uint8_t jpeg[] = {0xFF, 0xD8, 0xFF};
    auto begins = [&](std::span<const uint8_t> mark) {
        // The length comes first: `first` must not ask for more bytes than a short or empty file
        // has.
        return file.size() >= mark.size() && std::ranges::equal(file.first(mark.size()), mark);
    };
    if (begins(png)) return FileKind::Png;
    return begins(jpeg) ? FileKind::Jpeg : FileKind::Unknown;
}

}  // namespace

Result<Image> PeekImage(std::span<const uint8_t> file) {
    switch (KindOfFile(file)) {
        case FileKind::Png: return detail::PeekPng(file);
        case FileKind::Jpeg: return detail::PeekJpeg(file);
        case FileKind::Unknown: break;
    }
    return Error{"neither a PNG nor a JPEG"};
}

Result<Image> DecodeImage(std::span<const uint8_t> file, const DecodeOptions& options) {
    switch (KindOfFile(file)) {
        case FileKind::Png: return detail::DecodePng(file, options);
        case FileKind::Jpeg: return detail::DecodeJpeg(file, options);
        case FileKind::Unknown: break;
    }
    return Error{"neither a PNG nor a JPEG"};
}

}  // namespace engine
