/*
 * Draws a session whose medium is half transparent red into a small target, once for each pass,
 * and compares two pixels with the colours expected over the light and the dark squares.
 */
#include "module/KIVRA/session/SessionTest.h"

namespace KIVRA {
namespace {

using Pass = BackgroundRenderer::Pass;

class BackgroundTest : public SessionTest {
protected:
    /// Of a session whose medium is half transparent red.
    engine::Image Draw(Pass pass) {
        auto& camera = session->ArCamera();
        session->ArCameraBg().IsCheckerDisplay = pass;
        camera.target = engine::Make<engine::RenderTarget>(90, 160);
        // Drawn at once, so the target can be read in the next line without waiting for a frame.
        camera.DrawNow();
        return camera.target->Read();
    }
    static engine::Color32 At(const engine::Image& picture, int x, int y) {
        const uint8_t* pixel = &picture.pixels[size_t(y * picture.width + x) * 4];
        return {pixel[0], pixel[1], pixel[2], pixel[3]};
    }
    static engine::Image Glass() {
        engine::Image glass(32, 32);
        for (size_t i = 0; i < glass.pixels.size(); i += 4) {
            glass.pixels[i] = 255;
            glass.pixels[i + 3] = 128;
        }
        return glass;
    }

    StickerManager* session = Load(Open(), {.media = engine::Make<engine::Texture>(Glass())});
};

TEST_F(BackgroundTest, WhatIsTransparentStaysSoInPhotosAndIsSeenOnScreensAndFilms) {
    // On two neighbouring squares.
    struct Case {
        Pass pass;
        engine::Color32 light, dark;
    };
    // With an alpha of 128, 127/255 of the square behind shows through. Over white that leaves 127
    // green and blue. The dark square of Checker has 0.82 * 255 = 209 green, of which 104 remain;
    // red is 128 + 104 = 232. Only the opaque pass keeps the alpha of 128.
    for (const Case& c : {Case{Pass::Opaque, {255, 0, 0, 128}, {255, 0, 0, 128}},
                          Case{Pass::Checker, {255, 127, 127, 255}, {232, 104, 107, 255}},
                          Case{Pass::FaintChecker, {255, 127, 127, 255}, {247, 119, 121, 255}},
                          Case{Pass::Recording, {255, 127, 127, 255}, {255, 127, 127, 255}}}) {
        engine::Image drawn = Draw(c.pass);
        // Columns 12 and 36 of the same row lie on a light and on a dark square. The tolerance of
        // 2 allows for rounding.
        for (auto [x, wished] : {std::pair(12, c.light), std::pair(36, c.dark)}) {
            engine::Color32 color = At(drawn, x, 12);
            EXPECT_NEAR(color.r, wished.r, 2) << int(c.pass) << " " << x;
            EXPECT_NEAR(color.g, wished.g, 2) << int(c.pass) << " " << x;
            EXPECT_NEAR(color.b, wished.b, 2) << int(c.pass) << " " << x;
            EXPECT_NEAR(color.a, wished.a, 2) << int(c.pass) << " " << x;
        }
    }
}

}  // namespace
}  // namespace KIVRA
