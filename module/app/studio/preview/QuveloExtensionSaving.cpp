/*
 * Saves an avatar's description, with or without pictures, and copies what the service answers
 * into the user's data. Both forms of `SaveMetadata` stamp the description and go through `Send`.
 * The one with a context cleans the avatar, may take pictures and sends once; the one with a
 * description sends no pictures and repeats until there is an answer. `Send` waits for the save's
 * turn before each request. The background picture can also be renewed alone, without the
 * description.
 */
#include <array>

#include "engine/base/Date.h"
#include "engine/base/Log.h"
#include "engine/base/Random.h"
#include "engine/jobs/Jobs.h"
#include "engine/scene/Ask.h"
#include "engine/scene/Waits.h"
#include "engine/world/World.h"
#include "module/QUVELO.API/AskUntilAnswered.h"
#include "module/QUVELO.API/catalogue/QuveloBoothContents.h"
#include "module/QUVELO.API/session/ProfileRequests.h"
#include "module/QUVELO.API/session/QuveloUserInfo.h"
#include "module/QUVELO.GUI/screen/Loading.h"
#include "module/QUVELO/photo/AvatarPicture.h"
#include "module/QUVELO/wardrobe/QuveloStickerImage.h"
#include "module/app/application/EntryFeatures.h"
#include "module/app/application/MainAvatar.h"
#include "module/app/application/UserSession.h"
#include "module/app/avatar/AvatarPhotos.h"
#include "module/app/studio/preview/QuveloExtension.h"

using engine::Log;
using Quvelo::QuveloContext;
using Quvelo::QuveloMetadata;
using namespace Quvelo::Services::QuveloServiceManager;

namespace {

using Png = std::vector<uint8_t>;

/// So long saving waits for a picture, in seconds.
constexpr double patience = 5;

/// As descriptions have it: the ticks of a moment in UTC, marked as told by a local clock.
int64_t Stamp() {
    // The topmost of the 64 bits is the mark, so the number is negative when read as signed. The
    // work is done unsigned, because the bit doesn't fit a positive `int64_t`.
    constexpr uint64_t isLocal = uint64_t(1) << 63;
    return int64_t(uint64_t(engine::Date::UtcNow().Ticks()) | isLocal);
}

/// Of the catalogue, by the avatar's kind.
std::string RandomBooth(bool isMale) {
    constexpr int firstOfMen = 567;
    constexpr int firstOfWomen = 573;
    // 573 is both the end of the men's range and the start of the women's, so moving it changes
    // both.
    constexpr int end = 578;
    int number = isMale ? engine::Random::Range(firstOfMen, firstOfWomen)
                        : engine::Random::Range(firstOfWomen, end);
    return "PHOTOBOOTH_ONE_" + std::to_string(number);
}

/// Gives none when there is no such booth.
engine::RoutineOf<engine::Result<Png>> TakeInBooth(QuveloMetadata description) {
    co_await QuveloBoothContents::Initialize();
    std::string id = RandomBooth(description.IsMale);
    Log::Info(id + " CaptureBoothCharacter");
    auto booth = QuveloBoothContents::Find(id);
    if (!booth || !booth->content) co_return engine::Error{"no booth"};
    auto picture = co_await AvatarPhotos::InBooth(booth->content->path,
                                                  {.metadataOverride = booth->metadataOverride,
                                                   .characters = {std::move(description)},
                                                   .size = 256,
                                                   .height = 512});
    if (!picture) co_return engine::Error{"no picture"};
    // The picture is moved into the job, which therefore needs nothing of this routine while it
    // packs.
    co_return co_await engine::Jobs::Run(
        [image = std::move(*picture)] { return engine::EncodePng(image); });
}

/// Empty for one that can't be had in time.
engine::RoutineOf<Png> CaptureBoothCharacter(QuveloMetadata description) {
    engine::Answer<Png> answer = engine::Ask(TakeInBooth(std::move(description)));
    double began = engine::Time::Real();
    // Ends with the answer or when the time is up: begun at 100, it gives up once the clock is
    // past 105. Real time is used, so the limit doesn't depend on the scene's time.
    co_await engine::Until(
        [answer, began] { return answer.Ready() || engine::Time::Real() - began > patience; });
    if (!answer.Ready()) answer.Cancel();
    // An error, such as a missing booth, gives the same empty picture as running out of time, so
    // saving goes on without it.
    co_return answer.Get().ValueOr({});
}

/// All show the same frame; packing them is others' work.
engine::RoutineOf<CharacterPictures> TakePictures(QuveloExtension::Context context) {
    constexpr int profileSize = 180;
    auto pack = [](engine::Image image) {
        return engine::Jobs::Run([image = std::move(image)] { return engine::EncodePng(image); });
    };
    // This picture, the profile and the copied description are all had before the first wait.
    // Later the avatar may look different, or the context may be gone.
    auto background = pack(AvatarPhotos::Background(*context));
    std::optional<engine::Answer<Png>> profile;
    // Without the automatic update `profile` stays unset, and an empty profile picture is sent.
    if (UserSession::ProfileAutoUpdate())
        profile = pack(AvatarPhotos::Profile(*context, profileSize));
    CharacterPictures pictures;
    pictures.characterImage = co_await CaptureBoothCharacter(context->Metadata.Clone());
    pictures.backgroundImage = (co_await background).ValueOr({});
    if (profile) pictures.profileImage = (co_await *profile).ValueOr({});
    co_return pictures;
}

// An empty text in the answer means nothing new, so the user's present value stays.
void Take(const std::string& told, std::string& field) {
    if (!told.empty()) field = told;
}

/// One that `insists` is sent until there is an answer, or a newer one is kept.
engine::RoutineOf<bool> Send(LookSave save, std::string json, CharacterPictures pictures,
                             bool isCharacterCreateMode, bool insists = false) {
    Quvelo::QuveloStickerImage::ClearCache();
    Log::Info("Try Save Metadata");
    // Without a turn nothing is sent, yet the result is true: being overtaken by a newer save is
    // no failure.
    if (!co_await save.Turn()) co_return true;
    auto request = SaveCharacterRequest(json, std::move(pictures), isCharacterCreateMode);
    co_await request;
    Retry later;
    // Any answer ends the loop, also a bad one; whether it was a success is decided below.
    while (insists && IsUnanswered(request)) {
        save.Pause();
        co_await later;
        // A turn is needed again after the wait, since a newer save may have come meanwhile.
        if (!co_await save.Turn()) co_return true;
        // The pictures were moved into the first request, so a repeated one carries none.
        request = SaveCharacterRequest(json, {}, isCharacterCreateMode);
        co_await request;
    }
    auto saved = request.isSuccess() ? request.Value() : nullptr;
    if (!saved) {
        Log::Error("fail save metadata");
        co_return false;
    }
    QuveloUserInfo& user = QuveloUserInfo::Instance();
    Take(saved->profilePic, user.profilePic);
    Take(saved->characterId, user.characterId);
    Take(saved->characterPic, user.characterPic);
    Take(saved->backgroundPic, user.backgroundPic);
    // What is kept is read back from the text that was sent, because a caller may have given its
    // own text. If it can't be parsed nothing is kept, but the save still counts.
    if (auto description = QuveloMetadata::Parse(json)) save.Keep(std::move(*description));
    MainAvatar::OnSaved();
    co_return true;
}

// Gives the entry its way to create an avatar: the main one is saved with pictures, nothing to
// compare with, and the create mode on.
const engine::AtStart install([] {
    EntryFeatures::Now().createAvatar = [] {
        return QuveloExtension::SaveMetadata(MainAvatar::MainContext(), true, {}, true);
    };
});

}  // namespace

