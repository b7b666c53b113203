#include "engine/base/Files.h"
#include "engine/base/Log.h"
#include "engine/base/Time.h"
#include "engine/device/Input.h"
#include "engine/physics/Collider.h"
#include "engine/scene/Scenes.h"
#include "engine/scene/Waits.h"
#include "module/KIVRA/ACConst.h"
#include "module/QUVELO.API/economy/QuestRequests.h"
#include "module/QUVELO.API/session/QuveloUserInfo.h"
#include "module/QUVELO.Common/phone/NativeCameraRoll.h"
#include "module/QUVELO.Common/phone/NativePermission.h"
#include "module/QUVELO.Common/text/Localization.h"
#include "module/QUVELO/context/QuveloContext.h"
#include "module/app/bridge/NativeProxyScreens.h"
#include "module/app/camera/ar/FaceMasks.h"
#include "module/app/camera/save/QuveloShareController.h"
#include "module/app/camera/save/UnkeptFilms.h"
#include "module/app/camera/screen/AnalyticsContainer.h"
#include "module/app/camera/screen/CameraConst.h"
#include "module/app/camera/screen/QuveloCameraController.h"
#include "module/app/popup/MessageBox.h"

// The camera's screen: what is taken, and what the user has in the gallery.

using UiMode = BasePopupPresenter::UiMode;

// --- The shutter -----------------------------------------------------------------------------------

void QuveloCameraController::LockShutter() {
    isShutterLocked_ = true;
    unlocking_.End();
    unlocking_ = engine::After(*this, 3, [this] { isShutterLocked_ = false; });
}

void QuveloCameraController::Capture() {
    if (CurrentMode() == UiMode::OnRecording || isShutterLocked_ || CheckExistButtonEvent()) return;
    LockShutter();
    guideBox->CloseToolTip();
    Gestures().Unmark();
    StartWork(TakePhoto());
}

engine::Routine QuveloCameraController::TakePhoto() {
    // Before the first session there is nothing to be seen.
    auto* record = KivraAdapter::Get<IRecordController>();
    if (!record) co_return;
    auto photo = co_await record->Capture();
    if (photo) co_await OpenTaken(photo);
}

void QuveloCameraController::StartRecord() {
    if (!IsCamera(CurrentMode()) || isShutterLocked_ || CheckExistButtonEvent()) return;
    LockShutter();
    guideBox->CloseToolTip();
    StartWork(TakeFilm());
}

/// Who refuses is told once what that means, and films without a sound.
engine::RoutineOf<bool> QuveloCameraController::MayHear() {
    using Result = NativePermission::Result;
    auto answer = co_await NativePermission::RequestPermission(NativePermission::Type::MICROPHONE);
    if (answer.ValueOr(Result::DENIED) == Result::ALLOWED) co_return true;
    MessageBoxContent content;
    content.description = Localization::Get("ALERT_AUTH_CHECK_MIC");
    content.okButton = Localization::OK();
    content.dontShowAgainKey = "MICROPHONE_PERMISSION";
    if (auto* box = MessageBox::ShowMessageBox(std::move(content))) co_await box->Open();
    co_await engine::Seconds(0.5);
    co_return false;
}

/// True: the user would rather lose it. That may close this screen at once.
engine::RoutineOf<bool> QuveloCameraController::IsFilmDropped(std::filesystem::path film) {
    struct Decision {
        const QuveloCameraController& screen;
        const std::filesystem::path& film;
        std::optional<bool> isDropped;
        ~Decision() {
            if (isDropped.value_or(screen.IsDropped())) UnkeptFilms::Drop(film);
        }
    } decision{*this, film, {}};
    decision.isDropped = (co_await UnsavedWork::MayDrop("", {})).value_or(false);
    co_return *decision.isDropped;
}

engine::Routine QuveloCameraController::TakeFilm() {
    lastCameraMode_ = CurrentMode();
    bool useMic = co_await MayHear();
    auto* record = KivraAdapter::Get<IRecordController>();
    // The user may have gone on meanwhile.
    if (!record || !IsTop() || CurrentMode() != lastCameraMode_) co_return;
    recordButton->StartRecord();
    SetMode(UiMode::OnRecording);
    constexpr double longest = CameraConst::MaxRecordSecs - CameraConst::RecordEndSecs;
    auto film = co_await record->Record(longest, useMic);
    // It may have ended by itself while the user is asked about it.
    const bool isDropped = film && co_await IsFilmDropped(*film);
    // What the user has seen, however slow the phone is.
    const bool isLong = record->Seconds() >= CameraConst::MinRecordSecs;
    recordButton->StopRecord();
    LockShutter();
    SetMode(lastCameraMode_);
    // One that couldn't begin had nothing to save.
    const char* fault = isLong ? "COMMON_FAIL_SAVE_TEMPORAL" : "COMMON_ERROR_TEMPORAL";
    if (isDropped) co_return;
    if (!film) co_return QuveloShareController::TellFailure(fault);
    if (isLong) co_return co_await OpenTaken(*film);
    UnkeptFilms::Drop(*film);
}

