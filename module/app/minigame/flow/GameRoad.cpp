/*
 * Leads one visit to the minigame from the check of its tables to the way out. `Travel` is the
 * main path: it asks for a match, waits until `TakeMatch` or an exit changes the phase, loads
 * rules, map and avatars and ends in `Play`. Server events, timers and the back key come in
 * between, and `phase_` tells each of them whether there is still something to do. Phases are
 * compared by their order, so a new one has to be put at its right place in the enum.
 */
#include "module/app/minigame/flow/GameRoad.h"

#include "engine/base/Log.h"
#include "engine/base/Record.h"
#include "engine/base/Time.h"
#include "engine/device/Input.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.Common/settings/NativePreference.h"
#include "module/QUVELO.Common/text/Localization.h"
#include "module/app/application/SceneChange.h"
#include "module/app/minigame/flow/MiniGame4ServiceManager.h"
#include "module/app/minigame/map/GameMap.h"
#include "module/app/minigame/net/Settings.h"
#include "module/app/minigame/player/Players.h"
#include "module/app/minigame/screen/UIMain.h"
#include "module/app/minigame/screen/UIManager.h"
#include "module/app/minigame/screen/UIMatching.h"
#include "module/app/popup/MessageBox.h"
#include "module/app/room-common/FailedCall.h"
#include "module/app/world-network/connection/CallFailure.h"

ENGINE_COMPONENT(MiniGame::GameRoad, "MiniGame.GameRoad")

