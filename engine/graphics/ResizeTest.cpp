/*
 * Checks scaling, cutting and blurring on small made-up pictures whose right values can be worked
 * out by hand. Places paints each pixel's position into its colours, so a test can tell from a
 * result which part of the source it came from.
 */
#include "engine/graphics/Resize.h"

#include <gtest/gtest.h>

namespace engine {
namespace {

/// Rows and columns tell their places.
Image Places(int width, int height) {
    Image image(width, height);
    for (int y = 0; y < height; ++y) {
        for (int x = 0; x < width; ++x) {
            uint8_t* pixel = &image.pixels[size_t(y * width + x) * 4];
            // Red grows to the right and green upwards, both scaled to stay below 200: column 100
            // of 400 has red 50.
            pixel[0] = uint8_t(x * 200 / width);
            pixel[1] = uint8_t(y * 200 / height);
            pixel[3] = 255;
        }
    }
    return image;
}

TEST(Resize, KeepsTheMiddleOrTheWholeShape) {
    Image wide = Places(400, 200);
    Image cut = ResizeAndCut(wide, 100, 100);
    // The middle square is columns 100 to 299, so red runs from about 50 to 150. Averaging needs
    // the tolerance.
    EXPECT_NEAR(cut.pixels[0], 50, 3);
    EXPECT_NEAR(cut.pixels[99 * 4], 150, 3);
    EXPECT_NEAR(cut.pixels[99 * 100 * 4 + 1], 199, 3);
    struct Case {
        int width, height, side, newWidth, newHeight;
    };
    for (const Case& each :
         {Case{1000, 500, 256, 512, 256}, {500, 1000, 256, 256, 512}, {300, 300, 256, 256, 256}}) {
        Image resized = ResizeToSide(Image(each.width, each.height), each.side);
        EXPECT_EQ(resized.width, each.newWidth);
        EXPECT_EQ(resized.height, each.newHeight);
    }
    for (auto format : {PixelFormat::Rgb24, PixelFormat::R8, PixelFormat::Argb32})
        EXPECT_EQ(Resize(Image(10, 10, format), 5, 5).format, format);
    // Would be 4000000 pixels wide, which Resize refuses.
    EXPECT_THROW(ResizeToSide(Image(8000, 1), 500), std::invalid_argument);
    EXPECT_THROW(ResizeToSide(Image(), 500), std::invalid_argument);
}

TEST(Resize, BlurSpreadsWhatIsSeenAndNoColourOfWhatIsClear) {
    Image dot(21, 21);
    for (size_t i = 0; i < dot.pixels.size(); i += 4) dot.pixels[i + 1] = 255;  // clear green
    uint8_t* middle = &dot.pixels[(10 * 21 + 10) * 4];
    middle[0] = middle[3] = 255;
    middle[1] = 0;
    // Two rounds of radius 2: alpha comes to 10 in the middle and 6 two pixels away.
    Image blurred = Blurred(dot, 4);
    auto at = [&](int x, int y) { return &blurred.pixels[size_t(y * 21 + x) * 4]; };
    EXPECT_GT(at(10, 10)[3], at(12, 10)[3]);
    EXPECT_GT(at(12, 10)[3], 0);
    EXPECT_EQ(at(12, 10)[0], 255);
    EXPECT_EQ(at(12, 10)[1], 0);
    EXPECT_EQ(at(10, 12)[3], at(12, 10)[3]);
    // Eight pixels away, beyond the reach of 4.
    EXPECT_EQ(at(2, 10)[3], 0);
    EXPECT_EQ(Blurred(Places(40, 20), 0).pixels, Places(40, 20).pixels);
}

}  // namespace
}  // namespace engine
