#pragma once

#include "module/app/room-common/PoolSlot.h"
#include "module/app/world/activity/Timer.h"
#include "module/app/world/activity/jump-tower/JumpGameUser.h"
#include "module/app/world/hub/WorldFeature.h"

namespace QuveloWorld {

/// What both jump maps have, the tower and the practice courses: the phone held sideways, falls, items that one wears,
/// and a clock.
class JumpGame : public PlayerFeature {
public:
    JumpGameUser user;

    /// Somebody has fallen off. The user goes on at the save point that counts, else at a free place of the map.
    static void JumpGameLocalRespawn(const std::string& user);
    /// The clock on the screen; null without a screen.
    static Game::Timer* Clock();
    /// For statistics: the region that the user has come to.
    static std::string Region();

    void Init() override;
    void OnMapLoaded() override;
    void Term() override;
    void OnPlayer(PlayerInfo& player) override;

private:
    static void ChangeItem(const std::string& user, const std::string& itemLevel);
    void ShowJump();

    PoolSlot jump_;
    /// The phone was turned for this map.
    bool isTurned_ = false;
};

}  // namespace QuveloWorld
