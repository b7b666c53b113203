/*
 * Plays whole rounds of the ring throwing game on a test stage, with "me", "ann" and "bob" in
 * slots 0 to 2. Play() brings a test as far as round 1, EndRound() hands the game everybody's
 * choices as the server would, and Chosen() reads back what the local player last sent. The tests
 * then look at scores, at the round reached and at whether the result is shown, also when players
 * choose late, leave or lack an avatar.
 */
#include "engine/graphics/Camera.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "module/app/party/game/throw-ring/PartyGameThrowRing.h"
#include "module/app/party/testing/GameStage.h"
#include "module/app/room-common/TouchArea.h"

using namespace QuveloParty;

namespace {

class Rings : public GameStage {
protected:
    // Waits for a first message to the server before it starts the game, and then for round 1, so
    // a test can choose at once.
    PartyGameThrowRing& Play(int64_t seed = 0) {
        auto& game = Enter<PartyGameThrowRing>(qwpb::PGT_SenseGame, {"me", "ann", "bob"}, seed);
        EXPECT_TRUE(world.RunUntil([this] { return !server.Names().empty(); }));
        StartGame();
        EXPECT_TRUE(world.RunUntil([&game] { return game.CurrentRound() == 1; }, 20));
        return game;
    }
    /// What each has chosen, by slot.
    void EndRound(int number, std::initializer_list<int> choices) {
        // The index is the slot, so a list may hold at most three choices; -1 stands for no throw.
        constexpr const char* users[] = {"me", "ann", "bob"};
        qwpb::DEPartyGameInGameRoundInfo info;
        info.set_round(number);
        for (size_t i = 0; i < choices.size(); ++i) {
            auto& choice = (*info.mutable_gameresults())[users[i]];
            choice.mutable_sensegameinfo()->set_round(number);
            choice.mutable_sensegameinfo()->set_selectedstick(choices.begin()[i]);
        }
        round->SyncRound(info, dispatcher->serverTime().Now());
        world.Step();
    }
    qwpb::PlayerPartyGameInfo Chosen() const {
        return server.Last(QParty::EndPartyGameInGameRound).gameresult();
    }
};

TEST_F(Rings, AStickCountsOnlyForWhoIsAloneThere) {
    auto& game = Play(5);
    int expected = 0;
    for (int round = 1; round <= PartyGameThrowRing::maxRound; ++round) {
        ASSERT_TRUE(world.RunUntil([&] { return game.CurrentRound() == round; }));
        game.OnSelectCard(2);
        // A second choice in the same round must change nothing: 2 is still what was sent.
        game.OnSelectCard(1);
        EXPECT_EQ(Chosen().sensegameinfo().selectedstick(), 2);
        // In the second round somebody else has the same wish.
        EndRound(round, {2, round == 2 ? 2 : 0, -1});
        // Rounds count from 1 and the score sets from 0. Round 2 adds nothing, because slots 0 and
        // 1 both chose stick 2 there.
        if (round != 2) expected += game.ScoreSets()[size_t(round - 1)].GetScore(2);
        EXPECT_EQ(game.Score(0), expected);
        EXPECT_EQ(game.Score(2), 0);
        world.Run(2);
    }
    ASSERT_TRUE(world.RunUntil([&] {
        auto names = server.Names();
        return std::ranges::count(names, "EndPartyGame") > 0;
    }));
    EXPECT_EQ(Sent().score(), expected);
    // The bonus falls by 4 for each point away from 33, on either side: 30 and 36 points both give
    // 88.
    EXPECT_EQ(Sent().bonusscore(), 100 - 4 * std::abs(33 - expected));
    Finish({"me", "ann", "bob"});
    EXPECT_TRUE(world.RunUntil([this] { return isShown; }));
}

TEST_F(Rings, ARingIsInTheWayAlsoWithoutItsThrowersAvatar) {
    for (const char* user : {"me", "ann"}) Come(user);
    // The steps of Play() are written out here, so that bob's avatar is unloaded before the game
    // is announced.
    Come("bob").container->Unload();
    Announce(qwpb::PGT_SenseGame);
    ASSERT_TRUE(world.RunUntil([this] { return !server.Names().empty(); }, 20));
    auto& game = dynamic_cast<PartyGameThrowRing&>(*round->game());
    StartGame();
    ASSERT_TRUE(world.RunUntil([&game] { return game.CurrentRound() == 1; }, 20));
    // Slots 0 and 2 meet at stick 2, so the first gets nothing although bob has no avatar to throw
    // with; ann is alone at stick 0 and scores.
    EndRound(1, {2, 0, 2});
    EXPECT_EQ(game.Score(0), 0);
    EXPECT_GT(game.Score(1), 0);
}

TEST_F(Rings, AFingerOnANumberChoosesIt) {
    // As in the party's scene.
    world.Create("Touches").Add<VezeZurozu::Net::TouchArea>();
    auto& game = Play();
    world.Run(1);
    engine::SceneObject& number = game.pointPanels[1]->Object();
    auto* button = number.GetBelow<engine::Button>();
    ASSERT_TRUE(button);
    engine::Vector3 place = button->Object().Position();
    const engine::Camera* camera = engine::Camera::Main();
    const engine::Canvas* canvas = engine::Canvas::Above(button->Object());
    // On a canvas that lies over the screen the position already is a screen point; otherwise the
    // camera has to project it.
    world.Touch(engine::Vector2(canvas->IsOverScreen() ? place : camera->ToScreen(place)));
    EXPECT_EQ(Chosen().sensegameinfo().selectedstick(), 1);
}

TEST_F(Rings, WhoseAvatarHasJustComeHoldsARingToo) {
    // Has to be set before Play() brings the players in.
    hasLooks = true;
    auto& game = Play();
    const auto* hand = game.Local()->container->GetBoneTransform(engine::HumanBone::RightHand);
    ASSERT_TRUE(hand);
    bool hasRing = false;
    for (size_t i = 0; i < hand->ChildCount(); ++i)
        hasRing |= hand->Child(i).name == "PartyGame/ThrowRing/Ring0";
    EXPECT_TRUE(hasRing);
}

TEST_F(Rings, WhoDoesntChooseInTimeThrowsNothing) {
    auto& game = Play();
    world.Away(20);
    world.Step();
    EXPECT_EQ(Chosen().sensegameinfo().selectedstick(), -1);
    EXPECT_FALSE(Chosen().isplay());
    // Too late: the last message must still hold -1.
    game.OnSelectCard(1);
    EXPECT_EQ(Chosen().sensegameinfo().selectedstick(), -1);
    // Of another round: nobody's choice counts.
    EndRound(2, {0, 1, 2});
    EXPECT_EQ(game.Score(1), 0);
    // In the middle of a throw.
    world.Run(0.7);
    Leave("ann");
    EXPECT_TRUE(world.RunUntil([&game] { return game.CurrentRound() == 3; }));
}

TEST_F(Rings, WhoStillSeesTheOpeningGoesOnWithTheOthers) {
    auto& game = Enter<PartyGameThrowRing>(qwpb::PGT_SenseGame, {"me", "ann", "bob"});
    EXPECT_TRUE(world.RunUntil([this] { return !server.Names().empty(); }));
    StartGame();
    // Comes without waiting for round 1. Ann is alone at stick 0 and yet gets no points, and the
    // game goes on to round 3.
    EndRound(2, {-1, 0, 1});
    EXPECT_EQ(game.Score(1), 0);
    EXPECT_TRUE(world.RunUntil([&game] { return game.CurrentRound() == 3; }));
}

TEST_F(Rings, EarlyRanksEndItInEveryPhase) {
    // Each time stops the game at another point of its course. A round's result is given only if
    // round 1 is running by then.
    for (double seconds : {0.1, 3.0, 6.5, 9.0}) {
        isShown = false;
        PartyGamePlayerRegistry::Clear();
        auto& game = Enter<PartyGameThrowRing>(qwpb::PGT_SenseGame, {"me", "ann", "bob"});
        StartGame();
        world.Run(seconds);
        if (game.CurrentRound() == 1) EndRound(1, {0, 1, 2});
        world.Run(0.8);
        Leave("ann");
        Finish({"me", "bob"});
        EXPECT_TRUE(world.RunUntil([this] { return isShown; }, 15)) << seconds;
        // Takes the game down first, to see that the local player's avatar outlives it and is
        // still in the scene.
        round.reset();
        EXPECT_TRUE(PartyGamePlayerRegistry::Local()->container->Object().InScene());
    }
}

}  // namespace
