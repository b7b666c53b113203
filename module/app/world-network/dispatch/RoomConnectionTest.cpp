/*
 * Runs the dispatcher against a room server within the test and compares what comes out as lines
 * of text. The fixture's handlers write events to one list and the entry's callback writes
 * statuses to another. Most checks take the list and leave it empty, so the next one sees only
 * what has come since.
 */
#include "module/app/world-network/testing/RoomTest.h"

#include "engine/base/Preferences.h"
#include "module/app/world-network/dispatch/PartyStreamDispatcher.h"
#include "module/app/world-network/events/GameStateEvents.h"
#include "module/app/world-network/testing/CuttingProxy.h"

namespace VezeZurozu::Net {
namespace {

using engine::RpcStatus;

class RoomConnectionTest : public RoomTest {
protected:
    // Four channels write into one list, so the tests also check the order between different kinds
    // of events.
    RoomConnectionTest() {
        using namespace World;
        Channel<RoomInfoEvent>().handler.Add(engine::Always(), [this](const auto* room) {
            heard.push_back("room " + (room ? room->id() : ""));
        });
        Channel<EnterEvent>().handler.Add(
            engine::Always(),
            [this](const RoomMember& member, double) { heard.push_back("enter " + member.id); });
        Channel<ChatEvent>().handler.Add(
            engine::Always(), [this](const std::string& sender, const std::string& text) {
                heard.push_back(sender + ": " + text);
            });
        Channel<ExitEvent>().handler.Add(
            engine::Always(), [this](const std::string& user, int reason) {
                heard.push_back("exit " + user + " " + std::to_string(reason));
            });
    }
    // Waits for at least that many lines but returns all that are there, so a surplus line makes
    // the comparison fail too.
    Lines Heard(size_t count) {
        Until([&] { return heard.size() >= count; });
        return std::exchange(heard, {});
    }
    void EnterFully() {
        Enter("beach");
        EXPECT_EQ(Heard(2), (Lines{"room beach", "enter me"}));
        // A status is written as its code followed by its detail, so a plain 0 is success without
        // detail. Exactly one is expected.
        EXPECT_EQ(std::exchange(statuses, {}), Lines{"0"});
    }

