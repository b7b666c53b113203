/*
 * Presents one captured picture or film and passes it on to the album, the share sheet, the feed
 * or the room. A Show method stores the medium first; OnStart then begins a film and sets the
 * buttons, and each late frame puts the current picture into the preview. Saving and sending on
 * both wait for MaySave and then write a file through Write. Flags for pictures and UnkeptFilms
 * for films decide whether leaving would lose something, so each successful step has to update
 * them.
 */
#include "module/app/world/capture/WorldCaptureResultController.h"

#include <algorithm>
#include <optional>
#include <utility>

#include "engine/base/Files.h"
#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "engine/base/Record.h"
#include "engine/device/Device.h"
#include "engine/jobs/Jobs.h"
#include "engine/scene/Waits.h"
#include "engine/ui/Mask.h"
#include "module/QUVELO.API/QuveloRuntimeSettings.h"
#include "module/QUVELO.Common/phone/NativeCameraRoll.h"
#include "module/QUVELO.Common/phone/NativePermission.h"
#include "module/QUVELO.Common/phone/NativeShare.h"
#include "module/QUVELO.Common/phone/QuveloNative.h"
#include "module/QUVELO.Common/text/WorldLocalization.h"
#include "module/app/application/Links.h"
#include "module/app/camera/save/QuveloShareController.h"
#include "module/app/camera/save/UnkeptFilms.h"
#include "module/app/room-common/RoomController.h"
#include "module/app/state/WorldFlags.h"
#include "module/app/world-network/connection/Account.h"
#include "module/app/world-network/lobby/WorldConnector.h"
#include "module/app/world/capture/Capture.h"
#include "module/app/world/quest/QuestChecks.h"
#include "module/app/world/screen/WorldSystemPopup.h"
#include "module/app/world/screen/WorldToast.h"

ENGINE_COMPONENT(QuveloWorld::WorldCaptureResultController,
                 "QuveloWorld.WorldCaptureResultController", frame, resultPreviewImage,
                 resultPreviewVideo, videoTimerPanel, videoTimerText, sharerNameText, saveButton,
                 editButton, shareButton, ingameShareButton, feedButton)
ENGINE_CALLS(QuveloWorld::WorldCaptureResultController, SaveCaptureImage,
             SaveCaptureImageWithTarnel, ShareCaptureImage, IngameShareCaptureImage,
             OnClickUploadFeed, ReplayVideo)

