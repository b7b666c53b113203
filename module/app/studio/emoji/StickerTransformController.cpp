/*
 * Lets fingers edit decorations laid over a view of an avatar, or shift the avatar itself. Drag,
 * pinch and rotate gestures share held_, which tells what was touched; it is found when the first
 * of them begins and stays while another is under way. Steps are worked out from values kept at
 * the gesture's beginning, not from the step before, and for a decoration Place then brings the
 * frame and handles into line. The kept fields mean different things for different holds, so they
 * count only within the gesture that set them.
 */
#include "module/app/studio/emoji/StickerTransformController.h"

#include <algorithm>
#include <cmath>

#include "engine/base/Record.h"
#include "engine/scene/Waits.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "module/QUVELO.GUI/widgets/ImageButton.h"

ENGINE_COMPONENT(StickerTransformController, "StickerTransformController", SnapAngle, Contents,
                 TransformController, TransformBorder, TransformBorderSnapColor, DashImage,
                 DashMinSize, Anchors, TransformAnchor, DeleteAnchor, FlipAnchor)
ENGINE_CALLS(StickerTransformController, Flip, Delete)

using engine::Gesture;
using engine::UiRect;
using engine::Vector2;
using engine::Vector3;
using State = Gesture::State;

namespace {
constexpr engine::Color white{1, 1, 1, 1};

float TurnOf(const engine::SceneObject& object) { return object.LocalAngles().z; }
void Turn(engine::SceneObject& object, float degrees) { object.SetLocalAngles({0, 0, degrees}); }
}  // namespace

// --- What a finger has touched ---------------------------------------------------------------------

void StickerTransformController::OnCreate() {
    using enum Gesture::Kind;
    // A tap has to arrive as a drag too, since OnDrag tells the two apart by the way covered.
    Watch(Drag, &StickerTransformController::OnDrag).threshold = 0;
    Watch(Pinch, &StickerTransformController::OnPinch);
    Watch(Rotate, &StickerTransformController::OnTurn);
    Select(nullptr);
}

Gesture& StickerTransformController::Watch(
    Gesture::Kind kind, void (StickerTransformController::*follow)(const Gesture&)) {
    auto& gesture = Object().Add<Gesture>([kind](Gesture& made) { made.kind = kind; });
    // isOurs belongs to this one gesture and is decided when it begins. It is already false when
    // Reset runs, so nothing that a refused gesture still reports reaches follow.
    gesture.changed.Add(*this, [this, &gesture, follow, isOurs = false]() mutable {
        if (gesture.Now() == State::Began) {
            // A second finger may come down beside what the first one holds.
            if (!IsHolding(gesture)) held_ = Touch(gesture);
            bool isDrag = gesture.kind == Gesture::Kind::Drag;
            // Pinching and turning need a decoration. With a finger on the handle, a pinch that
            // begins is therefore reset and can't overwrite size_, which DragHandle is using.
            isOurs = held_ == Hit::Decoration || (isDrag && held_ != Hit::Nothing);
            if (!isOurs) return gesture.Reset();
        }
        if (isOurs) (this->*follow)(gesture);
    });
    return gesture;
}

bool StickerTransformController::IsHolding(const Gesture& besides) const {
    // The gesture that is just beginning must be left out, or its own state would count as a hold
    // and Touch would not run.
    return std::ranges::any_of(Object().GetAll<Gesture>(), [&besides](const Gesture* each) {
        return each != &besides && (each->Now() == State::Began || each->Now() == State::Moving);
    });
}

StickerTransformController::Hit StickerTransformController::Touch(Gesture& gesture) {
    bool isGround = false;
    // The first graphic in the list that matches decides. The touch also changes the selection: a
    // decoration is selected before OnDrag first runs, and a touch that meets no handle,
    // decoration or button clears it.
    for (engine::Graphic* graphic : engine::Pointer::HitAll({gesture.Middle()})) {
        engine::SceneObject& object = graphic->Object();
        if (selected_ && TransformAnchor.Get() == &object) return Hit::Handle;
        if (object.Parent() == &Contents->Object()) {
            Select(&graphic->Rect());
            return Hit::Decoration;
        }
        // Returns before the selection is cleared, because Flip and Delete work on what is
        // selected.
        if (object.Get<engine::Button>() || object.Get<ImageButton>()) return Hit::Nothing;
        isGround |= &object == &Object();
    }
    Select(nullptr);
    return isGround ? Hit::Ground : Hit::Nothing;
}

void StickerTransformController::Select(UiRect* decoration) {
    selected_ = decoration;
    TransformController->Object().SetActive(decoration != nullptr);
    Place();
    ShowHandles(true, true);
}

