/*
 * Takes a photo, a film or a booth from opening to its destination: the gallery, the feed, a chat,
 * or whatever `SaveInstead` does. `OnOpened` starts `LoadMedium`, and nothing can be saved until
 * `OnChangedSticker` has made `stage_`. Both buttons run through `Export`, which draws with
 * `Render` and then passes the result to one of three ends. A token that `saving_` watches bars
 * leaving by `Back` or the back key, and a second save, while it lives. The coroutines hold the
 * editor by `Ref` and check it after waits, because it may be closed meanwhile.
 */
#include "module/app/media-editor/editor/MediaFileEditor.h"

#include <algorithm>

#include "engine/base/Files.h"
#include "engine/base/Record.h"
#include "engine/base/Text.h"
#include "engine/base/Time.h"
#include "engine/graphics/Resize.h"
#include "engine/jobs/Jobs.h"
#include "engine/scene/Ask.h"
#include "engine/scene/Waits.h"
#include "module/KIVRA/ACConst.h"
#include "module/KIVRA/recorder/Film.h"
#include "module/QUVELO.API/QuveloAnalytics.h"
#include "module/QUVELO.API/economy/QuestRequests.h"
#include "module/QUVELO.API/session/QuveloUserInfo.h"
#include "module/QUVELO.Common/phone/HapticUtils.h"
#include "module/QUVELO.Common/phone/NativeCameraRoll.h"
#include "module/QUVELO.Common/settings/PreferenceUtils.h"
#include "module/QUVELO.Common/text/Localization.h"
#include "module/QUVELO.GUI/screen/Loading.h"
#include "module/app/bridge/NativeProxyRequests.h"
#include "module/app/bridge/NativeProxyScreens.h"
#include "module/app/camera/save/QuveloNativeFeed.h"
#include "module/app/camera/save/UnkeptFilms.h"
#include "module/app/camera/screen/AnalyticsContainer.h"
#include "module/app/media-editor/decoration/DecoItemManager.h"
#include "module/app/media-editor/editor/EditSaver.h"
#include "module/app/popup/MessageBox.h"
#include "module/app/popup/ProgressToast.h"
#include "module/app/world-network/lobby/OnlineStatusScope.h"

ENGINE_ENUM(MediaFileEditor::BoothState, none, original, change)
ENGINE_RECORD(MediaFileEditor, feedButton, sendButton, saveButton, doneButton, jpegQualityForFeed,
              guideBox)
ENGINE_CALLS(MediaFileEditor, Back, OnSave, OnPosting)

namespace {

void ShowAll(const std::vector<engine::Ref<engine::SceneObject>>& objects, bool isShown) {
    for (const auto& object : objects) object->SetActive(isShown);
}

/// Its height for a width of 1.
float ShapeOf(const KIVRA::Media& media) {
    // A film of 1080 by 1920 gives about 1.78. A film without a readable width and a null texture
    // both give 0, so callers have to take 0 as "unknown".
    if (const auto* file = std::get_if<std::filesystem::path>(&media)) {
        auto video = NativeCameraRoll::GetVideoProperty(file->string());
        return video.width > 0 ? float(video.height) / float(video.width) : 0;
    }
    const auto* photo = std::get_if<engine::Shared<engine::Texture>>(&media);
    return photo && *photo ? float((*photo)->Height()) / float((*photo)->Width()) : 0;
}

/// What it shows is never larger.
engine::Image ForFeed(const engine::Image& photo) {
    constexpr float longest = 2048;
    // A photo of 4096 by 3072 has a share of 0.5 and becomes 2048 by 1536. The lower bound of 1 is
    // for very narrow ones: 10000 by 3 has a share of about 0.2, and its shorter side would be cut
    // down to 0.
    const float share = longest / float(std::max(photo.width, photo.height));
    if (share >= 1) return photo;
    return engine::Resize(photo, std::max(int(float(photo.width) * share), 1),
                          std::max(int(float(photo.height) * share), 1));
}

std::vector<std::string> Booths(const engine::Json& analytics) {
    // The text "12,34" becomes two ids. An empty text gives an empty list directly, so that no
    // empty id can come out of the split.
    std::string ids(analytics["boothId"].Text());
    return ids.empty() ? std::vector<std::string>() : engine::Text::Split(ids, ',');
}

/// What is drawn for a save, as long as it lasts: no tools, and nothing that says what is transparent. Films are white
/// there.
class SavingMode {
public:
    SavingMode(engine::Ref<MediaFileEditor> editor, bool isFilm, bool hasWatermark)
        : editor_(std::move(editor)) {
        using Pass = KIVRA::BackgroundRenderer::Pass;
        editor_->SetMode(BasePopupPresenter::UiMode::OnRecording);
        auto* render = KivraAdapter::Get<IRenderController>();
        // The exchange stores the former pass while it sets the new one, since the destructor has
        // to put back what was there rather than a fixed default.
        former_ = std::exchange(render->ArCameraBg().IsCheckerDisplay,
                                isFilm ? Pass::Recording : Pass::Opaque);
        render->SetHashcodeWatermark(hasWatermark);
    }
    // Runs on whichever way `Render` ends, also when the editor or the render controller has gone
    // during a wait, hence both checks. The watermark isn't remembered like the pass: outside a
    // save it is off.
    ~SavingMode() {
        if (toast) toast->Hide();
        if (editor_) editor_->BackToPrevMode();
        auto* render = KivraAdapter::Get<IRenderController>();
        if (!render) return;
        render->ArCameraBg().IsCheckerDisplay = former_;
        render->SetHashcodeWatermark(false);
    }
    // A copy would undo the mode twice, and the first time while the save is still being drawn.
    SavingMode(const SavingMode&) = delete;

