/*
 * Drives ContentGestures with simulated fingers and checks which thing they reach, what that thing
 * is told and what stays chosen. The fixture lays a canvas of things over a camera picture half as
 * wide and high as the screen, and puts the gestures on a second canvas measured in screen pixels.
 * Things write most of the calls they get into one shared record, which a test reads and empties
 * in one go. Presses and moves are followed by a step of the world, so that the gestures see them
 * one after another.
 */
#include "module/app/camera/screen/ContentGestures.h"

#include <gtest/gtest.h>

#include "engine/device/Input.h"
#include "engine/device/Screen.h"
#include "engine/physics/Collider.h"
#include "engine/testing/TestWorld.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Picture.h"
#include "module/QUVELO.GUI/screen/Loading.h"

namespace {

using engine::SceneObject;
using engine::Vector2;

/// Writes down what fingers did to it, in whole numbers.
class Thing : public ContentTransformBase {
public:
    ContentSpace space = ContentSpace::UI2DSpace;
    bool isTransparent = false;
    std::vector<std::string>* record = nullptr;

    ContentSpace Space() const override { return space; }
    // A transparent thing lets the finger through to whatever lies behind it.
    ContentTransformBase* TakenAt(Vector2, int) override { return isTransparent ? nullptr : this; }
    void SetMarked(bool isMarked) override { Note(isMarked ? "marked" : "plain"); }
    // Cut, not rounded: a scale of 0.5 is written as 0, so it can't pass for 1.
    void SetLocalScale(float scale) override { Note("scale " + std::to_string(int(scale))); }
    void InitTouch(Vector2 at) override { Note("touch " + Text(at)); }
    void OnPanGesture(Vector2 way) override { last = Text(way); }
    // Only a pan fills the text and nothing clears it, so a thing that was merely pressed, scaled
    // or turned still counts as untouched.
    bool IsUntouched() const { return last.empty(); }
    void EndTouch() override { Note("end " + last); }
    // A scale replaces the one before, while turns come in steps and are added up.
    void OnScaleGesture(float scale) override { size = scale; }
    void OnRotateGesture(float step) override { angle += step; }

    float size = 1;
    float angle = 0;

private:
    static std::string Text(Vector2 at) {
        return std::to_string(int(std::round(at.x))) + " " + std::to_string(int(std::round(at.y)));
    }
    void Note(const std::string& what) {
        if (record) record->push_back(Object().name + ": " + what);
    }
    std::string last;
};

/// A screen of 400 x 800 pixels, over a camera whose picture has 200 x 400.
class ContentGesturesTest : public testing::Test {
protected:
    ContentGesturesTest() {
        engine::Screen::SetSize(400, 800);
        world.Step();
        camera = world.Create("Camera").Add<engine::Camera>(
            [](engine::Camera& made) { made.target = engine::RenderTarget::Borrow(200, 400); });
        // One unit of this canvas is one pixel of the picture, and so two of the screen.
        auto& canvas = world.Create("Things").Add<engine::Canvas>([this](engine::Canvas& made) {
            made.mode = engine::Canvas::Mode::Camera;
            made.camera = camera;
            made.design = {200, 400};
        });
        things = canvas.Object();
        screen = world.Create("Screen")
                     .Add<engine::Canvas>([](auto& made) { made.design = {}; })
                     .Object();
        gestures = screen->Add<ContentGestures>();
        gestures->camera = camera;
    }
    /// 40 x 40 in the camera's picture, so 80 x 80 on the screen.
    Thing& Add(const std::string& name, Vector2 at) {
        // Positions count from the middle of the picture: x = 60 is its pixel 160, so 320 on the
        // screen, where the thing reaches from 280 to 360.
        auto& object = SceneObject::Create(name, *things);
        object.Add<engine::Picture>();
        object.Get<engine::UiRect>()->SetSize({40, 40});
        object.Get<engine::UiRect>()->SetPosition(at);
        return object.Add<Thing>([this](Thing& thing) { thing.record = &record; });
    }
    SceneObject& AddButton(const std::string& name, Vector2 at, SceneObject& parent) {
        auto& object = SceneObject::Create(name, parent);
        object.Add<engine::Picture>();
        object.Add<engine::Button>();
        object.Get<engine::UiRect>()->SetSize({80, 80});
        // Counted from the corner of the screen, unlike in Add: a button at 200 100 lies below a
        // finger at 200 100.
        object.SetPosition({at, 0});
        return object;
    }
    // Leaves the record empty, so the next check sees only what came after this one.
    std::vector<std::string> Record() { return std::exchange(record, {}); }
    using Lines = std::vector<std::string>;

