#pragma once

#include <map>
#include <optional>
#include <string>
#include <vector>

#include "engine/audio/Sound.h"
#include "engine/base/Answer.h"
#include "module/app/minigame/flow/GameFeature.h"
#include "module/app/minigame/net/IGameServer.h"
#include "module/app/room-common/PoolSlot.h"

namespace MiniGame {

/// The map that is played on, and what lies on it: items, coins and obstacles.
class GameMap : public GameFeature {
public:
    engine::Shared<engine::SoundClip> getGoldAudio;

    /// The one of the match. Its root has a `MiniGame4MapController` afterwards.
    virtual engine::Answer<> Load();
    /// A place of the table; none when that has no such number.
    std::optional<engine::Vector3> Point(int posId) const;

    void Init() override;

private:
    struct Thing {
        explicit Thing(ObjectPoolBase& pool) : body(pool), label(pool) {}
        VezeZurozu::Net::PoolSlot body;
        /// Hovers over it.
        VezeZurozu::Net::PoolSlot label;
    };
    engine::Answer<> LoadBuilt(const std::string& code);
    /// False without its model.
    bool Lay(Thing& thing, const std::string& model, engine::Vector3 place, float angle = 0);
    /// Hovers over a thing that lies there.
    static engine::SceneObject* Label(Thing& thing, const char* path, float height);

    void ShowItems(const std::vector<ItemInfo>& items);
    void ShowCoins(const std::vector<CoinOnMap>& coins);
    void ShowObstacles(const std::vector<ObstacleInfo>& obstacles);
    /// From the map into somebody's hand.
    void TakeItem(const std::vector<RoleState>& states);
    void TakeCoin(const GameEvent& event);
    static void EndCoin(const Thing& coin);
    /// -1 before the match.
    int UserIndex() const;

    std::map<std::string, Thing> items_;
    std::map<int, Thing> coins_;
    std::map<int, Thing> obstacles_;
};

}  // namespace MiniGame
