#include "engine/graphics/Image.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>

namespace engine {

namespace {

/// Every pixel differs from its neighbours, in smooth runs and sharp edges.
Image Pattern(int width, int height, PixelFormat format) {
    Image image(width, height, format);
    size_t bytes = size_t(BytesPerPixel(format));
    for (size_t i = 0; i < image.pixels.size(); ++i) {
        size_t x = i / bytes % size_t(width);
        size_t y = i / bytes / size_t(width);
        image.pixels[i] = uint8_t((x * 3 + y * 5 + i % bytes * 40) ^ (x / 50 * 90));
    }
    return image;
}

int LargestDifference(const Image& a, const Image& b) {
    int largest = 0;
    for (size_t i = 0; i < a.pixels.size(); ++i)
        largest = std::max(largest, std::abs(a.pixels[i] - b.pixels[i]));
    return largest;
}

}  // namespace

TEST(Image, PngKeepsEveryPixel) {
    struct Case {
        int width;
        int height;
        PixelFormat format;
    };
    for (const Case& each : {Case{1, 1, PixelFormat::Rgba32}, Case{700, 611, PixelFormat::Rgba32},
                             Case{333, 500, PixelFormat::Rgb24}, Case{5, 3, PixelFormat::Argb32}}) {
        Image image = Pattern(each.width, each.height, each.format);
        std::vector<uint8_t> file = EncodePng(image);

        constexpr uint8_t end[] = {0, 0, 0, 0, 'I', 'E', 'N', 'D', 0xAE, 0x42, 0x60, 0x82};
        EXPECT_TRUE(std::ranges::equal(std::span(file).last(12), end));
        Result<Image> read = DecodeImage(file);
        ASSERT_TRUE(read) << read.Error().text;
        EXPECT_EQ(read->width, each.width);
        EXPECT_EQ(read->height, each.height);
        EXPECT_TRUE(read->pixels == image.pixels);
    }
}

TEST(Image, JpegIsUnpackedAtTheSmallestScaleThatIsLargeEnough) {
    Image image(800, 600, PixelFormat::Rgb24);
    for (size_t i = 0; i < image.pixels.size(); ++i) {
        image.pixels[i] = uint8_t(i / 3 / 800 * 255 / 600);  // dark at the bottom
    }
    std::vector<uint8_t> file = EncodeJpeg(image, 95);

    Result<Image> whole = DecodeImage(file);
    ASSERT_TRUE(whole) << whole.Error().text;
    EXPECT_LT(LargestDifference(*whole, image), 6);
    Result<Image> small = DecodeImage(file, {.wantedSide = 140});
    ASSERT_TRUE(small);
    EXPECT_EQ(small->width, 200);
    EXPECT_EQ(small->height, 150);
    EXPECT_LT(small->pixels.front(), 10);
    EXPECT_GT(small->pixels.back(), 245);
}

TEST(Image, WhatIsNoWholePictureOrTooLargeIsAnError) {
    std::vector<uint8_t> png = EncodePng(Pattern(300, 200, PixelFormat::Rgba32));
    std::vector<uint8_t> jpeg = EncodeJpeg(Pattern(300, 200, PixelFormat::Rgba32));
    auto half = [](std::vector<uint8_t> file) {
        file.resize(file.size() / 2);
        return file;
    };
    std::vector<uint8_t> huge = png;
    huge[16] = 0x7F;  // a width of two thousand million

    EXPECT_FALSE(DecodeImage({}));
    EXPECT_FALSE(DecodeImage(std::vector<uint8_t>(100, 'x')));
    EXPECT_FALSE(DecodeImage(half(png)));
    EXPECT_FALSE(DecodeImage(half(jpeg)));
    EXPECT_FALSE(DecodeImage(huge));
    EXPECT_FALSE(DecodeImage(png, {.maxSide = 299}));
    EXPECT_FALSE(DecodeImage(jpeg, {.maxSide = 299}));
    EXPECT_EQ(PeekImage(half(jpeg))->width, 300);
}

}  // namespace engine
