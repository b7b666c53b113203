/*
 * Plays the party's games from the announcement to the result, with touches at screen pixels and
 * events on a fake server's stream. The fixture loads the scene, opens the stream and lets two
 * players in. A game's test then calls `Play`, waits with `Until` for a control, taps it and
 * checks what `Result` finds in the last call to the server. Waiting steps the one world that
 * everything lives in, so the sign of life sent each second goes on meanwhile.
 */
#include <chrono>
#include <source_location>
#include <thread>

#include "engine/device/Input.h"
#include "engine/graphics/Camera.h"
#include "engine/scene/Waits.h"
#include "engine/testing/EveryPhone.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Pointer.h"
#include "module/app/application/Links.h"
#include "module/app/application/QuveloApplication.h"
#include "module/app/application/SceneChange.h"
#include "module/app/party/game/crush-mineral/PartyGameCrushMineral.h"
#include "module/app/party/game/obstacle/ObstacleController.h"
#include "module/app/party/game/spotlight/PartyGameSpotlights.h"
#include "module/app/party/game/stop-watch/PartyGameStopWatch.h"
#include "module/app/party/game/throw-ring/PartyGameThrowRing.h"
#include "module/app/party/game/ufo/PartyGameUFO.h"
#include "module/app/party/game/visiter-alien/VisiterAlien.h"
#include "module/app/party/hub/Rounds.h"
#include "module/app/shell/Module.h"
#include "module/app/world-network/connection/Account.h"
#include "module/app/world-network/connection/BlockUserRegistry.h"
#include "module/app/world-network/connection/KnownServers.h"
#include "module/app/world-network/connection/ServerTime.h"
#include "module/app/world-network/lobby/PartyConnector.h"
#include "module/app/world-network/testing/FakeGameServer.h"
#include "module/app/world/testing/Catalogue.h"

using namespace QuveloParty;
using engine::SceneObject;

namespace {

/// The party's scene as it is, with the user and ann, played by fingers where controls are seen. The test speaks for the
/// server.
class Fingers : public testing::Test {
protected:
    Fingers() {
        QuveloWorld::ShowCatalogue(world, "{}");
        Until([] {
            auto* application = QuveloApplication::Instance();
            return application && application->IsInitialized();
        });
        QuveloWorld::OpenContent(world);
        // The same id enters the room below, which makes that player the local one.
        VezeZurozu::Net::Account::SetId("me");
        VezeZurozu::Net::BlockUserRegistry::Set({});
        VezeZurozu::Net::KnownServers::Learn("game.test:1");
        VezeZurozu::Net::Party::Connector::SetReservedRoomInfo(
            VezeZurozu::Net::Party::GameRoomInfo{.address = "game.test:1", .division = "party1"});
        SceneChange::EnterArea("gameload", "gameunload");
        engine::Scenes::Load("game");
        // The stream must have been asked for by the connection before the server's side can open
        // it.
        Until([this] { return !server->streams.empty(); });
        server->Stream(QCommon::Enter).Open();
        // The line lives.
        engine::Every(owner_, 1, [this](float) {
            // This runs while the world steps, so it uses `Tell`: `Push` would step the world
            // again from within.
            qwpb::DivisionEvent sign;
            sign.set_eventtype(qwpb::ET_Mine);
            Tell(sign);
        });
        qwpb::DivisionEvent room;
        room.set_eventtype(qwpb::ET_RoomInfo);
        room.mutable_room()->set_id("party1");
        Push(room);
        for (const char* user : {"me", "ann"}) {
            qwpb::DivisionEvent event;
            event.set_eventtype(qwpb::ET_Enter);
            event.set_sender(user);
            event.mutable_newplayer()->set_quvelometa("{}");
            // The comparison serves as the slot: "me" gets 0 and "ann" gets 1.
            event.mutable_newplayer()->set_partygameslot(*user == 'a');
            Push(event);
        }
    }
    /// What hears the streams ends with the world.
    ~Fingers() override { server->streams.clear(); }

