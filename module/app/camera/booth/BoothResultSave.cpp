/*
 * Turns the booth on show into a photo or film and saves, shares or posts it. The buttons lead to
 * OnSave, which lets one run through at a time: TakeMedium checks permission, asks for the kind
 * where there is a choice and reads the photo or has Film record it. The medium is then moved on
 * to Keep, the share controller or UploadMedia. The booth can vanish during any wait, so it is
 * checked again after waiting, and a film holds on to the rendering it records.
 */
#include <algorithm>

#include "engine/base/Log.h"
#include "engine/base/Record.h"
#include "engine/device/Screen.h"
#include "module/KIVRA/recorder/Film.h"
#include "module/QUVELO.API/QuveloAnalyticsExtensions.h"
#include "module/QUVELO.API/economy/QuestRequests.h"
#include "module/QUVELO.API/session/QuveloUserInfo.h"
#include "module/QUVELO.Common/phone/NativePermission.h"
#include "module/QUVELO.Common/text/Localization.h"
#include "module/QUVELO.GUI/screen/Loading.h"
#include "module/QUVELO.GUI/screen/Toast.h"
#include "module/app/bridge/NativeProxyRequests.h"
#include "module/app/camera/booth/BoothResultController.h"
#include "module/app/camera/save/QuveloNativeFeed.h"
#include "module/app/popup/ActionSheet.h"
#include "module/app/popup/ProgressToast.h"
#include "module/app/popup/ResultOf.h"
#include "module/app/world-network/lobby/OnlineStatusScope.h"

// What becomes of a booth: a picture or a film, saved, sent on or posted.

using Type = Medium::MediaType;

void BoothResultController::Share() {
    Start(OnSave(SaveType::Share));
    Quvelo::Services::QuveloServiceManager::ActionRequestAsync(
        {Quvelo::Services::QuestCode::A_005});
    Report("create_share", {{"filterId", ""}});
}

void BoothResultController::Upload() {
    // A restricted user gets the notice instead, and nothing is started or counted.
    if (NativeProxyBlockUser::IsRestriction()) return NativeProxyBlockUser::Open();
    Start(OnSave(SaveType::Upload));
    Quvelo::Services::QuveloServiceManager::ActionRequestAsync(
        {Quvelo::Services::QuestCode::A_005});
    QuveloAnalytics::AppendEventCount("create_upload");
}

engine::Routine BoothResultController::OnSave(SaveType type) {
    // A second press while one run is going on is ignored, and so is one before the booth has been
    // rendered.
    if (isSaving_ || !Booth()) co_return;
    isSaving_ = true;
    auto medium = co_await TakeMedium(type);
    if (medium && type == SaveType::None) {
        co_await Keep(std::move(*medium));
    } else if (medium && type == SaveType::Share) {
        co_await QuveloShareController::ShareToOther(std::move(*medium), "#QUVELO");
    } else if (medium) {
        // Started rather than awaited, so the buttons work again while the post is still being
        // prepared or sent.
        Start(UploadMedia(std::move(*medium)));
    }
    // Reached also when there is no medium, since TakeMedium reports cancelling and failure as
    // none; otherwise the buttons would stay dead.
    isSaving_ = false;
}

engine::Routine BoothResultController::Keep(Medium medium) {
    // Copied first, because the medium is moved away in the next step and the report still needs
    // its type.
    const Type type = medium.type;
    auto saved = co_await QuveloShareController::SaveToCameraRoll(std::move(medium));
    if (!saved) co_return QuveloShareController::TellFailure();
    Report("create_save", {{"filterId", ""}, {"saveType", std::to_string(int(type))}});
    Toast::Show(Toast::Type::Info, Localization::Get("TOAST_MSG_IMAGESAVED"));
}

namespace {

/// None when the user cancels.
engine::RoutineOf<std::optional<Type>> AskForKind() {
    auto* sheet =
        ActionSheet::Show({{.title = Localization::Get("CAPTURE_VIDEO"), .value = Type::VIDEO},
                           {.title = "GIF", .value = Type::GIF}},
                          true);
    if (!sheet) co_return std::nullopt;
    sheet->Open();
    auto chosen = co_await ResultOf(sheet);
    // Closing the sheet without choosing leaves no value to read.
    if (!chosen) co_return std::nullopt;
    co_return std::any_cast<Type>(chosen->Value());
}

}  // namespace

/// None when the user doesn't want it, or it failed.
engine::RoutineOf<std::optional<Medium>> BoothResultController::TakeMedium(SaveType type) {
    // The booth is looked at after the wait for permission, as the page may have closed in the
    // meantime.
    if (!co_await QuveloShareController::EnsurePermission() || !Booth()) co_return std::nullopt;
    // A photo is read straight into memory and has no file yet, whereas a film is a file from the
    // start. UploadMedia tells them apart in the same way.
    if (!IsVideo()) co_return Medium{.type = Type::PHOTO, .picture = shown_->Picture()->Read()};
    Type kind = Type::VIDEO;
    // A post is always a video, so the user is asked only when saving or sharing.
    if (type != SaveType::Upload) {
        auto chosen = co_await AskForKind();
        if (!chosen || !Booth()) co_return std::nullopt;
        kind = *chosen;
    }
    const char* text = type == SaveType::None ? "COMMON_SAVE_ING" : "CC_UPLOAD_PROGRESS";
    auto film = co_await Film(kind, Localization::Get(text));
    if (film) co_return Medium{.type = kind, .file = *film};
    engine::Log::Error(film.Error().text);
    QuveloShareController::TellFailure("FEED_ALERT_ERROR_OCCURED");
    co_return std::nullopt;
}

