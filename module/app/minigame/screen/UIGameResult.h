#pragma once

#include <vector>

#include "engine/graphics/Texture.h"
#include "engine/scene/SceneObject.h"
#include "module/app/minigame/net/IGameServer.h"

namespace MiniGame {

struct GameResultContent {
    BattleResult mine;
    /// Those who are left.
    int humans = 0;
    /// What the user has collected.
    int coins = 0;
    /// The user's avatar.
    engine::Shared<engine::Texture> picture;
    /// One for each user.
    std::vector<BattleResult> all;
};

/// How the game ended, "Prefab/UIRESULT": first for the user, after a touch for everybody.
class UIGameResult : public engine::Component {
public:
    /// Null without its template.
    static UIGameResult* ShowGameResult(GameResultContent content);

    engine::Event<> ReturnToMainEvent;
    engine::Event<> PlayAgainEvent;
};

}  // namespace MiniGame