    /// How far a film is.
    engine::Ref<ProgressToast> toast;

private:
    engine::Ref<MediaFileEditor> editor_;
    KIVRA::BackgroundRenderer::Pass former_;
};

}  // namespace

// --- Opening ---------------------------------------------------------------------------------------

void MediaFileEditor::OnOpened() {
    openedAt = engine::Time::Real();
    BasePopupPresenter::OnOpened();
    // Only the key raises this event, in `OnLeave`. The button in the editor leaves without it.
    if (!NativeProxyBackKeyDownDisable)
        OnPressedBack.Add(*this, NativeProxyARCamera::OnBackKeyDown);
    Gestures().isEditMode = true;
    // This flag is one of two signs of a change. The other is `HasRenderDirty`, and `IsChanged`
    // reads both.
    Gestures().onDirty.Add(*this, [this] { AskConfirmBack = true; });
    bool isSignedIn = QuveloUserInfo::Instance().IsLoggedIn();
    bool isOnChat = PreConditionFromScheme.IsOnChat();
    // The feed and the chat exclude each other, and somebody who isn't signed in sees neither.
    // `SaveInstead` hides both and swaps the save button for the done button, so it must be set
    // before opening.
    ShowAll(feedButton, isSignedIn && !isOnChat && !SaveInstead);
    ShowAll(sendButton, isSignedIn && isOnChat && !SaveInstead);
    saveButton->SetActive(!SaveInstead);
    doneButton->SetActive(bool(SaveInstead));
    AspectRatio = ShapeOf(MediaFile);
    // For a photo `Film` is empty and the check is skipped. A turned film that is still among the
    // unkept ones is too large for the feed, but goes to the gallery as it is.
    isTooLarge_ = !Film().empty() && NeedsSmallerVideo(Film());
    isTooLargeToKeep_ = isTooLarge_ && !UnkeptFilms::Has(Film());
    engine::Dispatcher::Start(LoadMedium(*this), *this);
}

BasePopupPresenter::UiMode MediaFileEditor::ModeOfMedium() const {
    // A booth comes first, wherever it was opened from. A medium from the gallery that is meant
    // for a chat gets the camera's mode, not the gallery's.
    if (PreConditionFromScheme.BoothContent) return UiMode::OnBoothEditor;
    bool isFromGallery = Place == "gallery" && !PreConditionFromScheme.IsOnChat();
    return isFromGallery ? UiMode::OnGalleryEditor : UiMode::OnCameraEditor;
}

