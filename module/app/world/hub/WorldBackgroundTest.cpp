/*
 * Flies the background scene by setting its joysticks directly and checks where the object and its
 * camera end up. The expected figures come from the constants per frame in
 * WorldBackgroundTestLoader::OnLateFrame, so the two must be changed together.
 */
#include "engine/scene/Scenes.h"
#include "engine/testing/TestWorld.h"
#include "module/app/world/hub/WorldBackgroundTestLoader.h"

namespace QuveloWorld {
namespace {

TEST(WorldBackground, ThreeThumbsFlyThroughAMapWithoutARoom) {
    engine::TestWorld world;
    auto opened = engine::Scenes::Load("background");
    auto isOpen = [] { return engine::Scenes::Find("/Ground") != nullptr; };
    ASSERT_TRUE(world.RunUntil(isOpen, 10));
    auto& loader = *engine::Scenes::First<WorldBackgroundTestLoader>();
    engine::Vector3 before = loader.Object().Position();
    loader.viewJoystick->SetInput({1, 0});
    // 30 frames of 3 degrees make the 90 expected below.
    for (int i = 0; i < 30; ++i) world.Step();
    EXPECT_NEAR(loader.Object().Angles().y, 90, 0.1F);
    loader.viewJoystick->ResetInput();
    loader.moveJoystick->SetInput({0, 1});
    // Facing 90 degrees, forward is +x: 4 frames of 0.5 make the 2 metres.
    for (int i = 0; i < 4; ++i) world.Step();
    loader.moveJoystick->ResetInput();
    // Ahead is where it looks.
    EXPECT_NEAR(loader.Object().Position().x, before.x + 2, 0.01F);
    EXPECT_NEAR(loader.Object().Position().z, before.z, 0.01F);
    loader.dragJoystick->SetInput({0, 1});
    // 5 frames of 2 degrees tilt it by -10, which remainder also gets from 350.
    for (int i = 0; i < 5; ++i) world.Step();
    EXPECT_NEAR(std::remainder(loader.cam->LocalAngles().x, 360.0F), -10, 0.1F);
}

}  // namespace
}  // namespace QuveloWorld
