#include <gtest/gtest.h>

#include "engine/assets/Resources.h"
#include "engine/base/Files.h"
#include "engine/base/Record.h"
#include "engine/scene/Template.h"
#include "engine/scene/Waits.h"
#include "engine/testing/TestWorld.h"
#include "engine/ui/Label.h"
#include "engine/ui/Picture.h"
#include "module/QUVELO.API/QuveloService.h"
#include "module/app/state/ActionVariable.h"
#include "module/app/state/LocalEvent.h"
#include "module/app/state/MultiBoolVariable.h"
#include "module/app/state/VariableSetters.h"

namespace VezeZurozu::Net {

/// Writes down what templates tie to it.
class Diary : public engine::Component {
public:
    std::string story;
    void OnText(const std::string& text) { story += text + " "; }
    void OnBool(bool value) { story += value ? "yes " : "no "; }
};

}  // namespace VezeZurozu::Net

ENGINE_COMPONENT(VezeZurozu::Net::Diary, "Test.Diary")
ENGINE_CALLS(VezeZurozu::Net::Diary, OnText, OnBool)

namespace VezeZurozu::Net {
namespace {

class StateTest : public testing::Test {
protected:
    // `Make` writes its template into this folder, and the resources must look for it there.
    StateTest() { engine::Resources::SetFolder(world.Folder()); }
    engine::SceneObject& Make(std::string_view text) {
        EXPECT_TRUE(engine::Files::Write(world.Folder() / "Thing.template", text));
        kept = engine::Resources::Load<engine::Template>("Thing");
        return engine::Instantiate(*kept);
    }
    // Empties the story as it reads it, so each comparison covers just what happened since the
    // last.
    static std::string Told(engine::SceneObject& object) {
        return std::exchange(object.Get<Diary>()->story, "");
    }

    engine::TestWorld world;
    engine::Shared<engine::Template> kept;
};

TEST_F(StateTest, LocalEventsReachTheirListenersTheLastFirst) {
    engine::SceneObject& scene = Make(R"({
        "data": {"Bell": {"type": "LocalEvent"}}, "components": [{"type": "Diary"}],
        "children": [
            {"name": "A", "components": [{"type": "LocalEventListener", "evt": "Bell"}],
             "on": {"LocalEventListener.onRaised": ["..#Diary", "OnText"]}},
            {"name": "Door", "components": [{"type": "LocalEventListener", "evt": "Bell", "useNameAsKey": true}],
             "on": {"LocalEventListener.onRaised": ["..#Diary", "OnText"]}},
            {"name": "Always", "components": [{"type": "LocalEventListener", "evt": "Bell", "listenOnDisable": true}]}]})");
    auto bell = scene.Child("A")->Get<LocalEventListener>()->evt;
    scene.Child("Always")->Get<LocalEventListener>()->onRaised.Add(
        engine::Always(),
        [&](const std::string& text) { scene.Get<Diary>()->OnText("always:" + text); });
    bell->handler.Add(engine::Always(), [&](const std::string& text) {
        scene.Get<Diary>()->OnText("handler:" + text);
    });
    bell->Raise("1");
    // "Always" joins at its creation, before "A" joins on being enabled, so it comes later in the
    // reversed order. "Door" is silent, as nothing was raised with its name as key.
    EXPECT_EQ(Told(scene), "1 always:1 handler:1 ");
    bell->Raise("2", "Door");
    bell->Raise("3", "Gate");
    // The key "Door" reaches that listener alone, and "Gate" reaches none; the handler hears both.
    EXPECT_EQ(Told(scene), "2 handler:2 handler:3 ");
    scene.Child("A")->SetActive(false);
    scene.Child("Always")->SetActive(false);
    bell->Raise("4");
    // Hidden, "A" has left the list, while "Always" stays on it until it is destroyed.
    EXPECT_EQ(Told(scene), "always:4 handler:4 ");
    DestroyNow(*scene.Child("Always"));
    scene.Child("A")->SetActive(true);
    bell->Raise("5");
    // "A" is back and hears it once; "Always" is gone with its object.
    EXPECT_EQ(Told(scene), "5 handler:5 ");
    SharedVariableBase::ResetAll();
    bell->Raise("6");
    // The reset has removed the listeners and the handler, though the objects are still there.
    EXPECT_EQ(Told(scene), "");
}

TEST_F(StateTest, AnActionEndsWithItsOwner) {
    auto jump = engine::Make<ActionVariable>();
    std::string story;
    jump->OnChanged.Add(engine::Always(), [&] { story += "changed "; });
    engine::Scope owner;
    // Nothing has been put in yet, so this does nothing.
    jump->Invoke();
    jump->SetAction(owner, [&] { story += "jump "; });
    jump->Do({});
    // The present action takes no bool, so this is ignored. After the next `SetAction` it is the
    // other way round, and the plain `Invoke` is ignored.
    jump->InvokeBool(true);
    jump->SetAction(owner, [&](bool high) { story += high ? "high " : "low "; });
    jump->Invoke();
    jump->InvokeBool(true);
    EXPECT_EQ(std::exchange(story, ""), "changed jump changed high ");
    // Ends what belonged to the scope: the action is still stored, but its owner is gone and it no
    // longer runs.
    owner.Restart();
    EXPECT_FALSE(jump->isValid());
    jump->InvokeBool(true);
    EXPECT_EQ(story, "");
    EXPECT_TRUE(jump->HasType("VezeZurozu.Net.ActionVariable"));
    // The full name is needed, without any shortening.
    EXPECT_FALSE(jump->HasType("ActionVariable"));
}

TEST_F(StateTest, SettersHandOnTheirVariable) {
    engine::SceneObject& object = Make(R"({
        "data": {"Flag": {"type": "BoolVariable"}, "All": {"type": "MultiBoolVariable", "conditions": [{"value": "Flag"}]}},
        "components": [{"type": "Diary"}, {"type": "VezeZurozu.Net.BoolVariableSetter", "value": "All", "invert": true}],
        "on": {"BoolVariableSetter.target": ["#Diary", "OnBool"]},
        "children": [{"name": "Idle", "components": [{"type": "VezeZurozu.Net.BoolVariableSetter", "value": "All"}]}]})");
    // Told at creation: "Flag" is false, so "All" is false, and inverted that gives "yes".
    EXPECT_EQ(Told(object), "yes ");
    auto all = object.Get<BoolVariableSetter>()->value;
    auto flag = dynamic_cast<MultiBoolVariable&>(*all).conditions[0].value;
    flag->SetValue(true);
    object.SetActive(false);
    flag->SetValue(false);
    // The first change gives "no". The second gives "yes" although the object is hidden by then: a
    // setter goes on following.
    EXPECT_EQ(Told(object), "no yes ");
    // Nothing is tied to this one: it holds no registration that it could give back.
    DestroyNow(*object.Child("Idle"));
    flag->SetValue(true);
    EXPECT_EQ(Told(object), "no ");
}

