/*
 * Steers the one ThirdPersonCamera from outside and tells the room server which view the user has
 * chosen. Init sets up the tap handler, the gesture view and two watches, and the later frame work
 * relies on that gesture view being there. Room and avatar events lead to messages, measurements
 * and the greeting, while each late frame turns gestures, moving ground and finger drags into
 * calls on the camera. The camera is looked up anew wherever it is needed, and the work is skipped
 * while there is none.
 */
#include "module/app/world/camera/WorldCamera.h"

#include "engine/base/Record.h"
#include "engine/physics/Body.h"
#include "engine/scene/Scenes.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.API/QuveloRuntimeSettings.h"
#include "module/QUVELO.Common/base/Debug.h"
#include "module/QUVELO.Common/base/Singleton.h"
#include "module/app/room-common/AvatarContainer.h"
#include "module/app/room-common/AvatarMotions.h"
#include "module/app/room-common/IRoomUsers.h"
#include "module/app/state/WorldFlags.h"
#include "module/app/world-network/lobby/LiveConfig.h"
#include "module/app/world-network/rpc/WorldRpcManager.h"
#include "module/app/world-protocol/common.pb.h"
#include "module/app/world/camera/ThirdPersonCamera.h"
#include "module/app/world/movement/CharacterMovementController.h"

ENGINE_COMPONENT(QuveloWorld::WorldCamera, "QuveloWorld.WorldCamera", viewMode)

