#pragma once

#include <array>
#include <vector>

#include "engine/graphics/Camera.h"
#include "engine/ui/Button.h"
#include "module/app/party/game/GameProps.h"
#include "module/app/party/game/PartyGameBase.h"
#include "module/app/party/game/StateMachine.h"
#include "module/app/party/game/stop-watch/SplitScreen.h"
#include "module/app/party/game/stop-watch/StopWatchController.h"
#include "module/app/party/screen/GameBaseView.h"
#include "module/app/room-common/ElapsedTime.h"

namespace QuveloParty {

/// Who feels best how time passes: all watches run, two seconds later their displays are covered, and everybody stops
/// his own when the target seems to be reached.
class PartyGameStopWatch : public PartyGameBase {
public:
    enum class GameState : int32_t { Loading, Intro, Starting, Playing, Waiting, Result };

    /// Where a player's watch is held, and from where it is seen.
    struct PlayerPoints {
        engine::Ref<engine::SceneObject> gameCam, watch;
    };

    engine::Shared<engine::MotionGraph> stopwatchAnim;
    /// By slot.
    std::vector<PlayerPoints> playerPoints;
    engine::Ref<engine::Camera> gameCamara;
    engine::Ref<GameBaseView> targetTimePanel;
    /// While it is played, and with the result.
    std::vector<engine::Ref<engine::Label>> targetTimeTexts;
    engine::Ref<GameBaseView> stopButton;
    engine::Ref<engine::Button> button;
    engine::Ref<GameBaseView> cameraFade;
    engine::Ref<StopWatch::SplitScreen> splitScreen;
    /// Seconds until the displays are covered, and from then until a watch stops by itself.
    float sutterCloseDelay = 2;
    float forceStopWatch = 7;
    /// Of the target, in seconds; it is never `maxTime` itself.
    int32_t minTime = 6, maxTime = 9;

    void OnPushStopWatch();

    float TargetTime() const { return targetTime_; }
    static int GetBonusScore(float distance);
    /// Null before it has come.
    StopWatch::StopWatchController* WatchOf(int slot) const;

    void OnAwakePartyGame(const qwpb::DEPartyGameInfo& gameInfo) override;
    void OnEnterPartyGame(PlayerInfo& player) override;
    void OnEnterPlayer(PlayerInfo& player) override;
    void OnStartPartyGame() override;
    void OnSyncPlayer(PlayerInfo& player, const qwpb::PlayerPartyGameInfo& state) override;
    void OnResultPlayer(PlayerInfo& player, const qwpb::PlayerPartyGameInfo& result) override;
    void OnResultPartyGame(const qwpb::DEPartyGameResult& result) override;
    void OnLeavePlayer(PlayerInfo& player) override;
    void OnDestroyPartyGame() override { fsm_.Shutdown(); }
    void OnFrame() override { fsm_.Update(); }

private:
    struct Clocked {
        engine::Ref<engine::SceneObject> watch;
        bool isFail = false;
        /// His result came before this device began.
        std::optional<float> stoppedAt;
        GameProps props;
    };

    void AddPhases();
    engine::Routine PlayLoading();
    engine::Routine PlayIntro();
    engine::Routine PlayStarting();
    engine::Routine PlayPlaying();
    engine::Routine PlayResult();
    engine::Routine MoveCamera();

    void ShowWatches();
    void Stop(const PlayerInfo& player, const qwpb::PlayerPartyGameInfo& state);
    void SendTime(bool hasPressed);
    /// Ranks can come before everybody has stopped his.
    void StopLateWatches();

    StateMachine<GameState> fsm_{*this};
    float targetTime_ = 6;
    bool isActiveStopwatch_ = false;
    /// Since the watches began to run.
    VezeZurozu::Net::ElapsedTime playTime_;
    std::array<Clocked, MAX_USER_COUNT> players_;
    GameProps props_;
};

}  // namespace QuveloParty
