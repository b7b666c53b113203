/*
 * Declares the counting game with the parts its scene supplies and the state it keeps through one
 * play. The start and the ranks only switch fsm_, and each frame updates it; the work is done by
 * the functions that AddPhases ties to its states. phases_ and goalCount_ are settled when the
 * game awakes, while touchCount_ grows with the taps and currentPhase_ moves on with the buses.
 */
#pragma once

#include <array>
#include <vector>

#include "engine/ui/Label.h"
#include "engine/ui/Picture.h"
#include "module/app/party/game/CameraSetting.h"
#include "module/app/party/game/GameProps.h"
#include "module/app/party/game/PartyGameBase.h"
#include "module/app/party/game/StateMachine.h"
#include "module/app/party/game/visiter-alien/VisiterAlienResultPanel.h"
#include "module/app/party/game/visiter-alien/VisiterAlienSetting.h"
#include "module/app/party/screen/GameBaseView.h"
#include "module/app/room-common/ElapsedTime.h"

namespace QuveloParty {

/// Who counts best how many aliens sit in the buses that drive past, among dogs and penguins. Everybody sees the same
/// buses.
class VisiterAlien : public PartyGameBase {
public:
    // In the order in which a play goes through them. Playing comes once for each bus, and Finish
    // may follow early when the ranks arrive.
    enum class GameState : int32_t {
        Loading,
        Tip,
        Intro,
        Starting,
        Playing,
        Outro,
        Waiting,
        Finish,
        Result
    };
    // FillBus uses the values as indices into its list of passengers, so both must change
    // together.
    enum class eSeat : int32_t { Empty, Alien, Dog, Penguin };
    /// A bus, by seat.
    using Seats = std::vector<eSeat>;

    /// Shows how many buses have come.
    struct PhaseToggle {
        engine::Ref<engine::Picture> rect;
        engine::Ref<engine::Label> text;

        void Show(bool isOn) const;
    };

    engine::Shared<VisiterAlienSetting> setting;
    engine::Ref<engine::Camera> gameCamera;
    CameraSetting cameraSettingIntro, cameraSettingGame;
    /// Buses drive from one to the other.
    engine::Ref<engine::SceneObject> beginBusPostion, endBusPosition;
    engine::Ref<engine::SceneObject> transParentResource;
    engine::Ref<engine::SceneObject> btnCountUp;
    engine::Ref<engine::Label> countText;
    engine::Ref<engine::SceneObject> grpPhase;
    std::vector<PhaseToggle> phaseToggles;
    engine::Ref<GameBaseView> fade;
    engine::Ref<VisiterAlienResultPanel> uiResult;

    void OnClickCountUp();

    const std::vector<Seats>& Phases() const { return phases_; }
    // The follower is included.
    int GoalCount() const { return goalCount_; }
    bool HasFollower() const { return bExistFollower_; }

    void OnAwakePartyGame(const qwpb::DEPartyGameInfo& gameInfo) override;
    void OnEnterPartyGame(PlayerInfo& player) override;
    void OnEnterPlayer(PlayerInfo& player) override;
    void OnStartPartyGame() override { fsm_.SwitchTo(GameState::Tip); }
    void OnResultPlayer(PlayerInfo& player, const qwpb::PlayerPartyGameInfo& result) override;
    void OnResultPartyGame(const qwpb::DEPartyGameResult& result) override;
    void OnLeavePlayer(PlayerInfo& player) override;
    void OnDestroyPartyGame() override { fsm_.Shutdown(); }
    void OnFrame() override { fsm_.Update(); }

private:
    // --- Phases
    void AddPhases();
    engine::Routine PlayLoading();
    engine::Routine PlayTip();
    engine::Routine PlayIntro();
    engine::Routine PlayStarting();
    engine::Routine PlayOutro();
    engine::Routine PlayFollower();
    engine::Routine PlayFinish();
    engine::Routine PlayResult();
    void EndIntro();
    void BeginBus();
    void DriveBus();
    void EndBus();

    // --- The course
    void DrawCourse();
    Seats DrawSeats(const VisiterAlienSetting::Phase& phase);
    void TakeBus(size_t place, const Seats& seats);
    void FillBus(const engine::SceneObject& bus, const Seats& seats);
    /// Whether it has passed. One that still comes gets where it would be by then.
    bool MoveBus(const engine::Ref<engine::SceneObject>& bus, float speed);

    void ShowPlayers(bool show) const;
    void SetPhaseUI(int phase) const;
    void SendCount();

    StateMachine<GameState> fsm_{*this};
    std::vector<Seats> phases_;
    bool bExistFollower_ = false;
    int goalCount_ = 0;
    // Runs on over all buses and is not reset between them.
    int touchCount_ = 0;
    // Index into phases_, the setting's phases and buses_ alike. It stays at the last phase once
    // that bus is gone.
    size_t currentPhase_ = 0;
    // By slot, as whole counts and not as differences; 0 where no result came.
    std::array<int, MAX_USER_COUNT> resultCount_{};
    VezeZurozu::Net::ElapsedTime stopwatch_;
    // Whether the bus now on the road has been heard. Cleared for each one, the intro's included.
    bool bPlaySoundOneShot_ = false;

    /// One for each phase, and the one of the intro.
    std::vector<engine::Ref<engine::SceneObject>> buses_;
    // Empty until loaded, and follower_ for good when bExistFollower_ is false, so check before
    // use.
    engine::Ref<engine::SceneObject> follower_, touch_;
    std::array<engine::Ref<engine::SceneObject>, MAX_USER_COUNT> questions_;
    // visitors_ takes the buses, their passengers and the follower, props_ the question marks, the
    // touch effect and the sounds. PlayLoading waits for them one after the other, with
    // WithoutWhichThereIsNoGame for visitors_ alone.
    GameProps props_, visitors_;
};

}  // namespace QuveloParty