    engine::TestWorld world;
    engine::Ref<engine::Camera> camera;
    engine::Ref<SceneObject> things;
    engine::Ref<SceneObject> screen;
    engine::Ref<ContentGestures> gestures;
    std::vector<std::string> record;
};

TEST_F(ContentGesturesTest, AFingerMovesWhatItTouchesAndAnEditorKeepsItChosen) {
    Thing& hat = Add("hat", {0, 0});
    Add("bow", {60, 0});
    // The finger goes 60 and 30 pixels; 4 and 2 of them are used up before it counts as a drag,
    // which leaves 56 28.
    world.Drag({200, 400}, {260, 430});
    EXPECT_EQ(Record().back(), "hat: end 56 28") << "all but what made it a drag";
    EXPECT_FALSE(gestures->Selected()) << "the camera's screen forgets it";

    gestures->isEditMode = true;
    int chosen = 0;
    gestures->onSelected.Add(*screen, [&](SceneObject&) { ++chosen; });
    world.Drag({200, 400}, {260, 430});
    EXPECT_EQ(gestures->Selected(), &hat);
    EXPECT_EQ(chosen, 1);
    // The hat was made before the bow and had place 0; being chosen puts it last.
    EXPECT_EQ(hat.Object().Place(), 1) << "it lies above the others";
    EXPECT_EQ(Record().front(), "hat: marked");

    // Half as high on the screen: a pixel of the finger is one of the picture's, not half of one.
    gestures->area = [] { return engine::Rect{0, 400, 200, 400}; };
    // The middle of the picture, and with it the hat, is now at 100 600. Its 200 pixels cover 200
    // of the screen, hence the scale of 1.
    world.Drag({100, 600}, {140, 600});
    EXPECT_TRUE(std::ranges::count(Record(), "hat: scale 1") > 0);
    world.Drag({100, 100}, {140, 100});
    EXPECT_EQ(gestures->Selected(), &hat) << "below the picture nothing is touched";
}

TEST_F(ContentGesturesTest, WhatIsLetGoOverTheTrashIsGoneAndNothingElse) {
    // These turn empty once their object is destroyed, so they can still be asked afterwards.
    engine::Ref hat = Add("hat", {0, 0}).Object();
    engine::Ref bow = Add("bow", {60, 0}).Object();
    gestures->trash = AddButton("Trash", {200, 100}, *screen);
    std::vector<bool> modes;
    gestures->onTrashMode.Add(*screen, [&](bool isOn) { modes.push_back(isOn); });
    world.Drag({200, 400}, {200, 100});
    world.Step();
    EXPECT_FALSE(hat);
    EXPECT_EQ(modes, (std::vector{true, false}));

    // So short that it never moves on.
    engine::Input::Press(0, {320, 400});
    // The drag before this one ended over the trash. Had that been remembered, this short one
    // would throw away the bow.
    world.Step();
    engine::Input::Move(0, {330, 400});
    world.Step();
    engine::Input::Release(0);
    world.Run(0.1);
    EXPECT_TRUE(bow);

    // It goes by itself while a finger holds it.
    Add("coat", {-60, 0});
    engine::Input::Press(0, {80, 400});
    for (float x : {90.0F, 100.0F, 110.0F}) {
        world.Step();
        engine::Input::Move(0, {x, 400});
    }
    world.Step();
    EXPECT_TRUE(modes.back());
    // The coat is gone before the finger lifts, so the release has no thing left to end the drag
    // on, and must still put the trash away.
    engine::Destroy(gestures->Selected()->Object());
    world.Step();
    engine::Input::Release(0);
    world.Step();
    EXPECT_FALSE(modes.back()) << "the trash isn't wanted any more";

    gestures->isRecording = true;
    world.Drag({320, 400}, {200, 100});
    world.Step();
    EXPECT_TRUE(bow);
}

TEST_F(ContentGesturesTest, NothingMovesWhileSomethingIsSaved) {
    const Thing& hat = Add("hat", {0, 0});
    auto overlay = Loading::CreateEmpty();
    world.Drag({200, 400}, {260, 430});
    EXPECT_TRUE(hat.IsUntouched());
    overlay.Dispose();
    // The same drag again, to show that the first one failed because of the overlay and didn't
    // just miss the hat.
    world.Drag({200, 400}, {260, 430});
    EXPECT_FALSE(hat.IsUntouched());
}

TEST_F(ContentGesturesTest, TwoFingersScaleAndTurn) {
    Thing& hat = Add("hat", {0, 0});
    engine::Input::Press(0, {180, 400});
    engine::Input::Press(1, {220, 400});
    world.Step();
    for (int i = 1; i <= 90; ++i) {
        float angle = glm::radians(float(i));
        // The fingers stay opposite each other around the hat's middle. Their distance grows from
        // 40 to 220 pixels, 5.5 times as much, while they turn by 90 degrees.
        Vector2 way = Vector2(std::cos(angle), std::sin(angle)) * (20 + float(i));
        engine::Input::Move(0, Vector2(200, 400) - way);
        engine::Input::Move(1, Vector2(200, 400) + way);
        world.Step();
    }
    EXPECT_GT(hat.size, 2);
    EXPECT_NEAR(hat.angle, 90, 45) << "all but what it took to begin";
    EXPECT_GT(hat.angle, 60);
    // In one place they scale nothing to nothing.
    engine::Input::Move(0, {200, 400});
    engine::Input::Move(1, {200, 400});
    world.Step();
    // The second step starts and ends with a distance of zero, where a plain division would give
    // no number.
    world.Step();
    EXPECT_TRUE(std::isfinite(hat.size));
    engine::Input::Release(0);
    engine::Input::Release(1);
    world.Step();
}

TEST_F(ContentGesturesTest, ADragMovesNothingThatASecondFingerTakes) {
    Add("hat", {0, 0});
    Thing& bow = Add("bow", {60, 0});
    engine::Input::Press(0, {200, 400});
    world.Step();
    engine::Input::Move(0, {230, 400});
    world.Step();
    // This finger is beside all things, but the middle between both is at 310 400, on the bow, and
    // that decides what two fingers take.
    engine::Input::Press(1, {390, 400});
    world.Step();
    // One finger goes down as far as the other goes up, so their middle stays at 310 410, on the
    // bow.
    for (float up : {420.0F, 440.0F}) {
        engine::Input::Move(0, {230, 820 - up});
        engine::Input::Move(1, {390, up});
        world.Step();
    }
    EXPECT_EQ(gestures->Selected(), &bow);
    for (int finger : {0, 1}) engine::Input::Release(finger);
    world.Step();
    EXPECT_TRUE(bow.IsUntouched());
    // The hat keeps the way it had before the second finger came: 30 pixels less the 4 that began
    // the drag, and nothing of the later movement downwards.
    EXPECT_EQ(Record().back(), "hat: end 26 0");
}

TEST_F(ContentGesturesTest, ControlsComeFirstThenFlatThingsThenWhatStandsBehind) {
    Thing& hat = Add("hat", {0, 0});
    Thing& figure = world.Create("figure").Add<Thing>([this](Thing& thing) {
        thing.space = ContentSpace::UI3DSpace;
        thing.record = &record;
    });
    figure.Object().SetPosition({0, 0, 20});
    figure.Object().Add<engine::Collider>([](auto& shape) { shape.size = {4, 4, 1}; });
    std::vector<std::string> tapped;
    gestures->onTapped.Add(*screen, [&](SceneObject& object) { tapped.push_back(object.name); });
    int beside = 0;
    gestures->onNothingHit.Add(*screen, [&] { ++beside; });

    world.Touch({200, 400});
    hat.isTransparent = true;
    world.Touch({200, 400});
    EXPECT_EQ(tapped, (Lines{"hat", "figure"}));
    // One line for two taps: the flat hat was chosen without being marked, the solid figure was
    // marked.
    EXPECT_EQ(Record(), Lines{"figure: marked"});
    EXPECT_EQ(gestures->Selected(), &figure);

    SceneObject& button = AddButton("Shutter", {200, 400}, *screen);
    world.Touch({200, 400});
    EXPECT_EQ(tapped.size(), 2);
    EXPECT_FALSE(gestures->Selected());
    // A control of this name doesn't stop the finger, so the figure behind it is tapped again.
    button.name = "TAB_CONTENTS";
    world.Touch({200, 400});
    EXPECT_EQ(tapped.back(), "figure");
    EXPECT_EQ(tapped.size(), 3);
    // A finger on a control isn't beside everything, even though it reached no thing.
    EXPECT_EQ(beside, 0);
    world.Touch({20, 20});
    EXPECT_EQ(beside, 1);
    EXPECT_FALSE(gestures->Selected());
}

TEST_F(ContentGesturesTest, AThingBouncesOnceAtATimeAndIsAsItWas) {
    SceneObject& hat = Add("hat", {0, 0}).Object();
    hat.SetLocalScale({-2, 2, 2});
    ContentGestures::Bounce(hat);
    world.Run(0.15);
    // A tenth larger, with the sign kept, so a mirrored thing stays mirrored while it bounces.
    EXPECT_NEAR(hat.LocalScale().x, -2.2F, 0.01F);
    // Begun while the hat is still grown. If it took 2.2 for the size to return to, the exact
    // comparison below would fail.
    ContentGestures::Bounce(hat);
    world.Run(0.2);
    EXPECT_EQ(hat.LocalScale(), engine::Vector3(-2, 2, 2));
}

}  // namespace
