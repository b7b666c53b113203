#pragma once

#include <string>

#include "engine/animation/Humanoid.h"
#include "module/app/room-common/PoolSlot.h"

namespace QuveloWorld {

/// Stands on an item's model and tells where a player has it.
class WorldItemObject : public engine::Component {
public:
    /// At that bone. Otherwise below the avatar, or with `useWorld` where the avatar stood then.
    bool useBoneTransform = true;
    bool useWorld = false;
    engine::HumanBone container = engine::HumanBone::Spine;
    engine::Vector3 offset;
    /// Degrees.
    engine::Vector3 rotation;
};

/// The model of one item on a player, who must be there as long as this.
class ItemSlot {
public:
    /// By the resource of the item's row: "FX_SuperJump".
    void Show(const std::string& resource, engine::SceneObject& player);
    void Clear() { model_.Clear(); }

private:
    VezeZurozu::Net::PoolSlot model_;
};

}  // namespace QuveloWorld
