/*
 * Draws a coloured square at the latest touch, above the application's other canvases. OnCreate
 * builds the canvas and the box once; OnFrame only recolours and moves it.
 */
#include "module/host-bridge/DebugTouches.h"

#include <limits>

#include "engine/base/Record.h"
#include "engine/device/Input.h"
#include "engine/ui/Canvas.h"

ENGINE_COMPONENT(DebugTouches, "DebugTouches", color)

void DebugTouches::OnCreate() {
    auto& canvas = engine::SceneObject::Create("Touches", Object()).Add<engine::Canvas>();
    canvas.design = {0, 0};
    canvas.layer = engine::Canvas::Layer::Application;
    canvas.order = std::numeric_limits<int>::max();
    canvas.Fit();
    engine::Picture& box =
        engine::SceneObject::Create("Box", canvas.Object()).Add<engine::Picture>();
    // The marker must not catch the touches that it shows.
    box.touchable = false;
    // The touched point is its upper left corner; before the first touch it lies below the screen.
    box.Rect().SetForm(
        {.anchorMin = {0, 0}, .anchorMax = {0, 0}, .pivot = {0, 1}, .size = {30, 30}});
    box_ = &box;
}

void DebugTouches::OnFrame() {
    if (!box_) return;
    box_->color = color;
    // With no touch going on, the square keeps its last place after the finger has left.
    if (!engine::Input::Touches().empty()) {
        box_->Rect().SetPosition(engine::Input::Touches().back().position);
    }
}
