#pragma once

#include "module/app/master-data/TowerOfHell.h"
#include "module/app/room-common/OneCall.h"
#include "module/app/room-common/PoolSlot.h"
#include "module/app/world/activity/Timer.h"
#include "module/app/world/activity/jump-tower/JumpGameUser.h"
#include "module/app/world/room/WorldFeature.h"

namespace QuveloWorld {

/// What both jump maps have, the tower and the practice courses: the phone held sideways, falls, items that one wears,
/// and a clock.
class JumpGame : public PlayerFeature {
public:
    JumpGameUser user;
    /// Puts something on or off. Its answer counts also when nobody looks any more.
    OneCall shopping;
    /// Another item is owned or worn.
    engine::Event<> OnItems;
    /// An answer that may have changed what the user owns was lost: it is asked anew.
    engine::Event<> OnDoubt;
    /// The map is there.
    engine::Event<> OnMap;
    void SetItems(std::vector<std::string> items, int64_t coins);
    /// How often the server has told them.
    int TimesTold() const { return timesTold_; }
    /// At the level that the user has; null for what isn't owned.
    MasterData::TowerOfHellItem::Found Owned(std::string_view itemId) const;
    /// The level of the item that the user has on; "" for none.
    static std::string Worn();
    static void Wear(const std::string& itemLevel);

    /// Somebody has fallen off. The user goes on at the save point that counts, else at a free place of the map.
    static void JumpGameLocalRespawn(const std::string& user);
    /// The clock on the screen; null without a screen.
    static Game::Timer* Clock();
    /// A button of the HUD, also while it is hidden; null without one.
    static engine::SceneObject* Button(std::string_view name);
    /// For statistics: the region that the user has come to.
    static std::string Region();

    void Init() override;
    void OnMapLoaded() override;
    void Term() override;
    void OnPlayer(PlayerInfo& player) override;

private:
    static void Put(const std::string& user, const std::string& itemLevel);
    void ChangeItem(const std::string& user, const std::string& itemLevel) const;
    void ShowJump();

    int timesTold_ = 0;
    PoolSlot jump_;
    /// The phone was turned for this map.
    bool isTurned_ = false;
};

}  // namespace QuveloWorld
