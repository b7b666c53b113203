/*
 * Runs calls between `engine::Channel` and `engine::RpcServer`, with handlers in this process and
 * with a Python peer in either role. One test builds handlers for the whole schema from its
 * descriptors; the others use the typed calls and streams of `ServiceClient`. Handlers are
 * registered before the server is made, because the server reads their table. Answers and stream
 * ends come in later, so the tests wait with `Until` before they look at them.
 */
#include <gtest/gtest.h>

#include "engine/testing/TestWorld.h"
#include "module/app/world-protocol/ServiceClient.h"
#include "module/app/world-protocol/ServiceServer.h"
#include "module/app/world-protocol/qw.pb.h"
#include "servers/room/RoomVisitors.h"

namespace {

class ServiceTest : public testing::Test {
protected:
    // Without the `::` the name would find this member, which takes no world.
    bool Until(const std::function<bool()>& test) { return ::Until(world, test); }
    template <typename Response>
    engine::Result<Response> Wait(const ServiceAnswer<Response>& answer) {
        // ASSERT_TRUE can't stand in a function that returns a value, so a failed wait is only
        // noted and `Get` is still called.
        EXPECT_TRUE(Until([&] { return answer.Ready(); }));
        return answer.Get();
    }
    void ServeRoom();

    engine::TestWorld world;
    ServiceServer handlers;
};

/// What the outside peer serves too.
void ServiceTest::ServeRoom() {
    handlers.On(QWorld::Invite, [](const qwpb::ReqInvite& request,
                                   const engine::RpcHeaders& headers) {
        // Name and value must both match, so a token other than "t1" is refused like a missing
        // one.
        bool known = std::ranges::count(headers, engine::RpcHeaders::value_type("token", "t1")) > 0;
        // No code is given, so `StatusOf` sends Unknown with this text as the detail.
        if (!known) return engine::Result<qwpb::ResInvite>(engine::Error{"10062"});
        qwpb::ResInvite response;
        // The length of the id, so the caller can tell that its request was read: "u2" gives 2.
        response.set_waittill(static_cast<double>(request.invited().size()));
        return engine::Result<qwpb::ResInvite>(response);
    });
    handlers.On(QCommon::Enter, [](const ResponseStream<qwpb::DivisionEvent>& stream) {
        // Captures the stream by value, because the listener is called after this function has
        // returned.
        auto received = [stream](const qwpb::ReqEnter& request) {
            qwpb::DivisionEvent event;
            // A ping gets a heartbeat and anything else gets room info. The room's id is set only
            // when the request has `enter`.
            event.set_eventtype(request.rt() == qwpb::RT_Ping ? qwpb::ET_HeartBeat
                                                              : qwpb::ET_RoomInfo);
            if (request.has_enter()) event.mutable_room()->set_id(request.enter().divisionid());
            stream.Send(event);
        };
        // The server ends the stream only when the client has closed its side. Nothing is to be
        // done at `ended`, so it stays empty.
        return RequestListener<qwpb::ReqEnter>{received, [stream] { stream.Finish(); }, {}};
    });
}

/// A message that only says whose it is, in a field that no schema has.
std::unique_ptr<Wire::Message> Marked(const google::protobuf::Descriptor* type) {
    // Finds the generated class by descriptor, so the schema's types needn't be named here.
    const auto* prototype =
        google::protobuf::MessageFactory::generated_factory()->GetPrototype(type);
    std::unique_ptr<Wire::Message> message(prototype->New());
    // Unknown fields survive parsing and serializing, so the mark reaches the other side even for
    // a message without fields of its own.
    message->GetReflection()
        ->MutableUnknownFields(message.get())
        ->AddLengthDelimited(9999, type->name());
    return message;
}

}  // namespace

TEST_F(ServiceTest, EveryCallIsMadeAndServed) {
    std::vector<const google::protobuf::MethodDescriptor*> calls;
    const auto& schema = *qwpb::DivisionEvent::descriptor()->file();
    for (int i = 0; i < schema.service_count(); ++i) {
        for (int j = 0; j < schema.service(i)->method_count(); ++j) {
            calls.push_back(schema.service(i)->method(j));
        }
    }
    // The same form as `DECLARE` gives, such as "/qwpb.QWorld/Invite"; the full name brings the
    // package with it.
    auto path = [](const auto* call) {
        return "/" + call->service()->full_name() + "/" + call->name();
    };
    // Call i has its request at 2 * i and its response at 2 * i + 1. The handlers refer to these
    // messages, so the vector is declared before the server and outlives it.
    std::vector<std::unique_ptr<Wire::Message>> messages;
    for (const auto* call : calls) {
        // These refer to the messages, not to the vector's slots. When the vector grows the
        // pointers move but the messages stay, so the handler below may keep the references.
        const auto& request = *messages.emplace_back(Marked(call->input_type()));
        const auto& response = *messages.emplace_back(Marked(call->output_type()));
        handlers.On(
            path(call), request, response,
            [&](const Wire::Message& asked, Wire::Message& answer, const engine::RpcHeaders&) {
                // Filled in even for a wrong request; the error then keeps it from being sent.
                answer.CopyFrom(response);
                return Wire::Equal(asked, request) ? engine::Error()
                                                   : engine::Error{"other request"};
            });
    }
    engine::RpcServer server(handlers.Begin());
    engine::Channel channel(server.Address());
    for (size_t i = 0; i < calls.size(); ++i) {
        auto answer = channel.Call(path(calls[i]), Wire::Encode(*messages[2 * i]));
        ASSERT_TRUE(Until([&] { return answer.Ready(); }));
        std::unique_ptr<Wire::Message> response(messages[2 * i + 1]->New());
        EXPECT_EQ(ReadReply(answer.Get(), *response).text, "") << path(calls[i]);
        // The marks are in unknown fields, which `Equal` compares too.
        EXPECT_TRUE(Wire::Equal(*response, *messages[2 * i + 1])) << path(calls[i]);
    }
}

