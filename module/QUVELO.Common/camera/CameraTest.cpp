/*
 * Tests placing and capturing, the picture laid over a background, and the softening of slanted
 * edges. Apart from the placing, the checks read pixels back from small targets. Plain colours
 * such as full red and blue are used so that a pixel tells at once which layer it came from.
 */
#include <gtest/gtest.h>

#include "engine/graphics/Model.h"
#include "engine/graphics/RenderTarget.h"
#include "engine/testing/TestWorld.h"
#include "module/QUVELO.Common/camera/CameraExtensions.h"
#include "module/QUVELO.Common/camera/PostProcessingLUT.h"
#include "module/QUVELO.Common/camera/SoftEdges.h"

namespace {

using engine::Color32;
using engine::Vector3;
using Quvelo::Graphic::PostProcessingLUT;

TEST(TransformExtensions, PlacesThingsAroundOthers) {
    engine::TestWorld world;
    auto& target = world.Create("Target");
    auto& object = world.Create("Object");
    Quvelo::TransformExtensions::TransformAround(object, &target, {0, 0, 1}, {0, 90, 0});
    // A quarter turn about y carries (0, 0, 1) to (1, 0, 0); the distance allows for rounding in
    // the rotation.
    EXPECT_LT(glm::distance(object.Position(), Vector3(1, 0, 0)), 1e-5);
    object.SetPosition({0, 0, 0});
    Quvelo::TransformExtensions::TransformAroundLerp(object, &target, {0, 0, 2}, {0, 0, 0}, {},
                                                     0.5F);
    // Half of the way from the origin to (0, 0, 2).
    EXPECT_EQ(object.Position(), Vector3(0, 0, 1));

    auto& camera = object.Add<engine::Camera>();
    camera.background = {1, 0, 0, 1};
    auto picture = Quvelo::CameraExtensions::CaptureWithBaseTransform(camera, 8, 4, target,
                                                                      {0, 0, 3}, {0, 0, 0});
    EXPECT_EQ(picture->Width(), 8);
    // Index 1 is the green of the first pixel: 255 from Capture's white default, where the
    // camera's own red would give 0.
    EXPECT_EQ(picture->Pixels()[1], 255);
    EXPECT_EQ(object.Position(), Vector3(0, 0, 1));
    // The capture set a target and a white background; both must be undone, so green is 0 again.
    EXPECT_FALSE(camera.target);
    EXPECT_EQ(camera.background.g, 0);
}

TEST(PostProcessingLUT, PutsThePictureOverABackground) {
    engine::TestWorld world;
    auto& object = world.Create("Camera");
    auto& camera = object.Add<engine::Camera>();
    camera.background = {1, 0, 0, 1};
    auto target = engine::Make<engine::RenderTarget>(16, 16);
    camera.target = target;
    auto& effect = object.Add<PostProcessingLUT>();
    // Without a background there is nothing to put the picture over.
    EXPECT_FALSE(effect.WantsImage());
    effect.SetBackgroundColor({0, 0, 1, 1});
    effect.scale = 0.5F;
    camera.DrawNow();
    engine::Image image = target->Read();
    auto at = [&image](size_t x, size_t y) {
        // Four bytes a pixel in rows of 16, so (1, 1) starts at byte 68.
        const uint8_t* pixel = &image.pixels[(y * 16 + x) * 4];
        return Color32(pixel[0], pixel[1], pixel[2], pixel[3]);
    };
    // At half the size the picture leaves a border: the middle shows the camera's red, the corner
    // the blue behind it.
    EXPECT_EQ(at(8, 8), Color32(255, 0, 0));
    EXPECT_EQ(at(1, 1), Color32(0, 0, 255));
    effect.SetBackgroundTexture(engine::Make<engine::Texture>(2, 2));
    effect.SetBackgroundColor({0, 1, 0, 1});
    // Choosing a colour drops the texture set before.
    EXPECT_FALSE(effect.BackgroundTexture());
}

TEST(SoftEdges, SlantedOnesHaveTonesInBetween) {
    engine::TestWorld world;
    auto& object = world.Create("Camera");
    auto& camera = object.Add<engine::Camera>();
    camera.background = {0, 0, 0, 1};
    auto target = engine::Make<engine::RenderTarget>(64, 64);
    camera.target = target;
    auto& model = world.Create("Slope").Add<engine::Model>();
    // The edge from (-9, 6) to (9, -6) passes through the middle of the view on a slant, which is
    // where steps or soft tones appear.
    model.mesh = engine::Make<engine::Mesh>(
        engine::Geometry{.positions = {{-9, -9, 5}, {-9, 6, 5}, {9, -6, 5}}, .parts = {{0, 1, 2}}});
    model.materials = {engine::Make<engine::Material>("Unlit")};
    auto tones = [&] {
        camera.DrawNow();
        engine::Image image = target->Read();
        int found = 0;
        // Looks at the red byte of each pixel. The background is 0, so values strictly between 0
        // and 255 are blended edge pixels.
        for (size_t i = 0; i < image.pixels.size(); i += 4)
            found += image.pixels[i] > 0 && image.pixels[i] < 255;
        return found;
    };
    // Hard edges first, so that the tones counted afterwards are owed to SoftEdges.
    EXPECT_EQ(tones(), 0);
    object.Add<SoftEdges>();
    EXPECT_GT(tones(), 20);
}

}  // namespace
