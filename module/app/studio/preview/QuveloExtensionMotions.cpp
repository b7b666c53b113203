/*
 * Puts clips into an avatar's motion graph in place of its own ones and starts them. Idle and
 * one-off clips go through `Override`, which has to come before the state is played or triggered.
 * Reactions replace nothing: they only fire a trigger that the graph may have.
 */
#include <algorithm>

#include "engine/assets/Resources.h"
#include "module/QUVELO/context/QuveloContext.h"
#include "module/app/studio/preview/QuveloExtension.h"

using engine::MotionPlayer;

namespace {

/// Plays the clip wherever the graph has that one of the content.
void Override(MotionPlayer& animator, const std::string& original,
              const QuveloExtension::Clip& clip) {
    auto base = engine::Resources::Load<engine::Clip>("figures/" + original);
    // An earlier replacement of the same clip goes first, so that the list holds one entry for
    // each replaced clip and doesn't grow with every call.
    std::erase_if(animator.overrides, [&](const auto& each) { return each.clip == base; });
    animator.overrides.push_back({base, clip});
}

/// Their triggers have their names.
const char* Reaction(QuveloPropertyFlag changed) {
    using enum QuveloPropertyFlag;
    switch (changed) {
        case Eyebrow:
        case EyeShadow:
        case EyeLiner:
        case Hair: return "look_up";
        case EyeLash:
        case Blusher:
        case ClothesGlasses: return "smile";
        case Lips: return "change_lips";
        case ClothesTop:
        case ClothesDress: return "change_clothes_top";
        case ClothesBottom: return "change_clothes_bottom";
        case ClothesShoes:
        case ClothesSocks: return "change_clothes_shoes";
        case FaceHair: return "look_down";
        default: return "";
    }
}

}  // namespace

void QuveloExtension::ChangeIdleAnimationClip(MotionPlayer& animator, const Clip& clip) {
    if (!clip) return;
    Override(animator, "ANI_001", clip);
    for (int layer = 0; layer < animator.LayerCount(); ++layer) {
        // The first layer that can play "idle" ends the search; the layers after it are left as
        // they are.
        if (animator.Play("idle", layer)) return;
    }
}

void QuveloExtension::PlayDynamicAnimationClip(Quvelo::QuveloContext& context, const Clip& clip,
                                               bool withTransition, float skipTime) {
    MotionPlayer* animator = context.Animator();
    if (!clip || !animator || !animator->HasParameter("dynamic")) return;
    // Two slots take turns, so that one can be blended into the other.
    int slot = animator->Number("dynamic") == 1 ? 2 : 1;
    // From 1 it goes to 2, from anything else to 1. Storing the number is what makes the next call
    // take the other slot.
    animator->SetNumber("dynamic", float(slot));
    std::string name = "dynamic" + std::to_string(slot);
    Override(*animator, name, clip);
    // Here the graph's trigger, named like the slot, starts the clip, and `skipTime` has no
    // effect.
    if (withTransition) return animator->Trigger(name);
    animator->Play(name);
    if (skipTime > 0) animator->Evaluate(skipTime);
}

void QuveloExtension::PlayReactionAnimation(Quvelo::QuveloContext& context,
                                            QuveloPropertyFlag changed) {
    MotionPlayer* animator = context.Animator();
    const char* trigger = Reaction(changed);
    // A graph without that trigger is left alone, so the avatar simply doesn't react.
    if (animator && animator->HasParameter(trigger)) animator->Trigger(trigger);
}
