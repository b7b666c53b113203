/*
 * Writes small JSON templates, scenes and data assets to disk, loads them through Resources and
 * Scenes, and checks the objects that come out. The test classes push a line into one shared list
 * from their hooks, so a test can compare which hooks ran and in what order. Told() hands over
 * that list and empties it, so each comparison covers only what happened since the last one. Error
 * messages a test counts on are given to world.Expect before the call that causes them.
 */
#include "engine/scene/Template.h"

#include <gtest/gtest.h>

#include "engine/assets/Resources.h"
#include "engine/base/Files.h"
#include "engine/base/Format.h"
#include "engine/base/Record.h"
#include "engine/scene/DataAsset.h"
#include "engine/scene/Layer.h"
#include "engine/testing/TestWorld.h"

namespace engine {
namespace {

std::vector<std::string> story;

class Bell : public Component {
public:
    Event<int> rung;
    int tone = 1;
    void OnCreate() override { story.push_back(Object().name + " created"); }
    void OnEnable() override { story.push_back(Object().name + " enabled"); }
};

class Ringer : public Component {
public:
    Ref<Bell> bell;
    std::vector<Ref<SceneObject>> others;
    Color color;
    std::string text = "none";
    void OnRung(int tone) { story.push_back("rung " + std::to_string(tone)); }
};

// OnEnable tells the asset's name, but OnDisable a fixed text, so a story shows how many assets
// ended and not which.
class Rules : public DataAsset {
public:
    int limit = 0;
    Shared<Rules> base;
    std::vector<Shared<Rules>> more;
    Ref<SceneObject> place;
    void OnEnable() override { story.push_back(name + " on"); }
    void OnDisable() override { story.push_back("rules off"); }
};

// OnCreate reads through `rules` without a null check, so the field must be filled before the hook
// runs. Each NeedsRules component in the files below therefore names its rules.
class NeedsRules : public Component {
public:
    Shared<Rules> rules;
    void OnCreate() override { story.push_back("limit " + std::to_string(rules->limit)); }
};

}  // namespace
}  // namespace engine

// The names after the string are the fields that files may set by key. Files and Add() find a
// class by the full "Test.Bell" or by "Bell" alone. ENGINE_CALLS does the same for methods, so
// that an "on" entry can name OnRung.
ENGINE_COMPONENT(engine::Bell, "Test.Bell", rung, tone)
ENGINE_COMPONENT(engine::Ringer, "Test.Ringer", bell, others, color, text)
ENGINE_CALLS(engine::Ringer, OnRung)
ENGINE_COMPONENT(engine::Rules, "Test.Rules", limit, base, more, place)
ENGINE_COMPONENT(engine::NeedsRules, "Test.NeedsRules", rules)

namespace engine {
namespace {

class ContentTest : public testing::Test {
protected:
    // `world` is a member, so it is already built when this body asks for its folder. `story` is a
    // global and outlives a test, so lines left by an earlier one must go.
    ContentTest() {
        Resources::SetFolder(world.Folder());
        story.clear();
    }
    // A failed ASSERT_TRUE returns from this helper only and the test goes on. The macro also
    // needs the function to return void.
    void Write(const std::string& path, std::string_view text) {
        ASSERT_TRUE(Files::Write(world.Folder() / path, text));
    }
    static std::vector<std::string> Told() { return std::exchange(story, {}); }