void StickerTransformController::Place() {
    if (!selected_) return;
    Vector2 size = selected_->Size();
    TransformController->SetPosition(selected_->Position());
    TransformController->SetSize(size);
    // With DashMinSize 160 by 160, a decoration of 100 by 300 gets anchors of 160 by 300, and the
    // dashes replace the border because one side is too short.
    Anchors->SetSize(glm::max(size, DashMinSize));
    bool isSmall = size.x < DashMinSize.x || size.y < DashMinSize.y;
    DashImage->SetEnabled(isSmall);
    TransformBorder->SetEnabled(!isSmall);
    Turn(TransformController->Object(), TurnOf(selected_->Object()));
    for (const auto& handle : {TransformAnchor, DeleteAnchor, FlipAnchor}) Place(*handle);
}

Vector2 StickerTransformController::InView(const engine::SceneObject& object,
                                           Vector2 margin) const {
    engine::Rect view = UiRect::Find(Object())->Local();
    return glm::clamp(Vector2(Object().PointToLocal(object.Position())),
                      Vector2(view.x, view.y) + margin,
                      Vector2(view.x + view.width, view.y + view.height) - margin);
}

void StickerTransformController::Place(engine::SceneObject& handle) const {
    UiRect& rect = UiRect::Of(handle);
    // Back to its anchor first, or the shift from the last call would be measured along with the
    // new one.
    rect.SetPosition({0, 0});
    Vector2 seen = InView(handle, rect.Size() / 2.0F);
    const engine::SceneObject& frame = *handle.Parent();
    // The shift is found in the view but set in the parent's axes, which may be turned. The
    // difference of two converted points drops the parent's origin.
    Vector3 way = frame.PointToLocal(Object().PointToWorld({seen, 0})) -
                  frame.PointToLocal(handle.Position());
    rect.SetPosition(Vector2(way));
}

void StickerTransformController::ShowHandles(bool transform, bool others) {
    TransformAnchor->SetActive(transform);
    DeleteAnchor->SetActive(others);
    FlipAnchor->SetActive(others);
}

void StickerTransformController::End() {
    TransformBorder->color = white;
    ShowHandles(true, true);
}

// --- Moving, scaling and turning -------------------------------------------------------------------

float StickerTransformController::SnapAngleValue(float angle) {
    constexpr float near = 5;
    // fmod keeps the sign, hence the absolute value. With steps of 90, an angle of 87 lacks 3 and
    // becomes 90, -93 has a rest of 3 and becomes -90, and 50 stays. With SnapAngle 0 the rest is
    // not a number and both comparisons fail.
    float rest = std::abs(std::fmod(angle, SnapAngle));
    // Without an angle there is no rest.
    bool snaps = rest < near || SnapAngle - rest < near;
    TransformBorder->color = snaps ? TransformBorderSnapColor : white;
    return snaps ? SnapAngle * engine::RoundEven(angle / SnapAngle) : angle;
}

Vector2 StickerTransformController::WayOf(const Gesture& gesture) const {
    auto to = engine::Canvas::PointOn(Object(), {gesture.Middle()});
    auto from = engine::Canvas::PointOn(Object(), {gesture.Middle() - gesture.Moved()});
    return to && from ? *to - *from : Vector2();
}

void StickerTransformController::OnDrag(const Gesture& gesture) {
    if (held_ == Hit::Ground) return DragAvatar(gesture);
    if (!selected_) return;
    if (held_ == Hit::Handle) return DragHandle(gesture);
    if (gesture.Now() == State::Began) position_ = selected_->Position();
    constexpr float tap = 0.01F;
    Vector2 way = WayOf(gesture);
    bool isTap = std::abs(way.x) < tap && std::abs(way.y) < tap;
    // Counted from the start of the drag, so the correction below isn't carried into the next
    // step: a finger that overshoots the edge and comes back finds the decoration under it again.
    selected_->SetPosition(position_ + way);
    // Its middle stays in the picture.
    const engine::SceneObject& decoration = selected_->Object();
    Vector2 middle(Object().PointToLocal(decoration.Position()));
    selected_->SetPosition(selected_->Position() + InView(decoration) - middle);
    Place();
    if (gesture.Now() == State::Ended) {
        if (isTap) Start(SelectAnimation(selected_->Object()));
        return End();
    }
    if (!isTap) ShowHandles(false, false);
}

