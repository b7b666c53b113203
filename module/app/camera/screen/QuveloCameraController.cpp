/*
 * Runs the camera screen from its first permission question to its buttons. Opening is one routine
 * that asks, starts listening, enters the first mode and then shows notices, so each step can rely
 * on those before it. Later changes of mode, by the selector or the swap button, go through
 * SwitchTo, and OnChangedSticker and ShowButtons bring the controls in line with CurrentMode.
 * Watches fit the picture and the top buttons to open popups and recording, while OnGuide turns
 * reports about face and floor into hints.
 */
#include "module/app/camera/screen/QuveloCameraController.h"

#include <algorithm>

#include "engine/base/Record.h"
#include "engine/base/Time.h"
#include "engine/scene/Waits.h"
#include "engine/world/World.h"
#include "module/KIVRA/session/StickerManager.h"
#include "module/QUVELO.API/QuveloAnalytics.h"
#include "module/QUVELO.API/catalogue/QuveloNotices.h"
#include "module/QUVELO.Common/phone/NativePermission.h"
#include "module/QUVELO.Common/settings/NativePreference.h"
#include "module/QUVELO.Common/text/Localization.h"
#include "module/QUVELO.GUI/screen/Loading.h"
#include "module/app/bridge/NativeProxyScreens.h"
#include "module/app/camera/ar/FaceMasks.h"
#include "module/app/popup/MayUse.h"
#include "module/app/popup/MessageBox.h"

using UiMode = BasePopupPresenter::UiMode;

ENGINE_COMPONENT(QuveloCameraController, "QuveloCameraController", preview, controls, recordButton,
                 selectCenterCellScrollView, cameraModeTouchBlock, zoomButton, arMaskButton,
                 cameraSwapButton, gestureButton, characterButton, bgButton, albumButton,
                 actionModeToast, contentPosToast, useSlamGuide, resetSlamGuide, guideBox)
ENGINE_CALLS(QuveloCameraController, OnClickClose, OnSwapCamera, OnZoomButton, OnAREmoji,
             OnCharacter, OnBackground, OnFilter, OnSticker, Capture, StartRecord, StopRecord,
             OnSelectMedia)

namespace {

// The mode is stored as the number of its UiMode, so renumbering that enum changes what stored
// values mean.
const engine::HeldKey lastCameraModeKey("CameraMode");
// The order matters: it is that of the selector's entries, and a requested camera mode is used as
// an index into it, too.
constexpr UiMode modes[] = {UiMode::OnCameraAction, UiMode::OnCameraRoom, UiMode::OnCameraFrontFace,
                            UiMode::OnCameraRearSlam};

/// Its place among the modes to choose from.
int IndexOf(UiMode mode) {
    // Modes that use the face share the entry of the front one, as the selector doesn't tell the
    // cameras apart. Another mode that isn't in the list gives 4, one past the last entry, which
    // mustn't be used as an index.
    if (BasePopupPresenter::UsesFace(mode)) return 2;
    return int(std::ranges::find(modes, mode) - std::begin(modes));
}

const engine::AtStart install([] {
    *NativeProxyARCamera::Camera = [](const NativeProxyARCamera::Wish& wish) -> Popup* {
        auto* screen = TemplateFactory::Instantiate<QuveloCameraController>();
        if (!screen) return nullptr;
        // Begin reads these values, so they have to be set before the screen opens.
        screen->Place = wish.place;
        auto& asked = screen->PreConditionFromScheme;
        asked.cameraMode = BasePopupPresenter::CameraMode(wish.cameraMode);
        asked.hashTag = wish.hashTag;
        asked.shareTo = wish.shareTo;
        return screen;
    };
});

}  // namespace

// --- Opening ---------------------------------------------------------------------------------------

void QuveloCameraController::OnOpened() {
    // Added before the routine starts, so the back key is heard while permissions are still being
    // asked for.
    OnPressedBack.Add(*this, NativeProxyARCamera::OnBackKeyDown);
    StartWork(Begin());
}