engine::Routine MediaFileEditor::LoadMedium(engine::Ref<MediaFileEditor> self) {
    bool isLoaded =
        co_await self->ChangeSticker(self->ModeOfMedium(), self->MediaFile, false, {0, 0, 0, 0});
    // Who leaves meanwhile ends the session, too.
    if (isLoaded || !self || self->IsClosing()) co_return;
    co_await MessageBox::Ask("", Localization::Get("CC_ALERT_MEDIA_FILE_NOT_SUPPORT"),
                             Localization::OK());
    self->Close("OnOpened");
}

void MediaFileEditor::OnChangedSticker() {
    stage_ = Object().Add<EditStage>([this](EditStage& made) { made.medium = MediaFile; });
    // Loading itself may have marked the picture as dirty. Without this reset an untouched medium
    // would count as changed, so leaving would ask and saving would draw it anew.
    KivraAdapter::Get<IRenderController>()->HasRenderDirty = false;
    // Nobody is added in front of somebody whom the picture shows.
    if (auto* placement = KivraAdapter::Get<IPlacementController>())
        placement->faces = PreConditionFromScheme.faces;
}

// --- Leaving ---------------------------------------------------------------------------------------

bool MediaFileEditor::HasUnsavedWork() const {
    return WouldLoseChanges() || IsSaving() || UnkeptFilms::Has(Film()) || IsNewPhoto();
}

std::string MediaFileEditor::LossText() const {
    // An unkept film comes first: even if there are changes too, the text speaks of the film.
    return UnkeptFilms::Has(Film()) ? UnsavedWork::filmLost : UnsavedWork::changesLost;
}

void MediaFileEditor::Back() {
    if (!IsTouchable() || IsSaving()) return;
    // Clears what an earlier press of the key may have left, or `OnLeave` would raise
    // `OnPressedBack` for the button, too.
    hasPressedKey_ = false;
    GoBack();
}

void MediaFileEditor::OnBackKeyDown() {
    // Until there is something to lose nobody needs to wait.
    const bool wouldLose = IsLoading() && stage_ && WouldLoseChanges();
    // While something loads over a visible medium with changes, the key does nothing. Without
    // changes, or before there is a stage, it may break off the loading and leave.
    if (!IsTop() || IsSaving() || wouldLose) return;
    hasPressedKey_ = true;
    if (!IsLoading()) return GoBack();
    Loading::HideAllLoading();
    // Changes needn't be looked at here, as the check above has already turned them away for a
    // visible medium. Only a film that nobody has kept still takes the way through `Leave`.
    UnkeptFilms::Has(Film()) ? Leave() : OnLeave();
}

/// To the camera, where the next photo is as good as this one, nobody is asked for an untouched one.
void MediaFileEditor::GoBack() {
    WouldLoseChanges() || UnkeptFilms::Has(Film()) ? Leave() : OnLeave();
}

void MediaFileEditor::OnLeave() {
    Close("Back");
    // Raised after closing, and only if the key led here.
    if (hasPressedKey_) OnPressedBack.Raise();
}

void MediaFileEditor::OnDestroy() {
    // The film's file is given up only if the editor was dropped and nobody has kept the film.
    // That is why the ways that hand a film on call `Keep` before the editor closes.
    if (IsDropped() && UnkeptFilms::Has(Film())) UnkeptFilms::Drop(Film());
    BasePopupPresenter::OnDestroy();
}

std::filesystem::path MediaFileEditor::Film() const {
    const auto* file = std::get_if<std::filesystem::path>(&MediaFile);
    return file ? *file : std::filesystem::path();
}

// --- Saving ----------------------------------------------------------------------------------------

bool MediaFileEditor::UseWatermark() const {
    return !SaveInstead && PreferenceUtils::SettingsWatermark().Value();
}

bool MediaFileEditor::IsChanged() const {
    const auto* render = KivraAdapter::Get<IRenderController>();
    // `Render` resets both signs once it has drawn, so this means changes since the last
    // successful drawing. Without a render controller only the flag counts.
    return AskConfirmBack || (render && render->HasRenderDirty);
}

void MediaFileEditor::Fail() { QuveloShareController::TellFailure(); }

void MediaFileEditor::OnSave() {
    if (CanSave()) KivraAdapter::Start(Export(*this, EditState::SaveForLocal));
}