void StickerTransformController::DragHandle(const Gesture& gesture) {
    if (gesture.Now() == State::Ended) return End();
    // By its way: a second finger that comes down causes no jump.
    Vector2 way = WayOf(gesture);
    if (gesture.Now() == State::Began) {
        auto finger = engine::Canvas::PointOn(Contents->Object(), {gesture.Middle()});
        if (!finger) return;
        begin_ = Vector3(*finger - way - selected_->Position(), 0);
    }
    Vector2 from = Vector2(begin_) + way;
    float distance = std::max(glm::length(from), 1.0F);
    float angle = glm::degrees(std::atan2(from.y, from.x));
    if (gesture.Now() == State::Began) {
        // Here size_ is the size per unit of distance, and turn_ the finger's angle less the
        // decoration's. A width of 200 held 100 away gives 2, so 150 away it becomes 300.
        size_ = selected_->Size() / distance;
        turn_ = angle - TurnOf(selected_->Object());
        return;
    }
    Turn(selected_->Object(), SnapAngleValue(angle - turn_));
    selected_->SetSize(size_ * distance);
    ShowHandles(true, false);
    Place();
}

void StickerTransformController::DragAvatar(const Gesture& gesture) {
    if (!CharacterTransform || !Camera) return;
    if (gesture.Now() == State::Began) MeasureAvatar();
    Vector2 way = WayOf(gesture) / UiRect::Of(Object()).Size();
    Vector2 to = Vector2(begin_) + way;
    // A third of it stays in the picture, or it fills a third of that.
    const Vector2 least(figure_.x, figure_.y);
    const Vector2 size(figure_.width, figure_.height);
    const Vector2 third = glm::min(size, Vector2(1)) / 3.0F;
    // The lower bound holds the figure's far edge in view, the upper one its near edge. For a
    // width of 0.3 that begins 0.15 before the feet, a third is 0.1 and the feet may go from -0.05
    // to 1.05.
    to = glm::clamp(to, third - size - least, Vector2(1) - third - least);
    CharacterTransform->SetPosition(Camera->FromViewport({to, begin_.z}));
}

void StickerTransformController::MeasureAvatar() {
    Vector3 feet = CharacterTransform->Position();
    begin_ = Camera->ToViewport(feet);
    // As wide as its head.
    const Vector3 half(CharacterHeight / 6, 0, 0);
    Vector2 one(Camera->ToViewport(feet - half) - begin_);
    Vector2 other(Camera->ToViewport(feet + half + Vector3(0, CharacterHeight, 0)) - begin_);
    Vector2 least = glm::min(one, other);
    Vector2 most = glm::max(one, other);
    figure_ = {least.x, least.y, most.x - least.x, most.y - least.y};
}

void StickerTransformController::OnPinch(const Gesture& gesture) {
    if (!selected_) return;
    if (gesture.Now() == State::Began) size_ = selected_->Size();
    selected_->SetSize(size_ * gesture.Scale());
    Place();
    if (gesture.Now() == State::Ended) return End();
    ShowHandles(false, false);
}

void StickerTransformController::OnTurn(const Gesture& gesture) {
    if (!selected_) return;
    if (gesture.Now() == State::Began) turn_ = TurnOf(selected_->Object());
    // turn_ keeps the unsnapped start, so a snapped decoration can be turned free again: from 80,
    // 8 degrees more snap to 90, while 16 more give 96 and stay.
    Turn(selected_->Object(), SnapAngleValue(turn_ + gesture.Turned()));
    Place();
    if (gesture.Now() == State::Ended) return End();
    ShowHandles(false, false);
}

// --- Handles ---------------------------------------------------------------------------------------

void StickerTransformController::Flip() {
    if (!selected_) return;
    bool isFlipped = selected_->Object().LocalScale().x < 0;
    selected_->Object().SetLocalScale({isFlipped ? 1 : -1, 1, 1});
}

void StickerTransformController::Delete() {
    if (!selected_) return;
    engine::Destroy(selected_->Object());
    Select(nullptr);
}

engine::Routine StickerTransformController::SelectAnimation(
    engine::Ref<engine::SceneObject> target) {
    constexpr float length = 0.3F;
    constexpr float growth = 0.1F;
    if (engine::SceneObject* all = target->Parent()) target->SetPlace(all->ChildCount());
    float side = target->LocalScale().x < 0 ? -1 : 1;
    // Delete may destroy the target during a wait, so the reference is tested again after each
    // frame.
    for (double began = engine::Time::Now(); target; co_await engine::NextFrame{}) {
        float share = std::min(float(engine::Time::Now() - began) / length, 1.0F);
        // Half a sine wave: 1 at the start, 1.1 after 0.15 seconds, 1 again after 0.3.
        float size = 1 + growth * std::sin(share * glm::pi<float>());
        target->SetLocalScale({side * size, size, size});
        if (share >= 1) break;
    }
    if (target) target->SetLocalScale({side, 1, 1});
}
