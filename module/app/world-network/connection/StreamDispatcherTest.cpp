/*
 * Drives a dispatcher through entries, streams, silences and pauses against a fake server, in time
 * that the tests step by hand. A test enters, pushes events or an end into the fake stream and
 * runs frames. What the listeners and the entry's callback hear is gathered as lines in `told`,
 * which the expectations compare. Events and the end of an open stream are told by
 * `DispatchFrame`, so they need a frame before they are checked; how an entry went is told without
 * one.
 */
#include <gtest/gtest.h>

#include "engine/testing/TestWorld.h"
#include "module/QUVELO.Common/base/Environment.h"
#include "module/QUVELO.Common/content/Velnar.h"
#include "module/app/world-network/connection/StreamDispatcherBase.h"
#include "module/app/world-network/events/SocialEvents.h"
#include "module/app/world-network/events/VoiceEvent.h"
#include "module/app/world-network/testing/ChatChannel.h"
#include "module/app/world-network/testing/FakeGameServer.h"
#include "module/app/world-protocol/VoicePacket.h"

namespace VezeZurozu::Net {
namespace {

using engine::RpcStatus;
using qwpb::DivisionEvent;

/// Silence allowed: 7 seconds, 10 across a pause.
class Dispatcher : public StreamDispatcherBase {
public:
    // The 2 fits the ping counts below: two pings within 3 seconds, three within 5.5.
    Dispatcher() : StreamDispatcherBase({2, 7, 10}, GetEventType) {}
    void Enter(OnStatus onStatus) {
        BeginEntry(std::move(onStatus));
        EnterStream({});
    }
    engine::Channel& RoomChannel() override { return manager.channel(); }
    void SendLog(const std::string& id, int value) override {
        logs.push_back(id + " " + std::to_string(value));
    }

    RpcManagerBase manager{"world", "settings"};
    std::vector<std::string> logs;
};

class StreamDispatcherTest : public testing::Test {
protected:
    StreamDispatcherTest() {
        // Both channels take the same kinds, so their order decides: a line "second" would mean
        // that an event went past the first taker.
        dispatcher->events = {chat, second};
        chat->handler.Add(engine::Always(), [this](const auto& sender, const auto& text) {
            told.push_back(sender + " " + text);
        });
        second->handler.Add(engine::Always(),
                            [this](const auto&, const auto&) { told.emplace_back("second"); });
    }
    // Returns the stream that this entry made, the server's newest. A status without detail leaves
    // a trailing blank, as in "status 0 ".
    FakeStream& Enter() {
        dispatcher->Enter([this](const RpcStatus& status) {
            told.push_back("status " + std::to_string(status.code) + " " + status.detail);
        });
        return *server.streams.back();
    }
    // Opening tells the entry "status 0 "; clearing `told` keeps that out of the expectations,
    // along with all lines gathered before.
    FakeStream& EnterOpen() {
        FakeStream& stream = Enter();
        stream.Open();
        told.clear();
        return stream;
    }
    // Half a second to a frame, so 5.5 seconds make eleven. The 1e-6 keeps a rounding error in the
    // sum from adding another.
    void Frames(double seconds) {
        for (double passed = 0; passed < seconds - 1e-6; passed += 0.5) {
            world.Step(0.5);
            dispatcher->DispatchFrame();
        }
    }
    // Runs one frame and empties `told`, so that the next call shows only what is new.
    std::vector<std::string> Told() {
        dispatcher->DispatchFrame();
        return std::exchange(told, {});
    }
    // Stamped with the local time, so that an event counts as fresh unless a test moves its `ts`.
    static DivisionEvent Event(qwpb::EventType kind) {
        DivisionEvent event;
        event.set_eventtype(kind);
        event.set_ts(ServerTime::LocalNow());
        return event;
    }
    using Lines = std::vector<std::string>;

