#include "module/app/world/activity/duel/Duels.h"

#include "engine/graphics/Camera.h"
#include "module/app/state/WorldFlags.h"
#include "module/app/world/activity/duel/OwnDuel.h"
#include "module/app/world/camera/ThirdPersonCamera.h"
#include "module/app/world/movement/CharacterSeat.h"
#include "module/app/world/screen/WorldPopupUIController.h"
#include "module/app/world/screen/WorldSystemPopup.h"
#include "module/app/world/testing/ActivityTest.h"

namespace QuveloWorld {
namespace {

using Lines = std::vector<std::string>;

qwpb::GamePlayer Player(const std::string& user, qwpb::GameEvent state, int taps = 0) {
    qwpb::GamePlayer player;
    player.set_playerid(user);
    player.set_gameid("tap");
    // Has to match the objects that PlaceTable looks up, "Table" below "Duel", or no area is found
    // for the message.
    player.set_gameobjectid("/Duel/Table");
    player.set_ge(state);
    // Only "me" comes first by default. A duel between others has to set this itself.
    player.set_firstplayer(user == "me");
    player.mutable_gameplaydata()->set_nvalue(taps);
    return player;
}

class DuelsTest : public ActivityTest<Duels> {
protected:
    DuelsTest() {
        Instantiate(*engine::Resources::Load<engine::Template>("world/screen"));
        PlaceTable();
        Begin();
        Come("me");
        Come("ann", {6, 0, 0});
        Walk("me", {0, 0, -1.5F});
        // Drops the requests made on the way in, so each test sees only its own.
        Asked();
    }
    void PlaceTable() {
        table = &Place("Duel")->Child("Table")->GetBelow<WorldGameObjectArea>()->Object();
    }
    WorldGameObjectArea& Area() const { return *table->Get<WorldGameObjectArea>(); }
    void Tell(const std::vector<qwpb::GamePlayer>& players) {
        qwpb::DivisionEvent event;
        event.set_eventtype(qwpb::ET_PlayGame);
        // The first player listed is the sender, and only his taps count from this message.
        event.set_sender(players.front().playerid());
        for (const auto& player : players) *event.mutable_playgame()->add_player() = player;
        Push(event);
    }
    /// To the open question.
    void Agree() {
        // Gives the question time to open, and the run after the answer lets the joining go on to
        // its request.
        world.Run(0.5);
        WorldBasePopup::FindActive<WorldSystemPopup>()->OnConfirm();
        world.Run(0.5);
    }
    void Join() {
        ASSERT_TRUE(Tap(*table));
        Agree();
        EXPECT_EQ(Asked(), Lines{"ReadyGame"});
    }
    /// Both are there, the user was first; until the first report.
    void Start() {
        Join();
        Tell({Player("me", qwpb::GE_Ready)});
        Tell({Player("ann", qwpb::GE_Start), Player("me", qwpb::GE_Start)});
        // Join has emptied the list of calls, so that is checked before the last one is read. The
        // first report shows that the countdown is over.
        ASSERT_TRUE(world.RunUntil([this] { return !server.calls.empty() && IsTold(); }, 8));
    }
    bool IsTold() const { return server.calls.back().path == QWorld::PlayGame.path; }

