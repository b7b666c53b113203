#pragma once

#include <limits>
#include <memory>

#include "module/app/party/game/PartyRound.h"
#include "module/app/party/hub/PartyFeature.h"
#include "module/app/world/screen/WorldSystemPopup.h"

namespace QuveloParty {

/// Leads from game to game, as the server says.
class Rounds : public PartyFeature {
public:
    /// Null while no game is loaded.
    PartyGameBase* loadedGameBase() const { return round_ ? round_->game() : nullptr; }
    /// The party's board takes over. Whether it was the last game, or nobody else is left.
    engine::Event<const qwpb::DEPartyGameResult&, bool> onShowPartyGameResult;

    /// The user wants to play again with the same players.
    void OnSelectToReplay();
    /// The user is out of the party.
    void End();

    void Init() override;
    void Term() override { End(); }

private:
    void ListenToCourse();
    void ListenToGames();
    /// After so many seconds.
    void OnReadyToStartGame(const qwpb::DEPartyGameInfo& info, double delay);
    void OnGameResult(const qwpb::DEPartyGameResult& result);
    void ShowBoard();
    void EndRound();
    static engine::Routine PlayCountdown();
    engine::Routine TellAndLeave();

    std::unique_ptr<PartyRound> round_;
    /// For the board, as soon as the game has shown its own result.
    std::shared_ptr<const qwpb::DEPartyGameResult> ranks_;
    double boardShownAt_ = -std::numeric_limits<double>::infinity();
    engine::RoutineHandle countdown_;
    /// Tells that everybody else has left.
    engine::Ref<QuveloWorld::WorldSystemPopup> wonAlone_;
};

}  // namespace QuveloParty
