/*
 * Watches whether the local character can super jump, and swaps two effects on this object
 * accordingly.
 */
#include "module/app/world/movement/SuperJumpHint.h"

#include "engine/base/Record.h"
#include "engine/scene/Waits.h"
#include "module/app/world/movement/CharacterMovementController.h"
#include "module/app/world/room/WorldPlayerRegistry.h"

ENGINE_COMPONENT(QuveloWorld::SuperJumpHint, "QuveloWorld.SuperJumpHint")

namespace QuveloWorld {

void SuperJumpHint::OnCreate() {
    auto canSuperJump = [] {
        auto* character = WorldPlayerRegistry::Local<CharacterMovementController>();
        return character && character->CanSuperJump();
    };
    // Show() runs when the answer changes, not for the first one.
    engine::Watch(*this, canSuperJump, [this](bool can) { Show(can); }, engine::First::Skip);
}

void SuperJumpHint::Show(bool canSuperJump) {
    if (canSuperJump) return ready_.Show("UIFX_Button_Superjump", Object());
    ready_.Clear();
    auto* character = WorldPlayerRegistry::Local<CharacterMovementController>();
    // The chance also ends when no second tap comes. Only these two jump states tell that it was
    // used, so otherwise the glow just goes out.
    bool isShot = character && (character->JumpState() == JUMP_STATE::TRY_SUPER_JUMP ||
                                character->JumpState() == JUMP_STATE::SUPER_JUMPING);
    if (isShot) shot_.Show("UIFX_Button_Superjump_Tap", Object());
}

}  // namespace QuveloWorld