namespace QuveloWorld {

void WorldCamera::Init() {
    touches_ = engine::Scenes::First<VezeZurozu::Net::TouchArea>();
    if (touches_) {
        touches_->OnHit.Add(*this, [this](engine::Collider* character) { OnHit(character); });
    }
    // The first of all views: whatever a panel wants counts more.
    gesture_ =
        engine::SceneObject::Create("Gesture", Object()).Add<CameraView>([](CameraView& view) {
            view.mode = VIEW_MODE::TPS;
        });
    // Off until FollowGesture switches it on; while active it would ask for TPS.
    gesture_->Object().SetActive(false);
    engine::Watch(
        *this,
        [] {
            auto* camera = ThirdPersonCamera::instance();
            return camera ? camera->cameraMode() : VIEW_MODE::TPS;
        },
        [this](VIEW_MODE mode) {
            if (viewMode) viewMode->SetValue(std::string(engine::EnumName(mode)));
            TellView();
        });
    // Through others' eyes it looks from as high as these are.
    engine::Watch(
        *this,
        [] {
            PlayerInfo* user = WorldPlayerRegistry::Local();
            return user ? user->ObservingUserId : "";
        },
        [this](const std::string& watched) {
            if (PlayerInfo* player = WorldPlayerRegistry::Get(watched)) MeasureOn(*player);
        });
}

void WorldCamera::Begin() {
    const auto& config = LiveConfig::current(QuveloRuntimeSettings::Active().worldAPIHost);
    auto* camera = ThirdPersonCamera::instance();
    if (!camera || !config.IsReviewer()) return;
    camera->SetReviewerMode();
    Debug::Log("Review Mode Camera Setting !!");
}

// --- The room --------------------------------------------------------------------------------------

void WorldCamera::OnPlayer(PlayerInfo& player) {
    if (!player.IsLocal()) return;
    // Behind a broken line the room has forgotten it.
    sentView_.reset();
    // With the remembered view cleared, this sends even a view that was told before.
    TellView();
}

void WorldCamera::TellView() {
    PlayerInfo* user = WorldPlayerRegistry::Local();
    auto* camera = ThirdPersonCamera::instance();
    if (!camera || !user || !user->Plays()) return;
    // Whatever is not FPS is told as ThirdView.
    SendChangeViewMode(camera->cameraMode() == VIEW_MODE::FPS ? qwcommonpb::FirstView
                                                              : qwcommonpb::ThirdView);
}

void WorldCamera::SendChangeViewMode(int32_t view) {
    auto* server = Static<World::RpcManager>::Instance();
    if (sentView_ == view || !server) return;
    // Set before the answer arrives, so repeated calls meanwhile send nothing. A failure clears
    // it, and the next call with the same view tries again.
    sentView_ = view;
    server->ChangeViewMode(qwcommonpb::QuveloView(view)).Then(*this, {}, [this](const auto&...) {
        sentView_.reset();
    });
}

// --- The user's avatar -----------------------------------------------------------------------------

void WorldCamera::OnAvatar(PlayerInfo& player) {
    auto* camera = ThirdPersonCamera::instance();
    PlayerInfo* user = WorldPlayerRegistry::Local();
    if (!camera || !user) return;
    // Measured before the check below: a changed avatar on the same object needs new heights, but
    // no second greeting.
    if (player.IsLocal() || user->IsObservingTarget(player.userId)) MeasureOn(player);
    if (!player.IsLocal() || user_ == player.object) return;
    user_ = player.object;
    hasWalked_ = false;
    camera->Greet(*player.object);
}

void WorldCamera::MeasureOn(const PlayerInfo& player) {
    // The former one may be dressed later than this one.
    measuring_.Stop();
    auto* container = player.Get<VezeZurozu::Net::AvatarContainer>();
    if (container && container->context())
        measuring_ = engine::Dispatcher::Start(Measure(*container->context()), *this);
}

engine::Routine WorldCamera::Measure(engine::Ref<Quvelo::QuveloContext> avatar) {
    // Heights are read only once the content has loaded and that frame has ended. The avatar or
    // the camera may be gone by then, so both are looked up or tested again after the waits.
    co_await engine::While([avatar] { return avatar && avatar->IsContentLoading(); });
    co_await engine::EndOfFrame();
    auto* camera = ThirdPersonCamera::instance();
    if (camera && avatar && avatar->IsInitialized()) camera->MeasureHeights(*avatar);
}

// --- Each frame ------------------------------------------------------------------------------------

void WorldCamera::OnLateFrame() {
    auto* camera = ThirdPersonCamera::instance();
    if (!camera) return;
    // Whoever only watches has no character, and looks around all the same.
    auto* user = WorldPlayerRegistry::Local<CharacterMovementController>();
    // The glide starts at the first real step, once for each new user object, as OnAvatar clears
    // the flag. Input of 0.01 or less counts as standing still.
    if (user && !hasWalked_ && glm::length(user->input()) > 0.01F) {
        hasWalked_ = true;
        camera->BeginIntro();
    }
    FollowGesture();
    FollowGround();
    FollowFingers();
}

void WorldCamera::FollowGesture() {
    auto* motions = WorldPlayerRegistry::Local<VezeZurozu::Net::AvatarMotions>();
    // Asks for the user's own setting, not viewMode(): that one includes the gesture view itself,
    // which would answer TPS and switch itself off again in the next frame.
    bool isFromWithin = ThirdPersonCamera::instance()->cameraMode() == VIEW_MODE::FPS &&
                        !WorldFlags::Is(isOneToOne);
    bool isOn = isFromWithin && motions && !motions->PlayingGesture().empty();
    gesture_->Object().SetActive(isOn);
}

void WorldCamera::FollowFingers() const {
    auto* camera = ThirdPersonCamera::instance();
    // Maps that shake it have it to themselves.
    if (!touches_ || camera->Object().Get<CameraShake>()) return;
    // The same drag turns twice as far in portrait: 50 becomes 1 there and 0.5 otherwise.
    float pixels = WorldFlags::Is(isPortraitMode) ? 50 : 100;
    engine::Vector2 drag = touches_->deltaPos / pixels;
    if (drag != engine::Vector2()) camera->RotateCamera(drag.x, drag.y);
    if (touches_->deltaDistance != 0) camera->Zoom(touches_->deltaDistance / 100);
}

void WorldCamera::FollowGround() {
    auto* user = WorldPlayerRegistry::Local<CharacterMovementBase>();
    engine::SceneObject* ground = user ? user->Ground() : nullptr;
    float heading = ground ? ground->Angles().y : 0;
    // On the first frame upon a new ground the stored heading belongs to another object, so
    // nothing is turned until the next frame.
    bool isSame = ground && ground_.Get() == ground;
    auto* camera = ThirdPersonCamera::instance();
    if (isSame && heading != groundHeading_ && !camera->IsRiding()) {
        // Adds what the ground has turned since the last frame: from 30 to 40 degrees, a camera at
        // 100 goes to 110. From 350 to 10 it gets -240, which is the same direction as 120.
        camera->SetCameraRotation(camera->rotateX() + heading - groundHeading_, camera->rotateY());
    }
    // Stored even while riding or in the air, so the camera doesn't catch up on old turns when the
    // ride ends or the user lands.
    ground_ = ground;
    groundHeading_ = heading;
}

void WorldCamera::OnHit(engine::Collider* character) const {
    // Being busy blocks taps, except in one-to-one; mannequin mode blocks them in either case.
    bool isBusy = WorldFlags::IsBusy() && !WorldFlags::Is(isOneToOne);
    if (!character || isBusy || WorldFlags::Is(isMannequinMode)) return;
    const engine::Body* body = character->Body();
    // The object's name serves as the user id for the lookup. The collider may sit on a part of
    // the character, so the object of its body is preferred.
    const std::string& account = (body ? body->Object() : character->Object()).name;
    auto* profiles = Find<IProfiles>();
    const PlayerInfo* player = WorldPlayerRegistry::Get(account);
    // The user's own drone is nobody.
    if (profiles && player && player->Plays()) profiles->OpenUser(account);
}

}  // namespace QuveloWorld
