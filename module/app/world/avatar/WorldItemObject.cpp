/*
 * Lets item models act on the player who has them. The animation item works between OnGet and
 * OnReturn: it finds the avatar above it, lends it override settings and, for ZOMBIE, a slower
 * walk, then takes both back. The attach item gives itself to the avatar's hands once it is
 * mounted and is unloaded from them on return. The toggle item compares the avatar's state with
 * its own list on each frame.
 */
#include "module/app/world/avatar/WorldItemObject.h"

#include <algorithm>

#include "engine/base/Record.h"
#include "module/app/world/movement/CharacterMovementBase.h"
#include "module/app/world/movement/QuveloStateController.h"

ENGINE_COMPONENT(QuveloWorld::WorldItemObject, "QuveloWorld.WorldItemObject", useBoneTransform,
                 useWorld, container, offset, rotation, fxOnAttach, fxOnAttachPosition, fxOnRemove,
                 fxOnRemovePosition)
ENGINE_ENUM(QuveloWorld::WorldAnimationItemObject::ANIMATION_MODE, NORMAL, ZOMBIE)
ENGINE_COMPONENT(QuveloWorld::WorldAnimationItemObject, "QuveloWorld.WorldAnimationItemObject",
                 mode, overrideSetting)
ENGINE_CALLS(QuveloWorld::WorldAnimationItemObject, OnGet, OnReturn)
ENGINE_COMPONENT(QuveloWorld::WorldAttachItemObject, "QuveloWorld.WorldAttachItemObject",
                 attachObjectSetting)
ENGINE_CALLS(QuveloWorld::WorldAttachItemObject, OnReturn)
ENGINE_COMPONENT(QuveloWorld::WorldToggleByStateItemObject,
                 "QuveloWorld.WorldToggleByStateItemObject", arrFx, arrState)

namespace QuveloWorld {

void WorldAnimationItemObject::OnGet() {
    avatar_ = Object().GetAbove<AvatarOverrides>();
    if (!avatar_) return;
    for (const auto& setting : overrideSetting) avatar_->Add(setting);
    auto* character = avatar_->Object().Get<CharacterMovementBase>();
    if (character && mode == ANIMATION_MODE::ZOMBIE) character->Modify(walk_, {.speed = 0.7F});
}

void WorldAnimationItemObject::OnReturn() {
    // Comes before the check, so that the changed speed ends even when the avatar is already gone.
    walk_.Restart();
    if (!avatar_) return;
    for (const auto& setting : overrideSetting) avatar_->Remove(setting);
}

void WorldAttachItemObject::OnMounted(const std::string& itemKey) {
    hands_ = Object().GetAbove<AvatarHands>();
    if (hands_) hands_->LoadAttachItem(*this, itemKey, attachObjectSetting.Get());
}

void WorldAttachItemObject::OnReturn() {
    if (hands_) hands_->UnloadAttachItem(*this);
}

void WorldToggleByStateItemObject::OnFrame() {
    auto* states = Object().GetAbove<QuveloStateController>();
    // Without a state controller above, or with an empty arrState, this is false and the effects
    // are switched off.
    bool isShown = states && std::ranges::find(arrState, states->currState()) != arrState.end();
    for (const auto& effect : arrFx) {
        // Touches an effect only when its state differs, so one that is already shown isn't
        // switched on again each frame.
        if (effect && effect->Active() != isShown) effect->SetActive(isShown);
    }
}

}  // namespace QuveloWorld
