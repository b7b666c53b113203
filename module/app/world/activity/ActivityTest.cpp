#include "module/app/world/testing/ActivityTest.h"

namespace QuveloWorld {
namespace {

using Lines = std::vector<std::string>;

/// Waits, is ready, and goes: each step is asked of the server, and told by it.
class Duels : public Activity {
public:
    class Stay : public ActivityStay {
    public:
        void OnDestroy() override { ended.push_back(user); }
        static inline Lines ended;
        bool isReady = false;
    };

    void Ready() {
        Insist([this] { return Rpc().ReadyGame("duel", "table"); });
    }
    void Poke() {
        Ask([this] { return Rpc().PlayGame({}); });
    }
    void Told(const std::string& user, bool isReady) {
        Heard(user);
        auto* stay = StayOf<Stay>(user);
        (stay ? *stay : BeginStay<Stay>(user, "table")).isReady = isReady;
    }
    Lines failed;

protected:
    void SendLeave() override {
        Insist([this] { return Rpc().CancelGame("duel", "table"); });
    }
    void OnFailed(const engine::RpcStatus& status, const std::string&) override {
        failed.push_back(std::to_string(status.code) + status.detail);
    }

private:
    World::RpcManager& Rpc() const { return Dispatcher()->rpcManager(); }
};

class DuelTest : public ActivityTest {
protected:
    DuelTest() {
        Duels::Stay::ended.clear();
        Begin();
        Come("me");
        Come("ann");
        duels.Told("me", false);
        Asked();
    }
    Duels& duels = scene.Add<Duels>();
};

TEST_F(DuelTest, OnlyWhatTheServerTellsMovesAStayAndASecondTapWaits) {
    duels.Poke();
    duels.Poke();
    EXPECT_EQ(Asked(), Lines{"PlayGame"});
    Reply(qwpb::ResPlayGame());
    EXPECT_FALSE(duels.StayOf<Duels::Stay>("me")->isReady);
    duels.Told("me", true);
    EXPECT_TRUE(duels.StayOf<Duels::Stay>("me")->isReady);
    duels.Poke();
    EXPECT_EQ(Asked(), Lines{"PlayGame"});
    // Told before the reply: a late error is of no interest.
    duels.Told("me", true);
    Refuse("10001");
    EXPECT_EQ(duels.failed, Lines());
}

TEST_F(DuelTest, ARefusedStepCanBeTriedAgainAndAMissingOneIsSentTwiceThenTheUserLeaves) {
    duels.Poke();
    Refuse("10001");
    EXPECT_EQ(duels.failed, Lines{"210001"});
    duels.Poke();
    Lose();
    EXPECT_EQ(duels.failed.size(), 2U);
    Asked();
    duels.Ready();
    Lose();
    EXPECT_EQ(Asked(), (Lines{"ReadyGame", "ReadyGame"}));
    Lose();
    EXPECT_EQ(Asked(), Lines{"CancelGame"});
    EXPECT_TRUE(duels.StayOf("me"));
    world.Run(Activity::Patience + 0.1);
    EXPECT_FALSE(duels.StayOf("me"));
    EXPECT_EQ(Duels::Stay::ended, Lines{"me"});
}

TEST_F(DuelTest, AServerThatAgreesAndThenSaysNothingLetsNobodyWaitForever) {
    duels.Ready();
    Reply(qwpb::ResReadyGame());
    world.Run(Activity::Patience + 0.1);
    EXPECT_EQ(Asked(), (Lines{"ReadyGame", "CancelGame"}));
    duels.Told("me", true);
    world.Run(Activity::Patience + 0.1);
    EXPECT_TRUE(duels.StayOf("me")) << "the server has moved it on: leaving is settled, too";
}

TEST_F(DuelTest, StaysEndWithTheirPlayersAndTheRoom) {
    duels.Told("ann", false);
    EXPECT_EQ(Activity::Mine(), &duels);
    EXPECT_FALSE(Activity::MayBegin());
    Leave("ann");
    EXPECT_EQ(Duels::Stay::ended, Lines{"ann"});
    scene.Get<WorldController>()->Destroy();
    EXPECT_EQ(Duels::Stay::ended, (Lines{"ann", "me"}));
}

}  // namespace
}  // namespace QuveloWorld
