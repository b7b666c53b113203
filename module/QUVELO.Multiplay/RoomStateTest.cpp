/*
 * Checks how RoomState applies sets of changes, which events it raises and when it refuses, and
 * that a client comes back with its session. The fixture writes each event of the list down as a
 * short line, and the tests compare these lines, so that the order counts as well as the content.
 * Told() hands them over and empties the record; a test calls it after its preparations to hear
 * only what follows. One test sends random sets against the rule that a refused set changes
 * nothing.
 */
#include <gtest/gtest.h>

#include <chrono>

#include "engine/base/Random.h"
#include "engine/testing/TestWorld.h"
#include "module/QUVELO.Multiplay/Room.h"

namespace QUVELO::Multiplay {
namespace {

using enum OPERATION;
using Child = SchemaChange::Child;
using Lines = std::vector<std::string>;

// Numbers lose their fraction, a part is written as # and its id, and everything else becomes a
// dash. With the event's sign and the index in front, "+05" is the value 5 added at index 0, and
// "-1#6" is part 6 removed from index 1.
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
        // The id is left at 0, so the list is put into the root. It must exist before anybody can
        // listen to it.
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
    // Looked up anew each time, because a test may put another list in this place.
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
    // Index 1 goes, and the second delete finds it empty and is silent. Index 2 gets the same 7
    // again, which still counts as a change. Index 0 is heard twice, as 5 going and 1 coming.
    Decode({{1, DELETE, 1, "", {}},
            {1, REPLACE, 2, "", 7.0},
            {1, DELETE_AND_ADD, 0, "", 1.0},
            {1, DELETE, 1, "", {}}});
    EXPECT_EQ(Told(), (Lines{"-16", "=27", "-05", "+01"}));
    EXPECT_EQ(All().Count(), 3) << "a deleted entry keeps its place";
    EXPECT_TRUE(IsEmpty(All().GetByIndex(1)));
    Decode({{1, REPLACE, 1, "", 8.0}});
    EXPECT_EQ(Told(), Lines{"=18"}) << "only what was added is new";
    Decode({{1, CLEAR, 0, "", {}}});
    EXPECT_EQ(Told(), Lines());
    EXPECT_EQ(All().Count(), 0);
}

TEST_F(RoomStateTest, AListThatTakesAnothersPlaceKeepsEntriesListenersAndIndexes) {
    Decode({{1, ADD, 0, "", 5.0}, {1, ADD, 1, "", 6.0}});
    Told();
    // Holds the old list, which the tracker forgets as soon as list 2 has taken its place.
    const engine::Shared<ArraySchema> former(All());
    // The listeners were added to list 1 and hear what happens to list 2. The second change
    // already needs the new id, so the list must be known within the set.
    Decode({{0, REPLACE, 0, "all", Child{2, true}}, {2, REPLACE, 1, "", 9.0}});
    EXPECT_EQ(Told(), Lines{"=19"});
    EXPECT_EQ(Text(All().GetByIndex(0)), "5") << "the entry itself was replaced, not the first";
    EXPECT_EQ(Text(former->GetByIndex(1)), "9");
}

TEST_F(RoomStateTest, PartsLiveAsLongAsSomethingRefersToThem) {
    // Part 5 stands at two indexes and has part 6 below it. Its field `pet` comes with index 1,
    // which means nothing for a field.
    Decode({{1, ADD, 0, "", Child{5}},
            {5, ADD, 0, "name", "Ann"},
            {5, ADD, 1, "pet", Child{6}},
            {1, ADD, 1, "", Child{5}}});
    EXPECT_EQ(Told(), (Lines{"+0#5", "+1#5"}));
    EXPECT_EQ(Text(state.Tracker().Get(5)->Get("name")), "Ann");
    Decode({{1, REPLACE, 0, "", Child{5}}});
    EXPECT_EQ(Told(), Lines()) << "the same part is no change";
    // Index 1 still leads to part 5.
    Decode({{1, DELETE, 0, "", {}}});
    EXPECT_TRUE(state.Tracker().Get(5));
    // Now nothing leads to 5, and 6 goes with it although 5 still refers to it. The root and the
    // list are the two that remain.
    Decode({{1, CLEAR, 0, "", {}}});
    EXPECT_FALSE(state.Tracker().Get(5));
    EXPECT_FALSE(state.Tracker().Get(6));
    EXPECT_EQ(state.Tracker().Count(), 2U);
}

TEST_F(RoomStateTest, ASetThatNamesAnUnknownPartChangesNothing) {
    // The first change is fine by itself, so an empty list afterwards shows that nothing was
    // applied before the check was through.
    const std::vector<SchemaChange> changes{{1, ADD, 0, "", 5.0}, {9, ADD, 0, "", 5.0}};
    EXPECT_EQ(state.Decode(changes).Error().text, "refId not found: 9");
    EXPECT_EQ(All().Count(), 0);
}

TEST_F(RoomStateTest, RenewedItTellsOnlyWhatIsDifferent) {
    Decode({{1, ADD, 0, "", Child{5}}, {5, ADD, 0, "lane", 2.0}, {1, ADD, 1, "", Child{6}}});
    Told();
    std::vector<std::string> fields;
    const auto listen = [&](int32_t part) {
        state.Tracker().Get(part)->onChange.Add(
            engine::Always(), [&](const std::string& field, const SchemaValue& value, const auto&) {
                fields.push_back(field + Text(value));
            });
    };
    listen(0);
    listen(5);
    // Compared with the tree, part 6 at index 1 is missing, `round` and `name` are new, and `lane`
    // is the same. `round` comes with index 3 to show that a field goes by its name alone.
    const std::vector<SchemaChange> whole{
        {.operation = ADD, .field = "all", .value = Child{1, true}},
        {0, ADD, 3, "round", 2.0},
        {1, ADD, 0, "", Child{5}},
        {5, ADD, 0, "lane", 2.0},
        {5, ADD, 1, "name", "Ann"}};
    EXPECT_TRUE(state.Renew(whole));
    EXPECT_EQ(Told(), Lines{"-1#6"});
    EXPECT_EQ(fields, (Lines{"round2", "nameAnn"}));
    // A second time nothing is different, so neither the list nor the fields may be heard.
    EXPECT_TRUE(state.Renew(whole));
    EXPECT_EQ(Told(), Lines());
    EXPECT_EQ(fields.size(), 2U);

    std::vector<SchemaChange> others = whole;
    // The third change puts part 7 where 5 stood, and the next two give the fields to 7. It has to
    // be heard as one leaving and another coming.
    others[2].value = Child{7};
    others[3].refId = others[4].refId = 7;
    EXPECT_TRUE(state.Renew(others));
    EXPECT_EQ(Told(), (Lines{"-0#5", "+0#7"})) << "somebody else has the same place";
}

TEST_F(RoomStateTest, AListCanNotTakeAPlaceAboveItself) {
    Decode({{1, ADD, 0, "", Child{5}}});
    // The new list has the entry of the one whose place it takes.
    const std::vector<SchemaChange> circle{{0, REPLACE, 0, "all", Child{2, true}},
                                           {5, ADD, 0, "above", Child{2, true}}};
    EXPECT_EQ(state.Decode(circle).Error().text, "a part lies below itself: 1");
    EXPECT_EQ(All().refId, 1);
    // Two lists with the same entries may stand side by side, as neither is below the other.
    Decode({{0, REPLACE, 0, "all", Child{2, true}}, {0, ADD, 0, "former", Child{1, true}}});
    // Part 6 is put into list 1, and list 2 into part 6. The ids differ, but the circle is there
    // because both lists have the same entries. They were joined by an earlier set, so this time
    // the plan has to find it out from the tree.
    EXPECT_FALSE(state.Decode(
        std::vector<SchemaChange>{{1, ADD, 1, "", Child{6}}, {6, ADD, 0, "above", Child{2, true}}}))
        << "they share what comes later, too";
}

TEST_F(RoomStateTest, ManyChangesAreLookedThroughOnce) {
    std::vector<SchemaChange> many;
    constexpr int32_t count = 10'000;
    // Ids start at 10 to stay clear of the root and the list. Together with these two there are
    // 10,002 parts, which is below the limit of 20,000.
    for (int32_t i = 0; i < count; i++) many.push_back({1, ADD, i, "", Child{i + 10}});
    // Each of these places the known list once more and so gives another start for the search for
    // circles. All but the first have to be skipped, or 10,000 entries would be walked 10,000
    // times.
    for (int32_t i = 0; i < count; i++)
        many.push_back({0, ADD, 0, "copy " + std::to_string(i), Child{1, true}});
    const auto began = std::chrono::steady_clock::now();
    Decode(many);
    // Each for itself would take minutes.
    EXPECT_LT(std::chrono::steady_clock::now() - began, std::chrono::seconds(5));
}

/// The tree as text. "circle" where it is deeper than it has parts.
std::string Written(const SchemaBase& part, int depth = 0) {
    // The random sets use ids below 8, so a way that meets no part twice can't be deeper than
    // this.
    constexpr int parts = 8;
    if (depth > parts) return "circle";
    std::string text = "{";
    const auto add = [&](const std::string& name, const SchemaValue& value) {
        const SchemaBase* child = ChildIn(value);
        text += name + Text(value) + (child ? Written(*child, depth + 1) : "") + " ";
    };
    if (const auto* list = dynamic_cast<const ArraySchema*>(&part)) {
        for (int32_t index : list->Indexes()) add(std::to_string(index), list->At(index));
    }
    for (const auto& [name, value] : part.All()) add(name, value);
    return text + "}";
}

TEST_F(RoomStateTest, NoChangeSetDoesMoreThanFail) {
    // The fixed seed makes a failure come back on the next run. The tree is kept from round to
    // round, so later sets meet whatever the earlier ones left.
    engine::SeededRandom chance(7);
    constexpr OPERATION operations[] = {REPLACE, CLEAR, DELETE, ADD, DELETE_AND_ADD};
    int refused = 0;
    constexpr int times = 5000;
    for (int i = 0; i < times; i++) {
        std::vector<SchemaChange> changes;
        for (int count = chance.Range(1, 4); count > 0; count--) {
            // With so few ids the sets often name parts that are unknown, known or of the other
            // kind, and circles come up, too.
            SchemaChange change{.refId = chance.Range(0, 7),
                                .operation = operations[chance.Range(0, 5)]};
            change.index = chance.Range(-1, 4);
            if (chance.Range(0, 2) == 0)
                change.field = std::string(1, char('a' + chance.Range(0, 3)));
            if (chance.Range(0, 3) > 0) {
                change.value = Child{chance.Range(0, 7), chance.Range(0, 2) == 0};
            } else {
                change.value = 1.0;
            }
            changes.push_back(change);
        }
        const std::string before = Written(state.Root());
        // About one set in ten is taken as a whole description, which puts the deletions that
        // Renew works out to the test as well.
        const bool isRenewal = chance.Range(0, 10) == 0;
        const auto result = isRenewal ? state.Renew(changes) : state.Decode(changes);
        const std::string after = Written(state.Root());
        // Must hold for sets that were taken, too; comparing with the tree before says nothing
        // about those.
        ASSERT_FALSE(after.contains("circle"));
        if (!result) {
            refused++;
            ASSERT_EQ(after, before) << result.Error().text;
        }
    }
    // Both outcomes have to be common, here between 500 and 4,500 of 5,000. Otherwise the checks
    // above would hardly have tried one of them.
    EXPECT_GT(refused, times / 10);
    EXPECT_LT(refused, times * 9 / 10);
}

TEST(RoomSyncClientBase, ComesBackWithItsSession) {
    struct Gateway : IGateway {
        std::string asked;
        engine::Answer<engine::Shared<Room>> CreateMatchMakeRequest(
            const std::string& method, const std::string& room, const engine::Json& options,
            const Headers& headers) override {
            // Puts all four arguments into one text, so a single comparison shows that each has
            // arrived. `at` throws if the header wasn't passed on.
            asked = method + "/" + room + options.Write() + headers.at("token");
            return engine::Answer<engine::Shared<Room>>(engine::Make<Room>());
        }
    };
    engine::TestWorld world;
    Gateway gateway;
    // Keeps only a reference, so the gateway is declared first and outlives it.
    RoomSyncClientBase client(gateway);
    EXPECT_TRUE(client.Reconnect("r1", "s1", "app", {{"token", "t"}}).Ready());
    EXPECT_EQ(gateway.asked, R"(joinById/r1{"sessionId":"s1","applicationId":"app"}t)");
}

}  // namespace
}  // namespace QUVELO::Multiplay
