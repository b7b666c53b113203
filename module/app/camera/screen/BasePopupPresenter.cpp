/*
 * Gives the camera screen and its editors their shared behaviour: a mode with the objects it
 * shows, a cover over the picture while a session loads, a guard against double presses and a
 * check of chosen media. ChangeSticker ties these together: it covers, sets the mode, loads, and
 * uncovers whether or not the load worked. OnOpened takes the hold on the framework, and both
 * Close and OnDestroy give it back through Release.
 */
#include "module/app/camera/screen/BasePopupPresenter.h"

#include <algorithm>
#include <map>

#include "engine/base/Log.h"
#include "engine/base/Record.h"
#include "engine/base/Text.h"
#include "engine/net/Url.h"
#include "module/QUVELO.Common/phone/NativeCameraRoll.h"
#include "module/QUVELO.GUI/motion/QuveloTween.h"
#include "module/QUVELO.GUI/screen/Loading.h"
#include "module/app/world-network/lobby/WorldLobby.h"

using UiMode = BasePopupPresenter::UiMode;

ENGINE_ENUM(BasePopupPresenter::UiMode, None, OnRecording, OnCameraEditor, OnGalleryEditor,
            OnTextInput, OnTrashVisible, OnClosing, OnChatEditor, OnFullScreen, OnBoothEditor,
            OnCameraAction, OnCameraRoom, OnCameraFrontFace, OnCameraRearFace, OnCameraRearSlam,
            OnCameraMask)
ENGINE_RECORD(BasePopupPresenter::ToggleObjects, mode, on, off)
ENGINE_RECORD(BasePopupPresenter, toggleUI, topNavigation, fadeImage)

namespace {

/// Others see that the user takes pictures, as long as one of these screens is open.
engine::Global<int> openScreens;
// Only the first screen to open and the last to go change the state: 0 to 1 sets it, 1 to 2 and 2
// to 1 do nothing, 1 to 0 clears it. The connector may be gone by then, hence the null check.
void CountOpen(int change) {
    *openScreens += change;
    if (change > 0 && *openScreens == 1) {
        WorldLobby::TheConnector().SetOnlineState("quvelo_camera");
    } else if (auto* connector = WorldLobby::Connector::instance();
               *openScreens == 0 && connector) {
        connector->SetOnlineState("");
    }
}

KIVRA::Wish WishOf(UiMode mode, KIVRA::Media media) {
    switch (mode) {
        case UiMode::OnCameraEditor:
        case UiMode::OnGalleryEditor:
        case UiMode::OnChatEditor:
        case UiMode::OnBoothEditor: return {.media = std::move(media)};
        // A tiny picture asks for the plain room.
        case UiMode::OnCameraRoom: return {.media = engine::Make<engine::Texture>(2, 2)};
        case UiMode::OnCameraAction:
            return {.useCamera = true, .useFaceTracking = true, .hideArMask = true};
        case UiMode::OnCameraFrontFace: return {.useCamera = true, .useFaceTracking = true};
        case UiMode::OnCameraRearFace:
            return {.useCamera = true, .useRear = true, .useFaceTracking = true};
        case UiMode::OnCameraRearSlam:
            return {.useCamera = true, .useRear = true, .hideArMask = true, .useSlam = true};
        default:
            throw std::out_of_range("mode " + engine::EnumName(mode) + " has no camera session");
    }
}

// In lower case, so that "a.MOV" gives ".mov" and passes as a film.
std::string EndingOf(const std::filesystem::path& path) {
    return engine::Text::Lower(path.extension().string());
}

}  // namespace

std::string BasePopupPresenter::PreCondition::HashTag() const {
    return engine::Url::Unescape(hashTag);
}
bool BasePopupPresenter::PreCondition::IsOnChat() const {
    return !engine::Text::Trim(shareTo).empty();
}

// --- Life ------------------------------------------------------------------------------------------

void BasePopupPresenter::OnCreate() {
    // The screen starts out covered in white. Until the first FadeInUi a FadeOutUi returns at
    // once, so its colour isn't used.
    if (fadeImage) {
        fadeImage->color = {1, 1, 1, 1};
        isCovered_ = true;
    }
    auto& gestures = Object().GetOrAdd<ContentGestures>();
    gestures.onTrashMode.Add(*this, [this](bool isTrashMode) {
        // This goes past SetMode on purpose: mode_ keeps its value during the drag and says what
        // to show again afterwards.
        isTrashMode ? Toggle(lastCoreMode_, UiMode::OnTrashVisible)
                    : Toggle(UiMode::OnTrashVisible, mode_);
    });
}