TEST_F(StateTest, SettersChangeTheirGraphic) {
    engine::SceneObject& object = Make(R"({
        "data": {"Mood": {"type": "StringVariable"}, "Flag": {"type": "BoolVariable"}},
        "components": [{"type": "Label", "text": "old", "color": "#000000"},
            {"type": "StringVariableColorSetter", "value": "Mood",
             "colors": [{"name": "Red", "color": "#FF0000"}, {"name": "red", "color": "#880000"}]},
            {"type": "StringVariableEllipsisTextSetter", "value": "Mood"}],
        "children": [
            {"name": "Dot", "components": [{"type": "Picture"},
                {"type": "BoolVariableColorSetter", "value": "Flag", "colorIfTrue": "#00FF00", "colorIfFalse": "#0000FF"}]},
            {"name": "Face", "components": [{"type": "Picture"},
                {"type": "StringVariableThumbnailSetter", "value": "Mood", "deactiveOnNullOrEmpty": true}]}]})");
    auto& label = *object.Get<engine::Label>();
    auto mood = object.Get<StringVariableColorSetter>()->value;
    // The empty "Mood" is applied at creation and replaces the "old" of the template.
    EXPECT_EQ(label.text, "");
    EXPECT_FALSE(object.Child("Face")->Active());
    EXPECT_EQ(object.Child("Dot")->Get<engine::Picture>()->color, (engine::Color{0, 0, 1, 1}));

    std::string asked;
    QuveloWorld::StringVariableThumbnailSetter::loadThumbnail() =
        [&asked](std::string key, engine::Ref<engine::Graphic>) -> engine::Routine {
        // The inner routine gets pointer and key as parameters, which are kept with it. Captures
        // would lie in the lambda, a temporary that is gone after this statement.
        return [](std::string* into, std::string what) -> engine::Routine {
            *into += what;
            co_return;
        }(&asked, std::move(key));
    };
    mood->SetValue("red");
    EXPECT_EQ(label.text, "red");
    // "red" takes the second entry, not "Red": upper and lower case count.
    EXPECT_EQ(label.color, *engine::Color::Parse("#880000"));
    mood->SetValue("RED");
    // "RED" fits neither entry, and the colour stays as it was.
    EXPECT_EQ(label.color, *engine::Color::Parse("#880000"));
    EXPECT_TRUE(object.Child("Face")->Active());
    EXPECT_EQ(asked, "redRED");
    QuveloService::hosts().CDN = "https://ours.test";
    world.http.Answer("HTTPS://ours.test/a.png", {.status = 404});
    mood->SetValue("HTTPS://ours.test/a.png");
    world.Settle();
    // An address on our own host, even with "HTTPS" in capitals, is requested directly and not
    // handed to the loader.
    EXPECT_EQ(asked, "redRED");
    EXPECT_EQ(world.http.Requests().size(), 1U);
    mood->SetValue("https://pictures.example/a.png");
    world.Settle();
    EXPECT_EQ(world.http.Requests().size(), 1U) << "others learn nothing of who comes";

    // This loader shows the face one frame late, when "Mood" has been emptied again. The face must
    // stay hidden all the same, so a loading that has been overtaken may not have the last word.
    QuveloWorld::StringVariableThumbnailSetter::loadThumbnail() =
        [](std::string, engine::Ref<engine::Graphic> face) -> engine::Routine {
        co_await engine::NextFrame{};
        face->Object().SetActive(true);
    };
    mood->SetValue("late");
    mood->SetValue("");
    world.Run(0.1);
    EXPECT_FALSE(object.Child("Face")->Active());
}

}  // namespace
}  // namespace VezeZurozu::Net