    // The default argument is evaluated where `Until` is called, so the message names the line in
    // the test. It throws because an ASSERT would leave only this helper and let the test run on.
    void Until(const std::function<bool()>& test, double seconds = 30,
               std::source_location from = std::source_location::current()) {
        bool isTrue = world.RunUntil(
            [&test] {
                // Other threads get a little real time at each look, or the world's seconds could
                // run out before their work is done.
                std::this_thread::sleep_for(std::chrono::microseconds(100));
                return test();
            },
            seconds);
        if (!isTrue) throw std::logic_error("never came: line " + std::to_string(from.line()));
    }
    void Tell(qwpb::DivisionEvent event) {
        // The time is stamped on a copy, so the caller's event stays as it was and can be filled
        // again.
        event.set_ts(VezeZurozu::Net::ServerTime::LocalNow());
        server->Stream(QCommon::Enter).Push(event);
    }
    void Push(const qwpb::DivisionEvent& event) {
        Tell(event);
        world.Step();
    }
    /// From the announcement to its start.
    template <typename Game>
    Game& Play(qwpb::PartyGameType type) {
        qwpb::DivisionEvent event;
        event.set_eventtype(qwpb::ET_WaitingForPartyGameStart);
        event.mutable_partygameinfo()->set_gametype(type);
        // A fixed seed gives every run the same course.
        event.mutable_partygameinfo()->set_randomseed(7);
        event.mutable_partygameinfo()->set_currentround(1);
        event.mutable_partygameinfo()->set_totalround(3);
        Push(event);
        // The start may follow only when the game has reported that it is ready. `Asked` looks
        // through the calls without taking them away, so a call once made keeps counting.
        Until([this] { return Asked(QParty::PartyGameResourceReady.path); });
        event.Clear();
        event.set_eventtype(qwpb::ET_StartPartyGame);
        Push(event);
        auto* rounds = VezeZurozu::Net::RoomController::Find<Rounds>();
        // Cast as a reference, a game of another type throws `std::bad_cast` here instead of
        // giving null.
        return dynamic_cast<Game&>(*rounds->loadedGameBase());
    }
    bool Asked(std::string_view path) const {
        return std::ranges::count(server->calls, path, &FakeGameServer::Call::path) > 0;
    }
    /// How the user has played, as the server hears it at the end.
    qwpb::PlayerPartyGameInfo Result() {
        // This waits for the game's own end, however early the player was done. If the result has
        // gone out already, it returns at once.
        Until([this] { return Asked(QParty::EndPartyGame.path); }, 90);
        auto result = server->Last(QParty::EndPartyGame).gameresult();
        EXPECT_TRUE(result.isplay());
        return result;
    }

    static engine::Vector2 PixelOf(const SceneObject& control) {
        // The box is measured from the control's pivot, which needn't be its middle: from x = -20
        // with a width of 100 the middle is at 30.
        engine::Rect box = engine::UiRect::Find(control)->Local();
        engine::Vector3 middle =
            control.PointToWorld({box.x + box.width / 2, box.y + box.height / 2, 0});
        const engine::Canvas* canvas = engine::Canvas::Above(control);
        // On a canvas over the screen, world units are pixels already. Any other canvas stands in
        // the scene and is seen through the main camera.
        return engine::Vector2(canvas->IsOverScreen() ? middle
                                                      : engine::Camera::Main()->ToScreen(middle));
    }
    /// On the button of that object, as soon as it is there.
    void Tap(const SceneObject& control) {
        auto* button = control.GetBelow<engine::Button>();
        ASSERT_TRUE(button);
        Until([&] { return engine::Pointer::IsReachable(button->Object()); });
        // The first hit must belong to this very button, or the touch would go to something else.
        // It may be a label or picture on it, which is why the button is looked for upwards from
        // there.
        auto hits = engine::Pointer::HitAll({PixelOf(button->Object())});
        ASSERT_TRUE(!hits.empty() && button == hits[0]->Object().GetAbove<engine::Button>())
            << "above it lies " << (hits.empty() ? "nothing" : hits[0]->Object().Path());
        world.Touch(PixelOf(button->Object()));
    }

