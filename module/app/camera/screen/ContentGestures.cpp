/*
 * Lets fingers move, scale, turn, choose and throw away what stands in a camera's picture. Four
 * gestures on one object pass through the same gate in Recognise(), then through Follow(), which
 * has Take() look for the thing below the fingers when a gesture begins. All four share selected_,
 * so one gesture can change it while another is under way; panned_ and pinched_ remember what each
 * began with. A pan also drives the trash and the display of the floor, and EndPan() must undo
 * both however the pan ends.
 */
#include "module/app/camera/screen/ContentGestures.h"

#include <algorithm>
#include <cmath>

#include "engine/base/Curve.h"
#include "engine/base/Log.h"
#include "engine/base/Record.h"
#include "engine/base/Time.h"
#include "engine/device/Screen.h"
#include "engine/physics/Collider.h"
#include "engine/scene/Layer.h"
#include "engine/scene/Waits.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Pointer.h"
#include "module/QUVELO.Common/phone/HapticUtils.h"
#include "module/QUVELO.GUI/screen/Loading.h"
#include "module/app/camera/ar/Controllers.h"
#include "module/app/popup/ArPopupBase.h"

ENGINE_COMPONENT(ContentTransformBase, "ContentTransformBase", ViewCamera)
ENGINE_COMPONENT(ContentGestures, "ContentGestures", isEditMode, UseTrash, trash, trashBorder)

using engine::Gesture;
using engine::SceneObject;
using engine::Vector2;

namespace {

constexpr float border = 92;
constexpr float borderBelowFinger = 132;

/// Of the present frame: a gesture begins where the fingers were before it, however long the frame was.
Vector2 Step(const Gesture& gesture) {
    // The mean of all fingers: moves of 10 and 20 give 15. Without fingers it stays zero and
    // nothing is divided.
    Vector2 sum;
    for (const engine::Touch& finger : gesture.Fingers()) sum += finger.moved;
    return gesture.Fingers().empty() ? sum : sum / float(gesture.Fingers().size());
}

/// How high the picture is where the thing lies; it needn't turn with the phone.
float UnitsHigh(const ContentTransformBase& thing) {
    // Canvas units where there is a canvas, else pixels; OnPan() makes a ratio of it.
    const auto* canvas = thing.Object().GetAbove<engine::Canvas>();
    return canvas ? canvas->Size().y : float(engine::Screen::Height());
}

/// Whether it is part of a camera's picture, not of the screen's own controls.
bool IsInPictureOf(const engine::Graphic& graphic, const engine::Camera* camera) {
    const engine::Canvas* canvas = nullptr;
    // Goes on up to the root, so the outermost canvas decides, not the nearest. With a null camera
    // this finds canvases that have no eye.
    for (const SceneObject* above = &graphic.Object(); above; above = above->Parent()) {
        if (auto* found = above->Get<engine::Canvas>()) canvas = found;
    }
    return canvas && canvas->Eye() == camera;
}

/// Tabs below the picture let fingers through to it.
bool IsOnTabs(const SceneObject& object) {
    for (const SceneObject* above = &object; above; above = above->Parent()) {
        // Tabs are known by these names alone; under other names they would count as controls and
        // stop the gesture.
        if (above->name == "TAB_CONTENTS" || above->name == "TAB_ANIMATION") return true;
    }
    return false;
}

/// Those of what lies below the screen don't count.
bool IsOnControl(Vector2 finger, const SceneObject& screen) {
    for (engine::Graphic* hit : engine::Pointer::HitAll({finger})) {
        if (!IsInPictureOf(*hit, nullptr)) continue;
        if (&hit->Object() == &screen) return false;
        // A graphic without a listener stops nothing, and the search goes on to the next hit.
        bool isControl = hit->Object().Get<engine::PointerListener>() != nullptr;
        if (isControl && !IsOnTabs(hit->Object())) return true;
    }
    return false;
}

void ShowFloor(bool isShown) {
    auto* placement = KivraAdapter::Get<IPlacementController>();
    if (placement) placement->SetDetectedPlaneDisplay(isShown);
}

// What bounces at the moment, so that Bounce() can refuse a second start.
engine::Global<std::vector<engine::Ref<SceneObject>>> bouncing;

engine::Routine BounceOnce(engine::Ref<SceneObject> target) {
    const engine::Curve curve{{{0, 1}, {0.5F, 1.1F}, {1, 1}}};
    // Each frame scales from this value, not from the last frame's, so nothing adds up, and the
    // end restores it exactly.
    const engine::Vector3 before = target->LocalScale();
    const double begin = engine::Time::Now();
    while (target) {
        // The whole takes 0.3 seconds: after 0.15 the progress is 0.5 and the thing is at its
        // largest, 1.1 times its size.
        auto progress = float((engine::Time::Now() - begin) / 0.3);
        if (progress > 1) break;
        target->SetLocalScale(before * curve.At(progress));
        co_await engine::NextFrame{};
    }
    if (target) target->SetLocalScale(before);
    std::erase(*bouncing, target);
}

}  // namespace

