/*
 * Switches the world's camera mode on and off and decides what it shows: the normal view, the
 * user's face or the view of one who only watches. Enter leads to Open, and Leave undoes it; both
 * change isOn_ before they call TellRoom, which derives the mode it sends from isOn_ and view_.
 * Show is the one place that sets view_, and it makes or destroys the object with SelfieView,
 * whose OnEnable and OnDisable turn camera and avatar. Watches on the flags and on flight can
 * change the view without a press of a button.
 */
#include "module/app/world/capture/PictureMode.h"

#include <utility>

#include "engine/base/Record.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.Common/base/Singleton.h"
#include "module/QUVELO.Common/content/Velnar.h"
#include "module/QUVELO.Common/settings/NativePreference.h"
#include "module/app/master-data/Items.h"
#include "module/app/master-data/WorldSetting.h"
#include "module/app/room-common/AvatarMotions.h"
#include "module/app/state/WorldFlags.h"
#include "module/app/world-network/connection/Account.h"
#include "module/app/world-network/dispatch/WorldStreamDispatcher.h"
#include "module/app/world-network/events/ObjectEvents.h"
#include "module/app/world-network/rpc/WorldRpcManager.h"
#include "module/app/world-protocol/common.pb.h"
#include "module/app/world-protocol/qw.pb.h"
#include "module/app/world/avatar/IKController.h"
#include "module/app/world/camera/FrozenView.h"
#include "module/app/world/camera/ThirdPersonCamera.h"
#include "module/app/world/capture/Capture.h"
#include "module/app/world/capture/WorldCameraPopup.h"
#include "module/app/world/movement/CharacterMovementController.h"
#include "module/app/world/movement/CharacterSeat.h"
#include "module/app/world/people/LookAt.h"
#include "module/app/world/room/IActivity.h"
#include "module/app/world/room/IItems.h"
#include "module/app/world/room/IVehicles.h"
#include "module/app/world/room/WorldAmplitudeSender.h"
#include "module/app/world/screen/WorldButtonBind.h"
#include "module/app/world/screen/WorldToast.h"

ENGINE_COMPONENT(QuveloWorld::PictureMode, "QuveloWorld.PictureMode")
ENGINE_COMPONENT(QuveloWorld::SelfieView, "QuveloWorld.SelfieView")