engine::RoutineOf<bool> QuveloExtension::SaveMetadata(Context context, bool sendPictures,
                                                      std::optional<QuveloMetadata> before,
                                                      bool isCharacterCreateMode) {
    if (!QuveloUserInfo::IsActived() || !context) co_return false;
    auto loading = Loading::Create();
    MainAvatar::MainContextHold awake;
    // Comes before the pictures, so that neither they nor the sent description have what is taken
    // off.
    RemoveUnusable(context->Metadata);
    CharacterPictures pictures;
    // An avatar that doesn't get ready for pictures is still saved, just with empty ones.
    if (sendPictures && co_await Quvelo::PictureReady(context))
        pictures = co_await TakePictures(context);
    // The context is a reference that may have ended during the waits above, so it is checked once
    // more before its description is touched.
    if (!context) co_return false;
    QuveloMetadata& description = context->Metadata;
    description.timestamp = Stamp();
    description.SaveLastMetadata();
    // A copy, because the avatar may change or go away while the request is on its way. The
    // comparison below then uses exactly what was sent.
    QuveloMetadata sent = description.Clone();
    if (!co_await Send({}, sent.ToJSON(), std::move(pictures), isCharacterCreateMode))
        co_return false;
    if (before) ChangeMetadataActionRequest(*before, sent);
    co_return true;
}

engine::RoutineOf<bool> QuveloExtension::SaveMetadata(QuveloMetadata description, std::string json,
                                                      LookSave save) {
    if (!QuveloUserInfo::IsActived()) co_return false;
    description.timestamp = Stamp();
    save.Wear(description);
    // A text that was given goes out unchanged. The new timestamp is then only in the description
    // passed to `Wear`.
    if (json.empty()) json = description.ToJSON();
    // The two flags: no create mode, and insisting on an answer.
    co_return co_await Send(std::move(save), std::move(json), {}, false, true);
}

engine::RoutineOf<bool> QuveloExtension::UpdateBackgroundImage(Context context) {
    auto loading = Loading::Create();
    MainAvatar::MainContextHold awake;
    co_await engine::EndOfFrame{};
    if (!co_await Quvelo::PictureReady(context)) co_return false;
    // The picture is taken here, while the lambda is made; only the packing happens in the job.
    auto packed = co_await engine::Jobs::Run(
        [image = AvatarPhotos::Background(*context)] { return engine::EncodePng(image); });
    if (!packed) co_return false;
    auto request = UpdateUserBackgroundRequest(std::move(*packed));
    co_await request;
    auto user = request.isSuccess() ? request.Value() : nullptr;
    if (!user) {
        Log::Error("fail save update profile image");
        co_return false;
    }
    QuveloUserInfo::Instance().backgroundPic = user->backgroundPic;
    co_return true;
}