engine::Routine QuveloCameraController::Begin() {
    using Type = NativePermission::Type;
    auto gallery = co_await NativePermission::RequestPermission(Type::CAMERAROLL);
    // A refused gallery only leaves the album unfilled, while a refused camera closes the screen
    // further down.
    if (gallery && *gallery == NativePermission::Result::ALLOWED) FillAlbum();
    // Worlds film without the phone's camera, so who refuses that one may have a film, too.
    co_await AskAboutUnkept();
    // A chat has got it.
    if (IsClosing()) co_return;
    if (!co_await MayUse(Type::CAMERA, "CC_ALERT_AUTH_CHECK_CAMERA")) {
        Close();
        co_return;
    }
    // The base class hears of the opening only here, so nothing of its part runs for a screen that
    // is closed for want of the camera.
    BasePopupPresenter::OnOpened();
    const char* event = PreConditionFromScheme.useBoneInfo ? "posemaker_done" : "camera";
    QuveloAnalytics::CustomEvent(event, engine::Json::Object().Set("place", Place));
    QuveloAnalytics::AppendEventCount(event);
    ListenToFramework();
    co_await SwitchTo(FirstMode(), false);
    // Comes after the switch, as it depends on the mode that was really entered.
    guideBox->ShowIfNeed(CurrentMode() == UiMode::OnCameraAction ? Shutter : Modes);
    co_await ShowNotices();
}

void QuveloCameraController::ListenToFramework() {
    // A question may come and go while a film is shot.
    engine::Watch(
        *this, [this] { return IsTop() && CurrentMode() != UiMode::OnRecording; },
        [this](bool isFree) { SetTopNavigationVisible(isFree); });
    engine::Watch(
        *this, [this] { return PictureRoom(); },
        [this](const engine::Rect& room) {
            constexpr engine::Vector2 middle{0.5F, 0.5F};
            const engine::Rect all = engine::UiRect::Of(Object()).Local();
            // Anchors and pivot are all in the middle, so the position is just the way from the
            // screen's centre to the room's.
            engine::UiRect::Of(preview->Object())
                .SetForm({middle,
                          middle,
                          middle,
                          room.Center() - all.Center(),
                          {room.width, room.height}});
            // The exact comparison works because PictureRoom hands back the whole rectangle
            // unchanged when no sheet is open.
            for (const auto& each : controls) each->alpha = room == all ? 1 : 0;
        });
    selectCenterCellScrollView->changed.Add(*this, [this] { OnModeChosen(); });
    KIVRA::StickerManager::OnSetGuideType().Add(
        *this, [this](KIVRA::GuideType guide, bool detected) { OnGuide(guide, detected); });
    Gestures().onTapped.Add(*this, [this](engine::SceneObject& tapped) {
        ContentSpace space = tapped.Get<ContentTransformBase>()->Space();
        // Tapped things of other spaces, such as flat ones, open nothing here.
        bool isAvatar = space == ContentSpace::UI3DSpace || space == ContentSpace::SlamSpace;
        if (isAvatar) OpenCharacterPopup(&tapped);
    });
}

/// Where the picture stands: all over the screen, or as large as it fits in above or beside the sheet of an open popup.
engine::Rect QuveloCameraController::PictureRoom() const {
    const engine::Rect all = engine::UiRect::Find(Object())->Local();
    // A popup without a child of this name leaves the picture at full size.
    const auto* sheet = CurrentPopup() ? CurrentPopup()->Object().Child("Sheet") : nullptr;
    if (!sheet) return all;
    const engine::Matrix4 toSelf = Object().ToLocal();
    const engine::Rect covered = engine::UiRect::Find(*sheet)->Box(&toSelf);
    const float top = covered.y + covered.height;
    // For a screen of 400 x 800 around zero and a sheet over its lower 300, the top is at -100 and
    // the share above is 500 / 800 = 0.625. Nothing is free beside it, so the picture becomes 250
    // x 500 and ends at the upper edge.
    const float above = std::max(all.y + all.height - top, 0.0F) / all.height;
    const float beside = std::max(covered.x - all.x, 0.0F) / all.width;
    // One factor for width and height keeps the picture's proportions; the larger share wins.
    const float scale = std::max(above, beside);
    const engine::Vector2 size = engine::Vector2(all.width, all.height) * scale;
    if (above >= beside) return {all.Center().x - size.x / 2, top, size.x, size.y};
    // Only the room left of the sheet was measured, so the picture starts at the left edge and is
    // centred in height.
    return {all.x, all.Center().y - size.y / 2, size.x, size.y};
}

