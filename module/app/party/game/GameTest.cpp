/*
 * Checks what the party's games share: random numbers, tips, phases, and a round's way from the
 * announcement to the ranks. `GameStage` plays the room and the server: players `Come`, a game is
 * announced and started, and `Finish` brings the ranks. `Names` gives the calls made since it was
 * last asked, so each look at it starts a new count. Time passes only when a test runs the world,
 * which makes the order of these steps part of what is tested.
 */
#include <gtest/gtest.h>

#include <algorithm>

#include "engine/assets/Resources.h"
#include "engine/base/Enum.h"
#include "engine/device/Screen.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "module/QUVELO.Common/text/Localization.h"
#include "module/app/party/game/CameraSetting.h"
#include "module/app/party/game/PartySwitches.h"
#include "module/app/party/game/StateMachine.h"
#include "module/app/party/game/test-game/TestGame.h"
#include "module/app/party/testing/GameStage.h"

using namespace QuveloParty;

namespace {

enum class Step : int32_t { Tip, Playing, Result };

}  // namespace

ENGINE_ENUM(Step, Tip, Playing, Result)

namespace {

TEST(CourseRandom, DrawsWhatEveryOtherDeviceDraws) {
    CourseRandom one(1);
    // These numbers are an agreement between devices: a generator that gave others would lay
    // another course than its neighbours do.
    EXPECT_EQ(one.Next(), 534011718);
    EXPECT_EQ(one.Next(), 237820880);
    EXPECT_EQ(one.Next(), 1002897798);
    // Only the low 32 bits count; the lowest number has no opposite.
    EXPECT_EQ(CourseRandom((int64_t(7) << 32) + 1).Next(), 534011718);
    // The lowest seed is treated as if its absolute value were the highest number, so the two give
    // the same row.
    EXPECT_EQ(CourseRandom(INT32_MIN).Next(), CourseRandom(INT32_MAX).Next());
    // An empty range draws too.
    CourseRandom skipping(1);
    // The first number is used up although the answer was certain, so the second one follows.
    EXPECT_EQ(skipping.Range(5, 5), 5);
    EXPECT_EQ(skipping.Next(), 237820880);
    // 534011718 / (2^31 - 1) is 0.24867: times 100 and cut off it is 24, and on the way from 1 to
    // 5 it is 1 + 4 * 0.24867 = 1.994674.
    EXPECT_EQ(CourseRandom(1).Range(0, 100), 24);
    EXPECT_FLOAT_EQ(CourseRandom(1).Range(1.0F, 5.0F), 1.994674F);
}

TEST(GameTips, AreReadInTheTwoSecondsThatTheyAreSeen) {
    const engine::TestWorld world;
    for (const char* language : {"English", "Korean", "Chinese"}) {
        auto texts = engine::Resources::Load<Localization::LocalizationSet>(std::string("texts/") +
                                                                            language);
        ASSERT_TRUE(texts);
        int tips = 0;
        for (const auto& [key, text] : texts->Messages) {
            if (!key.starts_with("QG_Tip_")) continue;
            ++tips;
            // Words are the spaces and one more: two spaces make three words.
            auto words = std::ranges::count(text, ' ') + 1;
            // Chinese has no spaces: two letters, of three bytes each, are about a word.
            if (language == std::string_view("Chinese")) words = std::ssize(text) / 6;
            // For Chinese this allows 47 bytes, which is 15 letters: 47 / 6 is cut to 7, while 48
            // bytes count as 8 words.
            EXPECT_LE(words, 7) << language << ": " << text;
        }
        // The exact number shows that the tips were found at all. Without it, renamed keys would
        // leave nothing to check and the test would still pass.
        EXPECT_EQ(tips, 7);
    }
}

TEST(StateMachine, LeavesEveryPhaseCleanly) {
    engine::TestWorld world;
    auto& game = world.Create("Game").Add<PartyGameTest>();
    StateMachine<Step> phases(game);
    std::string told;
    auto tell = [&told](const char* word) { return [&told, word] { told += word; }; };
    struct Plays {
        static engine::Routine Wait(std::string& told) {
            // The phase is left after half a second, so this routine must be stopped before it
            // gets to its word.
            co_await engine::Seconds(1);
            told += "late ";
        }
    };
    phases.Add(Step::Tip, {.Enter = tell("+tip "),
                           .Play = [&told] { return Plays::Wait(told); },
                           .Leave = tell("-tip ")});
    phases.Add(Step::Playing, {.Enter =
                                   [&] {
                                       told += "+play ";
                                       // A switch asked for inside `Enter` has to wait until
                                       // `Enter` is done, and until then the phase before still
                                       // counts as the present one.
                                       phases.SwitchTo(Step::Result);
                                       EXPECT_TRUE(phases.Is(Step::Tip));
                                   },
                               .Leave = tell("-play ")});
    phases.Add(Step::Result, {.Enter = tell("+result "), .Update = tell("result ")});
    // A phase can be added once only.
    EXPECT_THROW(phases.Add(Step::Tip, {}), std::logic_error);
    // Before the first phase there is nothing to update, and that is no error.
    phases.Update();
    phases.SwitchTo(Step::Tip);
    // Switching to the present phase leaves it and enters it anew, which also starts its routine
    // again.
    phases.SwitchTo(Step::Tip);
    world.Run(0.5);
    phases.SwitchTo(Step::Playing);
    world.Run(2);
    phases.Update();
    phases.Shutdown();
    // A second shutdown must leave nothing twice, and an update after it must reach no phase.
    phases.Shutdown();
    phases.Update();
    // "late " is missing because its routine ended with the phase. "result " stands there once,
    // for the one `Update` between the switch and the shutdown: running the world alone updates no
    // phase.
    EXPECT_EQ(told, "+tip -tip +tip -tip +play -play +result result ");
}

TEST_F(GameStage, TheTestGameCountsUntilTheButton) {
    auto& game = Enter<PartyGameTest>(qwpb::PGT_None, {"me", "ann", "bob"}, 7);
    EXPECT_EQ(server.Names(), std::vector<std::string>({"PartyGameResourceReady"}));
    // Names over the players are off during the game and must be back on once the round is over.
    EXPECT_FALSE(PartySwitches::Now().showPlayerName.value());
    StartGame();
    world.Run(1);
    // The click is raised directly, so no touch and no layout are involved.
    game.Object().Child("Canvas/Stop")->Get<engine::Button>()->clicked.Raise();
    // One second of counting gives about 10 points, and one more or less is left for the length of
    // the steps.
    EXPECT_NEAR(Sent().score(), 10, 1);
    world.Away(5);
    Leave("ann");
    EXPECT_EQ(game.Players().size(), 2);
    Finish({"bob", "me"});
    EXPECT_TRUE(world.RunUntil([this] { return isShown; }));
    EXPECT_EQ(screen.told, std::vector<std::string>({"covered", "uncovered"}));
    EXPECT_TRUE(PartySwitches::Now().showPlayerName.value());
}

TEST_F(GameStage, WhatTheServerSaysWhileTheGameLoadsWaitsForItsPlayers) {
    Come("me");
    Announce(qwpb::PGT_None);
    StartGame();
    // The start has come before there is a game with players, so it can't have been passed on yet.
    EXPECT_FALSE(round->game() && round->game()->Local());
    ASSERT_TRUE(world.RunUntil([this] { return round->game() && round->game()->Local(); }));
    // `gameStarted` isn't a number until the game begins. That it is one now shows that the early
    // start was kept and handed on.
    EXPECT_FALSE(std::isnan(round->game()->gameStarted));
}

TEST_F(GameStage, AnAvatarThatNeverComesHoldsTheRoundUpForTenSeconds) {
    Come("me");
    // Unloaded, this avatar never becomes ready, but its player stays in the room.
    Come("slow").container->Unload();
    Announce(qwpb::PGT_None);
    ASSERT_TRUE(world.RunUntil([this] { return round->game() != nullptr; }));
    // The wait counts from the game's arrival: after 9 seconds it still holds, after 11 it is
    // over.
    world.Run(9);
    EXPECT_FALSE(round->game()->Local());
    world.Run(2);
    ASSERT_TRUE(round->game()->Local());
    // The player without an avatar is left out, and the others report that they are ready without
    // him.
    EXPECT_FALSE(round->game()->Find("slow"));
    EXPECT_EQ(server.Names(), std::vector<std::string>({"PartyGameResourceReady"}));
}

TEST_F(GameStage, WhoComesWhileAGameLoadsWaitsForTheNextOne) {
    Come("me");
    Come("ann");
    Announce(qwpb::PGT_None);
    // The players are settled at the announcement, so whoever enters afterwards is in the room but
    // not in this game.
    Come("late");
    ASSERT_TRUE(world.RunUntil([this] { return round->game() && round->game()->Local(); }));
    EXPECT_TRUE(round->game()->Find("ann"));
    EXPECT_FALSE(round->game()->Find("late"));
}

TEST_F(GameStage, EveryGameIsReadyAlsoWhenAvatarsComeAfterItsThings) {
    // The array size is the highest type plus one, so a game added to the protocol is tested
    // without a change here.
    for (int type = 0; type < qwpb::PartyGameType_ARRAYSIZE; ++type) {
        Come("me");
        Come("slow").container->Unload();
        Announce(qwpb::PartyGameType(type));
        // 20 seconds leave room for the ten that the missing avatar costs.
        EXPECT_TRUE(world.RunUntil([this] { return !server.Names().empty(); }, 20)) << type;
        // The round goes first, because its game still points to the players that `Clear` removes.
        round.reset();
        PartyGamePlayerRegistry::Clear();
    }
}

TEST_F(GameStage, EveryGameHasFourPlayersAtMostWhoeverIsThere) {
    for (int type = 0; type < qwpb::PartyGameType_ARRAYSIZE; ++type) {
        SCOPED_TRACE(type);
        const std::pair<const char*, int> crowd[] = {{"ann", 0},  {"bob", 3}, {"carl", 1},
                                                     {"dora", 4}, {"eve", 1}, {"fay", -1},
                                                     {"gil", 2},  {"me", 3},  {"hal", INT_MAX}};
        // Places 4, -1 and `INT_MAX` lie outside 0 to 3, so dora, fay and hal only watch. Carl and
        // eve share place 1, bob and the user place 3.
        for (auto [user, place] : crowd) Come(user, place);
        Announce(qwpb::PartyGameType(type));
        ASSERT_TRUE(world.RunUntil([this] { return round->game() && round->game()->Local(); }));
        std::string players;
        for (const PlayerInfo* player : round->game()->Players())
            players += player->userId + std::to_string(player->slotNo) + " ";
        // Carl is ahead of eve and keeps the place. The user gets place 3 although bob came first,
        // since the user goes before anyone else who claims it.
        EXPECT_EQ(players, "ann0 carl1 gil2 me3 ");
        StartGame();
        // The room may name another place at any time.
        PlayerInfo& ann = *PartyGamePlayerRegistry::Get("ann");
        // The game must go on with the place it began with: 7 would be past the end of anything
        // kept by place.
        PartyGamePlayerRegistry::Add({.id = "ann", .slot = 7}, *ann.container);
        world.Run(5);
        Leave("carl");
        // The turn before has left this true, so it would end the wait below at once.
        isShown = false;
        // The ranks name dora, who didn't play, and leave out carl, who has gone. Neither may keep
        // the round from ending.
        Finish({"ann", "dora", "me", "gil"});
        EXPECT_TRUE(world.RunUntil([this] { return isShown; }, 20));
        round.reset();
        PartyGamePlayerRegistry::Clear();
    }
    EXPECT_TRUE(failures.empty());
}

TEST_F(GameStage, AUserWithoutAPlaceIsTold) {
    world.Expect("no place for the user");
    // Place 4 is one past the last, and being the user doesn't help here.
    Come("me", 4);
    Announce(qwpb::PGT_Stopwatch);
    EXPECT_TRUE(world.RunUntil([this] { return !failures.empty(); }));
    EXPECT_EQ(failures, std::vector<std::string>{"no game"});
}

TEST_F(GameStage, AGameThatFailsWhileItLoadsGoesAndTheAvatarsComeBack) {
    // The first text is part of what libstdc++ says when `at` is asked for an element that isn't
    // there.
    for (const char* error : {"_M_range_check", "nothing leaves the destructor"})
        world.Expect(error);
    const PlayerInfo& user = Come("me");
    // Without places the game fails as soon as it wants to put a player on one, after it has
    // loaded and before it is ready.
    onLoaded = [](PartyGameBase& game) { game.places.clear(); };
    // An exception that left a destructor would end the program, so it has to be caught and logged
    // on the way.
    onRemoved = [] { throw std::logic_error("nothing leaves the destructor"); };
    Announce(qwpb::PGT_AvoidObstacle);
    EXPECT_TRUE(world.RunUntil([this] { return !failures.empty(); }));
    EXPECT_EQ(failures, std::vector<std::string>{"no game"});
    EXPECT_FALSE(round->game());
    // The avatar hangs on no place of the failed game, so it didn't go down with it.
    EXPECT_FALSE(user.container->Object().Parent());
    // Ranks for a game that isn't there still bring the party on.
    Finish({"me"});
    EXPECT_TRUE(isShown);
}

TEST_F(GameStage, ARoundGivesTheAvatarsBack) {
    auto& game = Enter<PartyGameTest>(qwpb::PGT_None, {"me", "ann"});
    // Users are found whatever the case of their letters.
    PlayerInfo& ann = *PartyGamePlayerRegistry::Get("ANN");
    EXPECT_EQ(ann.container->Object().Parent(), game.places[1].Get());
    EXPECT_TRUE(PartyGamePlayerRegistry::Local()->container->Object().Child("Arrow")->Active());
    // A newer announcement replaces the round.
    Announce(qwpb::PGT_None);
    // The old game's objects are gone by now. An avatar still hanging below one of them would have
    // gone too, so it must be taken off first.
    ASSERT_TRUE(ann.container);
    EXPECT_FALSE(ann.container->Object().Parent());
    EXPECT_FALSE(ann.container->Object().Child("Shadow")->Active());
    // Ranks that come before the game began here: on with the party.
    Finish({"ann", "me"});
    // No game has begun, so there is nothing to play out and the ranks count at once, without
    // running the world.
    EXPECT_TRUE(isShown);
}

TEST_F(GameStage, AWiderScreenShowsAllThatAPhoneDoes) {
    auto& game = Enter<PartyGameTest>(qwpb::PGT_None, {"me"});
    auto& canvas = *game.Object().Child("Canvas")->Get<engine::Canvas>();
    auto& camera = *game.Object().GetBelow<engine::Camera>();
    float angle = camera.Object().Get<CameraAspectFitter>()->targetFov;
    engine::Screen::SetSize(750, 1334);
    // The fitter and the canvas follow the new size in their next frame, so some time has to pass
    // before the look.
    world.Run(0.1);
    EXPECT_EQ(canvas.Size(), engine::Vector2(750, 1334));
    EXPECT_NEAR(camera.angle, angle, 0.01);
    // What stands on the canvas stays over those whom it is about.
    engine::Screen::SetSize(1536, 2048);
    world.Run(0.1);
    // 1536 by 2048 is wider than 750 by 1334, so the height is kept and the canvas grows to about
    // 1000 across.
    EXPECT_FLOAT_EQ(canvas.Size().y, 1334);
    EXPECT_NEAR(camera.angle, angle, 0.01);
    engine::Screen::SetSize(2668, 1500);
    world.Run(0.1);
    // Held wide, the canvas takes the base's sides the other way round: 2668 by 1500 pixels are
    // exactly two for each unit.
    EXPECT_EQ(canvas.Size(), engine::Vector2(1334, 750));
    EXPECT_NEAR(camera.angle, angle, 0.01);
}

/// Needs time for each player.
class SlowGame : public PartyGameBase {
public:
    // Gathers the calls in their order. The game never says by itself that a player is ready: the
    // tests do so with `CheckToStartPlayer`.
    std::string told;
    using PartyGameBase::SendResult;
    using PartyGameBase::SyncResult;

