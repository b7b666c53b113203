/*
 * Runs the party's features in a test world against a server whose answers the tests write, and
 * checks what the features hear, show and send. `RoundsTest` follows games from the search to the
 * board and reads the events from a `Witness`. `EntryTest` covers the ways into a room and out of
 * it, `WayBackTest` first loses the connection and begins the scene anew, and `WayInTest` crosses
 * ways in with failures. What loads or waits needs world time, so tests step the world or run it
 * until a condition holds.
 */
#include "module/app/party/testing/PartyTest.h"
#include "engine/ui/Label.h"

#include "engine/base/Slow.h"
#include "engine/scene/Scenes.h"
#include "module/QUVELO.API/session/QuveloUserInfo.h"
#include "module/QUVELO.Common/sound/MusicManager.h"
#include "module/app/application/SceneChange.h"
#include "module/app/party/game/IGameScreen.h"
#include "module/app/party/game/test-game/TestGame.h"
#include "module/app/party/hub/Errors.h"
#include "module/app/party/hub/Lobby.h"
#include "module/app/party/hub/RoomEntry.h"
#include "module/app/party/hub/Rounds.h"
#include "module/app/party/screen/BillboardSlot.h"
#include "module/app/party/screen/GameStateController.h"
#include "module/app/party/screen/PartyResultView.h"
#include "module/app/room-common/FailedCall.h"
#include "module/app/room-common/SeenPlayers.h"
#include "module/app/world-network/lobby/PartyConnector.h"
#include "module/app/world/testing/WaysIn.h"

using namespace QuveloParty;

namespace {

using Lines = std::vector<std::string>;

/// Notes what features hear.
class Witness : public PartyFeature {
public:
    // In the order of hearing, so that one comparison checks both what happened and when.
    Lines told;

    void Init() override {
        PartyGamePlayerRegistry::OnAddPlayer().Add(
            *this, [this](PlayerInfo& player) { told.push_back("add " + player.userId); });
        PartyGamePlayerRegistry::OnBindQuvelo().Add(
            *this, [this](PlayerInfo& player) { told.push_back("avatar " + player.userId); });
        PartyGamePlayerRegistry::OnRemovePlayer().Add(
            *this, [this](PlayerInfo& player) { told.push_back("remove " + player.userId); });
        if (auto* states = Find<GameStateController>()) {
            states->onChangeState.Add(
                *this, [this](auto, auto next) { told.push_back(engine::EnumName(next)); });
        }
        if (auto* rounds = Find<Rounds>()) {
            rounds->onShowPartyGameResult.Add(*this, [this](const auto&, bool isFinal) {
                told.emplace_back(isFinal ? "final board" : "board");
            });
        }
    }
    void OnGameLoaded(PartyGameBase& /*game*/) override { told.emplace_back("game"); }
    void OnGameRemoved() override { told.emplace_back("lobby"); }
};

class RoundsTest : public PartyTest {
protected:
    // Members are made before this body runs, so `Rounds` and the witness are in the scene ahead
    // of the states they look for. They look in `Init`, not in their constructors.
    RoundsTest() { scene.Add<GameStateController>(); }
    // A party here has three rounds, so 3 announces the last game.
    void Announce(int round) {
        qwpb::DivisionEvent event;
        event.set_eventtype(qwpb::ET_WaitingForPartyGameStart);
        event.mutable_partygameinfo()->set_currentround(round);
        event.mutable_partygameinfo()->set_totalround(3);
        Push(event);
    }
    // Names the players from first to last and sets no rank numbers; who needs a number has to
    // take it from the order.
    void Finish(const Lines& ranks) {
        qwpb::DivisionEvent event;
        event.set_eventtype(qwpb::ET_PartyGameResult);
        for (const std::string& user : ranks) {
            event.mutable_partygameresult()->add_items()->set_accountid(user);
        }
        Push(event);
    }
    // A loaded game isn't enough: the user must be among its players.
    bool IsPlayed() { return rounds.loadedGameBase() && rounds.loadedGameBase()->Local(); }
    // Takes the lines away as well, so the next comparison sees just what came after this one.
    // `told` is empty then, and `back()` must wait for a new line.
    Lines Told() { return std::exchange(witness.told, {}); }
    /// The party's board with the user's column. The lobby stands, and the user is alone in it.
    PartyResultView& EnterWithBoard() {
        auto& lobby = scene.Add<Lobby>();
        auto& total = world.Create("Total").Add<PartyPoint>();
        auto& column = world.Create("Column").Add<PartyPlayerResultView>();
        column.totalPoint = total;
        auto& board = world.Create("Board").Add<PartyResultView>();
        board.player = {column};
        Enter();
        // The map loads over several steps, and `Place` goes through slot 0 without a null check.
        // Tests that use it have to begin here.
        EXPECT_TRUE(world.RunUntil([&lobby] { return lobby.GetSlotTransform(0) != nullptr; }));
        return board;
    }
    RankSlot& Place() { return *scene.Get<Lobby>()->GetSlotTransform(0)->GetAbove<RankSlot>(); }