void ContentGestures::Bounce(SceneObject& target) {
    // A second bounce would take the enlarged scale for the true one and leave the thing too
    // large.
    if (std::ranges::count(*bouncing, engine::Ref(target)) > 0) return;
    bouncing->push_back(target);
    engine::Dispatcher::Start(BounceOnce(target));
}

// --- What is chosen --------------------------------------------------------------------------------

void ContentGestures::Select(SceneObject* object) {
    // An object without a ContentTransformBase clears the choice just as null does.
    auto* transform = object ? object->Get<ContentTransformBase>() : nullptr;
    if (transform == selected_.Get()) return;
    selected_ = transform;
    Mark();
}

void ContentGestures::Deselect() {
    Unmark();
    selected_ = {};
}

void ContentGestures::Mark() {
    // At most one thing is marked. It is kept apart from selected_, as the choice may already have
    // moved on when the old mark has to go, and a chosen thing may bear no mark: in a booth, or
    // during a recording.
    Unmark();
    if (isRecording || !selected_ || selected_->Space() == ContentSpace::BoothSpace) return;
    marked_ = selected_;
    marked_->SetMarked(true);
}

void ContentGestures::Unmark() {
    if (marked_) marked_->SetMarked(false);
    marked_ = {};
}

bool ContentGestures::IsSolid() const {
    return selected_ && (selected_->Space() == ContentSpace::UI3DSpace ||
                         selected_->Space() == ContentSpace::SlamSpace);
}

void ContentGestures::Delete() {
    if (!selected_) return;
    engine::Ref object = selected_->Object();
    // Listeners are told while the object still exists. The reference is tested again before
    // Destroy(), as it may be gone by then.
    onDeleting.Raise(*object);
    auto* placement = KivraAdapter::Get<IPlacementController>();
    if (IsSolid() && placement) placement->RemoveObjectOnPlane(*object);
    Deselect();
    if (object) engine::Destroy(*object);
}

void ContentGestures::Flip() {
    if (!selected_) return;
    SceneObject& object = selected_->Object();
    // Mirrors by the sign of x alone: below zero becomes 1, else -1. The other two axes are set to
    // 1.
    object.SetLocalScale({object.LocalScale().x < 0 ? 1 : -1, 1, 1});
}

// --- What lies below a finger ----------------------------------------------------------------------

engine::Rect ContentGestures::Area() const {
    if (area) return area();
    return {0, 0, float(engine::Screen::Width()), float(engine::Screen::Height())};
}

Vector2 ContentGestures::InPicture(Vector2 finger) const {
    // From the shown area to the camera's pixels, by shares. If 1000 x 2000 at (0, 100) shows a
    // picture of 500 x 1000 at (0, 0), a finger at (500, 1100) lands on (250, 500). The area must
    // have a width and a height.
    engine::Rect shown = Area();
    engine::Rect picture = camera->Pixels();
    return {picture.x + (finger.x - shown.x) / shown.width * picture.width,
            picture.y + (finger.y - shown.y) / shown.height * picture.height};
}

ContentTransformBase* ContentGestures::FindFlat(Vector2 at, int fingers) const {
    for (engine::Graphic* hit : engine::Pointer::HitAll({at})) {
        if (!IsInPictureOf(*hit, camera.Get())) continue;
        auto* thing = hit->Object().GetAbove<ContentTransformBase>();
        if (!thing || thing->Space() != ContentSpace::UI2DSpace) continue;
        std::optional<Vector2> point = engine::Canvas::PointOn(thing->Object(), {at});
        // The thing may decline this point or number of fingers, or name another to be taken in
        // its stead. If it declines, the next hit is tried.
        auto* taken = point ? thing->TakenAt(*point, fingers) : nullptr;
        if (taken) return taken;
    }
    return nullptr;
}

ContentTransformBase* ContentGestures::FindSolid(Vector2 at) const {
    // The inverted mask leaves out the layer "Character" and tests the others.
    int layers = ~engine::Layer::Mask({"Character"});
    for (const engine::CastHit& hit :
         engine::Physics::RayAll(camera->ScreenRay(at), camera->far, layers)) {
        if (auto* thing = hit.collider->Object().GetAbove<ContentTransformBase>()) return thing;
    }
    return nullptr;
}

