/*
 * Builds the avatar that the whole application shares, with a camera that draws it into a texture,
 * and keeps it dressed as the present user. InitializeSDK creates avatar, camera and dependency
 * group in that order and puts them into `state`; until then the accessors give null, so callers
 * check. FollowAccount chooses between the account's character and the starter look, and PutOn
 * applies the choice and hides the avatar until the new look is no longer dirty. Screens that show
 * the texture join the dependency group, which decides whether the camera draws and how large its
 * texture is.
 */
#include <algorithm>

#include "engine/assets/Resources.h"
#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "engine/base/OfUser.h"
#include "engine/base/Random.h"
#include "engine/base/Record.h"
#include "engine/base/Time.h"
#include "engine/graphics/Draw.h"
#include "engine/scene/Waits.h"
#include "engine/world/World.h"
#include "module/QUVELO.API/catalogue/QuveloInventory.h"
#include "module/QUVELO.API/session/QuveloUserInfo.h"
#include "module/QUVELO.Common/camera/SoftEdges.h"
#include "module/QUVELO.Common/phone/QuveloNative.h"
#include "module/QUVELO.Common/settings/Preference.h"
#include "module/QUVELO.GUI/screen/QuveloScreen.h"
#include "module/QUVELO/context/QuveloContext.h"
#include "module/QUVELO/photo/AvatarPicture.h"
#include "module/QUVELO/photo/QuveloRoomRenderer.h"
#include "module/app/application/LastPicture.h"
#include "module/app/application/MainAvatar.h"
#include "module/app/application/QuveloApplication.h"
#include "module/app/avatar/StarterLook.h"
#include "module/app/bridge/NativeProxyCharacter.h"
#include "module/app/room-common/AvatarContainer.h"
#include "module/app/shell/QuveloMainContextRenderer.h"
#include "module/app/studio/preview/QuveloCamera.h"
#include "module/app/studio/preview/QuveloExtension.h"
#include "module/host-bridge/NativeRenderer.h"

ENGINE_COMPONENT(QuveloMainContextRenderer, "QuveloMainContextRenderer")

using engine::Log;
using engine::SceneObject;
using Quvelo::QuveloContext;
using Quvelo::QuveloRoomRenderer;

namespace {
/// The camera beside it sees nothing but the avatar.
class AvatarOnly : public engine::Component, public engine::CameraListener {
public:
    engine::Ref<QuveloContext> avatar;

    void OnBeforeDraw(engine::Camera& camera) override {
        // The studio lives for the length of one draw: it is made here for this avatar and camera
        // and destroyed in OnAfterDraw. Without an avatar the draw goes on without it.
        if (avatar) studio_.emplace(*avatar, camera);
    }
    void OnAfterDraw(engine::Camera&) override { studio_.reset(); }

private:
    std::optional<Quvelo::AvatarStudio> studio_;
};

struct State {
    engine::Ref<QuveloContext> context;
    /// What it was given when nobody had dressed it.
    std::string starter;
    engine::Ref<SceneObject> eye;
    std::optional<DependencyActivator::Dependency> dependency;
    bool isShown = false;
    /// Somebody else is being dressed: meanwhile nobody sees the last one.
    bool isChanging = false;
    // Filled just while the avatar is wanted and is changing. Show() makes and drops it, so Show()
    // has to run after a change of either flag.
    std::optional<LastPicture::Hold> hold;