    using FakeGameServer = VezeZurozu::Net::FakeGameServer;
    /// Outlives the connections.
    std::unique_ptr<FakeGameServer> server = std::make_unique<FakeGameServer>();
    engine::TestWorld world{ModuleOptions()};

private:
    engine::Scope owner_;
};

/// From the messenger with the invitation it is the shortest way back.
TEST_F(Fingers, OpenTheInvitationToThisPartyAndStayInIt) {
    // Unescaped, the address is "game.test:1", so server and party are those that the fixture has
    // joined. The user must still be in the same scene three seconds later.
    Links::OpenWithUrl("quvelo://gameload/invite?r=kr&s=game.test%3A1&d=party1", true);
    world.Run(3);
    EXPECT_EQ(engine::Scenes::Active().Name(), "game");
    EXPECT_TRUE(PartyGamePlayerRegistry::Local());
}

TEST_F(Fingers, ShootTheFlyingObject) {
    auto& game = Play<PartyGameUFO>(qwpb::PGT_UFOPicture);
    // The tap is prepared a little before the middle, because waiting for the button can take
    // further steps. Anything from 0.4 to 0.6 passes.
    Until([&] { return game.shutter->Active() && game.Flown() >= 0.45F; });
    Tap(*game.shutter);
    qwpb::PlayerPartyGameInfo result = Result();
    EXPECT_NEAR(result.ufoinfo().location(), 0.5, 0.1);
    EXPECT_GT(result.bonusscore(), 0);
}

TEST_F(Fingers, StopAWatch) {
    auto& game = Play<PartyGameStopWatch>(qwpb::PGT_Stopwatch);
    Until([&] { return game.WatchOf(0) && game.WatchOf(0)->IsRunning(); });
    // The tap comes about half a second before the target, which has to be near enough for more
    // than 8 points.
    world.Run(game.TargetTime() - 0.5);
    Tap(game.button->Object());
    EXPECT_GT(Result().score(), 8);
}

TEST_F(Fingers, BreakMinerals) {
    auto& game = Play<PartyGameCrushMineral>(qwpb::PGT_CrushMineral);
    Until([&] { return game.crosshair->Active(); });
    // The kind is asked for anew before each tap, so the button fits even when the kind has
    // changed. Five right taps make five points.
    for (int i = 0; i < 5; ++i) Tap(*game.buttonList[size_t(game.KindAt(0))]);
    EXPECT_EQ(Result().score(), 5);
}

TEST_F(Fingers, JumpOverObstaclesAndBendForThem) {
    auto& game = Play<ObstacleController>(qwpb::PGT_AvoidObstacle);
    Until([&] { return game.buttonGroup->Active(); });
    // A note that is already under way is left to pass, so the loop meets each of its notes from
    // the beginning.
    Until([&] { return !game.Note().IsInProgress(); });
    for (int i = 0; i < 4; ++i) {
        Until([&] { return game.Note().IsInProgress() && game.Note().lifeIndex == 6; });
        bool jumps = game.Note().type == ObstacleNote::TYPE::JUMP;
        Tap(*game.buttonGroup->Child(jumps ? "Jump" : "Bend"));
        // Without this wait the next turn could find the same note still in progress and answer it
        // twice.
        Until([&] { return !game.Note().IsInProgress(); });
    }
    EXPECT_GE(Result().score(), 4);
}

TEST_F(Fingers, CountAliens) {
    auto& game = Play<VisiterAlien>(qwpb::PGT_AlienCounting);
    Until([&] { return game.grpPhase->Active(); });
    // One tap for each alien: the full 100 points need the exact count.
    for (int i = 0; i < game.GoalCount(); ++i) Tap(*game.btnCountUp);
    EXPECT_EQ(Result().score(), 100);
}

TEST_F(Fingers, FleeFromTheLights) {
    auto& game = Play<PartyGameSpotlights>(qwpb::PGT_Spotlight);
    Until([&] { return game.GamePlayTime() > 0.2F; });
    const SceneObject& avatar = PartyGamePlayerRegistry::Local()->container->Object();
    engine::Vector3 before = avatar.Position();
    engine::Vector2 stick = PixelOf(game.joystick->Object());
    // The finger goes down in the middle of the stick and stays down. Later moves are measured
    // from that point.
    engine::Input::Press(1, stick);
    world.Step();
    while (!Asked(QParty::EndPartyGame.path)) {
        // Away from the lights, most of all from the nearest one, and from the stage's edge.
        engine::Vector3 here = avatar.Position();
        // The pull towards the middle grows with the distance: 0.3 at 3 units from it.
        engine::Vector3 way = here * -0.1F;
        for (const auto* light : engine::Scenes::All<Spotlight>()) {
            engine::Vector3 off = here - light->Object().Position();
            // `near` is the squared distance, so the push falls with the third power: a light 1
            // unit away pushes with 1, one 2 units away with 2 / 16 = 0.125. The lower bound
            // avoids a division by zero right under a light.
            float near = std::max(0.1F, glm::dot(off, off));
            way += off / (near * near);
        }
        const SceneObject& eye = engine::Camera::Main()->Object();
        // The way is in the world's axes, but the stick is read as the camera sees it, so the way
        // is split into the camera's right and forward.
        engine::Vector2 push(glm::dot(way, eye.Rotation() * engine::Vector3(1, 0, 0)),
                             glm::dot(way, eye.Rotation() * engine::Vector3(0, 0, 1)));
        // Only the direction counts: the finger is always 90 pixels from the middle.
        engine::Input::Move(1, stick + 90.0F * glm::normalize(push));
        world.Step();
    }
    engine::Input::Release(1);
    EXPECT_GT(glm::distance(avatar.Position(), before), 0.5F);
    EXPECT_GT(Result().score(), 0);
}

TEST_F(Fingers, ThrowRingsAtNumbers) {
    auto& game = Play<PartyGameThrowRing>(qwpb::PGT_SenseGame);
    double expected = 0;
    for (int round = 1; round <= PartyGameThrowRing::maxRound; ++round) {
        // The round moves on only after the event at the end of this loop, so each turn waits for
        // what the one before has set off.
        Until([&] { return game.CurrentRound() == round; });
        world.Run(1);
        Tap(game.pointPanels[1]->Object());
        // The choice goes out as soon as the panel is tapped, and is sent back below as the
        // server's result for the user.
        auto choice = server->Last(QParty::EndPartyGameInGameRound).gameresult();
        EXPECT_EQ(choice.sensegameinfo().selectedstick(), 1);
        // Rounds count from 1 and score sets from 0. The argument is the panel tapped, the same in
        // every round.
        expected += game.ScoreSets()[size_t(round - 1)].GetScore(1);
        qwpb::DivisionEvent event;
        event.set_eventtype(qwpb::ET_PartyGameEndOfInGameRound);
        auto& info = *event.mutable_partygameingameroundinfo();
        info.set_round(round);
        (*info.mutable_gameresults())["me"] = choice;
        Push(event);
    }
    EXPECT_EQ(Result().score(), expected);
}

}  // namespace
