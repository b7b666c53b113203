#pragma once

#include <vector>

#include "engine/base/Json.h"
#include "engine/scene/Template.h"
#include "module/app/minigame/flow/GameFeature.h"
#include "module/app/minigame/player/MiniGame4PlayerBase.h"

namespace MiniGame {

/// All who play, and what the server tells of them.
class Players : public GameFeature {
public:
    engine::Shared<engine::Template> localPlayer;
    engine::Shared<engine::Template> remotePlayer;

    /// Everybody stands there afterwards. Whose avatar takes too long is dressed later.
    engine::Answer<> Load();
    /// Null when it isn't there.
    MiniGame4PlayerBase* Get(int userIndex) const;
    /// The first with the user's code.
    MiniGame4PlayerBase* GetMainPlayer() const;
    int Count() const { return int(players_.size()); }
    /// A player counts once, whichever message tells first.
    int zombieCount() const { return zombieCount_; }
    engine::Event<> onCount;

    void Init() override;
    void OnGameOver() override;

private:
    engine::RoutineOf<engine::Result<>> LoadAll();
    void Add(int userIndex, const engine::Json& record);
    static engine::Json Own(engine::Json record);
    void CountZombies(const MiniGame4PlayerBase& changed);
    void TellBite(const MiniGame4PlayerBase& bitten) const;

    std::vector<engine::Ref<MiniGame4PlayerBase>> players_;
    int zombieCount_ = 0;
    int dressed_ = 0;
};

}  // namespace MiniGame
