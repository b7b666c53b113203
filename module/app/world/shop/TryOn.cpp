#include "module/app/world/shop/TryOn.h"

#include "engine/base/Record.h"
#include "module/app/room-common/AvatarMotions.h"
#include "module/app/world/avatar/AvatarItems.h"
#include "module/app/world/hub/WorldPlayerRegistry.h"
#include "module/app/world/movement/QuveloStateController.h"

ENGINE_COMPONENT(QuveloWorld::TryOn, "QuveloWorld.TryOn")

namespace QuveloWorld {

using VezeZurozu::Net::AvatarMotions;

namespace {
/// Beside whatever is at work on the user.
constexpr const char* slot = "shop";
}  // namespace

void TryOn::OnCreate() {
    auto* states = WorldPlayerRegistry::Local<QuveloStateController>();
    if (states && states->currState() == QUVELO_STATE::ACTION) gesture_ = states->currAction();
}

void TryOn::Act(const std::string& gesture) {
    auto* states = WorldPlayerRegistry::Local<QuveloStateController>();
    if (!states) return;
    // Nothing that is only shown counts for quests.
    states->UpdateActionState(gesture.empty() ? "IDLE" : "ACTION:" + gesture + ":false");
}

void TryOn::Show(const WorldShopData& goods) {
    TakeOff();
    if (goods.isGesture()) return Act(goods.content.id);
    auto* items = WorldPlayerRegistry::Local<AvatarItems>();
    if (!items || !goods.info) return;
    item_ = goods.info->resource;
    items->Show(slot, item_);
    if (goods.info->item_type == "ROCKET_JUMP") Fly(JUMP_STATE::ROCKET_JUMPING);
    if (goods.info->item_type == "PARACHUTE") Fly(JUMP_STATE::PARACHUTE);
}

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

void TryOn::TakeOff() {
    auto* items = WorldPlayerRegistry::Local<AvatarItems>();
    if (items && !std::exchange(item_, {}).empty()) items->Remove(slot);
    if (flies_) Fly(JUMP_STATE::NONE);
    Act(gesture_);
}

}  // namespace QuveloWorld
