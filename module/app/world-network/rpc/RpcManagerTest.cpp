/*
 * Tests the calls of the world and party managers against a fake server, with time that passes
 * only through frame.Run. They cover what a call carries, who hears its answer and which calls are
 * timed, how tokens are fetched, shared and dropped, and how a change of address affects the
 * running and the next connection. Account, LocalRoom and KnownServers are reached through static
 * functions, so they are shared by both managers of a test.
 */
#include <gtest/gtest.h>

#include "engine/base/Log.h"
#include "engine/testing/TestWorld.h"
#include "module/QUVELO.API/QuveloService.h"
#include "module/QUVELO.Common/base/Environment.h"
#include "module/QUVELO.Common/settings/NativePreference.h"
#include "module/app/world-network/connection/Account.h"
#include "module/app/world-network/connection/KnownServers.h"
#include "module/app/world-network/connection/LocalRoom.h"
#include "module/app/world-network/connection/ServerSetting.h"
#include "module/app/world-network/rpc/PartyRpcManager.h"
#include "module/app/world-network/rpc/WorldRpcManager.h"
#include "module/app/world-network/testing/FakeGameServer.h"

namespace VezeZurozu::Net {
namespace {

using engine::RpcStatus;

class RpcManagerTest : public testing::Test {
protected:
    // The setting gives the address game.example:20000 and the region kr, which later expectations
    // rely on. Only the world is initialized; the party is used as constructed.
    RpcManagerTest() {
        setting->Parse("game.example:20000,kr");
        world.Initialize(*setting);
    }
    /// The code and detail of its end.
    std::string Token(RpcManagerBase& manager) {
        // The answer is ready only after frames have run. A success reads "0", the code 0 followed
        // by an empty text.
        auto answer = manager.UpdateServerToken();
        frame.Run(0.1);
        EXPECT_TRUE(answer.Ready());
        return std::to_string(answer.Get().Error().code) + answer.Get().Error().text;
    }