    TestWorld world;
};
using Story = std::vector<std::string>;

TEST_F(ContentTest, LivingObjectsGetComponentsByTheirClasssName) {
    SceneObject& tower = world.Create("Tower");
    Component* bell =
        tower.Add("Bell", [](Component& added) { dynamic_cast<Bell&>(added).tone = 3; });
    EXPECT_EQ(tower.Get<Bell>(), bell);
    EXPECT_EQ(tower.Get<Bell>()->tone, 3);
    // The extra parentheses are needed: the preprocessor would take the comma inside the braces as
    // one between macro arguments.
    EXPECT_EQ(Told(), (Story{"Tower created", "Tower enabled"}));
    // Rules is registered, but as a data asset and not a component, so it gets the same null as an
    // unknown name.
    EXPECT_EQ(tower.Add("Rules"), nullptr);
    EXPECT_EQ(tower.Add("Nonsense"), nullptr);
}

TEST_F(ContentTest, ACopysLinksAndEventsStayInsideTheCopy) {
    // Paths start at the object that holds them, and "#" picks a component there. From Tower,
    // "Top/Bell#Bell" goes down two levels; from the inner Bell, "../..#Ringer" climbs two levels
    // back to Tower.
    Write("Tower.template", R"({
        "name": "Tower", "tag": "high", "at": [0, 2, 0],
        "components": [{"type": "Ringer", "bell": "Top/Bell#Bell", "others": ["Top", "Top/Bell"],
                        "color": "#FF0000"}],
        "children": [{"name": "Top", "active": false, "children": [
            {"name": "Bell", "components": [{"type": "Test.Bell", "tone": 3}],
             "on": {"Bell.rung": ["../..#Ringer", "OnRung"]}}]}]})");
    // "set" changes fields of this one use of Tower, even deep inside it: A's bell gets tone 5,
    // while the second use keeps the 3 from the file.
    Write("Two.template", R"({
        "name": "Two", "children": [
            {"from": "Tower", "name": "A", "set": {"Ringer.text": "a", "Top/Bell#Bell.tone": 5}},
            {"from": "Tower"}]})");
    auto two = Resources::Load<Template>("Two");
    ASSERT_TRUE(two);
    // Loading alone runs no hooks. The copy made next is silent too, because both bells sit below
    // a "Top" that is inactive.
    EXPECT_EQ(Told(), Story{});
    SceneObject& copy = Instantiate(*two);
    SceneObject& a = copy.Child(0);
    auto& ringer = *a.Get<Ringer>();
    EXPECT_EQ(a.name, "A");
    EXPECT_EQ(a.tag, "high");
    EXPECT_EQ(a.LocalPosition(), Vector3(0, 2, 0));
    EXPECT_EQ(ringer.text, "a");
    EXPECT_EQ(ringer.color, (Color{1, 0, 0, 1}));
    EXPECT_EQ(ringer.bell->tone, 5);
    EXPECT_EQ(ringer.others[1], Ref(ringer.bell->Object()));
    EXPECT_EQ(copy.Child(1).Get<Ringer>()->bell->tone, 3);
    a.Child("Top")->SetActive(true);
    // Only A's "Top" was switched on, so the bell of the second Tower adds nothing here.
    EXPECT_EQ(Told(), (Story{"Bell created", "Bell enabled"}));
    ringer.bell->rung.Raise(7);
    EXPECT_EQ(Told(), Story{"rung 7"});
}

TEST_F(ContentTest, MistakesAreToldWithTheirPath) {
    Write("Bad.template",
          R"({"name": "Bad", "colour": 1, "components": [{"type": "Bel"}], "children": [
        {"name": "Far", "at": [0, 1e39, 0]}, {"name": "Wide", "scale": 1e39},
        {"name": "In", "components": [{"type": "Ringer", "bell": "../Nobody", "txt": "a"}],
         "on": {"Ringer.text": ["#Ringer", "OnRung"]}}]})");
    // One load has to report all of these, so reading goes on after the first mistake. 1e39 is a
    // valid JSON number but above a float's limit of about 3.4e38, and is refused for "at" and
    // "scale" alike.
    for (const char* mistake :
         {"/Bad: no component is called \"Bel\"", "/Bad: no key is called \"colour\"",
          "/Bad/Far: not a vector", "/Bad/Wide: not a vector", "/Bad/In: \"bell\" can't be",
          "no field is called \"txt\""}) {
        world.Expect(mistake);
    }
    EXPECT_FALSE(Resources::Load<Template>("Bad"));
}

