/*
 * Lets a user pick a colour with a strip for the hue and a square for saturation and brightness,
 * and keeps previews, text and handles in step with it. Pointer events become values from 0 to 1
 * in `SetValue`, whose event makes `ColorPicker` rebuild its colour. Colours set from code go the
 * other way, through `UpdateHSV` to the handles. `SetValue` ignores a value it already has, which
 * ends the circle between the two. A separate component gives another graphic the opposite
 * brightness.
 */
#include "module/QUVELO.GUI/widgets/ColorPicker.h"

#include <algorithm>
#include <cmath>

#include "engine/base/Record.h"
#include "engine/scene/Waits.h"
#include "engine/ui/Canvas.h"
#include "module/QUVELO.GUI/shapes/MaterialFactory.h"

ENGINE_COMPONENT(ColorPickerHue, "ColorPickerHue", color, picker, valueChanged)
ENGINE_COMPONENT(ColorPickerSaturationBrightness, "ColorPickerSaturationBrightness")
ENGINE_COMPONENT(ColorPicker, "ColorPicker", HPicker, SBPicker, previewColor, SBPreviewColor,
                 colorText, selectedColorChanged, color)
ENGINE_COMPONENT(MatchComplementaryColor, "MatchComplementaryColor", follower)

using engine::Hsv;
using engine::Vector2;

namespace {

bool IsSame(const engine::Color& a, const engine::Color& b) {
    engine::Vector4 apart(a.r - b.r, a.g - b.g, a.b - b.b, a.a - b.a);
    // The squared distance: colours less than 0.00001 apart count as the same, which absorbs the
    // rounding of a trip through `Hsv`.
    return glm::dot(apart, apart) < 1e-10F;
}

/// One material for all strips, one for all squares.
struct PickerLook {
    std::string_view shader;
    bool operator==(const PickerLook&) const = default;
    static void Apply(engine::Material&) {}
};

}  // namespace

// --- Strip and square ------------------------------------------------------------------------------

bool ColorPickerHue::HasChanged(float) {
    if (!material) material = MaterialFactory<PickerLook>::Get({MaterialName()}, MaterialName());
    // Done here so that the handle also follows when the strip changes its size.
    PlaceHandle();
    return false;
}

void ColorPickerHue::OnFill(engine::UiMesh& mesh) {
    mesh.AddQuad(nullptr, Rect().Local(), engine::Color32(color));
}

Vector2 ColorPickerHue::Allowed(Vector2 value) const {
    // The end of the strip is red again.
    return {value.x == 1 ? 0.999F : value.x, 0};
}

void ColorPickerHue::PlaceHandle() {
    if (!picker) return;
    Vector2 place = value_ * Rect().Size();
    if (picker->Rect().Position() != place) picker->Rect().SetPosition(place);
}

void ColorPickerHue::SetValue(Vector2 value) {
    value = Allowed(glm::clamp(value, Vector2(0), Vector2(1)));
    Vector2 apart = value - value_;
    if (glm::dot(apart, apart) < 1e-10F) return;
    // Stored before the event, so listeners that ask for `Value` get the new one.
    value_ = value;
    PlaceHandle();
    valueChanged.Raise(value_);
}

void ColorPickerHue::UpdatePosition(const engine::PointerEvent& event) {
    engine::Rect box = Rect().Local();
    std::optional<Vector2> point = engine::Canvas::PointOn(Object(), event.position);
    // An empty box would mean dividing by zero below.
    if (!point || box.width <= 0 || box.height <= 0) return;
    SetValue((*point - Vector2(box.x, box.y)) / Vector2(box.width, box.height));
}

// --- Both together ---------------------------------------------------------------------------------

void ColorPicker::OnStart() {
    oldColor_ = color;
    hsv_ = Hsv::Of(color);
    // Comes before the handlers are added, so placing the handles doesn't set them off and the
    // first colour is told once.
    UpdateSelectedColor();
    if (HPicker) {
        HPicker->valueChanged.Add(*this, [this](Vector2 value) {
            hsv_.h = value.x;
            // Leaves `oldColor_` behind on purpose of the flow: `OnFrame` sees the difference and
            // tells the listeners. The square's handler sets both and tells them itself.
            color = hsv_.ToColor();
            UpdateHSV(false);
        });
    }
    if (SBPicker) {
        SBPicker->valueChanged.Add(*this, [this](Vector2 value) {
            hsv_.s = value.x;
            hsv_.v = value.y;
            color = oldColor_ = hsv_.ToColor();
            UpdateHSV(false);
            selectedColorChanged.Raise(color);
        });
    }
}

void ColorPicker::OnFrame() {
    // Also catches a `color` that was written directly, without `SetColor`.
    if (IsSame(oldColor_, color)) return;
    hsv_ = Hsv::Of(color);
    UpdateSelectedColor();
    oldColor_ = color;
}

void ColorPicker::SetColor(engine::Color value) {
    if (IsSame(value, color)) return;
    color = value;
    hsv_ = Hsv::Of(color);
    UpdateSelectedColor();
}

void ColorPicker::UpdateSelectedColor() {
    UpdateHSV(true);
    selectedColorChanged.Raise(color);
}

void ColorPicker::UpdateHSV(bool updatePicker) {
    if (previewColor) previewColor->color = color;
    if (SBPreviewColor) SBPreviewColor->color = color;
    // Cuts off the digits after RRGGBB.
    if (colorText) colorText->text = color.Hex().substr(0, 6);
    // The square is tinted with the pure hue, whatever the picked saturation and brightness are.
    if (SBPicker) SBPicker->color = Hsv{hsv_.h, 1, 1}.ToColor();
    if (!updatePicker) return;
    // The handlers change the colour's parts one after the other.
    Hsv wanted = hsv_;
    if (HPicker) HPicker->SetValue({wanted.h, 0});
    if (SBPicker) SBPicker->SetValue({wanted.s, wanted.v});
}

// --- The opposite ----------------------------------------------------------------------------------

void MatchComplementaryColor::OnCreate() {
    // Read once, before the follower is recoloured; from a follower gone black the hue could not
    // be found again.
    if (follower) own_ = Hsv::Of(follower->color);
}

void MatchComplementaryColor::OnEnable() {
    auto* graphic = Object().Get<engine::Graphic>();
    if (!graphic || !follower) return;
    watch_ = engine::Watch(
        *this, [graphic] { return graphic->color; },
        [this](const engine::Color& watched) {
            if (!follower) return;
            // A brightness of 0.75 here gives the follower 0.25, with its own hue and saturation.
            follower->color = Hsv{own_.h, own_.s, 1 - Hsv::Of(watched).v}.ToColor();
        });
}
