/*
 * Makes small pictures of avatars one after the other and remembers the latest of them. Take
 * answers from the kept pictures or adds a wish to the shared studio, and starts the Work routine
 * if none is running. Work picks a wish, lets Make load the asset and photograph the avatar, and
 * gives the result to the wishes with the same key, until none is left. A component beside a
 * graphic holds a wish while it is hidden and shows the picture when it comes.
 */
#include "module/app/avatar/AvatarThumbnail.h"

#include <algorithm>
#include <vector>

#include "engine/base/Hash.h"
#include "engine/base/Log.h"
#include "engine/base/Record.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.Assets/TextureDownloaderExtensions.h"
#include "module/QUVELO/photo/AvatarPicture.h"
#include "module/QUVELO/photo/QuveloCaptureScope.h"
#include "module/QUVELO/wardrobe/ForeignAsset.h"
#include "module/app/application/MainAvatar.h"

using engine::Error;
using engine::HumanPose;
using Quvelo::QuveloContext;
using Quvelo::QuveloMetadata;
using Texture = AvatarThumbnail::Texture;

namespace {

constexpr size_t mostKept = 64;

/// What a picture shows: one with the same key looks the same.
struct Key {
    std::string asset;
    AvatarThumbnail::Look look;
    // A hash of the whole description, so any change of clothes or face gives another key and the
    // older picture is no longer found.
    std::string avatar;
    bool operator==(const Key&) const = default;
};

struct Studio {
    struct Wish {
        AvatarThumbnail wish;
        /// As the avatar looked then.
        Key key;
        engine::Promise<Texture> promise;
        uint64_t frame;
    };
    std::vector<Wish> wishes;
    // True as long as a Work routine lives. Take reads it, so that a single routine serves the
    // list.
    bool isAtWork = false;
    /// The oldest first.
    std::vector<std::pair<Key, Texture>> kept;
};
engine::Global<Studio> studio;

Key KeyOf(const AvatarThumbnail& wish) {
    const QuveloContext* avatar = MainAvatar::MainContext();
    // A description in the wish comes first; else the user's avatar counts as it looks at this
    // moment, so the same wish can have another key later.
    std::string look = wish.description ? wish.description->ToJSON()
                       : avatar         ? avatar->Metadata.ToJSON()
                                        : "";
    return {wish.asset, wish.look, engine::Hash::Sha1Hex(look)};
}

Texture FindKept(const Key& key) {
    auto found = std::ranges::find(studio->kept, key, &std::pair<Key, Texture>::first);
    return found == studio->kept.end() ? nullptr : found->second;
}

void Keep(const Key& key, const Texture& picture) {
    // Drops the one that was kept first, even if it was asked for a moment ago: finding a picture
    // doesn't move it to the end.
    if (studio->kept.size() == mostKept) studio->kept.erase(studio->kept.begin());
    studio->kept.emplace_back(key, picture);
}

/// Another person, whom nobody sees. Ends with the work.
class Sitter {
public:
    Sitter() = default;
    Sitter(const Sitter&) = delete;
    ~Sitter() {
        if (avatar_) engine::Destroy(avatar_->Object());
    }
    QuveloContext& Dress(const QuveloMetadata& description) {
        // One person serves all such wishes of a shift and is only dressed anew, instead of being
        // created for each picture.
        if (avatar_) {
            avatar_->ApplyMetadata(description);
            return *avatar_;
        }
        QuveloContext& avatar = QuveloContext::Create(nullptr, description);
        avatar.Object().name = "Quvelo TEMP Context";
        avatar.Object().Survive();
        avatar.Object().SetPosition({10, 0, 0});
        avatar.SetVisible(false);
        avatar_ = avatar;
        return avatar;
    }

private:
    engine::Ref<QuveloContext> avatar_;
};

using Shapes = std::vector<QuveloMetadata::BlendShapeItem>;
const Shapes& Smile() {
    static const Shapes smile = {{"mouthsmileleft", 0.5F}, {"mouthsmileright", 0.5F}};
    return smile;
}

Texture Photograph(QuveloContext& avatar, const AvatarThumbnail::Look& look, const HumanPose& pose,
                   const Shapes& face) {
    Quvelo::QuveloCaptureScope held(avatar, pose, face);
    constexpr engine::Color clear{0, 0, 0, 0};
    Quvelo::AvatarPicture picture{look.size, look.size, look.middle, look.metres, clear};
    const engine::SceneObject* head = avatar.Bone("head");
    // Expressions are aimed from the head: a middle of 0.08 with the head at 1.4 gives 1.48. For
    // poses the middle stays a height above the avatar's origin.
    if (look.isExpression && head) {
        engine::Vector3 place = avatar.Object().PointToLocal(head->Position());
        picture.middle += place.y;
        picture.aside = place.x;
        picture.background = {1, 1, 1, 1};
    }
    return picture.Show(avatar);
}

engine::RoutineOf<std::string> LoadText(std::string path) {
    auto loaded = co_await Quvelo::ForeignAsset::Load(path, QuveloAssetRequest::AssetType::Bytes);
    // A missing file and an empty one both give an empty text, so callers test only for that.
    if (!loaded || !loaded->bytes) co_return "";
    co_return std::string(loaded->bytes->begin(), loaded->bytes->end());
}

// Takes the wish by value, because the studio's list can change while this waits. The sitter
// belongs to Work, which awaits this routine and so outlives it.
engine::RoutineOf<engine::Result<Texture>> Make(AvatarThumbnail wish, Sitter* sitter) {
    // A pose is shown with a smile; an expression replaces the smile and leaves the pose at its
    // default.
    Shapes face = Smile();
    HumanPose pose;
    if (wish.look.isExpression) {
        std::string expression = co_await LoadText(wish.asset);
        if (expression.empty()) co_return Error{"no expression: " + wish.asset};
        face = QuveloMetadata::BlendShapeItem::ParseItems(expression);
    } else {
        auto loaded = co_await AvatarThumbnail::LoadPose(wish.asset);
        if (!loaded) co_return Error{"no pose: " + wish.asset};
        pose = std::move(*loaded);
    }
    MainAvatar::MainContextHold awake;
    // A Ref and not a plain pointer: the avatar may be destroyed during the waits below, and is
    // tested again after them.
    engine::Ref<QuveloContext> avatar = wish.description
                                            ? engine::Ref(sitter->Dress(*wish.description))
                                            : engine::Ref<QuveloContext>(MainAvatar::MainContext());
    co_await Quvelo::PictureReady(avatar, false);
    // Each picture waits for an end of frame, which spreads a long list over many frames.
    co_await engine::EndOfFrame{};
    if (!avatar || !avatar->WasShown()) co_return Error{"no avatar"};
    // A picture of an avatar that isn't up to date is still given to those who wait, but not kept,
    // so the next Take makes a new one.
    bool isKept = avatar->IsUpToDate();
    Texture picture = Photograph(*avatar, wish.look, pose, face);
    // The key is taken anew: if the user changed clothes during the waits, the picture shows the
    // new ones and must be found under them. Those who wait are still answered by the key of their
    // wish.
    if (isKept) Keep(KeyOf(wish), picture);
    co_return picture;
}

void Give(const Key& key, const engine::Result<Texture>& picture) {
    // One picture answers all equal wishes, also those added while it was made. Errors are given
    // and removed likewise, else Work would try a failing wish forever.
    std::erase_if(studio->wishes, [&](const Studio::Wish& each) {
        if (each.key != key) return false;
        each.promise.Give(picture);
        return true;
    });
}

engine::Routine Work() {
    // Clears the flag however the routine ends; if it stayed set, no later Take would start the
    // work again.
    struct Shift {
        Shift() { studio->isAtWork = true; }
        ~Shift() { studio->isAtWork = false; }
        Shift(const Shift&) = delete;
    } shift;
    Sitter sitter;
    // Among equal frames max_element gives the first: of wishes from frames 7, 9 and 9 the second
    // is made first, then the third, then the one from 7, unless newer ones arrive.
    while (!studio->wishes.empty()) {
        // Of a list that was scrolled, what is seen now; from its beginning on.
        auto latest = std::ranges::max_element(studio->wishes, {}, &Studio::Wish::frame);
        // A copy, since a Take during the wait may move the list's elements; latest must not be
        // used after the co_await.
        Key key = latest->key;
        auto picture = co_await Make(latest->wish, &sitter);
        Give(key, picture);
    }
}

}  // namespace