    // Declared first: it is built before the server, the channels and the dispatcher, and
    // destroyed after them.
    engine::TestWorld world;
    FakeGameServer server;
    engine::Shared<ChatChannel> chat = engine::Make<ChatChannel>();
    engine::Shared<ChatChannel> second = engine::Make<ChatChannel>();
    engine::Shared<Dispatcher> dispatcher = engine::Make<Dispatcher>();
    Lines told;
};

TEST_F(StreamDispatcherTest, EventsGoInOrderToTheFirstChannelThatTakesThem) {
    FakeStream& stream = EnterOpen();
    for (const char* text : {"one", "two"}) stream.Push(ChatChannel::Said("ann", text));
    stream.End({RpcStatus::Unavailable, "gone", {}});
    // The status comes first although the stream ended last, since a frame tells statuses before
    // it hands out events.
    EXPECT_EQ(Told(), (Lines{"status 14 gone", "ann one", "ann two"}));
    EXPECT_EQ(Told(), Lines{});
}

TEST_F(StreamDispatcherTest, AServerThatHangsUpWithoutAWordHasBrokenTheLine) {
    EnterOpen().End();
    EXPECT_EQ(Told(), Lines{"status 2 EOF"});
    // Whoever was let go knows, however the stream ends.
    for (const RpcStatus& end : {RpcStatus(), RpcStatus{RpcStatus::Unavailable, "", {}}}) {
        FakeStream& stream = EnterOpen();
        stream.Push(Event(qwpb::ET_Self_Exit));
        stream.End(end);
        EXPECT_EQ(Told(), Lines{});
    }
}

// Each new entry replaces the stream before it. The first has already heard its "ok", so it isn't
// told "cancelled" when the second begins. An end without a status is code 14 here, before the
// stream has opened, but 2 with "EOF" afterwards.
TEST_F(StreamDispatcherTest, AnEntryAlwaysHearsHowItEnded) {
    Enter().Open();
    Enter().End({RpcStatus::Unknown, "10001", {}});
    Enter().End();
    EXPECT_EQ(told, (Lines{"status 0 ", "status 2 10001", "status 14 the server ended the entry"}));
}

TEST_F(StreamDispatcherTest, AServerThatNeverAnswersFailsTheEntry) {
    FakeStream& stream = Enter();
    // 59 seconds are within the minute that an entry has, 61 are past it. `world.Run` dispatches
    // no frames, so the limit works without them.
    world.Run(59);
    EXPECT_EQ(told, Lines{});
    world.Run(2);
    EXPECT_EQ(std::exchange(told, {}), Lines{"status 4 "});
    EXPECT_TRUE(stream.cancelled);
    EnterOpen();
    // An opened entry has no time limit any more. The silence isn't told either, as no frame is
    // dispatched.
    world.Run(61);
    EXPECT_EQ(told, Lines{});
}

TEST_F(StreamDispatcherTest, PingsDontWaitForTheServersFirstWord) {
    FakeStream& stream = Enter();
    Frames(3);
    // Both were written before the server answered; the request to enter waits for `Open` and so
    // comes last.
    ASSERT_EQ(stream.written.size(), 2);
    EXPECT_EQ(stream.Written<qwpb::ReqEnter>()[0].rt(), qwpb::RT_Ping);
    stream.Open();
    EXPECT_EQ(stream.Written<qwpb::ReqEnter>().back().rt(), qwpb::RT_Enter);
}

TEST_F(StreamDispatcherTest, AnOldStreamTouchesNothingOfTheNewOne) {
    FakeStream& old = EnterOpen();
    FakeStream& current = EnterOpen();
    EXPECT_TRUE(old.cancelled);
    // The replaced stream still ends and still delivers, but neither may reach the listeners or
    // the new entry's callback.
    old.End({RpcStatus::Cancelled, "", {}});
    old.Push(ChatChannel::Said("ann", "late"));
    Frames(5.5);
    EXPECT_EQ(told, Lines{});
    // The request and three pings. The old stream's end hasn't stopped the pings of the new one.
    EXPECT_EQ(current.written.size(), 4);
    EXPECT_EQ(current.Written<qwpb::ReqEnter>()[1].rt(), qwpb::RT_Ping);
}

TEST_F(StreamDispatcherTest, ARoomOpensAllChannelsBeforeAnyoneHears) {
    FakeStream& stream = EnterOpen();
    EXPECT_TRUE(std::isnan(StreamDispatcherBase::roomElapsed()));
    DivisionEvent room = Event(qwpb::ET_RoomInfo);
    room.mutable_room()->set_createdt(ServerTime::LocalNow() - 60);
    stream.Push(room);
    dispatcher->DispatchFrame();
    // The second channel is opened too, though it is never the one that takes a chat event.
    EXPECT_EQ(second->opened, 1);
    EXPECT_NEAR(StreamDispatcherBase::roomElapsed(), 60, 0.1);
    dispatcher->Dispose();
    EXPECT_TRUE(std::isnan(StreamDispatcherBase::roomElapsed()));
    // Leaving closes the channels but keeps them in the list.
    EXPECT_EQ(dispatcher->QueryEvent<ChatChannel>(), chat.Get());
}

TEST_F(StreamDispatcherTest, SilenceIsToldOnceAfterItsLimit) {
    FakeStream& stream = EnterOpen();
    // Nothing has come from the server yet, so 14 seconds pass instead of 7.
    Frames(14);  // twice the limit at first
    EXPECT_EQ(told, Lines{});
    Frames(1);
    EXPECT_EQ(told, Lines{"status 2 90202"});
    EXPECT_FALSE(dispatcher->IsStreamOpen());
    Frames(20);
    EXPECT_EQ(told, Lines{"status 2 90202"});
    // It wasn't lost after all, and is watched as before.
    stream.Push(Event(qwpb::ET_HeartBeat));
    Frames(1);
    EXPECT_TRUE(dispatcher->IsStreamOpen());
    Frames(20);
    EXPECT_EQ(told, (Lines{"status 2 90202", "status 2 90202"}));
    // Once the connection has been replaced, a late heartbeat no longer revives the old stream.
    dispatcher->manager.Replace();
    stream.Push(Event(qwpb::ET_HeartBeat));
    Frames(1);
    EXPECT_FALSE(dispatcher->IsStreamOpen()) << "the user is on the way back";

    FakeStream& next = EnterOpen();
    next.Push(ChatChannel::Said("ann", "still here"));
    // Any event breaks the silence, not just a heartbeat. This one is picked up in the first
    // frame, at 0.5: at 7.5 exactly 7 seconds have passed, which is still allowed, and at 8 it is
    // too long.
    Frames(7.5);
    EXPECT_EQ(told, Lines{"ann still here"});
    Frames(0.5);
    EXPECT_EQ(told.back(), "status 2 90202");
}

TEST_F(StreamDispatcherTest, AFrameThatTookLongIsNoSilence) {
    EnterOpen().Push(Event(qwpb::ET_HeartBeat));
    Frames(1);
    // No ping went out, and so no answer came.
    world.Step(8);
    // Counted in full, the step of 8 seconds would already exceed the 7 allowed. Five more seconds
    // still tell nothing; eight do.
    Frames(5);
    EXPECT_EQ(told, Lines{});
    Frames(3);
    EXPECT_EQ(told, Lines{"status 2 90202"});
}

TEST_F(StreamDispatcherTest, TheSecondLateHeartbeatIsToldWithTheClockThatMeasuredIt) {
    Environment& environment = Environment::Now();
    environment.maxBreadcrumbs = [] { return 3; };
    environment.logServiceHost = [] { return std::string("https://logs"); };
    environment.logServiceKey = [] { return std::string("key"); };
    world.http.Answer("https://logs/_store", "");
    VELNAR::Breadcrumb("entered");
    FakeStream& stream = EnterOpen();
    stream.Push(Event(qwpb::ET_HeartBeat));
    for (int i = 0; i < 2; ++i) {
        DivisionEvent late = Event(qwpb::ET_HeartBeat);
        // Makes the heartbeat look sent 31.5 seconds before the one that came first.
        late.set_ts(late.ts() - 31.5);
        stream.Push(late);
    }
    // The events wait 8.5 seconds for their frame, which is logged as 8 whole seconds.
    world.Step(8.5);
    dispatcher->DispatchFrame();
    world.Step(0.1);
    EXPECT_EQ(dispatcher->logs, (Lines{"HB_RECEIVE_DELAY 10", "HB_PROCESS_DELAY 8"}));
    ASSERT_EQ(world.http.Requests().size(), 2U);
    EXPECT_NE(world.http.Requests()[0].body.find(",SVR="), std::string::npos);
    EXPECT_NE(world.http.Requests()[1].body.find(",NOW="), std::string::npos);
    VELNAR::Reset();
}

TEST_F(StreamDispatcherTest, APauseDropsVoicesAndALongOneEndsTheRoom) {
    FakeStream& stream = EnterOpen();
    stream.Push(ChatChannel::Said("ann", "before"));
    dispatcher->DispatchFrame();
    dispatcher->SetApplicationPause(true);
    stream.Push(ChatChannel::Said("ann", "during"));
    // 9 seconds stay within the 10 allowed across a pause, so the waiting message is still told.
    // The 11 below exceed them: the message is dropped and the one status stands for the broken
    // line as well.
    world.Step(9);
    dispatcher->SetApplicationPause(false);
    EXPECT_EQ(Told(), (Lines{"ann before", "ann during"}));

    dispatcher->SetApplicationPause(true);
    stream.Push(ChatChannel::Said("ann", "unheard"));
    world.Step(11);
    dispatcher->SetApplicationPause(false);
    // That the line has broken meanwhile is heard only now, and is no other news.
    stream.End({RpcStatus::Unavailable, "", {}});
    EXPECT_EQ(Told(), Lines{"status 2 90201"});
}

// A pause of 21 seconds is too long, yet a user removed as a duplicate gets the waiting message
// and no status. After a ping timeout it is the other way round: the message is dropped and 90201
// is told.
TEST_F(StreamDispatcherTest, WhoWasRemovedInALongPauseHearsWhy) {
    for (auto reason : {qwcommonpb::BR_Duplicated, qwcommonpb::BR_PingTimeout}) {
        FakeStream& stream = EnterOpen();
        dispatcher->SetApplicationPause(true);
        stream.Push(ChatChannel::Said("ann", "before"));
        DivisionEvent exit = Event(qwpb::ET_Self_Exit);
        exit.set_banishreason(reason);
        stream.Push(exit);
        world.Step(21);
        dispatcher->SetApplicationPause(false);
        stream.End();
        // Who was only silent comes back.
        bool isRemoved = reason == qwcommonpb::BR_Duplicated;
        EXPECT_EQ(Told(), Lines{isRemoved ? "ann before" : "status 2 90201"});
    }
}

TEST_F(StreamDispatcherTest, AFailingListenerLosesOnlyItsOwnEvent) {
    FakeStream& stream = EnterOpen();
    (*chat)["bad"].Add(engine::Always(),
                       [](const auto&, const auto&) { throw std::runtime_error("no"); });
    for (const char* sender : {"ann", "bad", "bob"}) stream.Push(ChatChannel::Said(sender, "hi"));
    // "bad hi" is noted before the exception, because everybody's listeners hear first. "bob hi"
    // has to wait for the frame that `Told` runs.
    EXPECT_THROW(dispatcher->DispatchFrame(), std::runtime_error);
    EXPECT_EQ(Told(), (Lines{"ann hi", "bad hi", "bob hi"}));
}

TEST_F(StreamDispatcherTest, AListenerMayLeaveTheRoom) {
    FakeStream& stream = EnterOpen();
    (*chat)["ann"].Add(engine::Always(),
                       [this](const auto&, const auto&) { dispatcher->Dispose(); });
    for (const char* text : {"bye", "unheard"}) stream.Push(ChatChannel::Said("ann", text));
    // The channel is closed in the midst of a frame, so the second message finds no listener.
    EXPECT_EQ(Told(), Lines{"ann bye"});
    EXPECT_TRUE(stream.cancelled);
    EXPECT_FALSE(dispatcher->IsStreamOpen());
}

// `Dispose` also ends the pause: the next connection hears its invitation though nobody called
// `SetApplicationPause(false)`.
TEST_F(StreamDispatcherTest, APauseEndsWithTheConnectionOfItsTime) {
    dispatcher->SetApplicationPause(true);
    dispatcher->Dispose();
    auto invitations = engine::Make<World::InviteEvent>();
    invitations->handler.Add(engine::Always(), [this](const qwpb::InviteInfo& invitation) {
        told.push_back(invitation.sender());
    });
    dispatcher->events = {invitations};
    DivisionEvent event = Event(qwpb::ET_Invited);
    event.mutable_inviteinfo()->set_sender("ann");
    EnterOpen().Push(event);
    EXPECT_EQ(Told(), Lines{"ann"});
}

TEST_F(StreamDispatcherTest, WhoComesInDuringAPauseIsHeardAfterIt) {
    auto voices = engine::Make<World::VoiceEvent>();
    voices->handler.Add(engine::Always(),
                        [this](const auto& sender, const auto&) { told.push_back(sender); });
    dispatcher->events = {voices};
    FakeStream& stream = EnterOpen();
    auto say = [&stream](const std::string& sender, VoicePacketType type) {
        DivisionEvent event = Event(qwpb::ET_Voice);
        event.set_sender(sender);
        event.set_voice(VoiceWriter(type, 1).Take());
        stream.Push(event);
    };
    dispatcher->SetApplicationPause(true);
    say("ann", VoicePacketType::Voice);
    say("", VoicePacketType::Handshake);
    say("bob", VoicePacketType::ClientState);
    dispatcher->SetApplicationPause(false);
    // Only the voice itself is dropped. The handshake, sent here with an empty sender, and bob's
    // state arrive after the pause.
    EXPECT_EQ(Told(), (Lines{"", "bob"}));
}

}  // namespace
}  // namespace VezeZurozu::Net
