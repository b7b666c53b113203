/*
 * Plays the four games of the playground by touch, from the tap on a thing to the result. The
 * fixture Played loads the map, gives the user bait and takes the part of the server. In each game
 * the test waits with Await for a request of the device, returns the matching event with Tell, and
 * touches the screen as the game needs it. The order is that of the real exchange, since a game
 * goes on to its next step when the server has spoken.
 */
#include "engine/base/Preferences.h"
#include "engine/device/Input.h"
#include "module/QUVELO.API/session/QuveloUserInfo.h"
#include "module/app/world/activity/duel/GamePanels.h"
#include "module/app/world/activity/fishing/WorldFishingCastButton.h"
#include "module/app/world/activity/fishing/WorldFishingRewardView.h"
#include "module/app/world/activity/fishing/game/WorldFishingController.h"
#include "module/app/world/activity/shooting/ShootingTargetController.h"
#include "module/app/world/activity/shooting/WorldShootingContollerUI.h"
#include "module/app/world/activity/ski-jump/WorldSkiJumpController.h"
#include "module/app/world/screen/PopupWidgets.h"
#include "module/app/world/testing/Walk.h"

namespace QuveloWorld {
namespace {

using engine::SceneObject;

constexpr const char* catalogue = R"({"contents":[
    {"id":"QW_ITEM_PASTEBAIT","title":"Bread","keywords":["worlditem"]}]})";

/// What one plays in the playground, by fingers alone: from the tap on its icon to the points. The test speaks for the
/// server.
class Played : public testing::Test {
protected:
    // The user owns five pieces of bait, and both tutorials count as seen, so that neither stands
    // between the tap and the game.
    Played() {
        ShowCatalogue(walk.world, catalogue);
        QuveloAccountUser::Apply(R"({"hasItems":[{"id":"QW_ITEM_PASTEBAIT","qty":5}]})");
        for (const char* known : {"world.shooting.tutorial", "world.fishing.tutorial"})
            engine::Preferences::SetInt(known, 1);
        walk.visit.Turn(false);
    }
    // Takes the event by value: kind and sender are written into the copy, and the caller may go
    // on using its own.
    void Tell(qwpb::EventType kind, qwpb::DivisionEvent event = {}) {
        event.set_eventtype(kind);
        event.set_sender("me");
        walk.visit.Push(event);
    }
    /// The playground is large: frames of a phone that is busy.
    bool Until(const std::function<bool()>& test, double seconds) {
        // Steps in frames of 0.04 seconds, so 5 seconds are about 125 frames. The smallest wait is
        // still a whole frame: Wait(0.01) lets 0.04 seconds pass. The test is asked before each
        // frame and once more at the end, so it must bear being called repeatedly.
        constexpr double frame = 1.0 / 25;
        for (double left = seconds; left > 0 && !test(); left -= frame) walk.world.Step(frame);
        return test();
    }
    void Wait(double seconds) {
        Until([] { return false; }, seconds);
    }
    /// Once the user's device has asked for it.
    template <typename Request, typename Response>
    Request Await(const ServiceCall<Request, Response>& call, double seconds = 15) {
        // Counts requests since the start of the test. One that was made earlier satisfies it at
        // once, and the latest is returned.
        auto isMade = [&] {
            return std::ranges::count(server.calls, call.path, &FakeGameServer::Call::path) > 0;
        };
        // Throws, as the fatal assertions of gtest can't be used in a function that returns a
        // value.
        if (!Until(isMade, seconds))
            throw std::logic_error(std::string("nobody asked for ") + call.path);
        return server.Last(call);
    }
    void Press(const SceneObject& object) { walk.thumbs.Tap(Thumbs::MiddleOf(object)); }
    void Agree() {
        // Presses the first button that confirms. With no question on the screen the test fails
        // here instead of at some later wait.
        for (auto* button : engine::Scenes::All<PopupButton>())
            if (button->confirms) return Press(button->Object());
        FAIL() << "nothing is asked";
    }

