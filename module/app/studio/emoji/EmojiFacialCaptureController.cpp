/*
 * Lets a face tracker drive the avatar's blend shapes while the popup is open. Opening keeps the
 * expression in before_, clears it and adds the tracker; late frames pass its shapes on; closing
 * reads the mesh and makes what it shows the avatar's expression. Cancel drops the tracker first,
 * so OnClosing finds none and leaves the restored expression alone.
 */
#include "module/app/studio/emoji/EmojiFacialCaptureController.h"

#include <algorithm>

#include "engine/base/Record.h"
#include "module/QUVELO/description/QuveloBlendShapeNames.h"

ENGINE_COMPONENT(EmojiFacialCaptureController, "EmojiFacialCaptureController", previewImage)
ENGINE_CALLS(EmojiFacialCaptureController, Cancel)

using Expression = Quvelo::QuveloContext::Expression;
using Quvelo::QuveloBlendShapeNames;

void EmojiFacialCaptureController::OnOpened() {
    PopupBase::OnOpened();
    if (!avatar) return Close();
    before_ = avatar->FacialExpression();
    avatar->SetFacialExpression({});
    faceTracker_ = avatar->Object().Add<ARKitFaceTracker>([this](ARKitFaceTracker& tracker) {
        tracker.Target = avatar->Renderer();
        tracker.blendShapePrefix = "quvelo.";
    });
    faceTracker_->Run();
}

void EmojiFacialCaptureController::OnLateFrame() {
    if (faceTracker_) faceTracker_->UpdateBlendShapes();
}

void EmojiFacialCaptureController::OnClosing() {
    PopupBase::OnClosing();
    if (!faceTracker_ || !avatar) return;
    Expression seen = Seen();
    // When every expression weight is 0, as when no face was seen, the former expression comes
    // back.
    avatar->SetFacialExpression(seen.empty() ? before_ : seen);
    Destroy(*faceTracker_);
}

/// Of the avatar's face, without its own forms.
Expression EmojiFacialCaptureController::Seen() const {
    Expression seen;
    const engine::SkinnedModel& face = *avatar->Renderer();
    for (size_t i = 0; i < face.mesh->ShapeCount(); ++i) {
        auto shape = QuveloBlendShapeNames::ParseMeshShape(face.mesh->ShapeAt(i).name);
        bool isExpression =
            shape && std::ranges::any_of(QuveloBlendShapeNames::AllExpressions,
                                         [&](const auto& range) { return range.Contains(*shape); });
        // Pairs of the mesh's own shape index and its weight; shapes at 0 are left out.
        if (isExpression && face.ShapeWeight(i) != 0) seen.emplace_back(i, face.ShapeWeight(i));
    }
    return seen;
}

void EmojiFacialCaptureController::Cancel() {
    if (faceTracker_) Destroy(*faceTracker_);
    faceTracker_ = {};
    if (avatar) avatar->SetFacialExpression(before_);
    Close();
}
