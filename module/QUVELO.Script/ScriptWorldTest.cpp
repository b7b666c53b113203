/*
 * Puts scripts into a small test world and checks what they can do to it, to each other and to
 * themselves. Begin builds a package from sources and gives each its own box and instance below a
 * root that carries the context. Scripts start with the first step of the world and not in Begin,
 * so tests add buttons, properties or a room in between. From then on a test steps the world and
 * reads what the scripts left on their objects. The tests without the fixture check scenes before
 * they are used and compare the guide with the script classes.
 */
#include <gtest/gtest.h>

#include "engine/assets/Bundle.h"
#include "engine/assets/Resources.h"
#include "engine/base/Files.h"
#include "engine/scene/Template.h"
#include "engine/testing/TestWorld.h"
#include "engine/ui/Button.h"
#include "engine/ui/Label.h"
#include "module/QUVELO.Multiplay/Room.h"
#include "module/QUVELO.Script/QuveloScriptContextComponent.h"
#include "module/QUVELO.Script/QuveloScriptInstance.h"
#include "module/QUVELO.Script/ScriptClasses.h"
#include "module/QUVELO.Script/ScriptScene.h"

namespace QUVELO::Script {
namespace {

using engine::Vector3;

class ScriptWorldTest : public testing::Test {
protected:
    /// A world of one object "Box" for each script.
    QuveloScriptContextComponent& Begin(const std::vector<std::string>& sources,
                                        engine::ScriptLimits limits = {}) {
        auto package = engine::Make<QuveloScriptPackage>();
        for (const std::string& source : sources) {
            auto script = engine::Make<JavascriptAsset>();
            // Taken before the script is added, so the names count from "s0".
            script->name = "s" + std::to_string(package->scripts.size());
            script->source = source;
            // The script is made here and not loaded, so this is called by hand, once name and
            // source are in place.
            script->OnEnable();
            package->scripts.push_back(script);
        }
        auto& root = world.Create("World");
        auto& context = root.Add<QuveloScriptContextComponent>([&](auto& added) {
            added.package = package;
            added.limits = limits;
        });
        // One box for each script, in order: boxes[i] and instances[i] belong to sources[i], which
        // the tests rely on.
        for (const auto& script : package->scripts) {
            auto& box = engine::SceneObject::Create("Box", root);
            boxes.emplace_back(box);
            instances.push_back(
                box.Add<QuveloScriptInstance>([&](auto& added) { added.script = script; }));
        }
        return context;
    }

    engine::TestWorld world;
    std::vector<engine::Ref<engine::SceneObject>> boxes;
    std::vector<engine::Ref<QuveloScriptInstance>> instances;
};

// Rises by 1 at each update, whatever time has passed, so the height counts the updates.
constexpr const char* rises = R"js(
const { Vector3 } = require("engine");
module.exports = class {
    update(seconds) {
        const at = this.object.localPosition;
        this.object.localPosition = new Vector3(at.x, at.y + 1, at.z);
    }
};)js";

// The six in order: fails at each update, never returns, works, fails to start, can't be parsed,
// and hangs once only. The last sets `was` before its loop begins, so the next update passes it
// by.
TEST_F(ScriptWorldTest, WhoOnlyFailsOrTakesTooLongIsSwitchedOffAndTheOthersGoOn) {
    auto& context =
        Begin({"module.exports = class { update() { this.missing.x = 1; } };",
               "module.exports = class { update() { for (;;); } };", rises,
               "module.exports = class { start() { throw new Error('no start'); } };", "}",
               "module.exports = class { update() { if (!this.was) for (this.was = true;;); } };"});
    int told = 0;
    context.switchedOff.Add(engine::Always(), [&] { told++; });
    const auto enabled = [this] {
        std::vector<bool> all;
        for (const auto& one : instances) all.push_back(one->Enabled());
        return all;
    };
    world.Run(9);
    // Failing is borne longer than hanging: after 9 seconds only the endless one is off, while
    // those that fail are still being tried.
    EXPECT_EQ(enabled(), (std::vector<bool>{true, false, true, true, true, true}));
    EXPECT_EQ(told, 1);
    world.Run(3);
    // Three seconds later the three that do nothing but fail are off too, which makes 1 + 3 = 4
    // calls. The one that hung once has worked since and stays.
    EXPECT_EQ(enabled(), (std::vector<bool>{false, false, true, false, false, true}));
    EXPECT_EQ(told, 4);
    const float height = boxes[2]->LocalPosition().y;
    EXPECT_GT(height, 1);
    // One step is one update, so the height must grow by exactly 1.
    world.Step();
    EXPECT_EQ(boxes[2]->LocalPosition().y, height + 1);
    boxes[2]->SetActive(false);
    world.Step();
    EXPECT_EQ(boxes[2]->LocalPosition().y, height + 1) << "hidden ones rest";
    boxes[2]->SetActive(true);
    world.Step();
    EXPECT_EQ(boxes[2]->LocalPosition().y, height + 2);
}

TEST_F(ScriptWorldTest, AFailureHarmsTheMomentAndNotTheWorld) {
    // start() listens to the button before it may throw, so each failed try has already added a
    // listener by the time it fails.
    Begin({R"js(
module.exports = class {
    start() {
        const box = this.object.object;
        box.GetComponent("Button").OnClick(() => { box.name += "!"; });
        if (box.tag === "wrong") throw new Error("no start");
    }
    update() {
        if (this.object.object.tag === "wrong") throw new Error("no update");
        this.object.object.name = "well";
    }
};)js",
           rises});
    auto& box = *boxes[0];
    // Added before the first step, because start() looks for it.
    auto& button = box.Add<engine::Button>();
    box.tag = "wrong";
    world.Run(3);
    EXPECT_EQ(box.name, "Box");
    box.SetActive(false);
    box.tag = "";
    // The cause of the failure is gone, but a hidden object isn't started; 1.1 seconds leave time
    // for another try, which must not come.
    world.Run(1.1);
    EXPECT_EQ(box.name, "Box") << "who was hidden meanwhile rests";
    box.SetActive(true);
    world.Run(1.1);
    EXPECT_EQ(box.name, "well");
    button.clicked.Raise();
    // A listener left over from a failed start would add a "!" of its own, and the name would end
    // in several.
    EXPECT_EQ(box.name, "well!") << "only the start that succeeded listens";
    // Twice 9 seconds of failing are more than the 12 after which a script that only fails is off,
    // as tested above. The one good update in between must therefore wipe out what was counted.
    for (int times = 0; times < 2; times++) {
        box.tag = "wrong";
        world.Run(9);
        // Emptied so that "well" can only come from the update in the next step.
        box.name = "";
        box.tag = "";
        const float height = boxes[1]->LocalPosition().y;
        world.Step();
        EXPECT_EQ(box.name, "well");
        EXPECT_EQ(boxes[1]->LocalPosition().y, height + 1) << "the others have their turn";
    }
}

