/*
 * Plays a camera through its whole life with a made-up scene: permission refused, then granted,
 * front and back view, a changed scene, and switched off. Snapshots are reduced to three letters,
 * one for each point looked at, which show whether the picture is upright and which way it is
 * mirrored.
 */
#include "module/QUVELO.GUI/shapes/WebCamImage.h"

#include <gtest/gtest.h>

#include "engine/testing/TestWorld.h"
#include "engine/ui/Canvas.h"

namespace {

using engine::Color32;
using engine::ShellValue;

TEST(WebCamImage, ShowsPeopleUprightAndAsInAMirror) {
    engine::TestWorld world;
    std::string answer = "DENIED_TEMPORARY";
    // Answers at once with whatever `answer` holds at that moment, so changing the string changes
    // the next reply.
    world.shell.Answer("requestPermission", [&answer](std::span<const ShellValue> values) {
        values[2].To<std::shared_ptr<engine::ShellHandler>>()->FromShell("onPermission", {answer});
        return ShellValue();
    });
    // Red above, green at the lower left, blue at the lower right.
    engine::Image scene(720, 1280);
    for (int y = 0; y < scene.height; ++y) {
        for (int x = 0; x < scene.width; ++x) {
            uint8_t* pixel = &scene.pixels[size_t(y * scene.width + x) * 4];
            // Rows count from the bottom: 640 and above are red, below that x decides between
            // green and blue.
            pixel[y >= 640 ? 0 : x < 360 ? 1 : 2] = 255;
            pixel[3] = 255;
        }
    }
    engine::DeviceCamera::Show(scene);
    auto& canvas = world.Create("Canvas");
    canvas.Add<engine::Canvas>();
    auto& object = engine::SceneObject::Create("Camera", canvas);
    engine::UiRect::Of(object).SetSize({300, 400});
    auto& image = object.Add<WebCamImage>([](WebCamImage& made) {
        made.AutoPlay = true;
        made.CaptureResolution = 60;
    });
    world.Run(0.5);
    EXPECT_FALSE(image.IsPlaying());
    answer = "ALLOWED";
    // Appearing again is what asks for the permission a second time.
    object.SetActive(false);
    object.SetActive(true);
    EXPECT_TRUE(world.RunUntil([&image] { return image.IsPlaying(); }));
    auto look = [&] {
        world.Run(0.3);
        engine::Shared<engine::Texture> picture;
        image.CaptureFor([&picture](const auto& taken) { picture = taken; });
        // The snapshot is taken at the end of a frame, so one has to pass before `picture` is set.
        world.Step();
        EXPECT_EQ(picture->Height(), 80);
        std::string colors;
        // Top middle, lower left and lower right of a snapshot of 60 by 80.
        for (auto [x, y] : {std::pair(30, 70), {10, 10}, {50, 10}}) {
            const uint8_t* pixel = &picture->Pixels()[size_t(y * 60 + x) * 4];
            colors += pixel[0] > 128 ? 'r' : pixel[1] > 128 ? 'g' : 'b';
        }
        return colors;
    };
    // The front camera comes first and is mirrored, so blue is on the left; the back camera below
    // is not.
    EXPECT_EQ(look(), "rbg");
    image.SwitchCamera();
    EXPECT_EQ(look(), "rgb");
    // What stands before it changes.
    std::ranges::fill(scene.pixels, uint8_t(255));
    engine::DeviceCamera::Show(scene);
    // White reads as "r" because red is tested first.
    EXPECT_EQ(look(), "rrr");
    object.SetActive(false);
    EXPECT_FALSE(image.IsPlaying());
}

}  // namespace
