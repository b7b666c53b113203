/*
 * Plays treasure chests through a simulated room. Server events are pushed in, the digging request
 * is answered, refused or lost by hand, and the outcome is read from the places, the two shared
 * variables, the coin balance and the popups. The fixture adds the feature and a map with five
 * places before each test. As answers come only when a test gives them, it decides whether the
 * room's event or the answer arrives first.
 */
#include "engine/device/Screen.h"
#include "engine/graphics/Model.h"
#include "module/app/state/WorldFlags.h"
#include "module/app/world/activity/treasure/Treasure.h"
#include "module/app/world/activity/treasure/WorldTreasureObjectArea.h"
#include "module/app/world/item/Balance.h"
#include "module/app/world/screen/WorldPopupUIController.h"
#include "module/app/world/screen/WorldSelectSubjectPopup.h"
#include "module/app/world/screen/WorldToast.h"
#include "module/app/world/testing/Complaints.h"
#include "module/app/world/testing/MapTest.h"
#include "module/app/world/testing/OwnContent.h"

namespace QuveloWorld {
namespace {

class TreasureTest : public MapTest {
protected:
    TreasureTest() {
        UseOwnContent(world);
        isSpawn = engine::Make<BoolVariable>();
        count = engine::Make<StringVariable>();
        treasure = &scene.Add<Treasure>([this](Treasure& added) {
            added.isTreasureSpawn = isSpawn;
            added.treasureCount = count;
        });
        // A place enters the list that Seen() reads when it starts, so the places must have
        // started before a test compares their signs.
        corner = Place("Treasure");
        world.Step();
    }
    // Places count from 0, so Spawn({1, 4}, 60) puts chests on the second and the fifth. The
    // expiry is a moment of server time and not a span, hence the sum.
    void Spawn(std::initializer_list<int> places, double seconds) {
        qwpb::DivisionEvent event;
        event.set_eventtype(qwpb::ET_SpawnTreasure);
        event.set_ts(dispatcher->serverTime().Now());
        auto& boxes = *event.mutable_treasurespawn();
        boxes.set_timeexpire(dispatcher->serverTime().Now() + seconds);
        for (int place : places) boxes.add_boxes()->set_pos(place);
        Push(event);
    }
    // What is found is fixed at 3 coins. The balance test adds the same 3 for each chest, so the
    // two must change together.
    void Dig(const std::string& user, int place) {
        qwpb::DivisionEvent event;
        event.set_eventtype(qwpb::ET_DigTreasure);
        event.set_sender(user);
        event.mutable_treasuredig()->set_boxpos(place);
        event.mutable_treasuredig()->mutable_item()->set_item("coin");
        event.mutable_treasuredig()->mutable_item()->set_count(3);
        Push(event);
    }
    // One sign for each place in the map's order: "-+--+" means chests at 1 and 4. It asks the
    // places themselves, so it tells what stands in the map and not what the feature has noted.
    static std::string Seen() {
        std::string seen;
        for (auto* place : WorldTreasureObjectArea::All()) seen += place->isActivated() ? '+' : '-';
        return seen;
    }

