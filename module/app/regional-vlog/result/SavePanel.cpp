/*
 * Plays the finished film and turns it into a video file that goes to the phone's album and then
 * to other applications or the feed. Both buttons lead to Do, which starts IE_DoSave if no earlier
 * save is running; that routine records, sends statistics, copies to the album and then shares or
 * posts. file_ and album_ carry the results over, so a second save skips the recording until
 * Forget clears them when the panel opens or is destroyed. The routines wait at many points and
 * the panel can go meanwhile, so they hold a Ref to it and test it before touching members.
 */
#include "module/app/regional-vlog/result/SavePanel.h"

#include <algorithm>

#include "engine/assets/Resources.h"
#include "engine/base/Files.h"
#include "engine/base/Log.h"
#include "engine/base/Random.h"
#include "engine/base/Record.h"
#include "engine/scene/Template.h"
#include "engine/scene/Waits.h"
#include "engine/ui/Canvas.h"
#include "module/KIVRA/recorder/Film.h"
#include "module/QUVELO.API/QuveloAnalyticsExtensions.h"
#include "module/QUVELO.API/QuveloAnalyticsKey.h"
#include "module/QUVELO.API/QuveloRuntimeSettings.h"
#include "module/QUVELO.API/session/QuveloUserInfo.h"
#include "module/QUVELO.Common/settings/PreferenceUtils.h"
#include "module/QUVELO.Common/text/Localization.h"
#include "module/QUVELO.GUI/screen/Loading.h"
#include "module/app/bridge/NativeProxyRequests.h"
#include "module/app/popup/ArPopupBase.h"
#include "module/app/popup/ProgressToast.h"
#include "module/app/regional-vlog/film/VlogDataInfo.h"
#include "module/app/regional-vlog/result/VlogResultController.h"
#include "module/app/regional-vlog/service/DDAnalyticsManager.h"
#include "module/app/world-network/lobby/OnlineStatusScope.h"

ENGINE_COMPONENT(QuveloHesparo::SavePanel, "QuveloHesparo.SavePanel")
ENGINE_CALLS(QuveloHesparo::SavePanel, OnEdit, OnSave, OnPostFeed)