TEST_F(ServiceTest, WhatNobodyServesIsUnimplemented) {
    engine::RpcServer server(handlers.Begin());
    engine::Channel channel(server.Address());
    ServiceClient client(channel);
    // This test registers no handler, so `Begin` finds no entry for the path.
    auto answer = Wait(client.Call(QWorld::Honk, {}));
    EXPECT_EQ(answer.Error().code, engine::RpcStatus::Unimplemented);
    EXPECT_EQ(answer.Error().text, "");

    // A default status counts as success, so the wait below ends only once the callback has stored
    // a failure.
    engine::RpcStatus end;
    auto stream = client.Open(QCommon::Voice,
                              {{}, {}, [&](const engine::RpcStatus& status) { end = status; }});
    EXPECT_TRUE(Until([&] { return !end.Success(); }));
    EXPECT_EQ(end.code, engine::RpcStatus::Unimplemented);
}

TEST_F(ServiceTest, ForeignClientsAreServed) {
    ServeRoom();
    engine::RpcServer server(handlers.Begin());
    std::string command = "/usr/bin/python3 module/app/world-protocol/Peer.py client ";
    // Zero comes back only when the script ran and exited with 0, so the peer's exit code is the
    // whole verdict. Its path is relative, so the test must be started from the root of the tree.
    EXPECT_EQ(std::system((command + std::to_string(server.Port())).c_str()), 0);
}

TEST_F(ServiceTest, ForeignServersAreCalled) {
    // Declared before the channel and so destroyed after it: `pclose` waits for the peer to exit,
    // and by then the channel is gone.
    std::unique_ptr<FILE, int (*)(FILE*)> peer(
        popen("/usr/bin/python3 module/app/world-protocol/Peer.py server", "r"), pclose);
    int port = 0;
    // Blocks until the peer has printed its port, so no call is made before that.
    ASSERT_EQ(fscanf(peer.get(), "%d", &port), 1);
    engine::Channel channel("127.0.0.1:" + std::to_string(port));
    ServiceClient client(channel);

    qwpb::ReqInvite invite;
    invite.set_invited("u2");
    EXPECT_EQ(Wait(client.Call(QWorld::Invite, invite, {{"token", "t1"}}))->waittill(), 2);
    // The same request without the header, so the refusal can only come from the missing token.
    auto refused = Wait(client.Call(QWorld::Invite, invite));
    EXPECT_EQ(refused.Error().text, "10062");
    EXPECT_EQ(refused.Error().code, engine::RpcStatus::Unknown);

    std::mutex lock;
    std::vector<qwpb::DivisionEvent> events;
    bool left = false;
    ResponseListener<qwpb::DivisionEvent> listener{
        [&](qwpb::DivisionEvent event) {
            std::lock_guard guard(lock);
            events.push_back(std::move(event));
        },
        {},
        [&](const engine::RpcStatus& end) { left = end.Success(); }};
    auto room = client.Open(QCommon::Enter, listener);
    qwpb::ReqEnter request;
    request.mutable_enter()->set_divisionid("r1");
    room.Write(request);
    // Without this the ping would still carry `enter` from the first request.
    request.Clear();
    request.set_rt(qwpb::RT_Ping);
    room.Write(request);
    // Ends only the client's side; events still come in until the peer ends the stream.
    room.CloseWrites();
    EXPECT_TRUE(Until([&] { return left; }));
    // One event for each request, in the order they were written: first the room, then the answer
    // to the ping.
    ASSERT_EQ(events.size(), 2u);
    EXPECT_EQ(events[0].room().id(), "r1");
    EXPECT_EQ(events[0].room().tags_size(), 2);
    EXPECT_EQ(events[1].ts(), 1.5);

    bool moved = false;
    auto moves =
        client.Open(QCommon::Move,
                    {{}, {}, [&](const engine::RpcStatus& status) { moved = status.Success(); }});
    // No response is looked at here; the successful end after three requests is the check.
    for (float speed : {1.0F, 2.0F, 3.0F}) {
        qwpb::ReqMove move;
        move.mutable_movedata()->mutable_velocity()->set_x(speed);
        moves.Write(move);
    }
    moves.CloseWrites();
    EXPECT_TRUE(Until([&] { return moved; }));
    EXPECT_TRUE(Wait(client.Call(QCommon::Exit, {})));
}