    engine::Ref<engine::SceneObject> table;
};

TEST_F(DuelsTest, TwoTapAgainstEachOtherUntilOneHasWon) {
    Join();
    Tell({Player("me", qwpb::GE_Ready)});
    EXPECT_TRUE(WorldFlags::Is(isGameMode));
    EXPECT_TRUE(Area().IsIconEnabled()) << "somebody else can still come";
    EXPECT_TRUE(WorldBasePopup::FindActive<WorldModeMenuPopup>());
    Tell({Player("ann", qwpb::GE_Start), Player("me", qwpb::GE_Start)});
    EXPECT_FALSE(Area().IsIconEnabled());
    EXPECT_TRUE(WorldFlags::Is(isDueling));
    world.Run(4);
    // Nothing begins anew.
    Tell({Player("ann", qwpb::GE_Start), Player("me", qwpb::GE_Start)});
    ASSERT_TRUE(world.RunUntil([this] { return IsTold(); }, 4));
    for (int i = 0; i < 3; ++i) world.Touch({400, 400});
    world.Run(0.6);
    // Taps go out as a total with the next report and not one by one: 0.6 s after three touches
    // the last report still says 0, and by 1.1 s it says 3.
    EXPECT_EQ(server.Last(QWorld::PlayGame).gameplaydata().nvalue(), 0);
    world.Run(0.5);
    EXPECT_EQ(server.Last(QWorld::PlayGame).gameplaydata().nvalue(), 3);
    Tell({Player("me", qwpb::GE_Play, 3)});
    world.Run(5);
    // The end carries the whole total again, not what was added since the last report.
    EXPECT_EQ(server.Last(QWorld::EndGame).gameplaydata().nvalue(), 3);

    auto winner = Player("me", qwpb::GE_End);
    winner.set_rt(qwpb::GR_WIN);
    winner.set_winingcnt(1);
    auto loser = Player("ann", qwpb::GE_End);
    loser.set_rt(qwpb::GR_LOSE);
    // One message settles it for both, so winner and loser act at the same time.
    Tell({winner, loser});
    world.Run(2.2);
    // It still takes the last taps.
    EXPECT_TRUE(WorldBasePopup::FindActive<WorldGameInputController>());
    EXPECT_TRUE(engine::Scenes::First<GameRecordPanelView>());
    // Until the user stops tapping, also when the duel is over.
    ASSERT_TRUE(world.RunUntil(
        [this] {
            world.Touch({400, 400});
            return !Activity::Mine();
        },
        6));
    world.Run(0.8);
    // The last touch was 0.8 s ago and the input is still open. Only a longer rest closes it.
    EXPECT_TRUE(WorldBasePopup::FindActive<WorldGameInputController>());
    world.Run(6);
    EXPECT_FALSE(WorldBasePopup::FindActive<WorldGameInputController>());
    EXPECT_FALSE(CharacterSeat::Of("ann"));
    EXPECT_FALSE(WorldFlags::Is(isGameMode));
    EXPECT_TRUE(Area().IsIconEnabled());
    EXPECT_FALSE(engine::Scenes::First<GameRecordPanelView>());
}

TEST_F(DuelsTest, NothingLiesOverTheTableWhenTheOpponentComes) {
    Join();
    Tell({Player("me", qwpb::GE_Ready)});
    // Opened while the user waits alone. It has to give way to the tapping input as soon as the
    // start is told.
    auto* people = WorldBasePopup::CreateByName("WorldRoomUsersPopup", WorldBasePopup::LAYER::MENU);
    people->Open();
    world.Run(1);
    Tell({Player("ann", qwpb::GE_Start), Player("me", qwpb::GE_Start)});
    world.Run(1);
    EXPECT_FALSE(WorldBasePopup::FindActive("WorldRoomUsersPopup"));
    EXPECT_TRUE(WorldBasePopup::FindActive<WorldGameInputController>());
}

TEST_F(DuelsTest, TheCameraLooksBothInTheFaceBeforeItBegins) {
    auto& eye = world.Create("Eye");
    eye.Add<engine::Camera>();
    eye.Add<ThirdPersonCamera>();
    Join();
    Tell({Player("me", qwpb::GE_Ready)});
    Tell({Player("ann", qwpb::GE_Start), Player("me", qwpb::GE_Start)});
    // A camera at the height of a face looks straight ahead, so its direction has next to no
    // vertical part.
    auto isLevel = [&] { return std::abs(eye.Forward().y) < 0.01F; };
    ASSERT_TRUE(world.RunUntil(isLevel, 5));
    // At the opponent, across the table.
    EXPECT_GT(eye.Forward().z, 0.5F);
    world.Run(1);
    // A second later it has turned round, to the user's own face.
    EXPECT_LT(eye.Forward().z, -0.5F);
    world.Run(2);
    // Looking up or down again means that the shots of the faces are over.
    EXPECT_FALSE(isLevel());
}

TEST_F(DuelsTest, TheLoserDoesntStandBeforeTheWinnersCamera) {
    auto& eye = world.Create("Eye");
    eye.Add<engine::Camera>();
    // As after coming in: into the user's face.
    eye.Add<ThirdPersonCamera>().SetCameraRotation(180, 0);
    Start();
    auto winner = Player("me", qwpb::GE_End);
    winner.set_rt(qwpb::GR_WIN);
    auto loser = Player("ann", qwpb::GE_End);
    loser.set_rt(qwpb::GR_LOSE);
    Tell({winner, loser});
    ASSERT_TRUE(world.RunUntil([] { return !Activity::Mine(); }, 10));
    world.Run(1);
    // The players face each other along z. A direction has length 1, so with more than 0.8 along x
    // less than 0.6 is left for z, and the camera looks from the side.
    EXPECT_GT(std::abs(eye.Forward().x), 0.8F);
}

TEST_F(DuelsTest, ALostEndNeverKeepsTheUser) {
    Start();
    world.Run(5.2);
    ASSERT_EQ(Asked().back(), "EndGame");
    // The first loss makes the end go out once more, and the second makes the user leave with
    // CancelGame.
    Lose();
    Lose();
    EXPECT_EQ(Asked(), (Lines{"EndGame", "CancelGame"}));
    // Nobody answers the CancelGame either, and still the user is free once the patience has run
    // out.
    world.Run(Activity::Patience + 0.1);
    EXPECT_FALSE(Activity::Mine());
    EXPECT_FALSE(WorldFlags::Is(isGameMode));
}

TEST_F(DuelsTest, WhoLosesTheScreenLeaves) {
    // Once while waiting alone and once with the duel begun, as both have to end in the same
    // request.
    for (bool hasBegun : {false, true}) {
        Join();
        Tell({Player("me", qwpb::GE_Ready)});
        if (hasBegun) Tell({Player("ann", qwpb::GE_Start), Player("me", qwpb::GE_Start)});
        world.Run(1);
        // Also clears the list, so the CancelGame below can only come from closing the popups.
        EXPECT_EQ(Asked(), Lines());
        WorldPopupUIController::Instance()->CloseAll();
        world.Run(1);
        EXPECT_EQ(Asked(), Lines{"CancelGame"});
        // Frees both for the next round of the loop.
        Tell({Player("me", qwpb::GE_None), Player("ann", qwpb::GE_None)});
    }
}

TEST_F(DuelsTest, TheCountdownEndsWithTheDuelAndTheTableIsFree) {
    Join();
    Tell({Player("me", qwpb::GE_Ready)});
    Tell({Player("ann", qwpb::GE_Start), Player("me", qwpb::GE_Start)});
    world.Run(4);
    Leave("ann");
    Tell({Player("me", qwpb::GE_None)});
    // With the 4 s before, this is longer than the 8 s that Start allows until the first report. A
    // countdown still running would have opened the input and sent something by now.
    world.Run(5);
    EXPECT_EQ(Asked(), Lines());
    EXPECT_FALSE(WorldBasePopup::FindActive<WorldGameInputController>());
    EXPECT_TRUE(Area().IsIconEnabled());
    EXPECT_TRUE(Tap(*table));
}

TEST_F(DuelsTest, WhoWasAtItBeforeSitsThereWithoutWarmingUp) {
    // The room tells of them before the map is there.
    DestroyNow(*engine::Scenes::Find("Duel"));
    qwpb::DivisionEvent event;
    event.set_eventtype(qwpb::ET_Players);
    for (const char* user : {"bob", "carl"}) {
        qwpb::RoomPlayer& listed = *event.mutable_roomplayerlist()->add_players();
        listed.set_accountid(user);
        listed.set_quvelometa("{}");
        *listed.mutable_player() = Player(user, qwpb::GE_Play, 5);
        // Without this neither would be first, and both would get the seat of the second player.
        listed.mutable_player()->set_firstplayer(user == std::string("bob"));
    }
    Push(event);
    PlaceTable();
    // The stays began without an area and couldn't sit down. OnAvatar makes up for it, and only
    // now is there an icon to switch off.
    for (const char* user : {"bob", "carl"}) feature->OnAvatar(*WorldPlayerRegistry::Get(user));
    EXPECT_TRUE(CharacterSeat::Of("bob"));
    EXPECT_TRUE(CharacterSeat::Of("carl"));
    EXPECT_FALSE(Area().IsIconEnabled());
    // Watching others play doesn't put the user into a duel.
    EXPECT_FALSE(Activity::Mine());
}

TEST_F(DuelsTest, WhoHasLeftTheRoomTakesNoPlace) {
    // Nobody of this name is in the room, so the taps are counted but no stay begins.
    Tell({Player("gone", qwpb::GE_Play, 3)});
    EXPECT_FALSE(feature->StayOf("gone"));
    EXPECT_TRUE(Tap(*table));
}

TEST_F(DuelsTest, NoMapKeepsSomebodyTappingForEver) {
    // No pause between reports and a duel of 1e9 s: neither may be taken literally.
    Area().setting->SyncInterval = 0;
    Area().setting->GameLength = 1e9F;
    Start();
    Asked();
    world.Run(75);
    Lines asked = Asked();
    // Fewer than 1000 requests in 75 s are about 13 a second at most.
    EXPECT_LT(asked.size(), 1000U) << "nor is the server flooded";
    EXPECT_EQ(std::ranges::count(asked, "EndGame"), 1);
}

// --- Who is stronger -------------------------------------------------------------------------------

TEST(WorldGame, TheRateFollowsTheLastTwoIntervals) {
    struct Case {
        std::vector<int> own, other;
        float rate;
    };
    // The numbers are running totals, so {2, 5} means 2 taps and then 3. Against {1, 2}, which is
    // 1 and 1, both intervals are won and the rate is 1. {0, 3} against {0, 2} wins only the last
    // one, for 0.75. {2, 5} against {3, 6} ties the last at 3 each, which gives 0.5 although the
    // one before was lost.
    const Case cases[] = {{{0}, {0}, 0.5F},        {{0, 3}, {0, 2}, 0.75F},   {{2, 5}, {1, 2}, 1},
                          {{0, 2}, {0, 3}, 0.25F}, {{0, 1, 2}, {0, 3, 6}, 0}, {{4}, {}, 0.75F},
                          {{2, 5}, {3, 6}, 0.5F}};
    for (const Case& each : cases) {
        WorldGame game;
        for (int taps : each.own) game.SetPlayData("me", Player("me", qwpb::GE_Play, taps));
        // The sender is written in capitals and the player isn't, and the taps count all the same:
        // the names are compared regardless of case.
        for (int taps : each.other) game.SetPlayData("ANN", Player("ann", qwpb::GE_Play, taps));
        EXPECT_EQ(game.GetRate("me"), each.rate) << &each - cases;
    }
}

TEST(WorldGame, OnlyAPlayersOwnMessagesCountTapsAndTheStreakIsThatBeforeTheEnd) {
    WorldGame game;
    auto told = Player("me", qwpb::GE_Play, 7);
    told.set_winingcnt(2);
    // Told by the opponent: the 7 taps are ignored, but the streak of 2 is taken.
    game.SetPlayData("ann", told);
    EXPECT_EQ(game.GetIntervalCount("me"), 0);
    EXPECT_EQ(game.GetLastWinningCount("me"), 2);
    told.set_ge(qwpb::GE_End);
    told.set_winingcnt(3);
    game.SetPlayData("me", told);
    // The end says 3, but the tally keeps the 2 from before, so a panel can go from one to the
    // other.
    EXPECT_EQ(game.GetLastWinningCount("me"), 2);
    // The next duel begins with no taps.
    game.SetPlayData("me", Player("me", qwpb::GE_Ready, 0));
    // Ready has set the total back to 0, so this is an interval of 2 and not 2 - 7 = -5.
    game.SetPlayData("me", Player("me", qwpb::GE_Play, 2));
    EXPECT_EQ(game.GetIntervalCount("me"), 2);
    game.Remove("me");
    // An empty name stands for no opponent.
    EXPECT_EQ(game.GetOtherPlayerId("ann"), "");
}

}  // namespace
}  // namespace QuveloWorld
