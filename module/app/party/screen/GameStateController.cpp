/*
 * Keeps the party's state and turns events into what is on the screen. Init subscribes to changes
 * of players and switches, to results, voice and replay choices, and passes them on to the HUD,
 * the board, the log and the replay view. ChangeGameState swaps the lists of views and prepares
 * what the new state needs, such as the replay timeout or an empty board. The button handlers go
 * the other way, to the room or to `Rounds`, and don't set the state themselves. Games use the
 * last section for fade, tip, timer, scores and their result.
 */
#include "module/app/party/screen/GameStateController.h"

#include <algorithm>

#include "engine/base/Record.h"
#include "module/QUVELO.Common/sound/MusicManager.h"
#include "module/QUVELO.Common/text/Localization.h"
#include "module/app/party/game/PartyGameBase.h"
#include "module/app/party/game/PartySwitches.h"
#include "module/app/party/hub/PartyInterfaces.h"
#include "module/app/party/hub/Rounds.h"
#include "module/app/world-network/events/GameStateEvents.h"
#include "module/app/world/screen/WorldSystemPopup.h"

ENGINE_ENUM(QuveloParty::GameStateController::State, SEARCHING, COUNT_DOWN, READY, START,
            GAME_RESULT, RESULT, REPLAY, MAX)
ENGINE_COMPONENT(QuveloParty::GameStateController, "QuveloParty.GameStateController", searching,
                 countDown, ready, start, gameResult, result, replay, exit, hud, replayView, board,
                 log, searchText, fade, tip, tipText, timer, timeText, effects, gameResultView)
ENGINE_CALLS(QuveloParty::GameStateController, OnClickExit, OnClickReplay, OnClickMatch)

