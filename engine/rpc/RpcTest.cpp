/*
 * Runs real channels against real servers on this machine, mostly with an echoing server whose
 * method names choose how it behaves. Replies and ends of streams arrive only while the world is
 * stepped, so the fixture's tests wait in a loop that steps it. The tests at the end build their
 * own servers, to hold up one side or to stop in the middle of traffic, and watch atomics that the
 * library's threads set.
 */
#include "engine/rpc/Rpc.h"

#include <gtest/gtest.h>

#include "engine/rpc/Channel.h"
#include "engine/rpc/Server.h"
#include "engine/testing/TestWorld.h"

namespace engine {
namespace {

/// Echoes messages; "/bad" fails with a detail, "/slow" never answers, "/stop" ends after the first message.
void Echo(const std::shared_ptr<ServerCall>& call) {
    // The call owns these functions, so a shared pointer in them would make it own itself.
    std::weak_ptr<ServerCall> weak = call;
    call->received = [weak](const std::string& message) {
        auto served = weak.lock();
        if (served->Method() == "/slow") return;
        if (served->Method() == "/bad") return served->Finish({RpcStatus::Unknown, "10001", {}});
        std::string name = served->Method() == "/who" ? std::string() : message;
        for (const auto& [key, value] : served->Headers()) {
            // "/who" answers with the value of the "token" header, or with nothing if there is
            // none.
            if (served->Method() == "/who" && key == "token") name = value;
        }
        served->Send(name);
        if (served->Method() == "/stop")
            served->Finish({RpcStatus::PermissionDenied, "kicked", {}});
    };
    call->closed = [weak] {
        // After "/bad" or "/stop" the status is already decided, and this second finish changes
        // nothing. "/slow" stays open until the client's deadline or cancel.
        if (weak.lock()->Method() != "/slow") weak.lock()->Finish();
    };
}

class RpcTest : public testing::Test {
protected:
    bool Until(const std::function<bool()>& test) {
        // At least a millisecond for each of up to 5000 rounds, so it gives up after five seconds
        // or a little more. The test is asked again at the end and must bear being called often.
        for (int i = 0; i < 5000 && !test(); ++i) {
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
            world.Step();
        }
        return test();
    }
    RpcReply Call(const std::string& method, const std::string& request,
                  const RpcHeaders& headers = {}, double deadline = 5) {
        Answer<RpcReply> answer = channel.Call(method, request, headers, deadline);
        EXPECT_TRUE(Until([&] { return answer.Ready(); }));
        return *answer.Get();
    }