    Walk walk{"map/Playground",
              {"Fish", "FishingItem", "FishingGauge", "Constants", "WorldLocalization", "Item"}};
    // Refers into walk, and so has to be declared after it: members are initialized in the order
    // of their declaration.
    FakeGameServer& server = walk.server;
};

TEST_F(Played, ADuelIsWonByTapping) {
    walk.visit.Appear("ann");
    walk.TapThing("Duel/Table");
    Agree();
    auto asked = Await(QWorld::ReadyGame);
    // Reports one state for the given users, with the ids of the game that the device has asked
    // for. The first letter decides the rest: "me" is the first player and wins once, "ann" loses.
    auto tell = [&](std::initializer_list<const char*> users, qwpb::GameEvent state) {
        qwpb::DivisionEvent event;
        for (const char* user : users) {
            qwpb::GamePlayer& player = *event.mutable_playgame()->add_player();
            player.set_playerid(user);
            player.set_gameid(asked.gameid());
            player.set_gameobjectid(asked.gameobjectid());
            player.set_firstplayer(*user == 'm');
            player.set_ge(state);
            player.set_rt(*user == 'm' ? qwpb::GR_WIN : qwpb::GR_LOSE);
            player.set_winingcnt(*user == 'm');
        }
        Tell(qwpb::ET_PlayGame, event);
    };
    // First the user alone is ready. The start names both sides.
    tell({"me"}, qwpb::GE_Ready);
    tell({"ann", "me"}, qwpb::GE_Start);
    Await(QWorld::PlayGame);
    // Five taps while the game runs, and the device has to report just these five as its value.
    for (int i = 0; i < 5; ++i) walk.thumbs.Tap({700, 300});
    EXPECT_EQ(Await(QWorld::EndGame).gameplaydata().nvalue(), 5);
    tell({"me", "ann"}, qwpb::GE_End);
    EXPECT_TRUE(Until([] { return engine::Scenes::First<GameRecordPanelView>(); }, 5));
}

TEST_F(Played, AShotHitsTheTargetThatTheFingerAimsAt) {
    walk.TapThing("Range/Booth");
    qwpb::DivisionEvent event;
    event.mutable_setshootingrange()->set_objectid(Await(QWorld::SetShootingRange).objectid());
    Tell(qwpb::ET_SetShootingRange, event);
    // The catalogue is asked for costumes.
    Wait(4);
    auto* screen = WorldBasePopup::FindActive<WorldShootingContollerUI>();
    ASSERT_TRUE(screen);
    engine::Vector2 finger(500, 300);
    engine::Input::Press(1, finger);
    Wait(0.4);
    for (int i = 0; i < 60; ++i) {
        engine::Vector2 aim(screen->transAim->Position());
        // Begins infinitely long, so that the first target that still stands is nearer than that.
        // Then the nearest to the aim wins.
        engine::Vector2 way(INFINITY, 0);
        for (auto* target : engine::Scenes::All<ShootingTargetController>()) {
            if (target->isDamaged() || !target->collider_target) continue;
            engine::Vector2 there(
                engine::Camera::Main()->ToScreen(target->collider_target->Object().Position()));
            if (glm::length(there - aim) < glm::length(way)) way = there - aim;
        }
        // Goes a tenth of the way and measures again: for a gap of 100 the finger moves by 10
        // before the next look at aim and targets. This way it needn't know how the aim follows
        // the finger.
        engine::Input::Move(1, finger += way * 0.1F);
        Wait(0.01);
    }
    // Lifting the finger fires the shot.
    engine::Input::Release(1);
    EXPECT_GT(Await(QWorld::Shooting, 3).shotscore(), 30);
}