void QuveloCameraController::StopRecord() {
    auto* record = KivraAdapter::Get<IRecordController>();
    if (record && CurrentMode() == UiMode::OnRecording) record->StopRecording();
}

/// What was filmed until then is seen: it can't be filmed again.
void QuveloCameraController::OnBackKeyDown() {
    if (CurrentMode() != UiMode::OnRecording) return BasePopupPresenter::OnBackKeyDown();
    if (IsTop() && engine::Input::TakeBackKey()) StopRecord();
}

// --- The editor ------------------------------------------------------------------------------------

namespace {

/// As it lies in a picture that is turned clockwise, in shares.
engine::Rect Turned(engine::Rect box, int quarters) {
    for (int i = 0; i < quarters; ++i) box = {box.y, 1 - box.x - box.width, box.height, box.width};
    return box;
}

/// The box around a head.
engine::Rect BoxOf(engine::Vector3 head, float radius) {
    const engine::Camera& eye = KivraAdapter::Get<IRenderController>()->ArCamera();
    const engine::Vector3 corner = (eye.Object().Right() + eye.Object().Up()) * radius;
    const engine::Vector2 low(eye.ToViewport(head - corner));
    const engine::Vector2 high(eye.ToViewport(head + corner));
    return Turned({low.x, low.y, high.x - low.x, high.y - low.y},
                  KivraAdapter::Get<IRecordController>()->Turn());
}

void AddFaces(const engine::SceneObject& placed, std::vector<engine::Rect>& all) {
    for (const auto* body : placed.GetAllBelow<engine::Collider>(true)) {
        if (body->kind != engine::Collider::Kind::Capsule) continue;
        const engine::SceneObject& place = body->Object();
        const float size = place.Scale().y;
        const float radius = body->radius * size;
        const engine::Vector3 middle = place.PointToWorld(body->center);
        all.push_back(BoxOf(middle + place.Up() * (body->height * size / 2 - radius), radius));
    }
}

/// Heads that users wear have no bodies for fingers.
void AddMasks(std::vector<engine::Rect>& all) {
    constexpr float radius = 0.17F;
    for (const auto* mask : engine::Scenes::All<ARMaskPresenter>()) {
        const engine::SceneObject* face = mask->Object().Parent();
        if (face && mask->Object().GetBelow<Quvelo::QuveloContext>())
            all.push_back(BoxOf(face->Position(), radius * face->Scale().y));
    }
}

}  // namespace

QuveloCameraController::Shot QuveloCameraController::MakeShot(KIVRA::Media media) const {
    Shot shot{.media = std::move(media), .place = "camera", .former = PreConditionFromScheme};
    auto add = [&shot](const QuveloPhotoBoothCharacter& member) {
        std::erase_if(shot.members, [&](const auto& each) { return each.userId == member.userId; });
        shot.members.push_back(member);
    };
    auto placed = KivraAdapter::Get<IPlacementController>()->ArObjectsOnPlane();
    for (const auto& content : placed) {
        std::ranges::for_each(content->SelectedCharacters, add);
        if (content->BaseGo) AddFaces(*content->BaseGo, shot.former.faces);
    }
    if (UsesFace(CurrentMode()) && ARMaskPresenter::ExistArMask()) {
        AddMasks(shot.former.faces);
        const QuveloUserInfo& user = QuveloUserInfo::Instance();
        add({.userId = user.userId,
             .profilePic = user.profilePic,
             .characterId = user.characterId,
             .name = user.name,
             .isOfficialAccount = user.isOfficialAccount});
    }
    shot.former.existCharacter = !placed.empty();
    shot.former.existBg = KivraAdapter::Get<IRenderController>()->ArCameraBg().UseBackgroundImage();
    bool isFilm = std::holds_alternative<std::filesystem::path>(shot.media);
    auto mode = CameraMode(selectCenterCellScrollView->CurrentIndex());
    shot.analytics = GetAllAnalytics("camera", isFilm, mode)
                         .Set("cameraType", UsesRearCamera(CurrentMode()) ? "back" : "front")
                         .Set("existBg", shot.former.existBg)
                         .Set("existCharacter", shot.former.existCharacter)
                         .Write();
    return shot;
}

namespace {

/// What the day's quests want to know of a photo or film.
void TellQuests(bool isFilm, const BasePopupPresenter::PreCondition& taken) {
    std::vector<std::string> codes{isFilm ? "B_004" : "A_009"};
    if (KIVRA::ACConfig::Now().IsArMojiEnabled) codes.emplace_back(isFilm ? "C_008" : "C_003");
    if (taken.existBg) codes.emplace_back("A_013");
    if (taken.existCharacter) codes.emplace_back("B_016");
    Quvelo::Services::QuveloServiceManager::ActionRequestAsync(std::move(codes));
}

}  // namespace

