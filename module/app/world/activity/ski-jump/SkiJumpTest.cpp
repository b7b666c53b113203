/*
 * Plays whole jumps against a server of the test and checks what the user asks of it and what is
 * seen on the hill. The fixture sets up screen, hill and two players; the Tell helpers push the
 * events that a server would send, Press touches the screen, and the world's clock is run by hand
 * between them. Most numbers follow from the durations in SkiJumpStay, so a change there moves the
 * moments here. One test needs no world and checks the judging of taps alone.
 */
#include "engine/device/Input.h"
#include "module/app/world/activity/ski-jump/SkiJump.h"

#include "module/app/master-data/testing/WithTables.h"
#include "module/app/state/WorldFlags.h"
#include "module/app/world/activity/ski-jump/OwnSkiJump.h"
#include "module/app/world/avatar/AvatarClothes.h"
#include "module/app/world/avatar/Decorations.h"
#include "module/app/world/avatar/QuveloLoadingContainer.h"
#include "module/app/world/movement/CharacterSeat.h"
#include "module/app/world/ranking/RankingBoards.h"
#include "module/app/world/screen/WorldPopupUIController.h"
#include "module/app/world/testing/ActivityTest.h"
#include "module/app/world/testing/Complaints.h"

namespace QuveloWorld {
namespace {

using Controller = WorldSkiJumpController;
using PHASE = Controller::PHASE;

// The path of the child that PlaceHill takes as the station. The events name the hill by it, and
// SkiJumpStay::Area looks it up.
constexpr const char* spot = "/SkiJump/Station";

class SkiJumpTest : public ActivityTest<SkiJump> {
protected:
    SkiJumpTest() {
        engine::Instantiate(*engine::Resources::Load<engine::Template>("world/screen"));
        // The hill is there before the players come, and "me" comes right to the station while
        // "ann" stands elsewhere.
        PlaceHill();
        Begin();
        Come("me", station->Position());
        Come("ann", {9, 0, 9});
        world.Run(0.1);
        Asked();
    }
    // Apart from the constructor, so that a test can destroy the hill and bring it back later;
    // `station` then points to the new one.
    void PlaceHill() {
        auto hill = engine::Resources::Load<engine::Template>("maps/things/SkiJump");
        station = engine::Instantiate(*hill).Child("Station");
    }
    // Callers fill in the contents, and kind and sender are added to this copy. An end needs no
    // contents, so {} is enough for it.
    void Tell(qwpb::DivisionEvent event, qwpb::EventType kind, const std::string& user) {
        event.set_eventtype(kind);
        event.set_sender(user);
        Push(event);
    }
    void TellStart(const std::string& user) {
        qwpb::DivisionEvent event;
        event.mutable_startskijump()->set_skijumpspot(spot);
        event.mutable_startskijump()->set_randomseed(7);
        Tell(event, qwpb::ET_StartSkiJump, user);
    }
    void TellFlight(const std::string& user, double score) {
        qwpb::DivisionEvent event;
        event.mutable_skijumptojump()->set_score(score);
        Tell(event, qwpb::ET_SkiJumpToJump, user);
    }
    void TellLanding(const std::string& user, double score, const std::string& landing) {
        qwpb::DivisionEvent event;
        event.mutable_skijumptolanding()->set_score(score);
        event.mutable_skijumptolanding()->set_landing(landing);
        Tell(event, qwpb::ET_SkiJumpToLanding, user);
    }
    bool WasAsked(const char* call) {
        auto names = server.Names();
        return std::ranges::count(names, call) > 0;
    }
    /// So many seconds later.
    void PressWhenShown(const char* button, double later) {
        auto* screen = WorldBasePopup::FindActive<Controller>();
        // `later` counts from the moment the button shows, as the tests aim at a part of its
        // window. A failed ASSERT leaves just this helper: nothing is pressed, and the test itself
        // goes on.
        ASSERT_TRUE(world.RunUntil([&] { return screen->Object().Child(button)->Active(); }, 15));
        world.Run(later);
        Press(button);
    }
    void Press(const char* button) {
        auto* screen = WorldBasePopup::FindActive<Controller>();
        if (!screen) throw std::logic_error("there is no screen");
        // On this canvas a place in the world is a pixel.
        engine::Vector2 place = {300, 500};
        // Without a button the touch lands on the fixed place, as a tap anywhere on the way down
        // would.
        if (button)
            place = engine::Vector2(screen->Object().Child(button)->Child(size_t(0)).Position());
        // Down and up each get a frame of their own, so that both are seen as separate states.
        engine::Input::Press(1, place);
        world.Step();
        engine::Input::Release(1);
        world.Step();
    }