TEST_F(ContentTest, ALinkWithoutItsEventEndsOnlyItself) {
    Write("Bad.template", R"({"components": [{"type": "Bell", "tone": 3},
        {"type": "EventLink", "source": "#Bell", "event": "nothing"}]})");
    auto bad = Resources::Load<Template>("Bad");
    ASSERT_TRUE(bad);
    // Expected only now, after the load has succeeded: the wrong event name comes to light when a
    // copy is made. The bell beside the link still arrives with its tone of 3.
    world.Expect("\"nothing\" is no event");
    EXPECT_EQ(Instantiate(*bad).Get<Bell>()->tone, 3);
}

TEST_F(ContentTest, ScenesFollowEachOtherAndDataComesFirst) {
    Write("project.json",
          R"({"layers": ["Default", "Ui"], "scenes": ["scenes/First", "scenes/Second"]})");
    Write("rules.data", R"({"type": "Test.Rules", "limit": 4})");
    Write("scenes/First.scene", R"({"children": [{"name": "One", "layer": "Ui",
        "components": [{"type": "Bell"}]}, {"name": "Two", "components": [{"type": "Bell"}]}]})");
    Write(
        "scenes/Second.scene",
        R"({"children": [{"name": "New", "components": [{"type": "NeedsRules", "rules": "rules"}]}]})");
    EXPECT_FALSE(Scenes::Load("third").Get());

    // Neither the folder nor the case matters: "FIRST" finds "scenes/First".
    auto first = Scenes::Load("FIRST");
    ASSERT_TRUE(world.RunUntil([&] { return first.Ready(); }));
    // All objects of a scene are created before the first is enabled, unlike a pair of hooks per
    // object.
    EXPECT_EQ(Told(), (Story{"One created", "Two created", "One enabled", "Two enabled"}));
    // "Ui" is the second entry of "layers" in project.json, counted from 0.
    EXPECT_EQ(Scenes::Find("One")->Layer(), 1);
    Scene old = Scenes::Active();
    EXPECT_EQ(old.Name(), "First");

    auto& survivor = world.Create("Survivor");
    survivor.Survive();
    Scenes::Unloaded().Add(Always(),
                           [](const std::string& name) { story.push_back(name + " gone"); });
    auto second = Scenes::Load("second");
    ASSERT_TRUE(world.RunUntil([&] { return second.Ready(); }));
    // The next scene's data is loaded while First still stands; then First goes, and only then are
    // the new components created. NeedsRules can thus read its limit of 4 at once.
    EXPECT_EQ(Told(), (Story{"rules on", "First gone", "limit 4"}));
    EXPECT_FALSE(old.Loaded());
    EXPECT_EQ(old.Name(), "First");
    EXPECT_EQ(Scenes::Find("One"), nullptr);
    EXPECT_EQ(Scenes::Find("Survivor"), &survivor);
}

TEST_F(ContentTest, AnAddedSceneKeepsTheOthersAndEndsAlone) {
    Write("project.json", R"({"scenes": ["First", "Second"]})");
    Write("First.scene", R"({"children": [{"name": "One"}]})");
    Write("Second.scene", R"({"children": [{"name": "Two"}, {"name": "Three"}]})");
    auto first = Scenes::Load("First");
    ASSERT_TRUE(world.RunUntil([&] { return first.Ready(); }));
    auto second = Scenes::Load("Second", Scenes::Mode::Add);
    ASSERT_TRUE(world.RunUntil([&] { return second.Ready(); }));
    EXPECT_EQ(Scenes::Active(), *first.Get());
    EXPECT_EQ(second.Get()->Roots().size(), 2U);
    EXPECT_EQ(Scenes::Find("Two")->Scene(), *second.Get());

    auto gone = Scenes::Unload(*second.Get());
    // Unload only asks for the end; the scene stays loaded until the world has run on.
    EXPECT_TRUE(second.Get()->Loaded());
    ASSERT_TRUE(world.RunUntil([&] { return gone.Ready(); }));
    EXPECT_FALSE(second.Get()->Loaded());
    EXPECT_EQ(Scenes::Find("Two"), nullptr);
    EXPECT_NE(Scenes::Find("One"), nullptr);
}

