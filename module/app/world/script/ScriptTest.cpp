/*
 * Checks scripts by their effects in a running world: maps are placed from text or built by hand,
 * users come, walk and tap, variables change. The effects show in which objects are active, in
 * values, and in the text that ActionTell adds to a shared string. Told() hands out that string
 * and empties it, so each expectation covers only what has happened since the last call, and the
 * order of the calls matters.
 */
#include "module/app/master-data/testing/WithTables.h"
#include "module/app/state/VariableSetters.h"
#include "module/app/world/area/show/WorldMapUI.h"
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
    // Adds the parameter's name in brackets if it isn't the owner: "later " for its own object,
    // "later() " for another one without a name.
    void Do(const ActionRun& run) override {
        *told += text.Get() + (run.parameter == run.owner ? " " : "(" + run.parameter->name + ") ");
    }
};
}  // namespace QuveloWorld

// Makes the type known by name, so that the maps' text below can use it.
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
    // Ann arrives outside the square, which is 4 wide, so the banner waits for her walk and not
    // for her coming.
    Come("ann", {9, 0, 0});
    Walk("ann", {1, 0, 0});
    EXPECT_TRUE(banner.Active());
    Leave("ann");
    EXPECT_FALSE(banner.Active());
    // A script that is switched off must miss Ann's return; switched on again, it must answer at
    // once for how things stand, without a step of the world.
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
            // A change of what stands there twice is one change.
            action.conditions = {{.value = lit},
                                 {.opeator = ActionSystemCommon::OPERATOR::AND, .value = lit}};
            action.ifTrue = {tell("yes")};
            // The empty entry must be passed over without stopping the one behind it.
            action.ifFalse = {nullptr, tell("no")};
        });
        // The world takes no step here, so the scripts have to answer within SetValue.
        for (bool value : {true, false, true}) lit->SetValue(value);
        EXPECT_EQ(Told(), row.expected);
        DestroyNow(script);
        // A real change from true to false, which the script of the ALWAYS row would answer with
        // "no " if it still listened.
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
    // The script itself began the 2 s wait at the start. This call for the same owner, 1 s later,
    // must replace that wait; the next one has another owner and gets its own.
    later.Do({map, map});
    later.Do({other, map});
    // Now at 2.9 s: the first wait would have spoken at 2 s if it hadn't been replaced. Both new
    // ones are due at 3 s.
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
    // Each answer flips Lit and so calls the script again from within. One run writes "x ", two
    // characters, so the chain is cut after 32 runs.
    EXPECT_EQ(Told().size(), 2 * 32U);
    // Each call makes three more.
    PlaceText(R"({"data": {"Lit": {"type": "BoolVariable"},
        "On": {"type": "ActionAssignBool", "boolValue": "Lit", "newValue": true},
        "Off": {"type": "ActionAssignBool", "boolValue": "Lit", "newValue": false},
        "Tell": {"type": "ActionTell", "text": "x"}},
        "components": [{"type": "DoAction", "conditions": [{"value": "Lit"}],
                        "ifTrue": ["Tell", "Off", "On", "Off"], "ifFalse": ["Tell", "On", "Off", "On"]}]})");
    // A limit on depth alone wouldn't do: three calls from each of 32 levels would practically
    // never end. Fewer than 10,000 characters means fewer than 5,000 runs.
    EXPECT_LT(Told().size(), 10'000U);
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
    // One digit for each condition in the order of the list. Score 0 is below 3, but BelowLater,
    // which leaves useInitialValue at its default, says no until a value changes.
    EXPECT_EQ(answers(), "10110");
    auto below = dynamic_cast<ConditionInteger*>(conditions[0].value.Get());
    below->integerValue1->SetValue(2);
    // 2 is still below 3, and the change has made BelowLater work out its answer as well.
    EXPECT_EQ(answers(), "11110");
    below->integerValue2.value->SetValue(2);
    // 2 isn't below 2. The change came from the limit this time, so the conditions must listen to
    // both sides.
    EXPECT_EQ(answers(), "00110");
}

