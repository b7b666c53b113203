/*
 * Drives the world's move channel against a fake game server, without a network. Events go in
 * through Raise and come out through Next, which asks for one step and returns what the listeners
 * were told as lines of text. For the way out, the tests read what was written to the fake
 * server's streams, and they run the frame's clock to see when a lost stream is replaced. The last
 * two tests turn to neighbouring channels: effects sent as actions, and looks.
 */
#include "module/app/world-network/events/MoveEvent.h"

#include <gtest/gtest.h>

#include "engine/testing/TestWorld.h"
#include "module/QUVELO.Common/base/Singleton.h"
#include "module/app/world-network/connection/Account.h"
#include "module/app/world-network/events/ActionEvents.h"
#include "module/app/world-network/rpc/WorldRpcManager.h"
#include "module/app/world-network/testing/FakeGameServer.h"

namespace VezeZurozu::Net::World {
namespace {

using qwpb::DivisionEvent;

class MoveEventTest : public testing::Test {
protected:
    // The action channel is the only one behind the move channel. Both listeners write into the
    // same list, so the tests also see the order between actions and movements.
    MoveEventTest() {
        Account::SetId("me");
        Static<RpcManager>::Create(std::make_shared<RpcManager>());
        moves->moveStreamEvents = {actions};
        moves->handler.Add(engine::Always(), [this](const std::string&, qwpb::EventType kind,
                                                    const MoveSample& sample, double) {
            told.push_back((kind == qwpb::ET_Teleport ? "teleport " : "move ") +
                           std::to_string(int(sample.world.x)));
        });
        actions->handler.Add(engine::Always(),
                             [this](const std::string& user, const ShortAction& action) {
                                 told.push_back(user + " " + action.key);
                             });
    }
    static DivisionEvent Event(qwpb::EventType kind, const std::string& sender) {
        DivisionEvent event;
        event.set_eventtype(kind);
        event.set_sender(sender);
        return event;
    }
    static DivisionEvent Moved(float x, qwpb::EventType kind = qwpb::ET_Move) {
        DivisionEvent event = Event(kind, "ann");
        event.mutable_movedata()->mutable_global()->set_x(x);
        return event;
    }
    static DivisionEvent Acted(const std::string& key) {
        DivisionEvent event = Event(qwpb::ET_Action, "ann");
        event.mutable_actiondata()->set_key(key);
        return event;
    }
    using Lines = std::vector<std::string>;
    // Empties told as well, so that each call returns only what its own step brought.
    Lines Next(const std::string& player) {
        moves->RaiseNextEvent(player);
        return std::exchange(told, {});
    }