    void OnAwakePartyGame(const qwpb::DEPartyGameInfo&) override {}
    void OnEnterPartyGame(PlayerInfo& player) override { told += "enter " + player.userId; }
    void OnEnterPlayer(PlayerInfo& player) override { told += ", " + player.userId; }
    void OnStartPartyGame() override {}
    void OnResultPartyGame(const qwpb::DEPartyGameResult&) override {}
    void OnLeavePlayer(PlayerInfo& player) override { told += ", leave " + player.userId; }
    void OnReturned(double seconds) override { told += engine::Format(", away {0:F0}", seconds); }
};

TEST_F(GameStage, WhoLeavesDoesntHoldUpTheOthers) {
    for (const char* user : {"ann", "me"}) Come(user);
    auto& game = world.Create("Game").Add<SlowGame>();
    game.streamDispatcher = dispatcher;
    game.Enter(PartyGamePlayerRegistry::All());
    // Ann isn't ready yet, so nothing may be sent.
    game.CheckToStartPlayer("me");
    EXPECT_TRUE(server.Names().empty());
    // With ann gone, everyone who is left is ready, so her leaving must send the call that her
    // readiness would have sent.
    game.Leave(*PartyGamePlayerRegistry::Get("ann"));
    EXPECT_EQ(server.Names(), std::vector<std::string>({"PartyGameResourceReady"}));
    world.Step();
    world.Away(5);
    // The user enters first, by a method of its own, although ann came to the room before.
    EXPECT_EQ(game.told, "enter me, ann, leave ann, away 5");
}

TEST_F(GameStage, LostAnswersEndNoGame) {
    server.Answer(QParty::SyncPartyGame, [](const auto&) -> engine::Result<qwpb::ResSyncPartyGame> {
        return engine::Error{"lost", engine::RpcStatus::DeadlineExceeded};
    });
    for (const char* user : {"me", "ann"}) Come(user);
    auto& game = world.Create("Game").Add<SlowGame>();
    game.streamDispatcher = dispatcher;
    game.onException = [this](const auto& status, const auto&) {
        failures.push_back(status.detail);
    };
    game.Enter(PartyGamePlayerRegistry::All());
    game.CheckToStartPlayer("me");
    game.CheckToStartPlayer("ann");
    // The others wait for it, so it is told until the round begins.
    world.Run(6);
    // Any number here means that the round has begun, so the repeating must stop.
    game.gameStarted = 0;
    world.Run(6);
    const std::string ready = "PartyGameResourceReady";
    // Both calls fall into the first 6 seconds; the 6 after the start add none.
    EXPECT_EQ(server.Names(), std::vector<std::string>({ready, ready}));
    game.SyncResult({});
    world.Run(1);
    // A lost answer to this call neither repeats it nor reaches `onException`.
    EXPECT_EQ(server.Names(), std::vector<std::string>({"SyncPartyGame"}));
    EXPECT_TRUE(failures.empty());
}

TEST_F(GameStage, ALostResultIsSentOnceMore) {
    server.Answer(QParty::EndPartyGame, [](const auto&) -> engine::Result<qwpb::ResEndPartyGame> {
        return engine::Error{"lost", 14};
    });
    auto& game = world.Create("Game").Add<SlowGame>();
    game.streamDispatcher = dispatcher;
    game.onException = [this](const auto& status, const auto&) {
        failures.push_back(status.detail);
    };
    game.SendResult({});
    world.Run(0.2);
    // The first try and one more, both lost: the game gives up after that and tells of the failure
    // once, not for each try.
    EXPECT_EQ(server.Names().size(), 2U);
    EXPECT_EQ(failures.size(), 1U);
}

}  // namespace