    engine::SceneObject* station = nullptr;
    // Made before the body of the constructor runs, so it already listens while hill and players
    // are set up.
    Complaints* complaints = &scene.Add<Complaints>();
};

TEST_F(SkiJumpTest, AJumpGoesFromTheTapToItsResult) {
    ASSERT_TRUE(Tap(*station));
    EXPECT_EQ(Asked().back(), "StartSkiJump");
    // Before the reply.
    TellStart("me");
    ASSERT_TRUE(feature->StayOf("me"));
    EXPECT_TRUE(WorldFlags::Is(isSkiJumpMode));
    EXPECT_GT(WorldPlayerRegistry::Local()->object->Position().y, 20);
    const auto& shadow = station->Get<WorldSkiJumpObjectArea>()->shadowObject;
    EXPECT_TRUE(shadow->Active());
    // READY and START take 4 + 0.4 s, so at 4.6 s he is on his way down and the taps count.
    world.Run(4.6);
    for (int i = 0; i < 20; ++i) {
        Press(nullptr);
        world.Run(0.1);
    }
    // The window of the best jumps.
    PressWhenShown("Jump", 2 * 0.85);
    ASSERT_TRUE(world.RunUntil([this] { return WasAsked("SkiJumpToJumping"); }, 3));
    double score = server.Last(QWorld::SkiJumpToJumping).score();
    // The bound is 400 * 0.25 * 1.5 = 150 points for 20 taps.
    EXPECT_GT(score, 20 * 20 * 0.25 * 1.5);
    // Other points than those sent: the flight goes on with what the server tells, and the landing
    // below is measured against 200.
    TellFlight("me", 200);
    // Already gone without a further frame, since RunFlight leaves the hill before its first wait.
    EXPECT_FALSE(shadow->Active());
    PressWhenShown("Land", 2.5 * 0.86);
    ASSERT_TRUE(world.RunUntil([this] { return WasAsked("SkiJumpToLanding"); }, 3));
    EXPECT_EQ(server.Last(QWorld::SkiJumpToLanding).landing(), "EXCELLENT");
    // More than 300, so the bonus for the late tap, 2.15 s after the button shows, is in it.
    EXPECT_GT(server.Last(QWorld::SkiJumpToLanding).score(), 200 * 1.5);
    TellLanding("me", 350, "EXCELLENT");
    auto* screen = WorldBasePopup::FindActive<Controller>();
    ASSERT_TRUE(world.RunUntil([this] { return WasAsked("EndSkiJump"); }, 8));
    Press(nullptr);
    Tell({}, qwpb::ET_EndSkiJump, "me");
    // The screen outlives the stay for a moment: still open 0.7 s after the end, closed at 1.2 s.
    world.Run(0.7);
    EXPECT_TRUE(screen->IsOpen()) << "people behind it are touched by whoever taps on";
    world.Run(0.5);
    EXPECT_FALSE(WorldBasePopup::FindActive<Controller>());
    EXPECT_FALSE(feature->StayOf("me"));
    EXPECT_FALSE(WorldFlags::Is(isSkiJumpMode));
    EXPECT_LT(WorldPlayerRegistry::Local()->object->Position().y, 2);
}

TEST_F(SkiJumpTest, WhoNeverTapsFallsOffTheEdge) {
    TellStart("me");
    // 15 s is enough for the whole way down of 12.4 s.
    ASSERT_TRUE(world.RunUntil([this] { return WasAsked("SkiJumpToJumping"); }, 15));
    EXPECT_EQ(server.Last(QWorld::SkiJumpToJumping).score(), 0);
    // With 0 points RunFlight takes the jump as failed, and the user's side then sends the landing
    // as a MISS.
    TellFlight("me", 0);
    ASSERT_TRUE(world.RunUntil([this] { return WasAsked("SkiJumpToLanding"); }, 5));
    EXPECT_EQ(server.Last(QWorld::SkiJumpToLanding).landing(), "MISS");
}

TEST_F(SkiJumpTest, ALostStepNeverKeepsTheUser) {
    TellStart("me");
    ASSERT_TRUE(world.RunUntil([this] { return WasAsked("SkiJumpToJumping"); }, 15));
    Lose();
    Lose();
    ASSERT_TRUE(WasAsked("EndSkiJump"));
    // No end is told here, so the user must get free without that event.
    world.Run(6);
    EXPECT_FALSE(Activity::Mine());
}

TEST_F(SkiJumpTest, WhoLosesTheScreenLeaves) {
    // Waiting, on the hill, before the edge.
    for (double moment : {1.0, 5.5, 8.5}) {
        // 1 s lies within the 4 s of READY, 5.5 s after the slide has begun at 4.4 s, and 8.5 s
        // before the edge at 12.4 s.
        TellStart("me");
        world.Run(moment);
        WorldPopupUIController::Instance()->CloseAll();
        world.Run(1);
        EXPECT_TRUE(WasAsked("EndSkiJump")) << moment;
        // Ends the stay, so that the next round starts without one.
        Tell({}, qwpb::ET_EndSkiJump, "me");
        EXPECT_FALSE(Activity::Mine());
    }
}

TEST_F(SkiJumpTest, NobodyElseGetsOnWhileSomebodyJumps) {
    TellStart("ann");
    EXPECT_FALSE(Tap(*station));
    EXPECT_FALSE(WorldFlags::Is(isSkiJumpMode));
    // Gone in the middle of the flight.
    TellFlight("ann", 100);
    // Well within the 11 s of the flight, so her stay ends before a landing could free the hill.
    world.Run(3);
    Leave("ann");
    EXPECT_TRUE(Tap(*station));
}

TEST_F(SkiJumpTest, WhoJumpedBeforeTheMapWasThereIsSeenWhereHeIsByThen) {
    // The hill goes before bob is told of, so his stay begins without an area and without a seat.
    DestroyNow(*station->Parent());
    qwpb::DivisionEvent event;
    event.set_eventtype(qwpb::ET_Players);
    auto& bob = *event.mutable_roomplayerlist()->add_players();
    bob.set_accountid("bob");
    bob.set_quvelometa("{}");
    auto& jump = *bob.mutable_skijumpplayer();
    jump.set_skijumpspot(spot);
    jump.set_status(qwpb::StartJump);
    jump.mutable_startskijump()->set_skijumpspot(spot);
    Push(event);
    TellFlight("bob", 200);
    world.Run(2);
    PlaceHill();
    // The stay misses its hill and is begun anew, with the stored flight and since = 2. That is
    // past the rise of 0.9 s, so the next step of the world already shows the effect of the jump.
    feature->OnAvatar(*WorldPlayerRegistry::Get("bob"));
    world.Step();
    EXPECT_TRUE(CharacterSeat::Of("bob"));
    EXPECT_TRUE(station->Get<WorldSkiJumpObjectArea>()->jumpEffect->Active()) << "in the air";
}

TEST_F(SkiJumpTest, TheWorldsBoardShowsTheLastSeason) {
    auto& boards = scene.Add<RankingBoards>();
    Place("Rankings");
    boards.OnMapLoaded();
    // Checks the question alone; no reply is given.
    EXPECT_TRUE(WasAsked("GetSkiJumpWorldRankingPrev"));
}

TEST_F(SkiJumpTest, ABoardWithoutItsRankingTroublesNobody) {
    // True needs the hill of the fixture. The callback takes whatever comes, as the reply is lost
    // and the test is about the silence after it.
    ASSERT_TRUE(feature->AskRoomRanking([](auto&&...) {}));
    ASSERT_TRUE(WasAsked("GetSkiJumpRoomRanking"));
    Lose();
    EXPECT_EQ(complaints->heard, std::vector<std::string>());
}

TEST(SkiJumpWindows, TheFirstTapDecides) {
    WorldSkiJumpObjectSetting setting;
    setting.jumpingDuration = 2;
    // Keys are shares of the 2 s. A tap at 1.0 s is 0.5, right on the second key, and still
    // NOT_GOOD; 1.1 s is 0.55 and GOOD. At 0.2 s a straight line would give 1.2, so the expected
    // 1.1 also checks that the curve starts flat.
    setting.jump.keys = {{0, 1}, {0.5F, 2}, {1, 3}};
    struct Row {
        std::optional<float> tap;
        Controller::RESULT result;
        float magnification;
    };
    const Row rows[] = {{{}, Controller::RESULT::MISS, 0},
                        {0.2F, Controller::RESULT::NOT_GOOD, 1.1F},
                        {1.0F, Controller::RESULT::NOT_GOOD, 2},
                        {1.1F, Controller::RESULT::GOOD, 2.02F}};
    for (const Row& row : rows) {
        auto outcome = Controller::Judge(setting, PHASE::JUMP, row.tap, row.tap ? 1 : 0);
        EXPECT_EQ(outcome.result, row.result) << row.tap.value_or(-1);
        EXPECT_NEAR(outcome.magnification, row.magnification, 0.02F);
    }
}

TEST_F(SkiJumpTest, SkisStayOnWhenTheAvatarIsBuiltAnew) {
    // PutOnSkis passes over skis without a row, so the test needs the table for "ski_wood".
    MasterData::WithTables tables{{"Ski"}};
    UseContainer<QuveloLoadingContainer, AvatarClothes>();
    auto& decorations = scene.Add<Decorations>();
    decorations.Init();
    PlayerInfo& bob = Come("bob");
    auto* clothes = bob.Get<AvatarClothes>();
    // The clothes need time to load, and the steps below look at what he wears.
    ASSERT_TRUE(clothes && world.RunUntil([&] { return clothes->Own().has_value(); }, 10));
    qwpb::DivisionEvent event;
    event.mutable_decoration()->set_category("ClothesShoes");
    event.mutable_decoration()->set_item("SHO_01");
    event.mutable_decoration()->set_itemtime(5);
    Tell(event, qwpb::ET_Decorate, "bob");
    // The same message is used again, and without this it would still carry the shoes.
    event.Clear();
    event.mutable_startskijump()->set_skijumpspot(spot);
    event.mutable_startskijump()->set_ski("ski_wood");
    Tell(event, qwpb::ET_StartSkiJump, "bob");
    auto shoes = [&] { return clothes->GetContentKeyList(); };
    EXPECT_EQ(std::ranges::count(shoes(), "ski_wood"), 1);
    // The decorations come first and bring the shoes back to the slot; then the feature puts the
    // skis over them. The count of 1 shows that they are neither lost nor worn twice.
    decorations.OnAvatar(bob);
    feature->OnAvatar(bob);
    EXPECT_EQ(std::ranges::count(shoes(), "ski_wood"), 1);
}

}  // namespace
}  // namespace QuveloWorld
