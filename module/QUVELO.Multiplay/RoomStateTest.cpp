#include <gtest/gtest.h>

#include "engine/testing/TestWorld.h"
#include "module/QUVELO.Multiplay/Room.h"

namespace QUVELO::Multiplay {
namespace {

using enum OPERATION;
using Child = SchemaChange::Child;
using Lines = std::vector<std::string>;

std::string Text(const SchemaValue& value) {
    if (const auto* number = std::get_if<double>(&value)) return std::to_string(int(*number));
    if (const auto* text = std::get_if<std::string>(&value)) return *text;
    const SchemaBase* child = ChildIn(value);
    return child ? "#" + std::to_string(child->refId) : "-";
}

/// A room whose list "all" is part 1, with a record of what its listeners hear.
class RoomStateTest : public testing::Test {
protected:
    RoomStateTest() {
        Decode({{.operation = ADD, .field = "all", .value = Child{1, true}}});
        const auto listen = [this](ArraySchema::Handlers& event, std::string what) {
            event.Add(engine::Always(), [this, what](const SchemaValue& value, int32_t index) {
                told.push_back(what + std::to_string(index) + Text(value));
            });
        };
        listen(All().OnAdd(), "+");
        listen(All().OnChange(), "=");
        listen(All().OnRemove(), "-");
    }
    void Decode(const std::vector<SchemaChange>& changes) {
        const auto result = state.Decode(changes);
        EXPECT_TRUE(result) << result.Error().text;
    }
    ArraySchema& All() { return dynamic_cast<ArraySchema&>(*ChildIn(state.Root().Get("all"))); }
    Lines Told() { return std::exchange(told, {}); }

    engine::TestWorld world;
    RoomState state;
    Lines told;
};

TEST_F(RoomStateTest, ListenersHearOfEntriesAfterTheWholeSet) {
    EXPECT_EQ(All().Count(), 0);
    EXPECT_TRUE(IsEmpty(All().GetByIndex(0)));
    Decode({{1, ADD, 0, "", 5.0}, {1, ADD, 1, "", 6.0}, {1, ADD, 2, "", 7.0}});
    EXPECT_EQ(Told(), (Lines{"+05", "+16", "+27"}));
    Decode({{1, DELETE, 1, "", {}},
            {1, REPLACE, 2, "", 7.0},
            {1, DELETE_AND_ADD, 0, "", 1.0},
            {1, DELETE, 1, "", {}}});
    EXPECT_EQ(Told(), (Lines{"-16", "=27", "-05", "+01"}));
    EXPECT_EQ(All().Count(), 3) << "a deleted entry keeps its place";
    EXPECT_TRUE(IsEmpty(All().GetByIndex(1)));
    Decode({{1, CLEAR, 0, "", {}}});
    EXPECT_EQ(Told(), Lines());
    EXPECT_EQ(All().Count(), 0);
}

TEST_F(RoomStateTest, AListThatTakesAnothersPlaceKeepsEntriesListenersAndIndexes) {
    Decode({{1, ADD, 0, "", 5.0}, {1, ADD, 1, "", 6.0}});
    Told();
    const engine::Shared<ArraySchema> former(All());
    Decode({{0, REPLACE, 0, "all", Child{2, true}}, {2, REPLACE, 1, "", 9.0}});
    EXPECT_EQ(Told(), Lines{"=19"});
    EXPECT_EQ(Text(All().GetByIndex(0)), "5") << "the entry itself was replaced, not the first";
    EXPECT_EQ(Text(former->GetByIndex(1)), "9");
}

TEST_F(RoomStateTest, PartsLiveAsLongAsSomethingRefersToThem) {
    Decode({{1, ADD, 0, "", Child{5}},
            {5, ADD, 0, "name", "Ann"},
            {5, ADD, 1, "pet", Child{6}},
            {1, ADD, 1, "", Child{5}}});
    EXPECT_EQ(Told(), (Lines{"+0#5", "+1#5"}));
    EXPECT_EQ(Text(state.Tracker().Get(5)->Get("name")), "Ann");
    Decode({{1, REPLACE, 0, "", Child{5}}});
    EXPECT_EQ(Told(), Lines()) << "the same part is no change";
    Decode({{1, DELETE, 0, "", {}}});
    EXPECT_TRUE(state.Tracker().Get(5));
    Decode({{1, CLEAR, 0, "", {}}});
    EXPECT_FALSE(state.Tracker().Get(5));
    EXPECT_FALSE(state.Tracker().Get(6));
    EXPECT_EQ(state.Tracker().Count(), 2U);
}

TEST_F(RoomStateTest, ASetThatNamesAnUnknownPartChangesNothing) {
    const std::vector<SchemaChange> changes{{1, ADD, 0, "", 5.0}, {9, ADD, 0, "", 5.0}};
    EXPECT_EQ(state.Decode(changes).Error().text, "refId not found: 9");
    EXPECT_EQ(All().Count(), 0);
}

TEST(RoomSyncClientBase, ComesBackWithItsSession) {
    struct Gateway : IGateway {
        std::string asked;
        engine::Answer<engine::Shared<Room>> CreateMatchMakeRequest(
            const std::string& method, const std::string& room, const engine::Json& options,
            const Headers& headers) override {
            asked = method + "/" + room + options.Write() + headers.at("token");
            return engine::Answer<engine::Shared<Room>>(engine::Make<Room>());
        }
    };
    engine::TestWorld world;
    Gateway gateway;
    RoomSyncClientBase client(gateway);
    EXPECT_TRUE(client.Reconnect("r1", "s1", "app", {{"token", "t"}}).Ready());
    EXPECT_EQ(gateway.asked, R"(joinById/r1{"sessionId":"s1","applicationId":"app"}t)");
}

}  // namespace
}  // namespace QUVELO::Multiplay