/// By its buttons, in shares of the picture.
std::vector<engine::Rect> QuveloCameraController::Covered() const {
    const engine::Rect all = engine::UiRect::Find(Object())->Local();
    const engine::Matrix4 toSelf = Object().ToLocal();
    std::vector<engine::Rect> covered;
    for (const auto& buttons : topNavigation) {
        const engine::Rect box = engine::UiRect::Find(*buttons)->Box(&toSelf);
        // On a screen 400 wide that starts at -200, a box at 100 with a width of 100 gives 0.75
        // and 0.25. Shares stay right when the picture is shown smaller.
        covered.push_back({(box.x - all.x) / all.width, (box.y - all.y) / all.height,
                           box.width / all.width, box.height / all.height});
    }
    return covered;
}

/// A stored one that is none counts as the room.
UiMode QuveloCameraController::FirstMode() const {
    // A negative value turns into a huge one here, so it fails the check below like any other that
    // is out of range, and the stored mode is used.
    auto asked = size_t(PreConditionFromScheme.cameraMode);
    if (asked < std::size(modes)) return modes[asked];
    auto last = UiMode(NativePreference::GetInt(lastCameraModeKey, int(UiMode::OnCameraRoom)));
    // The rear face mode is checked by itself, because it can be stored but has no entry in the
    // list.
    bool isKnown = last == UiMode::OnCameraRearFace || std::ranges::count(modes, last) > 0;
    return isKnown ? last : UiMode::OnCameraRoom;
}

engine::Routine QuveloCameraController::ShowNotices() const {
    if (PreConditionFromScheme.useBoneInfo) co_return;
    std::vector<MessageBoxContent> notices;
    // Valid notices are copied in their order, so handing the list on leaves the catalogue as it
    // is.
    for (const MessageBoxContent& notice : QuveloNotices::Instance().Camera) {
        if (notice.IsValid()) notices.push_back(notice);
    }
    co_await MessageBox::ShowNotices(std::move(notices));
}

// --- Modes -----------------------------------------------------------------------------------------

void QuveloCameraController::OnModeChosen() {
    UiMode mode = modes[size_t(selectCenterCellScrollView->CurrentIndex())];
    // Entries are compared, not modes: with the rear camera on a face, entry 2 stands for the
    // front mode, and comparing modes would swap the camera although the same entry was chosen.
    if (IndexOf(mode) == IndexOf(CurrentMode())) return;
    // The selector has already moved, so it is set back to the mode that is still in use.
    if (CheckExistButtonEvent())
        return selectCenterCellScrollView->SetCurrentIndex(IndexOf(CurrentMode()));
    StartWork(SwitchTo(mode, true));
}

engine::Routine QuveloCameraController::SwitchTo(UiMode mode, bool reset) {
    cameraModeTouchBlock->SetActive(true);
    bool isThere = co_await ChangeSticker(mode, {}, reset);
    // Released whether or not the change worked, and before the booth loads, so a failed change
    // doesn't leave the selector blocked.
    cameraModeTouchBlock->SetActive(false);
    if (isThere) co_await LoadBooth(mode);
}

void QuveloCameraController::OnChangedSticker() {
    guideBox->CloseToolTip();
    preview->Show();
    if (auto* placement = KivraAdapter::Get<IPlacementController>()) {
        // The function is kept by the placement controller and may be called after this screen is
        // gone; it then reports nothing as covered.
        placement->covered = [self = engine::Ref(*this)] {
            return self ? self->Covered() : std::vector<engine::Rect>();
        };
    }
    NativePreference::SetInt(lastCameraModeKey, int(CurrentMode()));
    ShowButtons();
}

