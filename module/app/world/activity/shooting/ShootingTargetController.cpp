/*
 * Switches a target between standing and fallen. Hit stops its movement and lays it down, Return
 * plays it up again, and Init stands it up without a transition. isDamaged_ changes at once,
 * before the clip has ended. Neither Init nor Return starts the movement; that takes a call of
 * SetMoving.
 */
#include "module/app/world/activity/shooting/ShootingTargetController.h"

#include "engine/base/Record.h"

ENGINE_COMPONENT(QuveloWorld::ShootingTargetController,
                 "QuveloWorld.Shooting.ShootingTargetController", randomPlayer, animation_reaction,
                 collider_target)

namespace QuveloWorld {

void ShootingTargetController::Init() {
    isDamaged_ = false;
    if (!animation_reaction || animation_reaction->clips.empty()) return;
    animation_reaction->Stop();
    // Sampling at 0 sets the pose without playing; Stop comes first so that a running clip doesn't
    // overwrite it.
    animation_reaction->clips.front()->Sample(animation_reaction->Object(), 0);
}

void ShootingTargetController::Hit() {
    SetMoving(false);
    if (animation_reaction) animation_reaction->Play("Taget_Ani_Damage");
    isDamaged_ = true;
}

void ShootingTargetController::Return() {
    if (animation_reaction) animation_reaction->Play("Taget_Ani_return");
    isDamaged_ = false;
}

void ShootingTargetController::SetMoving(bool moves) const {
    if (randomPlayer) randomPlayer->SetEnabled(moves);
}

}  // namespace QuveloWorld
