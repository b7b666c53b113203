/*
 * Sends generated pictures through the encoders and back, and compares pixels, sizes and errors.
 * PNG has to return the same bytes, while JPEG gets a small tolerance, since it loses detail. The
 * scaling and orientation tests paint pictures whose brightness tells where a pixel belongs, so a
 * flipped or turned result shows up in the numbers. The last test damages good files or lowers the
 * size limit, and expects errors.
 */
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
        // Each 50 columns the XOR mask changes, which makes the edges. In row 0 the first byte is
        // 147 at x = 49, but 150 ^ 90 = 204 at x = 50.
        image.pixels[i] = uint8_t((x * 3 + y * 5 + i % bytes * 40) ^ (x / 50 * 90));
    }
    return image;
}

// Both pictures need the same size, as the loop counts a's bytes and reads b at the same places.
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
        // Has to end the test on failure, because the lines below reach into the picture.
        ASSERT_TRUE(read) << read.Error().text;
        EXPECT_EQ(read->width, each.width);
        EXPECT_EQ(read->height, each.height);
        // Only bytes are compared, not the format: Argb32 goes in, but a PNG is read as Rgba32.
        EXPECT_TRUE(read->pixels == image.pixels);
    }
}

TEST(Image, JpegIsUnpackedAtTheSmallestScaleThatIsLargeEnough) {
    Image image(800, 600, PixelFormat::Rgb24);
    for (size_t i = 0; i < image.pixels.size(); ++i) {
        // Dividing by 3 and then by 800 leaves the row, so a whole row has one grey: 0 in row 0
        // and 599 * 255 / 600 = 254 in the top one.
        image.pixels[i] = uint8_t(i / 3 / 800 * 255 / 600);  // dark at the bottom
    }
    std::vector<uint8_t> file = EncodeJpeg(image, 95);

    Result<Image> whole = DecodeImage(file);
    ASSERT_TRUE(whole) << whole.Error().text;
    EXPECT_LT(LargestDifference(*whole, image), 6);
    // Scales go in eighths. One eighth would make the shorter side 75, less than 140; two eighths
    // make it 150, and the longer one 200.
    Result<Image> small = DecodeImage(file, {.wantedSide = 140});
    ASSERT_TRUE(small);
    EXPECT_EQ(small->width, 200);
    EXPECT_EQ(small->height, 150);
    // The first byte is from the bottom row and the last from the top one, so rows in the wrong
    // order would fail here.
    EXPECT_LT(small->pixels.front(), 10);
    EXPECT_GT(small->pixels.back(), 245);
}

