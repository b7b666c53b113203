#pragma once

#include <optional>
#include <vector>

#include "engine/scene/SceneObject.h"
#include "module/app/minigame/flow/MsConfigData.h"
#include "module/app/minigame/net/IGameServer.h"

namespace MiniGame {

/// What a player has, and what works on it, as the server tells. It stands beside the player's component.
class PlayerData : public engine::Component {
public:
    /// In the order of their icons: a new one takes the place that was freed last. Null for one without a row.
    std::vector<const ZombieEffectVOData*> GetAllBuff() const;
    std::optional<ItemInfo> pickUpItem() const;
    int CoinNumber() const;
    /// Any of these.
    engine::Event<> changed;

    void ClearAllBuf();
};

}  // namespace MiniGame
