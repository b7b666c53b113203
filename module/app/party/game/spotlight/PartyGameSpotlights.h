#pragma once

#include <array>
#include <vector>

#include "engine/graphics/Light.h"
#include "module/app/party/game/GameProps.h"
#include "module/app/party/game/PartyGameBase.h"
#include "module/app/party/game/StateMachine.h"
#include "module/app/party/game/spotlight/Spotlight.h"
#include "module/app/party/game/spotlight/SpotlightMovement.h"
#include "module/app/party/screen/GameBaseView.h"

namespace QuveloParty {

/// Who stays out of the lights: they wander over a dark stage, and each moment in one costs points.
class PartyGameSpotlights : public PartyGameBase {
public:
    enum class State : int32_t { Init, Tip, Intro, Starting, Playing, GameOver, Finish, Result };

    /// Metres from which everybody comes down.
    static constexpr float PARACHUTE_HEIGHT = 7;
    /// Seconds.
    static constexpr double TIP_TIME = 3.3, INTRO_TIME = 2.5, START_TIME = 3;
    /// By then it is played, however slow a device was.
    static constexpr double FORCE_START_TIME = TIP_TIME + INTRO_TIME + START_TIME;

    engine::Shared<SpotlightSetting> setting;
    engine::Ref<engine::Light> generalLight;
    engine::Ref<engine::SceneObject> spotlightRoot;
    /// Boxes stand on some of its children.
    engine::Ref<engine::SceneObject> boxRoot;
    engine::Ref<QuveloWorld::QuveloWorldJoystick> joystick;
    /// Around the stage's middle, with the camera.
    engine::Ref<engine::SceneObject> view;
    engine::Ref<GameBaseView> fade;

    int Score(int slot) const { return playerScore_.at(size_t(slot)); }
    /// Seconds since the lights came on; below 0 before.
    double GamePlayTime() const { return ElapsedTimeSec() - FORCE_START_TIME; }
    int GetBonuseScore(int lastScore) const;

    void OnAwakePartyGame(const qwpb::DEPartyGameInfo& gameInfo) override;
    void OnEnterPartyGame(PlayerInfo& player) override;
    void OnEnterPlayer(PlayerInfo& player) override;
    void OnStartPartyGame() override { fsm_.SwitchTo(State::Tip); }
    void OnSyncPlayer(PlayerInfo& player, const qwpb::PlayerPartyGameInfo& state) override;
    void OnResultPlayer(PlayerInfo& player, const qwpb::PlayerPartyGameInfo& result) override;
    void OnResultPartyGame(const qwpb::DEPartyGameResult& result) override;
    void OnLeavePlayer(PlayerInfo& player) override;
    void OnDestroyPartyGame() override;
    void OnFrame() override;

protected:
    void OnReturned(double secondsAway) override;

private:
    // --- Phases
    void AddPhases();
    engine::Routine PlayInit();
    engine::Routine PlayTip();
    engine::Routine PlayIntro();
    engine::Routine PlayStart();
    engine::Routine PlayResult();
    void EnterPlaying();
    void UpdatePlaying();
    void EnterGameOver();
    void EnterFinish();

    // --- The course
    void InitBox();
    void InitSpotlights();
    std::vector<SpotlightPath> DrawPath(const std::vector<SpotlightPath>& starts,
                                        const std::vector<SpotlightPath>& normals);
    void UpdateSpotlights();

    // --- Players
    void InitQuvelo(PlayerInfo& player);
    static SpotlightCharacterMovementBase* MovementOf(const PlayerInfo& player);
    SpotlightCharacterMovementController* Controller() const;
    void SetPlayState(SpotlightCharacterMovementBase::PLAY_STATE state) const;
    /// Since they jumped, with or without parachutes.
    void Fall();
    void SetPlayingMode();
    void Release(PlayerInfo& player);
    /// As it was before the game.
    void ResetGameSettings();

    // --- Points
    void SetScore(int slot, int score);
    void OnSpotlight();
    void SyncScore();
    void SendEnd(int remainTime, int remainHP, int bonus);
    void ShowJoystick(bool show) const;
    /// The stage is long: a phone that is held wide sees it from its side.
    void TurnView() const;

    StateMachine<State> fsm_{*this};
    std::array<int, MAX_USER_COUNT> playerScore_{};
    std::vector<engine::Ref<Spotlight>> spotlightList_;
    int lastSyncIndex_ = 0;
    /// Where and when the free fall began.
    float fallingHeight_ = PARACHUTE_HEIGHT;
    double fallingTimestamp_ = 0;
    bool isOnGround_ = false;
    std::optional<engine::Color> prevAmbientColor_;
    GameProps props_;
    engine::Ref<engine::SceneObject> hit_;
    double nextHitEffect_ = 0;
};

}  // namespace QuveloParty