TEST_F(ScriptWorldTest, WhoPromisesForEverIsTheOneThatIsSwitchedOff) {
    // update() itself returns at once; what never ends is the chain of promises it leaves behind.
    // With a working script on either side, blame laid on a neighbour would show.
    Begin({rises, "module.exports = class { update() { (async () => { for (;;) await 0; })(); } };",
           rises});
    world.Run(0.1);
    EXPECT_TRUE(instances[0]->Enabled());
    EXPECT_FALSE(instances[1]->Enabled());
    EXPECT_TRUE(instances[2]->Enabled());
}

TEST_F(ScriptWorldTest, TextsThatScriptsLeaveWithThingsHaveAnEnd) {
    // The first writes 5 texts of 60,000 characters into one tag, each replacing the last, so only
    // 60,000 are held. The second gives 20 things a name each, which would hold 1,200,000 at once.
    Begin(
        {"module.exports = class { update() { for (let i = 0; i < 5; i++) "
         "this.object.object.tag = 'x'.repeat(6e4); } };",
         "module.exports = class { update() { for (let i = 0; i < 20; i++) "
         "this.object.GetChild(i).object.name = 'x'.repeat(6e4); } };"});
    for (int i = 0; i < 20; i++) engine::SceneObject::Create("Thing", *boxes[1]);
    world.Run(0.1);
    EXPECT_TRUE(instances[0]->Enabled()) << "one took the other's place";
    int kept = 0;
    for (const auto& thing : boxes[1]->Children()) kept += thing->name != "Thing";
    // At least 11 names fit, 660,000 characters, but not all 20, so the bound lies between these.
    EXPECT_GT(kept, 10);
    EXPECT_LT(kept, 20);
}

TEST_F(ScriptWorldTest, TheWorldIsToldOnceWhenItsScriptsHaveFilledTheirMemory) {
    auto& context =
        Begin({"const all = []; module.exports = class { update() { for (let i = 0; i < 300; i++) "
               "all.push(new Array(1000).fill(i)); } };"},
              // Else it could come first.
              {.seconds = 10});
    int times = 0;
    context.ended.Add(engine::Always(), [&] { times++; });
    EXPECT_TRUE(world.RunUntil([&] { return times > 0; }));
    // Goes on a little after the end, as a second call would only come in later frames.
    world.Run(0.1);
    EXPECT_EQ(times, 1);
}

