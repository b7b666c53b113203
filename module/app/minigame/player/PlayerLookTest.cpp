/*
 * Compares drawn pictures of three players with stored ones: after a bite, while running, and the
 * portrait for the result. DressedLoader builds avatars directly from the starter look. Drawing is
 * on only for the steps that a picture needs, and InTime restarts the motions beforehand, so that
 * loading times don't change what is seen.
 */
#include "module/app/minigame/player/PlayerLook.h"

#include "engine/animation/MotionPlayer.h"
#include "engine/device/Screen.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/RenderTarget.h"
#include "engine/testing/Pictures.h"
#include "module/app/avatar/StarterLook.h"
#include "module/app/minigame/flow/MsResourceMgr.h"
#include "module/app/minigame/testing/ZombieTest.h"

using engine::Vector3;
using namespace MiniGame;

namespace {

/// A real avatar, without the pools of the application.
class DressedLoader : public MiniGame4PlayerFastLoader {
protected:
    // The look is chosen by userCode, which DownloadCharacter fills in before it calls Create.
    void Load(VezeZurozu::Net::DETAIL /*detail*/, Complete complete) override {
        auto look = StarterLook(Object().Get<MiniGame4PlayerBase>()->userCode);
        auto& avatar = Quvelo::QuveloContext::Create(nullptr, std::move(look), GetKind().quality);
        OnLoaded(&avatar.Object(), complete);
    }
};

class PlayerLookTest : public ZombieTest {
protected:
    /// From here on everybody moves in time, however long each avatar took to come.
    void InTime() {
        // Comes before the loop: a motion player that arrived after the restart would be out of
        // step with the others.
        world.Settle();
        for (int i = 0; i < 3; ++i) {
            for (auto* motions : Player(i).Object().GetAllBelow<engine::MotionPlayer>()) {
                // A player that comes back begins its states anew.
                motions->Object().SetActive(false);
                motions->Object().SetActive(true);
            }
        }
    }
    void ExpectLook(const std::string& name) {
        // Whoever isn't seen doesn't move.
        world.SetDraws(true);
        Steps(2);
        world.SetDraws(false);
        engine::ExpectPicture(world.Picture(),
                              "module/app/minigame/player/pictures/" + name + ".png");
    }
};

}  // namespace

TEST_F(PlayerLookTest, HumansRunAndZombiesReachForThem) {
    engine::Screen::SetSize(500, 500);
    players.localPlayer = PlainLocalPlayer<DressedLoader>(world);
    players.remotePlayer = PlainPlayer<DressedLoader, MiniGame4RemotePlayer>(world);
    server.config.initPosition = {{-1.2F, 0, -7}, {1.2F, 0, -7}, {0, 0, -8.6F}};
    Begin({"me", "ann", "bob"});
    Instantiate(*MsResourceMgr::Load<engine::Template>("Prefab/MAP_1"));
    auto& eye = world.Create("Eye");
    eye.Add<engine::Camera>().angle = 60;
    eye.SetAngles({35, 0, 0});
    eye.SetPosition({0, 3.2F, -12});
    // Both are told the places where they stand, with action 0, so OnReceive merely turns them. An
    // angle of 180 looks along -z, towards the eye.
    server.onMoves.Raise({{1, {1.2F, 0, -7}, 180, 0}, {2, {0, 0, -8.6F}, 180, 0}});
    server.onGameStart.Raise({GameStart::Start, 1, {}});
    InTime();
    world.Run(1.5);
    ExpectLook("Bitten");
    world.Run(2);
    InTime();
    // Each goes one metre towards the eye. When the way is used up they run on for up to ten steps
    // without news, so the picture shows them moving.
    server.onMoves.Raise({{1, {1.2F, 0, -8}, 180, 200}, {2, {0, 0, -9.6F}, 180, 200}});
    world.Run(0.3);
    ExpectLook("Running");

    auto picture = Player(1).InitCamera();
    world.SetDraws(true);
    Steps(20);
    engine::Image image = dynamic_cast<engine::RenderTarget&>(*picture).Read();
    engine::ExpectPicture(image, "module/app/minigame/player/pictures/Result.png");
}
