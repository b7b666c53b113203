#pragma once

#include <string>
#include <vector>

#include "engine/ui/Label.h"
#include "module/app/party/game/IGameScreen.h"
#include "module/app/party/hub/PartyFeature.h"
#include "module/app/party/screen/GameResultView.h"
#include "module/app/party/screen/PartyHUDView.h"
#include "module/app/party/screen/PartyReplayView.h"
#include "module/app/party/screen/PartyResultView.h"

namespace QuveloParty {

/// Where the party stands, the views for it, and what games show on the whole screen.
class GameStateController : public PartyFeature, public IGameScreen {
public:
    enum class State : int32_t {
        SEARCHING,
        COUNT_DOWN,
        /// The next game is on its way.
        READY,
        /// It is played.
        START,
        /// It shows how it ended.
        GAME_RESULT,
        /// The party's board.
        RESULT,
        REPLAY,
        /// The user isn't in it, or not any more.
        MAX
    };
    using Views = std::vector<engine::Ref<GameBaseView>>;

    /// What is seen in each state; nobody else shows or hides it.
    Views searching, countDown, ready, start, gameResult, result, replay;
    /// Among them.
    engine::Ref<GameBaseView> exit;
    engine::Ref<PartyHUDView> hud;
    engine::Ref<PartyReplayView> replayView;
    engine::Ref<PartyResultView> board;
    engine::Ref<GameBaseView> log;
    /// What comes next for who waits.
    engine::Ref<engine::Label> searchText;

    engine::Ref<GameBaseView> fade;
    engine::Ref<GameBaseView> tip;
    engine::Ref<engine::Label> tipText;
    engine::Ref<engine::SceneObject> timer;
    engine::Ref<engine::Label> timeText;
    /// Where effects on the whole screen stand.
    engine::Ref<engine::SceneObject> effects;
    engine::Ref<GameResultView> gameResultView;

    /// The former and the new one.
    engine::Event<State, State> onChangeState;
    /// Only `Rounds` calls it.
    void ChangeGameState(State next);
    State GetCurrentState() const { return state_; }
    /// The way out is open.
    bool MayExit() const { return exit && exit->IsShown(); }
    /// The server knows that the user stays.
    void OnReplayChosen();

    // What the buttons call.
    void OnClickExit();
    void OnClickReplay();
    void OnClickMatch();

    void Init() override;
    void OnGameLoaded(PartyGameBase& game) override;

    // --- For games

    float Fade(bool show) override;
    void ShowTip(const std::string& text) override;
    void ShowTime(std::optional<int> seconds) override;
    void UpdateScore(int slot, const std::string& score) override;
    void ShowGameResult(const qwpb::DEPartyGameResult& result) override;
    void HideGameResult() override;
    engine::SceneObject& Root() override { return effects ? *effects : Object(); }

private:
    const Views& ViewsOf(State state) const;
    void ShowSearch(bool isAlone);
    void BeginReplay();

    State state_ = State::MAX;
    std::optional<int> seconds_;
};

}  // namespace QuveloParty
