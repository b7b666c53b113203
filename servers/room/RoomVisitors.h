#pragma once

#include <gtest/gtest.h>

#include <thread>

#include "engine/testing/TestWorld.h"
#include "module/app/world-protocol/Requests.h"
#include "module/app/world-protocol/ServiceClient.h"
#include "module/app/world-protocol/qw.pb.h"
#include "servers/room/RoomServer.h"

// For tests with a real server.

/// Steps until it comes true; real time passes too.
inline bool Until(engine::TestWorld& world, const std::function<bool()>& test) {
    for (int i = 0; i < 20000 && !test(); ++i) {
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
        world.Step();
    }
    return test();
}

/// Somebody who goes into a room by hand and notes what is heard there, as "kind sender".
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
        // An event may still come while the visitor goes.
        listener.received = [notes = notes_](const qwpb::DivisionEvent& event) {
            std::lock_guard guard(notes->lock);
            notes->heard.push_back(qwpb::EventType_Name(event.eventtype()).substr(3) + " " +
                                   event.sender());
            notes->last = event;
            if (event.has_room()) notes->room = event.room();
            if (event.has_roomplayerlist()) notes->before = event.roomplayerlist();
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
            std::lock_guard guard(notes_->lock);
            return notes_->heard.size() >= count;
        });
        std::lock_guard guard(notes_->lock);
        return std::exchange(notes_->heard, {});
    }
    qwpb::DivisionEvent Last() {
        std::lock_guard guard(notes_->lock);
        return notes_->last;
    }

private:
    struct Notes {
        std::mutex lock;
        std::vector<std::string> heard;
        qwpb::DivisionEvent last;
        qwcommonpb::RoomInfo room;
        qwpb::RoomPlayers before;
    };
    const std::shared_ptr<Notes> notes_ = std::make_shared<Notes>();

public:
    engine::Channel channel;
    ServiceClient client{channel};
    engine::RpcHeaders headers;
    RequestStream<qwpb::ReqEnter> stream;
    bool left = false;
    /// The latest room, and who was there before. For reading after `Heard`.
    const qwcommonpb::RoomInfo& room = notes_->room;
    const qwpb::RoomPlayers& before = notes_->before;

private:
    engine::TestWorld& world_;
};