    engine::Shared<BoolVariable> isSpawn;
    engine::Shared<StringVariable> count;
    Treasure* treasure = nullptr;
    engine::SceneObject* corner = nullptr;
};

TEST_F(TreasureTest, AChestIsThereForWhoeverTapsItFirst) {
    Begin();
    Come("me", {9, 0, 9});
    Spawn({1, 4}, 60);
    EXPECT_EQ(Seen(), "-+--+");
    EXPECT_EQ(count->value(), "2");
    // The map's names count from 1 and the server from 0, so "Place5" is position 4.
    auto& chest = *corner->Child("Place5");
    Walk("me", chest.Position());
    ASSERT_TRUE(Tap(chest));
    // The first request is still unanswered here, so this tap must not send a second one.
    Tap(chest);
    EXPECT_EQ(std::ranges::count(server.Names(), "DigTreasure"), 1);
    EXPECT_EQ(server.Last(QWorld::DigTreasure).pos(), 4);
    // Still there, until the room says whose it is.
    EXPECT_EQ(Seen(), "-+--+");
    Dig("ann", 4);
    EXPECT_EQ(Seen(), "-+---");
    EXPECT_FALSE(Tap(chest));
    EXPECT_TRUE(isSpawn->value());
    // With 4 gone already, this takes the last chest, and that alone ends the spawn, long before
    // its 60 seconds are over.
    Dig("me", 1);
    EXPECT_FALSE(isSpawn->value());
}

TEST_F(TreasureTest, WhatIsFoundCountsOnceHoweverTheAnswerComes) {
    Begin();
    Come("me", {9, 0, 9});
    qwpb::ResDigTreasure answer;
    answer.mutable_item()->mutable_changed()->set_item("coin");
    answer.mutable_item()->mutable_changed()->set_count(3);
    int64_t coins = Balance::Of(Balance::Coin);
    // Runs the steps from left to right on a new chest and expects exactly 3 coins more at the
    // end, however many of the steps name the find.
    auto find = [&](auto... steps) {
        Spawn({0}, 60);
        treasure->OnClickTreasure(0);
        (steps(), ...);
        coins += 3;
        EXPECT_EQ(Balance::Of(Balance::Coin), coins);
    };
    auto tell = [this] { Dig("me", 0); };
    auto reply = [&] { Reply(answer); };
    auto lose = [this] { Lose(); };
    // The room's event and the answer both tell of the same 3 coins. Counting both would give 6,
    // and counting only the answer would give none when it is lost. After these four rounds the
    // balance has grown by 12.
    find(tell, reply);
    find(reply, tell);
    find(tell, lose);
    find(lose, tell);

    // The new balance is enough.
    Spawn({0}, 60);
    treasure->OnClickTreasure(0);
    // The answer now names the coin and a total, but no amount gained. The 900 must replace the
    // balance and not be added to it.
    answer.mutable_item()->mutable_changed()->clear_count();
    answer.mutable_item()->set_count(900);
    Reply(answer);
    EXPECT_EQ(Balance::Of(Balance::Coin), 900);
}

TEST_F(TreasureTest, WhoWasSecondHearsThatSomebodyWasQuicker) {
    auto& complaints = scene.Add<Complaints>();
    engine::Instantiate(*engine::Resources::Load<engine::Template>("world/screen"));
    Begin();
    Come("me", {9, 0, 9});
    Spawn({0, 1}, 60);
    treasure->OnClickTreasure(0);
    // Nobody is known to have dug the chest, so this refusal is an ordinary complaint.
    Refuse("10999");
    EXPECT_EQ(complaints.heard.size(), 1U);
    treasure->OnClickTreasure(0);
    // The same refusal now comes after the room has named another finder. The count of complaints
    // must stay at 1, and a toast explains it instead.
    Dig("ann", 0);
    Refuse("10999");
    world.Run(0.5);
    EXPECT_EQ(complaints.heard.size(), 1U);
    auto* toast = WorldBasePopup::FindActive<WorldToast>();
    ASSERT_TRUE(toast);
    EXPECT_EQ(toast->message->text, "QW_Toast_Treasure_Taken");
}

TEST_F(TreasureTest, ChestsThatNobodyFindsVanish) {
    Begin();
    for (double seconds : {15, 4}) {
        Spawn({0}, seconds);
        // Looks one second before the expiry and one second after it: at 14 and 16 seconds, then
        // at 3 and 5.
        world.Run(seconds - 1);
        EXPECT_EQ(Seen(), "+----") << seconds;
        world.Run(2);
        EXPECT_EQ(Seen(), "-----") << seconds;
        EXPECT_FALSE(isSpawn->value());
    }
}

TEST_F(TreasureTest, ChestsAreToldOfOnceWhenTheUserNeitherPlaysNorReads) {
    engine::Instantiate(*engine::Resources::Load<engine::Template>("world/screen"));
    Begin();
    using enum WorldBasePopup::LAYER;
    engine::SceneObject& middle = *WorldPopupUIController::Instance()->GetLayer(CONTENTS);
    engine::Ref<WorldBasePopup> panel;
    engine::Ref<engine::SceneObject> ribbon;
    // How something that keeps the user busy starts and stops, so that one loop can try them all.
    struct Occupation {
        std::function<void()> begin;
        std::function<void()> end;
    };
    auto flag = [](WorldFlag flag) {
        return Occupation{[flag] { WorldFlags::Set(flag, true); },
                          [flag] { WorldFlags::Set(flag, false); }};
    };
    Occupation reads{[&] {
                         panel = WorldBasePopup::Create<WorldSelectSubjectPopup>(MENU);
                         panel->Open();
                     },
                     [&] { panel->Close(); }};
    // A plain object in the middle layer must hold the news back just as an open popup does.
    Occupation wins{[&] { ribbon = engine::SceneObject::Create("Ribbon", middle); },
                    [&] { Destroy(*ribbon); }};
    // The news comes in two parts, a notice and then the picture, so being silent means that
    // neither is there.
    auto isTold = [] {
        return WorldBasePopup::FindActive<WorldNotice>() ||
               engine::Scenes::First<WorldTreasurePopup>();
    };
    double lasts = 100;
    for (const Occupation& each :
         {reads, wins, flag(isOneToOne), flag(isShooting), flag(isFishingMode), flag(isSkiJumpMode),
          flag(isAnimalRescue)}) {
        each.begin();
        // Chests last 101 seconds in the first round, 102 in the next and so on. They outlive the
        // round, so silence is never due to their having expired.
        Spawn({0}, ++lasts);
        world.Run(4);
        EXPECT_FALSE(isTold());
        each.end();
        // Counted from the end of the occupation: nothing after 2 seconds, the notice after 4, the
        // picture after 6.5.
        world.Run(2);
        EXPECT_FALSE(isTold()) << "how it ended is still being looked at";
        world.Run(2);
        EXPECT_TRUE(WorldBasePopup::FindActive<WorldNotice>());
        world.Run(2.5);
        EXPECT_TRUE(engine::Scenes::First<WorldTreasurePopup>());
        each.begin();
        world.Run(1);
        EXPECT_FALSE(isTold()) << "it is in the way of what begins";
        each.end();
        // The chests still lie there and the user is free again, but they have been told of
        // already, so 7 seconds pass in silence.
        world.Run(7);
        EXPECT_FALSE(isTold());
    }
}

TEST_F(TreasureTest, TheirPictureStandsWhereNoticesDo) {
    engine::Instantiate(*engine::Resources::Load<engine::Template>("world/screen"));
    Begin();
    auto& popup = *WorldTreasurePopup::Create("treasure chest");
    popup.Open();
    world.Run(1);
    EXPECT_EQ(popup.text->text, "Treasure chest");
    engine::Rect safe = engine::Screen::SafeArea();
    engine::Rect box = engine::UiRect::Find(*popup.Object().Child("Panel"))->Box();
    // With a safe area that starts at 40 and is 800 high, the box must start beyond 640.
    EXPECT_GT(box.y, safe.y + safe.height * 0.75F);
}

TEST_F(TreasureTest, AMarkerBelowTheGroundShowsTheServersChestOnIt) {
    // The marker has a collider but nothing to draw, so the place has no look of its own and must
    // fetch the named one.
    auto& map = PlaceText(R"({"children": [{"name": "Spot", "at": [15, -0.3, 15], "components": [
        {"type": "Collider", "kind": "Sphere"}, {"type": "WorldTreasureObjectArea"}]}]})");
    world.Step();
    auto& spot = *map.Child("Spot");
    EXPECT_NEAR(spot.Position().y, 0, 0.01F);
    spot.Get<WorldTreasureObjectArea>()->SetActive(true, "AnimalRescue/AR_TreasureBox_001");
    // The model need not be there at once, so the test waits for it.
    EXPECT_TRUE(world.RunUntil([&spot] { return spot.GetBelow<engine::Model>() != nullptr; }));
}

TEST_F(TreasureTest, WhoeverComesLaterSeesWhatIsLeft) {
    // The room is entered here without the map being reported as loaded. Events that arrive in
    // between must be kept, not dropped.
    Open();
    dispatcher->EnterRoom("", "room", qwcommonpb::RoomPlayType_Enum_Player, {.avatar = "{}"},
                          [](const engine::RpcStatus&) {});
    Welcome();
    Spawn({0, 2}, 60);
    // Also dug before the map is there, so only the chest at 0 may appear later.
    Dig("ann", 2);
    EXPECT_EQ(Seen(), "-----");
    scene.Get<WorldController>()->Tell(&RoomFeature::OnMapLoaded);
    EXPECT_EQ(Seen(), "+----");
}

}  // namespace
}  // namespace QuveloWorld
