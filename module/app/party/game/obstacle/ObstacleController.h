#pragma once

#include <array>
#include <string>
#include <vector>

#include "engine/animation/ClipPlayer.h"
#include "engine/ui/Picture.h"
#include "module/app/party/game/AddScorePanel.h"
#include "module/app/party/game/GameProps.h"
#include "module/app/party/game/PartyGameBase.h"
#include "module/app/party/game/StateMachine.h"
#include "module/app/party/game/obstacle/ObstacleCourse.h"
#include "module/app/party/screen/GameBaseView.h"

namespace QuveloParty {

/// Who gets past most obstacles: one after the other comes at the players, to be jumped over or to bend for. Everybody
/// has the same course, and each device judges its own user.
class ObstacleController : public PartyGameBase {
public:
    enum class GameState : int32_t { Loading, Tip, Starting, Playing, Waiting, Result };

    /// How fast the course begins, and how much of that each obstacle adds; drawn.
    float defaultVelocityMin = 0.8F, defaultVelocityMax = 1;
    float maximumVelocity = 2;
    float accelConstantMin = 0.05F, accelConstantMax = 0.1F;
    /// Seconds, as the next two: of the game, before each obstacle, and of a tick at speed 1.
    int32_t duration = 30;
    float delay = 0.5F;
    float defaultTickInterval = 0.1F;
    /// The bonus: `bonusVar1` for `bonusVar2` points, `bonusVar3` less for each that is missing.
    int32_t bonusVar1 = 50, bonusVar2 = 15, bonusVar3 = 4;

    engine::Shared<engine::MotionGraph> animatorController;
    /// What comes, with the clips "obstacle1" to jump over and "obstacle2" to bend for.
    engine::Ref<engine::ClipPlayer> noteContainer;
    engine::Ref<engine::SceneObject> woodCrashParticle;
    engine::Ref<engine::SceneObject> heartGroup, buttonGroup;
    std::vector<engine::Ref<engine::Picture>> hearts;
    /// Over the user.
    engine::Ref<engine::SceneObject> over;
    engine::Ref<AddScorePanel> scorePanel;
    engine::Ref<engine::SceneObject> loseLifeGroup;
    /// Covers the view, and darkens it for who is out.
    engine::Ref<GameBaseView> fade, dim;

    void OnClickJump() { Act(ObstacleNote::TYPE::JUMP); }
    void OnClickBend() { Act(ObstacleNote::TYPE::BEND); }

    const ObstacleNote& Note() const { return note_; }
    const ObstacleLocalPlayer& Player() const { return player_; }
    float Velocity() const { return currentVelocity_; }
    int GetBonus() const;

    void OnAwakePartyGame(const qwpb::DEPartyGameInfo& gameInfo) override;
    void OnEnterPartyGame(PlayerInfo& player) override;
    void OnEnterPlayer(PlayerInfo& player) override;
    void OnStartPartyGame() override { fsm_.SwitchTo(GameState::Tip); }
    void OnSyncPlayer(PlayerInfo& player, const qwpb::PlayerPartyGameInfo& state) override;
    void OnResultPartyGame(const qwpb::DEPartyGameResult& result) override;
    void OnLeavePlayer(PlayerInfo& player) override;
    void OnDestroyPartyGame() override;
    void OnFrame() override { fsm_.Update(); }

protected:
    void OnReturned(double secondsAway) override;

private:
    /// What is seen of somebody.
    struct Display {
        ObstaclePlayer player;
        engine::Ref<engine::SceneObject> crash, out;
        GameProps props;
    };

    // --- Phases
    void AddPhases();
    engine::Routine PlayLoading();
    engine::Routine PlayTip();
    engine::Routine PlayStarting();
    engine::Routine PlayResult();
    void BeginPlaying();
    void UpdatePlaying();

    // --- The course
    void Tick();
    void DoNote();
    void FinishNote();
    void StartNote(ObstacleNote::TYPE type);
    void OnStoneCrash() const;

    // --- Players
    Display& DisplayOf(const PlayerInfo& player) { return displays_.at(size_t(player.slotNo)); }
    void Act(ObstacleNote::TYPE type);
    void Crash();
    void ShowCrash(const PlayerInfo& player);
    void ShowOut(const PlayerInfo& player);
    void ShowPlayers(bool show) const;
    static void UndateAnimationSpeed(const PlayerInfo& player, float speed);
    void UpdateHeartColor() const;

    qwpb::PlayerPartyGameInfo State() const;
    void SendEvent(const char* key);
    void SendEnd();

    StateMachine<GameState> fsm_{*this};
    ObstacleNote note_;
    ObstacleLocalPlayer player_;
    float delayTime_ = 0;
    float elapsedTime_ = 0;
    float currentTickInterval_ = 0;
    double nextTick_ = 0;
    float defaultVelocity_ = 1;
    float currentVelocity_ = 1;

    GameProps props_;
    std::array<Display, MAX_USER_COUNT> displays_;
};

}  // namespace QuveloParty
