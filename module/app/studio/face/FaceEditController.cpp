#include "module/app/studio/face/FaceEditController.h"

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
    auto form = QuveloBlendShapeNames::Parse(engine::Text::Lower(blendShapePrefix + name));
    bool isKnown = targetContext && QuveloBlendShapeNames::Deformations.Contains(form);
    index = isKnown ? int(form) - int(QuveloBlendShapeNames::Deformations.first) : -1;
    weight = isKnown ? targetContext->Metadata.BlendShapes.at(size_t(index)).value : 0;
}

void QuveloBlendShapeLandmarkController::SetBlendShapeWeight(int index, float value) {
    if (index >= 0 && targetContext)
        targetContext->Metadata.BlendShapes.at(size_t(index)).value = value;
}

void FaceEditController::SetPart(NativeProxyFaceEditor::Part part) {
    constexpr const char* names[] = {"Eye", "Eyebrow", "Face", "Mouth", "Nose"};
    landmarkController->definition = engine::Resources::Load<BlendShapeControllerDefinition>(
        std::string("studio/face/") + names[size_t(part)]);
}

void FaceEditController::OnOpened() {
    PopupBase::OnOpened();
    Quvelo::QuveloContext* avatar = MainAvatar::MainContext();
    if (!avatar || !avatar->IsInitialized()) return;
    landmarkController->targetContext = *avatar;
    landmarkController->Target = avatar->Renderer();
    landmarkController->targetCamera = MainAvatar::MainCamera();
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
