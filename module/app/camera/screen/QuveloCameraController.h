#pragma once

#include "engine/ui/Button.h"
#include "engine/ui/Mask.h"
#include "module/KIVRA/session/StickerManager.h"
#include "module/app/camera/screen/BasePopupPresenter.h"
#include "module/app/camera/screen/CameraWidgets.h"
#include "module/app/widgets/ToolTipManager.h"

class ActionModeToastView;
namespace Quvelo {
class QuveloContext;
}

/// The camera: the user's avatar that moves as the user does, the avatar in its room, masks on faces, avatars on the
/// floor. What is taken goes to the media editor.
class QuveloCameraController : public BasePopupPresenter {
public:
    /// What was taken or chosen, for an editor.
    struct Shot {
        KIVRA::Media media;
        /// "camera" or "gallery".
        std::string place;
        std::string analytics;
        std::vector<QuveloPhotoBoothCharacter> members;
        PreCondition former;
    };
    /// Makes the editor, not yet open. It answers with a file that belongs to the chat which opened the camera, or with
    /// anything else to go back to the camera; with "" when all is being closed.
    static inline engine::Global<std::function<PopupBase<std::string>*(const Shot&)>> Editor;
    /// A figure whose pose the first avatar takes, if `useBoneInfo` says so; then it is gone.
    static inline engine::Global<engine::Ref<engine::SceneObject>> PoseObject;

    // Of the template.

    engine::Ref<CameraPreview> preview;
    /// All that lies over it. Beside an open sheet only the picture is seen.
    std::vector<engine::Ref<engine::Fade>> controls;
    engine::Ref<CameraRecordButton> recordButton;
    engine::Ref<SelectCenterCellScrollView> selectCenterCellScrollView;
    engine::Ref<engine::SceneObject> cameraModeTouchBlock;
    engine::Ref<engine::Toggle> zoomButton;
    engine::Ref<engine::Toggle> arMaskButton;
    engine::Ref<engine::SceneObject> cameraSwapButton;
    /// In place of the next one while the avatar acts like the user.
    engine::Ref<engine::SceneObject> gestureButton;
    engine::Ref<AdjustAlphaView> characterButton;
    engine::Ref<engine::SceneObject> bgButton;
    engine::Ref<RoundedRectangleButton> albumButton;
    engine::Ref<ActionModeToastView> actionModeToast;
    /// The avatar's head can't be seen: told once.
    engine::Ref<engine::SceneObject> contentPosToast;
    engine::Ref<engine::SceneObject> useSlamGuide;
    engine::Ref<engine::SceneObject> resetSlamGuide;
    engine::Ref<ToolTipManager> guideBox;

    // Its buttons.

    void OnClickClose();
    void OnSwapCamera();
    void OnZoomButton(bool isZoomIn) { ZoomInOut(isZoomIn); }
    void OnAREmoji(bool isOn);
    /// Another avatar; or something else for the one that acts like the user.
    void OnCharacter();
    void OnBackground();
    void OnFilter();
    void OnSticker();
    void Capture();
    void StartRecord();
    void StopRecord();
    void OnSelectMedia();

    /// Avatar that was placed last.
    engine::Ref<engine::SceneObject> LastCreatedCharacter;

    /// A film is being shot.
    bool HasUnsavedWork() const override { return CurrentMode() == UiMode::OnRecording; }
    std::string LossText() const override { return UnsavedWork::filmLost; }

    void OnLateFrame() override;
    void OnDisable() override { isShutterLocked_ = false; }

protected:
    void OnOpened() override;
    void OnChangedSticker() override;
    void OnBackKeyDown() override;

private:
    /// What the bubbles explain.
    enum Guide : int32_t { Modes, Shutter, AvatarsAgain };

    engine::Routine Begin();
    void ListenToFramework();
    UiMode FirstMode() const;
    engine::Routine ShowNotices() const;
    void OnModeChosen();
    engine::Routine SwitchTo(UiMode mode, bool reset);
    void ShowButtons();
    engine::Rect PictureRoom() const;
    std::vector<engine::Rect> Covered() const;
    void OnGuide(KIVRA::GuideType guide, bool detected);

    // The avatar: CameraAvatar.cpp

    engine::RoutineOf<bool> LoadBooth(UiMode mode);
    bool IsSearchingFloor() const;
    engine::RoutineOf<bool> PlaceBooth(std::string id, UiMode mode);
    static void TakePose(ARContent& content);
    Quvelo::QuveloContext* Avatar() const;
    void ActLikeTheUser();
    void TakeAnother();
    void ZoomInOut(bool isZoomIn);

    // What is taken: CameraShots.cpp

    void LockShutter();
    engine::Routine TakePhoto();
    engine::Routine TakeFilm();
    engine::RoutineOf<bool> IsFilmDropped(std::filesystem::path film);
    engine::RoutineOf<bool> MayHear();
    void FillAlbum();
    void OpenPicked(const std::string& path);
    engine::Routine OpenMediaEditor(Shot shot);
    engine::Routine OpenTaken(KIVRA::Media media);
    engine::Routine AskAboutUnkept();
    Shot MakeShot(KIVRA::Media media) const;

    engine::Ref<Quvelo::QuveloContext> actor_;
    UiMode lastCameraMode_ = UiMode::None;
    /// When the user's face was last there.
    double faceSeenAt_ = 0;
    /// How often the floor was there, one time after the other.
    int readyToAr_ = 0;
    /// What stood there has gone with it.
    bool wasFloorLost_ = false;
    bool isShutterLocked_ = false;
    engine::Connection unlocking_;
    /// Only the last avatar that was wished for still comes.
    int loads_ = 0;
};
