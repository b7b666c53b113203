/*
 * Takes pictures of the main avatar in given poses, one after another, and keeps them while its
 * metadata stays the same. Take answers with a kept picture, or files a wish and starts Work if
 * that isn't running. Work picks a shot, Make loads the pose, photographs and keeps the result,
 * and Give answers the wishes for that shot. They all share the one global studio.
 */
#include "module/app/world/gesture/PosePictures.h"

#include <algorithm>
#include <vector>

#include "engine/base/Record.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.Common/base/Debug.h"
#include "module/QUVELO/photo/AvatarPicture.h"
#include "module/QUVELO/photo/QuveloCaptureScope.h"
#include "module/QUVELO/wardrobe/ForeignAsset.h"
#include "module/app/application/MainAvatar.h"

namespace QuveloWorld {

using Picture = engine::Shared<engine::Texture>;
using Shot = PosePictures::Shot;

namespace {

constexpr size_t mostKept = 64;

struct Studio {
    struct Wish {
        Shot shot;
        engine::Promise<Picture> promise;
        uint64_t frame;
    };
    std::vector<Wish> wishes;
    bool isAtWork = false;
    /// What the avatar looks like on the pictures that are kept, the oldest first.
    std::string look;
    std::vector<std::pair<Shot, Picture>> kept;
};
engine::Global<Studio> studio;

Picture FindKept(const Shot& shot) {
    Quvelo::QuveloContext* avatar = MainAvatar::MainContext();
    // The whole metadata is compared as text, so a change to any part of it makes all kept
    // pictures useless at once. They are dropped only when Keep stores the first one of the new
    // look.
    if (studio->kept.empty() || !avatar || avatar->Metadata.ToJSON() != studio->look) return {};
    auto found = std::ranges::find(studio->kept, shot, &std::pair<Shot, Picture>::first);
    return found == studio->kept.end() ? nullptr : found->second;
}

void Keep(const Shot& shot, const Picture& picture, std::string look) {
    if (studio->look != look) studio->kept.clear();
    studio->look = std::move(look);
    // The 65th picture pushes out the one stored first, however often that was asked for since.
    if (studio->kept.size() == mostKept) studio->kept.erase(studio->kept.begin());
    studio->kept.emplace_back(shot, picture);
}

void Give(const Shot& shot, const engine::Result<Picture>& picture) {
    std::erase_if(studio->wishes, [&](const Studio::Wish& wish) {
        // Several wishes for the same shot are answered by one picture.
        if (wish.shot != shot) return false;
        wish.promise.Give(picture);
        return true;
    });
}

Picture Photograph(Quvelo::QuveloContext& avatar, const Shot& shot, const engine::HumanPose& pose) {
    // It has to live until the picture is taken, which is why it is a named local.
    Quvelo::QuveloCaptureScope held(avatar, pose,
                                    {{"mouthsmileleft", 0.5F}, {"mouthsmileright", 0.5F}});
    // Its edges mix with the colour behind it.
    constexpr engine::Color clear{0.95F, 0.94F, 1, 0};
    Quvelo::AvatarPicture picture{shot.size, shot.size, shot.middle, shot.metres, clear};
    return engine::Make<engine::Texture>(picture.Take(avatar));
}

engine::RoutineOf<engine::Result<Picture>> Make(Shot shot) {
    auto pose = co_await PosePictures::LoadPose(shot.pose);
    // An error is a result like any other: Give passes it on and removes the wish, so a bad pose
    // doesn't hold up the rest.
    if (!pose) co_return engine::Error{"no pose: " + shot.pose};
    if (auto* avatar = MainAvatar::MainContext()) co_await avatar->WaitContentLoading();
    co_await engine::EndOfFrame{};
    // Asked for again because the avatar may have changed or gone during the waits.
    Quvelo::QuveloContext* avatar = MainAvatar::MainContext();
    if (!avatar || !avatar->IsInitialized()) co_return engine::Error{"no avatar"};
    Picture picture = Photograph(*avatar, shot, *pose);
    // No wait lies between the photograph and this reading of the metadata, so the look that is
    // stored is the one in the picture.
    Keep(shot, picture, avatar->Metadata.ToJSON());
    co_return picture;
}

engine::Routine Work() {
    // Clears the flag however the routine ends. If it stayed set, Take would not start Work again
    // and later wishes would go unanswered.
    struct Shift {
        Shift() { studio->isAtWork = true; }
        ~Shift() { studio->isAtWork = false; }
        Shift(const Shift&) = delete;
    } shift;
    // Wishes of the same frame go in the order they were made, as the first of equal maxima is
    // taken: with frames 7, 9, 9 the second wish is next.
    while (!studio->wishes.empty()) {
        // Of a list that was scrolled, what is seen now; from its beginning on.
        Shot shot = std::ranges::max_element(studio->wishes, {}, &Studio::Wish::frame)->shot;
        // The shot is a copy because the list of wishes can grow during this wait. Wishes for it
        // that arrive meanwhile are answered too.
        Give(shot, co_await Make(shot));
    }
}

}  // namespace

engine::RoutineOf<std::optional<engine::HumanPose>> PosePictures::LoadPose(std::string path) {
    auto loaded = co_await Quvelo::ForeignAsset::Load(path, QuveloAssetRequest::AssetType::Bytes);
    // A file that didn't load is passed over without a log line; only content that isn't a JSON
    // object is logged.
    if (!loaded || !loaded->bytes) co_return std::nullopt;
    auto json = engine::Json::Parse(std::string(loaded->bytes->begin(), loaded->bytes->end()));
    if (json && json->IsObject()) co_return engine::FromJson<engine::HumanPose>(*json);
    VezeZurozu::Net::Debug::LogError("[WorldGestureCellView] Invalid Pose: " + path);
    co_return std::nullopt;
}

engine::Answer<Picture> PosePictures::Take(const Shot& shot) {
    if (Picture kept = FindKept(shot)) return engine::Result<Picture>(kept);
    engine::Promise<Picture> promise;
    studio->wishes.push_back({shot, promise, engine::Time::Frame()});
    // The wish must be filed before this, since Work ends as soon as it finds none.
    if (!studio->isAtWork) engine::Dispatcher::Start(Work());
    return promise.Answer();
}

}  // namespace QuveloWorld
