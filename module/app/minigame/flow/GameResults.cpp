/*
 * Shows the result screen when the server tells the results, and leads from there home or into
 * another game. `GameRoad` hears the same event and ends the game by itself, so here it is only
 * needed for the ways out.
 */
#include "module/app/minigame/flow/GameResults.h"

#include "engine/base/Record.h"
#include "engine/scene/Scenes.h"
#include "module/QUVELO.Common/text/Localization.h"
#include "module/QUVELO.GUI/screen/Toast.h"
#include "module/app/minigame/flow/GameRoad.h"
#include "module/app/minigame/player/Players.h"
#include "module/app/minigame/screen/UIGameResult.h"
#include "module/app/minigame/screen/UIManager.h"

ENGINE_COMPONENT(MiniGame::GameResults, "MiniGame.GameResults")

namespace MiniGame {

void GameResults::Init() {
    Find<IGameServer>()->onResult.Add(
        *this, [this](const std::vector<BattleResult>& results) { Show(results); });
}

void GameResults::Show(const std::vector<BattleResult>& results) {
    // Told again: the user has read on by now.
    if (engine::Scenes::First<UIGameResult>()) return;
    const auto* players = Find<Players>();
    auto* road = Find<GameRoad>();
    auto* me = players->GetMainPlayer();
    if (!me) return;
    // The results are in the order of the players' indices; `at` throws if there are fewer than
    // that.
    const BattleResult& mine = results.at(size_t(me->UserIndex));
    auto* data = me->Object().Get<PlayerData>();
    if (data) data->ClearAllBuf();
    if (mine.coinLimit) {
        Toast::Show(Toast::Type::Warning, Localization::Get("MINIGAME4_MAXREWARD"));
    }
    auto* screen =
        UIGameResult::ShowGameResult({.mine = mine,
                                      .humans = players->Count() - players->zombieCount(),
                                      .coins = data ? data->CoinNumber() : 0,
                                      .picture = me->InitCamera(),
                                      .all = results});
    // Without the screen there are no buttons to leave by, so the road leads home at once.
    if (!screen) return road->ReturnToQuvelo();
    UIManager::ClearPool();
    screen->ReturnToMainEvent.Add(*this, [this, road] {
        // `ReturnToQuvelo` only takes back a match that is still sought, so the server is told
        // here that the user quits.
        road->ReturnToQuvelo();
        Find<IGameServer>()->QuitGame();
    });
    screen->PlayAgainEvent.Add(*this, [road] { road->ReloadScene(); });
}

}  // namespace MiniGame
