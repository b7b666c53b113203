#pragma once

#include "module/app/world/area/WorldTriggerArea.h"

namespace QuveloWorld::Game {

/// Where a climb begins, in the tower as on the practice courses.
class JumpGameStartArea : public WorldTriggerArea {
public:
    /// The user has come there.
    static engine::Event<>& Entered();

protected:
    void OnTriggerAreaEnter(engine::Collider& other, PlayerInfo* player) override;
};

/// A step of the tower: whoever comes there is rewarded.
class JumpGameRewardPointArea : public WorldTriggerArea {
public:
    /// Of a row of `TowerOfHellPlayReward`. Without such a row nothing happens here.
    std::string playRewardKey;

    void OnStart() override;

protected:
    void OnTriggerAreaEnter(engine::Collider& other, PlayerInfo* player) override;

private:
    int32_t step_ = 0;
};

}  // namespace QuveloWorld::Game