void BasePopupPresenter::OnOpened() {
    CountOpen(1);
    // The hold is also the sign that the screen has opened: presses are refused without it, and
    // Release counts down only if it is there. So it must go together with CountOpen(1).
    hold_.emplace();
    ArPopupBase::OnOpened();
    UseTrim = false;
}

void BasePopupPresenter::Close() {
    // The framework is let go here and not when the closing animation ends, so Release has to come
    // before the base's Close.
    SetMode(UiMode::OnClosing);
    if (currentPopup_) currentPopup_->Close();
    Release();
    ArPopupBase::Close();
}

/// Whoever came by mistake needn't wait until all is loaded.
void BasePopupPresenter::OnBackKeyDown() {
    if (!IsTop()) return;
    PopupBase::OnBackKeyDown();
    OnPressedBack.Raise();
}

/// Scenes that end destroy their screens without closing them.
void BasePopupPresenter::OnDestroy() {
    Release();
    ArPopupBase::OnDestroy();
}

// Can run twice, on closing and on destruction; the second time there is no hold, so the count
// isn't lowered again. The film and the running work go first, while the framework is still held.
void BasePopupPresenter::Release() {
    auto* record = IsDropped() ? KivraAdapter::Get<IRecordController>() : nullptr;
    if (record) record->DropFilm();
    work_.reset();
    if (hold_) CountOpen(-1);
    hold_.reset();
}

void BasePopupPresenter::StartWork(engine::Routine work) {
    // After Release there is no scope left, and work that is asked for late is dropped.
    if (work_) engine::Dispatcher::Start(std::move(work), *work_);
}

// --- Modes -----------------------------------------------------------------------------------------

bool BasePopupPresenter::IsEditor(UiMode mode) {
    return mode == UiMode::OnCameraEditor || mode == UiMode::OnGalleryEditor ||
           mode == UiMode::OnChatEditor || mode == UiMode::OnBoothEditor ||
           mode == UiMode::OnFullScreen;
}

// Setting the present mode again does nothing. Only a camera's or editor's mode is kept for
// BackToPrevMode: from OnCameraRoom over OnRecording to OnTextInput, lastCoreMode_ stays
// OnCameraRoom, because 1 and 4 share no bit with the mask 240.
void BasePopupPresenter::SetMode(UiMode mode) {
    if (mode == mode_) return;
    UiMode former = std::exchange(mode_, mode);
    if (IsCamera(former) || IsEditor(former)) lastCoreMode_ = former;
    engine::Log::Info("SetMode() : " + engine::EnumName(former) + "->" + engine::EnumName(mode));
    Toggle(former, mode);
    Gestures().isRecording = mode == UiMode::OnRecording;
    if (Gestures().isRecording) Gestures().Unmark();
}

const BasePopupPresenter::ToggleObjects* BasePopupPresenter::ObjectsOf(UiMode mode) const {
    auto found = std::ranges::find(toggleUI, mode, &ToggleObjects::mode);
    return found == toggleUI.end() ? nullptr : &*found;
}

/// What both show stays as it is, with all that goes on in it.
void BasePopupPresenter::Toggle(UiMode off, UiMode on) {
    // Wishes are gathered first and the last one counts, so the new mode must come after the
    // former. An object in the `on` lists of both is noted false, then true, and is never switched
    // off in between.
    std::map<engine::SceneObject*, bool> wanted;
    auto want = [&wanted](const auto& objects, bool isShown) {
        for (const auto& object : objects) wanted[object.Get()] = isShown;
    };
    if (const ToggleObjects* former = ObjectsOf(off)) {
        want(former->on, false);
        want(former->off, true);
    }
    if (const ToggleObjects* next = ObjectsOf(on)) {
        want(next->off, false);
        want(next->on, true);
    }
    for (auto [object, isShown] : wanted) object->SetActive(isShown);
}