engine::Routine QuveloCameraController::OpenTaken(KIVRA::Media media) {
    if (!KivraAdapter::Get<IBgController>()) co_return;
    Shot shot = MakeShot(std::move(media));
    TellQuests(std::holds_alternative<std::filesystem::path>(shot.media), shot.former);
    co_await OpenMediaEditor(std::move(shot));
}

/// All was closed at once, or the application ended, before it was kept. One at a time: the same words twice look as if
/// nothing had happened.
engine::Routine QuveloCameraController::AskAboutUnkept() {
    const auto film = UnkeptFilms::Last();
    if (!film) co_return;
    auto opens = co_await MessageBox::Choose("", Localization::Get("CC_ALERT_FILM_UNKEPT"),
                                             Localization::Get("COMMON_CONFIRM_OPEN"),
                                             Localization::Get("COMMON_CONFIRM_DELETE"));
    if (!opens) co_return;
    if (!*opens) co_return UnkeptFilms::Drop(*film);
    co_await OpenMediaEditor({.media = *film, .place = "camera", .former = PreConditionFromScheme});
}

engine::Routine QuveloCameraController::OpenMediaEditor(Shot shot) {
    const auto* own = KivraAdapter::Get<IBgController>();
    // Before the camera has begun there is no session, and nothing to come back to.
    const bool hasBegun = CurrentMode() != UiMode::None;
    if ((hasBegun && !own) || !*Editor) co_return;
    lastCameraMode_ = CurrentMode();
    FadeOutUi({1, 1, 1, 1}, 0);
    engine::Ref<PopupBase<std::string>> editor((*Editor)(shot));
    // It may outlive this screen.
    auto told = std::make_shared<std::string>();
    if (editor) {
        AddPopup(*editor);
        // Not where the camera was opened.
        editor->Place = shot.place;
        editor->OnPopupClosing()->Add(*editor, [editor, told] { *told = editor->Result; });
        co_await editor->Open();
    }
    const std::string& wish = *told;
    if (std::filesystem::path(wish).has_extension()) {
        engine::Log::Info("Back to chat, ");
        NativeProxyARCamera::OnShare(wish);
        Close();
    } else if (!wish.empty() && hasBegun) {
        const UiMode mode = lastCameraMode_;
        // Whoever leaves the editor at once has never left the camera's session.
        const bool isElsewhere = KivraAdapter::Get<IBgController>() != own;
        if (!co_await ChangeSticker(mode, {}, isElsewhere)) co_return;
        // All still stand where the user put them, except on a floor.
        if (mode == UiMode::OnCameraRearSlam) co_await LoadBooth(mode);
    } else if (hasBegun) {
        FadeInUi();
    }
}

// --- The gallery -----------------------------------------------------------------------------------

namespace {

/// The newest picture that isn't one of our own files; null without one, also where the phone keeps them to itself.
engine::Shared<engine::Texture> NewestPicture() {
    const std::string own = engine::Files::In(engine::Folder::Persistent).string();
    for (const auto& media : NativeCameraRoll::GetRecentCameraRollMedias(15, 0, true).ValueOr({})) {
        if (media.id.contains(own)) continue;
        auto file = NativeCameraRoll::GetCameraRollMedia(media, 256);
        if (auto photo = NativeCameraRoll::LoadImageAtPath(file.ValueOr(""))) return photo;
    }
    return nullptr;
}

}  // namespace

void QuveloCameraController::FillAlbum() {
    auto photo = NewestPicture();
    if (!photo) return;
    albumButton->isCover = true;
    albumButton->texture = photo;
    albumButton->icon = {};
    albumButton->color = {1, 1, 1, 1};
}

void QuveloCameraController::OnSelectMedia() {
    engine::Ref<QuveloCameraController> self(*this);
    OpenFileChooser(KIVRA::ACConst::APP_MAX_PHOTO_SIDE(),
                    [self](const std::string& path, bool isChosen) {
                        const bool isFree = self && IsCamera(self->CurrentMode());
                        if (isFree && isChosen && !path.empty()) self->OpenPicked(path);
                    });
}

void QuveloCameraController::OpenPicked(const std::string& path) {
    std::string fault = CheckMediaValidation(path);
    KIVRA::Media media;
    if (fault.empty() && IsVideoExt(path)) {
        media = std::filesystem::path(path);
    } else if (fault.empty()) {
        auto photo = NativeCameraRoll::LoadImageAtPath(path);
        if (photo) media = photo;
        if (!photo) fault = "CC_ALERT_MEDIA_FILE_NOT_SUPPORT";
    }
    if (fault.empty()) {
        return StartWork(OpenMediaEditor(
            {.media = std::move(media), .place = "gallery", .former = PreConditionFromScheme}));
    }
    if (auto* box = MessageBox::ShowMessageBox("", Localization::Get(fault), Localization::OK()))
        box->Open();
}
