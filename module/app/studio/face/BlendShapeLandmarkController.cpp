/*
 * Turns drags on face handles and moves of two sliders into blend shape weights. UpdateLandmarks
 * picks the handles that suit the way the face is turned; pressing one looks up its two pairs of
 * opposed shapes, and from then on handle and sliders both work on these pairs. Two opposed
 * weights are treated as one signed balance: Find reads it, SetBalance splits it again and
 * ShowBalance puts it on a slider. The list of active handles has to be rebuilt before the base
 * class asks for their count and positions.
 */
#include "module/app/studio/face/BlendShapeLandmarkController.h"

#include <algorithm>
#include <cmath>

#include "engine/base/Enum.h"
#include "engine/base/Record.h"
#include "engine/scene/Waits.h"

using Definition = BlendShapeControllerDefinition;

ENGINE_ENUM(Definition::VisibleMask, Hidden, Always, Front, Side)
ENGINE_RECORD(Definition::Item, mirror, up, upMultiplier, down, downMultiplier, left,
              leftMultiplier, right, rightMultiplier, vertexIndex, offsetX, offsetY, visibleMask)
ENGINE_COMPONENT(BlendShapeControllerDefinition, "BlendShapeControllerDefinition", prefix, group,
                 centerVertex, centerOffset, definitions)
ENGINE_COMPONENT(SliderPointerHandler, "SliderPointerHandler")
ENGINE_COMPONENT(BlendShapeLandmarkController, "BlendShapeLandmarkController", blendShapePrefix,
                 blendShapeMultiplier, definition, directionIndicator, leftArrow, rightArrow,
                 upArrow, downArrow, horizontalSlider, verticalSlider,
                 horizontalSliderPointerHandler, verticalSliderPointerHandler)

namespace {
/// Degrees from which a face is seen from the side.
constexpr float SIDE_VIEW_ANGLE = 40;
}  // namespace

// --- Which handles are seen ------------------------------------------------------------------------

void BlendShapeLandmarkController::UpdateLandmarks() {
    activeItems_.clear();
    if (definition) {
        // The avatar turns, the camera stands in front.
        engine::Vector3 facing = Target->Object().Rotation() * engine::Vector3(0, 0, 1);
        float angle = glm::degrees(std::atan2(facing.x, facing.z));
        bool isSide = std::abs(angle) > SIDE_VIEW_ANGLE;
        using enum Definition::VisibleMask;
        for (const Definition::Item& item : definition->definitions) {
            // Hidden equals none of the three values compared here, so such items drop out in each
            // view.
            if (item.visibleMask != Always && item.visibleMask != (isSide ? Side : Front)) continue;
            // Up to 40 degrees either way both halves get their handles. At 60 only the plain ones
            // are added, at -60 only the mirrored ones.
            if (angle >= -SIDE_VIEW_ANGLE) activeItems_.push_back({&item, false});
            if (angle <= SIDE_VIEW_ANGLE && item.mirror) activeItems_.push_back({&item, true});
        }
    }
    // The list was just rebuilt, so an index from before may now mean another handle.
    focusedIndex = FocusedPlace();
    LandmarkController::UpdateLandmarks();
    // The arrows stand around the handle that they belong to.
    const engine::Picture* focused = Landmark(focusedIndex);
    if (directionIndicator && focused)
        directionIndicator->Object().SetPosition(focused->Object().Position());
}

int BlendShapeLandmarkController::FocusedPlace() const {
    // The exact handle comes first, then its twin: one dragged as plain at 0 degrees is found as
    // mirrored at -60. With no item in focus neither search matches.
    auto place = std::ranges::find(activeItems_, focused_);
    // From the side there may only be the one on the other half of the face, which does the same.
    if (place == activeItems_.end())
        place = std::ranges::find(activeItems_, focused_.item, &ActiveItem::item);
    return place == activeItems_.end() ? -1 : int(place - activeItems_.begin());
}