namespace MiniGame {

using engine::Routine;

namespace {

/// Set while the scene is loaded once more.
const engine::HeldKey playAgain("game4PlayAgain");
constexpr const char* matchingScreen = "Prefab/MATCHING";

/// Seconds for loading them.
constexpr double mapPatience = 60;
constexpr double playersPatience = 25;

constexpr float gameStep = 0.03F;
constexpr float usualStep = 0.02F;

}  // namespace

void GameRoad::Init() {
    // This step holds for the whole engine, not only for this scene, so `Term` has to set the
    // usual one again.
    engine::Time::fixedStep = gameStep;
    userId_ = Settings::UserCode();
    auto* server = Find<IGameServer>();
    server->onMatch.Add(*this, [this](const MatchRoom& room) { TakeMatch(room); });
    // This event and the count of players both lead to `StartGame`, which acts only in `Ready`; so
    // they may come in any order, and more than once.
    server->onGameStart.Add(*this, [this](const GameStart& start) {
        if (start.state == GameStart::Start) StartGame();
    });
    // A bite may be told before the start.
    Find<Players>()->onCount.Add(*this, [this] { StartGame(); });
    server->onGameEvent.Add(*this, [this](const GameEvent& event) {
        if (event.type != GameEvent::Abort) return;
        // Called directly because `OnException` shows nothing once the game is `Over`, which `End`
        // makes it. `TipException` doesn't look at the phase.
        engine::Dispatcher::Start(TipException(Localization::Get("MINIGAME_ERROE_NET")), *this);
        End();
    });
    server->onResult.Add(*this, [this](const std::vector<BattleResult>&) { End(); });
    server->onFailed.Add(*this, [this](const std::string& why) { OnException(why); });
    engine::Watch(
        *this, engine::Input::BackKey,
        [this](bool isDown) {
            if (isDown) OnBackKeyDown();
        },
        engine::First::Skip);
}

void GameRoad::Begin() { engine::Dispatcher::Start(Travel(), *this); }

void GameRoad::Term() {
    engine::Time::fixedStep = usualStep;
    // The next scene's `Travel` reads this. It is 1 only after `ReloadScene`; every other way out
    // stores 0.
    NativePreference::SetInt(playAgain, isPlayAgain_ ? 1 : 0);
}

// --- The way into the game -------------------------------------------------------------------------

Routine GameRoad::Travel() {
    if (auto* screen = UIManager::CreateUI<UIMatching>(matchingScreen)) {
        screen->ExitMatchAction = [this] { ReturnToQuvelo(); };
    }
    const bool again = NativePreference::GetInt(playAgain) == 1;
    if (!again) {
        ShowStep(0, "MINIGAME_LOADING_DATA");
        auto tables = co_await MiniGame4ServiceManager::CheckVersion();
        if (!tables) OnException(tables.Error().text);
        // The user may have left while the tables were checked, and then no match may be asked for
        // any more. After a failure the popup of `OnException` leads home.
        if (!tables || phase_ != Phase::Matching) co_return;
    }
    ShowStep(1, "MINIGAME_MATCHING");
    Find<IGameServer>()->MatchPlayer(again);
    // `TakeMatch` ends this wait with `Loading`. Leaving or an aborted game ends it too, and then
    // nothing is loaded.
    co_await engine::Until([this] { return phase_ != Phase::Matching; });
    if (phase_ == Phase::Loading && co_await LoadGame()) Play();
}

engine::RoutineOf<bool> GameRoad::LoadGame() {
    ShowStep(2, "MINIGAME_LOADING_DATA");
    auto rules = co_await Find<IGameServer>()->GetGameInfo();
    // An answer that was only lost ends no game.
    using namespace VezeZurozu::Net;
    // Asked once more, and only if the answer got lost on its way; a real refusal would just be
    // repeated.
    if (!rules && IsLost(CallFailure(rules.Error())))
        rules = co_await Find<IGameServer>()->GetGameInfo();
    if (!rules) {
        OnException(rules.Error().text);
        co_return false;
    }
    gameConfig_ = *rules;
    // Features read the rules in this call, as `GameCountdown` does with `gameTime`, so they must
    // be stored before.
    Room().Tell(&GameFeature::OnMatched);

    ShowStep(3, "MINIGAME_LOADING_MAP");
    if (!co_await Load(Find<GameMap>()->Load(), mapPatience)) co_return false;
    ShowStep(4, "MINIGAME_LOADING_AVATAR");
    co_return co_await Load(Find<Players>()->Load(), playersPatience);
}

engine::RoutineOf<bool> GameRoad::Load(engine::Answer<> answer, double patience) {
    // The end is reckoned once, when the wait begins, and in real time. The map gets 60 seconds
    // and the avatars another 25 of their own.
    co_await engine::While([answer, until = engine::Time::Real() + patience] {
        return answer.Waiting() && engine::Time::Real() < until;
    });
    // What is loaded is of no use if the user has left or the game was aborted meanwhile. That is
    // false as well, but without an error.
    if (answer.Ready() && answer.Get()) co_return phase_ == Phase::Loading;
    // An answer that is there has failed and brings its own reason; one that isn't has used up its
    // time.
    OnException(answer.Ready() ? answer.Get().Error().text : "loading takes too long");
    co_return false;
}

void GameRoad::ShowStep(int number, const char* name) const {
    // Steps run from 0 to 4, so the check of the tables shows an empty bar and the avatars a full
    // one.
    constexpr int steps = 4;
    auto* screen = UIManager::CreateUI<UIMatching>(matchingScreen);
    if (screen) screen->UpdateLoadProgress(number, steps, Localization::Get(name));
}

void GameRoad::Play() {
    // Must come before the features are told and the zombies counted, because `StartGame` does
    // nothing in an earlier phase.
    phase_ = Phase::Ready;
    UIManager::DestoryUI(matchingScreen);
    UIManager::CreateUI<UIMain>("Prefab/MAINUI");
    Find<IGameServer>()->StartNetStreamListen();
    Room().Tell(&GameFeature::OnPlay);
    // Others may play already: heartbeats tell of bites while one loads.
    if (Find<Players>()->zombieCount() > 0) return StartGame();
    // The others may still load, as long as this device might have.
    constexpr double patience = mapPatience + playersPatience + 10;
    // Fires after 60 + 25 + 10 = 95 seconds and does nothing if the game has begun or ended by
    // then.
    engine::After(*this, patience, [this] {
        if (phase_ == Phase::Ready) OnException("nobody begins the game");
    });
}

// --- The match -------------------------------------------------------------------------------------

void GameRoad::TakeMatch(const MatchRoom& room) {
    if (phase_ > Phase::Loading) return;
    // The wish to play again is used up by the first answer, even an empty one. Otherwise a visit
    // after a crash would skip the check of the tables.
    NativePreference::SetInt(playAgain, 0);
    if (room.userList.empty()) {
        engine::Dispatcher::Start(ShowMatchFailMessageBox(), *this);
        return;
    }
    // A list without this user can't be played: no player in it would be the user's own.
    if (std::ranges::count(room.userList, userId_) == 0) return OnException("a match of others");
    room_ = room;
    phase_ = Phase::Loading;
}

Routine GameRoad::ShowMatchFailMessageBox() {
    constexpr double seconds = 2;
    engine::Ref box = MessageBox::ShowMessageBox(Localization::Get("MINIGAME_MATCH_FAILED"),
                                                 Localization::Get("MINIGAME_REENTER"));
    if (box) box->Open();
    co_await engine::Seconds(seconds);
    // The box may be gone by now, so the reference is checked a second time.
    if (box) box->Close();
    ReturnToQuvelo();
}

// --- The game --------------------------------------------------------------------------------------

void GameRoad::StartGame() {
    // A bite told while this device still loads is dropped here; `Play` makes up for it by looking
    // at the number of zombies.
    if (phase_ != Phase::Ready) return;
    phase_ = Phase::Playing;
    Room().Tell(&GameFeature::OnGameStart);
}

void GameRoad::End() {
    // Results told twice, or told after the user has left, don't tell the features again.
    if (phase_ >= Phase::Over) return;
    phase_ = Phase::Over;
    // The question whether to leave has lost its point, and its popup would stand in the way of
    // the result.
    if (question_) question_->Close();
    Room().Tell(&GameFeature::OnGameOver);
}

// --- The way out -----------------------------------------------------------------------------------

void GameRoad::OnBackKeyDown() {
    // The result has its own way.
    if (phase_ >= Phase::Over || Popup::PopupCount() > 0 || !engine::Input::TakeBackKey()) return;
    // While a match is sought nobody is asked; from `Loading` on the user has to confirm.
    if (phase_ == Phase::Matching) return ReturnToQuvelo();
    AskToLeave();
}

void GameRoad::AskToLeave() {
    question_ = MessageBox::ShowMessageBox(
        Localization::Get("QW_ALERT_WAIT"), Localization::Get("QW_Popup_Exit_Info"),
        Localization::Get("QW_Button_Exit"), Localization::Get("QW_COMMON_CONFIRM_CANCLE"));
    if (!question_) return;
    question_->OnPopupClosed()->Add(*this, [this] {
        if (!question_->isCanceled) ReturnToQuvelo();
    });
    question_->Open();
}

void GameRoad::ReturnToQuvelo() {
    if (phase_ == Phase::Leaving) return;
    // The new phase is set before anything else happens, so a second call returns above. The old
    // one decides whether there is a match to take back: in later phases the hall has nothing to
    // cancel.
    if (std::exchange(phase_, Phase::Leaving) == Phase::Matching) {
        Find<IGameServer>()->CancelMatch();
    }
    SceneChange::Onward("minigameunload");
}

void GameRoad::ReloadScene() {
    if (std::exchange(phase_, Phase::Leaving) == Phase::Leaving) return;
    // Only noted here; `Term` stores it for the next scene.
    isPlayAgain_ = true;
    SceneChange::Onward("minigamemain");
}

void GameRoad::OnException(const std::string& why) {
    engine::Log::Error("出现异常 : " + why);
    // With the result on the screen, an error must not push the user out, so it ends in the log.
    if (phase_ >= Phase::Over) return;
    engine::Dispatcher::Start(TipException(Localization::Get("COMMON_ERROR_NETWORK")), *this);
}

Routine GameRoad::TipException(std::string message) {
    // The mark is never taken back: the first error's popup leads home anyway, and later ones
    // would only pile up on it.
    if (std::exchange(isShowingError_, true)) co_return;
    co_await MessageBox::Ask(Localization::Get("QW_Popup_Download_Title"), std::move(message),
                             Localization::OK());
    ReturnToQuvelo();
}

}  // namespace MiniGame
