#pragma once

#include <memory>

#include "engine/rpc/Channel.h"
#include "module/app/minigame/flow/GameFeature.h"
#include "module/app/minigame/net/IGameServer.h"

namespace MiniGame {

/// The one who speaks with hall and game server. It never waits for either.
class Game4NetMgr : public GameFeature, public IGameServer {
public:
    Game4NetMgr();
    ~Game4NetMgr() override;

    void OnGameOver() override;
    /// A match that is still looked for is given up, a game that isn't over is ended at its server.
    void Term() override;

    void MatchPlayer(bool again) override;
    void CancelMatch() override;
    engine::Answer<GameConfig> GetGameInfo() override;
    void StartNetStreamListen() override;
    bool SendMoveData(const MoveInfo& move) override;
    void SendEmoji(int index) override;
    void HeartBeat(const MoveInfo& standing) override;
    engine::Answer<> UseItemEffect(const std::string& uuid) override;
    engine::Answer<> Follow(const std::string& userCode) override;
    void QuitGame() override;

private:
    struct Servers;
    std::unique_ptr<Servers> servers_;
};

}  // namespace MiniGame