engine::Vector3 BlendShapeLandmarkController::GetLandmarkPosition(int index) const {
    const auto& [item, isMirrored] = activeItems_.at(size_t(index));
    // Just before the skin.
    constexpr float above = 0.0005F;
    size_t corner = size_t(item->vertexIndex);
    if (isMirrored) corner = Opposite(corner);
    return Target->Object().PointToLocal(Target->Vertex(corner)) +
           engine::Vector3(isMirrored ? -item->offsetX : item->offsetX, item->offsetY, above);
}

size_t BlendShapeLandmarkController::Opposite(size_t corner) const {
    // Each corner is searched for once and then remembered. The search flips x and takes the
    // nearest corner, so the mesh needn't be exactly symmetrical: for (0.03, 0.1, 0.08) it looks
    // around (-0.03, 0.1, 0.08).
    auto [found, isNew] = opposites_.emplace(corner, 0);
    if (isNew) {
        const std::vector<engine::Vector3>& corners = Target->mesh->Read().positions;
        engine::Vector3 there = corners.at(corner) * engine::Vector3(-1, 1, 1);
        auto distance = [&](engine::Vector3 each) { return glm::distance(each, there); };
        found->second = size_t(std::ranges::min_element(corners, {}, distance) - corners.begin());
    }
    return found->second;
}

// --- Shapes ----------------------------------------------------------------------------------------

void BlendShapeLandmarkController::InitBlendShapeIndex(const std::string& name, int& index,
                                                       float& weight) {
    index = name.empty() ? -1 : Target->mesh->FindShape(blendShapePrefix + name);
    weight = index < 0 ? 0 : Target->ShapeWeight(size_t(index));
}

void BlendShapeLandmarkController::SetBlendShapeWeight(int index, float value) {
    // A missing shape has index -1 and is passed over here, so callers may set a pair that has
    // only one half.
    if (index >= 0 && Target) Target->SetShapeWeight(size_t(index), value);
}

float BlendShapeLandmarkController::Find(const std::string& first, const std::string& second,
                                         Pair& pair) {
    float firstWeight = 0;
    float secondWeight = 0;
    InitBlendShapeIndex(first, pair.first, firstWeight);
    InitBlendShapeIndex(second, pair.second, secondWeight);
    return secondWeight - firstWeight;
}

void BlendShapeLandmarkController::SetBalance(const Pair& pair, float balance) {
    // At least one of the two weights becomes 0, so opposed shapes don't work against each other.
    // With a multiplier of 100, a balance of -30 sets second to 0 and first to 30; -130 stops at
    // 100.
    SetBlendShapeWeight(pair.second, std::clamp(balance, 0.0F, blendShapeMultiplier));
    SetBlendShapeWeight(pair.first, std::clamp(-balance, 0.0F, blendShapeMultiplier));
}

void BlendShapeLandmarkController::Reset(bool) {
    for (const auto& [item, isMirrored] : activeItems_) {
        // The mirrored handle shares its item, and so its shapes, with the plain one.
        if (isMirrored) continue;
        Pair pair;
        Find(item->up, item->down, pair);
        SetBalance(pair, 0);
        Find(item->left, item->right, pair);
        SetBalance(pair, 0);
    }
}

// --- Dragging --------------------------------------------------------------------------------------

void BlendShapeLandmarkController::OnBeginDrag(int index) {
    focused_ = activeItems_.at(size_t(index));
    const Definition::Item& item = *focused_.item;
    // Find also fills the pairs that OnDrag and the sliders write to. A positive x stands for the
    // right shape, a positive y for the down shape.
    pressed_ = {Find(item.left, item.right, horizontal_), Find(item.up, item.down, vertical_)};
    if (directionIndicator) ShowArrows();
    OnBeginBlendShapeChange.Raise();
    if (horizontalSlider) horizontalSlider->Object().SetActive(horizontal_.Exists());
    if (verticalSlider) verticalSlider->Object().SetActive(vertical_.Exists());
    ShowBalance(horizontalSlider.Get(), pressed_.x);
    ShowBalance(verticalSlider.Get(), pressed_.y);
}