void MediaFileEditor::OnPosting() {
    // Whoever is restricted gets the explaining screen first, before the medium is looked at or
    // any toast is shown.
    if (NativeProxyBlockUser::IsRestriction() || !NativeProxyBlockUser::CanPlay()) {
        return NativeProxyBlockUser::Open();
    }
    if (CanSave()) KivraAdapter::Start(Export(*this, EditState::SaveForFeed));
}

void MediaFileEditor::MarkKept() {
    // From here on `IsNewPhoto` is false and leaving asks only about later changes. Called only
    // after the gallery or the feed has taken the medium.
    isKept_ = true;
    isOnlyHere_ = false;
}

bool MediaFileEditor::CanSave() const {
    // More than a question: it also closes the open bubble and may show a toast, so it belongs
    // only at the start of a save.
    if (IsSaving() || !stage_) return false;
    guideBox->CloseToolTip();
    constexpr double shortest = 2;
    const auto* video = KivraAdapter::Get<IVideoController>();
    double length = video->Duration();
    // A negative end means the end of the film. With 10 seconds, a beginning at 8.5 and an end of
    // -1, 1.5 seconds are left and the save is refused. A photo has a length of 0 and passes.
    double end = video->trim.end < 0 ? length : std::min(video->trim.end, length);
    if (length <= 0 || end - video->trim.begin >= shortest) return true;
    Toast::Show(Toast::Type::Warning, Localization::Get("CC_TOAST_SECOND"));
    return false;
}

Medium MediaFileEditor::Untouched() const {
    // What was drawn last wins over the original, since it contains the earlier changes. A booth
    // gets here only with something drawn, because `Render` demands that, so the last line always
    // concerns a real photo.
    if (drawn_) return *drawn_;
    if (!Film().empty()) return {.type = Medium::MediaType::VIDEO, .file = Film()};
    return {.picture = std::get<engine::Shared<engine::Texture>>(MediaFile)->Content()};
}

engine::Routine MediaFileEditor::Export(engine::Ref<MediaFileEditor> self, EditState state) {
    // Only its lifetime matters, not its value. Whoever holds the token keeps `IsSaving` true, and
    // since it lives in the coroutines, it is released on an early return as well.
    std::shared_ptr<void> saving = std::make_shared<bool>();
    self->saving_ = saving;
    // Set before the permission is asked for. If that is refused or the save fails, leaving still
    // treats the photo as something to lose.
    if (self->IsNewPhoto() && state == EditState::SaveForLocal) self->isOnlyHere_ = true;
    // Before the work, not after it.
    bool isGallery = state == EditState::SaveForLocal && !self->SaveInstead;
    // Only the gallery needs the permission; the feed, the chat and `SaveInstead` go on without
    // it.
    bool isAllowed = !isGallery || co_await QuveloShareController::EnsurePermission();
    engine::Result<Medium> medium = engine::Error::Cancelled();
    if (isAllowed && self) medium = co_await self->Render(state);
    // A refused permission ends here silently, as does a closed editor. Only a failed drawing is
    // told as a failure.
    if (!self || !isAllowed) co_return;
    if (!medium) co_return Fail();
    KivraAdapter::Get<IVideoController>()->Pause();
    if (isGallery) {
        // The token moves along, so that the save can release it before its own end. With
        // `SaveInstead` it stays here until that has finished.
        co_await self->SaveForLocal(std::move(*medium), std::move(saving));
    } else if (state == EditState::SaveForLocal) {
        co_await self->SaveInstead(self, std::move(*medium));
    } else {
        co_await self->SaveForFeed(std::move(*medium), std::move(saving));
    }
    saving.reset();
    if (self) co_await PlayAgain(self);
}

/// From its beginning, once the user is back. Below an open tool the clock stands until that closes.
engine::Routine MediaFileEditor::PlayAgain(engine::Ref<MediaFileEditor> self) {
    constexpr double pause = 3;
    co_await engine::Seconds(pause);
    // Also ends when the editor is gone, or this routine would wait forever. The state is then
    // checked again, as the user may have started the film himself.
    co_await engine::Until([self] { return !self || (self->IsTop() && !self->HasTool()); });
    auto* video = KivraAdapter::Get<IVideoController>();
    if (!self || self->IsClosing() || !video || video->IsPlaying()) co_return;
    video->ShowAt(video->trim.begin);
    video->Play();
}