/// Cameras store a picture as it comes, and note how they were held.
TEST(Image, APhotoStandsUprightHoweverTheCameraWasHeld) {
    constexpr int wide = 64;
    constexpr int high = 32;
    // Upper left, upper right, lower left, lower right; and which of them lie in a stored picture's corners.
    constexpr int greys[] = {40, 100, 160, 220};
    // A row for each orientation, its entries in the order of the greys. For orientation 6 it is
    // {1, 3, 0, 2}: the stored upper left shows what belongs at the upper right, grey 100.
    constexpr int stored[8][4] = {{0, 1, 2, 3}, {1, 0, 3, 2}, {3, 2, 1, 0}, {2, 3, 0, 1},
                                  {0, 2, 1, 3}, {1, 3, 0, 2}, {3, 1, 2, 0}, {2, 0, 3, 1}};
    // Row 0 is at the bottom, so the upper corners have the large y. It looks a few pixels inwards
    // and reads one of three equal channels, which makes it right for Rgb24 only.
    auto corner = [](const Image& image, int index) -> uint8_t& {
        int x = index % 2 == 0 ? 4 : image.width - 5;
        int y = index < 2 ? image.height - 5 : 4;
        return const_cast<uint8_t&>(image.pixels[size_t(y * image.width + x) * 3]);
    };
    for (bool isLittle : {false, true}) {
        for (int orientation = 1; orientation <= 8; ++orientation) {
            // From 5 on the camera lay on its side: the stored picture is 32 by 64 and has to come
            // out as 64 by 32.
            bool lies = orientation >= 5;
            Image image(lies ? high : wide, lies ? wide : high, PixelFormat::Rgb24);
            for (size_t i = 0; i < image.pixels.size(); ++i) {
                auto pixel = int(i / 3);
                // Right adds 1 and the lower half adds 2. Pixel 0, at the bottom left, gets 2.
                int index = (pixel % image.width >= image.width / 2 ? 1 : 0) +
                            (pixel / image.width >= image.height / 2 ? 0 : 2);
                image.pixels[i] = uint8_t(greys[stored[orientation - 1][index]]);
            }
            // The length, 34, counts itself but not the two marker bytes before it, so the note
            // has 36 bytes. The list of facts begins 8 bytes after the first 'M' and holds one
            // fact, the orientation.
            std::vector<uint8_t> note = {
                0xFF, 0xE1, 0, 34, 'E', 'x', 'i', 'f', 0, 0,
                'M',  'M',  0, 42, 0,   0,   0,   8,   0, 1,
                0x01, 0x12, 0, 3,  0,   0,   0,   1,   0, uint8_t(orientation),
                0,    0,    0, 0,  0,   0};
            // The same note with the low byte of each number first; the segment's own length stays
            // high byte first, as it belongs to JPEG and not to the note.
            if (isLittle) {
                note = {0xFF,
                        0xE1,
                        0,
                        34,
                        'E',
                        'x',
                        'i',
                        'f',
                        0,
                        0,
                        'I',
                        'I',
                        42,
                        0,
                        8,
                        0,
                        0,
                        0,
                        1,
                        0,
                        0x12,
                        0x01,
                        3,
                        0,
                        1,
                        0,
                        0,
                        0,
                        uint8_t(orientation),
                        0,
                        0,
                        0,
                        0,
                        0,
                        0,
                        0};
            }
            std::vector<uint8_t> file = EncodeJpeg(image, 95);
            // Behind the two bytes that open a JPEG, since those have to stay in front.
            file.insert(file.begin() + 2, note.begin(), note.end());

            // Peeking must swap the sides as well, or it would say 32 for orientations 5 to 8.
            EXPECT_EQ(PeekImage(file)->width, wide) << orientation;
            Result<Image> read = DecodeImage(file);
            ASSERT_TRUE(read) << read.Error().text;
            ASSERT_EQ(read->width, wide);
            for (int index = 0; index < 4; ++index)
                EXPECT_NEAR(corner(*read, index), greys[index], 4) << orientation << " " << index;
        }
    }
}

TEST(Image, WhatIsNoWholePictureOrTooLargeIsAnError) {
    std::vector<uint8_t> png = EncodePng(Pattern(300, 200, PixelFormat::Rgba32));
    std::vector<uint8_t> jpeg = EncodeJpeg(Pattern(300, 200, PixelFormat::Rgba32));
    // Takes a copy, so the whole files can be used again below.
    auto half = [](std::vector<uint8_t> file) {
        file.resize(file.size() / 2);
        return file;
    };
    std::vector<uint8_t> huge = png;
    // Byte 16 follows the signature (8), the chunk's length (4) and its name (4), and is the
    // highest byte of the width.
    huge[16] = 0x7F;  // a width of two thousand million

    EXPECT_FALSE(DecodeImage({}));
    EXPECT_FALSE(DecodeImage(std::vector<uint8_t>(100, 'x')));
    EXPECT_FALSE(DecodeImage(half(png)));
    EXPECT_FALSE(DecodeImage(half(jpeg)));
    EXPECT_FALSE(DecodeImage(huge));
    // One less than the longer side, 300, so the limit is tried right at its edge.
    EXPECT_FALSE(DecodeImage(png, {.maxSide = 299}));
    EXPECT_FALSE(DecodeImage(jpeg, {.maxSide = 299}));
    // A JPEG's size stands ahead of its pixels, so half a file is enough for peeking though not
    // for decoding.
    EXPECT_EQ(PeekImage(half(jpeg))->width, 300);
}

}  // namespace engine