TEST_F(ScriptWorldTest, AnswersTouchesAndReachesOnlyItsWorld) {
    auto& outside = world.Create("Outside");
    auto& context = Begin({R"js(
const { Object: Things, Resources } = require("engine");
module.exports = class {
    start() {
        const label = this.object.Find("Sign").object.GetComponent("Text");
        this.object.object.GetComponent("Button").OnClick(() => { label.text += "!"; });
        const told = [this.object.parent, this.object.Find("../../Outside")];
        for (const path of ["../secret", "a/../../b", "/etc/passwd", "missing"]) {
            try { told.push(Resources.Load(path, "Texture")); } catch (error) { told.push("no"); }
        }
        label.text = told.map(String).join();
    }
    end() { Things.Destroy(this.other); }
};)js"});
    // Button and sign must be there before the first step, in which start() looks for both.
    auto& button = boxes[0]->Add<engine::Button>();
    auto& label = engine::SceneObject::Create("Sign", *boxes[0]).Add<engine::Label>();
    world.Step();
    // In order: the parent, which is the root of the world and hidden from scripts; the object
    // outside, reached for by going up twice; three paths that lead out and are refused with an
    // error; and a proper path where nothing lies, which gives undefined without an error.
    EXPECT_EQ(label.text, "undefined,undefined,no,no,no,undefined");
    button.clicked.Raise();
    EXPECT_EQ(label.text, "undefined,undefined,no,no,no,undefined!");
    EXPECT_TRUE(outside.Active());
    // Nothing ever sets `this.other`, so an end() that runs now hands undefined to Destroy. The
    // world must still go, and its Instance with it.
    DestroyNow(context.Object());
    EXPECT_FALSE(QuveloScriptContextComponent::Instance());
}

TEST_F(ScriptWorldTest, APropertyIsOfTheClassThatItsScriptNames) {
    Begin({R"js(
// @Property SceneObject door
// @Property SceneObject[] all
// @Property Transform place
module.exports = class {
    start() {
        this.door.name = "open";
        this.all[0].tag = "seen";
        this.place.localPosition = this.place.forward;
    }
};)js"});
    // Both get the same object. What the script sees is decided by its @Property line: `door` has
    // a name as a SceneObject, `place` has a localPosition as a Transform.
    for (const char* name : {"door", "place"})
        instances[0]->properties.push_back({.name = name, .object = boxes[0]});
    instances[0]->properties.push_back({.name = "all", .objects = {boxes[0]}});
    world.Step();
    EXPECT_EQ(boxes[0]->name + " " + boxes[0]->tag, "open seen");
    // The box isn't turned, so its forward is (0, 0, 1).
    EXPECT_EQ(boxes[0]->LocalPosition(), Vector3(0, 0, 1));
}

TEST_F(ScriptWorldTest, FollowsTheStateOfItsRoom) {
    using enum Multiplay::OPERATION;
    auto& context = Begin({R"js(
const { Room, Vector3 } = require("engine");
module.exports = class {
    start() {
        const coins = Room.state.Get("coins");
        coins.OnAdd((coin, index) => {
            this.object.localPosition = new Vector3(coins.count, coin.Get("worth"), index);
        });
        Room.state.OnChange((field, value) => { this.object.object.name = field + value; });
    }
};)js"});
    context.room = engine::Make<Multiplay::Room>();
    auto& state = context.room->state;
    using Child = Multiplay::SchemaChange::Child;
    // The coins must be in the state before the first step, because start() asks for them once and
    // listens to what it gets.
    EXPECT_TRUE(state.Decode(std::vector<Multiplay::SchemaChange>{
        {.operation = ADD, .field = "coins", .value = Child{1, true}}}));
    world.Step();
    // Adds child 2 to the coins at index 0, then sets its worth, then a field of the root. OnAdd
    // already reads the worth of 5, so listeners are called after the whole list is applied; and
    // no step follows, so they are called within Decode.
    EXPECT_TRUE(state.Decode(std::vector<Multiplay::SchemaChange>{
        {1, ADD, 0, "", Child{2}}, {2, ADD, 0, "worth", 5.0}, {0, ADD, 1, "round", 3.0}}));
    // The count of coins, the worth of the new one and its index.
    EXPECT_EQ(boxes[0]->LocalPosition(), Vector3(1, 5, 0));
    EXPECT_EQ(boxes[0]->name, "round3");
}

TEST_F(ScriptWorldTest, WhatScriptsAddIsHeldToWhatTheirSceneMayHold) {
    auto& context = Begin({rises});
    // Takes the way of real content: the text is written into a bundle, and the template is loaded
    // from that.
    const auto form = [](const std::string& text) {
        engine::BundleWriter writer;
        writer.Add("Form.template", std::vector<uint8_t>(text.begin(), text.end()));
        return (*engine::Bundle::Open(writer.Write("Forms")))->Load<engine::Template>("Form");
    };
    for (const char* part : {"Camera", "TextField", "SoundListener", "Gesture"}) {
        const auto made = form(R"({"components": [{"type": ")" + std::string(part) + "\"}]}");
        ASSERT_TRUE(made) << part;
        EXPECT_THROW(context.Create(*made, nullptr), std::invalid_argument) << part;
    }
    // One child here and 1,000 from the loop, with the root 1,002 objects for each crowd.
    std::string many = R"({"components": [{"type": "Light"}], "children": [{})";
    for (int i = 0; i < 1000; i++) many += ", {}";
    const auto crowd = form(many + "]}");
    const auto fill = [&] {
        // Ten crowds would be 10,020 objects. Any of the calls may be the one that throws, since
        // the sum over all of them is what counts.
        for (int i = 0; i < 10; i++) context.Create(*crowd, nullptr);
    };
    EXPECT_THROW(fill(), std::length_error) << "all of their parts count";
}

TEST(ScriptScene, AWorldWithScriptsHasTheScreenForItselfAndNoMore) {
    engine::TestWorld world;
    // The second scene has one camera on its root and one on a child, so children must be counted
    // along. The third writes the type with its namespace, which must not get it past the check.
    const std::pair<const char*, const char*> cases[] = {
        {R"({"components": [{"type": "Canvas"}, {"type": "QuveloScriptInstance"}],
            "children": [{"components": [{"type": "Camera"}]}]})",
         ""},
        {R"({"components": [{"type": "Camera"}], "children": [{"components": [{"type": "Camera"}]}]})",
         "may not hold another Camera"},
        {R"({"components": [{"type": "engine.Gesture"}]})", "may not hold a engine.Gesture"},
    };
    for (const auto& [scene, fault] : cases) {
        engine::BundleWriter writer;
        const std::string_view text(scene);
        writer.Add("Map.template", std::vector<uint8_t>(text.begin(), text.end()));
        auto bundle = *engine::Bundle::Open(writer.Write("Scene"));
        auto made = bundle->Load<engine::Template>("Map");
        ASSERT_TRUE(made) << scene;
        const auto result = CheckScene(made->Root());
        EXPECT_TRUE(result ? *fault == 0 : result.Error().text.contains(fault)) << scene;
    }
}