engine::RoutineOf<engine::Result<Medium>> MediaFileEditor::Render(EditState state) {
    engine::Ref<MediaFileEditor> self(*this);
    bool hasWatermark = state == EditState::SaveForLocal && UseWatermark();
    // A booth has no picture before it is drawn.
    const bool isToKeep = state == EditState::SaveForLocal && !SaveInstead;
    const bool isTooLarge = isToKeep ? isTooLargeToKeep_ : isTooLarge_;
    // A film that is too large for its goal can't be passed on as it is, but once it has been
    // drawn, that drawing will do.
    bool isThere = drawn_ || (!PreConditionFromScheme.BoothContent && !isTooLarge);
    // Nothing is drawn twice without need, but the watermark has to match. After a save with one,
    // posting draws anew without it; posting once more then takes the same drawing.
    if (isThere && !IsChanged() && hasWatermark == drewWatermark_) co_return Untouched();

    Gestures().Deselect();
    auto overlay = Loading::CreateEmpty();
    bool isFilm = KivraAdapter::Get<IVideoController>()->Duration() > 0;
    SavingMode mode(self, isFilm, hasWatermark);
    // Lets a frame pass in the saving mode before the thumbnail and the save are drawn. The editor
    // may close during it.
    co_await engine::EndOfFrame();
    if (!self) co_return engine::Error{"the editor was closed"};

    const char* message =
        state == EditState::SaveForLocal ? "COMMON_SAVE_ING" : "CC_UPLOAD_PROGRESS";
    if (isFilm) {
        auto thumbnail = engine::Make<engine::Texture>(EditStage::Draw().Read());
        mode.toast = ProgressToast::Show(thumbnail, Localization::Get(message));
    }
    // The callback has its own reference to the toast, which is null for a photo.
    auto saved = co_await EditSaver::Save(stage_, [toast = mode.toast](float progress) {
        if (toast) toast->UpdateProgress(progress);
    });
    // On failure the signs of change stay as they were, so the next attempt draws again and
    // leaving still asks.
    if (!saved || !self) co_return saved;
    drawn_ = *saved;
    drewWatermark_ = hasWatermark;
    // Has to be read before the two resets below. If there were changes, they now exist only in
    // `drawn_`; the resets alone would make them look saved, though the gallery or the feed can
    // still fail. `MarkKept` clears this later.
    isOnlyHere_ = WouldLoseChanges();
    AskConfirmBack = false;
    KivraAdapter::Get<IRenderController>()->HasRenderDirty = false;
    co_return saved;
}

engine::Routine MediaFileEditor::SaveForLocal(Medium medium, std::shared_ptr<void> saving) {
    engine::Ref<MediaFileEditor> self(*this);
    // Others may close the editor before all is told.
    const PreCondition taken = PreConditionFromScheme;
    const std::filesystem::path film = Film();
    const bool isFilm = medium.type == Medium::MediaType::VIDEO;
    const engine::Json analytics = TellAll(isFilm);
    QuveloAnalytics::CustomEvent("create_save", analytics);
    auto saved = co_await QuveloShareController::SaveToCameraRoll(medium);
    // Released as soon as the gallery has answered, so that the editor can be used or left while
    // the sharing below goes on.
    saving.reset();
    HapticUtils::Execute(false);
    if (!saved) co_return Fail();
    // The film is kept even if the editor has closed meanwhile, which is why its path was taken
    // before the wait. Only the editor's own flags need it alive.
    UnkeptFilms::Keep(film);
    if (self) self->MarkKept();
    Toast::Show(Toast::Type::Success, Localization::Get("TOAST_MSG_IMAGESAVED"));

    QuveloAnalytics::CustomEvent("create_share", analytics);
    // Exactly one of the first three, and a booth comes before the kind of medium. A film with a
    // background and no character sends B_005 and A_014.
    std::vector<std::string> quests{taken.BoothContent ? "A_005" : isFilm ? "B_005" : "A_010"};
    if (taken.existBg) quests.emplace_back("A_014");
    if (taken.existCharacter) quests.emplace_back("B_017");
    Quvelo::Services::QuveloServiceManager::ActionRequestAsync(quests);
    // The phone may have moved it elsewhere.
    if (engine::Files::Exists(*saved)) medium = {.type = medium.type, .file = *saved};
    co_await QuveloShareController::ShareToOther(std::move(medium), "#QUVELO");
}