void BlendShapeLandmarkController::OnDrag(int, engine::Vector2 delta) {
    if (focused_.isMirrored) delta.x = -delta.x;
    // delta counts from the press, as pressed_ stays the same during the drag. With a multiplier
    // of 100, a start at 20 and a delta of -0.5 give -30. The sum isn't clamped here; SetBalance
    // and ShowBalance each limit it themselves.
    engine::Vector2 balance = pressed_ + delta * blendShapeMultiplier;
    SetBalance(horizontal_, balance.x);
    SetBalance(vertical_, balance.y);
    ShowBalance(horizontalSlider.Get(), balance.x);
    ShowBalance(verticalSlider.Get(), balance.y);
}

// --- Sliders and arrows ----------------------------------------------------------------------------

void SliderPointerHandler::OnCreate() {
    auto* slider = Object().Get<engine::Slider>();
    if (!slider) return;
    // The slider takes the touches; nobody else on its object hears them.
    slider->held.Add(*this, [this](bool isHeld) { (isHeld ? OnBeginDrag : OnEndDrag).Raise(); });
}

void BlendShapeLandmarkController::OnStart() {
    Connect(horizontalSlider.Get(), horizontalSliderPointerHandler.Get(), horizontal_);
    Connect(verticalSlider.Get(), verticalSliderPointerHandler.Get(), vertical_);
}

void BlendShapeLandmarkController::Connect(engine::Slider* slider, SliderPointerHandler* handler,
                                           const Pair& pair) {
    if (slider) {
        // The pair is captured by reference, so the slider follows whichever handle was pressed
        // last without being connected again. The middle of its range is balance 0: on a slider
        // from 0 to 1 with a multiplier of 100, 0.75 gives 50.
        slider->changed.Add(*this, [this, slider, &pair](float) {
            float share = (slider->value - slider->least) / (slider->most - slider->least);
            SetBalance(pair, blendShapeMultiplier * (2 * share - 1));
        });
    }
    if (!handler) return;
    // Listeners get the same two events from a slider as from a dragged handle.
    handler->OnBeginDrag.Add(*this, [this] { OnBeginBlendShapeChange.Raise(); });
    handler->OnEndDrag.Add(*this, [this] { OnEndBlendShapeChange.Raise(); });
}

void BlendShapeLandmarkController::ShowBalance(engine::Slider* slider, float balance) {
    if (!slider) return;
    float share = engine::Clamp01((balance / blendShapeMultiplier + 1) / 2);
    // The reverse of the slider's handler in Connect: with a multiplier of 100, a balance of -30
    // gives a share of 0.35. It is set silently so that showing a balance doesn't write the
    // weights again.
    slider->SetSilently(slider->least + share * (slider->most - slider->least));
}

void BlendShapeLandmarkController::SetSliderActive(bool active) {
    // Without an item FocusedPlace returns -1, so no handle is in focus until the next press.
    focused_.item = nullptr;
    if (horizontalSlider) horizontalSlider->Object().SetActive(active);
    if (verticalSlider) verticalSlider->Object().SetActive(active);
}

void BlendShapeLandmarkController::ShowArrows() {
    const std::pair<engine::SceneObject*, int> arrows[] = {{leftArrow.Get(), horizontal_.first},
                                                           {rightArrow.Get(), horizontal_.second},
                                                           {upArrow.Get(), vertical_.first},
                                                           {downArrow.Get(), vertical_.second}};
    for (auto [arrow, shape] : arrows) {
        if (arrow) arrow->SetActive(shape >= 0);
    }
    // A run that is still fading would set the same alpha as the new one, and would hide the
    // arrows too early.
    directionIndicatorAnimation_.Stop();
    directionIndicatorAnimation_ = Start(AnimateArrows());
}

engine::Routine BlendShapeLandmarkController::AnimateArrows() {
    constexpr float fading = 0.3F;
    constexpr float whole = 1;
    directionIndicator->Object().SetActive(true);
    for (float time = 0; time < fading + whole + fading; time += engine::Time::Delta()) {
        float left = fading + whole + fading - time;
        // The nearer end of the run sets the alpha. Of 1.6 seconds in all, 0.15 gives a half, 0.8
        // is clamped to 1, and 1.45 gives a half again.
        directionIndicator->alpha = engine::Clamp01(std::min(time, left) / fading);
        co_await engine::NextFrame{};
    }
    directionIndicator->Object().SetActive(false);
}