namespace QuveloWorld {

namespace {

/// 1: the user chose the own face last.
const engine::HeldKey selfieKey("WORLD_CAPTURE_MODE");

/// By an item that keeps the hands busy.
bool Flies() {
    auto* user = WorldPlayerRegistry::Local<CharacterMovementController>();
    return user && (user->JumpState() == JUMP_STATE::ROCKET_JUMPING ||
                    user->JumpState() == JUMP_STATE::PARACHUTE);
}

/// Ends the avatar's gesture. Who jumps lands first.
void StandStill() {
    auto* user = WorldPlayerRegistry::Local<CharacterMovementController>();
    if (user && !IsInAir(user->JumpState())) user->SetIdleState();
}

/// What one sees who only watches; `NORMAL` for who plays.
PictureMode::VIEW WatchedView() {
    // The observer is asked for first and wins if both flags are set.
    if (WorldFlags::Is(isObservationPlayer)) return PictureMode::VIEW::OBSERVER;
    if (WorldFlags::Is(isObservationDrone)) return PictureMode::VIEW::DRONE;
    return PictureMode::VIEW::NORMAL;
}

// Names the item that stands in the way of a selfie. The first rocket or parachute among the
// active items ends the loop, so there is one toast at most, and none if the list has neither.
void TellFlight(const IItems* items) {
    if (!items) return;
    for (const auto& item : items->GetActivatedList(Account::id())) {
        if (item.type != ITEM_TYPE::ROCKET_JUMP && item.type != ITEM_TYPE::PARACHUTE) continue;
        return WorldToast::Show(TOAST_PRESET::NORMAL, "QW_Toast_Disable_UseItem_Selfie",
                                MasterData::Item::Get(item.key)->GetName());
    }
}

}  // namespace

// --- In and out ------------------------------------------------------------------------------------

void PictureMode::Init() {
    WorldButtonBind::Pressed("Camera").Add(*this, [this] { Enter(); });
    // The value at the start is skipped, because FirstView asks for it at each opening.
    engine::Watch(*this, WatchedView, [this](VIEW view) { OnWatched(view); }, engine::First::Skip);
}

void PictureMode::Term() {
    // Open has cleared the flag. If the feature ends while the camera is on, Leave hasn't run to
    // set it again.
    if (isOn_) WorldFlags::Set(isCameraOff, true);
}

void PictureMode::Enter() {
    if (isOn_ || WorldFlags::IsBusy()) return;
    auto* capture = Find<Capture>();
    // While a picture is being shared the camera has to wait: Open runs only when StopSharing
    // calls back.
    if (capture && capture->IsSharing()) return capture->StopSharing([this] { Open(); });
    Open();
}

void PictureMode::Open() {
    // The room's answer may come when the user has begun something else.
    if (isOn_ || WorldFlags::IsBusy()) return;
    // Made before anything else is changed, so without a popup the mode stays off and the flag
    // stays as it was.
    auto* popup = WorldBasePopup::Create<WorldCameraPopup>(WorldBasePopup::LAYER::CONTENTS);
    if (!popup) return;
    isOn_ = true;
    WorldFlags::Set(isCameraOff, false);
    FrozenView::Show();
    Show(FirstView());
    popup->Open();
    TellRoom();
}

void PictureMode::Leave(std::function<void(bool)> then) {
    // isOn_ falls before the popup is closed, because WorldCameraPopup::Close calls Leave for as
    // long as IsOn() is true. A Leave that finds the mode off already answers true at once, as it
    // has nothing to tell the room.
    if (!std::exchange(isOn_, false)) {
        if (then) then(true);
        return;
    }
    if (selfie_) DestroyNow(*selfie_);
    WorldBasePopup::CloseActive<WorldCameraPopup>();
    WorldFlags::Set(isCameraOff, true);
    TellRoom(std::move(then));
}

void PictureMode::TellRoom(std::function<void(bool)> then) {
    auto* server = Static<World::RpcManager>::Instance();
    if (!server) return;
    // Behind a broken line the room begins anew with the camera off.
    if (!Dispatcher() || !Dispatcher()->IsStreamOpen()) {
        if (then) then(false);
        return;
    }
    // Off is asked for first, since view_ keeps its last value after Leave. Observer and drone go
    // out as Normal.
    auto mode = !isOn_ ? qwpb::Off : view_ == VIEW::SELF ? qwpb::Selfie : qwpb::Normal;
    VELNAR::Breadcrumb("[Camera] (" + qwpb::EnumPictureMode_Name(mode) + ")");
    // An error of the kind Unknown closes the camera here as well; after other errors it stays
    // open. That Leave sends Off, and should this be refused too, the next Leave finds isOn_ false
    // and sends nothing, so the two don't call each other forever.
    server->ActivatePictureMode(mode).Then(
        *this,
        [then](const auto&) {
            if (then) then(true);
        },
        [this, then](const engine::RpcStatus& status, const std::string& rpc) {
            // Who plays alone has nobody to tell.
            if (status.code != engine::RpcStatus::Unimplemented) OnRpcException()(status, rpc);
            if (then) then(false);
            bool isRefused = status.code == engine::RpcStatus::Unknown;
            if (isRefused) Leave();
        });
}

void PictureMode::OnRoomReentered() {
    if (isOn_) TellRoom();
}

// --- What it sees ----------------------------------------------------------------------------------

PictureMode::VIEW PictureMode::FirstView() const {
    if (VIEW watched = WatchedView(); watched != VIEW::NORMAL) return watched;
    // The stored choice of the own face counts only for an avatar that neither flies, sits nor
    // rides. Otherwise the camera opens on the normal view, and the user may still ask for the
    // face with ToggleView.
    bool isFree = WorldPlayerRegistry::Local<CharacterMovementController>() && !Flies() &&
                  !CharacterSeat::Of(Account::id()) && !WorldFlags::Is(isVehicle);
    return isFree && NativePreference::GetInt(selfieKey) != 0 ? VIEW::SELF : VIEW::NORMAL;
}

/// Also while the camera is open players leave, and users begin to play or to watch.
void PictureMode::OnWatched(VIEW view) {
    if (!isOn_) return;
    // Read before Show overwrites view_. To the room the other views are all Normal, so only the
    // end of a selfie is news to it.
    bool wasSelfie = view_ == VIEW::SELF;
    Show(view);
    if (wasSelfie) TellRoom();
}

void PictureMode::ToggleView() {
    if (!isOn_ || view_ == VIEW::OBSERVER || view_ == VIEW::DRONE) return;
    // These hindrances apply only on the way to the face. The way back is open, which lets the
    // watch in Show end a selfie. Fishing and riding are first asked to end, and the view stays as
    // it is. Where a flag is set but its feature isn't found, the next check decides.
    if (view_ == VIEW::NORMAL) {
        if (Flies()) return TellFlight(Find<IItems>());
        auto* activity = WorldFlags::Is(isFishingMode) ? IActivity::OfUser() : nullptr;
        if (activity) return activity->AskToLeave();
        if (WorldFlags::Is(isSkiJumpMode))
            return WorldToast::Show(TOAST_PRESET::NORMAL, "QW_Toast_Selfie_CanNotUse");
        auto* vehicles = WorldFlags::Is(isVehicle) ? Find<IVehicles>() : nullptr;
        if (vehicles) return vehicles->OnClickCloseVehicle();
    }
    FrozenView::Show();
    Show(view_ == VIEW::NORMAL ? VIEW::SELF : VIEW::NORMAL);
    TellRoom();
}

void PictureMode::Show(VIEW view) {
    view_ = view;
    NativePreference::SetInt(selfieKey, view == VIEW::NORMAL ? 0 : 1);
    // The old selfie has to go before a new one comes: its OnDisable sets the camera to the mode
    // in the settings and would undo what the new one's OnEnable has set.
    if (selfie_) DestroyNow(*selfie_);
    if (view != VIEW::SELF) return;
    // Only ToggleView can bring a seated user here, since FirstView gives no selfie on a seat.
    if (CharacterSeat::Of(Account::id())) World::SetActionObjectEvent::Send("");
    if (auto* look = Find<LookAt>()) look->LookAtSelectedUser("");
    auto& selfie = engine::SceneObject::Create("Selfie", Object());
    selfie_ = selfie;
    selfie.Add<SelfieView>();
    // The watch belongs to the selfie's object and ends with it. When the user takes off view_ is
    // SELF, so ToggleView goes to the normal view and tells the room.
    engine::Watch(selfie, Flies, [this](bool flies) {
        if (flies) ToggleView();
    });
}

void PictureMode::TellPictureTaken(bool isVideo) const {
    // Indexed by VIEW, as modes is below. A new view needs an entry in both, at its own place:
    // SELF is 1 and gives "self" and CM_Selfie.
    constexpr const char* names[] = {"normal", "self", "observer", "drone"};
    if (auto* statistics = Find<WorldAmplitudeSender>()) {
        statistics->CameraShoot(names[size_t(view_)]);
    }
    auto* server = Static<World::RpcManager>::Instance();
    if (!server) return;
    constexpr qwcommonpb::CameraMode modes[] = {qwcommonpb::CM_Normal, qwcommonpb::CM_Selfie,
                                                qwcommonpb::CM_Participant, qwcommonpb::CM_Drone};
    server->TakePicture(modes[size_t(view_)],
                        isVideo ? qwcommonpb::CT_Video : qwcommonpb::CT_Photo);
}

// --- The user's face -------------------------------------------------------------------------------

void SelfieView::OnEnable() {
    if (auto* camera = ThirdPersonCamera::instance()) camera->ChangeCameraMode(VIEW_MODE::SELF);
    StandStill();
    auto* motions = WorldPlayerRegistry::Local<AvatarMotions>();
    if (motions) motions->SetNumber("BlendRightHand", 1);
    auto* world = ThirdPersonCamera::instance();
    PlayerInfo* player = WorldPlayerRegistry::Local();
    // Only the controller below needs the player's object; camera mode, gesture and right hand are
    // set without it.
    if (!world || !player || !player->object) return;
    look_ = player->object->Add<IKController>([world](IKController& look) {
        look.lookAtTarget = look.cameraGripOn = world->Object();
        // With 0 for the body and 1 for the head, only the head turns to the camera.
        look.wight_body = 0;
        look.wight_head = 1;
    });
}

void SelfieView::OnDisable() {
    if (look_) DestroyNow(*look_);
    if (auto* camera = ThirdPersonCamera::instance()) {
        // Back to the mode in the settings, not to the one before the selfie, so a setting changed
        // in the meantime counts.
        camera->ChangeCameraMode(VIEW_MODE(World::WorldSetting::ViewModeSetting()));
    }
    auto* motions = WorldPlayerRegistry::Local<AvatarMotions>();
    if (motions) motions->SetNumber("BlendRightHand", -1);
    StandStill();
}

}  // namespace QuveloWorld
