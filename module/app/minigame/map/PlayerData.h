#pragma once

#include <map>
#include <memory>
#include <optional>
#include <vector>

#include "engine/base/PlaceMap.h"
#include "engine/scene/SceneObject.h"
#include "module/app/minigame/flow/MsConfigData.h"
#include "module/app/minigame/net/IGameServer.h"
#include "module/app/room-common/PoolSlot.h"

namespace MiniGame {

/// A player on whom things work: the component beside `PlayerData`.
class IBuffed {
public:
    virtual ~IBuffed() = default;
    /// Among the match's users.
    virtual int Index() const = 0;
    virtual bool IsLocal() const = 0;
    /// Below 0: slower.
    virtual void SpeedUp(float metresPerSecond, float duration) = 0;
    virtual void Cloaking(bool cloaking) = 0;
};

/// What a player has, and what works on it, as the server tells. It stands beside the player's component.
class PlayerData : public engine::Component {
public:
    /// In the order of their icons: a new one takes the place that was freed last. Null for one without a row.
    std::vector<const ZombieEffectVOData*> GetAllBuff() const;
    std::optional<ItemInfo> pickUpItem() const { return item_; }
    int CoinNumber() const { return coins_; }
    /// Any of these.
    engine::Event<> changed;

    /// It is gone once the server has agreed.
    void UseItem();
    void ClearAllBuf();

    void OnStart() override;
    void OnFrame() override;

private:
    struct Buff {
        const ZombieEffectVOData* row = nullptr;
        int64_t expireTime = 0;
        float passTime = 0;
        VezeZurozu::Net::PoolSlot effect;
    };
    void Take(const RoleState& state);
    bool TakeBuffs(const std::vector<BuffInfo>& told);
    void Begin(Buff& buff);
    void End(int id);
    void ShowEffects() const;

    engine::PlaceMap<int, std::shared_ptr<Buff>> buffs_;
    /// When those expire by the server's clock that have ended.
    std::map<int, int64_t> over_;
    std::optional<ItemInfo> item_;
    int coins_ = 0;
};

}  // namespace MiniGame
