#pragma once

#include "module/app/popup/Popup.h"
#include "module/app/studio/face/BlendShapeLandmarkController.h"

namespace Quvelo {
class QuveloContext;
}

/// Handles that change the face in an avatar's description, not in its mesh.
class QuveloBlendShapeLandmarkController : public BlendShapeLandmarkController {
public:
    engine::Ref<Quvelo::QuveloContext> targetContext;

protected:
    /// Its place in the description; -1 unless it is a form of the face.
    void InitBlendShapeIndex(const std::string& name, int& index, float& weight) override;
    void SetBlendShapeWeight(int index, float value) override;
};

/// Lets the user form a part of the avatar's face with a finger. The shell hears the whole description before and after each
/// change; it decides what is kept.
class FaceEditController : public PopupBase<bool> {
public:
    engine::Ref<QuveloBlendShapeLandmarkController> landmarkController;

    void SetPart(NativeProxyFaceEditor::Part part);
    void OnStart() override;
    void OnDestroy() override;

protected:
    void OnOpened() override;

private:
    /// What lies close together is shown from nearer.
    float nearness_ = 1;
    /// The avatar's camera, and its own angle.
    engine::Ref<engine::Camera> camera_;
    float angle_ = 0;
};