    void Show() {
        // A room that has borrowed it shows it by itself.
        const bool isLent =
            context && context->Object().GetAbove<VezeZurozu::Net::AvatarContainer>();
        // While a container above it has borrowed the avatar, its visibility is left alone; the
        // hold below is still kept up to date.
        if (context && !isLent) context->SetVisible(isShown && !isChanging);
        if (!isShown || !isChanging) {
            hold.reset();
        } else if (!hold) {
            // An existing hold is kept, so calling Show() again during the same change doesn't
            // start a new one.
            hold.emplace();
        }
    }
};
engine::Global<State> state;

/// So long the start waits for clothes from the network, in seconds.
constexpr double patience = 4;

/// All of it is new, also what isn't worn any more.
void PutOn(QuveloContext& avatar, const Quvelo::QuveloMetadata& look) {
    // The same look again returns before anything is hidden or marked dirty, so following the
    // account repeatedly doesn't make the avatar vanish for a moment.
    if (look.ToJSON() == avatar.Metadata.ToJSON()) return;
    avatar.Metadata = look;
    avatar.Metadata.SetAllDirty();
    // If a change is already under way, the new look is in place by now and the watch that already
    // runs waits for it too. A second watch isn't needed.
    if (std::exchange(state->isChanging, true)) return;
    state->Show();
    engine::Camera* camera = MainAvatar::MainCamera();
    if (camera && camera->Enabled()) {
        // The camera is switched off during the change, so it wouldn't draw over its last picture.
        // Clearing to transparent keeps the old look out of the texture.
        engine::Draw::Into into(*camera->target);
        engine::Draw::Clear(engine::Color(0, 0, 0, 0));
    }
    engine::WatchOnce(
        avatar, [&avatar] { return avatar.Metadata.hasDirty(); }, std::logical_not(),
        [](bool) {
            state->isChanging = false;
            state->Show();
        });
}

const engine::HeldKey firstLook("QuveloApplication::FirstLook");
/// Whose starter look the user began with: a guest who signs up keeps his.
Preference<std::string> FirstLook() { return Preference<std::string>(firstLook); }

const engine::AtStart install([] {
    // Parts of the starter look count as given. If guest "g1" began with a look and then signs up
    // as "u2", the kept "g1" decides; the present user's id counts where nothing was kept.
    QuveloInventory::Now().isGiven = [](std::string_view id) {
        const std::string kept = FirstLook().Get();
        return IsInStarterLook(kept.empty() ? QuveloUserInfo::Instance().userId : kept, id);
    };
});

void PutOnStarter(QuveloContext& avatar) {
    PutOn(avatar, StarterLook(avatar.userId));
    // The look without a user is put on but not remembered, so it can't replace the id kept from
    // before.
    if (!avatar.userId.empty()) FirstLook().Set(avatar.userId);
    // Read back from the avatar, so that FollowAccount can compare like with like and see whether
    // something else has dressed it since.
    state->starter = avatar.Metadata.ToJSON();
}

/// What the avatar shows of the present user.
struct Shown {
    ~Shown() {
        QuveloContext* avatar = MainAvatar::MainContext();
        if (!avatar) return;
        // Cleared first, because PutOnStarter takes the look from this id and would also store it
        // in FirstLook.
        avatar->userId.clear();
        PutOnStarter(*avatar);
    }
    std::string userId;
    std::string characterId;
};
engine::OfUser<Shown> shown;

constexpr const char* idleAnimations[] = {"figures/idle", "figures/idle_look", "figures/idle_rock"};
engine::Shared<engine::Clip> IdleAnimation(size_t index) {
    return engine::Resources::Load<engine::Clip>(idleAnimations[index]);
}

/// In pixels, square.
int TextureSize() {
    int size = int(QuveloScreen::Size().y);
    Log::Info(engine::Format("InitializeQuveloCamera origin rtSize : {0}", size));
    // Grades up to A get at most 1024: a screen 2340 pixels high gives 1024, one of 800 stays 800.
    // Higher grades keep the full height.
    if (QuveloSystemInfo::GPUGrade() <= QuveloSystemGrade::A) size = std::min(size, 1024);
    Log::Info(engine::Format("InitializeQuveloCamera modified rtSize : {0}", size));
    return size;
}

/// Beside the avatar's own camera.
template <typename T>
T* OfEye() {
    return state->eye ? state->eye->Get<T>() : nullptr;
}

}  // namespace

ENGINE_TYPE(AvatarOnly, "AvatarOnly")

QuveloContext* MainAvatar::MainContext() { return state->context.Get(); }

DependencyActivator::Dependency* MainAvatar::MainContextDependency() {
    return state->dependency ? &*state->dependency : nullptr;
}

void MainAvatar::FollowAccount() {
    QuveloContext* avatar = MainContext();
    if (!avatar) return;
    const QuveloUserInfo& user = QuveloUserInfo::Instance();
    // Set before the look is chosen, since PutOnStarter reads the id from the avatar.
    avatar->userId = user.userId;
    // True if no id was recorded before: from "" to "g1" it is new, from "g1" to "u2" it isn't,
    // and the clothes stay on.
    bool isNew = std::exchange(shown->userId, user.userId).empty();
    if (user.HasCharacter() && user.character) {
        // The account's character is put on just when its id differs from the recorded one.
        // Otherwise the avatar keeps what it wears now.
        if (std::exchange(shown->characterId, user.characterId) != user.characterId)
            PutOn(*avatar, *user.character);
    } else if (isNew && avatar->Metadata.ToJSON() == state->starter) {
        // Unless the shell has dressed it.
        PutOnStarter(*avatar);
    }
}

