/*
 * Drives the local server through the real RPC client and compares the events that come back, in
 * order. The fixture starts a server on a free port, Enter opens a stream whose listener collects
 * event names, and Heard waits for a number of them and empties the list. Each test therefore
 * takes the five events of an entry before it looks at its own.
 */
#include "module/app/world-network/local-server/LocalWorldServer.h"

#include <gtest/gtest.h>

#include "engine/testing/TestWorld.h"
#include "module/app/world-network/connection/Account.h"
#include "module/app/world-network/rpc/WorldRpcManager.h"
#include "module/app/world-protocol/Requests.h"
#include "module/app/world-protocol/qw.pb.h"
#include "servers/room/RoomVisitors.h"

namespace VezeZurozu::Net::World {
namespace {

using qwpb::DivisionEvent;

/// The user and their stream; a free port in place of the usual one.
class LocalWorldServerTest : public testing::Test {
protected:
    // The id is set first, as the room takes the user from Account when it starts.
    LocalWorldServerTest() {
        Account::SetId("me");
        rpc.host = "127.0.0.1";
        // A failed start returns false, so the loop moves from 50100 to the next port until one is
        // free.
        for (rpc.port = 50100; !server.StartServer(rpc.port);) ++rpc.port;
        EXPECT_TRUE(rpc.UpdateServerToken().Ready()) << "without asking anybody";
    }
    void Enter(const qwpb::ReqEnter& request = Requests::EnterRandom({}, Requests::Lobby())) {
        ResponseListener<DivisionEvent> listener;
        listener.received = [this](const DivisionEvent& event) {
            std::lock_guard guard(lock);
            // Cuts off "ET_", so ET_RoomInfo is kept as "RoomInfo".
            heard.push_back(qwpb::EventType_Name(event.eventtype()).substr(3));
        };
        stream = ServiceClient(rpc.channel()).Open(QCommon::Enter, listener, Account::metadata());
        stream.Write(request);
    }
    bool Until(const std::function<bool()>& test) { return ::Until(frame, test); }
    template <typename Response>
    engine::Result<Response> Answer(const UnaryResult<Response>& result) {
        EXPECT_TRUE(Until([&] { return !result.Waiting(); }));
        return result.Take();
    }
    /// What was heard since the last time.
    std::vector<std::string> Heard(size_t count) {
        // Waits for at least this many but hands over all there are, so surplus events fail the
        // comparison as well as missing ones.
        Until([&] {
            std::lock_guard guard(lock);
            return heard.size() >= count;
        });
        std::lock_guard guard(lock);
        return std::exchange(heard, {});
    }
    using Lines = std::vector<std::string>;

    engine::TestWorld frame;
    LocalWorldServer server;
    RpcManager rpc;
    std::mutex lock;
    Lines heard;
    RequestStream<qwpb::ReqEnter> stream;
};

TEST_F(LocalWorldServerTest, ThePlayerHearsWhatTheyDo) {
    Enter();
    EXPECT_EQ(Heard(5), (Lines{"Entered", "RoomInfo", "Players", "Mine", "Enter"}));
    auto moves = rpc.Move();
    moves.Write(Requests::SwitchItem("torch", "", true));
    moves.Write(Requests::Teleport({}));
    moves.Write(Requests::Act("wave"));
    // Three moves were written but two are heard: switching an item isn't echoed.
    EXPECT_EQ(Heard(2), (Lines{"Teleport", "Action"}));
    EXPECT_EQ(Answer(rpc.CreateVehicle("bike"))->vehicleid(), "localVehicle");
    EXPECT_TRUE(Answer(rpc.GetOffVehicle()));
    EXPECT_EQ(Heard(3), (Lines{"CreateVehicle", "GetOffVehicle", "DestroyVehicle"}));
    // The room has no handler for this call.
    EXPECT_EQ(Answer(rpc.Honk()).Error().code, engine::RpcStatus::Unimplemented);
    EXPECT_TRUE(Answer(rpc.Exit()));
    EXPECT_EQ(Heard(1), Lines{"Self_Exit"});
}

TEST_F(LocalWorldServerTest, ASecondEntryHearsNothingOfTheFirst) {
    Enter();
    Heard(5);
    // Kept because Enter overwrites the member, and the first stream is still needed for
    // cancelling.
    auto old = stream;
    Enter();
    // Both listeners fill the same list, so an event sent to the first stream too would make it
    // more than five.
    EXPECT_EQ(Heard(5).size(), 5);
    old.Cancel();
    // Arrives only if cancelling the old stream has left the new one in place.
    rpc.ActionObject("chair");
    EXPECT_EQ(Heard(1), Lines{"SetActionObject"});
    EXPECT_EQ(Heard(1), Lines{"HeartBeat"});
}

TEST_F(LocalWorldServerTest, WhoHasLostTheLineComesBackToTheSameRoom) {
    Enter();
    Heard(5);
    // Enters by the room's id, the other branch of the server's Enter, while the first stream is
    // still open.
    Enter(Requests::Enter({}, "1", qwcommonpb::RoomPlayType_Enum_Player));
    EXPECT_EQ(Heard(5), (Lines{"Entered", "RoomInfo", "Players", "Mine", "Enter"}));
}

TEST_F(LocalWorldServerTest, OtherProgramsOfTheDeviceArentHeard) {
    Enter();
    Heard(5);
    ServiceClient stranger(rpc.channel());
    // Once without a token and once with a wrong one.
    for (const engine::RpcHeaders& headers : {engine::RpcHeaders(), {{"token", "Local"}}}) {
        auto answer = stranger.Call(QCommon::Exit, {}, headers);
        EXPECT_TRUE(Until([&] { return !answer.Waiting(); }));
        EXPECT_EQ(answer.Take().Error().code, engine::RpcStatus::Unauthenticated);
    }
    // Had a stranger's Exit got through, Self_Exit would stand before this event.
    rpc.ActionObject("chair");
    EXPECT_EQ(Heard(1), Lines{"SetActionObject"}) << "the user is still there";
}

TEST_F(LocalWorldServerTest, ThingsOfTheMapAreSwitchedAndTimedOnesGoBack) {
    Enter();
    Heard(5);
    EXPECT_TRUE(Answer(rpc.SetSharedObject("lamp:1", "on", "off", 0.3F)));
    // The first is the echo of the request, the second comes from the beating thread 0.3 seconds
    // later.
    EXPECT_EQ(Heard(2), (Lines{"SharedObject", "SharedObject"}));
    // Without a time there is just the echo.
    EXPECT_TRUE(Answer(rpc.SetSharedObject("lamp:1", "on", "", 0)));
    EXPECT_EQ(Heard(1), Lines{"SharedObject"});
}

TEST_F(LocalWorldServerTest, TheMapSaysWhereToBegin) {
    // No points are set yet, so the fallback of (0, 10, 0) is given.
    EXPECT_EQ(Answer(rpc.GetSpawnPoint())->spawnpos().y(), 10);
    // A single point makes the random choice certain.
    server.SetSpawnPoints({{1, 2, 3}});
    EXPECT_EQ(Answer(rpc.GetSpawnPoint())->spawnpos().z(), 3);
    LocalWorldServer other;
    // The port is held by the fixture's server.
    EXPECT_FALSE(other.StartServer(rpc.port));
}

}  // namespace
}  // namespace VezeZurozu::Net::World
