#pragma once

#include <algorithm>

#include "engine/testing/TestWorld.h"
#include "module/app/application/SceneChange.h"
#include "module/app/world-network/testing/FakeGameServer.h"
#include "module/app/world/screen/WorldSystemPopup.h"

// Whoever wants into a room, of a world or a party, ends in it or in one question, whatever goes wrong.

namespace QuveloWorld {

using VezeZurozu::Net::FakeGameServer;
using VezeZurozu::Net::FakeStream;

struct EntryFailure {
    const char* name;
    void (*happen)(FakeStream& stream);
    /// Seconds until the user is asked.
    double limit;
};
inline const EntryFailure entryFailures[] = {
    {"Refused", [](FakeStream& stream) { stream.End({engine::RpcStatus::Unavailable, "", {}}); },
     1},
    {"UnknownCode",
     [](FakeStream& stream) { stream.End({engine::RpcStatus::Unknown, "10999", {}}); }, 1},
    {"Silent", [](FakeStream&) {}, 61},
    {"LetInAndToldNothing", [](FakeStream& stream) { stream.Open(); }, 32},
    {"LetInAndClosed",
     [](FakeStream& stream) {
         stream.Open();
         stream.End({engine::RpcStatus::Unavailable, "", {}});
     },
     1},
};

/// Somebody on the way in, whose server fails them.
class WayIn {
public:
    WayIn(engine::TestWorld& world, FakeGameServer& server) : world_(world), server_(server) {}

    static WorldSystemPopup* Question() { return WorldBasePopup::FindActive<WorldSystemPopup>(); }
    /// Null unless the user is asked in time.
    WorldSystemPopup* Fail(const EntryFailure& failure) {
        if (!world_.RunUntil([this] { return !server_.streams.empty(); }, 2)) return nullptr;
        failure.happen(server_.Stream(QCommon::Enter));
        return AskedWithin(failure.limit);
    }
    WorldSystemPopup* AskedWithin(double seconds) {
        world_.RunUntil([] { return Question(); }, seconds);
        return Question();
    }
    /// They read slowly, and want to try it again. Then the server lets them in: what it was asked for.
    qwpb::ReqEnter TryAgain() {
        constexpr double reading = 5;
        world_.Run(reading);
        EXPECT_EQ(SceneChange::Next(), "");
        if (!Question()) return {};
        size_t before = server_.streams.size();
        Question()->OnConfirm();
        EXPECT_TRUE(world_.RunUntil([&] { return server_.streams.size() > before; }, 2));
        server_.Stream(QCommon::Enter).Open();
        world_.Step();
        auto asked = server_.Stream(QCommon::Enter).Written<qwpb::ReqEnter>();
        // Besides its pings.
        auto entry = std::ranges::find_if(
            asked, [](const qwpb::ReqEnter& request) { return request.rt() != qwpb::RT_Ping; });
        return entry == asked.end() ? qwpb::ReqEnter() : *entry;
    }
    /// And nothing else happens.
    void ExpectToStay() {
        qwpb::DivisionEvent alive;
        alive.set_eventtype(qwpb::ET_HeartBeat);
        for (int second = 0; second < 10; ++second) {
            server_.Stream(QCommon::Enter).Push(alive);
            world_.Run(1);
        }
        EXPECT_FALSE(Question());
        EXPECT_EQ(SceneChange::Next(), "");
    }
    void ExpectToGoHomeBy(const char* scene) {
        Question()->OnCancel();
        EXPECT_TRUE(world_.RunUntil([scene] { return SceneChange::Next() == scene; }, 3));
    }

private:
    engine::TestWorld& world_;
    FakeGameServer& server_;
};

}  // namespace QuveloWorld