// Records the present character as already shown, so that the next FollowAccount doesn't put the
// account's copy over what the avatar wears.
void MainAvatar::OnSaved() { shown->characterId = QuveloUserInfo::Instance().characterId; }

bool MainAvatar::ShowMainContext(bool isShown) {
    const bool wasShown = std::exchange(state->isShown, isShown);
    state->Show();
    // The former value lets a caller put things back as they were.
    return wasShown;
}

engine::Camera* MainAvatar::MainCamera() { return OfEye<engine::Camera>(); }
QuveloCamera* MainAvatar::MainQuveloCamera() { return OfEye<QuveloCamera>(); }
QuveloRoomRenderer* MainAvatar::MainRoomRenderer() { return OfEye<QuveloRoomRenderer>(); }

engine::Routine QuveloApplication::InitializeSDK() {
    bool isStrong = QuveloSystemInfo::Grade() == QuveloSystemGrade::S;
    using Quality = QuveloContext::TextureQuality;
    QuveloContext& avatar = QuveloContext::Create(&Object(), StarterLook({}),
                                                  isStrong ? Quality::Best : Quality::Normal);
    avatar.Object().name = "MAIN_CONTEXT";
    // Context and starter look have to be in `state` before FollowAccount: it finds the avatar
    // through MainContext() and compares its clothes with the starter.
    state->context = avatar;
    state->starter = avatar.Metadata.ToJSON();
    MainAvatar::FollowAccount();
    state->Show();
    // What is slow to come is put on when it is there.
    double began = engine::Time::Real();
    // Goes on as soon as the avatar was shown, or after four seconds if it is at least
    // initialized. Initialized after one second but not shown, it goes on just after four;
    // initialized after six, it goes on then.
    co_await engine::Until([&avatar, began] {
        bool isLate = engine::Time::Real() - began > patience;
        return avatar.WasShown() || (isLate && avatar.IsInitialized());
    });
    if (engine::MotionPlayer* player = avatar.Animator()) {
        player->graph =
            engine::Resources::Load<engine::MotionGraph>("QuveloAnimatorControllerBase");
        QuveloExtension::ChangeIdleAnimationClip(*player, IdleAnimation(0));
    }
    SceneObject& eye = MainAvatar::InitializeQuveloCamera(avatar, &Object(), true);
    eye.name = "MAIN_CAMERA";
    eye.tag = "MainCamera";
    // Stored before the watches below, which reach the camera through MainCamera() and the group
    // through `state`.
    state->eye = eye;
    state->dependency = DependencyActivator::CreateDependencyGroup({&avatar.Object(), &eye});
    // 20 MB that nobody looks at most of the time. The shell goes on knowing the picture by its handle.
    engine::Watch(
        eye, [] { return state->dependency->IsHeld(); },
        [size = MainAvatar::MainCamera()->target->Width()](bool isHeld) {
            // `size` is the full side, read once when the watch is set up. A texture of 1024
            // shrinks to 1 by 1 when nobody holds the group and grows back to 1024 when somebody
            // does.
            int side = isHeld ? size : 1;
            MainAvatar::MainCamera()->target->Resize(side, side);
        });
    engine::Watch(
        eye, [] { return state->dependency->IsHeld() && !state->isChanging; },
        [](bool isSeen) { MainAvatar::MainCamera()->SetEnabled(isSeen); });
}