    Rounds& rounds = scene.Add<Rounds>();
    Witness& witness = scene.Add<Witness>();
};

TEST_F(RoundsTest, ARoundGoesFromTheSearchToTheBoard) {
    Enter();
    // The state is told before the user is added, and the avatar follows its player.
    EXPECT_EQ(Told(), Lines({"SEARCHING", "add me", "avatar me"}));
    Come("ann", 1);
    Push(qwpb::ET_PartyGameStartCountdown);
    // A countdown that stops leads back to the search, and the next one starts over; the lines
    // below hold all three changes.
    Push(qwpb::ET_PartyGameStopCountdown);
    Push(qwpb::ET_PartyGameStartCountdown);
    Announce(1);
    ASSERT_TRUE(world.RunUntil([this] { return IsPlayed(); }));
    Push(qwpb::ET_StartPartyGame);
    Finish({"ann", "me"});
    EXPECT_TRUE(world.RunUntil([this] { return witness.told.back() == "board"; }));
    // By the time the board shows, the game has been taken away, which is why "lobby" stands
    // before "board".
    EXPECT_FALSE(rounds.loadedGameBase());
    EXPECT_EQ(Told(), Lines({"add ann", "avatar ann", "COUNT_DOWN", "SEARCHING", "COUNT_DOWN",
                             "READY", "game", "START", "GAME_RESULT", "RESULT", "lobby", "board"}));
    Push(qwpb::ET_WaitingForReplayPartyGame);
    rounds.OnSelectToReplay();
    world.Step();
    EXPECT_EQ(server.Names().back(), "ReplayPartyGame");
}

TEST_F(RoundsTest, WhoComesWhileOthersPlayIsToldOfTheNextRound) {
    auto& text = world.Create("Text").Add<engine::Label>();
    scene.Get<GameStateController>()->searchText = text;
    Enter();
    EXPECT_EQ(text.text, "@QG_ChattingLog_PartyWaiting");
    Come("ann", 1);
    // The same state has two texts: alone the user waits for a party, with somebody else there for
    // the next round.
    EXPECT_EQ(text.text, "@QG_UI_NextRound");
    // Its announcement was before.
    Push(qwpb::ET_StartPartyGame);
    EXPECT_EQ(scene.Get<GameStateController>()->GetCurrentState(),
              GameStateController::State::SEARCHING);
    // Alone again, the user gets the first text back, so it has to follow the members and not just
    // the state.
    Leave("ann");
    EXPECT_EQ(text.text, "@QG_ChattingLog_PartyWaiting");
}

TEST_F(RoundsTest, ANewAnnouncementReplacesTheGameAndTheLastOneLeftWins) {
    Enter();
    Come("ann", 1);
    Announce(1);
    ASSERT_TRUE(world.RunUntil([this] { return IsPlayed(); }));
    Announce(2);
    ASSERT_TRUE(world.RunUntil([this] { return IsPlayed(); }));
    // Tells the second game from the first, which would satisfy `IsPlayed` just as well.
    EXPECT_EQ(rounds.loadedGameBase()->roundIndex, 2);
    Push(qwpb::ET_StartPartyGame);
    Leave("ann");
    EXPECT_EQ(rounds.loadedGameBase()->Players().size(), 1);
    int rank = 0;
    rounds.onShowPartyGameResult.Add(
        witness, [&rank](const auto& ranks, bool) { rank = ranks.items(0).rank(); });
    Finish({"me"});
    // Round 2 of 3 is not the last by number. The board is final because nobody is left to play
    // against.
    EXPECT_TRUE(world.RunUntil([this] { return witness.told.back() == "final board"; }));
    // `Finish` set no rank, so this 1 has to be filled in before the board gets the result.
    EXPECT_EQ(rank, 1);
}

TEST_F(RoundsTest, WhoWasAwayAtTheEndStillGetsTheBoardAndItsCoins) {
    Enter();
    Come("ann", 1);
    Announce(3);
    ASSERT_TRUE(world.RunUntil([this] { return IsPlayed(); }));
    Push(qwpb::ET_StartPartyGame);
    (void)Told();
    Finish({"ann", "me"});
    // Comes right after the ranks, with no waiting between. The steps from the game's end to the
    // board, which otherwise take their time, must all be done before "REPLAY".
    Push(qwpb::ET_WaitingForReplayPartyGame);
    EXPECT_EQ(Told(), Lines({"GAME_RESULT", "RESULT", "lobby", "final board", "REPLAY"}));
}

TEST_F(RoundsTest, ASlowDeviceShowsTheBoardBeforeTheNextGame) {
    Enter();
    Come("ann", 1);
    Announce(1);
    ASSERT_TRUE(world.RunUntil([this] { return IsPlayed(); }));
    Push(qwpb::ET_StartPartyGame);
    (void)Told();
    Finish({"ann", "me"});
    Announce(2);
    // The new announcement hurries the old game to its board first. "READY" and "game" belong to
    // the second game and may come only after that, as the next comparison shows.
    EXPECT_EQ(Told(), Lines({"GAME_RESULT", "RESULT", "lobby", "board"}));
    ASSERT_TRUE(world.RunUntil([this] { return IsPlayed(); }));
    EXPECT_EQ(Told(), Lines({"READY", "game"}));
    EXPECT_EQ(rounds.loadedGameBase()->roundIndex, 2);
}

TEST_F(RoundsTest, RanksThatAreQuickerThanTheLastGameStillEndTheParty) {
    Enter();
    Come("ann", 1);
    qwpb::DivisionEvent last;
    last.set_eventtype(qwpb::ET_WaitingForPartyGameStart);
    last.mutable_partygameinfo()->set_currentround(3);
    last.mutable_partygameinfo()->set_totalround(3);
    // Goes straight into the stream, and the ranks follow before the test waits for any game. The
    // party must end with the final board though its last game was never seen loaded.
    server.Stream(QCommon::Enter).Push(last);
    Finish({"ann", "me"});
    EXPECT_EQ(Told().back(), "final board");
}

TEST_F(RoundsTest, SparklesComeWithTheFigure) {
    auto& shelf = world.Create("Shelf");
    // The shelf is inactive, so the original below it stays inactive too and serves only as a
    // pattern for the copies.
    shelf.SetActive(false);
    auto& original = engine::SceneObject::Create("Player", shelf);
    original.Add<QuveloLoadingContainer>();
    players->remotePlayerContainer = engine::Make<engine::Template>(original);
    Enter();
    auto sparkles = [] { return engine::Scenes::Find("FX_Spawn_In") != nullptr; };
    // The user's own arrival sparkles as well; that has to be over before ann's can be told apart.
    ASSERT_TRUE(world.RunUntil([&] { return !sparkles(); }));
    // Slows the content down, to open a gap between ann's entry and her figure in which early
    // sparkles would show.
    engine::Slow::Set(engine::Slow::Kind::Content, 2);
    const QuveloLoadingContainer& ann = *Come("ann", 1).container;
    ASSERT_TRUE(world.RunUntil([&] { return SeenPlayers::Has(ann.Object()); }));
    // The figure is there first, and the sparkles follow within one step.
    EXPECT_FALSE(sparkles());
    world.Step();
    EXPECT_TRUE(sparkles());
    // In a game nobody sees the place that one leaves.
    Announce(1);
    ASSERT_TRUE(world.RunUntil([this] { return IsPlayed(); }));
    Leave("ann");
    EXPECT_FALSE(engine::Scenes::Find("FX_Spawn_Out"));
}

TEST_F(RoundsTest, WhoIsListedAgainKeepsObjectAndAvatar) {
    Enter();
    // The reference doesn't keep the object alive, so it turns false when ann's container is
    // destroyed. That is what the check after `Leave` relies on.
    engine::Ref container = Come("ann", 1).container;
    (void)Told();
    // Other letters and another slot, yet the same account: the container stays, and there is no
    // second "avatar" line. "add ann" shows that the first spelling is kept.
    EXPECT_EQ(Come("ANN", 2).container, container);
    EXPECT_EQ(PartyGamePlayerRegistry::All().size(), 2);
    Leave("ann");
    EXPECT_FALSE(container);
    EXPECT_EQ(Told(), Lines({"add ann", "remove ann"}));
}

TEST_F(RoundsTest, APlaceRisesWithThePointsAndSinksForWhoComesNext) {
    PartyResultView& board = EnterWithBoard();
    EXPECT_FLOAT_EQ(Place().toYPosition, 0);
    qwpb::DEPartyGameResult result;
    result.add_items()->set_accountid("me");
    result.mutable_items(0)->set_gamepoint(900);
    board.SetResult(result, false);
    // 900 points lift the place to 0.7, and `Clear` must bring it back to 0, or the next player
    // would stand on somebody else's height.
    EXPECT_FLOAT_EQ(Place().toYPosition, 0.7F);
    board.Clear();
    EXPECT_FLOAT_EQ(Place().toYPosition, 0);
}

TEST_F(RoundsTest, AnotherPartysPointsBeginAtNothing) {
    PartyResultView& board = EnterWithBoard();
    auto& text = world.Create("Text").Add<engine::Label>();
    board.player[0]->totalPoint->text = text;
    qwpb::DEPartyGameResult result;
    auto* mine = result.add_items();
    mine->set_accountid("me");
    for (int points : {150, 50}) {
        mine->set_gamepoint(points);
        // All points are gained in this round, so the count has to begin at 0.
        mine->set_gainbasepoint(points);
        board.SetResult(result, false);
        world.Run(0.1);
        // In the second pass the label still held 150 from the pass before. It must fall to 0 and
        // count up to 50, not down from 150.
        EXPECT_EQ(text.text, "0");
        world.Run(2);
        EXPECT_EQ(text.text, std::to_string(points));
    }
}

TEST_F(RoundsTest, WhoWasSecondStaysSecondWhenTheWinnerLeavesBeforeTheBoard) {
    PartyResultView& board = EnterWithBoard();
    qwpb::DEPartyGameResult result;
    // Ann never came in this test, so she is in the result but not in the party. The user is the
    // first one present and still has rank 2; the badge must follow the rank.
    result.add_items()->set_accountid("ann");
    result.add_items()->set_accountid("me");
    result.mutable_items(1)->set_rank(2);
    board.SetResult(result, true);
    engine::SceneObject& badges = *Place().Object().Child("rankingbox/rankarea");
    // The badge appears some time after the result, hence the wait before the first child is read.
    ASSERT_TRUE(world.RunUntil([&badges] { return badges.ChildCount() > 0; }, 5));
    EXPECT_EQ(badges.Child(size_t(0)).name, "PartyGame/Rank2");
}

TEST_F(RoundsTest, ALobbyThatComesAfterTheFirstGameIsSilent) {
    auto& lobby = scene.Add<Lobby>();
    // Called by hand before `Enter`, so the lobby takes a game as running when its map arrives.
    // `LoadMap` then has to leave the music off.
    lobby.OnGameLoaded(world.Create("Game").Add<PartyGameTest>());
    Enter();
    ASSERT_TRUE(world.RunUntil([&lobby] { return lobby.GetSlotTransform(0) != nullptr; }));
    // Gives music that was started by mistake time to show up.
    world.Run(1);
    EXPECT_EQ(VezeZurozu::Audio::MusicManager::instance().playingMusic(), "");
}

TEST_F(RoundsTest, ALobbyThatComesAfterItsPartyGoesAtOnce) {
    Enter();
    auto& lobby = scene.Add<Lobby>();
    lobby.Init();
    qwcommonpb::RoomInfo room;
    // Raised by hand to start the load, and the lobby is destroyed before any world time passes.
    // The scene therefore arrives when its lobby is gone and has to be unloaded by the callback of
    // the load.
    dispatcher->QueryEvent<Party::RoomInfoEvent>()->handler.Raise(&room);
    engine::DestroyNow(lobby);
    world.Run(0.2);
    world.Settle();
    world.Run(0.2);
    // The name is the last part of the address that the lobby loads; any scene left with it would
    // stay for good.
    for (engine::Scene left : engine::Scenes::Loaded())
        EXPECT_NE(left.Name(), "VezeZurozuLobby_01");
}

TEST_F(RoundsTest, WhoWinsNoCoinsStillSeesHowManyThereAre) {
    auto& board = world.Create("Board").Add<PartyResultView>();
    auto& coins = world.Create("Coins").Add<engine::Label>();
    board.coinText = coins;
    QuveloUserInfo::Instance().coin = 70;
    Enter();
    qwpb::DEPartyGameResult result;
    // No reward is set, so the 70 must come from the user's own account.
    result.add_items()->set_accountid("me");
    board.SetResult(result, true);
    EXPECT_EQ(coins.text, "70");
}

TEST_F(RoundsTest, WhoIsLedOutWhileCoinsFlyStillHasThem) {
    PartyResultView& board = EnterWithBoard();
    auto& eye = world.Create("Eye");
    // The tag lets the flight of the coins find its camera.
    eye.tag = "MainCamera";
    eye.Add<engine::Camera>();
    board.coinView = world.Create("Coins");
    board.plusCoin = world.Create("Plus").Add<engine::Label>();
    qwpb::DEPartyGameResult result;
    result.add_items()->set_accountid("me");
    result.mutable_items(0)->set_rewardcoin(5);
    board.SetResult(result, true);
    const engine::SceneObject& avatar = PartyGamePlayerRegistry::Local()->container->Object();
    // Coins in flight hang below the avatar, so a growing number of children tells that they are
    // on their way.
    const size_t parts = avatar.ChildCount();
    ASSERT_TRUE(world.RunUntil([&] { return avatar.ChildCount() > parts; }, 5));
    // Takes the players away in the middle of the flight. `avatar` isn't read after this, and the
    // label must still reach the full sum.
    scene.Get<Players>()->Clear();
    world.Run(3);
    EXPECT_EQ(board.plusCoin->text, "+5");
}

class EntryTest : public PartyTest {
protected:
    EntryTest() {
        scene.Add<Errors>();
        scene.Add<GameStateController>();
        scene.Add<RoomEntry>();
        FindMatches();
    }
    // Also called later by a test that made the search fail, to let the next attempt succeed.
    void FindMatches() {
        server.Answer(QParty::SearchGameRoom, [](const auto&) {
            qwpb::ResSearchGameRoom found;
            found.mutable_gameroom()->set_id("match");
            return found;
        });
    }
    /// The user is on the way in, with the screen on which they are asked.
    void Open() {
        engine::Instantiate(*engine::Resources::Load<engine::Template>("world/screen"));
        scene.Add<Players>([this](Players& added) { added.detailUpdater = players; });
        // The dispatcher is set in the callback, so the controller has it before the step below
        // lets the scene run.
        scene.Add<GameController>(
            [this](GameController& added) { added.streamDispatcher = dispatcher; });
        world.Step();
    }
    QuveloWorld::WayIn user{world, server};
    std::string EnteredRoom() {
        // Besides its pings.
        std::string room;
        // Later requests overwrite earlier ones, so after several attempts this gives the room
        // asked for last, or an empty text if none was.
        for (const auto& request : server.Stream(QCommon::Enter).Written<qwpb::ReqEnter>()) {
            if (request.has_enter()) room = request.enter().divisionid();
        }
        return room;
    }
};

TEST_F(EntryTest, AReservedRoomIsEnteredOnceAndElseAMatch) {
    Party::Connector::SetReservedRoomInfo(Party::GameRoomInfo{.division = "reserved"});
    Enter();
    EXPECT_EQ(EnteredRoom(), "reserved");
    // The reservation is used up by the entry; a second one would go to a match.
    EXPECT_FALSE(Party::Connector::reservedRoomInfo());
}

TEST_F(EntryTest, AnInvitationToAStrangersServerLeadsToAMatch) {
    // The same kind of invitation with the address `game.test:1` leads into its own room in
    // `WayInTest`. With this address it is dropped, and the search decides.
    Party::Connector::SetInvitationData("evil.test:1", "trap");
    Enter();
    EXPECT_EQ(EnteredRoom(), "match");
}

TEST_F(EntryTest, WhomTheRoomRefusesForWhateverReasonIsLedOut) {
    auto& entry = *scene.Get<RoomEntry>();
    Party::Connector::SetReservedRoomInfo(Party::GameRoomInfo{.division = "reserved"});
    Open();
    // The way in has to reach the server before its stream can be ended with a refusal.
    ASSERT_TRUE(world.RunUntil([this] { return !server.streams.empty(); }, 2));
    EXPECT_FALSE(entry.HasLeft());
    // Nobody is told of this one.
    server.Stream(QCommon::Enter).End({engine::RpcStatus::Unknown, "10030", {}});
    EXPECT_TRUE(world.RunUntil([&entry] { return entry.HasLeft(); }, 5));
}

TEST_F(EntryTest, TheBlockListIsAskedAgainAndNobodyIsLedOutForIt) {
    using namespace VezeZurozu::Net;
    using List = engine::Answer<std::vector<BlockedUser>>;
    int asked = 0;
    ServiceLayer::Now().findMyBlockingList = [&asked] {
        std::vector<BlockedUser> blocked = {{.userId = "bob"}};
        // The first call fails and each later one brings bob, so he can be blocked only if the
        // list is asked for again.
        return ++asked == 1 ? List(engine::Error{"90300"}) : List(blocked);
    };
    Enter();
    world.Run(1);
    // After a second the failure has happened, and no popup may have come of it; the second
    // attempt has up to 7 more.
    EXPECT_FALSE(QuveloWorld::WorldBasePopup::FindActive("WorldSystemPopup"));
    EXPECT_TRUE(world.RunUntil([] { return BlockUserRegistry::IsBlocked("bob"); }, 7));
}

TEST_F(EntryTest, AServerThatSpeaksAgainTakesItsQuestionBack) {
    engine::Instantiate(*engine::Resources::Load<engine::Template>("world/screen"));
    Enter();
    const auto isAsked = [] { return QuveloWorld::WorldBasePopup::FindActive("WorldSystemPopup"); };
    // Twice, because taking the question back must leave the watch on the server running, so that
    // the next silence is noticed too.
    for (int times = 0; times < 2; ++times) {
        ASSERT_TRUE(world.RunUntil(isAsked, 30));
        EXPECT_FALSE(VezeZurozu::Net::IsRoomConnected());
        Push(qwpb::ET_HeartBeat);
        EXPECT_TRUE(world.RunUntil([&] { return !isAsked(); }, 2));
        EXPECT_TRUE(VezeZurozu::Net::IsRoomConnected());
    }
    EXPECT_FALSE(scene.Get<RoomEntry>()->HasLeft());
}

class WayBackTest : public EntryTest {
protected:
    /// Somebody else is there when the server lets the silent user go. They want back: the scene begins anew.
    void ConnectAgain() {
        engine::Instantiate(*engine::Resources::Load<engine::Template>("world/screen"));
        Enter();
        Come("ann", 1);
        qwpb::DivisionEvent timeout;
        timeout.set_eventtype(qwpb::ET_Self_Exit);
        timeout.set_sender("me");
        // With the user as sender and the ping as reason, this is the server letting a silent user
        // go, which has to lead to a question and not straight home.
        timeout.set_banishreason(qwcommonpb::BR_PingTimeout);
        Push(timeout);
        ASSERT_TRUE(user.AskedWithin(1));
        user.Question()->OnConfirm();
        world.Run(1);
        // Counted before the scene begins anew, so that the new connection can be told from the
        // old one.
        size_t before = server.streams.size();
        engine::DestroyNow(*scene.Get<GameController>());
        // The features went with the controller, so the second scene needs its own before `Open`.
        scene.Add<Errors>();
        scene.Add<GameStateController>();
        scene.Add<RoomEntry>();
        Open();
        ASSERT_TRUE(world.RunUntil([&] { return server.streams.size() > before; }, 7));
        server.Stream(QCommon::Enter).Open();
        world.Step();
    }
};

TEST_F(WayBackTest, LeadsToThePartyOfBefore) {
    ConnectAgain();
    EXPECT_EQ(EnteredRoom(), "party1");
}

TEST_F(WayBackTest, LeadsToAnyOtherPartyWhenThatOneIsFull) {
    ConnectAgain();
    // The former party refuses. The way in must go on to the search by itself, without asking the
    // user.
    server.Stream(QCommon::Enter).End({engine::RpcStatus::Unknown, "10109", {}});
    world.Run(1);
    server.Stream(QCommon::Enter).Open();
    world.Step();
    EXPECT_EQ(EnteredRoom(), "match");
    Come("me", 0);
    user.ExpectToStay();
}

TEST_F(WayBackTest, EndsInTheFormerPartyWhenItSpeaksLate) {
    ConnectAgain();
    // The line stands still, for whatever is asked as well.
    server.Forget(QParty::SearchGameRoom);
    world.Run(16);
    Come("ann", 0);
    Come("me", 1);
    for (const auto& call : server.calls) {
        // Skips other calls and searches that were answered earlier, from the way in before this
        // one.
        if (call.path != QParty::SearchGameRoom.path || call.promise.Answer().Ready()) continue;
        qwpb::ResSearchGameRoom found;
        found.mutable_gameroom()->set_id("match");
        // `call` is const here, so the answer is given through a copy of its promise.
        auto promise = call.promise;
        promise.Give(engine::RpcReply{{}, Wire::Encode(found)});
    }
    world.Run(1);
    // The late match must change nothing, since the user is already in the former party with ann.
    EXPECT_EQ(EnteredRoom(), "party1");
    EXPECT_EQ(PartyGamePlayerRegistry::All().size(), 2);
}

TEST_F(EntryTest, OneGetsOutOnceWithoutASilentServer) {
    Enter();
    int exits = 0;
    auto& entry = *scene.Get<RoomEntry>();
    entry.ExitRoom([&exits] { ++exits; });
    // The server is told of the exit, but no answer is written for it here.
    EXPECT_EQ(server.Names().back(), "Exit");
    world.Run(4);
    // After 4 seconds of silence the exit still waits; 2 more and it goes on without the server.
    EXPECT_EQ(exits, 0);
    world.Run(2);
    EXPECT_EQ(exits, 1);
    EXPECT_TRUE(PartyGamePlayerRegistry::All().empty());
    // The server's word comes after all. The callback must not run a second time for it.
    Push(qwpb::ET_Self_Exit, "me");
    EXPECT_EQ(exits, 1);
}

// --- Each way in, and all that can go wrong on it -------------------------------------------------

struct Way {
    // Becomes the front part of the test's name, so it may hold only letters, digits and
    // underscores.
    const char* name;
    // A plain function pointer: the lambdas below capture nothing and set the connector's shared
    // data when called.
    void (*choose)();
    const char* room;
};
const Way ways[] = {
    {"Invitation", [] { Party::Connector::SetInvitationData("game.test:1", "party"); }, "party"},
    {"Reserved",
     [] { Party::Connector::SetReservedRoomInfo(Party::GameRoomInfo{.division = "reserved"}); },
     "reserved"},
    {"Search", [] {}, "match"},
};

class WayInTest : public EntryTest,
                  public testing::WithParamInterface<std::tuple<Way, QuveloWorld::EntryFailure>> {};

TEST_P(WayInTest, EndsInTheRoomOrInOneQuestionThatLeadsToTheSameRoom) {
    const auto& [way, failure] = GetParam();
    // Before `Open`, which starts the way in and reads what was chosen.
    way.choose();
    Open();
    ASSERT_TRUE(user.Fail(failure));
    // An invitation or a reservation has to outlive the failure; if it were used up by the first
    // attempt, the second would end in "match".
    EXPECT_EQ(user.TryAgain().enter().divisionid(), way.room);
    Come("me", 0);
    user.ExpectToStay();
}

TEST_P(WayInTest, LeadsHomeWhoGivesUp) {
    const auto& [way, failure] = GetParam();
    way.choose();
    Open();
    ASSERT_TRUE(user.Fail(failure));
    // Giving up unloads the party through the scene that `Errors::unloadScene` names.
    user.ExpectToGoHomeBy("gameunload");
}

INSTANTIATE_TEST_SUITE_P(RoomEntry, WayInTest,
                         testing::Combine(testing::ValuesIn(ways),
                                          testing::ValuesIn(QuveloWorld::entryFailures)),
                         [](const auto& info) {
                             // Joins both names, as a way's name alone would repeat for every
                             // failure and test names must differ.
                             return std::string(std::get<Way>(info.param).name) +
                                    std::get<QuveloWorld::EntryFailure>(info.param).name;
                         });

TEST_F(EntryTest, ASearchThatFailsIsBegunAnewByWhoWantsThat) {
    // Replaces the answer from the constructor, so the search runs into its deadline until
    // `FindMatches` restores it.
    server.Answer(QParty::SearchGameRoom, [](const auto&) {
        return engine::Error{"", engine::RpcStatus::DeadlineExceeded};
    });
    Open();
    ASSERT_TRUE(user.AskedWithin(1));
    FindMatches();
    EXPECT_EQ(user.TryAgain().enter().divisionid(), "match");
    Come("me", 0);
    user.ExpectToStay();
}

}  // namespace
