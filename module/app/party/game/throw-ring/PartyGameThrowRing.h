#pragma once

#include <array>
#include <vector>

#include "engine/ui/Picture.h"
#include "module/app/party/game/AddScorePanel.h"
#include "module/app/party/game/GameProps.h"
#include "module/app/party/game/PartyGameBase.h"
#include "module/app/party/game/StateMachine.h"
#include "module/app/party/game/throw-ring/ScorePanel.h"
#include "module/app/party/screen/GameBaseView.h"
#include "module/app/room-common/ElapsedTime.h"

namespace QuveloParty {

/// What the sticks may be worth: in each round one of its sets counts.
class PartyGameThrowRingSocreTable : public engine::DataAsset {
public:
    struct ScoreSet {
        int32_t score_0 = 0, score_1 = 0, score_2 = 0, score_3 = 0;

        /// 0 for a stick that there isn't.
        int GetScore(int index) const;
    };
    std::vector<ScoreSet> round_1, round_2, round_3, round_4, round_5;
};

/// Everybody throws a ring at one of four sticks, chosen in secret: it counts only for who is alone there. After five
/// rounds 33 points are best.
class PartyGameThrowRing : public PartyGameBase {
public:
    enum class GameState : int32_t { Loading, Opening, Choosing, Throwing, Waiting, Result };
    using ScoreSet = PartyGameThrowRingSocreTable::ScoreSet;

    static constexpr int maxRound = 5;
    /// Seconds to choose.
    static constexpr float chooseTime = 7;

    engine::Shared<engine::MotionGraph> throwAnim;
    engine::Shared<PartyGameThrowRingSocreTable> scoreTable;
    /// The sticks.
    std::vector<engine::Ref<engine::SceneObject>> candyGaolPoints;
    std::vector<engine::Ref<ThrowRing::ScorePanel>> pointPanels;
    /// Over the players, by slot.
    std::vector<engine::Ref<AddScorePanel>> addScorePanels;
    engine::Ref<engine::SceneObject> tableObject;
    engine::Ref<engine::Label> timer;
    /// One for each round that is left.
    engine::Ref<engine::SceneObject> lifePanel;
    std::vector<engine::Ref<engine::Picture>> lifeIcons;
    engine::Ref<GameBaseView> cameraFade;

    void OnSelectCard(int index);

    int CurrentRound() const { return currentRound_; }
    const std::array<ScoreSet, maxRound>& ScoreSets() const { return scoreSets_; }
    int Score(int slot) const { return players_.at(size_t(slot)).gameScore; }

    void OnAwakePartyGame(const qwpb::DEPartyGameInfo& gameInfo) override;
    void OnEnterPartyGame(PlayerInfo& player) override;
    void OnEnterPlayer(PlayerInfo& player) override;
    void OnStartPartyGame() override { fsm_.SwitchTo(GameState::Opening); }
    void OnSyncPlayer(PlayerInfo& player, const qwpb::PlayerPartyGameInfo& state) override;
    void OnSyncRound(const qwpb::DEPartyGameInGameRoundInfo& round) override;
    void OnResultPartyGame(const qwpb::DEPartyGameResult& result) override;
    void OnLeavePlayer(PlayerInfo& player) override;
    void OnDestroyPartyGame() override;
    void OnFrame() override { fsm_.Update(); }

private:
    /// How somebody stands, and his rings.
    struct Thrower {
        /// The stick of this round; -1 for none.
        int selectedIndex = -1;
        bool isSuccess = false;
        int gameScore = 0;
        int deltaScore = 0;
        engine::Ref<engine::SceneObject> ring, thrownRing, crush;
        GameProps props;
    };

    void AddPhases();
    engine::Routine PlayLoading();
    engine::Routine PlayOpening();
    engine::Routine PlayThrows();
    engine::Routine PlayResult();
    /// Of one player, until the ring has arrived.
    engine::Routine Throw(int slot, bool sounds);
    void EndThrows();
    void InitRound();
    void UpdateTimer();
    void Arrive(const PlayerInfo& player);

    const ScoreSet& Values() const { return scoreSets_.at(size_t(currentRound_ - 1)); }
    void SetSelectedCount();
    void SendChoice(int index);
    void SendScore();
    void ShowLife(int count) const;
    static void PlayAny(const PlayerInfo& player, const char* one, const char* other);

    StateMachine<GameState> fsm_{*this};
    std::array<ScoreSet, maxRound> scoreSets_{};
    std::array<Thrower, MAX_USER_COUNT> players_;
    std::array<engine::RoutineHandle, MAX_USER_COUNT> throws_;
    int currentRound_ = 0;
    bool isSelectedCard_ = true;
    VezeZurozu::Net::ElapsedTime choosing_;
    bool isPlayedCrashSound_ = false;
    bool isPlayedSuccessSound_ = false;
    GameProps props_;
};

}  // namespace QuveloParty
