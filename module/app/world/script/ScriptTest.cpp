#include "module/app/world/quest/WorldQuestManager.h"
#include "module/app/world/screen/WorldButtonBind.h"
#include "module/app/world/script/ActionBase.h"
#include "module/app/world/script/ActionParameter.h"
#include "module/app/world/script/Conditions.h"
#include "module/app/world/script/DoAction.h"
#include "module/app/world/testing/MapTest.h"

namespace QuveloWorld {

namespace {

/// What actions of tests have done.
engine::Global<std::string> told;

}  // namespace

/// Writes down its text.
class ActionTell : public ActionBase {
public:
    StringValue text;
    void Do(const ActionRun& run) override {
        *told += text.Get() + (run.parameter == run.owner ? " " : "(" + run.parameter->name + ") ");
    }
};
}  // namespace QuveloWorld

ENGINE_COMPONENT(QuveloWorld::ActionTell, "QuveloWorld.ActionTell", text)

namespace QuveloWorld {
namespace {

using Lines = std::vector<std::string>;
using engine::Make;

class ScriptTest : public MapTest {
protected:
    std::string Told() { return std::exchange(*told, {}); }
    template <typename T>
    static engine::Shared<T> Named(const std::string& name) {
        auto variable = Make<T>();
        variable->name = name;
        return variable;
    }
};

TEST_F(ScriptTest, ABannerShowsWhileTwoStandOnThePlaza) {
    auto& map = PlaceText(R"({
        "name": "Plaza",
        "data": {"TwoAreHere": {"type": "ConditionUserCountOnArea", "usersOnAreaName": "Square",
                                "compareOperator": "GREATER_THAN_OR_EQUAL_TO", "userCount": 2}},
        "children": [
            {"name": "Square", "components": [{"type": "Collider", "size": [4, 4, 4]}, {"type": "WorldTriggerArea"}]},
            {"name": "Banner"},
            {"name": "Greeting", "components": [{
                "type": "DoAction", "parameter": "../Banner", "conditions": [{"value": "TwoAreHere"}],
                "ifTrue": [{"type": "ActionSetActive", "active": true}],
                "ifFalse": [{"type": "ActionSetActive", "active": false}]}]}]})");
    auto& banner = *map.Child("Banner");
    Begin();
    Come("me");
    EXPECT_FALSE(banner.Active());
    Come("ann", {9, 0, 0});
    Walk("ann", {1, 0, 0});
    EXPECT_TRUE(banner.Active());
    Leave("ann");
    EXPECT_FALSE(banner.Active());
    map.Child("Greeting")->SetActive(false);
    Come("ann");
    world.Run(0.1);
    EXPECT_FALSE(banner.Active());
    map.Child("Greeting")->SetActive(true);
    EXPECT_TRUE(banner.Active());
}

TEST_F(ScriptTest, AScriptStopsAfterTheAnswerThatItWaitedFor) {
    using Option = DoAction::WATCHING_OPTION;
    struct Row {
        Option option;
        bool watches;
        std::string expected;
    } rows[] = {{Option::ALWAYS, true, "no yes no yes "},
                {Option::ONCE_TRUE, true, "no yes "},
                {Option::ONCE_FALSE, true, "no "},
                {Option::ALWAYS, false, "no "}};
    for (const Row& row : rows) {
        auto lit = Named<BoolVariable>("lit");
        auto& script = world.Create("Script");
        script.Add<DoAction>([&](DoAction& action) {
            auto tell = [](const char* text) {
                auto made = Make<ActionTell>();
                made->text = std::string(text);
                return made;
            };
            action.watchingChanges = row.watches;
            action.watchingChangesOption = row.option;
            action.conditions = {{.value = lit}};
            action.ifTrue = {tell("yes")};
            action.ifFalse = {nullptr, tell("no")};
        });
        for (bool value : {true, false, true}) lit->SetValue(value);
        EXPECT_EQ(Told(), row.expected);
        DestroyNow(script);
        lit->SetValue(false);
        EXPECT_EQ(Told(), "");
    }
}

TEST_F(ScriptTest, AnActionThatWaitsAsksItsConditionsThenAndOnlyOnceForEachOwner) {
    auto& map = PlaceText(R"({"data": {"Later": {"type": "ActionConditionalAction", "delayTime": 2,
        "ifTrue": [{"type": "ActionTell", "text": "later"}]}}, "components": [{"type": "DoAction", "ifTrue": ["Later"]}]})");
    auto& later = *map.Get<DoAction>()->ifTrue.front();
    auto& other = world.Create("Other");
    world.Run(1);
    later.Do({map, map});
    later.Do({other, map});
    world.Run(1.9);
    EXPECT_EQ(Told(), "");
    world.Run(0.2);
    EXPECT_EQ(Told(), "later later() ");
}

TEST_F(ScriptTest, ScriptsThatCallThemselvesStop) {
    PlaceText(R"({"data": {"Lit": {"type": "BoolVariable"},
        "On": {"type": "ActionAssignBool", "boolValue": "Lit", "newValue": true},
        "Off": {"type": "ActionAssignBool", "boolValue": "Lit", "newValue": false},
        "Tell": {"type": "ActionTell", "text": "x"}},
        "components": [{"type": "DoAction", "conditions": [{"value": "Lit"}], "ifTrue": ["Tell", "Off"], "ifFalse": ["Tell", "On"]}]})");
    EXPECT_EQ(Told().size(), 2 * 32U);
}

TEST_F(ScriptTest, ConditionsAnswerWhatIsTrueNow) {
    auto& map = PlaceText(R"({"data": {
            "Score": {"type": "IntVariable"}, "Limit": {"type": "IntVariable", "initialValue": 3},
            "Name": {"type": "StringVariable", "initialValue": "Abc"},
            "Below": {"type": "ConditionInteger", "useInitialValue": false, "integerValue1": "Score",
                      "compareOperator": "LESS_THAN", "integerValue2": {"value": "Limit"}},
            "BelowLater": {"type": "ConditionInteger", "integerValue1": "Score", "compareOperator": "LESS_THAN",
                           "integerValue2": {"value": "Limit"}},
            "Same": {"type": "ConditionString", "stringValue1": "Name", "stringValue2": "Abc"},
            "Here": {"type": "ConditionRegion"}, "There": {"type": "ConditionRegion", "region": "China"}},
        "components": [{"type": "DoAction", "conditions": [
            {"value": "Below"}, {"value": "BelowLater"}, {"value": "Same"}, {"value": "Here"}, {"value": "There"}]}]})");
    auto& conditions = map.Get<DoAction>()->conditions;
    auto answers = [&] {
        std::string text;
        for (const auto& condition : conditions) text += condition.value->value() ? "1" : "0";
        return text;
    };
    EXPECT_EQ(answers(), "10110");
    auto below = dynamic_cast<ConditionInteger*>(conditions[0].value.Get());
    below->integerValue1->SetValue(2);
    EXPECT_EQ(answers(), "11110");
    below->integerValue2.value->SetValue(2);
    EXPECT_EQ(answers(), "00110");
}

}  // namespace
}  // namespace QuveloWorld
