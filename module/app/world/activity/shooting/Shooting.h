#pragma once

#include <string>

#include "module/app/world/activity/Activity.h"
#include "module/app/world/activity/shooting/ShootingStay.h"
#include "module/app/world/area/gift/WorldRewardObjectArea.h"
#include "module/app/world/ranking/IRankings.h"

namespace QuveloWorld {

/// Players shoot at targets at the booths of a range. Everybody sees who is at it and how many points they have.
class Shooting : public Activity, public IRankings, public IShootingReward {
public:
    void OnClickShootingObject(const std::string& place);
    /// The user has fired. The room hears of it, too, so a lost answer ends no game.
    void Report(int64_t score);
    /// A new game at the same booth.
    void Retry();
    /// What the points of all games have brought.
    void OnClickShootingReward() override;

    bool AskRoomRanking(Show show) override;
    std::string RoomTitle() const override { return "QW_Ranking_Room_Shooting"; }

    void Init() override;
    void Term() override;
    void OnMapLoaded() override { AskRecords(); }
    void OnRoomReentered() override { AskRecords(); }
    void OnPlayer(PlayerInfo& player) override;
    void OnAvatar(PlayerInfo& player) override;

protected:
    void SendLeave() override;

private:
    /// The boards show who was best.
    void AskRecords();
    engine::Routine Enter(std::string place);
    engine::Routine AskRetry();
    void OnSetShootingObject(const std::string& user, const qwpb::DESetShootingRange& told);
    void OnShooting(const std::string& user, const qwpb::DEShooting& told);
    void OnEndShooting(const std::string& user, const qwpb::DEExitShootingRange& told);
    void OnAnswer(const qwpb::ResShooting& answer);
    engine::Routine TellShot(int64_t score);

    engine::RoutineHandle asking_;
    /// What the room was told of the user's last shot.
    std::shared_ptr<const qwpb::DEShooting> told_;
};

}  // namespace QuveloWorld
