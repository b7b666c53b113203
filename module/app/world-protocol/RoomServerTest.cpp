#include "module/app/world-protocol/RoomServer.h"

#include <gtest/gtest.h>

#include <thread>

#include "engine/testing/TestWorld.h"
#include "module/app/world-protocol/Requests.h"
#include "module/app/world-protocol/ServiceClient.h"
#include "module/app/world-protocol/qw.pb.h"

namespace {

bool Until(engine::TestWorld& world, const std::function<bool()>& test) {
    for (int i = 0; i < 10000 && !test(); ++i) {
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
        world.Step();
    }
    return test();
}

/// Somebody who goes into a room and notes what is heard there, as "kind sender".
class Visitor {
public:
    Visitor(engine::TestWorld& world, const RoomServer& server, const std::string& account)
        : channel(server.Address()), world_(world) {
        qwpb::ReqServerToken login;
        login.set_accountid(account);
        headers = {{"token", Call(QCommon::ServerToken, login)->servertoken()}};
    }
    void Enter(const qwpb::ReqEnter& request) {
        ResponseListener<qwpb::DivisionEvent> listener;
        listener.received = [this](const qwpb::DivisionEvent& event) {
            std::lock_guard guard(lock_);
            heard_.push_back(qwpb::EventType_Name(event.eventtype()).substr(3) + " " +
                             event.sender());
            last_ = event;
        };
        listener.ended = [this](const engine::RpcStatus&) { left = true; };
        stream = client.Open(QCommon::Enter, listener, headers);
        stream.Write(request);
    }
    template <typename Request, typename Response>
    engine::Result<Response> Call(const ServiceCall<Request, Response>& call,
                                  const std::type_identity_t<Request>& request) {
        auto answer = client.Call(call, request, headers);
        EXPECT_TRUE(Until(world_, [&] { return answer.Ready(); }));
        return answer.Get();
    }
    /// What was heard since the last time, once so many events have come.
    std::vector<std::string> Heard(size_t count) {
        Until(world_, [&] {
            std::lock_guard guard(lock_);
            return heard_.size() >= count;
        });
        std::lock_guard guard(lock_);
        return std::exchange(heard_, {});
    }
    qwpb::DivisionEvent Last() {
        std::lock_guard guard(lock_);
        return last_;
    }

    engine::Channel channel;
    ServiceClient client{channel};
    engine::RpcHeaders headers;
    RequestStream<qwpb::ReqEnter> stream;
    bool left = false;

private:
    engine::TestWorld& world_;
    std::mutex lock_;
    std::vector<std::string> heard_;
    qwpb::DivisionEvent last_;
};

using Events = std::vector<std::string>;

}  // namespace

TEST(RoomServer, MembersHearEachOther) {
    engine::TestWorld world;
    RoomServer server;
    Visitor ann(world, server, "ann");
    Visitor bob(world, server, "bob");
    qwcommonpb::RoomOption option;
    option.set_maxusercount(2);
    ann.Enter(Requests::EnterRandom({.avatar = "A"}, option));
    EXPECT_EQ(ann.Heard(5), (Events{"Entered ann", "RoomInfo ", "Players ", "Mine ", "Enter ann"}));
    bob.Enter(Requests::EnterRandom({}, option));
    EXPECT_EQ(bob.Heard(5).size(), 5u);
    EXPECT_EQ(ann.Heard(1), Events{"Enter bob"});

    EXPECT_TRUE(ann.Call(QCommon::Chat, *Requests::Chat("hi")));
    EXPECT_EQ(ann.Heard(1), Events{"Chat ann"});
    EXPECT_EQ(bob.Heard(1), Events{"Chat ann"});
    EXPECT_EQ(bob.Last().chat(), "hi");

    auto moves = bob.client.Open(QCommon::Move, {}, bob.headers);
    moves.Write(Requests::Move({.angle = 90}));
    moves.Write(Requests::Act("IDLE"));
    EXPECT_EQ(ann.Heard(2), (Events{"Move bob", "Action bob"}));
    ann.stream.Write(Requests::Ping());
    EXPECT_EQ(ann.Heard(1), Events{"HeartBeat "});

    EXPECT_TRUE(bob.Call(QCommon::Exit, {}));
    EXPECT_EQ(bob.Heard(1), Events{"Self_Exit bob"});
    EXPECT_EQ(ann.Heard(1), Events{"Exit bob"});
    EXPECT_TRUE(Until(world, [&] { return bob.left; }));
    server.Remove("ann", qwcommonpb::BR_Kick);
    EXPECT_EQ(ann.Heard(1), Events{"Self_Exit ann"});
    EXPECT_EQ(ann.Last().banishreason(), qwcommonpb::BR_Kick);
}

TEST(RoomServer, TurnsStrangersAway) {
    engine::TestWorld world;
    RoomServer server;
    Visitor eve(world, server, "eve");
    eve.headers = {{"token", "guessed"}};
    EXPECT_EQ(eve.Call(QCommon::Chat, {}).Error().code, engine::RpcStatus::Unauthenticated);
    eve.Enter(Requests::Ping());
    EXPECT_TRUE(Until(world, [&] { return eve.left; }));
}
