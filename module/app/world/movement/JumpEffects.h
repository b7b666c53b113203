#pragma once

#include "module/app/room-common/AvatarContainer.h"
#include "module/app/world/item/IItems.h"
#include "module/app/world/item/WorldItemObject.h"
#include "module/app/world/movement/Movement.h"

namespace QuveloWorld {

/// What is seen of a player's jumps: the dust of a landing, and the items that one flies with.
class JumpEffects : public engine::Component, public VezeZurozu::Net::AvatarPart {
public:
    void OnCreate() override;
    void OnAvatarBound(VezeZurozu::Net::AvatarContainer& container) override;
    void OnAvatarUnbound(VezeZurozu::Net::AvatarContainer& container) override;

private:
    void OnJump(JUMP_STATE before, JUMP_STATE now);
    void ShowLanding(bool hasLanded, JUMP_STATE now) const;
    void ShowItem(JUMP_STATE state);
    /// Of the item of that kind that is at work on the player; "" for none.
    std::string ResourceOf(ITEM_TYPE type) const;

    ItemSlot item_;
};

}  // namespace QuveloWorld