namespace QuveloWorld {

using MasterData::WorldLocalization;

namespace {

constexpr const char* album = "QUVELO";

// True only when access was granted. A missing answer gives a toast, a refusal a popup that is
// awaited; the user has been told either way, so callers simply stop on false.
engine::RoutineOf<bool> MaySave() {
    auto answer = co_await NativePermission::RequestPermission(NativePermission::Type::CAMERAROLL);
    if (answer && *answer == NativePermission::Result::ALLOWED) co_return true;
    if (!answer) {
        // Nobody has refused anything.
        WorldToast::Show(TOAST_PRESET::ERROR, "COMMON_ERROR_TEMPORAL");
        co_return false;
    }
    co_await WorldSystemPopup::Ask({.title = "QW_ALERT_WAIT", .text = "AUTHORITY_PHOTO_SAVE"});
    co_return false;
}

}  // namespace

void TellNotSaved(std::string_view text) {
    WorldToast::Show(TOAST_PRESET::ERROR, QuveloShareController::FailureText(text));
}

// --- What it shows ---------------------------------------------------------------------------------

void WorldCaptureResultController::ShowPicture(engine::Shared<engine::Texture> picture,
                                               ICapture::ContentType type,
                                               std::vector<std::string> mentions) {
    picture_ = std::move(picture);
    type_ = type;
    mentions_ = std::move(mentions);
    using enum ICapture::ContentType;
    constexpr ICapture::ContentType withPeople[] = {Camera, Selfie, Fishing, ArmWrestling, SkiJump};
    // For these five types the people are looked up here, when the picture is handed over, not
    // when it is posted. For other types the passed names stay.
    if (std::ranges::find(withPeople, type) != std::end(withPeople))
        mentions_ = QuestChecks::OthersOnPicture();
}

void WorldCaptureResultController::ShowFilm(engine::Answer<std::filesystem::path> film,
                                            ICapture::ContentType type) {
    film_ = std::move(film);
    type_ = type;
}

void WorldCaptureResultController::ShowShared(engine::Shared<engine::Texture> picture,
                                              const std::string& user) {
    picture_ = std::move(picture);
    // Either mode other than Normal hides the buttons for one's own pictures and makes
    // HasUnsavedWork false, so a shared picture closes without a question.
    mode_ = Account::IsMe(user) ? Mode::MyShare : Mode::OtherShare;
    sharer_ = user;
}

void WorldCaptureResultController::OnStart() {
    // Whether film_ is set tells a film from a picture throughout, so ShowFilm has to come before
    // the start.
    if (film_) Start(PlayFilm());
    Refresh();
}

engine::Routine WorldCaptureResultController::PlayFilm() {
    // Lives until the routine ends, so it covers the whole wait for the file.
    auto overlay = Loading::Create();
    // Who awaits the only one takes its result away.
    engine::Answer<std::filesystem::path> film = *film_;
    auto file = co_await film;
    if (!file) {
        engine::Log::Error("the film can't be kept: " + file.Error().text);
        TellNotSaved();
        co_return OnCancel();
    }
    resultPreviewVideo->url = file->string();
    // Set before Prepare, so that playback begins by itself once the player is ready.
    resultPreviewVideo->playsWhenPrepared = true;
    resultPreviewVideo->Prepare();
}

std::filesystem::path WorldCaptureResultController::File() const {
    // Empty for a picture, for a film still being written and for one that failed. Callers that
    // must tell these apart look at film_ and Ready() themselves.
    return film_ && film_->Ready() ? film_->Get().ValueOr({}) : std::filesystem::path();
}

void WorldCaptureResultController::Refresh() {
    using enum ICapture::ContentType;
    bool isOwn = mode_ == Mode::Normal;
    // Sending on and showing to the room are offered just for camera pictures and selfies, which
    // is why SendOn can name a PNG type and ShowToRoom can use picture_ directly.
    bool isPhoto = isOwn && !film_ && (type_ == Camera || type_ == Selfie);
    saveButton->SetActive(isOwn);
    editButton->SetActive(isOwn);
    feedButton->SetActive(isOwn && !isPosted_);
    shareButton->SetActive(isPhoto);
    ingameShareButton->SetActive(isPhoto && WorldFlags::Is(isObservationNone));
    videoTimerPanel->SetActive(film_.has_value());
    sharerNameText->Object().SetActive(!isOwn);
    sharerNameText->text = mode_ == Mode::MyShare ? WorldLocalization::Get("QW_PhotoBoast_Info_2")
                                                  : WorldLocalization::Get("QW_PhotoBoast_Info_1",
                                                                           GetUserName(sharer_));
}

void WorldCaptureResultController::OnLateFrame() {
    if (film_) {
        // The film's current frame takes the place of a picture, so fitting and posting work alike
        // for both. At 75.8 seconds the timer has 75, which is 1 minute and 15 seconds.
        picture_ = resultPreviewVideo->Picture();
        auto seconds = int(resultPreviewVideo->Position());
        videoTimerText->text = engine::Format("{0:00}:{1:00}", seconds / 60, seconds % 60);
    }
    resultPreviewImage->texture = picture_;
    // A film shows its first one in a moment.
    resultPreviewImage->Object().SetActive(bool(picture_));
    // Comes after picture_ is updated, since the shape is taken from it.
    Fit();
}

void WorldCaptureResultController::Fit() {
    engine::Vector2 room = engine::UiRect::Find(*frame)->Size();
    constexpr float upright = 0.5625F;
    float shape = picture_ ? float(picture_->Width()) / float(picture_->Height()) : upright;
    // The largest width at which neither side sticks out. With an upright 9:16 picture, a room of
    // 1000 by 1600 gives min(1000, 900) = 900 and a height of 1600; a room of 720 by 1600 gives
    // 720 and 1280.
    float width = std::min(room.x, room.y * shape);
    engine::UiRect::Of(resultPreviewImage->Object()).SetSize({width, width / shape});
}

void WorldCaptureResultController::ReplayVideo() {
    if (!resultPreviewVideo->Prepared() || resultPreviewVideo->Playing()) return;
    // It stands at its end.
    resultPreviewVideo->Seek(0);
    resultPreviewVideo->Play();
}

void WorldCaptureResultController::SetInteractable(bool isInteractable) {
    Object().GetOrAdd<engine::Fade>().interactable = isInteractable;
}

bool WorldCaptureResultController::HasUnsavedWork() const {
    // A post goes on without this screen.
    if (!IsOpen() || mode_ != Mode::Normal || posting_) return false;
    // A film still on its way counts as unsaved; once it is there, UnkeptFilms decides, not
    // isSaved_.
    if (film_) return !film_->Ready() || UnkeptFilms::Has(File());
    // For a picture, either saving or posting is enough. Sending it on or showing it to the room
    // sets neither flag, so leaving still asks.
    return !isSaved_ && !isPosted_;
}

std::string WorldCaptureResultController::LossText() const {
    return film_ ? filmLost : changesLost;
}

void WorldCaptureResultController::TakeAway() {
    // With unsaved work the call has no effect and the screen stays open.
    if (!HasUnsavedWork()) WorldBasePopup::TakeAway();
}

void WorldCaptureResultController::OnCancel() {
    if (!HasUnsavedWork()) return WorldBasePopup::OnCancel();
    Start(AskToCancel(*this));
}

// Static and with a Ref, because the screen can vanish while the question is open; self is checked
// again after the wait.
engine::Routine WorldCaptureResultController::AskToCancel(
    engine::Ref<WorldCaptureResultController> self) {
    const auto isSure =
        co_await MayDrop(self->LossText(), [self] { return self && self->HasUnsavedWork(); });
    if (!self) co_return;
    // Has to be set before closing, as OnDestroy reads it to decide whether an unkept film may go.
    self->isDropped_ = isSure.value_or(false);
    // No answer is neither yes nor no: OnCancel starts over, closing at once if nothing is unsaved
    // by now and asking again otherwise.
    if (!isSure) co_return self->OnCancel();
    // The base is called directly, since this class's own OnCancel would ask once more.
    if (*isSure) self->WorldBasePopup::OnCancel();
}

void WorldCaptureResultController::OnDestroy() {
    if (!film_) return;
    const bool isUnkept = !film_->Ready() || UnkeptFilms::Has(File());
    // Whoever opens the camera next is asked about it.
    if (isUnkept && !isDropped_) return;
    // Captures nothing of this object, because it may run after the object is gone.
    auto drop = [](const engine::Result<std::filesystem::path>& file) {
        if (file) UnkeptFilms::Drop(*file);
    };
    // A film that isn't ready is dropped when its file arrives. Always() keeps that callback from
    // depending on this component.
    film_->Ready() ? drop(film_->Get()) : film_->Then(engine::Always(), drop);
}

// --- What can be done with it ----------------------------------------------------------------------

engine::RoutineOf<std::string> WorldCaptureResultController::Write(
    std::filesystem::path folder) const {
    Medium medium;
    if (film_) {
        // Awaits a copy, since awaiting the stored answer would take away the result that File()
        // and later calls need.
        engine::Answer<std::filesystem::path> film = *film_;
        medium.file = (co_await film).ValueOr({});
    } else {
        medium.picture = picture_->Content();
    }
    auto written = co_await QuveloShareController::SaveToFile(std::move(medium), std::move(folder));
    // The message is given here, so callers treat an empty path as already reported and just
    // return.
    if (!written) TellNotSaved();
    co_return written ? written->string() : "";
}

engine::Routine WorldCaptureResultController::Save(bool openWithTarnel) {
    const QuveloRuntimeSettings& settings = QuveloRuntimeSettings::Active();
    // Without the camera application its page opens instead, and nothing is saved.
    if (openWithTarnel && !QuveloNative::IsAppInstalled(settings.cameraPackage)) {
        Links::OpenWithUrl(settings.cameraPage, true);
        co_return;
    }
    if (!co_await MaySave()) co_return;
    auto overlay = Loading::Create();
    std::string file = co_await Write(NativeCameraRoll::CameraRollPath(album));
    if (file.empty()) co_return;
    // The file already lies in the album's folder; the capture counts as saved only after this
    // second step succeeds too. Any earlier return leaves it unsaved, so closing still asks.
    if (!NativeCameraRoll::SaveToCameraRoll({file})) co_return TellNotSaved();
    isSaved_ = true;
    UnkeptFilms::Keep(File());
    WorldToast::Show(TOAST_PRESET::NORMAL, film_ ? "TOAST_MSG_MOIVESAVED" : "TOAST_MSG_IMAGESAVED");
    if (openWithTarnel) engine::Device::OpenUrl("tarnelme://album");
}

engine::Routine WorldCaptureResultController::SendOn() {
    if (!co_await MaySave()) co_return;
    auto overlay = Loading::Create();
    // Whoever gets it reads it later; the system empties this folder.
    std::string file = co_await Write(engine::Files::In(engine::Folder::Cache) / "shared");
    if (file.empty()) co_return;
    auto asked = NativeShare::Share({.body = "#QUVELO", .mimeType = "image/png", .url = file});
    if (!asked) WorldToast::Show(TOAST_PRESET::ERROR, "COMMON_ERROR_TEMPORAL");
}

engine::Routine WorldCaptureResultController::ShowToRoom() {
    auto* capture = RoomController::Find<Capture>();
    if (!capture) co_return;
    // Shared with the callback below, so the overlay outlasts this routine and stays until the
    // room has answered.
    auto overlay = std::make_shared<Loading::LoadingScope>(Loading::Create("SharePicture"));
    // The pixels are captured by value, so the job doesn't touch picture_ while it packs them.
    auto png = co_await engine::Jobs::Run([image = picture_->Content()] {
        std::vector<uint8_t> packed = engine::EncodePng(image);
        return std::string(packed.begin(), packed.end());
    });
    // Looked up again, because the room may have changed during the packing and the old pointer
    // may no longer be valid.
    capture = RoomController::Find<Capture>();
    if (!png || !capture) co_return;
    capture->Share(*png, [overlay, popup = engine::Ref(*this)](bool isShown) {
        overlay->Dispose();
        if (isShown && popup) popup->Close();
    });
}

void WorldCaptureResultController::OnClickUploadFeed() {
    // A film shows its first one in a moment.
    if (!picture_) return;
    auto* lobby = World::Connector::instance();
    // It has asked the user to sign up.
    if (posting_ || (lobby && lobby->NeedRegistration && lobby->NeedRegistration())) return;
    // Set before the routine starts: it blocks a second tap and lets the screen close without a
    // question while the post is under way.
    posting_.emplace(Loading::Create(film_ ? "FeedVideo" : "FeedPicture"));
    FeedPost::Content content{
        .type = type_, .picture = picture_->Content(), .film = File(), .mentions = mentions_};
    // Runs on the dispatcher and not through this component's Start, with all it needs copied into
    // content, so leaving the screen doesn't end the post.
    engine::Dispatcher::Start(Post(engine::Ref(this), std::move(content)));
}

engine::Routine WorldCaptureResultController::Post(engine::Ref<WorldCaptureResultController> self,
                                                   FeedPost::Content content) {
    // Copied first, because content is moved away by Send while the path is still needed
    // afterwards.
    const std::filesystem::path film = content.film;
    const UnkeptFilms::Posting posting(film);
    bool isPosted = co_await FeedPost::Send(std::move(content));
    // A posted film is marked as kept while the screen still shows it, and dropped when the screen
    // is gone. After a failed post neither happens, so it stays as it was.
    if (isPosted) self ? UnkeptFilms::Keep(film) : UnkeptFilms::Drop(film);
    if (!self) co_return;
    self->isPosted_ = isPosted;
    // Ends the overlay, allows another try, and makes HasUnsavedWork look at the flags again.
    self->posting_.reset();
    self->Refresh();
}

}  // namespace QuveloWorld
