/*
 * Checks variables that are loaded from small JSON files, as well as the preferences behind them.
 * The fixture writes a file into a test world's folder, loads it by its path and lets listeners
 * add what they hear to one shared text. The cases set values and compare that text, the values
 * and the preferences: for changes, namesakes, reloading, the end of a world, conditions and
 * variables that follow others.
 */
#include "module/app/state/SharedVariable.h"

#include <gtest/gtest.h>

#include <cmath>

#include "engine/assets/Resources.h"
#include "engine/base/Files.h"
#include "engine/scene/Scenes.h"
#include "engine/testing/TestWorld.h"
#include "module/QUVELO.Common/settings/NativePreference.h"
#include "module/app/state/MultiBoolVariable.h"

namespace VezeZurozu::Net {
namespace {

class VariablesTest : public testing::Test {
protected:
    // Load relies on this: it writes into the same folder that resources are read from.
    VariablesTest() { engine::Resources::SetFolder(world.Folder()); }

    // The file gets the ending ".data", which the path given to Resources goes without.
    template <typename T>
    engine::Shared<T> Load(const std::string& path, std::string_view json) {
        EXPECT_TRUE(engine::Files::Write(world.Folder() / (path + ".data"), json));
        return engine::Resources::Load<T>(path);
    }
    // Adds the name with "+" for true or a number other than zero, else with "-", so the text
    // shows the order of the calls too.
    template <typename T>
    void Hear(T& variable, const std::string& who) {
        variable.OnChanged.Add(engine::Always(), [this, who](const auto& value) {
            story += who + (value ? "+" : "-") + " ";
        });
    }
    // Empties the text as well, so each check sees only what came since the last one.
    std::string Told() { return std::exchange(story, ""); }

