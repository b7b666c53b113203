/*
 * Turns taps and drags over the picture of an avatar into clicks and rotation. Both begin with
 * IsCharacterHit, which compares the touched point with the avatar's box as the camera sees it.
 * OnDragBegin keeps the finger and the angle of that moment, and OnDrag works out each new angle
 * from them until OnDragEnd lets the finger go. Camera and avatar fall back to the user's own when
 * none is set.
 */
#include "module/app/studio/preview/CharacterInputController.h"

#include "engine/base/Record.h"
#include "engine/device/Screen.h"
#include "engine/ui/Canvas.h"
#include "module/app/application/MainAvatar.h"

ENGINE_COMPONENT(CharacterInputController, "CharacterInputController", targetCamera, targetContext,
                 clicked)

using engine::PointerEvent;
using engine::Vector2;
using engine::Vector3;

namespace {
/// As it stands now.
engine::Bounds BodyOf(const Quvelo::QuveloContext& avatar) {
    // The box is built from the bones' positions alone, so it's widened by this on every side.
    constexpr float flesh = 0.07F;
    engine::Bounds box{avatar.Renderer()->root->Position(), {}};
    for (const auto& bone : avatar.Bones()) box.Include(bone.second->Position());
    box.extents += flesh;
    return box;
}
}  // namespace

engine::Camera* CharacterInputController::TargetCamera() {
    if (!targetCamera) targetCamera = MainAvatar::MainCamera();
    return targetCamera.Get();
}

Quvelo::QuveloContext* CharacterInputController::TargetContext() {
    if (!targetContext) targetContext = MainAvatar::MainContext();
    return targetContext.Get();
}

bool CharacterInputController::IsCharacterHit(engine::ScreenPoint point) {
    const engine::Camera* camera = TargetCamera();
    const Quvelo::QuveloContext* avatar = TargetContext();
    if (!camera || !avatar || !avatar->IsInitialized()) return false;
    const engine::UiRect& panel = engine::UiRect::Of(Object());
    std::optional<Vector2> local = engine::Canvas::PointOn(Object(), point);
    if (!local) return false;
    // From units around the pivot to 0..1 over the panel, to match the camera's viewport: in a
    // panel 400 wide with its pivot at 0.5, 100 becomes 0.75.
    Vector2 at = *local / panel.Size() + panel.Form().pivot;
    engine::Bounds body = BodyOf(*avatar);
    Vector2 least{1, 1};
    Vector2 most{0, 0};
    for (int corner = 0; corner < 8; ++corner) {
        // The three bits of the number pick the signs: corner 5 is (1, -1, 1).
        Vector3 side{(corner & 1) != 0 ? 1 : -1, (corner & 2) != 0 ? 1 : -1,
                     (corner & 4) != 0 ? 1 : -1};
        Vector2 seen(camera->ToViewport(body.center + body.extents * side));
        least = glm::min(least, seen);
        most = glm::max(most, seen);
    }
    return at.x >= least.x && at.y >= least.y && at.x <= most.x && at.y <= most.y;
}

void CharacterInputController::OnClick(const PointerEvent& event) {
    if (IsCharacterHit(event.position)) clicked.Raise();
}

void CharacterInputController::OnDragBegin(const PointerEvent& event) {
    // Where the finger went down counts, not where it has come to since.
    if (!IsCharacterHit(event.pressPosition)) return;
    finger_ = event.finger;
    initRotation_ = TargetContext()->Object().LocalAngles().y;
}

void CharacterInputController::OnDrag(const PointerEvent& event) {
    // An empty finger_ equals no finger, so a drag that began beside the avatar does nothing.
    if (finger_ != event.finger || !TargetContext()) return;
    constexpr float wholeScreen = 180;
    float way = event.position.at.x - event.pressPosition.at.x;
    engine::SceneObject& avatar = TargetContext()->Object();
    Vector3 angles = avatar.LocalAngles();
    // Reckoned from the start of the drag, not from the last move, so no rounding adds up. A
    // quarter of the width to the right is 45 degrees less.
    angles.y = initRotation_ - way / float(engine::Screen::Width()) * wholeScreen;
    avatar.SetLocalAngles(angles);
}

void CharacterInputController::OnDragEnd(const PointerEvent& event) {
    if (finger_ == event.finger) finger_.reset();
}
