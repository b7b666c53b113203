/*
 * Brings a figure described by a setting into the map, and lets it move, talk, be tapped and have
 * its picture taken. Enabling the area starts Load, which asks for the character, builds the
 * figure below the area and then starts its motion and its messages. Much of this waits for
 * answers, so the routines look again after a wait whether the figure or image is still there.
 * Areas are found by object name through a registry, which thumbnails use too. A second component
 * waits for the figure and hangs a thing on it.
 */
#include "module/app/world/area/npc/WorldAnimatedNPCObjectArea.h"

#include <algorithm>

#include "engine/animation/Animated.h"
#include "engine/assets/Resources.h"
#include "engine/base/Record.h"
#include "engine/scene/Scenes.h"
#include "engine/scene/Template.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.API/AskUntilAnswered.h"
#include "module/QUVELO.API/catalogue/QuveloContents.h"
#include "module/QUVELO.API/session/ProfileRequests.h"
#include "module/QUVELO.API/session/UserModels.h"
#include "module/QUVELO.Assets/TextureDownloaderExtensions.h"
#include "module/QUVELO.Common/base/Debug.h"
#include "module/QUVELO.Common/text/WorldLocalization.h"
#include "module/QUVELO/photo/AvatarPicture.h"
#include "module/QUVELO/photo/QuveloCaptureScope.h"
#include "module/QUVELO/wardrobe/Foreign.h"
#include "module/QUVELO/wardrobe/QuveloCustomAvatarBuilder.h"
#include "module/app/avatar/AvatarThumbnail.h"
#include "module/app/room-common/AvatarMotions.h"
#include "module/app/room-common/TouchArea.h"
#include "module/app/state/VariableSetters.h"
#include "module/app/state/WorldFlags.h"
#include "module/app/world/area/WorldObjectRegistry.h"
#include "module/app/world/movement/CharacterMovementBase.h"

ENGINE_COMPONENT(QuveloWorld::WorldAnimatedNPCObjectArea, "QuveloWorld.WorldAnimatedNPCObjectArea",
                 npcObjectSetting, npcToGround)
ENGINE_COMPONENT(QuveloWorld::WorldAnimatedNPCObjectAttach,
                 "QuveloWorld.WorldAnimatedNPCObjectAttach", attach, useBoneTransform, container)

namespace QuveloWorld {

using MasterData::WorldLocalization;
using VezeZurozu::Net::AvatarMotions;
using VezeZurozu::Net::ChatBubble;
using VezeZurozu::Net::Hovering;
using VezeZurozu::Net::HoverKind;
using namespace Quvelo::Services;

using Registry = WorldObjectRegistry<WorldAnimatedNPCObjectArea>;

namespace {

/// How somebody stands for a picture whose setting names no pose.
constexpr auto plainPose = "#poses/idle_look.json";

/// Keeps a figure in a pose, whatever its motions are.
class HeldPose : public engine::Component, public engine::PoseListener {
public:
    engine::HumanPose pose;