engine::RoutineOf<std::optional<HumanPose>> AvatarThumbnail::LoadPose(std::string path) {
    std::string text = co_await LoadText(path);
    auto json = engine::Json::Parse(text);
    if (json && json->IsObject()) co_return engine::FromJson<HumanPose>(*json);
    // Only a file that has a text but no JSON object is reported here; an empty or missing one
    // just gives none.
    if (!text.empty()) engine::Log::Error("Invalid Pose: " + path);
    co_return std::nullopt;
}

engine::Answer<Texture> AvatarThumbnail::Take() const {
    Key key = KeyOf(*this);
    if (Texture kept = FindKept(key)) return engine::Result<Texture>(kept);
    engine::Promise<Texture> promise;
    // Added before Work starts, which would end at once on an empty list.
    studio->wishes.push_back({*this, std::move(key), promise, engine::Time::Frame()});
    if (!studio->isAtWork) engine::Dispatcher::Start(Work());
    return promise.Answer();
}

// --- On a picture ----------------------------------------------------------------------------------

/// Beside a graphic that shows a thumbnail.
class RenderableTextureDownloader : public engine::Component {
public:
    std::optional<AvatarThumbnail> wish;

    void OnEnable() override { StartDownload(); }
    void StartDownload() {
        // Outside the scene the wish stays, and OnEnable takes it up later.
        if (!wish || !Object().InScene()) return;
        auto& graphic = *Object().Get<engine::Graphic>();
        auto answer = wish->Take();
        // Used up, so hiding and showing the graphic again doesn't ask a second time.
        wish.reset();
        // A kept picture replaces the old one directly; only when there is a wait is the old one
        // cleared meanwhile.
        if (!answer.Ready()) TextureDownloaderExtensions::Show(graphic, {});
        picture_.Ask(answer, [&graphic](const engine::Result<AvatarThumbnail::Texture>& picture) {
            TextureDownloaderExtensions::Show(graphic, picture.ValueOr({}));
        });
    }

private:
    engine::Latest<AvatarThumbnail::Texture> picture_;
};
ENGINE_COMPONENT(RenderableTextureDownloader, "RenderableTextureDownloader")

void RenderableTextureDownloaderExtensions::SetRenderableTextureFromUrl(
    engine::Graphic& graphic, const AvatarThumbnail& wish) {
    auto& downloader = graphic.Object().GetOrAdd<RenderableTextureDownloader>();
    downloader.wish = wish;
    downloader.StartDownload();
}
