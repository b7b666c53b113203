/*
 * Checks the order in which a channel tells its listeners, what closing it does, even from within
 * a listener, and that the server clock withstands numbers that aren't finite.
 */
#include "module/app/world-network/connection/StreamEvent.h"

#include <gtest/gtest.h>

#include "engine/testing/TestWorld.h"
#include "module/app/world-network/connection/ServerTime.h"
#include "module/app/world-network/testing/ChatChannel.h"

namespace VezeZurozu::Net {
namespace {

TEST(StreamEvent, TellsEverybodysListenersFirstThenTheSenders) {
    engine::TestWorld world;
    auto chat = engine::Make<ChatChannel>();
    std::vector<std::string> heard;
    auto note = [&](const char* who) {
        return [&heard, who](const std::string& sender, const std::string& text) {
            heard.push_back(std::string(who) + ": " + sender + " " + text);
        };
    };
    (*chat)["ann"].Add(engine::Always(), note("ann's"));
    (*chat)["bob"].Add(engine::Always(), note("bob's"));
    // Added last but told first: the order comes from the channel, not from when somebody
    // subscribed.
    chat->handler.Add(engine::Always(), note("all"));

    EXPECT_TRUE(chat->Raise(ChatChannel::Said("ann", "hi")));
    EXPECT_EQ(heard, (std::vector<std::string>{"all: ann hi", "ann's: ann hi"}));

    heard.clear();
    qwpb::DivisionEvent honk;
    honk.set_eventtype(qwpb::ET_Honk);
    // Not one of the channel's kinds, so a dispatcher would go on to the next channel.
    EXPECT_FALSE(chat->Raise(honk));
    chat->Close();
    // A closed channel still takes its kinds; there is just nobody left to tell.
    EXPECT_TRUE(chat->Raise(ChatChannel::Said("ann", "anybody?")));
    EXPECT_TRUE(heard.empty());
}

TEST(StreamEvent, AListenerMayCloseTheChannel) {
    engine::TestWorld world;
    auto chat = engine::Make<ChatChannel>();
    int heard = 0;
    chat->handler.Add(engine::Always(), [&](const auto&, const auto&) { ++heard; });
    (*chat)["ann"].Add(engine::Always(), [&](const auto&, const auto&) {
        ++heard;
        chat->Close();
    });
    chat->Raise(ChatChannel::Said("ann", "bye"));
    chat->Raise(ChatChannel::Said("ann", "bye"));
    // Both come from the first event: everybody's listener, then ann's, which closes the channel.
    // The second event finds no listeners.
    EXPECT_EQ(heard, 2);
}

TEST(StreamEvent, NumbersThatAreNoneDontSpoilTheClock) {
    engine::TestWorld world;
    ServerTime clock;
    // Had one of these been kept, the time set next could not come out 5 seconds behind the local
    // clock.
    for (double none : {std::nan(""), HUGE_VAL, -HUGE_VAL}) clock.SetCurrentTime(none);
    clock.SetCurrentTime(ServerTime::LocalNow() - 5);
    EXPECT_NEAR(clock.Now(), ServerTime::LocalNow() - 5, 0.1);
}

}  // namespace
}  // namespace VezeZurozu::Net
