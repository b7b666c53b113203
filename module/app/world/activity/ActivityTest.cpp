/*
 * Checks how Activity treats answers, refusals, losses and silence, using a small feature with a
 * plain step, a step that insists and a request to leave. The fixture brings two players into the
 * room and gives "me" a stay. The tests then play the server's part and compare the requests sent,
 * the failures shown and the stays ended.
 */
#include "module/app/world/testing/ActivityTest.h"

#include "module/app/world-network/events/ActivityEvents.h"

namespace QuveloWorld {
namespace {

using Lines = std::vector<std::string>;

/// Comes to the table, is ready, and goes: each step is asked of the server, and told by it.
class Duels : public Activity {
public:
    class Stay : public ActivityStay {
    public:
        void OnDestroy() override { ended.push_back(user); }
        // Static, so that it can still be read when the stays are gone; for the same reason the
        // fixture has to empty it before each test.
        static inline Lines ended;
        bool isReady = false;
    };

    void Init() override {
        Channel<World::GameEvent>()->handler.Add(
            *this, [this](const std::string& user, const qwpb::DEGame* told) {
                // Settles the open request first. After that any message begins a missing stay,
                // and one without a game counts as not ready.
                Heard(user);
                auto* stay = StayOf<Stay>(user);
                if (!stay) stay = &BeginStay<Stay>(user, "table");
                stay->isReady = told && told->player(0).ge() == qwpb::GE_Ready;
            });
    }
    void Ready() {
        Insist([] { return World::GameEvent::SendReady("duel", "table"); });
    }
    void Poke() {
        Ask([] { return World::GameEvent::SendPlay(1); });
    }
    Lines failed;

protected:
    void SendLeave() override {
        Insist([] { return World::GameEvent::SendCancel("duel", "table"); });
    }
    void OnFailed(const engine::RpcStatus& status, const std::string& /*label*/) override {
        // Code and detail run together: code 2 with the detail "10001" gives "210001".
        failed.push_back(std::to_string(status.code) + status.detail);
    }
};

class DuelTest : public ActivityTest<Duels> {
protected:
    DuelTest() {
        Duels::Stay::ended.clear();
        Begin();
        Come("me");
        Come("ann");
        Tell("me", qwpb::GE_None);
        // Asked hands over the requests since its last call, so this drops those of the setup.
        Asked();
    }
    void Tell(const std::string& user, qwpb::GameEvent state) {
        qwpb::DivisionEvent event;
        event.set_eventtype(qwpb::ET_PlayGame);
        event.set_sender(user);
        event.mutable_playgame()->add_player()->set_ge(state);
        Push(event);
    }
    bool IsReady(const std::string& user) const {
        auto* stay = feature->StayOf<Duels::Stay>(user);
        return stay && stay->isReady;
    }
};

TEST_F(DuelTest, OnlyWhatTheServerTellsMovesAStayAndASecondTapWaits) {
    feature->Poke();
    // Dropped, because the first one is still unanswered.
    feature->Poke();
    EXPECT_EQ(Asked(), Lines{"PlayGame"});
    Reply(qwpb::ResPlayGame());
    // The reply alone changes nothing; the stay moves with the message that follows.
    EXPECT_FALSE(IsReady("me"));
    Tell("me", qwpb::GE_Ready);
    EXPECT_TRUE(IsReady("me"));
    feature->Poke();
    EXPECT_EQ(Asked(), Lines{"PlayGame"});
    // Told before the reply: a late error is of no interest.
    Tell("me", qwpb::GE_Ready);
    Refuse("10001");
    EXPECT_EQ(feature->failed, Lines());
}

TEST_F(DuelTest, ARefusedStepCanBeTriedAgainAndAMissingOneIsSentTwiceThenTheUserLeaves) {
    feature->Poke();
    Refuse("10001");
    EXPECT_EQ(feature->failed, Lines{"210001"});
    feature->Poke();
    Lose();
    // A lost plain step is reported like a refused one and isn't sent again.
    EXPECT_EQ(feature->failed.size(), 2U);
    Asked();
    feature->Ready();
    Lose();
    // The first loss has sent the step a second time without a failure being shown.
    EXPECT_EQ(Asked(), (Lines{"ReadyGame", "ReadyGame"}));
    Lose();
    EXPECT_EQ(Asked(), Lines{"CancelGame"});
    // The stay remains while the request to leave is open, and ends by itself when the 5 seconds
    // are over.
    EXPECT_TRUE(feature->StayOf("me"));
    world.Run(Activity::Patience + 0.1);
    EXPECT_FALSE(feature->StayOf("me"));
    EXPECT_EQ(Duels::Stay::ended, Lines{"me"});
}

TEST_F(DuelTest, AStepWhoseAnswerWasLostIsWaitedForWhenTheServerRefusesItTheSecondTime) {
    feature->Ready();
    Lose();
    // The refusal answers the repeated request, so it is taken as a sign that the first one had
    // arrived, and the wait for the message begins.
    Refuse("10001");
    EXPECT_EQ(Asked(), (Lines{"ReadyGame", "ReadyGame"}));
    Tell("me", qwpb::GE_Ready);
    world.Run(Activity::Patience + 0.1);
    // The message has settled the request, so the timer that ran out meanwhile sends no
    // CancelGame.
    EXPECT_EQ(Asked(), Lines());
    EXPECT_TRUE(feature->StayOf("me"));
}

TEST_F(DuelTest, AServerThatAgreesAndThenSaysNothingLetsNobodyWaitForever) {
    feature->Ready();
    Reply(qwpb::ResReadyGame());
    world.Run(Activity::Patience + 0.1);
    // After the agreement, 5 seconds of silence count as a failure, and a step that insists then
    // makes the user leave.
    EXPECT_EQ(Asked(), (Lines{"ReadyGame", "CancelGame"}));
    Tell("me", qwpb::GE_Ready);
    world.Run(Activity::Patience + 0.1);
    EXPECT_TRUE(feature->StayOf("me")) << "the server has moved it on: leaving is settled, too";
}

TEST_F(DuelTest, StaysEndWithTheirPlayersAndTheRoom) {
    Tell("ann", qwpb::GE_None);
    EXPECT_EQ(Activity::Mine(), feature);
    EXPECT_FALSE(Activity::MayBegin());
    Leave("ann");
    EXPECT_EQ(Duels::Stay::ended, Lines{"ann"});
    // The connection was broken: the user begins anew.
    feature->Poke();
    // Coming again ends the old stay and settles the unanswered poke, which is why the next poke
    // is sent and not dropped.
    Come("me");
    EXPECT_FALSE(Activity::Mine());
    feature->Poke();
    EXPECT_EQ(Asked(), (Lines{"PlayGame", "PlayGame"}));
    Tell("me", qwpb::GE_None);
    scene.Get<WorldController>()->Destroy();
    // The first "me" is from coming again, the second is the new stay that ends with the room.
    EXPECT_EQ(Duels::Stay::ended, (Lines{"ann", "me", "me"}));
}

TEST_F(DuelTest, WhoWaitsForAnAnswerBeginsNothingElse) {
    // Without a stay, only the open request can still keep the user from beginning.
    feature->End("me");
    EXPECT_TRUE(Activity::MayBegin());
    feature->Poke();
    EXPECT_FALSE(Activity::MayBegin());
    Refuse("10001");
    EXPECT_TRUE(Activity::MayBegin());
}

}  // namespace
}  // namespace QuveloWorld
