/*
 * Turns changes of a character's jump state into effects and items on its body. OnCreate hangs
 * OnJump on the character's event; from there ShowLanding picks the dust, ShowItem puts on or
 * takes off what one flies with, and a super jump leaves an effect on the ground. Which effect or
 * item it is comes from the player's activated items, looked up by ResourceOf at each change.
 */
#include "module/app/world/movement/JumpEffects.h"

#include "engine/base/Record.h"
#include "module/app/master-data/Items.h"
#include "module/app/room-common/RoomController.h"
#include "module/app/state/WorldFlags.h"
#include "module/app/world/avatar/AvatarItems.h"
#include "module/app/world/movement/CharacterMovementBase.h"

ENGINE_COMPONENT(QuveloWorld::JumpEffects, "QuveloWorld.JumpEffects")

namespace QuveloWorld {

void JumpEffects::OnCreate() {
    auto* character = Object().Get<CharacterMovementBase>();
    if (!character) return;
    character->jumpStateChanged.Add(
        *this, [this](JUMP_STATE before, JUMP_STATE now) { OnJump(before, now); });
}

void JumpEffects::OnJump(JUMP_STATE before, JUMP_STATE now) {
    // Comes before the return for equal states, so outside a course a LAND that is reported again
    // shows its dust again.
    ShowLanding(IsInAir(before) && !IsInAir(now), now);
    if (before == now) return;
    ShowItem(now);
    if (now != JUMP_STATE::SUPER_JUMPING) return;
    std::string resource = ResourceOf(ITEM_TYPE::SUPER_JUMP);
    if (resource.empty()) return;
    // It stays where the player took off.
    const auto* character = Object().Get<CharacterMovementBase>();
    // The character was found in OnCreate, or this wouldn't have been called. With no ground
    // below, the effect appears at the player's own position.
    auto ground = character->FindGround();
    CharacterMovementBase::ShowEffect(
        "Item/" + resource, ground ? ground->point : Object().Position(), Object().Rotation());
}

void JumpEffects::ShowLanding(bool hasLanded, JUMP_STATE now) const {
    const auto* mount = Object().Get<IMount>();
    std::string effect = mount ? mount->LandingEffect() : "";
    if (effect.empty()) effect = "FX_Jump_Landing";
    bool shows = now == JUMP_STATE::LAND;
    // On a course the step from any state in the air to one outside it counts, so JUMPING to NONE
    // raises dust without a LAND in between.
    if (WorldFlags::HasCourse()) {
        effect = "Jump/FX_JumpGame_Landing";
        // Animals land softly.
        shows = hasLanded && !mount;
    }
    if (shows) CharacterMovementBase::ShowEffect(effect, Object());
}

void JumpEffects::ShowItem(JUMP_STATE state) const {
    auto* items = Object().Get<AvatarItems>();
    if (!items) return;
    constexpr const char* flight = "flight";
    bool hasItem = state == JUMP_STATE::ROCKET_JUMPING || state == JUMP_STATE::PARACHUTE;
    // Any state but these two takes the item off, so a fall after a rocket jump ends the rocket
    // too.
    if (!hasItem) return items->Remove(flight);
    items->Show(flight, ResourceOf(state == JUMP_STATE::PARACHUTE ? ITEM_TYPE::PARACHUTE
                                                                  : ITEM_TYPE::ROCKET_JUMP));
}

std::string JumpEffects::ResourceOf(ITEM_TYPE type) const {
    auto* items = VezeZurozu::Net::RoomController::Find<IItems>();
    if (!items) return {};
    for (const auto& item : items->GetActivatedList(Object().name)) {
        if (item.type != type) continue;
        // The first activated item of the kind decides. If the master data has no row for it, the
        // answer is "" and later ones aren't tried.
        auto row = MasterData::Item::Get(item.key);
        return row ? row->resource : std::string();
    }
    return {};
}

}  // namespace QuveloWorld