    TestWorld world;
    RpcServer server{Echo};
    // Declared last: it needs the server's port, and it is destroyed first, while server and world
    // still stand.
    Channel channel{server.Address()};
};

TEST_F(RpcTest, CallsAnswerWithBytesOrAStatus) {
    // The length is given because a plain literal would end at its zero byte.
    EXPECT_EQ(Call("/echo", std::string("a\0b", 3)).message, std::string("a\0b", 3));
    EXPECT_EQ(Call("/who", "", {{"token", "t1"}}).message, "t1");
    EXPECT_EQ(Call("/bad", "").status.detail, "10001");
    EXPECT_EQ(Call("/slow", "", {}, 0.1).status.code, RpcStatus::DeadlineExceeded);
    // The line break is found before anything is sent, so the code comes from the channel and not
    // from the server.
    EXPECT_EQ(Call("/who", "", {{"token", "a\nb"}}).status.code, RpcStatus::InvalidArgument);
    EXPECT_EQ(Call("/echo", "no deadline", {}, INFINITY).message, "no deadline");
    // The fixture's server holds this port, and port sharing is turned off.
    EXPECT_THROW(RpcServer(Echo, server.Port()), std::runtime_error);
}

TEST_F(RpcTest, AStreamKeepsItsOrderAndTellsItsEndOnce) {
    // `received` may run on the reading thread; `told` is touched on the main thread only and
    // needs no lock.
    std::mutex lock;
    std::vector<std::string> received;
    std::vector<std::string> told;
    RpcStream::Listener listener{
        [&](std::string message) {
            std::lock_guard guard(lock);
            received.push_back(std::move(message));
        },
        [&] { told.push_back("opened"); },
        [&](const RpcStatus& status) { told.push_back("ended " + std::to_string(status.code)); }};
    auto stream = channel.Open("/echo", listener);
    std::vector<std::string> sent;
    for (int i = 0; i < 200; ++i) {
        sent.push_back(std::to_string(i));
        EXPECT_TRUE(stream->Write(sent.back()));
    }
    stream->CloseWrites();
    // Two entries are "opened" and "ended 0". The end is brought after the messages, so by then
    // all 200 are in.
    EXPECT_TRUE(Until([&] { return told.size() == 2; }));
    EXPECT_EQ(received, sent);
    EXPECT_EQ(told, (std::vector<std::string>{"opened", "ended 0"}));
    EXPECT_FALSE(stream->Write("late"));
}

TEST_F(RpcTest, WhatTheServerEndsIsToldAndWhatWeCancelIsNot) {
    std::vector<std::string> told;
    auto tell = [&](const RpcStatus& status) { told.push_back(status.detail); };
    auto stopped = channel.Open("/stop", {{}, {}, tell});
    auto cancelled = channel.Open("/echo", {{}, {}, tell});
    auto closed = channel.Open("/echo", {{}, {}, tell});
    stopped->Write("x");
    // Waits for the server's end first; otherwise closing the channel would cancel this stream too
    // and silence it.
    EXPECT_TRUE(Until([&] { return !told.empty(); }));
    cancelled->Cancel();
    channel.Close();
    // Gives ends that should stay silent the time to turn up, and the step would deliver them.
    std::this_thread::sleep_for(std::chrono::milliseconds(50));
    world.Step();
    EXPECT_EQ(told, std::vector<std::string>{"kicked"});
}

TEST_F(RpcTest, AfterItsEndAChannelReachesNobody) {
    channel.Close();
    EXPECT_EQ(Call("/echo", "late").status.code, RpcStatus::Cancelled);
    int code = -1;
    auto stream =
        channel.Open("/echo", {{}, {}, [&](const RpcStatus& status) { code = status.code; }});
    EXPECT_FALSE(stream->Write("late"));
    // The end is posted, not told within `Open`, so the world has to step before the code changes.
    EXPECT_TRUE(Until([&] { return code == RpcStatus::Cancelled; }));
}

TEST_F(RpcTest, ConnectsOnlyWhereSomebodyListens) {
    Answer<bool> here = channel.Connect(5);
    // The test counts on nobody listening on port 1, so this wait runs out after a tenth of a
    // second.
    Channel nowhere("127.0.0.1:1");
    Answer<bool> there = nowhere.Connect(0.1);
    EXPECT_TRUE(Until([&] { return here.Ready() && there.Ready(); }));
    EXPECT_TRUE(*here.Get());
    EXPECT_FALSE(*there.Get());
}

TEST_F(RpcTest, WhoAsksForEncryptionSendsNothingInPlainText) {
    // The server speaks plain text only, so the TLS handshake can't succeed and the call must
    // fail, by its deadline of two seconds at the latest.
    Channel careful(server.Address(), {}, Channel::Safety::Encrypted);
    Answer<RpcReply> answer = careful.Call("/echo", "secret", {}, 2);
    ASSERT_TRUE(Until([&] { return answer.Ready(); }));
    EXPECT_FALSE(answer.Get()->status.Success());
}

TEST(Rpc, ASlowServerCostsOldFleetingMessagesOnly) {
    TestWorld world;
    std::atomic<int> fleeting = 0;
    std::atomic<int> lasting = 0;
    std::atomic<bool> closed = false;
    std::atomic<bool> written = false;
    RpcServer server([&](const std::shared_ptr<ServerCall>& call) {
        // The first message holds up the server until the client has written everything, so the
        // client's queue has to fill.
        call->received = [&](const std::string& message) {
            while (!written) std::this_thread::sleep_for(std::chrono::milliseconds(1));
            ++(message[0] == 'f' ? fleeting : lasting);
        };
        call->closed = [&closed, weak = std::weak_ptr(call)] {
            closed = true;
            weak.lock()->Finish();
        };
    });
    Channel channel(server.Address());
    auto stream = channel.Open("/any", {});
    // Writes 1000 fleeting messages of 10,001 bytes, and a lasting one for each tenth: i = 0, 10,
    // up to 990, which makes 100.
    for (int i = 0; i < 1000; ++i) {
        stream->WriteFleeting("f" + std::string(10'000, ' '));
        if (i % 10 == 0) stream->Write("l");
    }
    // The end follows the last queued message, so both counts are complete when `closed` is set.
    stream->CloseWrites();
    written = true;
    for (int i = 0; i < 5000 && !closed; ++i) {
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    EXPECT_EQ(lasting, 100);
    // Up to fifty waiting messages are never dropped, so at least that many arrive. Fewer than 900
    // shows that old ones were dropped.
    EXPECT_GE(fleeting, 50);
    EXPECT_LT(fleeting, 900);
}

TEST(Rpc, AServerLetsGoOfWhoDoesntRead) {
    std::atomic<bool> ended = false;
    auto reads = std::make_shared<std::atomic<bool>>(false);  // the reader may outlive the test
    RpcServer server([&](const std::shared_ptr<ServerCall>& call) {
        call->received = [weak = std::weak_ptr(call)](const std::string&) {
            // 100 MB in all, well over the 64 MB that may wait unread.
            for (int megabyte = 0; megabyte < 100; ++megabyte) {
                weak.lock()->Send(std::string(1 << 20, ' '));
            }
        };
        call->ended = [&ended] { ended = true; };
    });
    auto wait = [](const std::atomic<bool>& flag) {
        for (int i = 0; i < 20'000 && !flag; ++i) {
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        return flag.load();
    };
    Channel channel(server.Address());
    // The listener blocks in its first message, so the client stops reading. It copies the shared
    // flag, which therefore outlives this function.
    auto stream = channel.Open("/any", {.received = [=](const std::string&) { wait(*reads); }});
    stream->Write("all of it");
    EXPECT_TRUE(wait(ended));
    *reads = true;
}

/// A write that fails leaves others behind it, which must not keep the call open.
TEST(Rpc, AServerEndsInTheMiddleOfItsStreams) {
    TestWorld world;
    // Many rounds, because the shutdown should meet the writes at different moments.
    for (int round = 0; round < 100; ++round) {
        std::atomic<int> begun = 0;
        auto server = std::make_unique<RpcServer>([&](const std::shared_ptr<ServerCall>& call) {
            call->received = [&begun, weak = std::weak_ptr(call)](const std::string&) {
                // One megabyte for each stream stays far below the limit for unread bytes, so only
                // the shutdown ends these calls.
                for (int i = 0; i < 100; ++i) weak.lock()->Send(std::string(10'000, ' '));
                ++begun;
            };
        });
        Channel channel(server->Address());
        std::vector<std::shared_ptr<RpcStream>> streams;
        for (int i = 0; i < 4; ++i) {
            streams.push_back(channel.Open("/any", {}));
            streams.back()->Write("go");
        }
        while (begun == 0) std::this_thread::yield();
        // Returns only when all calls have finished; one left open would hang the test here.
        server.reset();
    }
}

}  // namespace
}  // namespace engine