    // Writes the whole pose anew at each call, over what the motions left there. Does nothing
    // while the avatar has no context or no humanoid.
    void OnPose() override {
        auto* avatar = Object().Get<VezeZurozu::Net::AvatarContainer>()->context();
        auto* figure = avatar ? Quvelo::QuveloCustomAvatarBuilder::Humanoid(*avatar) : nullptr;
        if (figure) figure->SetPose(pose);
    }
};

/// None when there is no motion at that path.
engine::RoutineOf<engine::Shared<engine::Clip>> LoadMotion(std::string path) {
    auto asset =
        co_await QuveloAssetRequest::Create(path, QuveloAssetRequest::AssetType::Animation);
    co_return asset ? asset->Get<engine::Clip>() : nullptr;
}

// The area is looked up by name when this runs, and an unknown name leaves the image as it is.
engine::Routine ShowOn(std::string name, engine::Ref<engine::Graphic> image) {
    if (auto* area = Registry::Get(name)) co_await area->LoadThumbnail(image);
}

}  // namespace

// --- Being found -----------------------------------------------------------------------------------

WorldAnimatedNPCObjectArea* WorldAnimatedNPCObjectArea::Get(std::string_view name) {
    return Registry::Get(name);
}

WorldAnimatedNPCObjectArea* WorldAnimatedNPCObjectArea::GetByProfileId(std::string_view user) {
    // An empty id would otherwise match a setting that has no profile.
    if (user.empty()) return nullptr;
    for (WorldAnimatedNPCObjectArea* area : Registry::All()) {
        const auto& setting = area->npcObjectSetting;
        if (setting && setting->profileUserId() == user) return area;
    }
    return nullptr;
}

void WorldAnimatedNPCObjectArea::OnCreate() {
    Registry::Add(Object().name, *this);
    // Each area sets the same function, so it does not matter which one comes last.
    StringVariableThumbnailSetter::loadThumbnail() = ShowOn;
    auto* touches = engine::Scenes::First<VezeZurozu::Net::TouchArea>();
    if (!touches) return;
    touches->OnHit.Add(*this, [this](const engine::Collider* hit) {
        // The collider has to sit on the figure's own object; one on a child of it does not count.
        bool isMe = hit && figure_ && &hit->Object() == npc();
        if (isMe && !WorldFlags::IsBusy() && !WorldFlags::Is(isMannequinMode)) OnClick();
    });
}

// The picture belongs to this area and would otherwise stay in the cache after it.
void WorldAnimatedNPCObjectArea::OnDestroy() { QuveloAssetCache::Remove(PictureKey()); }

void WorldAnimatedNPCObjectArea::OnClick() {
    if (npcObjectSetting) onClick.Raise(Object().name, npcObjectSetting->profileUserId());
}

// --- Coming ----------------------------------------------------------------------------------------

void WorldAnimatedNPCObjectArea::OnEnable() {
    // Set before Load runs, since Load waits a frame before it looks at the setting.
    isComing_ = bool(npcObjectSetting);
    if (npcObjectSetting) Start(Load());
}

engine::Routine WorldAnimatedNPCObjectArea::Load() {
    // Held for the whole routine, so that it works with one setting even if the field changes
    // during a wait.
    const auto setting = npcObjectSetting;
    co_await engine::NextFrame();
    // A closed one switches its whole object off, before anything is asked for. Enabling it again
    // looks anew.
    if (!setting->IsOpen()) {
        Object().SetActive(false);
        co_return;
    }
    bool isSomebody = !setting->characterId().empty();
    isComing_ = isSomebody;
    // The figure outlasts being disabled. Enabling the area again skips the request and starts
    // just the motion and the messages.
    if (isSomebody && !figure_) {
        // Runs beside the loading, since nothing here needs its result. LoadThumbnail uses the
        // profile picture if it has come; with useCapture it is not asked for, and the figure is
        // photographed instead.
        if (!setting->useCapture) Start(RequestUserProfilePic(setting->ownerUserId()));
        auto answer = co_await AskUntilAnswered([setting] {
            return QuveloServiceManager::FindCharacters<QuveloCharacters>(
                {{{"characterId", setting->characterId()},
                  {"ownerUserId", setting->ownerUserId()}}});
        });
        auto found = answer.isSuccess() ? answer.Value() : nullptr;
        if (!found || found->characters.empty()) {
            VezeZurozu::Net::Debug::LogError(
                "[WorldMannequinObjectArea] Failed to Request Mannequin Character Info");
            // Ends the coming without a figure, and takes the name out of the registry, so nobody
            // finds an area that has nobody to show.
            isComing_ = false;
            Registry::Remove(Object().name);
            co_return;
        }
        Appear(Quvelo::Foreign::Avatar(found->characters.front()));
    }
    // The empty id stands for the setting's own action motion.
    if (isSomebody) ChangeAnimation("");
    // A setting without a character can still talk; its bubble then hangs over the area's object.
    if (isSomebody || setting->isOnlyMessage) PlayChatBubbles();
}

void WorldAnimatedNPCObjectArea::Appear(const Quvelo::QuveloMetadata& description) {
    auto& object = Instantiate(*engine::Resources::Load<engine::Template>("world/Npc"), &Object());
    engine::Vector3 place = Object().Position();
    // Where no ground is found below, the figure stays at the height of the area.
    if (npcToGround) place = CharacterMovementBase::GroundBelow(place).value_or(place);
    object.SetPosition(place);
    figure_ = object.Get<VezeZurozu::Net::AvatarContainer>();
    // The description goes in before Create, which is called without one.
    figure_->Inject(description);
    figure_->Create({}, VezeZurozu::Net::DETAIL::HIGH);
    // Not waited for: the figure stands with the common idle motion until its own has loaded.
    Start(ShowIdleAnimation());
}

engine::SceneObject* WorldAnimatedNPCObjectArea::GetBoneTransform(engine::HumanBone bone) const {
    return figure_ ? figure_->GetBoneTransform(bone) : nullptr;
}

// --- Moving ----------------------------------------------------------------------------------------

engine::Routine WorldAnimatedNPCObjectArea::ShowIdleAnimation() {
    if (npcObjectSetting->idleAnimationKey.empty()) co_return;
    auto content =
        co_await QuveloContentsExtention::FindContentAsync(npcObjectSetting->idleAnimationKey);
    if (!content) co_return;
    auto clip = co_await LoadMotion(content->Path());
    auto usual = engine::Resources::Load<engine::Clip>("figures/idle");
    // The figure may have gone while the clips were loading.
    if (!clip || !npc()) co_return;
    // Pairs the common idle clip with the setting's own, which is to be shown in its place.
    npc()->Get<AvatarMotions>()->AddMode(*this, {.layer = "", .clips = {{usual, clip}}});
}

void WorldAnimatedNPCObjectArea::ChangeAnimation(const std::string& contentId) {
    const std::string& animation =
        contentId.empty() ? npcObjectSetting->actionAnimationKey : contentId;
    if (!npc()) return;
    // An earlier StrikePose may still be waiting for its content, and would put its pose over the
    // new motion.
    pose_.Stop();
    if (animation.empty()) {
        npc()->Get<AvatarMotions>()->CancelAnimation();
        // A held pose is written over the motions, so it has to go for the figure to move again.
        if (auto* held = npc()->Get<HeldPose>()) Destroy(*held);
        return;
    }
    npc()->Get<AvatarMotions>()->ChangeAnimation(animation);
    pose_ = Start(StrikePose(animation));
}

engine::Routine WorldAnimatedNPCObjectArea::StrikePose(std::string contentId) {
    auto content = co_await QuveloContentsExtention::FindContentAsync(contentId);
    std::optional<engine::HumanPose> pose;
    // A motion goes first. Just when the content has none, its thumbnail names a pose for the
    // figure to hold.
    if (content && !co_await LoadMotion(content->Path())) {
        pose = co_await AvatarThumbnail::LoadPose(content->thumbnail);
    }
    if (!npc()) co_return;
    auto* held = npc()->Get<HeldPose>();
    // A pose replaces the one held. Without one, a pose left from the last content is removed, or
    // it would hide the new motion.
    if (pose) {
        (held ? *held : npc()->Add<HeldPose>()).pose = std::move(*pose);
    } else if (held) {
        Destroy(*held);
    }
}

void WorldAnimatedNPCObjectArea::SetAnimationRepeat(bool repeat) {
    // Without a figure the wish is lost; it is not kept for one that comes later.
    if (npc()) npc()->Get<AvatarMotions>()->SetNumber("Repeat", repeat ? 1 : 0);
}

// --- Talking ---------------------------------------------------------------------------------------

void WorldAnimatedNPCObjectArea::PlayChatBubbles(std::vector<std::string> messages, float duration,
                                                 bool repeat) {
    // Ends the last talk first, so that two do not take turns in one bubble. If there are no
    // messages, neither given nor in the setting, this is all that happens.
    CancelChatBubbles();
    if (messages.empty() && npcObjectSetting) messages = npcObjectSetting->messages;
    if (!messages.empty()) talk_ = Start(Talk(std::move(messages), duration, repeat));
}

// Stops the messages to come. A bubble that is already up is not taken down here.
void WorldAnimatedNPCObjectArea::CancelChatBubbles() { talk_.Stop(); }

engine::Routine WorldAnimatedNPCObjectArea::Talk(std::vector<std::string> messages, float duration,
                                                 bool repeat) {
    constexpr float alone = 4.5F;
    // A single message that repeats gets 4.5 seconds whatever the duration says. Two messages with
    // a duration of 0 get 0.1 seconds each, so that the loop does pause between them.
    float seconds = std::max(0.1F, repeat && messages.size() == 1 ? alone : duration);
    for (bool goesOn = true; goesOn; goesOn = repeat) {
        for (const std::string& message : messages) {
            // Made with the first message, and again if it has gone since.
            if (!bubble_) {
                bubble_ = Hovering::Add<ChatBubble>("world/over/Bubble", npc() ? *npc() : Object(),
                                                    HoverKind::Bubble, {0, 0.1F, 0});
            }
            if (bubble_) bubble_->Say(WorldLocalization::Get(message));
            co_await engine::Seconds(seconds);
        }
    }
}

// --- Its picture -----------------------------------------------------------------------------------

engine::Routine WorldAnimatedNPCObjectArea::RequestUserProfilePic(std::string user) {
    auto answer = co_await QuveloServiceManager::GetUsersInfo({user});
    auto users = answer.isSuccess() ? answer.Value() : nullptr;
    // Any other number of users leaves profilePic_ empty, and LoadThumbnail falls back to a
    // photograph.
    if (users && users->users.size() == 1)
        profilePic_ = Quvelo::Foreign::Picture(users->users.front().profilePic);
}

engine::Routine WorldAnimatedNPCObjectArea::LoadThumbnail(engine::Ref<engine::Graphic> image) {
    // A profile picture goes first, then a photograph taken earlier. A new one is taken when there
    // is neither.
    if (profilePic_.empty() && !QuveloAssetCache::Contains(PictureKey())) {
        auto picture = co_await Photograph();
        // Nothing is cached after a failure, so the next call tries again.
        if (!picture) co_return;
        QuveloAssetCache::Set(PictureKey(), picture);
    }
    // The image may have gone during the wait. The photograph is cached by then and serves the
    // next one who asks.
    if (!image) co_return;
    image->Object().SetActive(true);
    TextureDownloaderExtensions::SetTextureFromUrl(
        *image, profilePic_.empty() ? "$" + PictureKey() : profilePic_, engine::Color32{});
}

engine::RoutineOf<engine::Shared<engine::Texture>> WorldAnimatedNPCObjectArea::Photograph() {
    const auto setting = npcObjectSetting;
    std::string file = plainPose;
    if (!setting->poseName.empty()) {
        auto content = co_await QuveloContentsExtention::FindContentAsync(setting->poseName);
        // A pose name without content keeps the plain pose.
        if (content) file = content->thumbnail;
    }
    auto pose = co_await AvatarThumbnail::LoadPose(file);
    // Otherwise the picture could show a figure that is still without some of its parts.
    if (HasAvatar() && figure_->context()) co_await figure_->context()->WaitContentLoading();
    co_await engine::EndOfFrame{};
    // Asked for again, since the avatar may have gone or changed during the waits above.
    auto* avatar = HasAvatar() ? figure_->context() : nullptr;
    if (!avatar || !avatar->IsInitialized()) co_return nullptr;
    // Holds the avatar in the pose until the end of this function, so it must live until the
    // picture has been drawn.
    Quvelo::QuveloCaptureScope held(*avatar, pose.value_or(engine::HumanPose()), {});
    // Looked up after the pose is struck, since the pose moves the bones.
    engine::SceneObject* bone = GetBoneTransform(setting->bone);
    engine::Vector3 middle = setting->cameraPosition;
    // Relative to the avatar's own place. With a camera height of 0.1 and a head 1.4 metres above
    // the avatar, the middle is at 1.5.
    if (bone) middle += bone->Position() - avatar->Object().Position();
    // As a lens of 30 degrees shows it from there.
    constexpr float widthOfMetre = 0.536F;
    // The width seen is twice the tangent of 15 degrees, 0.536, for each metre of distance: a
    // camera 2 metres away takes in 1.072 metres. The distance is the setting's own z; the bone
    // moves just the middle, up or aside.
    Quvelo::AvatarPicture picture{.width = 220,
                                  .height = 220,
                                  .middle = middle.y,
                                  .metres = setting->cameraPosition.z * widthOfMetre,
                                  .background = {0, 0, 0, 0},
                                  .aside = middle.x};
    co_return picture.Show(*avatar);
}

// --- Things ----------------------------------------------------------------------------------------

void WorldAnimatedNPCObjectAttach::OnEnable() { Start(Attach()); }

engine::Routine WorldAnimatedNPCObjectAttach::Attach() {
    auto* area = Object().Get<WorldAnimatedNPCObjectArea>();
    // A thing that is already there stays, so enabling this again does not hang a second one.
    if (!area || attach.empty() || thing_.Get()) co_return;
    co_await area->WaitForLoading();
    // The loading can also end without a figure, when the character was not found.
    if (!area->HasAvatar()) co_return;
    engine::SceneObject* bone = useBoneTransform ? area->GetBoneTransform(container) : nullptr;
    // Without a wanted bone, or when the figure lacks it, the thing hangs on the area's own
    // object.
    thing_.Show(attach, bone ? *bone : Object());
}

}  // namespace QuveloWorld
