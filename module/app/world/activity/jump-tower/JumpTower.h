#pragma once

#include <functional>
#include <set>

#include "module/app/world/activity/jump-tower/JumpGameMap.h"
#include "module/app/world/room/WorldFeature.h"

namespace QuveloWorld {

/// The tower that the whole room climbs against the clock, round after round. The server announces each: a wait, then
/// the climb, on whose way up there are steps with coins.
class JumpTower : public PlayerFeature {
public:
    /// The user waits; stands at the start, the round has begun; climbs.
    enum class STATE : int32_t { INTER_MISSION, ON_GROUND, STARTED };
    /// The last seconds of a climb.
    static constexpr float ALARM_SEC = 10;

    STATE State() const { return state_; }
    bool IsSavePointOn() const { return round_.isSavePointOn; }
    /// Of this round.
    const std::set<int32_t>& ClearStep() const { return cleared_; }
    /// How high the coins hang that the user can still get, by step.
    std::map<int32_t, float> Coins() const { return map_.Coins(cleared_); }
    engine::Event<int32_t> OnStep;
    /// Who was at the top, in that order.
    const std::vector<std::string>& First() const { return first_; }
    engine::Event<> OnRank;

    /// The user has come to a step.
    void ReqClearJumpGame(int32_t step);
    /// Asks what the user has. `heard`: whether the server has told; else it is asked again later.
    void LoadUser(std::function<void(bool isKnown)> heard = {});

    void Init() override;
    void OnMapLoaded() override;
    void Term() override;
    void OnPlayer(PlayerInfo& player) override;
    void OnPlayerReset(PlayerInfo& player) override;

private:
    struct Round {
        /// By the server's clock.
        double start = 0;
        int32_t seconds = 0;
        int32_t level = 0;
        bool isSavePointOn = false;
    };

    void OnJumpGameRank(const std::string& user, int32_t rank);
    void OnJumpGameEnter(const qwpb::DETowerOfHell& told);
    void SetUp();
    float ElapsedTimeSec() const;
    void SetState(STATE state);

    engine::Routine TellToWait();
    engine::Routine Play();
    void Prepare();
    engine::Routine Wait();
    void OnJumpGamePlayGround();
    void OnStartJumpGame();
    void ShowAlarm();

    void OnCleared(int32_t step, const qwpb::ResClearTowerOfHell& told);
    /// Takes the value along: the answer is gone by then.
    engine::Routine RewardTop(qwpb::ResClearTowerOfHell told);
    engine::Routine RewardSeason(qwpb::ResGetTowerOfHell told);
    void ResetSavePoints() const;
    void Tell(const std::string& name, const std::string& value) const;
    void TellCoin(int64_t gain) const;

    Round round_;
    STATE state_ = STATE::INTER_MISSION;
    std::set<int32_t> cleared_;
    std::vector<std::string> first_;
    JumpGameMap map_;
    bool hasMap_ = false;
    /// The first round of a visit finds the user at the map's start already.
    bool wasPlayed_ = false;
    engine::RoutineHandle play_;
    engine::Connection landing_;
    PoolSlot ready_;
    PoolSlot alarm_;
};

}  // namespace QuveloWorld