void QuveloCameraController::ShowButtons() {
    const UiMode mode = CurrentMode();
    const bool isAction = mode == UiMode::OnCameraAction;
    bgButton->SetActive(mode != UiMode::OnCameraRearSlam);
    zoomButton->Object().SetActive(isAction);
    gestureButton->SetActive(isAction);
    // Nothing is left without the one that acts.
    Gestures().UseTrash = !isAction;
    actionModeToast->Object().SetActive(isAction);
    characterButton->Object().SetActive(!isAction);
    arMaskButton->Object().SetActive(UsesFace(mode));
    cameraSwapButton->SetActive(UsesFace(mode));
    useSlamGuide->SetActive(false);
    // The floor's own session may just have said it.
    if (mode != UiMode::OnCameraRearSlam) resetSlamGuide->SetActive(false);
    // Set anew by each call, so a choice made through OnAREmoji lasts only until the buttons are
    // next shown.
    KIVRA::ACConfig::Now().IsArMojiEnabled = isAction || UsesFace(mode);
    arMaskButton->SetSilently(KIVRA::ACConfig::Now().IsArMojiEnabled);
    selectCenterCellScrollView->SetCurrentIndex(IndexOf(mode));
}

void QuveloCameraController::OnGuide(KIVRA::GuideType guide, bool detected) {
    const bool isOnFloor = CurrentMode() == UiMode::OnCameraRearSlam;
    if (guide == KIVRA::GuideType::Face) {
        // It isn't found in each of the camera's pictures.
        constexpr double lost = 1;
        // Noted in every mode, but used in action mode only. With a face last seen at 10.0, a miss
        // at 10.6 still passes true, and one at 11.2 passes false.
        if (detected) faceSeenAt_ = engine::Time::Now();
        if (CurrentMode() == UiMode::OnCameraAction)
            actionModeToast->SetExitFace(engine::Time::Now() - faceSeenAt_ < lost);
    } else if (guide == KIVRA::GuideType::UseSlam) {
        // The hint to start over has priority, and an open popup keeps this one away, too.
        bool isShown = detected && isOnFloor && !CurrentPopup() && !resetSlamGuide->Active();
        useSlamGuide->SetActive(isShown);
        characterButton->AdjustAlpha(!(detected && isOnFloor));
        // Counts reports in a row that don't ask for the hint: no, no, yes, no gives 1, 2, 0, 1.
        readyToAr_ = detected ? 0 : readyToAr_ + 1;
        // Sessions that begin say so, too, also those of editors.
        const bool isFound = !detected && isOnFloor && !Loading::HasLoading();
        // The loss is forgotten only when the floor is really found. A report during loading
        // leaves it set, so the guide can still come with a later one.
        if (isFound && std::exchange(wasFloorLost_, false)) guideBox->ShowIfNeed(AvatarsAgain);
    } else {
        resetSlamGuide->SetActive(detected && isOnFloor);
        // Stays set when the hint goes away again; only finding the floor, above, clears it.
        wasFloorLost_ = wasFloorLost_ || detected;
    }
}

// --- Buttons ---------------------------------------------------------------------------------------

void QuveloCameraController::OnClickClose() {
    if (!CheckExistButtonEvent()) Close();
}

void QuveloCameraController::OnSwapCamera() {
    if (CheckExistButtonEvent()) return;
    // From the front camera it goes to the rear one on a face, not to the floor mode, though both
    // use the rear camera.
    StartWork(SwitchTo(
        UsesRearCamera(CurrentMode()) ? UiMode::OnCameraFrontFace : UiMode::OnCameraRearFace,
        true));
}

void QuveloCameraController::OnAREmoji(bool isOn) { KIVRA::ACConfig::Now().IsArMojiEnabled = isOn; }

void QuveloCameraController::OnCharacter() {
    bool isAction = CurrentMode() == UiMode::OnCameraAction;
    // In action mode the popup is given the character made last; otherwise it gets null, so no
    // particular one.
    OpenCharacterPopup(isAction ? LastCreatedCharacter.Get() : nullptr);
}

void QuveloCameraController::OnBackground() {
    // Without installed popups the press does nothing; the same holds for filters and stickers
    // below.
    if (auto* popups = *IDecorationPopups::Installed) popups->OpenBackground();
}
void QuveloCameraController::OnFilter() {
    if (auto* popups = *IDecorationPopups::Installed) popups->OpenFilter();
}
void QuveloCameraController::OnSticker() {
    if (auto* popups = *IDecorationPopups::Installed) popups->OpenSticker();
}
