#pragma once

#include "engine/scene/SceneObject.h"
#include "module/app/world/movement/Movement.h"
#include "module/app/world/room/IItems.h"

namespace QuveloWorld {

/// What is seen of a player's jumps: the dust of a landing, and the items that one flies with.
class JumpEffects : public engine::Component {
public:
    void OnCreate() override;

private:
    void OnJump(JUMP_STATE before, JUMP_STATE now);
    void ShowLanding(bool hasLanded, JUMP_STATE now) const;
    void ShowItem(JUMP_STATE state) const;
    /// Of the item of that kind that is at work on the player; "" for none.
    std::string ResourceOf(ITEM_TYPE type) const;
};

}  // namespace QuveloWorld