    // The order matters: the server installs its channel factory before a manager can connect, and
    // it is destroyed after both managers, whose channels keep a reference to it.
    engine::TestWorld frame;
    FakeGameServer server;
    engine::Shared<ServerSetting> setting = engine::Make<ServerSetting>();
    World::RpcManager world;
    Party::RpcManager party;
};

TEST_F(RpcManagerTest, CallsCarryTheirArgumentsHeadersAndDeadline) {
    Account::CreateMetadata("world", "secret", "kr");
    QuveloService::SetDUID("device");
    // The region isn't an argument: it comes from the setting that the fixture parsed.
    world.GetRoomList("fun", "map/Beach");
    EXPECT_EQ(Wire::LogText(server.Last(QWorld::SearchRoom)),
              R"({"MapCodes":["map/Beach"],"Title":"fun","Region":"kr"})");
    EXPECT_EQ(server.calls.back().headers, Account::metadata());
    EXPECT_EQ(server.calls.back().deadline, 20);
    world.Invite("bob");
    EXPECT_EQ(server.Last(QWorld::Invite).playtype(), qwcommonpb::RoomPlayType_Enum_Player);
    world.SharePicture("png");
    // Pictures have 60 as their deadline, where the room list above had 20.
    EXPECT_EQ(server.calls.back().deadline, 60);
    EXPECT_TRUE(server.Last(QWorld::SharePicture).share());
    world.StopSharePicture();
    EXPECT_FALSE(server.Last(QWorld::SharePicture).share());
    // The comparison yields a bool, so Asset is expected to be 1 and Daily 0. Case doesn't matter,
    // and an empty type counts as daily because its first character is the terminator.
    for (const char* type : {"asset", "ASSET", "", "daily"}) {
        world.GetEventQuestReward(type, "event", 1);
        EXPECT_EQ(server.Last(QWorld::GetEventReward).type(), tolower(type[0]) == 'a') << type;
    }
    // An empty next state is expected to give type 1, an object that stays as it is; "closed"
    // gives 0, one that returns to that state.
    for (const char* next : {"", "closed"}) {
        world.SetSharedObject("door", "open", next, 1.5F);
        EXPECT_EQ(server.Last(QWorld::SetSharedObject).type(), *next == 0) << next;
    }
    world.DigTreasure(3);
    EXPECT_EQ(server.Last(QWorld::DigTreasure).duid(), "device");
}

// The calls are numbered as made: 0 Honk, 1 Chat, 2 GetRetryShooting, 3 Exit. The fake has no
// answer for them, so each waits until the test gives one.
TEST_F(RpcManagerTest, AnswersGoToTheirUserAndOnlyLabelledOnesAreTimed) {
    std::vector<std::string> told;
    auto onError = [&](const RpcStatus& status, const std::string& label) {
        told.push_back(label + " " + status.detail);
    };
    // Lasts through the whole test, unlike user below, which ends before any answer comes.
    engine::Scope gone;
    {
        engine::Scope user;
        // Its handler must stay silent since its scope has ended, yet the reply is still timed:
        // Honk is the label expected below.
        world.Honk().Then(user, [&](const auto&) { told.emplace_back("too late"); }, onError);
    }
    world.Chat("hi").Then(gone, [&](const auto&) { told.emplace_back("said"); }, onError);
    // Without a handler for success, an error still reaches onError.
    world.GetRetryShooting({}).Then(gone, {}, onError);
    world.Exit().Then(gone, [&](const auto&) { told.emplace_back("left"); });
    frame.Run(0.5);
    auto answer = [&](size_t call, const RpcStatus& status) {
        server.calls[call].promise.Give(engine::RpcReply{status, ""});
    };
    // Honk and Chat both took half a second. Only a longer time replaces the label, so Honk,
    // answered first, keeps it.
    answer(0, {});
    answer(1, {});
    answer(2, {RpcStatus::Unknown, "10001", {}});
    frame.Run(0.5);
    EXPECT_NEAR(world.maxResponseTime, 0.5, 0.1);
    EXPECT_NEAR(world.avgResponseTime(), 0.5, 0.1);
    EXPECT_EQ(world.maxResponseTimeRpc, "Honk");
    // Exit has waited a whole second by now. It has no label, so the maximum stays near 0.5.
    answer(3, {});
    frame.Run(0.5);
    EXPECT_LT(world.maxResponseTime, 0.7);
    EXPECT_EQ(told, (std::vector<std::string>{"said", "RetryShooting 10001", "left"}));
}

// World and party each ask once. The third request finds the world's token already there and makes
// no call, hence two names and not three.
TEST_F(RpcManagerTest, ATokenIsAskedForOnceForEachKindOfServer) {
    Account::SetId("ann");
    QuveloService::SetVersion("3.2");
    EXPECT_EQ(Token(world), "0");
    EXPECT_EQ(Token(party), "0");
    EXPECT_EQ(Token(world), "0");
    EXPECT_EQ(server.Names(), (std::vector<std::string>{"ServerToken", "ServerToken"}));
    EXPECT_EQ(Account::metadata()[0].second, "token of ann");
    EXPECT_EQ(Account::metadata()[1].second, "kr");
    // The first request goes out before there is any metadata, so it carries no headers.
    EXPECT_TRUE(server.calls[0].headers.empty());
    EXPECT_EQ(server.Last(QCommon::ServerToken).version(), "3.2");
}

TEST_F(RpcManagerTest, AnEmptyTokenIsUsedWithAWarning) {
    Environment::Now().debugMode = [] { return true; };
    std::string warnings;
    engine::Log::Listen(engine::Always(), [&warnings](const engine::LogLine& line) {
        if (line.level == engine::LogLevel::Warning) warnings += line.text;
    });
    // Replaces the fake's usual answer by one that succeeds with an empty token. It must still
    // count as metadata, or calls would have none.
    server.Answer(QCommon::ServerToken, [](const auto&) { return qwpb::ResServerToken(); });
    EXPECT_EQ(Token(world), "0");
    EXPECT_TRUE(Account::HasMetadata("world"));
    EXPECT_EQ(warnings, "The server gave an empty token");
}

TEST_F(RpcManagerTest, ALateTokenOfAFormerUserIsDropped) {
    auto answer = world.UpdateServerToken();
    // The user is gone before a frame has run, while the token is still on its way. It must end as
    // cancelled and leave no metadata for whoever comes next.
    Account::Reset();
    frame.Run(0.1);
    EXPECT_EQ(answer.Get().Error().code, RpcStatus::Cancelled);
    EXPECT_FALSE(Account::HasMetadata("world"));
}

// Each step of the loop goes from the game server to this machine or back, and each must drop the
// token. Token is called again after every step so that the next one has something to drop.
TEST_F(RpcManagerTest, TheTokenOfASinglePlayerMapIsUsedNowhereElse) {
    EXPECT_EQ(Token(world), "0");
    LocalRoom::Now() = {"127.0.0.1:50123", "word"};
    for (const char* address :
         {"127.0.0.1:50001", "game.example:20000", "127.0.0.1:50123", "game.example:20000"}) {
        EXPECT_TRUE(*world.ChangeAddress(address));
        EXPECT_FALSE(Account::HasMetadata("world")) << address;
        Token(world);
    }
    // From one game server to another the token stays.
    EXPECT_TRUE(*world.ChangeAddress("game2.example:20000"));
    EXPECT_TRUE(Account::HasMetadata("world"));

    // The next connection is a new one.
    world.Dispose();
    // Ending a connection to a game server keeps the token, while ending one to this machine, as
    // below, drops it.
    EXPECT_TRUE(Account::HasMetadata("world"));
    World::RpcManager local;
    setting->Parse("127.0.0.1:50001,local");
    // Without this, the next manager would follow the last ChangeAddress to game2.example:20000
    // and not the local setting.
    world.DeleteSettings();
    local.Initialize(*setting);
    Token(local);
    local.Dispose();
    EXPECT_FALSE(Account::HasMetadata("world"));
}

TEST_F(RpcManagerTest, AnInvitationDoesNotLeadToWhereASinglePlayerMapWas) {
    LocalRoom::Now() = {"127.0.0.1:50123", "word"};
    EXPECT_TRUE(*world.ChangeAddress("127.0.0.1:50123"));
    // The single-player map is over, but its address was kept for the next connection.
    LocalRoom::Now() = {};
    World::RpcManager next;
    next.Initialize(*setting);
    EXPECT_EQ(next.address(), "127.0.0.1:50123");
    // Being connected to one port of this machine must not make its other ports known; nothing
    // here ever led to 4000.
    EXPECT_FALSE(KnownServers::Knows("127.0.0.1:4000"));
}

TEST_F(RpcManagerTest, AnAddressChangesOnlyWhenItIsAnotherOne) {
    struct Case {
        const char* address;
        bool changed;
        const char* now;
    };
    // Host names are compared without regard to case. An empty address or one with two colons
    // changes nothing, and ":20001" keeps the host and replaces just the port.
    for (const Case& each :
         {Case{"GAME.example:20000", false, "game.example:20000"},
          Case{"", false, "game.example:20000"}, Case{"a:b:1", false, "game.example:20000"},
          Case{":20001", true, "game.example:20001"},
          Case{"b.example:20001", true, "b.example:20001"}}) {
        EXPECT_EQ(*world.ChangeAddress(each.address), each.changed) << each.address;
        EXPECT_EQ(world.address(), each.now);
    }
    // A port that is no number gives a result without a value, which differs from the false inside
    // a result that the cases above get.
    EXPECT_FALSE(world.ChangeAddress("b.example:port"));
    EXPECT_EQ(world.address(), "b.example:20001");

    // The next connection stays there, the one after it doesn't.
    World::RpcManager next;
    next.Initialize(*setting);
    EXPECT_EQ(next.address(), "b.example:20001");
    // The kept address was used up by the first Initialize, so the second follows the setting
    // again.
    next.Initialize(*setting);
    EXPECT_EQ(next.address(), "game.example:20000");
    EXPECT_EQ(NativePreference::GetString("WORLD_REGION"), "kr");
}

// ChangeAddress alone leaves the open channel in use: the second Honk still reaches the old
// server. Only ShutdownOutdated closes it, and the next call then opens one to the new address.
TEST_F(RpcManagerTest, AConnectionToAnotherServerIsEnded) {
    world.Honk();
    EXPECT_TRUE(*world.ChangeAddress("b.example:1"));
    world.Honk();
    EXPECT_EQ(server.calls.back().address, "game.example:20000");
    world.ShutdownOutdated();
    EXPECT_EQ(world.channelState(), "n/a");
    world.Honk();
    EXPECT_EQ(server.calls.back().address, "b.example:1");
}

}  // namespace
}  // namespace VezeZurozu::Net
