/*
 * Starts clips and motion states by name for a map, plays a random clip whenever an object is
 * enabled, and puts an avatar's motion back to a remembered point. The three classes share no
 * state.
 */
#include "module/app/world/area/show/AnimationPlayer.h"

#include <utility>

#include "engine/base/Random.h"
#include "engine/base/Record.h"
#include "engine/scene/SceneObject.h"

ENGINE_COMPONENT(QuveloWorld::AnimationPlayer, "QuveloWorld.AnimationPlayer", animationComp,
                 animatorComp)
ENGINE_CALLS(QuveloWorld::AnimationPlayer, PlayAnimation, PlayAnimator)
ENGINE_COMPONENT(QuveloWorld::AnimationsRandomPlayer, "QuveloWorld.AnimationsRandomPlayer")

namespace QuveloWorld {

void AnimationPlayer::OnCreate() {
    for (const auto& child : Object().Children()) {
        // A player set in the map stays; else the first child with one below it wins.
        if (!animationComp) animationComp = child->GetBelow<engine::ClipPlayer>(true);
        if (!animatorComp) animatorComp = child->GetBelow<engine::MotionPlayer>(true);
    }
}

void AnimationPlayer::PlayAnimation(const std::string& name) {
    if (animationComp) animationComp->Play(name);
}

void AnimationPlayer::PlayAnimator(const std::string& name) {
    if (animatorComp) animatorComp->Play(name);
}

void AnimationsRandomPlayer::OnEnable() {
    auto* player = Object().Get<engine::ClipPlayer>();
    if (!player || player->clips.empty()) return;
    // The first one is what it plays by itself.
    auto chosen = size_t(engine::Random::Range(0, int(player->clips.size())));
    // The new order stays: A, B, C with 2 chosen becomes C, B, A, and the next draw starts from
    // that. Switching the player off and on makes it begin with the new front.
    std::swap(player->clips.front(), player->clips[chosen]);
    player->SetEnabled(false);
    player->SetEnabled(true);
}

void AnimationsRandomPlayer::OnDisable() {
    if (auto* player = Object().Get<engine::ClipPlayer>()) player->SetEnabled(false);
}

AnimatorDisable::AnimatorDisable(engine::MotionPlayer& animator, bool reset)
    : animator_(animator), state_(animator.StateName()), time_(animator.StateTime()) {
    // State and time are remembered in either case, as the destructor goes back to them even
    // without a reset.
    if (!reset) return;
    animator.SetEnabled(false);
    animator.writesUnseen = true;
}

AnimatorDisable::~AnimatorDisable() {
    if (!animator_) return;
    animator_->SetEnabled(true);
    animator_->Play(state_, 0, time_);
    int jump = animator_->LayerNumber("Jump");
    if (animator_->LayerWeight(jump) == 1) animator_->Play(state_, jump, time_);
    // Applies the restored pose at once without moving time on.
    animator_->Evaluate(0);
}

}  // namespace QuveloWorld