TEST(Scripts, TheirGuideNamesAllThatTheyReach) {
    std::string table;
    for (const engine::ScriptClass* type : AllScriptClasses()) {
        std::string ofObject, ofType;
        for (const auto& member : type->Members()) {
            std::string& list = member.ofType ? ofType : ofObject;
            // A type T with a value x and a call Find on its objects gives "| `T` | `x` `Find()` |
            // |"; what belongs to the type itself goes into the last column.
            list += (list.empty() ? "`" : " `") + member.name + (member.call ? "()`" : "`");
        }
        table += "| `" + type->Name() + "` | " + ofObject + " | " + ofType + " |\n";
    }
    const auto guide = engine::Files::ReadText("docs/scripts.md");
    ASSERT_TRUE(guide);
    // The guide must hold the table in one piece and in the order of AllScriptClasses, so a new or
    // renamed member fails here until the printed table is put into the guide.
    EXPECT_TRUE(guide->contains(table)) << "this belongs into docs/scripts.md:\n" << table;
}

TEST_F(ScriptWorldTest, TheLiftGoesUpAndDown) {
    auto package = engine::Resources::Load<QuveloScriptPackage>("game-system/lift");
    ASSERT_TRUE(package);
    auto& root = world.Create("World");
    // The context is on the root before the scene with its scripts is made below it, the same
    // order as in Begin.
    root.Add<QuveloScriptContextComponent>([&](auto& added) { added.package = package; });
    auto& scene = engine::Instantiate(*package->scene, &root);
    auto* lift = scene.GetBelow<QuveloScriptInstance>();
    ASSERT_TRUE(lift);
    EXPECT_EQ(lift->Name(), "lift");
    EXPECT_EQ(lift->Description(), "Goes up to 2 metres and down again.");
    auto& late = scene.Add<QuveloScriptInstance>([&](auto& added) { added.script = lift->script; });
    // The same script without any properties set: the description shows "-" where a value is
    // absent.
    EXPECT_EQ(late.Description(), "Goes up to - metres and down again.");
    // Removed before the first step, so that a single script moves the cabin.
    DestroyNow(late);
    auto* cabin = scene.Child("Cabin");
    float highest = 0;
    for (int i = 0; i < 240; i++) {
        world.Step();
        // The lift comes down again within these steps, so the highest point is kept and not the
        // last one.
        highest = std::max(highest, cabin->LocalPosition().y);
    }
    EXPECT_NEAR(highest, 2.12, 0.01);
}

}  // namespace
}  // namespace QUVELO::Script