/// Whole runs, from the beginning on.
engine::RoutineOf<engine::Result<std::filesystem::path>> BoothResultController::Film(
    Type type, std::string progress) {
    auto answer = co_await NativePermission::RequestPermission(NativePermission::Type::MICROPHONE);
    // A refusal doesn't stop the film; it is merely recorded without sound.
    bool mayHear = answer && *answer == NativePermission::Result::ALLOWED;
    auto overlay = Loading::Create();
    // This share keeps the rendering alive until the film is done, even if the page closes or
    // other members replace the booth meanwhile.
    auto shown = shown_;
    if (!shown) co_return engine::Error::Cancelled();
    const engine::RenderTarget& picture = *shown->Picture();
    bool isGif = type == Type::GIF;
    // Encoders want even sides.
    int width = 720;
    // Rounds to a whole number, then down to an even one. A picture of 1000 by 751 gives 540.72,
    // rounded to 541, then 541 / 2 * 2 = 540.
    int height =
        int(float(width) * float(picture.Height()) / float(picture.Width()) + 0.5F) / 2 * 2;
    // A GIF has half of each side, so 720 by 540 becomes 360 by 270.
    if (isGif) width /= 2, height /= 2;
    filmSize_ = {width, height};
    // Goes back to the beginning before recording, so that the film doesn't start in the middle of
    // a run.
    shown->Booth()->Restart();
    // The same length drives the progress display and the recording, which keeps the two in step.
    const float seconds = shown->Booth()->GetDuration(isGif ? 0 : 3.5F);
    ProgressToast::Show(progress, seconds);
    co_return co_await KIVRA::Shoot(
        {.picture = [shown] { return shown->Picture().Get(); },
         .file = KIVRA::CreateTempFilePath(isGif ? KIVRA::FileKind::GIF : KIVRA::FileKind::Video),
         .width = width,
         .height = height,
         .bitRate = 5909760,
         .frameRate = isGif ? 12.0F : 30.0F,
         .seconds = seconds,
         .sound = mayHear && !isGif ? KIVRA::Film::Sound::Mix : KIVRA::Film::Sound::None});
}

engine::Routine BoothResultController::UploadMedia(Medium medium) {
    if (!QuveloUserInfo::Instance().IsLoggedIn()) {
        auto& prompt = RegistrationRecommendController::OpenDefault("", "booth", false);
        prompt.Place = "booth";
        // The medium waits in shared storage until the prompt closes. The handler takes it out,
        // leaving an empty one, so being called again posts nothing; a user who is then signed in
        // gets a fresh start of this routine.
        auto again = std::make_shared<Medium>(std::move(medium));
        // Whoever doesn't sign up then posts nothing later, unasked.
        prompt.OnPopupClosing.Add(*this, [this, again] {
            Medium now = std::exchange(*again, {});
            bool isThere = !now.picture.pixels.empty() || !now.file.empty();
            if (isThere && QuveloUserInfo::Instance().IsLoggedIn())
                Start(UploadMedia(std::move(now)));
        });
        co_return;
    }
    UploadData post{.mediaType = medium.type, .hashTag = HashTag};
    if (medium.type == Type::PHOTO) {
        // The post needs a path, so the photo is first written to a temporary file; a film already
        // has one.
        auto file = co_await KIVRA::Develop(std::move(medium.picture),
                                            KIVRA::CreateTempFilePath(KIVRA::FileKind::JPG), 90);
        if (!file) {
            engine::Log::Error(file.Error().text);
            co_return QuveloShareController::TellFailure("FEED_ALERT_ERROR_OCCURED");
        }
        post.contentPath = file->string();
    } else {
        post.contentPath = medium.file.string();
        post.contentWidth = int(filmSize_.x);
        post.contentHeight = int(filmSize_.y);
    }
    // The user comes last, once.
    auto isMe = [me = QuveloUserInfo::Instance().userId](const auto& each) {
        return each.userId == me;
    };
    // The others keep their order and the user is added once at the end: with user 7, the members
    // 3, 7, 5, 7 become 3, 5, 7. If the user doesn't take part, nobody is added.
    std::ranges::remove_copy_if(characters, std::back_inserter(post.members), isMe);
    auto me = std::ranges::find_if(characters, isMe);
    if (me != characters.end()) post.members.push_back(*me);
    std::string booth = content.content ? content.content->id : "";
    engine::Json data = engine::Json::Object();
    data.Set("place", "booths")
        .Set("mediaType", medium.type == Type::PHOTO ? "photo" : "video")
        .Set("bg", "image")
        .Set("boothId", booth);
    post.analyticsData = data.Write();
    post.booths = {booth};
    // Lives until the upload below has been awaited, so the status covers all of it.
    OnlineStatusScope status("feed_write");
    co_await QuveloNativeFeed::Upload(std::move(post));
}
