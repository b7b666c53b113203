/*
 * Draws figures through a camera and checks the pixels: against a stored picture, against other
 * drawings of the same scene, and after a trip through the PNG encoder and decoder. Comparing
 * drawings with each other needs no stored picture, but both must have the same size and differ
 * only in what is tested. The last test draws nothing and looks at the memory a texture keeps.
 */
#include "engine/graphics/Camera.h"
#include "engine/graphics/Light.h"
#include "engine/graphics/TestFigure.h"
#include "engine/graphics/Transfer.h"
#include "engine/testing/Pictures.h"
#include "engine/testing/TestWorld.h"

namespace engine {

/// Three kinds of light, moved figures, something transparent before them, all on a transparent ground.
TEST(Picture, FiguresStandInTheLight) {
    TestWorld world;
    auto shine = [&](LightKind kind, Color color, Vector3 position, Vector3 angles) {
        SceneObject& object = SceneObject::Create("Light");
        object.SetPosition(position);
        object.SetAngles(angles);
        auto& light = object.Add<Light>();
        light.kind = kind;
        light.color = color;
        light.range = 4;
        light.intensity = kind == LightKind::Directional ? 0.7F : 3;
    };
    shine(LightKind::Directional, {1, 0.95F, 0.9F, 1}, {}, {50, -40, 0});
    shine(LightKind::Point, {0.3F, 0.5F, 1, 1}, {-1.5F, 0.5F, -1}, {});
    shine(LightKind::Spot, {1, 0.4F, 0.2F, 1}, {2, 1.5F, -1}, {0, -65, 0});

    TestFigure left({-0.8F, 0, 0});
    TestFigure right({0.8F, 0, 0.5F});
    right.Move(1);
    TestFigure glass({0.2F, 0, -0.8F}, "LitTransparent");
    glass.Root().SetLocalScale(Vector3(0.6F));
    // Own copies the material first, so the tint doesn't reach others that share it.
    glass.Model().Own().SetColor("_Color", {0.6F, 1, 0.8F, 0.4F});

    SceneObject& object = SceneObject::Create("Camera");
    object.SetPosition({0, 1.1F, -4.5F});
    auto& camera = object.Add<Camera>();
    camera.angle = 32;
    camera.background = {};
    camera.target = Make<RenderTarget>(320, 320, TargetOptions{.samples = 4});
    camera.DrawNow();
    ExpectPicture(camera.target->Read(), "engine/graphics/pictures/Figures.png");
}

TEST(Picture, SmallFiguresHaveFewerTrianglesAndMoreOfThemInPicturesThanOnTheScreen) {
    TestWorld world;
    TestFigure figure;
    SceneObject& object = SceneObject::Create("Camera");
    object.SetPosition({0, 0.9F, -4});
    auto& camera = object.Add<Camera>();
    // The same size as the target at the end of this test, so that the two lists of pixels can be
    // compared.
    RenderTarget::Screen().Resize(200, 300, 1);
    auto draw = [&](const Shared<RenderTarget>& target) {
        camera.target = target;
        camera.DrawNow();
        return (target ? *target : RenderTarget::Screen()).Read().pixels;
    };
    auto whole = draw(nullptr);
    Mesh& mesh = *figure.Model().mesh;
    // Both coarser levels get the full triangles, so whichever is chosen, the picture must equal
    // the one drawn below without coarser levels.
    mesh.Write(&Geometry::coarser, {mesh.Read().parts, mesh.Read().parts});
    figure.Move(1);
    auto moved = draw(nullptr);
    EXPECT_NE(moved, whole);
    mesh.Write(&Geometry::coarser, {});
    EXPECT_EQ(draw(nullptr), moved);

    // So far away the screen takes the second one.
    object.SetPosition({0, 0.9F, -0.75F});
    auto near = draw(nullptr);
    // The second coarser level now has only an empty part. The screen's picture changes if that
    // level is chosen, while a target of the same size must still show the figure as before.
    mesh.Write(&Geometry::coarser, {mesh.Read().parts, {{}}});
    EXPECT_NE(draw(nullptr), near);
    EXPECT_EQ(draw(Make<RenderTarget>(200, 300)), near);
}

/// What is saved lies over any ground as if it had been drawn there: its colours aren't mixed with the
/// transparent one's.
TEST(Picture, ASavedPictureHasStraightAlpha) {
    TestWorld world;
    TestFigure figure;
    TestFigure glass({0.3F, 0, -0.6F}, "LitTransparent");
    glass.Model().Own().SetColor("_Color", {0.6F, 1, 0.8F, 0.4F});
    SceneObject& object = SceneObject::Create("Camera");
    object.SetPosition({0, 0.9F, -2.4F});
    auto& camera = object.Add<Camera>();
    camera.target = Make<RenderTarget>(512, 512, TargetOptions{.samples = 4});
    auto draw = [&](Color background) {
        camera.background = background;
        camera.DrawNow();
        // Through the file format and back, so that what is compared is what a reader of the saved
        // file gets.
        return *DecodeImage(EncodePng(camera.target->Read()));
    };
    Image saved = draw({});
    Image onWhite = draw({1, 1, 1, 1});
    ASSERT_EQ(saved.width, 512);
    EXPECT_EQ(saved.pixels[3], 0);
    int between = 0;
    int worst = 0;
    for (size_t i = 0; i < saved.pixels.size(); i += 4) {
        int alpha = saved.pixels[i + 3];
        between += alpha > 0 && alpha < 255;
        for (size_t channel = i; channel < i + 3; ++channel) {
            // Lays the saved pixel over white: a channel of 100 with alpha 102 gives (100 * 102 +
            // 255 * 153) / 255 = 193. Had the colour been multiplied by alpha already, 40 would
            // give 169, far outside the tolerance.
            int laid = (saved.pixels[channel] * alpha + 255 * (255 - alpha)) / 255;
            worst = std::max(worst, std::abs(laid - onWhite.pixels[channel]));
        }
    }
    // Only partly transparent pixels can tell straight from multiplied alpha, so the comparison
    // means little without plenty of them.
    EXPECT_GT(between, 5000);
    EXPECT_LE(worst, 3);
}

TEST(Picture, WhatIsLeftToTheGpuTakesNoOtherMemory) {
    TestWorld world;
    auto texture = Make<Texture>(64, 64);
    texture->Prepare();
    LeaveToGpu(*texture);
    // The capacity, not the size: a vector that was merely cleared may still hold its memory.
    EXPECT_EQ(texture->Content().pixels.capacity(), 0);
    EXPECT_EQ(texture->Width(), 64);
}

}  // namespace engine