void ContentGestures::Take(Gesture& gesture) {
    // Goes back by this frame's movement, or a fast finger might already have left what it
    // touched.
    Vector2 finger = gesture.Middle() - Step(gesture);
    if (IsOnControl(finger, Object())) {
        gesture.Reset();
        bool isInBooth = selected_ && selected_->Space() == ContentSpace::BoothSpace;
        // A touch on a control keeps the choice where the control may be meant for it: when
        // editing only a booth is let go, otherwise only solid things are.
        if (isEditMode ? isInBooth : IsSolid()) Deselect();
        return SetTrashMode(false);
    }
    Vector2 at = InPicture(finger);
    auto* flat = FindFlat(at, int(gesture.Fingers().size()));
    // Flat things win over solid ones. This sets the choice without Select(), so the mark has to
    // be brought up to date below.
    selected_ = flat ? flat : FindSolid(at);
    if (!selected_) {
        Unmark();
        SetTrashMode(false);
        return onNothingHit.Raise();
    }
    SceneObject& object = selected_->Object();
    if (selected_->Space() == ContentSpace::UI2DSpace) {
        // To the last place among its siblings. It is one of them already, hence the minus one: of
        // 4 children the last is 3.
        object.SetPlace(object.Parent()->ChildCount() - 1);
        if (!isEditMode) return Unmark();
    }
    Mark();
    // Without a mark, as in a booth or during a recording, nobody is told of the choice.
    if (isEditMode && marked_) onSelected.Raise(object);
}

// --- Gestures --------------------------------------------------------------------------------------

void ContentGestures::OnCreate() {
    Recognise(Gesture::Kind::Drag, &ContentGestures::OnPan);
    Recognise(Gesture::Kind::Pinch, &ContentGestures::OnPinch);
    Recognise(Gesture::Kind::Rotate, &ContentGestures::OnRotate);
    Recognise(Gesture::Kind::Tap, &ContentGestures::OnTap);
}

void ContentGestures::Recognise(Gesture::Kind kind, Handler handler) {
    Object().Add<Gesture>([&](Gesture& gesture) {
        gesture.kind = kind;
        // Fingers anywhere count, so Follow() and Take() have to sort out those outside the area
        // or on controls.
        gesture.everywhere = true;
        if (kind == Gesture::Kind::Drag) {
            gesture.threshold = 4;
            gesture.most = 1;
        }
        gesture.changed.Add(*this, [this, &gesture, handler] {
            if (Active() && camera && IsOnTop()) return (this->*handler)(gesture);
            // Whatever the kind of gesture, a pan under way ends too; otherwise the trash and
            // floor would stay when a popup comes up.
            gesture.Reset();
            EndPan();
        });
    });
}

void ContentGestures::OnDisable() {
    Unmark();
    // No more gestures may arrive to end it.
    EndPan();
}

bool ContentGestures::IsOnTop() const {
    // Its overlay keeps fingers from widgets only, and a film would show what they move.
    if (Loading::HasLoading()) return false;
    auto* popup = Object().GetAbove<Popup>();
    return !popup || (popup->IsActive() && !ArPopup::IsOnNativePopup());
}

/// Whether it moves something. It takes what lies below it when it begins, or when `takes` says so.
bool ContentGestures::Follow(Gesture& gesture, bool takes) {
    if (gesture.Now() == Gesture::State::Failed) return false;
    engine::Rect shown = Area();
    // Only a given area has bounds. A finger that leaves it ends the gesture without deleting
    // anything, even over the trash.
    if (area && !shown.Contains(gesture.Middle())) {
        gesture.Reset();
        EndPan();
        return false;
    }
    if (takes || gesture.Now() == Gesture::State::Began) Take(gesture);
    // A gesture still waiting may have taken something, but doesn't move it yet.
    return selected_ && gesture.Now() != Gesture::State::Waiting;
}