namespace QuveloParty {

// --- Where the party stands ------------------------------------------------------------------------

void GameStateController::Init() {
    PartySwitches::Now().showPlayerScore.OnChanged.Add(*this, [this](bool show) {
        if (hud) hud->ShowScoreArea(show);
    });
    PartyGamePlayerRegistry::OnAddPlayer().Add(*this, [this](PlayerInfo&) {
        bool isAlone = PartyGamePlayerRegistry::All().size() < 2;
        ShowSearch(isAlone);
        if (hud) hud->ShowPlayers();
        if (replayView) replayView->EnableReplayButton(!isAlone);
    });
    // The entry goes after everybody has heard of it.
    PartyGamePlayerRegistry::OnRemovePlayer().Add(*this, [this](PlayerInfo& player) {
        // The leaving player still counts here: 2 entries mean that one player remains, who then
        // waits alone and can't choose a replay.
        bool isLast = PartyGamePlayerRegistry::All().size() < 3;
        ShowSearch(isLast);
        if (replayView) {
            replayView->ShowReady(player.slotNo, false);
            if (isLast) replayView->EnableReplayButton(false);
        }
        if (hud) hud->HidePlayer(player.slotNo);
        if (board) board->ClearPlayer(player.slotNo);
    });
    if (auto* rounds = Find<Rounds>()) {
        rounds->onShowPartyGameResult.Add(*this, [this](const auto& ranks, bool isFinal) {
            if (board) board->SetResult(ranks, isFinal);
            // It would lie over the ranks.
            if (log && isFinal) log->Hide();
        });
    }
    if (auto* voice = Find<IPartyVoice>()) {
        voice->onSpeaking.Add(*this, [this](const std::string& user, bool speaks) {
            const PlayerInfo* player = PartyGamePlayerRegistry::Get(user);
            if (player && hud) hud->ShowVoice(player->slotNo, speaks);
        });
    }
    if (auto* chosen = Channel<Party::GameState_SelectToReplayEvent>()) {
        chosen->handler.Add(*this, [this](const std::string& user, auto) {
            const PlayerInfo* player = PartyGamePlayerRegistry::Get(user);
            if (player && replayView) replayView->ShowReady(player->slotNo, true);
        });
    }
}

const GameStateController::Views& GameStateController::ViewsOf(State state) const {
    static const Views none;
    // The order must follow State, whose value is the index: SEARCHING is 0, REPLAY 6, and MAX, 7,
    // leads to the empty list.
    const Views* views[] = {&searching,  &countDown, &ready,  &start,
                            &gameResult, &result,    &replay, &none};
    return *views[size_t(state)];
}

void GameStateController::ChangeGameState(State next) {
    // Set before any view or listener is called, so that GetCurrentState already gives the new
    // state to them. The same state again does nothing.
    State former = std::exchange(state_, next);
    if (former == next) return;
    const Views& shown = ViewsOf(next);
    for (const auto& view : ViewsOf(former)) {
        // A view listed for both states isn't hidden, and its Show below returns early, so it
        // stays without a break.
        if (view && std::ranges::find(shown, view) == shown.end()) view->Hide();
    }
    for (const auto& view : shown) {
        if (view) view->Show();
    }
    // Otherwise the text changes only when somebody joins or leaves.
    if (next == State::SEARCHING) ShowSearch(PartyGamePlayerRegistry::All().size() < 2);
    // A game's timer may still be on when the board comes or the user drops out.
    if (next == State::RESULT || next == State::MAX) ShowTime(std::nullopt);
    if (next == State::REPLAY) BeginReplay();
    // The ranks stay through RESULT and REPLAY, until a new search or countdown begins.
    if (board && (next == State::SEARCHING || next == State::COUNT_DOWN)) board->Clear();
    // Raised last, so listeners find the views already switched.
    onChangeState.Raise(former, next);
}

/// The server doesn't tell who comes late whether the others play or have just finished. Everybody is in the next round.
void GameStateController::ShowSearch(bool isAlone) {
    if (!searchText) return;
    searchText->text =
        Localization::Get(isAlone ? "QG_ChattingLog_PartyWaiting" : "QG_UI_NextRound");
}

void GameStateController::OnGameLoaded(PartyGameBase& game) {
    if (!hud) return;
    hud->ShowPlayers();
    // ShowPlayers leaves the score texts as they are, so those of the previous game are emptied
    // here.
    hud->ClearScores();
    hud->UpdateRound(game.roundIndex, game.roundCount);
    if (board) board->UpdateRound(game.roundIndex, game.roundCount);
}

void GameStateController::BeginReplay() {
    if (!replayView) return;
    replayView->EnableReplayButton(PartyGamePlayerRegistry::All().size() > 1);
    // Set anew on each entry into REPLAY, because the view's countdown takes the function out when
    // it calls it, and OnClickReplay clears it.
    replayView->onTimeout = [this] {
        // Who is about to leave, or to read why something failed, isn't led to others.
        if (!QuveloWorld::WorldBasePopup::FindActive<QuveloWorld::WorldSystemPopup>())
            OnClickMatch();
    };
}

void GameStateController::OnReplayChosen() {
    // An answer that arrives after the state has moved on must not touch the views. Hiding the
    // select area also stops the countdown.
    if (state_ != State::REPLAY) return;
    if (replayView) replayView->ShowSelectArea(false);
    if (exit) exit->Hide();
}

void GameStateController::OnClickExit() {
    if (auto* room = Find<IPartyRoom>()) room->AskToLeave();
}
void GameStateController::OnClickReplay() {
    // Who has chosen in time isn't led to others while the server's answer is on its way.
    if (replayView) replayView->onTimeout = nullptr;
    if (auto* rounds = Find<Rounds>()) rounds->OnSelectToReplay();
}
void GameStateController::OnClickMatch() {
    if (auto* room = Find<IPartyRoom>()) room->Restart();
}

// --- For games -------------------------------------------------------------------------------------

float GameStateController::Fade(bool show) {
    if (!fade) return 0;
    show ? fade->Show() : fade->Hide();
    // The fade has only begun when this returns; the caller learns how many seconds it takes, 0
    // without an animation.
    return fade->AnimationTime();
}

void GameStateController::ShowTip(const std::string& text) {
    if (!tip) return;
    // The old words stay in the label, so they can still be read while the tip goes away.
    if (text.empty()) return tip->Hide();
    if (tipText) tipText->text = text;
    tip->Show();
}

void GameStateController::ShowTime(std::optional<int> seconds) {
    // The same value again ends here, so a caller may pass the time as often as it likes and the
    // alarm still sounds once for each new number. The value is remembered even without a timer.
    if (std::exchange(seconds_, seconds) == seconds || !timer) return;
    timer->SetActive(seconds.has_value());
    if (!seconds || !timeText) return;
    // From 5 down to 0 the number turns red, sounds the alarm and pops; a negative one is shown
    // like any early one.
    bool isLate = *seconds >= 0 && *seconds <= 5;
    timeText->text = std::to_string(*seconds);
    timeText->color = isLate ? engine::Color{1, 0.36F, 0.42F, 1} : engine::Color{1, 1, 1, 1};
    if (!isLate) return;
    VezeZurozu::Audio::SoundManager::instance().Play("PartyGame/game_common_alarm");
    constexpr float larger = 0.5F, time = 0.4F;
    // The scale is 1.5 at share 0, 1.25 at 0.5 and 1 at the end. The label is tested in each step,
    // as it may be gone before the tween is over.
    QuveloTween::Tween(
        [text = timeText](float share) {
            if (text) text->Object().SetLocalScale(engine::Vector3(1 + larger * (1 - share)));
        },
        time, 0, EaseType::easeOutCubic);
}

void GameStateController::UpdateScore(int slot, const std::string& score) {
    if (hud) hud->UpdateScore(slot, score);
}
void GameStateController::ShowGameResult(const qwpb::DEPartyGameResult& ranks) {
    if (gameResultView) gameResultView->Show(ranks);
}
void GameStateController::HideGameResult() {
    if (gameResultView) gameResultView->Hide();
}

}  // namespace QuveloParty