    // Members are made in this order and destroyed in reverse, so the frame and the fake server
    // exist before the channels and outlive them.
    engine::TestWorld frame;
    FakeGameServer server;
    engine::Shared<MoveEvent> moves = engine::Make<MoveEvent>();
    engine::Shared<ActionEvent> actions = engine::Make<ActionEvent>();
    Lines told;
};

TEST_F(MoveEventTest, EachStepHandsOutAllUpToTheNextMovement) {
    for (const auto& event :
         {Acted("IDLE"), Acted("ONCE"), Moved(1), Moved(2, qwpb::ET_Teleport)}) {
        EXPECT_TRUE(moves->Raise(event));
    }
    // Nothing waits for bob, and asking for him leaves ann's queue alone.
    EXPECT_EQ(Next("bob"), Lines{});
    // Both actions come out in the same step as the movement behind them; the teleport is a
    // movement too and needs a step of its own.
    EXPECT_EQ(Next("ann"), (Lines{"ann IDLE", "ann ONCE", "move 1"}));
    EXPECT_EQ(Next("ann"), Lines{"teleport 2"});
    EXPECT_EQ(Next("ann"), Lines{});
}

TEST_F(MoveEventTest, ItemsWaitWithThePlayerWhoseTheyAre) {
    DivisionEvent item = Event(qwpb::ET_ActivateItem, "bob");
    // The user's id was set as "me", so the refusal below also shows that case makes no difference
    // to whose item it is.
    item.mutable_itemactivated()->set_target("ME");
    EXPECT_FALSE(moves->Raise(item));
    item.mutable_itemactivated()->set_target("ann");
    EXPECT_TRUE(moves->Raise(item));
    // The same teleport that a world's channel takes is refused by the party's, which doesn't list
    // that type.
    EXPECT_FALSE(engine::Make<Party::MoveEvent>()->Raise(Moved(1, qwpb::ET_Teleport)));
}

TEST_F(MoveEventTest, WhoeverNeverAsksLosesOnlyOldMoves) {
    moves->Raise(Acted("SIT"));
    // With SIT that makes 1001 events for 300 places, so 701 are dropped: the moves 0 to 700. SIT
    // stays, though it is the oldest, and move 701 is the first one left.
    for (int i = 0; i < 1000; ++i) moves->Raise(Moved(static_cast<float>(i)));
    EXPECT_EQ(Next("ann"), (Lines{"ann SIT", "move 701"}));
}

TEST_F(MoveEventTest, WhoComesAgainDoesNothingOfWhatWaitedBefore) {
    for (auto change : {qwpb::ET_Exit, qwpb::ET_Enter}) {
        moves->Raise(Moved(1));
        // Others want to hear of it, too.
        EXPECT_FALSE(moves->Raise(Event(change, "ann")));
        EXPECT_EQ(Next("ann"), Lines{});
    }
}

TEST_F(MoveEventTest, TheStreamLastsAsLongAsTheRoomAndTheServerHoldsIt) {
    // Sent before a stream is open. It is not among the two packets counted below, so opening
    // doesn't bring it back.
    moves->Send({});
    moves->Open();
    moves->Raise(Moved(1));
    // The stream still runs, so this opens no second one and keeps the move that waits.
    moves->Open();
    EXPECT_EQ(server.streams.size(), 1);
    EXPECT_EQ(Next("ann"), Lines{"move 1"});
    moves->Send("ONCE", 2);
    moves->ActivateItem("torch", "me", false);
    auto written = server.streams[0]->Written<qwpb::ReqMove>();
    ASSERT_EQ(written.size(), 2);
    EXPECT_EQ(written[0].actiondata().time(), 2);
    EXPECT_EQ(written[1].type(), qwpb::MRT_DeactivateItem);
    server.streams[0]->End();
    moves->Send({});
    // The server has ended the first stream, so this time Open gets a new one.
    moves->Open();
    EXPECT_EQ(server.streams.size(), 2);
    moves->Close();
    EXPECT_TRUE(server.streams[1]->closed);
}

TEST_F(MoveEventTest, AStreamThatEndsAloneIsReplacedAndBeginsWithWhereTheUserIs) {
    moves->Open();
    MoveSample sample;
    sample.world.x = 7;
    moves->Send(sample);
    // Long enough that the next stream isn't held back by the limit of one a second.
    frame.Run(5);
    server.streams[0]->End({engine::RpcStatus::Internal, "", {}});
    // Falls between two streams. The new one must begin with the movement to 7 all the same.
    moves->Send("LOST", 0);
    frame.Run(0.1);
    ASSERT_EQ(server.streams.size(), 2);
    EXPECT_EQ(server.streams[1]->Written<qwpb::ReqMove>().at(0).movedata().global().x(), 7);

    server.streams[1]->End();
    // The second stream is at most 0.9 seconds old after this, too young to be replaced. The next
    // 0.3 seconds take it past one second.
    frame.Run(0.8);
    EXPECT_EQ(server.streams.size(), 2);  // once a second
    frame.Run(0.3);
    ASSERT_EQ(server.streams.size(), 3);

    frame.Run(2);
    // The stream has lived for two seconds, so its successor comes at once: the second counts from
    // the opening, not from the end. A cancelled stream is replaced like a failed one.
    server.streams[2]->End({engine::RpcStatus::Cancelled, "", {}});
    frame.Run(0.1);
    EXPECT_EQ(server.streams.size(), 4);
    moves->Close();
    server.streams[3]->End();
    // Two seconds would be enough for a new stream, but after Close none may come.
    frame.Run(2);
    EXPECT_EQ(server.streams.size(), 4);
}

TEST_F(MoveEventTest, EffectsGoOnlyToTheAvatarThatTheyHit) {
    Lines hit;
    actions->EffectsOn("bob").Add(engine::Always(), [&](const ActionEffect& effect) {
        hit.push_back(effect.effect + " " + std::to_string(effect.most));
    });
    // Only the first key reaches bob's listener: the second has x where the number for most
    // belongs, and the third names ann. The channel still takes all three, and none is told as an
    // ordinary action.
    for (const char* key :
         {"@ACTEFF:bob|spark|hit|3|10|0|0.5|0", "@ACTEFF:bob|spark|hit|x|10|0|0|0",
          "@ACTEFF:ann|spark|hit|3|10|0|0|0"}) {
        EXPECT_TRUE(actions->Raise(Acted(key)));
    }
    EXPECT_EQ(hit, Lines{"spark 3"});
    EXPECT_EQ(told, Lines{});
}

TEST_F(MoveEventTest, ALookIsSentOnceUnlessItFailed) {
    auto looks = engine::Make<LookAtEvent>();
    auto send = [&] { looks->Send("ann", qwpb::ELD_Face); };
    send();
    send();
    EXPECT_EQ(server.Names(), Lines{"LookAt"});
    // Until this failure the repeated look made no second call. Afterwards two more looks are
    // sent, yet only one more call is made.
    server.calls[0].promise.Give(engine::RpcReply{{engine::RpcStatus::Unavailable, "", {}}, {}});
    frame.Run(0.1);
    send();
    looks->Send("ann", qwpb::ELD_Camera);
    EXPECT_EQ(server.Names(), (Lines{"LookAt", "LookAt"}));
}

}  // namespace
}  // namespace VezeZurozu::Net::World
