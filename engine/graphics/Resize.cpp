/*
 * Changes pictures in memory: scales and cuts them, blurs them, lays them on a plain ground and
 * turns them upright. ResizeAndCut and ResizeToSide work out a window or a size and leave the
 * scaling to Resize, which uses libswscale. Blurred runs a sliding mean along rows and then
 * columns, and Turned picks an orientation for Oriented. Rows begin at the bottom throughout,
 * which decides the offsets and the signs of the steps.
 */
#include "engine/graphics/Resize.h"

extern "C" {
#include <libswscale/swscale.h>
}

#include <algorithm>
#include <array>
#include <cmath>
#include <cstring>
#include <stdexcept>

#include "engine/jobs/Jobs.h"

namespace engine {

namespace {

AVPixelFormat FormatOf(PixelFormat format) {
    switch (format) {
        case PixelFormat::Rgba32: return AV_PIX_FMT_RGBA;
        case PixelFormat::Argb32: return AV_PIX_FMT_ARGB;
        case PixelFormat::Rgb24: return AV_PIX_FMT_RGB24;
        case PixelFormat::R8: return AV_PIX_FMT_GRAY8;
        default: throw std::invalid_argument("pictures of this kind can't be resized");
    }
}

}  // namespace

Image Resize(const ImageView& image, int width, int height, const Rect& window) {
    constexpr int largestSide = 8192;
    if (width < 1 || height < 1 || std::max(width, height) > largestSide)
        throw std::invalid_argument("no picture can have this size");
    // Stops at the last pixel, so at least one is left to cut: a share of 1 of 100 pixels gives
    // 99, and the cut is then 1 wide.
    auto place = [](float share, int side) {
        return std::clamp(int(std::lround(share * float(side))), 0, side - 1);
    };
    int left = place(window.x, image.width);
    int bottom = place(window.y, image.height);
    int cutWidth =
        std::clamp(int(std::lround(window.width * float(image.width))), 1, image.width - left);
    int cutHeight =
        std::clamp(int(std::lround(window.height * float(image.height))), 1, image.height - bottom);

    // Memory and format come before the scaler, so if either throws there is no context to free.
    Image resized(width, height, image.format);
    AVPixelFormat format = FormatOf(image.format);
    int pixel = BytesPerPixel(image.format);
    SwsContext* scaler =
        sws_getContext(cutWidth, cutHeight, format, width, height, format,
                       SWS_AREA | SWS_ACCURATE_RND | SWS_FULL_CHR_H_INT, nullptr, nullptr, nullptr);
    if (!scaler) throw std::invalid_argument("the picture can't be resized");
    // Cuts without copying: it starts at the window's lower left pixel and keeps the stride of the
    // whole picture. For the middle square of 400 by 200 in Rgba32, `left` is 100 and the start is
    // byte 400. These formats are packed, so the other planes stay null.
    const uint8_t* const from[] = {
        &image.pixels[(size_t(bottom) * size_t(image.width) + size_t(left)) * size_t(pixel)],
        nullptr, nullptr, nullptr};
    const int fromStrides[] = {image.width * pixel, 0, 0, 0};
    uint8_t* const to[] = {resized.pixels.data(), nullptr, nullptr, nullptr};
    const int strides[] = {width * pixel, 0, 0, 0};
    sws_scale(scaler, from, fromStrides, 0, cutHeight, to, strides);
    sws_freeContext(scaler);
    return resized;
}

namespace {

/// Means of a row of pixels, `stride` bytes apart; colours count by their alpha.
void BlurRow(const uint8_t* from, uint8_t* to, int count, size_t stride, int bytes, int radius) {
    // Without alpha each pixel weighs 1, and the same sums give a plain mean.
    const bool hasAlpha = bytes == 4;
    std::array<int64_t, 4> sum{};
    int64_t weight = 0;
    // Adds a pixel to the sums or takes it out again. Places outside the row are ignored in both
    // cases, so the sums stay even. `from` and `to` must not overlap, as a pixel is read again
    // when it leaves.
    auto take = [&](int place, int sign) {
        if (place < 0 || place >= count) return;
        const uint8_t* pixel = from + size_t(place) * stride;
        int alpha = hasAlpha ? pixel[3] : 1;
        for (int i = 0; i < bytes; ++i)
            sum[size_t(i)] += sign * pixel[i] * (hasAlpha && i == 3 ? 1 : alpha);
        weight += sign * alpha;
    };
    // Holds the first `radius` pixels; each step then adds one in front and drops one behind. With
    // radius 2, step 3 adds 5, drops 0 and holds 1 to 5, so a larger radius costs no more per
    // pixel.
    for (int i = 0; i < radius; ++i) take(i, 1);
    for (int i = 0; i < count; ++i) {
        take(i + radius, 1);
        take(i - radius - 1, -1);
        // Fewer at the ends: with radius 2, the first of 10 pixels sees 2 - 0 + 1 = 3.
        int seen = std::min(i + radius, count - 1) - std::max(i - radius, 0) + 1;
        uint8_t* pixel = to + size_t(i) * stride;
        for (int k = 0; k < bytes; ++k) {
            // Alpha is divided by the pixels seen, colours by the sum of their alphas. One opaque
            // red among five otherwise clear pixels gives alpha 51 and still red 255. Where all
            // are clear the weight is 0, and so is the colour.
            int64_t by = hasAlpha && k == 3 ? seen : weight;
            pixel[k] = uint8_t(by ? (sum[size_t(k)] + by / 2) / by : 0);
        }
    }
}

}  // namespace

Image Blurred(const ImageView& image, int radius) {
    Image blurred(image.width, image.height, image.format);
    std::ranges::copy(image.pixels, blurred.pixels.begin());
    const int bytes = BytesPerPixel(image.format);
    const size_t row = size_t(image.width) * size_t(bytes);
    // Twice there and back: a single mean has edges of its own.
    Image other = blurred;
    for (int round = 0; round < 2 && radius > 0; ++round) {
        // Rows go from `blurred` to `other` and columns back, so each round ends in `blurred`. A
        // call writes just its own row or column. Each round has half the radius: 4 makes two
        // means of 2, which reach 4 together.
        Jobs::Each(size_t(image.height), [&](size_t y) {
            BlurRow(&blurred.pixels[y * row], &other.pixels[y * row], image.width, size_t(bytes),
                    bytes, (radius + 1) / 2);
        });
        Jobs::Each(size_t(image.width), [&](size_t x) {
            BlurRow(&other.pixels[x * size_t(bytes)], &blurred.pixels[x * size_t(bytes)],
                    image.height, row, bytes, (radius + 1) / 2);
        });
    }
    return blurred;
}

// Expects straight colours and leaves alpha as it is. The 127 rounds to the nearest: 100 at alpha
// 128 on white becomes (12800 + 32385 + 127) / 255 = 177.
void PutOnGround(Image& image, uint8_t ground) {
    if (BytesPerPixel(image.format) != 4) return;
    for (size_t i = 0; i + 3 < image.pixels.size(); i += 4) {
        const unsigned alpha = image.pixels[i + 3];
        if (alpha == 255) continue;
        const unsigned below = ground * (255 - alpha) + 127;
        for (size_t part = i; part < i + 3; ++part)
            image.pixels[part] = uint8_t((image.pixels[part] * alpha + below) / 255);
    }
}

// Cuts the side that is too long and keeps the other whole. 400 by 200 for shape 1 has `own` 2, so
// width 0.5, height 1 and the window {0.25, 0, 0.5, 1}.
Rect MiddlePart(Vector2 size, float shape) {
    float own = size.x / size.y;
    float width = std::min(shape / own, 1.F);
    float height = std::min(own / shape, 1.F);
    return {(1 - width) / 2, (1 - height) / 2, width, height};
}

Image ResizeAndCut(const ImageView& image, int width, int height) {
    Rect middle = MiddlePart({image.width, image.height}, float(width) / float(height));
    return Resize(image, width, height, middle);
}

Image ResizeToSide(const ImageView& image, int side) {
    // 64 bits keep the products below from overflowing. 1000 by 500 with side 256 becomes 512 by
    // 256; a very long picture can pass the limit in Resize, which then throws.
    int64_t shorter = std::min(image.width, image.height);
    if (shorter < 1) throw std::invalid_argument("there is no picture");
    return Resize(image, int(image.width * int64_t(side) / shorter),
                  int(image.height * int64_t(side) / shorter));
}

namespace {

/// Pixels of so many bytes; where the upper left one lies, and how far it is to its neighbours.
template <size_t Bytes>
void Arrange(const uint8_t* first, ptrdiff_t right, ptrdiff_t down, Image& to) {
    uint8_t* into = to.pixels.data();
    // `to` is filled in the order of its memory, bottom row first, while `first` is the upper left
    // pixel; so y counts down from the farthest row.
    for (int y = to.height - 1; y >= 0; --y) {
        const uint8_t* from = first + y * down;
        for (int x = 0; x < to.width; ++x, into += Bytes, from += right)
            std::memcpy(into, from, Bytes);
    }
}

}  // namespace

Image Oriented(Image image, int orientation) {
    // 1 is upright already, and unknown numbers are treated like it.
    if (orientation < 2 || orientation > 8) return image;
    const bool swaps = orientation >= 5;
    // These two tell in which corner of the stored picture the upright one's upper left pixel
    // lies.
    const bool fromRight = orientation == 2 || orientation == 3 || orientation >= 7;
    const bool fromBelow =
        orientation == 3 || orientation == 4 || orientation == 6 || orientation == 7;
    const auto bytes = ptrdiff_t(BytesPerPixel(image.format));
    // Rows begin at the bottom.
    const ptrdiff_t row = bytes * image.width;
    // For orientation 6, a picture 3 wide and 2 high in Rgba32 starts at byte 0, the lower left. A
    // step right is then 12 bytes, a stored row up, and a step down is 4; the result is 2 wide and
    // 3 high.
    const ptrdiff_t first =
        (fromRight ? row - bytes : 0) + (fromBelow ? 0 : row * (image.height - 1));
    const ptrdiff_t along = fromRight ? -bytes : bytes;
    const ptrdiff_t down = fromBelow ? row : -row;
    Image upright(swaps ? image.height : image.width, swaps ? image.width : image.height,
                  image.format);
    const uint8_t* from = image.pixels.data() + first;
    const ptrdiff_t toRight = swaps ? down : along;
    const ptrdiff_t toBelow = swaps ? along : down;
    if (bytes == 4) Arrange<4>(from, toRight, toBelow, upright);
    if (bytes == 3) Arrange<3>(from, toRight, toBelow, upright);
    if (bytes == 1) Arrange<1>(from, toRight, toBelow, upright);
    return upright;
}

Image Turned(const Image& image, int quarters) {
    // No turn, a quarter, a half and three quarters clockwise. `quarters` is the index itself, so
    // it has to be 0 to 3.
    constexpr int orientations[] = {1, 6, 3, 8};
    return Oriented(image, orientations[quarters]);
}

}  // namespace engine