TEST_F(ScriptTest, ABoardShowsTheScoreThatAScriptHasPutBack) {
    auto& map = PlaceText(R"({"data": {
            "Score": {"type": "IntVariable"},
            "IsFull": {"type": "ConditionInteger", "integerValue1": "Score", "integerValue2": 10}},
        "components": [
            {"type": "WorldMapDisplayTSShop"}, {"type": "IntVariableSetter", "value": "Score"},
            {"type": "DoAction", "conditions": [{"value": "IsFull"}],
             "ifTrue": [{"type": "ActionAssignInteger", "integerValue": "Score", "newValue": 1}]}],
        "on": {"IntVariableSetter.target": ["#WorldMapDisplayTSShop", "SetScore"]}})");
    auto score = map.Get<VezeZurozu::Net::IntVariableSetter>()->value;
    score->SetValue(10);
    // The script answers the 10 by writing 1 while the 10 is still being announced.
    EXPECT_EQ(score->value(), 1);
    // The board must end with the inner change; if the announcement of the 10 reached it last, it
    // would show 10.
    EXPECT_EQ(map.Get<WorldMapDisplayTSShop>()->data.score, 1);
}

TEST_F(ScriptTest, QuestsOfTheDayCountAlsoWhereThoseOfTheMapCanNotBeHad) {
    MasterData::WithTables tables{{"Quest", "QuestAction", "QuestGroup", "AchievementGroup"}};
    server.Answer(QWorld::GetQuest, [](const auto&) {
        qwpb::ResGetQuest day;
        day.set_timeexpire(1e10);
        day.set_questgroupid("daily");
        qwcommonpb::Quest& hello = *day.add_quest();
        hello.set_questid("quest_hello");
        hello.set_cnt(3);
        return day;
    });
    auto& quests = scene.Add<WorldQuestManager>();
    Begin();
    Come("me");
    quests.SetAchievements({.category = "elsewhere"});
    // Turns down the request for the map's quests, so that only the quests of the day are there to
    // be asked about.
    Refuse("10001");
    world.Run(0.1);
    EXPECT_FALSE(quests.IsAchieveLoaded());
    auto cleared = Named<ConditionQuests>("cleared");
    cleared->quests = {"quest_hello"};
    EXPECT_TRUE(cleared->value());
}

TEST_F(ScriptTest, WhatAQuestHasJustDoneIsKnownAlsoToWhoAsksLater) {
    auto& quests = scene.Add<WorldQuestManager>();
    Begin();
    quests.OnRefresh.Raise("clear", "dance");
    auto just = Named<ConditionQuestJust>("just");
    just->quest = "dance";
    // The condition was made after the event and isn't registered yet, so the answer has to come
    // from what the manager remembers.
    EXPECT_TRUE(just->value());
    just->Register();
    EXPECT_TRUE(just->value());
    just->OnChanged.Add(scene, [](bool now) { *told += now ? "yes " : "no "; });
    quests.OnRefresh.Raise("reward", "dance");
    quests.OnRefresh.Raise("clear", "swim");
    quests.OnRefresh.Raise("clear", "dance");
    // Neither the reward nor the other quest matches, yet "no" comes once: only a change of the
    // answer is told, not each refresh.
    EXPECT_EQ(Told(), "no yes ");
    just->Unregister();
}

TEST_F(ScriptTest, ATapRunsWhatChanceChoosesUntilItIsOver) {
    auto& corner = *Place("Surprise");
    auto& open = *corner.Child("Open");
    auto seen = [&] {
        int count = 0;
        // Counts instead of naming one, since chance decides which of the three appears.
        for (const char* name : {"Rose", "Lemon", "Sky"}) count += corner.Child(name)->Active();
        return count;
    };
    Begin();
    Come("me", {9, 0, 0});
    world.Run(0.1);
    // From 9 away the icon can't be tapped.
    EXPECT_FALSE(Tap(open));
    Walk("me", {0, 0, 2.2F});
    EXPECT_TRUE(corner.Child("CarpetLight")->Active());
    EXPECT_EQ(seen(), 0);
    EXPECT_TRUE(Tap(open));
    EXPECT_EQ(seen(), 1);
    world.Run(3);
    // A second tap, 3 s after the first, must replace what was chosen and start its time anew. If
    // the first tap's time still ran, nothing would be seen 3 s from now; 4.1 s after this tap it
    // must be over.
    EXPECT_TRUE(Tap(open));
    world.Run(3);
    EXPECT_EQ(seen(), 1);
    world.Run(1.1);
    EXPECT_EQ(seen(), 0);
    Walk("me", {9, 0, 0});
    EXPECT_FALSE(corner.Child("CarpetLight")->Active());
}

