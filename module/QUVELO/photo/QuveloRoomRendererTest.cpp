/*
 * Checks the room by the colours in the finished picture, once as a camera's background and once
 * on a model behind the avatar. Keep puts plain textures into the asset cache, the avatar's
 * description names them with a "$", and Follow runs the world until they are loaded and the room
 * has drawn them. A pixel near a corner then tells which layer is seen there.
 */
#include "module/QUVELO/photo/QuveloRoomRenderer.h"

#include <gtest/gtest.h>

#include "engine/device/Screen.h"
#include "engine/graphics/Light.h"
#include "engine/testing/TestWorld.h"
#include "module/QUVELO.API/QuveloService.h"

namespace {

using namespace Quvelo;
using engine::Color;
using enum QuveloPropertyFlag;

struct QuveloRoomRendererTest : testing::Test {
    QuveloRoomRendererTest() {
        // Higher than wide, an aspect of 2/3, so the square room reaches beyond the view on both
        // sides.
        engine::Screen::SetSize(400, 600);
        world.Step();
        camera.angle = 30;
        camera.Object().SetPosition({0, 0.6F, 3});
        camera.Object().SetAngles({0, 180, 0});
    }
    static void Keep(const char* name, engine::Color32 color) {
        engine::Image plain(2, 2);
        for (size_t i = 0; i < plain.pixels.size(); i += 4) {
            // Four bytes a pixel, in the order of Color32.
            std::memcpy(&plain.pixels[i], &color, 4);
        }
        QuveloAssetCache::Set(name, engine::Make<engine::Texture>(plain));
    }
    void Follow(QuveloContext& avatar) {
        EXPECT_TRUE(world.RunUntil([&avatar] { return !avatar.IsContentLoading(); }, 60));
        // The room follows the description in its OnLateFrame, so it needs frames after the
        // content is there.
        world.Step();
        world.Step();
    }
    /// From the top left.
    static engine::Color32 Pixel(const engine::Image& image, float x, float y) {
        auto column = size_t(x * float(image.width));
        // The image's rows start at the bottom: in 600 rows, y = 0.05 is row 570. A y of 0 would
        // lie one row outside, so it has to be above 0, and x below 1.
        auto row = size_t((1 - y) * float(image.height));
        const uint8_t* pixel = &image.pixels[(row * size_t(image.width) + column) * 4];
        return {pixel[0], pixel[1], pixel[2], pixel[3]};
    }

    engine::TestWorld world;
    engine::Camera& camera = world.Create("Camera").Add<engine::Camera>();
};

TEST_F(QuveloRoomRendererTest, IsTheBackgroundOfItsCamera) {
    const engine::Color32 red{255, 0, 0, 255};
    const engine::Color32 green{0, 255, 0, 255};
    const engine::Color32 blue{0, 0, 255, 255};
    Keep("wall", red);
    Keep("floor", green);
    Keep("lamp", blue);
    QuveloContext& avatar = QuveloContext::Create(nullptr);
    avatar.Metadata.Set(RoomWallpaper, "$wall");
    avatar.Metadata.Set(RoomFloor, "$floor");
    // The context is handed over while the room is being made, so it is there before its first
    // frame.
    auto& room =
        camera.Object().Add<QuveloRoomRenderer>([&](auto& made) { made.context = avatar; });
    Follow(avatar);
    engine::Image picture = world.Picture();
    EXPECT_EQ(Pixel(picture, 0.05F, 0.05F), red);
    EXPECT_EQ(Pixel(picture, 0.05F, 0.95F), green);

    // The top left layer reaches from -0.03 to 0.47 across and from 0 to 0.3 down, so it now
    // covers the point where the wall was seen.
    avatar.Metadata.Set(RoomTopLeft, "$lamp");
    Follow(avatar);
    EXPECT_EQ(Pixel(world.Picture(), 0.05F, 0.05F), blue);
    room.SetPlaceholder(engine::Make<engine::Texture>(engine::Image(2, 2)));
    room.ClearPlaceholder();
    EXPECT_EQ(room.Material()->Number("_PlaceholderAlpha"), 0);
    // Without its command the camera no longer copies the room in, though the texture still
    // exists.
    room.SetEnabled(false);
    EXPECT_NE(Pixel(world.Picture(), 0.05F, 0.05F), blue);
}

TEST_F(QuveloRoomRendererTest, KeepsItsPicturesUntilNewOnesAreThere) {
    const engine::Color32 red{255, 0, 0, 255};
    const engine::Color32 blue{0, 0, 255, 255};
    Keep("wall", red);
    Keep("other", blue);
    QuveloContext& avatar = QuveloContext::Create(nullptr);
    avatar.Metadata.Set(RoomWallpaper, "$wall");
    auto& room =
        camera.Object().Add<QuveloRoomRenderer>([&](auto& made) { made.context = avatar; });
    Follow(avatar);
    auto wall = [this] { return Pixel(world.Picture(), 0.05F, 0.05F); };
    EXPECT_EQ(wall(), red);
    avatar.Metadata.Set(RoomWallpaper, "$other");
    for (int frame = 0; frame < 3; ++frame) {
        world.Step();
        // Either picture will do while the new one loads, but no empty room in between.
        EXPECT_TRUE(wall() == red || wall() == blue) << "frame " << frame;
    }
    EXPECT_EQ(wall(), blue);

    // What is asked of the room itself doesn't wait for clothes.
    QuveloService::hosts().Asset = "https://assets.test";
    // Held back before the top is set, so that the avatar keeps loading and its description stays
    // dirty.
    world.http.Hold();
    avatar.Metadata.Set(ClothesTop, "slow#");
    world.Step();
    // The room has had its first pictures, so it is drawn again despite the loading; with a fill
    // of 0 the room's white colour is what remains.
    room.SetFill(0);
    world.Step();
    EXPECT_TRUE(avatar.IsContentLoading());
    EXPECT_EQ(wall(), (engine::Color32{255, 255, 255, 255}));
}

TEST_F(QuveloRoomRendererTest, StandsBehindTheAvatar) {
    Keep("wall", {200, 220, 255, 255});
    Keep("floor", {220, 190, 150, 255});
    QuveloContext& avatar = QuveloContext::Create(nullptr);
    avatar.Metadata.Set(RoomWallpaper, "$wall");
    avatar.Metadata.Set(RoomFloor, "$floor");
    auto& wall = world.Create("Room");
    // The model has to be there before the room starts, because OnStart gives it the mesh and the
    // material. There is no camera on this object, so no command is added.
    wall.Add<engine::Model>();
    auto& room = wall.Add<QuveloRoomRenderer>([&](auto& made) { made.context = avatar; });
    auto& sun = world.Create("Sun");
    sun.Add<engine::Light>();
    sun.SetAngles({40, 160, 0});
    Follow(avatar);
    // After Follow, since the room must have started for its model to have the mesh that is scaled
    // here.
    room.FitToCamera(&camera);
    world.Step();
    engine::Image picture = world.Picture();
    // The room fills the view from the bottom to the top.
    EXPECT_EQ(Pixel(picture, 0.05F, 0.01F), (engine::Color32{200, 220, 255, 255}));
    // So close to the lower edge, the floor is seen only if the model reaches all the way down.
    EXPECT_EQ(Pixel(picture, 0.05F, 0.99F), (engine::Color32{220, 190, 150, 255}));
}

}  // namespace
