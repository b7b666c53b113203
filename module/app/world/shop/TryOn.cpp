/*
 * Puts one piece of shop goods at a time on the local user's avatar: a gesture, a vehicle or a
 * worn item. OnCreate notes the gesture being made and adds the paused modes, each Show first
 * undoes the one before through TakeOff, and OnDestroy undoes the last and starts the noted
 * gesture again. The fields item_, flies_, vehicle_ and riding_ record what is on show, so that
 * TakeOff knows what to undo.
 */
#include "module/app/world/shop/TryOn.h"

#include "engine/base/Record.h"
#include "engine/physics/Collider.h"
#include "engine/scene/Scenes.h"
#include "module/app/room-common/AvatarContainer.h"
#include "module/app/room-common/AvatarMotions.h"
#include "module/app/room-common/RoomController.h"
#include "module/app/world-network/connection/Account.h"
#include "module/app/world/avatar/AvatarItems.h"
#include "module/app/world/movement/QuveloStateController.h"
#include "module/app/world/room/WorldPlayerRegistry.h"
#include "module/app/world/vehicle/Vehicles.h"

ENGINE_COMPONENT(QuveloWorld::TryOn, "QuveloWorld.TryOn")

namespace QuveloWorld {

using VezeZurozu::Net::AvatarMotions;

namespace {
/// Beside whatever is at work on the user.
constexpr const char* slot = "shop";
}  // namespace

// EndTrial has to come before the state is read. What is then still an ACTION, is no trial and has
// a gesture playing is kept in gesture_ for OnDestroy.
void TryOn::OnCreate() {
    auto* states = WorldPlayerRegistry::Local<QuveloStateController>();
    auto* motions = WorldPlayerRegistry::Local<AvatarMotions>();
    // Who sits and was trying a gesture out sits again afterwards.
    if (states) states->EndTrial();
    // One that has ended isn't made once more.
    bool acts = states && states->currState() == QUVELO_STATE::ACTION && !states->isTrial() &&
                motions && !motions->PlayingGesture().empty();
    if (acts) gesture_ = states->currAction();
    paused_ = Object().Add<PausedModes>(
        [](PausedModes& paused) { paused.user = VezeZurozu::Net::Account::id(); });
}

// TakeOff leaves the avatar idle, so the kept gesture can only be started after it.
void TryOn::OnDestroy() {
    TakeOff();
    if (!gesture_.empty()) Act(gesture_);
    if (paused_) DestroyNow(*paused_);
}

void TryOn::Act(const std::string& gesture) const {
    auto* states = WorldPlayerRegistry::Local<QuveloStateController>();
    if (!states) return;
    if (gesture.empty()) return states->UpdateActionState("IDLE");
    // Nothing that is only shown counts for quests.
    std::string key = "ACTION:" + gesture + ":false";
    // The kept gesture goes the regular way, others go as a trial. With gesture_ "wave", "wave"
    // updates the action state with "ACTION:wave:false", while "bow" goes to TryOut as
    // "ACTION:bow:false".
    gesture == gesture_ ? states->UpdateActionState(key) : states->TryOut(key);
}

// A vehicle without info gets past the second check and ends at the third, which leaves the avatar
// idle with nothing on.
void TryOn::Show(const WorldShopData& goods) {
    TakeOff();
    if (goods.isGesture()) return Act(goods.content.id);
    if (goods.IsVehicle() && goods.info) return Ride(goods.info->resource);
    auto* items = WorldPlayerRegistry::Local<AvatarItems>();
    if (!items || !goods.info) return;
    item_ = goods.info->resource;
    items->Show(slot, item_);
    if (goods.info->item_type == "ROCKET_JUMP") Fly(JUMP_STATE::ROCKET_JUMPING);
    if (goods.info->item_type == "PARACHUTE") Fly(JUMP_STATE::PARACHUTE);
}

// NONE is the way back: it clears flies_ and sets state, jump state and animation to idle.
void TryOn::Fly(JUMP_STATE state) {
    auto* motions = WorldPlayerRegistry::Local<AvatarMotions>();
    if (!motions) return;
    flies_ = state != JUMP_STATE::NONE;
    motions->SetNumber("State", float(flies_ ? QUVELO_STATE::JUMP_IDLE : QUVELO_STATE::IDLE));
    motions->SetNumber("JumpState", float(state));
    motions->PlayAnimation(state == JUMP_STATE::PARACHUTE ? "PARACHUTE"
                           : flies_                       ? "ROCKET_JUMP"
                                                          : "IDLE");
}

void TryOn::Ride(const std::string& name) {
    auto* vehicles = VezeZurozu::Net::RoomController::Find<Vehicles>();
    auto* avatar = WorldPlayerRegistry::Local<VezeZurozu::Net::AvatarContainer>();
    const std::string& me = VezeZurozu::Net::Account::id();
    auto setting = vehicles ? vehicles->SettingOf(name) : nullptr;
    if (!setting || !avatar || !avatar->quvelo()) return;
    vehicle_.Show("Vehicle_" + setting->assetKey, *avatar->quvelo(),
                  [this, setting, me](engine::SceneObject& model) {
                      // Comes before the check for a seat, so that a model without one doesn't
                      // block anybody either.
                      SetSolid(false);
                      auto* vehicle = model.Get<VehicleStateController>();
                      if (!vehicle) return;
                      // Moves the model so that its seat, not its origin, lies at the parent's
                      // origin. For an unturned, unscaled model with the seat at (0, 1, 0.5) that
                      // gives (0, -1, -0.5).
                      model.SetLocalPosition(-model.PointToLocal(vehicle->Seat().Position()));
                      riding_ = Object().Add<AvatarMode>([&](AvatarMode& mode) {
                          mode.user = me;
                          mode.mode = {"Vehicle", setting->Clips()};
                      });
                      auto* motions = WorldPlayerRegistry::Local<AvatarMotions>();
                      if (motions) motions->PlayAnimation("Vehicle_Idle");
                  });
}

/// Nobody bumps into what only the user sees.
void TryOn::SetSolid(bool isSolid) const {
    engine::SceneObject* model = vehicle_.Get();
    if (!model) return;
    for (auto* shape : model->GetAllBelow<engine::Collider>(true)) shape->SetEnabled(isSolid);
}

void TryOn::TakeOff() {
    // SetSolid finds the model through vehicle_, so the colliders must be switched on again before
    // Clear lets go of it.
    SetSolid(true);
    vehicle_.Clear();
    if (riding_) {
        DestroyNow(*riding_);
        if (auto* motions = WorldPlayerRegistry::Local<AvatarMotions>()) motions->CancelAnimation();
    }
    auto* items = WorldPlayerRegistry::Local<AvatarItems>();
    // The exchange forgets the item and tells whether there was one, so the slot is emptied once
    // for each item shown.
    if (items && !std::exchange(item_, {}).empty()) items->Remove(slot);
    if (flies_) Fly(JUMP_STATE::NONE);
    Act("");
}

}  // namespace QuveloWorld
