#pragma once

#include <string>

#include "module/app/minigame/flow/GameFeature.h"
#include "module/app/minigame/net/IGameServer.h"

class MessageBox;

namespace MiniGame {

/// Leads from the match through loading and the game to the way home.
class GameRoad : public GameFeature {
public:
    enum class Phase : uint8_t { Matching, Loading, Ready, Playing, Over, Leaving };

    Phase phase() const { return phase_; }
    /// The user's code; that of the settings for who has none.
    const std::string& userId() const { return userId_; }
    /// This and the rules are there from `OnMatched` on.
    const MatchRoom& room() const { return room_; }
    const GameConfig& gameConfig() const { return gameConfig_; }

    /// Home, from any phase, once; whatever is under way at the servers is ended.
    void ReturnToQuvelo();
    /// Once more: without the check of the tables, and the hall is told so.
    void ReloadScene();
    /// A line in the log; the first one shows the popup that leads home, unless the result stands.
    void OnException(const std::string& why);

    void Init() override;
    void Begin() override;
    void Term() override;

private:
    engine::Routine Travel();
    /// False when something is missing; the user knows it by then.
    engine::RoutineOf<bool> LoadGame();
    /// The same for one step of it.
    engine::RoutineOf<bool> Load(engine::Answer<> answer, double patience);
    void ShowStep(int number, const char* name) const;
    void Play();

    void OnBackKeyDown();
    void AskToLeave();
    void TakeMatch(const MatchRoom& room);
    engine::Routine ShowMatchFailMessageBox();
    void StartGame();
    void End();
    engine::Routine TipException(std::string message);

    Phase phase_ = Phase::Matching;
    /// Whether the user wants to leave the game.
    engine::Ref<MessageBox> question_;
    std::string userId_;
    MatchRoom room_;
    GameConfig gameConfig_;
    bool isPlayAgain_ = false;
    bool isShowingError_ = false;
};

}  // namespace MiniGame
