#include <gtest/gtest.h>

#include "engine/base/Record.h"
#include "module/app/room-common/AvatarMotions.h"
#include "module/app/world/avatar/QuveloLoadingContainer.h"
#include "module/app/world/testing/WorldTest.h"

using namespace QuveloWorld;

namespace {

class AvatarTest : public WorldTest {
protected:
    engine::MotionPlayer& Animator(const std::string& user) {
        return *WorldPlayerRegistry::Get<AvatarContainer>(user)->Animator();
    }
};

TEST_F(AvatarTest, MotionsFollowTheCharactersNumbers) {
    UseContainer<QuveloLoadingContainer, AvatarMotions>();
    Begin();
    auto& motions = *Come("me").Get<AvatarMotions>();
    ASSERT_TRUE(world.RunUntil([&] { return motions.HasAvatar(); }, 10));
    auto after = [&](float state, float jump) {
        motions.SetNumber("State", state);
        motions.SetNumber("JumpState", jump);
        world.Run(0.5);
        return Animator("me").StateName();
    };
    EXPECT_EQ(after(1, 0), "WALK");
    EXPECT_EQ(after(2, 0), "RUN");
    EXPECT_EQ(after(4, 100), "JUMP_MOVE");
    EXPECT_EQ(after(4, 200), "FALL");
    EXPECT_EQ(after(4, 201), "PARACHUTE");
    EXPECT_EQ(after(0, 0), "IDLE");
    // A gesture lasts while one stands, repeated or once.
    motions.SetNumber("Repeat", 1);
    motions.PlayAnimation("ACTION1");
    world.Run(6);
    EXPECT_EQ(Animator("me").StateName(), "ACTION1");
    motions.SetNumber("Repeat", 0);
    world.Run(0.5);
    EXPECT_EQ(Animator("me").StateName(), "IDLE");
}

}  // namespace
