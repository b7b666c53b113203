#pragma once

#include <string>
#include <vector>

#include "engine/animation/Humanoid.h"
#include "engine/scene/DataAsset.h"
#include "module/app/room-common/AvatarContainer.h"
#include "module/app/room-common/PoolSlot.h"

namespace QuveloWorld::Game {

/// How an item of jump maps is worn.
class JumpGameItemSetting : public engine::DataAsset {
public:
    /// Its own, and its object's in the common pool.
    std::string key;
    engine::HumanBone bone{};
    engine::Vector3 position;
    /// Degrees.
    engine::Vector3 rotation;
};

/// All of them.
class JumpGameItemRegistry : public engine::DataAsset {
public:
    std::vector<engine::Shared<JumpGameItemSetting>> items;

    /// Null for an unknown one.
    static engine::Shared<JumpGameItemSetting> Get(std::string_view key);
};

/// The item that a player has on in jump maps, and what it does to the jumps.
class JumpGameItem : public engine::Component, public VezeZurozu::Net::AvatarPart {
public:
    /// A level of an item, as `TowerOfHellItem` has it; "" for none.
    void Apply(const std::string& itemLevel);
    const std::string& ItemLevel() const { return itemLevel_; }

    void OnAvatarBound(VezeZurozu::Net::AvatarContainer& container) override;
    void OnAvatarUnbound(VezeZurozu::Net::AvatarContainer& container) override;

private:
    void ChangeJumps() const;

    std::string itemLevel_;
    VezeZurozu::Net::PoolSlot model_;
};

}  // namespace QuveloWorld::Game
