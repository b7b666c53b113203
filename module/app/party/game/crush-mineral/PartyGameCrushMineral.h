#pragma once

#include <array>
#include <deque>
#include <string>
#include <vector>

#include "engine/ui/Label.h"
#include "engine/ui/Mask.h"
#include "module/app/party/game/CameraSetting.h"
#include "module/app/party/game/GameProps.h"
#include "module/app/party/game/PartyGameBase.h"
#include "module/app/party/game/StateMachine.h"
#include "module/app/party/screen/GameBaseView.h"
#include "module/app/room-common/ElapsedTime.h"

namespace QuveloParty {

/// What the minerals' game is like. Lists go by the kind of mineral: 0 is broken with the left button, 1 with the right.
class PartyGameCrushMineralSetting : public engine::DataAsset {
public:
    int32_t playTimeInSecond = 20;
    /// Nothing can be hit so long after a miss.
    float penaltyTimeInSecond = 1;
    int32_t showBlockCount = 6;
    float shakeDuration = 0.3F;
    /// Metres.
    float shakeAmount = 0.03F;
    /// The bonus: `bonusVar1` for `bonusVar2` minerals, `bonusVar3` less for each that is missing.
    int32_t bonusVar1 = 100;
    int32_t bonusVar2 = 60;
    int32_t bonusVar3 = 2;
    engine::Shared<engine::MotionGraph> animator;
    std::vector<std::string> mineralNames;
    std::vector<std::string> mineralParticleNames;
    std::vector<std::string> mineralFailParticleNames;
    std::vector<std::string> mineralBeamNames;
    std::vector<std::string> mineralFinishParticleNames;
    std::string machineStartParticleName;
    std::string machineFailParticleName;
    std::string scoreFailParticleName;
};

/// Who breaks most minerals in time: the button that fits the lowest one breaks it, the other costs time. Everybody has
/// the same minerals.
class PartyGameCrushMineral : public PartyGameBase {
public:
    enum class GameState : int32_t {
        Loading,
        Tip,
        Intro,
        Starting,
        Playing,
        Waiting,
        Finish,
        Result
    };

    engine::Shared<PartyGameCrushMineralSetting> setting;
    engine::Ref<engine::Camera> gameCamera;
    CameraSetting defaultCameraSetting, playCameraSetting;
    /// The lowest mineral lies here; the others on it.
    engine::Ref<engine::SceneObject> mineralBlockSlot;
    engine::Ref<engine::Fade> playingGroup;
    engine::Ref<engine::SceneObject> buttons, score, crosshair;
    /// By the kind of mineral that they break.
    std::vector<engine::Ref<engine::SceneObject>> buttonList;
    engine::Ref<engine::Label> scoreText;
    /// Covers the view between the game's own cameras.
    engine::Ref<GameBaseView> gameFade;

    void OnClickLeft() { OnHandle(0); }
    void OnClickRight() { OnHandle(1); }
    int BreakCount() const { return breakCount_; }
    /// From the lowest one up.
    int KindAt(int place) const;

    void OnAwakePartyGame(const qwpb::DEPartyGameInfo& gameInfo) override;
    void OnEnterPartyGame(PlayerInfo& player) override;
    void OnEnterPlayer(PlayerInfo& player) override;
    void OnStartPartyGame() override { fsm_.SwitchTo(GameState::Tip); }
    void OnSyncPlayer(PlayerInfo& player, const qwpb::PlayerPartyGameInfo& state) override;
    void OnResultPlayer(PlayerInfo& player, const qwpb::PlayerPartyGameInfo& result) override;
    void OnResultPartyGame(const qwpb::DEPartyGameResult& result) override;
    void OnLeavePlayer(PlayerInfo& player) override;
    void OnDestroyPartyGame() override;
    void OnFrame() override { fsm_.Update(); }

private:
    using Blocks = std::deque<engine::Ref<engine::SceneObject>>;
    /// Effects of one kind of moment, by kind of mineral.
    using Effects = std::vector<engine::Ref<engine::SceneObject>>;
    static constexpr float BlockHeight = 0.19F;

    // --- Phases
    void AddPhases();
    engine::Routine PlayLoading();
    engine::Routine PlayTip();
    engine::Routine PlayIntro();
    engine::Routine PlayStarting();
    engine::Routine SendState();
    engine::Routine PlayFinish();
    engine::Routine PlayResult();
    void BeginPlaying();
    void UpdatePlaying();
    void EndIntro();

    // --- Rules
    void OnHandle(int kind);
    void Hit(int kind);
    void Miss(int kind);
    bool HasEnded();
    qwpb::PlayerPartyGameInfo State() const;

    // --- What is seen
    void TakeEffects(Effects& effects, const std::vector<std::string>& keys);
    void ShowEffect(const Effects& effects, int index, int place = 0) const;
    /// It came just now.
    void AddBlock(int kind, engine::SceneObject& block);
    void PushBlock(int kind);
    void PopBlock(int kind);
    void PlaceBlocks(float above = 0);
    void TakeGuns(PlayerInfo& player);
    void ShowControls(bool show);
    engine::Routine Shake(float seconds, float amount);
    void ShowPlayers(bool show) const;

    StateMachine<GameState> fsm_{*this};
    /// A ring, from which the lowest mineral is taken and into which the next one is drawn.
    std::vector<int> blocks_;
    size_t blockIndex_ = 0;
    int breakCount_ = 0;
    VezeZurozu::Net::ElapsedTime playTime_, penaltyTime_;
    std::deque<int> taps_;

    GameProps props_, minerals_;
    std::array<Blocks, 2> free_;
    Blocks stack_;
    Effects beams_, hits_, misses_, machine_;
    /// For each kind one at each place of the stack.
    Effects ends_;
    std::array<engine::Ref<engine::SceneObject>, 2> touches_;
    std::array<GameProps, MAX_USER_COUNT> guns_;
};

}  // namespace QuveloParty