void ContentGestures::OnPan(Gesture& gesture) {
    if (gesture.Now() == Gesture::State::Began) isOnTrash_ = false;
    if (!Follow(gesture, false)) {
        // What it moved is gone: the floor was lost.
        if (!selected_) EndPan();
        return;
    }
    if (gesture.Now() == Gesture::State::Began) {
        panned_ = selected_;
        // Units for each pixel of the finger's way: a canvas 1920 high, shown in 960 pixels, gives
        // 2.
        panned_->SetLocalScale(UnitsHigh(*panned_) / Area().height);
        // Starts where the finger was before it moved; the call to OnPanGesture() below then makes
        // up for that distance.
        panned_->InitTouch(InPicture(gesture.Middle() - gesture.Moved()));
        if (panned_->Space() == ContentSpace::SlamSpace && !isRecording) ShowFloor(true);
        return panned_->OnPanGesture(gesture.Moved());
    }
    // A second finger has taken something else.
    if (panned_ != selected_) return EndPan();
    // Read before listeners run, as selected_ may be gone after them.
    bool isInBooth = selected_->Space() == ContentSpace::BoothSpace;
    if (gesture.Now() == Gesture::State::Moving && !isInBooth) SetTrashMode(true);
    // Comes after SetTrashMode(), since the trash counts only while its mode is on.
    FollowTrash(gesture.Middle());
    onDirty.Raise();
    // Also where the finger leaves it.
    if (selected_) selected_->OnPanGesture(gesture.Moved());
    if (gesture.Now() == Gesture::State::Moving) return;
    // EndPan() clears the flag, so it is read first. The choice itself survives EndPan(), and
    // Delete() needs it.
    bool isThrownAway = isOnTrash_;
    EndPan();
    if (isThrownAway) return Delete();
    // When editing, the thing stays chosen for what comes next, unless it is in a booth.
    if (!isEditMode || isInBooth) Deselect();
}

void ContentGestures::EndPan() {
    // May be called without a pan. What needs panned_ comes before it is cleared.
    if (panned_) panned_->EndTouch();
    if (panned_ && panned_->Space() == ContentSpace::SlamSpace) ShowFloor(false);
    panned_ = {};
    isOnTrash_ = false;
    SetTrashMode(false);
}

void ContentGestures::OnPinch(Gesture& gesture) {
    // The end takes anew, so EndPinch() judges what lies below the fingers then.
    if (!Follow(gesture, gesture.Now() == Gesture::State::Ended)) return;
    if (gesture.Now() == Gesture::State::Ended) return EndPinch();
    // Also begins afresh when another gesture has changed the choice, so the new thing doesn't
    // jump by the scale reached so far.
    if (gesture.Now() == Gesture::State::Began || pinched_ != selected_) {
        pinched_ = selected_;
        beginScale_ = gesture.Scale();
        pinched_->InitScale();
    }
    if (gesture.Now() != Gesture::State::Moving || beginScale_ <= 0) return;
    onDirty.Raise();
    // Relative to the beginning: 1.8 after a start at 1.2 makes 1.5. The test above keeps zero
    // from being a divisor.
    if (pinched_) pinched_->OnScaleGesture(gesture.Scale() / beginScale_);
}

void ContentGestures::OnRotate(Gesture& gesture) {
    if (!Follow(gesture, false)) return;
    if (gesture.Now() == Gesture::State::Ended) return EndPinch();
    if (gesture.Now() == Gesture::State::Began) turned_ = 0;
    if (gesture.Now() != Gesture::State::Moving) return;
    onDirty.Raise();
    // The gesture tells its whole turn, the thing wants the part since the last call: 10 and then
    // 25 make steps of 10 and 15.
    float step = gesture.Turned() - std::exchange(turned_, gesture.Turned());
    if (selected_) selected_->OnRotateGesture(step);
}

void ContentGestures::EndPinch() {
    // Solid things are let go after a pinch or turn, while flat ones stay chosen.
    if (IsSolid()) Deselect();
    SetTrashMode(false);
}

void ContentGestures::OnTap(Gesture& gesture) {
    // A tap acts only at its end, so it has to ask Follow() to take what lies there.
    if (gesture.Now() != Gesture::State::Ended || !Follow(gesture, true)) return;
    // Listeners may remove the thing or change the choice, so both facts are fetched before they
    // are told.
    engine::Ref<SceneObject> tapped = selected_->Object();
    bool isInBooth = selected_->Space() == ContentSpace::BoothSpace;
    onTapped.Raise(*tapped);
    if (tapped && !isInBooth) Bounce(*tapped);
}

// --- The trash -------------------------------------------------------------------------------------

void ContentGestures::SetTrashMode(bool isTrashMode) {
    // Only turning it on can be refused; turning it off works during a recording too.
    if (isTrashMode && (isRecording || !UseTrash)) return;
    // Listeners hear of real changes only, though many paths call this with false again and again.
    if (std::exchange(isTrashMode_, isTrashMode) != isTrashMode) onTrashMode.Raise(isTrashMode);
}

void ContentGestures::FollowTrash(Vector2 finger) {
    bool isOver = isTrashMode_ && trash &&
                  std::ranges::any_of(engine::Pointer::HitAll({finger}),
                                      [this](auto* hit) { return hit->Object().IsUnder(*trash); });
    if (trashBorder) trashBorder->SetSize(Vector2(isOver ? borderBelowFinger : border));
    // Once on the way in, not for each movement above the trash; leaving and coming back does it
    // again.
    if (isOver && !isOnTrash_) HapticUtils::Execute(false);
    isOnTrash_ = isOver;
}