TEST_F(ContentTest, AFailingListenerDoesNotLoseTheNextScene) {
    Write("project.json", R"({"scenes": ["First", "Second"]})");
    Write("First.scene", R"({"children": [{"name": "One"}]})");
    Write("Second.scene", R"({"children": [{"name": "Two"}]})");
    auto first = Scenes::Load("First");
    ASSERT_TRUE(world.RunUntil([&] { return first.Ready(); }));
    // The listener throws in the middle of the change from First to Second. The error is reported,
    // and Second must still become ready.
    Scenes::Unloaded().Add(Always(),
                           [](const std::string&) { throw std::runtime_error("no farewell"); });
    world.Expect("no farewell");
    auto second = Scenes::Load("Second");
    EXPECT_TRUE(world.RunUntil([&] { return second.Ready(); }));
    EXPECT_NE(Scenes::Find("Two"), nullptr);
}

TEST_F(ContentTest, BrokenSettingsGetNoHooks) {
    Write("rules.data", R"({"type": "Test.Rules", "limits": 4})");
    world.Expect("no field is called \"limits\"");
    EXPECT_FALSE(Resources::Load<Rules>("rules"));
    EXPECT_EQ(Told(), Story{});
}

TEST_F(ContentTest, AFileHoldsDataOfItsOwn) {
    Write("Strict.data", R"({"type": "Test.Rules", "limit": 1})");
    Write("Far.data", R"({"type": "Test.Rules", "limit": 2})");
    // A name is looked up in the file's own "data" first, so Mild's base is the Strict with limit
    // 3 and not Strict.data. "Far" is not listed there and comes from its file. The third
    // component holds its asset in place.
    Write("Court.template", R"({"name": "Court",
        "data": {"Mild": {"type": "Rules", "limit": 5, "base": "Strict", "more": ["Far"]},
                 "Strict": {"type": "Rules", "limit": 3}},
        "components": [{"type": "NeedsRules", "rules": "Mild"}, {"type": "NeedsRules", "rules": "Strict"},
                       {"type": "NeedsRules", "rules": {"type": "Rules", "limit": 9, "name": "Own"}}]})");
    Write("Other.template", R"({"name": "Other", "children": [{"from": "Court"}],
        "components": [{"type": "NeedsRules", "rules": "Strict"}]})");
    auto other = Resources::Load<Template>("Other");
    ASSERT_TRUE(other);
    // What an asset needs is enabled before it: Strict and Far, then Mild. The last Strict is the
    // one from Strict.data, since Court's own data can't be seen from Other; hence "limit 1"
    // below.
    EXPECT_EQ(Told(), (Story{"Strict on", "Far on", "Mild on", "Own on", "Strict on"}));
    SceneObject& first = Instantiate(*other);
    SceneObject& second = Instantiate(*other);
    EXPECT_EQ(Told(), (Story{"limit 1", "limit 5", "limit 3", "limit 9",  //
                             "limit 1", "limit 5", "limit 3", "limit 9"}));
    auto rules = [](SceneObject& copy) { return copy.Child(0).GetAll<NeedsRules>()[0]->rules; };
    EXPECT_EQ(rules(first), rules(second));
    EXPECT_EQ(rules(first)->base, first.Child(0).GetAll<NeedsRules>()[1]->rules);

    DestroyNow(first);
    DestroyNow(second);
    // The copies share the template's assets, so destroying both ends none of them while `other`
    // is held.
    EXPECT_EQ(Told(), Story{});
    other = nullptr;
    world.Step();
    EXPECT_EQ(Told(), Story(5, "rules off"));
}