TEST_F(ScriptTest, AZoneActsOnWhoStaysAndAgainAfterItWasSwitchedOff) {
    auto place = [](const char* more) -> engine::SceneObject& {
        return PlaceText(
            std::string(R"({"components": [{"type": "Collider", "kind": "Sphere", "radius": 2},
            {"type": "DoActionOnTriggerArea", "minStayTime": 1, "buttonLockTime": 1,
             "actions": [{"type": "ActionTell", "text": "in"}], "actionsOutOfTrigger": [{"type": "ActionTell", "text": "out"}])") +
            more + "}]}");
    };
    auto& zone = place(R"(, "showIcon": false)");
    Begin();
    Come("me", {9, 0, 0});
    world.Run(0.1);
    Walk("me", {1, 0, 0});
    world.Run(0.5);
    Walk("me", {9, 0, 0});
    // Half a second is less than minStayTime, so "in" never came, but the actions for leaving run
    // all the same.
    EXPECT_EQ(Told(), "out ");
    Walk("me", {1, 0, 0});
    world.Run(1);
    EXPECT_EQ(Told(), "in ");
    // Switching the zone off counts as leaving; switched on again, the user who still stands there
    // has to stay the full second once more.
    zone.SetActive(false);
    EXPECT_EQ(Told(), "out ");
    zone.SetActive(true);
    world.Run(1.2);
    EXPECT_EQ(Told(), "in ");
    DestroyNow(zone);
    // Drops whatever ending the zone has written, so that it can't mix with the next part.
    Told();

    // With an icon the actions wait for the tap, and leaving ends nothing.
    auto& bell = place("");
    world.Run(1.2);
    EXPECT_EQ(Told(), "");
    EXPECT_TRUE(Tap(bell));
    // This tap falls into the lock of 1 s: it still counts as having hit the icon, but runs
    // nothing, so "in " comes once.
    EXPECT_TRUE(Tap(bell));
    EXPECT_EQ(Told(), "in ");
    Walk("me", {9, 0, 0});
    EXPECT_EQ(Told(), "");
    Walk("me", {1, 0, 0});
    world.Run(1);
    EXPECT_TRUE(Tap(bell));
    EXPECT_EQ(Told(), "in ");
    // After a tap on an icon, switching off is what brings the actions for the end, since walking
    // away brought none.
    bell.SetActive(false);
    EXPECT_EQ(Told(), "out ");
}

TEST_F(ScriptTest, AMapTakesOverAButtonUntilItsScriptEnds) {
    auto overriding = [](const char* text, const char* blocks) {
        return engine::Ref(PlaceText(
            std::string(R"({"components": [{"type": "DoButtonOverrides", "settings": [
                {"type": "SHOP", "blockDefaultAction": )") +
            blocks + R"(, "actions": [{"type": "ActionTell", "text": ")" + text + "\"}]}]}]}"));
    };
    auto& button = world.Create("Shop").Add<WorldButtonBind>();
    WorldButtonBind::Pressed("Shop").Add(button, [] { *told += "shop "; });
    auto press = [&] {
        button.Press();
        // Longer than the default lock of 0.6 s, so the next press finds the button free.
        world.Run(0.7);
        return Told();
    };
    auto first = overriding("first", "true");
    auto second = overriding("second", "false");
    // Both override SHOP; the one that came first wins, and it holds back the button's own "shop".
    EXPECT_EQ(press(), "first ");
    DestroyNow(*first);
    EXPECT_EQ(press(), "second shop ");
    button.Press();
    button.Press();
    // Three presses in a row, of which the last two fall into the lock: they run neither the
    // override nor the button's own action.
    EXPECT_EQ(press(), "second shop ");
    button.Press();
    // Ends the override while its lock still runs. The lock must go with it, so that the next
    // press gives a plain "shop " at once.
    DestroyNow(*second);
    EXPECT_EQ(press(), "second shop shop ");
}

}  // namespace
}  // namespace QuveloWorld