// --- The feed, or the chat -------------------------------------------------------------------------

bool MediaFileEditor::NeedsSmallerVideo(const std::filesystem::path& video) {
    constexpr uintmax_t largestFile = 30'000'000;
    constexpr int largestSide = 1080;
    constexpr int longest = 60'000;
    auto property = NativeCameraRoll::GetVideoProperty(video.string());
    std::error_code fault;
    // One reason is enough: 720 by 1280 at 20 MB and 45 seconds passes, but not if it is turned by
    // 90 degrees. If the size can't be read, `file_size` returns the largest possible number, so
    // the film counts as too large. The high quality setting overrules all of it.
    bool isTooLarge = std::filesystem::file_size(video, fault) > largestFile ||
                      std::min(property.width, property.height) > largestSide ||
                      property.rotation != 0 || property.duration > longest;
    return isTooLarge && !PreferenceUtils::SettingsHighQualityBoothContent().Value();
}

void MediaFileEditor::CheckVideoSize(int32_t& width, int32_t& height, int32_t rotation) {
    const int saved = KIVRA::ACConst::APP_SAVE_RESOLUTION_WIDTH();
    const int shorterSide = std::min(width, height);
    if (shorterSide <= saved) return;
    // Both sides shrink by the same share, and the added half rounds to the nearest pixel. If the
    // saved width is 1080, 2160 by 3840 has a share of 0.5 and becomes 1080 by 1920.
    const float share = float(saved) / float(shorterSide);
    width = int32_t(float(width) * share + 0.5F);
    height = int32_t(float(height) * share + 0.5F);
    if (rotation == 90 || rotation == 270) std::swap(width, height);
}

engine::Routine MediaFileEditor::SaveForFeed(Medium medium, std::shared_ptr<void> saving) {
    engine::Ref<MediaFileEditor> self(*this);
    const std::filesystem::path film = Film();
    const engine::Json analytics = TellAll(medium.type == Medium::MediaType::VIDEO);
    if (medium.type == Medium::MediaType::PHOTO) {
        // Resizing runs as a job, which takes the pixels over. `medium.picture` must not be read
        // until the result is put back.
        auto picture = co_await engine::Jobs::Run(
            [large = std::move(medium.picture)] { return ForFeed(large); });
        if (!picture || !self) co_return Fail();
        medium.picture = std::move(*picture);
    }
    constexpr int32_t fromGallery = 41;
    constexpr int32_t fromCamera = 42;
    constexpr int32_t fromBooth = 21;
    UploadData data{.mediaType = medium.type,
                    .contentPath = medium.file.string(),
                    .members = MembersInPicture(),
                    .analyticsData = analytics.Write(),
                    .hashTag = PreConditionFromScheme.HashTag(),
                    .booths = Booths(analytics),
                    .place = Place,
                    .sourceType = Place == "booths"    ? fromBooth
                                  : Place == "gallery" ? fromGallery
                                                       : fromCamera};
    if (medium.type == Medium::MediaType::PHOTO) {
        // Read before the picture is moved into `Develop` below.
        data.contentWidth = medium.picture.width;
        data.contentHeight = medium.picture.height;
        auto file = co_await KIVRA::Develop(std::move(medium.picture),
                                            KIVRA::CreateTempFilePath(KIVRA::FileKind::JPG),
                                            jpegQualityForFeed);
        if (!file) {
            // The new photo couldn't be written as a file, so from now on leaving asks about it.
            if (self && self->IsNewPhoto()) self->isOnlyHere_ = true;
            co_return Fail();
        }
        data.contentPath = file->string();
    } else {
        auto property = NativeCameraRoll::GetVideoProperty(data.contentPath);
        data.contentRotation = property.rotation;
        data.contentWidth = property.width;
        data.contentHeight = property.height;
        CheckVideoSize(data.contentWidth, data.contentHeight, data.contentRotation);
    }
    if (!self) co_return;
    if (PreConditionFromScheme.IsOnChat()) {
        QuveloAnalytics::CustomEvent("message_camera", analytics);
        // The chat gets the path as the result of closing. The film has to be kept first, or
        // `OnDestroy` could still find it among the unkept ones.
        UnkeptFilms::Keep(film);
        co_return Close(data.contentPath);
    }
    OnlineStatusScope status("feed_write");
    const int asked = OpenNativePopup();
    // The native popup is open now, and the token isn't needed to bar a second save any longer.
    // `asked` tells this popup from a later one.
    saving.reset();
    // The phone's answer counts whenever it comes, but nobody waits for it when he is back.
    auto posted = engine::Ask(Post(self, std::move(data), film, asked));
    co_await engine::Until([posted, asked] { return posted.Ready() || !IsOnNativePopup(asked); });
}