engine::RoutineOf<bool> BasePopupPresenter::ChangeSticker(UiMode mode, KIVRA::Media media,
                                                          bool reset, engine::Color flash) {
    FadeOutUi(flash, 0);
    auto loading = Loading::Create("ARCameraStickerLoad");
    // Made before SetMode, so a mode without a session throws while mode_ is still the former one.
    KIVRA::Wish wish = WishOf(mode, std::move(media));
    wish.resetPrevContents = reset;
    SetMode(mode);
    bool isLoaded = co_await KivraAdapter::Load(std::move(wish));
    if (isLoaded) {
        // The gestures get the new session's camera before OnChangedSticker, so that overrides can
        // already use it.
        Gestures().camera = KivraAdapter::Get<IRenderController>()->ArCamera();
        OnChangedSticker();
    }
    loading.Dispose();
    FadeInUi();
    co_return isLoaded;
}

void BasePopupPresenter::FadeOutUi(engine::Color color, float duration) {
    // A cover that is already up keeps its colour. While it is up it takes the touches meant for
    // what lies below.
    if (!fadeImage || std::exchange(isCovered_, true)) return;
    fadeImage->color = {color.r, color.g, color.b, 0};
    fadeImage->touchable = true;
    DoFade(*fadeImage, 1, duration);
}

void BasePopupPresenter::FadeInUi() {
    if (!fadeImage || !std::exchange(isCovered_, false)) return;
    // isCovered_ is false from the start of the fade, not its end, so a new FadeOutUi can cut in;
    // the steps still to come then leave the cover alone. At a share of 0.25 alpha is 0.75, and
    // touches pass only at 1.
    auto uncover = [self = engine::Ref(*this)](float share) {
        // The next session may be on its way already.
        if (!self || !self->fadeImage || self->isCovered_) return;
        self->fadeImage->color.a = 1 - share;
        self->fadeImage->touchable = share < 1;
    };
    QuveloTween::Tween(uncover, 1, 0, EaseType::easeInOutQuad);
}

void BasePopupPresenter::SetTopNavigationVisible(bool isVisible) {
    for (const auto& object : topNavigation) object->SetActive(isVisible);
}

// --- Popups of its own -----------------------------------------------------------------------------

bool BasePopupPresenter::CheckExistButtonEvent() {
    // While the screen appears it has no session yet.
    if (!hold_ || currentPopup_ || wasPressed_ || Loading::HasLoading()) return true;
    // Asking counts as the press: an answer of false locks the next 0.3 seconds, so ask once for
    // each press. Refused presses don't prolong the lock.
    wasPressed_ = true;
    engine::After(*this, 0.3, [this] { wasPressed_ = false; });
    return false;
}

void BasePopupPresenter::AddPopup(Popup& popup) {
    popup.Place = Place;
    currentPopup_ = popup;
    popup.OnPopupClosing()->Add(*this, [this] { currentPopup_ = {}; });
}

void BasePopupPresenter::OpenCharacterPopup(engine::SceneObject* chosen) {
    IDecorationPopups* popups = *IDecorationPopups::Installed;
    if (!popups || mode_ == UiMode::OnRecording) return;
    Popup* popup = popups->OpenCharacter(chosen);
    if (popup) popup->OnPopupClosing()->Add(*this, [this] { Gestures().Deselect(); });
}

// --- Media -----------------------------------------------------------------------------------------

bool BasePopupPresenter::IsVideoExt(const std::filesystem::path& path) {
    return EndingOf(path) == ".mp4" || EndingOf(path) == ".mov";
}

std::string BasePopupPresenter::CheckMediaValidation(const std::string& path) {
    constexpr const char* unsupported = "CC_ALERT_MEDIA_FILE_NOT_SUPPORT";
    std::error_code unreadable;
    // With the error code, a path that can't be looked up counts as missing and doesn't throw.
    if (!std::filesystem::is_regular_file(path, unreadable)) return "CC_ALERT_MEDIA_FILE_NOT_EXIST";
    if (IsVideoExt(path)) {
        NativeCameraRoll::VideoProperty video = NativeCameraRoll::GetVideoProperty(path);
        if (video.width == 0 || video.height == 0) return unsupported;
        // A duration of 1999 is too short, 2000 passes.
        return video.duration < 2000 ? "CC_ALERT_MEDIA_FILE_DURATION_TOO_SHORT" : "";
    }
    const std::string ending = EndingOf(path);
    bool isPicture = ending == ".jpg" || ending == ".jpeg" || ending == ".png";
    return isPicture ? "" : unsupported;
}