namespace QuveloHesparo {

namespace {

/// The user's name in the corner, as long as it lives; only films that are kept have it.
class Watermark {
public:
    // With the setting off or the template not loaded, shown_ stays empty and the destructor has
    // nothing to remove.
    explicit Watermark(engine::Camera& eye) {
        if (!PreferenceUtils::SettingsWatermark().Value()) return;
        auto original = engine::Resources::Load<engine::Template>("camera/HashCodeWatermark");
        if (!original) return;
        shown_ = engine::Instantiate(*original, &eye.Object(), engine::Keep::Local,
                                     [&eye](engine::SceneObject& copy) {
                                         auto& canvas = *copy.Get<engine::Canvas>();
                                         canvas.camera = eye;
                                         canvas.distance = 1;
                                         copy.SetLayers(eye.Object().Layer());
                                     });
    }
    ~Watermark() {
        if (shown_) engine::Destroy(*shown_);
    }
    // A copy would refer to the same object, and both destructors would destroy it.
    Watermark(const Watermark&) = delete;

private:
    engine::Ref<engine::SceneObject> shown_;
};

}  // namespace

// Coming back here drops the earlier recording, because the film may have been edited in another
// panel since.
void SavePanel::OnOpen() {
    Forget();
    Editor().Select(nullptr);
    Editor().Whole().Seek(0);
    Editor().Whole().Play();
}

// True lets the controller close the page. A successful save resets the changed flag, so leaving
// right after one asks nothing.
engine::RoutineOf<bool> SavePanel::OnCancel() {
    if (!Editor().IsChanged()) co_return true;
    co_return co_await AskToLeave();
}

// The flag isPosted_ must be read before it is reset below. A file that can't be removed is no
// reason to stop, so the error is dropped.
void SavePanel::Forget() {
    std::error_code ignored;
    // The shell may still be sending a posted one.
    if (!file_.empty() && !isPosted_) std::filesystem::remove(file_, ignored);
    file_.clear();
    // Only the path is forgotten; the copy in the album stays there.
    album_.clear();
    isPosted_ = false;
    posting_ = 0;
}

void SavePanel::OnEdit() { Editor().OpenPanel(*Editor().clips); }

// A tap during a running save is dropped, not queued. A post is also refused while the screen of
// the last post is still open, whereas a plain save is allowed then.
void SavePanel::Do(SaveType type) {
    const bool isPosting = type == SaveType::Upload && ArPopup::IsOnNativePopup(posting_);
    if (!saving_.Done() || isPosting) return;
    saving_ = engine::Dispatcher::Start(IE_DoSave(*this, type), *this);
}

engine::Routine SavePanel::IE_DoSave(engine::Ref<SavePanel> self, SaveType type) {
    bool isPost = type == SaveType::Upload;
    // Only a plain save asks for the permission first, and a refusal ends it before anything is
    // recorded.
    if (!isPost && !co_await QuveloShareController::EnsurePermission()) co_return;
    auto recorded = co_await self->Record(type);
    if (!recorded) {
        engine::Log::Warning("the film wasn't recorded: " + recorded.Error().text);
        co_return QuveloShareController::TellFailure("QW_Toast_Save_Failed");
    }
    // Record fails with Cancelled if the panel has gone, so self is still valid here. The save is
    // counted before the album copy is tried, so a failed copy counts too.
    self->TellSave(type);
    Medium film{.type = Medium::MediaType::VIDEO, .file = self->file_};
    // An album copy from an earlier save is taken as it is while it still exists. If the user has
    // deleted it, the film is saved there again.
    engine::Result<std::filesystem::path> saved = self->album_;
    if (!engine::Files::Exists(self->album_))
        saved = co_await QuveloShareController::SaveToCameraRoll(film);
    if (saved) {
        Toast::Show(Toast::Type::Success, Localization::Get("TOAST_MSG_IMAGESAVED"));
    } else {
        QuveloShareController::TellFailure("QW_Toast_Save_Failed");
    }
    // The panel may have closed during the copying. After a failure album_ and the changed flag
    // stay as they were, so the next attempt copies again and leaving still asks.
    if (saved && self) {
        self->album_ = *saved;
        self->Editor().SetChanged(false);
    }
    // A post uses file_, not the album copy, so it goes on even if the copy failed.
    if (isPost) {
        // The shell answers when it likes; until then one can still save.
        if (self) engine::Dispatcher::Start(UploadMedia(self), *self);
    } else if (saved) {
        // Other applications get the album copy, because Forget deletes the recorded file.
        film.file = *saved;
        co_await QuveloShareController::ShareToOther(std::move(film), "#QUVELO");
    }
}

// Makes file_ unless an earlier save already did. The loading screen, the progress toast and the
// watermark are locals, so they end with this routine on success and on failure alike.
engine::RoutineOf<engine::Result<>> SavePanel::Record(SaveType type) {
    if (!file_.empty()) co_return engine::Nothing{};
    engine::Ref<SavePanel> self(*this);
    auto loading = Loading::Create();
    FilmStage& film = Editor().Whole();
    film.Pause();
    const char* message = type == SaveType::None ? "COMMON_SAVE_ING" : "CC_UPLOAD_PROGRESS";
    ProgressScope progress(Localization::Get(message));
    Watermark watermark(*film.eye);
    // The callback has its own reference to the toast and tests it at each call, since the toast
    // may be gone before the recording ends.
    auto file = co_await film.Record({.file = KIVRA::CreateTempFilePath(KIVRA::FileKind::Video),
                                      .progress = [toast = progress.toast](float share) {
                                          if (toast) toast->UpdateProgress(share);
                                      }});
    // file_ is set only on success, so after a failure it is still empty and the next save records
    // anew.
    if (!file) co_return file.Error();
    if (!self) co_return engine::Error::Cancelled();
    file_ = *file;
    co_return engine::Nothing{};
}

// --- The feed --------------------------------------------------------------------------------------

UploadData SavePanel::Describe() const {
    constexpr int32_t fromTemplate = 22;
    UploadData data{.mediaType = Medium::MediaType::VIDEO,
                    .contentPath = file_.string(),
                    .hashTag = Editor().Content().topic,
                    .contentWidth = int32_t(Editor().Whole().Size().x),
                    .contentHeight = int32_t(Editor().Whole().Size().y),
                    .sourceType = fromTemplate};
    // Gathers the characters of all clips, each once, in the order they first appear: clips with
    // the ids 4, 7 and 7, 9 give 4, 7, 9. Clips without a booth add nobody.
    for (const FilmItem* item : Film().Items(FilmStage::Layer::Clips)) {
        const auto& clip = static_cast<const VlogDataInfo&>(*item);
        if (!clip.Booth()) continue;
        for (const auto& each : clip.Choice().characters) {
            auto known = std::ranges::find(data.members, each.characterId,
                                           &QuveloPhotoBoothCharacter::characterId);
            if (known == data.members.end()) data.members.push_back(each);
        }
    }
    return data;
}

namespace {

// Runs beside UploadMedia and ends its wait by closing the popup. The number is passed by value,
// so this closes the popup of its own post even if posting_ has changed since.
engine::Routine Send(UploadData post, int asked) {
    co_await QuveloNativeFeed::Upload(std::move(post));
    ArPopup::CloseNativePopup(asked);
}

}  // namespace

engine::Routine SavePanel::UploadMedia(engine::Ref<SavePanel> self) {
    // Without a login the post waits for the prompt to close. Asking again meanwhile opens the
    // prompt but adds no second handler, so one closing can't post twice.
    if (!QuveloUserInfo::Instance().IsLoggedIn()) {
        auto& prompt = RegistrationRecommendController::OpenDefault("", "", false);
        // Whoever doesn't sign up then posts nothing later, unasked.
        if (!std::exchange(self->waitsForSignUp_, true))
            prompt.OnPopupClosing.Add(*self, [self] { self->AfterSignUp(); });
        co_return;
    }
    // Set before the upload starts, so that Forget leaves the file in place from here on.
    self->isPosted_ = true;
    OnlineStatusScope status("feed_write");
    // Forget may reset posting_ during the wait, so the routine goes by its own copy of the
    // number.
    const int asked = self->posting_ = ArPopup::OpenNativePopup();
    engine::Dispatcher::Start(Send(self->Describe(), asked));
    // Waits for the popup rather than for Send, so it ends whichever way the popup is closed. The
    // online status lasts until then.
    co_await engine::Until([asked] { return !ArPopup::IsOnNativePopup(asked); });
}

// The wish to post is used up by the first closing, whether or not the user signed up. If a save
// is running at that moment, the post is dropped.
void SavePanel::AfterSignUp() {
    if (!std::exchange(waitsForSignUp_, false)) return;
    if (QuveloUserInfo::Instance().IsLoggedIn() && saving_.Done())
        engine::Dispatcher::Start(UploadMedia(*this), *this);
}

// --- Statistics ------------------------------------------------------------------------------------

void SavePanel::TellSave(SaveType type) const {
    bool isPost = type == SaveType::Upload;
    const VLogContent& content = Editor().Content();
    std::string booths;
    VlogChoice::Changes changes;
    // One changed clip is enough for the whole film to count as changed. The booth titles come
    // from the choice each clip started with, not the present one, and are joined as "A,B". Each
    // clip therefore needs an entry in First with a booth.
    for (const FilmItem* item : Film().Items(FilmStage::Layer::Clips)) {
        const auto& own = static_cast<const VlogDataInfo*>(item)->Choice().changes;
        booths += (booths.empty() ? "" : ",") + Editor().First(*item).booth->title;
        changes.booth |= own.booth;
        changes.members |= own.members;
        changes.outfits |= own.outfits;
    }
    if (!QuveloRuntimeSettings::Active().IsChina()) {
        auto word = [](bool isChanged) { return isChanged ? "change" : "original"; };
        constexpr int allSinks = 255;
        QuveloAnalyticsExtensions::SendAnalytics(isPost ? QuveloAnalyticsKey::EVENT_KEY_FEED_POST
                                                        : QuveloAnalyticsKey::EVENT_KEY_CREATE_SAVE,
                                                 {{"place", "template"},
                                                  {"mediaType", "video"},
                                                  {"booth", word(changes.booth)},
                                                  {"member", word(changes.members)},
                                                  {"coordi", word(changes.outfits)},
                                                  {"templatedId", content.templateId}},
                                                 allSinks);
    }
    // This event is sent in every region, unlike the one above, and carries the hashtag only for a
    // post.
    engine::Json arguments = engine::Json::Object();
    arguments.Set("templateId", content.templateId).Set("place", content.tag);
    arguments.Set("resourceid", booths).Set("contentid", engine::Random::Id());
    if (isPost) arguments.Set("hashtag", content.topic);
    DDAnalyticsManager::SendAnalytics("vlog", "vlog.confirm.page1",
                                      arguments.Set("button", isPost ? "post" : "save"));
}

}  // namespace QuveloHesparo
