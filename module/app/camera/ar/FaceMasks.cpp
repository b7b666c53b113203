/*
 * Moves an avatar's head with the user's face in two ways. A mask hangs at the anchor of the face
 * and is shifted so that its head covers the user's; an avatar in its stead gets the turn of the
 * face through an event, remembers it, and applies it to its head bone late in each frame. The
 * last part picks which of two messages is shown.
 */
#include "module/app/camera/ar/FaceMasks.h"

#include "engine/base/Record.h"
#include "engine/base/Time.h"
#include "engine/scene/Scenes.h"
#include "module/KIVRA/tracking/ARFaceAttacher.h"
#include "module/app/avatar/QuveloMojiLoader.h"

ENGINE_COMPONENT(ARMaskPresenter, "ARMaskPresenter")
ENGINE_COMPONENT(ActionMaskPresenter, "ActionMaskPresenter")
ENGINE_COMPONENT(ActionModeToastView, "ActionModeToastView", startActionMode, errorActionMode)

using engine::SceneObject;
using engine::Vector3;

// --- Over the user's face --------------------------------------------------------------------------

namespace {
// Counts the enabled presenters, so one mask that goes doesn't hide that another is still worn.
engine::Global<int> worn;
}

bool ARMaskPresenter::ExistArMask() { return *worn > 0; }
void ARMaskPresenter::OnEnable() { ++*worn; }
void ARMaskPresenter::OnDisable() { --*worn; }

void ARMaskPresenter::OnCreate() {
    auto& loader = Object().GetOrAdd<Quvelo::QuveloMojiLoader>();
    loader.OnInitialized.Add(*this, [this] { PutOn(); });
}

void ARMaskPresenter::PutOn() {
    auto* avatar = Object().GetBelow<Quvelo::QuveloContext>(true);
    if (!avatar) return;
    avatar->Object().SetLocalPosition({});
    avatar->Object().SetLocalRotation({1, 0, 0, 0});
    avatar->Object().SetLocalScale(Vector3(1));
    // So that its head is where the anchor is.
    Object().SetLocalPosition({0, -0.954F, -0.07F});
    Begin(*avatar);
}

// --- In its stead ----------------------------------------------------------------------------------

void ActionMaskPresenter::Initialize(Quvelo::QuveloContext& avatar) {
    head_ = avatar.Bone("head");
    Begin(avatar);
    KIVRA::ARFaceAttacherInterface::FaceTurned().Add(*this,
                                                     [this](Vector3 turn) { FaceRotation(turn); });
}

void ActionMaskPresenter::FaceRotation(Vector3 turn) {
    // Nobody's head lies on the shoulder.
    if (turn.z > 45 && turn.z < 180) turn.z = 45;
    // With 45 as the limit to either side, 170 has become 45 above, and 200 becomes 315 here.
    if (turn.z >= 180 && turn.z < 315) turn.z = 315;
    faceRotation_ = {turn.x, turn.y + 180, turn.z};
    seenAt_ = engine::Time::Now();
}

void ActionMaskPresenter::OnLateFrame() {
    QuveloMojiController::OnLateFrame();
    if (!head_) return;
    // It isn't found in each of the camera's pictures.
    constexpr double lost = 0.1;
    // Zeros give the same pose as a face that looks straight on with a turn of 180: 360 - 0 and
    // 360 - (180 + 180) are one angle.
    if (engine::Time::Now() - seenAt_ > lost) faceRotation_ = {};
    // As the head's bone lies in its neck.
    Vector3 turn(360 - faceRotation_.y, faceRotation_.x - 12.18011F, faceRotation_.z + 90);
    head_->SetLocalRotation(smooth_.Execute(engine::FromAngles(turn)));
}

// --- What the user is told -------------------------------------------------------------------------

void ActionModeToastView::SetExitFace(bool exitFace) {
    // While the first message is in the scene each call ends here, so the second can't replace it
    // until something else has hidden it.
    if (exitFace == exitFace_ || (startActionMode && startActionMode->InScene())) return;
    if (startActionMode) startActionMode->SetActive(exitFace);
    if (errorActionMode) errorActionMode->SetActive(!exitFace);
    exitFace_ = exitFace;
}
