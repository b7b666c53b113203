#include "host/KeyboardLine.h"

#include "engine/device/Keyboard.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Label.h"
#include "engine/ui/Picture.h"

using engine::SceneObject;

namespace {

SceneObject& Make() {
    constexpr int aboveAll = 10'000;
    constexpr float height = 96;
    SceneObject& canvas = SceneObject::Create("Keyboard");
    canvas.Add<engine::Canvas>([](engine::Canvas& added) {
        added.order = aboveAll;
        added.design = {0, 0};
    });
    SceneObject& line = SceneObject::Create("Line", canvas);
    line.Add<engine::Picture>([](engine::Picture& ground) { ground.touchable = false; });
    engine::UiRect::Of(line).SetForm({{0, 0}, {1, 0}, {0.5F, 0}, {0, 0}, {0, height}});
    SceneObject& text = SceneObject::Create("Text", line);
    text.Add<engine::Label>([](engine::Label& label) {
        label.size = 32;
        label.color = {0.17F, 0.18F, 0.25F, 1};
        label.smallest = 16;
        label.touchable = false;
    });
    engine::UiRect::Of(text).Fill({32, 0, 32, 0});
    return canvas;
}

}  // namespace

void KeyboardLine::Update() {
    bool isOpen = engine::Keyboard::Now() == engine::Keyboard::State::Visible;
    if (!isOpen && canvas_) engine::Destroy(*canvas_);
    if (!isOpen) return;
    // A change of scene takes it away.
    if (!canvas_) canvas_ = Make();
    canvas_->GetBelow<engine::Label>()->text = engine::Keyboard::Text() + "|";
}