TEST_F(ContentTest, DataWithMistakesRefusesTheWholeFile) {
    std::string chain;  // each needs the next
    for (int i = 0; i < 5000; ++i) {
        chain += Format(R"(, "{0}": {{"type": "Rules", "base": "{1}"}})", i, i + 1);
    }
    std::string doubles = R"("0": {"type": "Rules"})";  // each needs the last one twice
    // 150 entries stay far from the depth that `chain` reaches, but following each path from the
    // last one would mean 2^149 visits to "0".
    for (int i = 1; i < 150; ++i) {
        doubles += Format(R"(, "{0}": {{"type": "Rules", "more": ["{1}", "{1}"]}})", i, i - 1);
    }
    // A loop is found through lists and through assets written in place as well. "Child" is a real
    // object of the file, yet an asset's `place` can't link to it. substr(2) drops the comma and
    // space before the first entry.
    const std::pair<std::string, const char*> files[] = {
        {doubles, "too often"},
        {R"("A": {"type": "Rules", "base": "B"}, "B": {"type": "Rules", "more": ["A"]})",
         "\"A\" contains itself"},
        {R"("A": {"type": "Rules", "base": {"type": "Rules", "base": "A"}})",
         "\"A\" contains itself"},
        {R"("A": {"type": "Rulez"})", "/Bad: no data asset is called \"Rulez\""},
        {R"("A": {"type": "NeedsRules"})", "no data asset is called \"NeedsRules\""},
        {R"("A": {"type": "Rules", "more": [{"type": "Rules", "limt": 3}]})",
         "/Bad: Rules: no field is called \"limt\""},
        {R"("A": {"type": "Rules", "more": ["Nothing"]})", "an element can't be \"Nothing\""},
        {R"("A": {"type": "Rules", "place": "Child"})", "\"place\" can't be \"Child\""},
        {chain.substr(2), "too deeply"},
    };
    // Each round overwrites the same file, so a load that failed must read it afresh the next
    // time.
    for (const auto& [data, mistake] : files) {
        Write("Bad.template",
              R"({"name": "Bad", "children": [{"name": "Child"}], "data": {)" + data + "}}");
        world.Expect(mistake);
        EXPECT_FALSE(Resources::Load<Template>("Bad")) << mistake;
    }
}

TEST_F(ContentTest, WhatContainsItselfIsAMistake) {
    Write("A.template", R"({"children": [{"from": "B"}]})");
    Write("B.template", R"({"children": [{"from": "A"}]})");
    // A needs B, which needs A again. That inner use is refused, so B fails for want of A, and
    // then A for want of B.
    world.Expect("contains itself");
    world.Expect("there is no template \"A\"");
    world.Expect("there is no template \"B\"");
    EXPECT_FALSE(Resources::Load<Template>("A"));
}

TEST_F(ContentTest, FilesThatMakeEachOtherLargerAndLargerAreRefused) {
    Write("Data0.data", R"({"type": "Test.Rules"})");
    for (int i = 1; i < 7; ++i) {
        std::string all = Format(R"("Data{0}")", i - 1);
        for (int j = 1; j < 10; ++j) all += Format(R"(, "Data{0}")", i - 1);
        Write(Format("Data{0}.data", i), R"({"type": "Test.Rules", "more": [)" + all + "]}");
    }
    // Each file names the one before it ten times. Followed path by path, Data5 stands for 1 + 10
    // + ... + 100,000 = 111,111 assets and Data6 for 1,111,111, though only seven files exist.
    EXPECT_TRUE(Resources::Load<Rules>("Data5"));
    world.Expect("too often");
    EXPECT_FALSE(Resources::Load<Rules>("Data6"));

    Write("Tree0.template", "{}");
    for (int i = 1; i < 13; ++i) {
        std::string tree = Format(R"({{"from": "Tree{0}"}})", i - 1);
        for (int j = 0; j < 90; ++j) tree = R"({"children": [)" + tree + "]}";
        Write(Format("Tree{0}.template", i), tree);
    }
    // Each tree puts 90 objects around the one before, so Tree11 is 11 * 90 + 1 = 991 levels deep
    // and Tree12 is 1081.
    EXPECT_TRUE(Resources::Load<Template>("Tree11"));
    world.Expect("\"Tree11\" makes it too large or too deep");
    EXPECT_FALSE(Resources::Load<Template>("Tree12"));
}

}  // namespace
}  // namespace engine