    Lines heard;
};

TEST_F(RoomConnectionTest, OthersComeSpeakAndLeave) {
    EnterFully();
    Visitor ann(world, *server, "ann");
    ann.Enter(Requests::Enter({}, "beach", qwcommonpb::RoomPlayType_Enum_Player));
    EXPECT_EQ(Heard(1), Lines{"enter ann"});
    EXPECT_TRUE(ann.Call(QCommon::Chat, *Requests::Chat("hi")));
    dispatcher->rpcManager().Chat("hello");
    // The user's own message comes back through the server like anyone else's.
    EXPECT_EQ(Heard(2), (Lines{"ann: hi", "me: hello"}));
    EXPECT_TRUE(ann.Call(QCommon::Exit, {}));
    EXPECT_EQ(Heard(1), Lines{"exit ann 0"});
    // Leaving by oneself gave the reason 0 above; a removal by the server with this reason arrives
    // as 40.
    server->Remove("me", qwcommonpb::BR_Kick);
    EXPECT_EQ(Heard(1), Lines{"exit me 40"});
}

TEST_F(RoomConnectionTest, AThousandEventsOfOneFrameComeOnceAndInOrder) {
    EnterFully();
    Lines all;
    for (int i = 0; i < 1000; ++i) {
        qwpb::DivisionEvent event;
        event.set_eventtype(qwpb::ET_Chat);
        event.set_sender("ann");
        event.set_chat(std::to_string(i));
        // The world is not stepped inside the loop, so the events pile up for one frame. Comparing
        // the whole list then shows a loss, a repetition or a wrong order alike.
        server->Push(event, "me");
        all.push_back("ann: " + event.chat());
    }
    EXPECT_EQ(Heard(1000), all);
}

TEST_F(RoomConnectionTest, ARefusedEntryHearsTheServersCode) {
    server->Refuse("10043");
    Enter("beach");
    // The code 2, unknown, followed by the server's detail 10043.
    EXPECT_TRUE(Until([&] { return !statuses.empty() && statuses.back() == "210043"; }));
    server->Refuse("");

    Visitor ann(world, *server, "ann");
    qwcommonpb::RoomOption small;
    // One visitor fills this room, so the entry below is refused with the detail 10109.
    small.set_maxusercount(1);
    ann.Enter(Requests::EnterRandom({}, small));
    ann.Heard(5);
    Enter(ann.room.id());
    EXPECT_TRUE(Until([&] { return statuses.back() == "210109"; }));
    EXPECT_EQ(heard, Lines{});
}

TEST_F(RoomConnectionTest, APartyIsFoundByItsAddressWhenTheServerOfLastTimeHasGone) {
    // Stored before the dispatcher is made. No server of the test is at that port, so the entry
    // can succeed only through the address it is given.
    engine::Preferences::SetText("VezeZurozu.Net.Party.RpcManager.settings", "kr,127.0.0.1,1");
    auto party = engine::Make<Party::StreamDispatcher>();
    party->serverSetting = dispatcher->serverSetting;
    party->EnterRoom(server->Address(), "party-3", {.avatar = "{}"},
                     [this](const RpcStatus& status) {
                         statuses.push_back(std::to_string(status.code) + status.detail);
                     });
    EXPECT_TRUE(Until([&] { return !statuses.empty(); }));
    EXPECT_EQ(statuses, Lines{"0"});
    party->Dispose();
}

TEST_F(RoomConnectionTest, AWrongTokenIsRenewedByAReset) {
    Account::CreateMetadata("world", "guessed", "kr");
    Enter("beach");
    // The code 16 is unauthenticated, followed by the detail.
    EXPECT_TRUE(Until([&] { return !statuses.empty() && statuses.back() == "16no token"; }));
    statuses.clear();
    Account::Reset();
    // The reset also forgets who the user is, so the id has to be set again before the entry.
    Account::SetId("me");
    EnterFully();
    EXPECT_EQ(server->TokensGiven(), 1);
}

TEST_F(RoomConnectionTest, AServerThatComesBackIsEnteredAgain) {
    EnterFully();
    // Read while the server still runs, because its successor must listen on the same port to be
    // found.
    int port = dispatcher->rpcManager().port;
    server.reset();
    EXPECT_TRUE(Until([&] { return !statuses.empty(); }));
    // Only the code 14, unavailable, is compared, since the detail depends on how the line broke.
    EXPECT_EQ(statuses.front().substr(0, 2), "14");
    bool back = false;
    dispatcher->rpcManager().Recover([&](bool stands) { back = stands; });
    server = std::make_unique<RoomServer>(std::function<void(ServiceServer&)>(), port);
    EXPECT_TRUE(Until([&] { return back; }));
    Account::RemoveMetadata("world");  // the new server knows nobody
    statuses.clear();
    EnterFully();
    // Gives late or repeated events time to show up; EnterFully has already taken the expected
    // ones.
    world.Run(1);
    EXPECT_EQ(heard, Lines{});
}

TEST_F(RoomConnectionTest, ALineCutInTheMiddleOfAMessageLosesOnlyThat) {
    CuttingProxy proxy(dispatcher->serverSetting->Port);
    // Changed before the entry, so that the connection goes through the proxy from the start.
    dispatcher->serverSetting->Port = proxy.port;
    EnterFully();
    // Each message has 2000 characters of text and a little more around it. The first fits into
    // 3000 bytes, while the second is cut about halfway and must not be heard.
    proxy.CutAfter(3000);
    for (const char* sender : {"ann", "bob"}) {
        qwpb::DivisionEvent event;
        event.set_eventtype(qwpb::ET_Chat);
        event.set_sender(sender);
        event.set_chat(std::string(2000, '.'));
        server->Push(event, "me");
    }
    EXPECT_TRUE(Until([&] { return !statuses.empty(); }));
    EXPECT_EQ(statuses.front().substr(0, 2), "14");
    // As long as somebody can write.
    EXPECT_EQ(heard, Lines{"ann: " + std::string(200, '.')});
    heard.clear();
    statuses.clear();
    // The same proxy lets a new connection through, so the cut leaves nothing behind that blocks
    // an entry.
    EnterFully();
}

}  // namespace
}  // namespace VezeZurozu::Net