    engine::TestWorld world;
    std::string story;
};

TEST_F(VariablesTest, TellChangesOnly) {
    auto flag = Load<BoolVariable>("Flag", R"({"type": "BoolVariable", "initialValue": true})");
    Hear(*flag, "flag");
    EXPECT_TRUE(flag->value());
    EXPECT_FALSE(flag->SetValue(true));
    EXPECT_EQ(Told(), "");
    // The same value again, yet this one is told: it is the "flag+" below.
    flag->ForceValue(true);
    EXPECT_TRUE(flag->SetValue(false));
    EXPECT_EQ(Told(), "flag+ flag- ");
    // Maps keep what they were saved with.
    const char* saved = R"({"type": "IntVariable", "useInitialValue": false, "savedValue": 5})";
    // The file turns the initial value off, so OnEnable begins with savedValue.
    EXPECT_EQ(Load<IntVariable>("Saved", saved)->value(), 5);

    auto number = engine::Make<FloatVariable>();
    EXPECT_TRUE(number->SetValue(NAN));
    // The second NaN is no change, although NaN == NaN is false.
    EXPECT_FALSE(number->SetValue(NAN));
}

// The folder isn't part of the name, so "a/Flag" and "b/Flag" share one key. The third has the
// default mode INSTANCE and the fourth another type, so neither takes part.
TEST_F(VariablesTest, StoredOnesOfOneNameAndTypeAreOneValue) {
    const char* normal = R"({"type": "BoolVariable", "mode": "NORMAL"})";
    auto a = Load<BoolVariable>("a/Flag", normal);
    auto b = Load<BoolVariable>("b/Flag", normal);
    auto own = Load<BoolVariable>("c/Flag", R"({"type": "BoolVariable"})");
    auto number = Load<IntVariable>("d/Flag", R"({"type": "IntVariable", "mode": "NORMAL"})");
    Hear(*a, "a");
    Hear(*b, "b");
    Hear(*own, "own");
    Hear(*number, "number");
    b->SetValue(true);
    // The one that was set tells first, then its namesakes.
    EXPECT_EQ(Told(), "b+ a+ ");
    EXPECT_TRUE(a->value());
    EXPECT_EQ(NativePreference::GetInt("#GCN.SV.Boolean.Flag#"), 1);
    EXPECT_FALSE(own->value() || number->value());
}

TEST_F(VariablesTest, AStoredValueCountsInPlaceOfTheInitialOne) {
    const char* files[] = {
        R"({"type": "IntVariable", "initialValue": 7, "savePermanent": true})",
        R"({"type": "StringVariable", "initialValue": "a", "mode": "PERMANT"})",
        R"({"type": "Vector2Variable", "initialValue": [1, 2], "mode": "PERMANT"})"};
    // Neither number would survive being written with one decimal.
    const engine::Vector2 exact(0.1234567F, -1e-7F);
    {
        // The handles end with this block, so the loads after it have to go by the files and the
        // preferences.
        auto number = Load<IntVariable>("Number", files[0]);
        auto text = Load<StringVariable>("Text", files[1]);
        auto place = Load<Vector2Variable>("Place", files[2]);
        EXPECT_EQ(number->value(), 7);
        EXPECT_EQ(place->value(), engine::Vector2(1, 2));
        number->SetValue(-3);
        text->SetValue("");
        place->SetValue(exact);
    }
    EXPECT_EQ(Load<IntVariable>("Number", files[0])->value(), -3);
    EXPECT_EQ(Load<StringVariable>("Text", files[1])->value(), "");
    EXPECT_EQ(Load<Vector2Variable>("Place", files[2])->value(), exact);
    // The second part is no number, so the whole text is refused and the initial (1, 2) stands.
    NativePreference::SetString("#GCN.SV.Vector2.Place#", "(1.0, broken)");
    EXPECT_EQ(Load<Vector2Variable>("Place", files[2])->value(), engine::Vector2(1, 2));
}

TEST_F(VariablesTest, LeavingAWorldResetsThem) {
    struct Row {
        const char* name;
        const char* fields;
        // What the variable holds after the world was left.
        bool value;
        /// What the preferences hold afterwards; -1: nothing.
        int stored;
    };
    // "Saved" is stored despite its mode INSTANCE and so ends with a 0 in the preferences, while
    // "Plain" never gets there. "Plain" also ends as false, because its initial value is turned
    // off.
    const Row rows[] = {
        {"Normal", R"("mode": "NORMAL", "initialValue": true)", true, -1},
        {"Permanent", R"("mode": "PERMANT", "initialValue": true)", true, 1},
        {"Saved", R"("savePermanent": true)", false, 0},
        {"Plain", R"("useInitialValue": false, "initialValue": true)", false, -1},
        {"Kept", R"("isKept": true, "mode": "PERMANT", "initialValue": true)", false, 0}};
    std::vector<engine::Shared<BoolVariable>> all;
    for (const Row& row : rows) {
        all.push_back(Load<BoolVariable>(
            row.name, std::string(R"({"type": "BoolVariable", )") + row.fields + "}"));
        // Each starts from the opposite of its row, so that a reset has something to change. The
        // listeners come afterwards and don't hear it.
        all.back()->ForceValue(!row.value);
        Hear(*all.back(), row.name);
    }
    // "Kept" was just forced to true, which is its initial value; false shows that no reset
    // touched it.
    all.back()->SetValue(false);
    Told();
    // No world has this name, so the first variable keeps its forced false.
    engine::Scenes::Unloaded().Raise("Home");
    EXPECT_FALSE(all[0]->value());
    engine::Scenes::Unloaded().Raise("WorldLoad");
    for (size_t i = 0; i < all.size(); ++i) {
        SCOPED_TRACE(rows[i].name);
        EXPECT_EQ(all[i]->value(), rows[i].value);
        // The -1 is what comes back when there is no key.
        EXPECT_EQ(NativePreference::GetInt(all[i]->KEY(), -1), rows[i].stored);
        all[i]->SetValue(!rows[i].value);
    }
    // Each was changed once more in the loop, but only the kept one still has its listener.
    EXPECT_EQ(Told(), "Kept+ ");
}

TEST_F(VariablesTest, ConditionsAreReadFromLeftToRight) {
    Load<BoolVariable>("Off", R"({"type": "BoolVariable"})");
    auto on = Load<BoolVariable>("On", R"({"type": "BoolVariable", "initialValue": true})");
    struct Row {
        const char* conditions;
        bool answer;
        const char* text;
    };
    // In the third row (On OR On) AND Off is false; if AND bound more tightly, On OR (On AND Off)
    // would be true. In the fourth, the condition without an operator forgets the false before it,
    // and NOT Off makes it true; it has no word of its own, hence "OffNOT Off". The last has a
    // condition without a value and an operator that doesn't exist, and still comes to true.
    const Row rows[] = {
        {"", true, ""},
        {R"({"value": "Off"}, {"opeator": "OR", "value": "On"})", true, "Off OR On"},
        {R"({"value": "On"}, {"opeator": "OR", "value": "On"}, {"opeator": "AND", "value": "Off"})",
         false, "On OR On AND Off"},
        {R"({"value": "Off"}, {"opeator": "AND", "value": "Off"}, {"value": "Off", "invertValue": true})",
         true, "Off AND OffNOT Off"},
        {R"({"opeator": "AND"}, {"opeator": 77, "value": "Off"})", true, "Off"},
    };
    // Gives each row its own file, "All1" and so on, so that none meets the conditions of another.
    int number = 0;
    for (const Row& row : rows) {
        auto all = Load<MultiBoolVariable>(
            "All" + std::to_string(++number),
            std::string(R"({"type": "MultiBoolVariable", "conditions": [)") + row.conditions +
                "]}");
        EXPECT_EQ(all->value(), row.answer) << row.text;
        EXPECT_EQ(all->debugString(), row.text);
    }
}

TEST_F(VariablesTest, FollowOthersWhileSomebodyGoesByThem) {
    auto inner = Load<MultiBoolVariable>("Inner", R"({"type": "MultiBoolVariable",
        "data": {"A": {"type": "BoolVariable"}}, "conditions": [{"value": "A"}]})");
    auto outer = Load<MultiBoolVariable>("Outer", R"({"type": "MultiBoolVariable",
        "conditions": [{"value": "Inner", "invertValue": true}]})");
    // A is defined inside Inner's file, so it is reached through the condition.
    engine::Shared<BoolVariable> a = inner->conditions[0].value;
    Hear(*outer, "outer");
    a->SetValue(true);
    // Without a registration outer doesn't listen, yet asking it below still gives the right
    // answer: A is true, so is Inner, and outer inverts that.
    EXPECT_EQ(Told(), "");
    EXPECT_FALSE(outer->value());

    outer->Register();
    // The second registration keeps outer following after the single Unregister below.
    outer->Register();
    a->SetValue(false);
    outer->Unregister();
    // Asks for the value in the midst of a change, which mustn't use the change up: outer still
    // has to tell "outer-".
    a->OnChanged.Add(engine::Always(), [&](bool) { outer->value(); });
    a->SetValue(true);
    EXPECT_EQ(Told(), "outer+ outer- ");

    // Who outlives a world hears the others of the next one.
    SharedVariableBase::ResetAll();
    // The reset dropped this listener too, so it is added anew; outer's registration outlasted the
    // reset and needs no renewal.
    Hear(*outer, "outer");
    a->SetValue(true);
    EXPECT_EQ(Told(), "outer- ");
    // Gives back the last registration, so the next change of A isn't heard.
    outer->Unregister();
    a->SetValue(false);
    EXPECT_EQ(Told(), "");
}

}  // namespace
}  // namespace VezeZurozu::Net
