#pragma once

#include "module/KIVRA/tracking/Filters.h"
#include "module/app/camera/ar/QuveloMojiController.h"

/// The head of the user's avatar, over the user's own. Below the anchor of a face.
class ARMaskPresenter : public QuveloMojiController {
public:
    /// Somebody wears one.
    static bool ExistArMask();

    void OnCreate() override;
    void OnEnable() override;
    void OnDisable() override;

private:
    void PutOn();
};

/// The avatar that stands before the camera moves its face and head like the user.
class ActionMaskPresenter : public QuveloMojiController {
public:
    void Initialize(Quvelo::QuveloContext& avatar);
    /// Degrees.
    void FaceRotation(engine::Vector3 turn);

    void OnLateFrame() override;

private:
    engine::Ref<engine::SceneObject> head_;
    engine::Vector3 faceRotation_;
    /// When the face was last there.
    double seenAt_ = 0;
    KIVRA::KFilter<engine::Quaternion> smooth_{0.003F, 0.01F};
};

/// Tells the user to look into the camera: first how it begins, then that the face is lost.
class ActionModeToastView : public engine::Component {
public:
    engine::Ref<engine::SceneObject> startActionMode;
    engine::Ref<engine::SceneObject> errorActionMode;

    void SetExitFace(bool exitFace);
    void OnEnable() override { SetExitFace(false); }

private:
    bool exitFace_ = false;
};