engine::RoutineOf<engine::Result<>> MediaFileEditor::Post(engine::Ref<MediaFileEditor> self,
                                                          UploadData data,
                                                          std::filesystem::path film, int asked) {
    // Lives until this routine returns, and so spans the whole upload.
    const UnkeptFilms::Posting posting(film);
    const bool isPosted = co_await QuveloNativeFeed::Upload(std::move(data));
    CloseNativePopup(asked);
    // Needs no editor, as the path was passed along: a late success still keeps the film when the
    // editor is long closed.
    if (isPosted) UnkeptFilms::Keep(film);
    if (isPosted && self) self->MarkKept();
    co_return engine::Nothing();
}

/// Those who came with the medium, and whoever stands on it now.
std::vector<QuveloPhotoBoothCharacter> MediaFileEditor::MembersInPicture() const {
    std::vector<QuveloPhotoBoothCharacter> all = Members;
    for (const auto& item : DecoItemManager::DecoItems()) {
        if (item->Type != DecoModel::DecoType::Character) continue;
        item->Apply();
        for (const QuveloPhotoBoothCharacter& member : item->members) {
            // Somebody who is in both lists appears once, with the data of the item. If A and B
            // came with the medium and B stands on it, the result is A and the item's B.
            std::erase_if(all, [&](const auto& one) { return one.userId == member.userId; });
            all.push_back(member);
        }
    }
    return all;
}

// --- What the statistics hear ----------------------------------------------------------------------

void MediaFileEditor::Describe(AnalyticsContainer& analytics) const {
    BasePopupPresenter::Describe(analytics);
    using enum DecoModel::DecoType;
    std::vector<std::string> stickers;
    for (const auto& item : DecoItemManager::DecoItems()) {
        if (item->Type == ImageSticker) stickers.push_back(item->ContentId);
        if (item->Type == TextSticker) analytics.useText = true;
        // Only the first music counts, also against one that the base class has already set.
        if (item->Type == Music && analytics.musicId.empty()) analytics.SetMusic(item->ContentId);
    }
    analytics.stickerId = engine::Text::Join(stickers, ",");
}

engine::Json MediaFileEditor::TellAll(bool isVideo) {
    // Has to come before the merge, which then tells the ratio of the current frame. Without a
    // stage the former value stays.
    if (stage_) AnalyticsRatio = stage_->Frame().ratio;
    return MergeAndGetAllAnalytics(Place, isVideo, PreConditionFromScheme.analytics);
}

void MediaFileEditor::SendAnalyticsData(bool isVideo, BoothState member) {
    engine::Json data = engine::Json::Object();
    engine::Json all = TellAll(isVideo);
    for (auto [name, value] : all.Members()) {
        // The two names are left out of this event only. The member field is added by its name,
        // such as "original", and is missing entirely for `none`.
        if (name != "useText" && name != "trim") data.Set(name, value);
    }
    if (member != BoothState::none) data.Set("member", engine::EnumName(member));
    QuveloAnalytics::CustomEvent("create_editor", data);
    QuveloAnalytics::AppendEventCount("create_editor");
}
