#pragma once

#include <string>

#include "module/app/world/activity/Activity.h"
#include "module/app/world/activity/ski-jump/SkiJumpStay.h"
#include "module/app/world/ranking/IRankings.h"

namespace QuveloWorld {

/// Players jump from a hill of the map, one after the other, and everybody watches. The room and the season rank them.
class SkiJump : public Activity, public IRankings {
public:
    void OnClickSkiJumpObject(const std::string& spot);

    // The user's own steps. The server tells everybody, and that goes on with the jump.
    void SendTakeOff(float score);
    /// `ending`: for statistics.
    void SendLanding(float score, WorldSkiJumpController::RESULT result, const char* ending);
    void SendEnd() { SendLeave(); }
    /// How a jump of the user ended: "success", "fail", "exit".
    static void Tell(const std::string& result);

    void Init() override;
    void OnPlayer(PlayerInfo& player) override;
    void OnAvatar(PlayerInfo& player) override;
    void OnPlayerReset(PlayerInfo& player) override;
    bool AskRoomRanking(Show show) override;
    std::string RoomTitle() const override { return "QW_Ranking_Room_SkiJump"; }

protected:
    void SendLeave() override;

private:
    static engine::Routine TellRecords(bool inWorld, bool inRoom);
    SkiJumpStay& BeginJump(const std::string& user, const std::string& spot, int64_t seed,
                           const std::string& ski);
};

}  // namespace QuveloWorld
