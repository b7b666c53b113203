#pragma once

#include <map>
#include <set>
#include <utility>
#include <vector>

#include "module/app/room-common/PoolSlot.h"

namespace QuveloWorld {

/// The tower's levels, of which one stands there in each round, and the coins on its steps.
class JumpGameMap {
public:
    /// Objects of the map: "Level (0)", "Level (1)" and so on.
    void FindLevels();
    size_t Levels() const { return levels_.size(); }
    /// The round's level, or the first one where there aren't so many; -1 without levels.
    int ValidLevel(int level) const;

    void Show(int level);
    /// Nobody climbs before the round begins: until `Open`, what stands there is on a layer that carries nobody.
    void Close();
    void Open();

    /// On all steps below the top that the user hasn't cleared yet.
    void PlaceCoins(const std::set<int32_t>& cleared);
    void TakeCoin(int32_t step);
    /// How high they hang, by step.
    std::map<int32_t, float> Coins(const std::set<int32_t>& cleared) const;

private:
    void ShowLift(bool isThere) const;

    std::vector<engine::Ref<engine::SceneObject>> levels_;
    int shown_ = -1;
    std::vector<std::pair<engine::Ref<engine::SceneObject>, int>> layers_;
    std::map<int32_t, VezeZurozu::Net::PoolSlot> coins_;
};

}  // namespace QuveloWorld
