#include "engine/graphics/Camera.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Pointer.h"
#include "module/app/party/game/crush-mineral/PartyGameCrushMineral.h"
#include "module/app/party/game/obstacle/ObstacleController.h"
#include "module/app/party/game/spotlight/PartyGameSpotlights.h"
#include "module/app/party/game/stop-watch/PartyGameStopWatch.h"
#include "module/app/party/game/ufo/PartyGameUFO.h"
#include "module/app/party/game/visiter-alien/VisiterAlien.h"
#include "module/app/party/testing/GameStage.h"
#include "module/app/room-common/TouchArea.h"

using namespace QuveloParty;
using engine::SceneObject;

namespace {

/// Games below all that the party's scene has, played by fingers where their controls are seen.
class Fingers : public GameStage {
protected:
    Fingers() {
        world.Create("Touches").Add<VezeZurozu::Net::TouchArea>();
        engine::Instantiate(*engine::Resources::Load<engine::Template>("party/screen"));
    }
    template <typename Game>
    Game& Play(qwpb::PartyGameType type) {
        auto& game = Enter<Game>(type, {"me", "ann"}, 7);
        EXPECT_TRUE(world.RunUntil([this] { return !server.Names().empty(); }));
        StartGame();
        return game;
    }
    static engine::Vector2 PixelOf(const SceneObject& control) {
        engine::Rect box = engine::UiRect::Find(control)->Local();
        engine::Vector3 middle =
            control.PointToWorld({box.x + box.width / 2, box.y + box.height / 2, 0});
        const engine::Canvas* canvas = engine::Canvas::Above(control);
        return engine::Vector2(canvas->IsOverScreen() ? middle
                                                      : engine::Camera::Main()->ToScreen(middle));
    }
    /// On the button of that object, as soon as it is there.
    void Tap(const SceneObject& control) {
        auto* button = control.GetBelow<engine::Button>();
        ASSERT_TRUE(button);
        ASSERT_TRUE(
            world.RunUntil([&] { return engine::Pointer::IsReachable(button->Object()); }, 5));
        world.Touch(PixelOf(button->Object()));
    }
};

TEST_F(Fingers, ShootTheFlyingObject) {
    auto& game = Play<PartyGameUFO>(qwpb::PGT_UFOPicture);
    ASSERT_TRUE(
        world.RunUntil([&] { return game.shutter->Active() && game.Flown() >= 0.45F; }, 20));
    Tap(*game.shutter);
    EXPECT_TRUE(Sent().isplay());
    EXPECT_NEAR(Sent().ufoinfo().location(), 0.5, 0.1);
}

TEST_F(Fingers, StopAWatch) {
    auto& game = Play<PartyGameStopWatch>(qwpb::PGT_Stopwatch);
    ASSERT_TRUE(
        world.RunUntil([&] { return game.WatchOf(0) && game.WatchOf(0)->IsRunning(); }, 30));
    world.Run(game.TargetTime() - 0.5);
    Tap(game.button->Object());
    EXPECT_TRUE(Sent().isplay());
    EXPECT_GT(Sent().score(), 8);
}

TEST_F(Fingers, BreakMinerals) {
    auto& game = Play<PartyGameCrushMineral>(qwpb::PGT_CrushMineral);
    ASSERT_TRUE(world.RunUntil([&] { return game.crosshair->Active(); }, 20));
    for (int i = 0; i < 5; ++i) Tap(*game.buttonList[size_t(game.KindAt(0))]);
    EXPECT_EQ(game.BreakCount(), 5);
}

TEST_F(Fingers, JumpOverObstaclesAndBendForThem) {
    auto& game = Play<ObstacleController>(qwpb::PGT_AvoidObstacle);
    ASSERT_TRUE(world.RunUntil([&] { return game.buttonGroup->Active(); }, 20));
    ASSERT_TRUE(world.RunUntil([&] { return !game.Note().IsInProgress(); }, 20));
    for (int i = 0; i < 4; ++i) {
        ASSERT_TRUE(world.RunUntil(
            [&] { return game.Note().IsInProgress() && game.Note().lifeIndex == 6; }, 10));
        bool jumps = game.Note().type == ObstacleNote::TYPE::JUMP;
        Tap(*game.buttonGroup->Child(jumps ? "Jump" : "Bend"));
        ASSERT_TRUE(world.RunUntil([&] { return !game.Note().IsInProgress(); }, 5));
    }
    EXPECT_EQ(game.Player().score, 4);
}

TEST_F(Fingers, CountAliens) {
    auto& game = Play<VisiterAlien>(qwpb::PGT_AlienCounting);
    ASSERT_TRUE(world.RunUntil([&] { return game.grpPhase->Active(); }, 30));
    for (int i = 0; i < 3; ++i) Tap(*game.btnCountUp);
    EXPECT_EQ(game.countText->text, "3");
}

TEST_F(Fingers, FleeFromTheLights) {
    auto& game = Play<PartyGameSpotlights>(qwpb::PGT_Spotlight);
    ASSERT_TRUE(world.RunUntil([&] { return game.GamePlayTime() > 0.2F; }, 20));
    const SceneObject& avatar = PartyGamePlayerRegistry::Local()->container->Object();
    engine::Vector3 before = avatar.Position();
    engine::Vector2 stick = PixelOf(game.joystick->Object());
    world.Drag(stick, stick + engine::Vector2(90, 0), 1);
    EXPECT_GT(glm::distance(avatar.Position(), before), 0.5F);
    EXPECT_GT(game.Score(0), 0);
}

}  // namespace
