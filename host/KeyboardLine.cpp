/*
 * Shows the text being written while the device's keyboard is visible, and ends the keyboard by
 * touch. `Update` first takes touches on the line as the last frame left it, then reads the
 * keyboard's state, so a touch that ends the keyboard removes the line in the same frame. The
 * objects exist only while the keyboard is open and are made anew each time.
 */
#include "host/KeyboardLine.h"

#include "engine/device/Input.h"
#include "engine/device/Keyboard.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Label.h"
#include "engine/ui/Picture.h"

using engine::Keyboard;
using engine::SceneObject;

namespace {

SceneObject& Make() {
    constexpr int aboveAll = 10'000;
    constexpr float height = 96, width = 140;
    SceneObject& canvas = SceneObject::Create("Keyboard");
    canvas.Add<engine::Canvas>([](engine::Canvas& added) {
        added.layer = engine::Canvas::Layer::Application;
        added.order = aboveAll;
        added.design = {0, 0};
    });
    SceneObject& line = SceneObject::Create("Line", canvas);
    line.Add<engine::Picture>();
    // Stretches over the canvas's whole width at its lower edge, 96 high.
    engine::UiRect::Of(line).SetForm({{0, 0}, {1, 0}, {0.5F, 0}, {0, 0}, {0, height}});
    SceneObject& text = SceneObject::Create("Text", line);
    text.Add<engine::Label>([](engine::Label& label) {
        label.size = 32;
        label.color = {0.17F, 0.18F, 0.25F, 1};
        label.smallest = 16;
        label.touchable = false;
    });
    // Leaves 140 free on the right, just the width of "OK", so that a long text doesn't run
    // beneath it.
    engine::UiRect::Of(text).Fill({32, 0, width, 0});
    SceneObject& done = SceneObject::Create("Done", line);
    done.Add<engine::Label>([](engine::Label& label) {
        label.text = "OK";
        label.bold = true;
        label.size = 32;
        label.color = {1, 0.37F, 0.5F, 1};
        label.align = engine::Label::Align::Center;
        label.touchable = false;
    });
    engine::UiRect::Of(done).SetForm({{1, 0}, {1, 1}, {1, 0.5F}, {0, 0}, {width, 0}});
    return canvas;
}

// Compares in the object's own coordinates, so the canvas's scale doesn't matter. The object must
// have a UiRect.
bool Holds(const SceneObject& object, engine::Vector2 pixel) {
    engine::Vector3 place = object.PointToLocal({pixel, 0});
    return engine::UiRect::Find(object)->Local().Contains({place.x, place.y});
}

}  // namespace

/// As a phone does: "OK" takes the text, and a touch elsewhere puts the keyboard away.
void KeyboardLine::TakeTouches() const {
    const SceneObject& line = *canvas_->Child("Line");
    for (const engine::Touch& touch : engine::Input::Touches()) {
        // Only a touch's first frame counts; a finger that was already down can't close the
        // keyboard by moving. A touch on the line beside "OK" changes nothing.
        if (touch.phase != engine::TouchPhase::Began) continue;
        if (!Holds(line, touch.position)) {
            Keyboard::End(Keyboard::State::LostFocus);
        } else if (Holds(*line.Child("Done"), touch.position)) {
            Keyboard::End(Keyboard::State::Done);
        }
    }
}

void KeyboardLine::Update() {
    if (canvas_) TakeTouches();
    bool isOpen = Keyboard::Now() == Keyboard::State::Visible;
    if (!isOpen && canvas_) engine::Destroy(*canvas_);
    if (!isOpen) return;
    // A change of scene takes it away.
    if (!canvas_) canvas_ = Make();
    auto& label = *canvas_->GetBelow<engine::Label>();
    bool isEmpty = Keyboard::Text().empty();
    // The bar stands for the cursor: before the placeholder while nothing is written, behind the
    // text after that, as in "Hello Bob|".
    label.text = isEmpty ? "|" + Keyboard::Placeholder() : Keyboard::Text() + "|";
    label.color =
        isEmpty ? engine::Color(0.6F, 0.62F, 0.69F, 1) : engine::Color(0.17F, 0.18F, 0.25F, 1);
}
