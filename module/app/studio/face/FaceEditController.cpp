/*
 * Opens a popup in which handles on the avatar's face change the blend shapes of its description.
 * SetPart picks the handles' definition and how near the face is shown, OnStart narrows the camera
 * accordingly, and OnOpened ties the handles to the avatar and passes the description to the shell
 * when a change begins and ends. SetPart has to run before OnStart, which reads the nearness;
 * OnDestroy gives the camera its angle back.
 */
#include "module/app/studio/face/FaceEditController.h"

#include <cmath>

#include "engine/assets/Resources.h"
#include "engine/base/Enum.h"
#include "engine/base/Record.h"
#include "engine/base/Text.h"
#include "engine/world/World.h"
#include "module/QUVELO/context/QuveloContext.h"
#include "module/QUVELO/description/QuveloBlendShapeNames.h"
#include "module/app/application/MainAvatar.h"

ENGINE_COMPONENT(QuveloBlendShapeLandmarkController, "QuveloBlendShapeLandmarkController",
                 targetContext)
ENGINE_COMPONENT(FaceEditController, "FaceEditController", landmarkController)

using Quvelo::QuveloBlendShapeNames;

namespace {
const engine::AtStart install([] {
    *NativeProxyFaceEditor::Editor = [](const NativeProxyFaceEditor::Part& part) -> Popup* {
        auto* editor = TemplateFactory::Instantiate<FaceEditController>();
        if (editor) editor->SetPart(part);
        return editor;
    };
});
}  // namespace

void QuveloBlendShapeLandmarkController::InitBlendShapeIndex(const std::string& name, int& index,
                                                             float& weight) {
    // The index is the form's distance from the first deformation, so the third one gets 2.
    // Without a targetContext no form is known, so the context has to be set before indices are
    // asked for.
    auto form = QuveloBlendShapeNames::Parse(engine::Text::Lower(blendShapePrefix + name));
    bool isKnown = targetContext && QuveloBlendShapeNames::Deformations.Contains(form);
    index = isKnown ? int(form) - int(QuveloBlendShapeNames::Deformations.first) : -1;
    // Relies on the description listing its blend shapes in the order of the deformations,
    // starting with the first.
    weight = isKnown ? targetContext->Metadata.BlendShapes.at(size_t(index)).value : 0;
}

void QuveloBlendShapeLandmarkController::SetBlendShapeWeight(int index, float value) {
    if (index >= 0 && targetContext)
        targetContext->Metadata.BlendShapes.at(size_t(index)).value = value;
}

void FaceEditController::SetPart(NativeProxyFaceEditor::Part part) {
    // Indexed by the part's value, so the names have to stay in the order of the enumeration.
    constexpr const char* names[] = {"Eye", "Eyebrow", "Face", "Mouth", "Nose"};
    landmarkController->definition = engine::Resources::Load<BlendShapeControllerDefinition>(
        std::string("studio/face/") + names[size_t(part)]);
    using enum NativeProxyFaceEditor::Part;
    constexpr float near = 1.5F;
    nearness_ = part == Eye || part == Eyebrow ? near : 1;
}

void FaceEditController::OnStart() {
    PopupBase::OnStart();
    camera_ = MainAvatar::MainCamera();
    if (!camera_) return;
    angle_ = camera_->angle;
    // Dividing the tangent of the half angle, not the angle, makes things larger by exactly the
    // nearness. An angle of 40 degrees at 1.5 gives about 27.3.
    float half = std::tan(glm::radians(angle_ / 2)) / nearness_;
    camera_->angle = 2 * glm::degrees(std::atan(half));
    // The enlarged face needs a smaller change for the same way of the finger: a multiplier of 2
    // becomes 1.33.
    landmarkController->dragMultiplier /= nearness_;
}

void FaceEditController::OnDestroy() {
    if (camera_) camera_->angle = angle_;
    PopupBase::OnDestroy();
}

void FaceEditController::OnOpened() {
    PopupBase::OnOpened();
    Quvelo::QuveloContext* avatar = MainAvatar::MainContext();
    if (!avatar || !avatar->IsInitialized()) return;
    landmarkController->targetContext = *avatar;
    landmarkController->Target = avatar->Renderer();
    landmarkController->targetCamera = MainAvatar::MainCamera();
    // Builds a listener for one of the shell's functions. The JSON is written when the event is
    // raised, so beginning and end tell different states, and nothing is told once the avatar is
    // gone.
    auto tell = [avatar = engine::Ref(*avatar)](void (*hears)(const std::string&)) {
        return [avatar, hears] {
            if (avatar) hears(avatar->Metadata.ToJSON());
        };
    };
    landmarkController->OnBeginBlendShapeChange.Add(
        *this, tell(NativeProxyFaceEditor::OnBeginBlendShapeChanged));
    landmarkController->OnEndBlendShapeChange.Add(
        *this, tell(NativeProxyFaceEditor::OnEndBlendShapeChanged));
}
