#pragma once

#include <array>
#include <optional>
#include <string>
#include <vector>

#include "module/KIVRA/session/Sessions.h"
#include "module/QUVELO.API/catalogue/QuveloBoothContent.h"
#include "module/app/camera/ar/Controllers.h"
#include "module/app/camera/screen/ContentGestures.h"
#include "module/app/popup/ArPopupBase.h"

struct AnalyticsContainer;

/// What the screens with a camera share: the camera screen and the editors. Such a screen holds the camera framework
/// while it is open, has a mode that says what it shows, and at most one popup of its own.
class BasePopupPresenter : public ArPopupBase<std::string> {
public:
    /// The camera's modes have a bit each, of which `OnCameraMask` is the sum.
    enum class UiMode : int32_t {
        None = -1,
        OnRecording = 1,
        OnCameraEditor = 2,
        OnGalleryEditor = 3,
        OnTextInput = 4,
        /// Never a mode: what is shown while something is dragged.
        OnTrashVisible = 5,
        OnClosing = 6,
        OnChatEditor = 7,
        OnFullScreen = 8,
        OnBoothEditor = 9,
        OnCameraAction = 16,
        OnCameraRoom = 17,
        OnCameraFrontFace = 32,
        OnCameraRearFace = 64,
        OnCameraRearSlam = 128,
        OnCameraMask = 240,
    };
    /// What whoever opens the camera can ask for.
    enum class CameraMode : int32_t { none = -1, action, room, normal, ar };

    struct PreCondition {
        CameraMode cameraMode = CameraMode::none;
        /// As it stands in an address.
        std::string hashTag;
        /// A chat that gets what is taken.
        std::string shareTo;
        /// What the screen before told the statistics.
        std::string analytics;
        bool useBoneInfo = false;
        bool existCharacter = false;
        bool existBg = false;
        /// Those of avatars on what was taken, in shares of the picture.
        std::vector<engine::Rect> faces;
        std::optional<QuveloBoothContent> BoothContent;

        std::string HashTag() const;
        bool IsOnChat() const;
    };
    PreCondition PreConditionFromScheme;

    /// What a mode shows and hides.
    struct ToggleObjects {
        UiMode mode = UiMode::None;
        std::vector<engine::Ref<engine::SceneObject>> on;
        std::vector<engine::Ref<engine::SceneObject>> off;
    };

    // Of the template.

    std::vector<ToggleObjects> toggleUI;
    std::vector<engine::Ref<engine::SceneObject>> topNavigation;
    /// Covers the picture while another one is loaded.
    engine::Ref<engine::Graphic> fadeImage;

    // --- The mode. `None` counts as each of the camera's.

    UiMode CurrentMode() const { return mode_; }
    void SetMode(UiMode mode);
    /// To the last mode of a camera or an editor.
    void BackToPrevMode() { SetMode(lastCoreMode_); }
    static bool IsCamera(UiMode mode) { return (int(mode) & int(UiMode::OnCameraMask)) != 0; }
    static bool IsEditor(UiMode mode);
    static bool UsesRearCamera(UiMode mode) { return (int(mode) & 0xC0) != 0; }
    static bool UsesFace(UiMode mode) { return (int(mode) & 0x60) != 0; }

    /// Covers the picture, loads the session that the mode needs, and shows it. False: it can't be had.
    engine::RoutineOf<bool> ChangeSticker(UiMode mode, KIVRA::Media media = {}, bool reset = true,
                                          engine::Color flash = {0, 0, 0, 1});
    void FadeOutUi(engine::Color color, float duration);
    void FadeInUi();
    void SetTopNavigationVisible(bool isVisible);

    // --- Popups of its own

    /// True: this press doesn't count. A popup is open, something is being loaded, or another press was just now.
    bool CheckExistButtonEvent();
    /// Null when the press doesn't count.
    template <typename Page>
    Page* OpenSubPopup() {
        if (CheckExistButtonEvent()) return nullptr;
        auto* page = PopupExtensions::OpenPopuphPage<Page>(&Object(), false);
        if (page) AddPopup(*page);
        return page;
    }
    virtual void AddPopup(Popup& popup);
    Popup* CurrentPopup() const { return currentPopup_.Get(); }
    /// For another avatar, or for one that stands there.
    void OpenCharacterPopup(engine::SceneObject* chosen = nullptr);

    ContentGestures& Gestures() const { return *Object().Get<ContentGestures>(); }

    // --- What the statistics hear

    std::string AnalyticsRatio = "Original";
    float AspectRatio = 0;
    bool AnalyticsRatioChanged = false;
    bool UseTrim = false;
    /// All that can be told of the picture as it is now.
    engine::Json GetAllAnalytics(const std::string& place, bool isVideo, CameraMode mode) const;
    /// On top of what the screen before told, if there was one.
    engine::Json MergeAndGetAllAnalytics(const std::string& place, bool isVideo,
                                         const std::string& former) const;

    /// "" for a photo or video that can be edited, else the key of what is wrong with it. A photo may still be damaged:
    /// whoever reads it then tells CC_ALERT_MEDIA_FILE_NOT_SUPPORT.
    static std::string CheckMediaValidation(const std::string& path);
    static bool IsVideoExt(const std::filesystem::path& path);

    void OnCreate() override;
    void OnDestroy() override;
    using ArPopupBase::Close;
    void Close() override;

protected:
    void OnOpened() override;
    void OnBackKeyDown() override;
    /// Goes on while an editor hides the screen, ends when it closes.
    void StartWork(engine::Routine work);
    /// Another session is there, still covered.
    virtual void OnChangedSticker() {}
    /// What an editor knows besides what stands before the camera.
    virtual void Describe(AnalyticsContainer& analytics) const;

private:
    void Release();
    const ToggleObjects* ObjectsOf(UiMode mode) const;
    void Toggle(UiMode off, UiMode on);
    void AddRatio(engine::Json& analytics) const;

    std::optional<KivraAdapter::Hold> hold_;
    std::unique_ptr<engine::Scope> work_ = std::make_unique<engine::Scope>();
    UiMode mode_ = UiMode::None;
    UiMode lastCoreMode_ = UiMode::None;
    engine::Ref<Popup> currentPopup_;
    bool wasPressed_ = false;
    bool isCovered_ = false;
};
