#include "module/app/minigame/player/Players.h"

#include "module/app/minigame/testing/ZombieTest.h"
#include "module/app/world/movement/QuveloWorldJoystick.h"

using engine::Vector3;
using namespace MiniGame;

namespace {

class PlayersTest : public ZombieTest {
protected:
    QuveloWorld::QuveloWorldJoystick& stick =
        world.Create("Stick").Add<QuveloWorld::QuveloWorldJoystick>(
            [this](auto& added) { added.base = world.Create("Ring").Add<engine::UiRect>(); });
};

}  // namespace

TEST_F(PlayersTest, TheUsersPlayerTellsItsWayAndWaitsForTheServer) {
    Begin({"me", "ann"});
    // Every second step tells, and one was over when all was loaded.
    Steps(1);
    stick.SetInput({0, 1});
    Steps(6);
    EXPECT_EQ(server.Asked(), (Lines{"move 0 6 0 103", "move 0 12 0 105", "move 0 19 0 109"}));
    world.Run(3);
    EXPECT_NEAR(Player(0).Object().Position().z, 2.425, 0.001);
}