TEST_F(Played, AJumpFromTheHillIsMeasured) {
    using Hill = WorldSkiJumpController;
    walk.TapThing("SkiJump/Station");
    qwpb::DivisionEvent event;
    event.mutable_startskijump()->set_skijumpspot(Await(QWorld::StartSkiJump).skijumpspot());
    event.mutable_startskijump()->set_randomseed(7);
    Tell(qwpb::ET_StartSkiJump, event);
    Wait(4.6);
    // Each Wait(0.1) takes three frames, or 0.12 seconds, so the taps are spread over at least 2.4
    // seconds.
    for (int i = 0; i < 20; ++i) {
        walk.thumbs.Tap({700, 300});
        Wait(0.1);
    }
    // Waits until the button is active, then a little longer, since the moment of the press
    // counts. A failed ASSERT leaves this lambda but not the test around it.
    auto pressWhenShown = [this](const char* button, double later) {
        auto* screen = WorldBasePopup::FindActive<Hill>();
        ASSERT_TRUE(screen);
        const SceneObject& shown = *screen->Object().Child(button);
        ASSERT_TRUE(Until([&] { return shown.Active(); }, 15)) << button;
        Wait(later);
        Press(shown);
    };
    // 1.7 seconds after the button has appeared. For the landing below it is 2.15.
    pressWhenShown("Jump", 2 * 0.85);
    event.Clear();
    // The server's event repeats the score that the device has reported for the jump.
    event.mutable_skijumptojump()->set_score(Await(QWorld::SkiJumpToJumping).score());
    EXPECT_GT(event.skijumptojump().score(), 0);
    Tell(qwpb::ET_SkiJumpToJump, event);
    pressWhenShown("Land", 2.5 * 0.86);
    EXPECT_GT(Await(QWorld::SkiJumpToLanding).score(), 0);
}

TEST_F(Played, AFishIsCaughtByTappingWhereItSwims) {
    walk.TapThing("Fishing/Left", {0, 0.2F, 1.2F});
    qwpb::DivisionEvent event;
    event.mutable_readyfishing()->set_fishingspot(Await(QWorld::ReadyFishing).fishingspot());
    Tell(qwpb::ET_ReadyFishing, event);
    Wait(1);
    auto* cast = engine::Scenes::First<WorldFishingCastButton>();
    ASSERT_TRUE(cast);
    Press(cast->Object());
    Await(QWorld::SetFishing);
    event.Clear();
    event.mutable_setfishing()->set_bite(1);
    Tell(qwpb::ET_SettingFishing, event);
    Await(QWorld::StartFishingGame);
    event.Clear();
    qwpb::FishSpecies minnow;
    minnow.set_species("fish_minnow");
    minnow.set_grade("silver");
    minnow.set_size(10);
    *event.mutable_startminigame()->mutable_species() = minnow;
    Tell(qwpb::ET_StartFishingMiniGame, event);
    // The game is over for the test once the device has sent its result, whatever is still on the
    // screen.
    auto isOver = [this] {
        return std::ranges::count(server.calls, QWorld::EndFishingGame.path,
                                  &FakeGameServer::Call::path) > 0;
    };
    // At least one frame of 0.04 seconds a round, so 700 rounds leave the fish 28 seconds or more.
    for (int i = 0; i < 700 && !isOver(); ++i) {
        auto* game = WorldBasePopup::FindActive<WorldFishingController>();
        // Looked up again in each round, for the game opens some time after the event and may
        // close between two rounds.
        if (game && game->fish->handle) {
            float fish = game->fish->handle->Object().Position().x;
            engine::Rect best = game->perfect->Box();
            // Taps just while the fish is inside the best zone. With a zone from 100 to 150, a
            // fish at 120 is worth a tap and one at 160 isn't.
            if (fish > best.x && fish < best.x + best.width) Press(*game->touch->Parent());
        }
        Wait(0.01);
    }
    ASSERT_TRUE(isOver());
    EXPECT_TRUE(server.Last(QWorld::EndFishingGame).success());
    event.Clear();
    // The server confirms the catch with the same fish that it put on the hook. The reward is
    // shown after that.
    event.mutable_endminigame()->mutable_rt()->set_success(true);
    *event.mutable_endminigame()->mutable_rt()->mutable_species() = minnow;
    Tell(qwpb::ET_EndFishingMiniGame, event);
    EXPECT_TRUE(Until([] { return WorldBasePopup::FindActive<WorldFishingRewardView>(); }, 8));
}

}  // namespace
}  // namespace QuveloWorld
