#pragma once

#include <map>
#include <memory>

#include "engine/graphics/Camera.h"
#include "module/KIVRA/session/SessionProvider.h"
#include "module/KIVRA/tracking/ARFaceAttacher.h"
#include "module/KIVRA/tracking/SenseTimeController.h"
#include "module/KIVRA/view/ARObjectPlacementManager.h"
#include "module/KIVRA/view/BackgroundRenderer.h"

namespace KIVRA {

enum class GuideType : int32_t { None, Face, UseSlam, ResetSlam };

/// A session: it runs while its object is active, and shows what `ACConfig` says then.
class StickerManager : public engine::Component {
public:
    /// After videos, before whoever looks at the session's picture.
    static constexpr int Order = -40;

    // Of the session's template.
    engine::Ref<engine::Camera> arCamera;
    /// Hidden; each face that is seen gets a copy.
    engine::Ref<ARFaceAttacher> faceTarget;
    /// In pixels of the screen, 0 in the middle. The first one is nearer.
    engine::Ref<engine::SceneObject> ui2DParent;
    engine::Ref<engine::SceneObject> ui3DParent;
    /// In metres, from where the phone was at first.
    engine::Ref<engine::SceneObject> slamParent;

    engine::Camera& ArCamera() const { return *arCamera; }
    BackgroundRenderer& ArCameraBg() const { return *arCamera->Object().Get<BackgroundRenderer>(); }
    ARObjectPlacementManager& PlacementManager() const {
        return *Object().Get<ARObjectPlacementManager>();
    }
    engine::SceneObject& Ui2DParent() const { return *ui2DParent; }
    engine::SceneObject& Ui3DParent() const { return *ui3DParent; }
    engine::SceneObject& SlamParent() const { return *slamParent; }
    /// Null before a camera.
    IReplay* Replay() const { return provider_ ? provider_->Replay() : nullptr; }
    /// Answered once its first picture can be shown.
    engine::Answer<> Prepared() const;

    /// Takes away what lies over the picture or stands in it, and what was chosen to lie behind.
    void ResetContents();
    /// Shows what is known of the floor, while the user moves something on it.
    void SetDetectedPlaneDisplay(bool isActive);

    /// In each frame: whether a face is there; whether the floor is still looked for. For two seconds: it was lost, and
    /// what stood on it went.
    static engine::Event<GuideType, bool>& OnSetGuideType();
    /// 1: the medium can't be played.
    static engine::Event<int>& OnCatchException();

    void OnCreate() override;
    void OnEnable() override;
    void OnDisable() override;
    void OnFrame() override;

private:
    void FollowFloor();
    void ResetContentsForSlam();
    void FollowFaces();
    void DropFaces();

    std::unique_ptr<SessionProvider> provider_;
    std::unique_ptr<SenseTimeController> senseTimeController_;
    /// Its players.
    engine::Ref<engine::SceneObject> place_;
    std::map<int, engine::Ref<ARFaceAttacher>> faces_;
};

}  // namespace KIVRA