// Also makes cameras for other contexts: it stores nothing in `state`, so the caller keeps the
// object. Without a parent the object stands by itself.
SceneObject& MainAvatar::InitializeQuveloCamera(QuveloContext& context, SceneObject* parent,
                                                bool nativeRenderCreate) {
    SceneObject& eye = parent ? SceneObject::Create("QUVELO CAMERA", *parent)
                              : SceneObject::Create("QUVELO CAMERA");
    int size = TextureSize();
    eye.Add<engine::Camera>([size](engine::Camera& camera) {
        camera.clearing = engine::Clearing::Depth;
        camera.angle = 30;
        camera.near = 0.01F;
        camera.target = engine::Make<engine::RenderTarget>(size, size);
    });
    eye.Add<SoftEdges>();
    eye.Add<AvatarOnly>([&](AvatarOnly& made) { made.avatar = context; });
    eye.Add<QuveloRoomRenderer>([&](QuveloRoomRenderer& room) { room.context = context; });
    auto& place = eye.Add<QuveloCamera>(
        [&](QuveloCamera& made) { made.contextTransform = context.Object(); });
    eye.SetLocalAngles({0, 180, 0});
    eye.SetLocalPosition(place.GetCameraPosition(QuveloCamera::PositionType::Home));
    // Just a camera made with this flag gets a provider, marked as the character camera;
    // InitializeSDK asks for it.
    if (nativeRenderCreate) {
        using namespace Plugins::NativeRenderer;
        eye.Add<NativeRendererCameraTextureProvider>([](auto& provider) {
            provider.cameraIdentifierType = CameraIdentifierType::CharacterCamera;
        });
    }
    return eye;
}

// --- Borrowing it ----------------------------------------------------------------------------------

MainAvatar::MainContextHold::MainContextHold() {
    // A group of its own with the avatar alone: it holds the avatar without joining the shared
    // group that keeps the camera drawing.
    if (QuveloContext* avatar = MainContext())
        avatar_ = DependencyActivator::CreateDependencyGroup({&avatar->Object()});
}
MainAvatar::MainContextHold::~MainContextHold() {
    if (avatar_) avatar_->Remove();
}

MainAvatar::MainContextScope::MainContextScope(engine::Ref<engine::Tracked> owner, bool room)
    : owner_(owner) {
    if (auto* avatar = MainContextDependency()) avatar->Add(owner);
    QuveloRoomRenderer* renderer = MainRoomRenderer();
    if (!renderer) return;
    // Remembered before it is changed, for the destructor to put back. Scopes that overlap must
    // end in reverse order, or an older fill returns while a scope still needs its own.
    oldRoomFill_ = renderer->fill;
    renderer->SetFill(room ? 1 : 0);
}
MainAvatar::MainContextScope::~MainContextScope() {
    if (auto* avatar = MainContextDependency()) avatar->Remove(owner_);
    if (QuveloRoomRenderer* renderer = MainRoomRenderer()) renderer->SetFill(oldRoomFill_);
}

void QuveloMainContextRenderer::OnEnable() {
    // Joining the group is what makes the texture grow and the camera draw; OnDisable must leave
    // it again or both stay on.
    if (auto* avatar = MainAvatar::MainContextDependency()) avatar->Add(*this);
    if (engine::Camera* camera = MainAvatar::MainCamera()) texture = camera->target;
}
void QuveloMainContextRenderer::OnDisable() {
    if (auto* avatar = MainAvatar::MainContextDependency()) avatar->Remove(*this);
    texture = {};
}

// --- What it does ----------------------------------------------------------------------------------

engine::Shared<engine::Clip> MainAvatar::GetRandomIdleAnimation() {
    return IdleAnimation(size_t(engine::Random::Range(0, int(std::size(idleAnimations)))));
}

void MainAvatar::PlayRandomAnimation(QuveloContext* context) {
    // Null stands for the main avatar, which may itself be missing or have no animator yet; then
    // nothing is played.
    if (!context) context = MainContext();
    if (!context || !context->Animator()) return;
    QuveloExtension::ChangeIdleAnimationClip(*context->Animator(), GetRandomIdleAnimation());
}

void MainAvatar::OnCharacterClick() { NativeProxyCharacter::OnCharacterClick(); }

engine::Shared<engine::Texture> QuveloApplication::GetSprite(
    const QuveloAssetRequest::RequestResult& result) {
    auto texture = result.Get<engine::Texture>();
    // A ready texture is preferred, and bytes are decoded just where there is none. If neither
    // gives a picture, the result is null.
    if (!texture && result.bytes) {
        auto image = engine::DecodeImage(*result.bytes);
        if (image) texture = engine::Make<engine::Texture>(std::move(*image));
    }
    if (texture) texture->wrap = engine::Wrap::Clamp;
    return texture;
}
