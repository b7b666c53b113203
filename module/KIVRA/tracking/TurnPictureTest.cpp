/*
 * Turns pictures whose quarters carry letters and reads the letters at the corners, which tells
 * turns and mirroring apart. Both ways of turning are checked, by drawing and by copying, and they
 * have to agree on what clockwise means.
 */
#include "module/KIVRA/tracking/TurnPicture.h"

#include <gtest/gtest.h>

#include "engine/testing/TestWorld.h"

namespace KIVRA {
namespace {

using engine::Image;

/// Its corners from the lower left, anticlockwise: "abcd" after their red.
std::string Corners(const Image& picture) {
    std::string corners;
    int right = picture.width - 1;
    int top = picture.height - 1;
    for (auto [x, y] : {std::pair(0, 0), {right, 0}, {right, top}, {0, top}}) {
        // The red byte; a clear pixel gives a zero character.
        corners += char(picture.pixels[size_t(y * picture.width + x) * 4]);
    }
    return corners;
}

Image Lettered(int width, int height) {
    Image picture(width, height);
    for (int y = 0; y < height; ++y) {
        for (int x = 0; x < width; ++x) {
            bool isRight = x >= width / 2;
            char letter = y < height / 2 ? (isRight ? 'b' : 'a') : (isRight ? 'c' : 'd');
            uint8_t* pixel = &picture.pixels[size_t(y * width + x) * 4];
            pixel[0] = uint8_t(letter);
            pixel[3] = 255;
        }
    }
    return picture;
}

TEST(TurnPicture, PicturesAreTurnedAsTheySayAndMirroredAsTheyAreSeen) {
    engine::TestWorld world;
    engine::Texture picture(Lettered(8, 4));
    struct Case {
        int turn;
        const char *plain, *mirrored;
    };
    // At 90, b moves from the lower right to the lower left. Mirroring then swaps each pair side
    // by side: "bcda" becomes "cbad".
    for (const Case& c : {Case{0, "abcd", "badc"}, Case{90, "bcda", "cbad"},
                          Case{180, "cdab", "dcba"}, Case{270, "dabc", "adcb"}}) {
        // A square target cuts the 8 by 4 picture to its middle, where all four letters still
        // meet.
        engine::RenderTarget target(6, 6, {.depth = 0});
        DrawTurned(picture, c.turn, false, target);
        EXPECT_EQ(Corners(target.Read()), c.plain) << c.turn;
        DrawTurned(picture, c.turn, true, target);
        EXPECT_EQ(Corners(target.Read()), c.mirrored) << c.turn;
    }
    // Neither side is a multiple of 32, so incomplete squares are copied too.
    EXPECT_EQ(Corners(QuarterTurn(Lettered(70, 40), 90)), "bcda");
    EXPECT_EQ(Corners(QuarterTurn(Lettered(70, 40), 270)), "dabc");

    // Turned by hand: what was in the middle of the right edge is below.
    Image turned = TurnPicture(Lettered(40, 40), 45);
    // Ten pixels below the middle leads back to about 7 right and 7 down, inside b.
    EXPECT_EQ(turned.pixels[size_t(10 * 40 + 20) * 4], 'b');
    EXPECT_EQ(Corners(turned), std::string(4, '\0'));
}

}  // namespace
}  // namespace KIVRA
