/*
 * Checks that values come back in the order of adding, that each group of a channel's listeners
 * starts at the first value, and that the sample listens only while its avatar exists. Events are
 * built by hand and given straight to Raise, so no server takes part.
 */
#include "module/app/world-network/events/BroadcastEvent.h"

#include <gtest/gtest.h>

#include <limits>

#include "engine/testing/TestWorld.h"
#include "module/app/world-network/events/BroadcastListener_Sample.h"
#include "module/app/world-protocol/qw.pb.h"

struct BroadcastTestPoint {
    int x = 0;
};
ENGINE_RECORD(BroadcastTestPoint, x)

namespace VezeZurozu::Net {
namespace {

// Stands in for what the server delivers. The sender is the same for all tests, and the message is
// copied, so data may be a temporary.
qwpb::DivisionEvent EventWith(const DataBuilder& data) {
    qwpb::DivisionEvent event;
    event.set_eventtype(qwpb::ET_Broadcast);
    event.set_sender("ann");
    *event.mutable_broadcastdata() = data.Message();
    return event;
}

TEST(DataBuilder, ReadsBackWhatWasAdded) {
    DataBuilder sent("k");
    sent.AddInt(5).AddVector3({1, 2, 3}).AddString("a").AddDouble(0.5).AddBytes("xy");
    sent.AddData(BroadcastTestPoint{7}).AddString("{broken");
    // One header, one int, three floats for the vector, and one item for each of the other five
    // values.
    EXPECT_EQ(sent.Message().items_size(), 10);
    EXPECT_EQ(sent.Message().items(0).svalue(), "$HEADER");

    DataBuilder data(EventWith(sent));
    EXPECT_EQ(data.Key(), "k");
    // The second round finds the same values only because Reset(true) keeps the items and sets
    // back the index.
    for (int round = 0; round < 2; ++round) {
        EXPECT_EQ(data.GetInt(), 5);
        EXPECT_EQ(data.GetVector3(), engine::Vector3(1, 2, 3));
        EXPECT_EQ(data.GetString(), "a");
        EXPECT_EQ(data.GetDouble(), 0.5);
        EXPECT_EQ(data.GetBytes(), "xy");
        EXPECT_EQ(data.GetData<BroadcastTestPoint>()->x, 7);
        // "{broken" is no JSON, so there is no record, but its item is used up.
        EXPECT_FALSE(data.GetData<BroadcastTestPoint>());
        // All ten items are behind the index now.
        EXPECT_EQ(data.GetInt(), std::numeric_limits<int>::min());
        EXPECT_FALSE(data.GetBytes());
        data.Reset(true);
    }
    EXPECT_EQ(data.GetFloat(), 0);  // The int is read all the same.
    EXPECT_EQ(data.GetFloat(), 1);
    data.SetKey("other");
    // SetKey left nothing but the new header, so there is no value to read.
    EXPECT_EQ(data.GetString(), "");
}

TEST(DataBuilder, HalfAVectorIsNone) {
    DataBuilder data("k");
    data.AddFloat(1).AddFloat(2);
    engine::Vector3 place(7, 8, 9);
    EXPECT_FALSE(data.TryGetVector3(place));
    EXPECT_EQ(place, engine::Vector3(7, 8, 9));
    // The failed attempt used up neither float.
    EXPECT_EQ(data.GetFloat(), 1);
}

TEST(BroadcastEvent, EveryListenerReadsFromTheStart) {
    engine::TestWorld world;
    auto channel = engine::Make<World::BroadcastEvent>();
    std::vector<std::string> told;
    channel->handler.Add(engine::Always(),
                         [&](const auto& sender, const auto& key, auto& data, double) {
                             told.push_back(sender + " " + key + " " + data.GetString());
                         });
    (*channel)["ann"].Add(engine::Always(), [&](const auto&, const auto&, auto& data, double) {
        told.push_back("ann's " + data.GetString());
    });
    channel->Key("k").Add(engine::Always(), [&](const auto&, auto& data, double) {
        told.push_back("k's " + data.GetString());
    });
    // Must stay silent, as the message has another key.
    channel->Key("other").Add(engine::Always(), [&](auto&&...) { told.emplace_back("wrong"); });

    DataBuilder data("k");
    data.AddString("hi");
    channel->Raise(EventWith(data));
    // The order is that of the calls in Take: everybody's listeners, the sender's, the key's.
    EXPECT_EQ(told, (std::vector<std::string>{"ann k hi", "ann's hi", "k's hi"}));
    channel->Close();
    channel->Raise(EventWith(data));
    // Still the three from before: Close took all listeners away.
    EXPECT_EQ(told.size(), 3U);
}

TEST(BroadcastListener_Sample, HearsOfItsKeyWhileItIsThere) {
    engine::TestWorld world;
    auto channel = engine::Make<World::BroadcastEvent>();
    auto& player = engine::SceneObject::Create("ann");
    auto& sample = player.Add<World::BroadcastListener_Sample>();
    // Set by hand before Init, which adds the listener only when evt isn't null.
    sample.evt = channel;
    sample.Init(nullptr);
    std::string left;
    auto listen = [&](const char* key) {
        channel->Key(key).Add(engine::Always(), [&left](const auto&, auto& data, double) {
            left = data.GetString();
        });
    };
    // Added after the sample's own listener, so this one is told after it.
    listen("sample");
    listen("other");
    auto leftOf = [&](const char* key) {
        // Otherwise the text of an earlier call could pass for this one's.
        left.clear();
        channel->Raise(EventWith(DataBuilder(key).AddString("hi")));
        return left;
    };
    // The sample has emptied the message before this listener reads it.
    EXPECT_EQ(leftOf("sample"), "");
    EXPECT_EQ(leftOf("other"), "hi");
    DestroyNow(player);
    // With the avatar gone nobody empties the message, so the value arrives.
    EXPECT_EQ(leftOf("sample"), "hi");
}

}  // namespace
}  // namespace VezeZurozu::Net
