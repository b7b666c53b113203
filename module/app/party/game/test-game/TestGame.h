#pragma once

#include "engine/ui/Label.h"
#include "module/app/party/game/PartyGameBase.h"

namespace QuveloParty {

/// What is played when the server names a game that this version doesn't have: a counter runs until one stops it.
class PartyGameTest : public PartyGameBase {
public:
    engine::Ref<engine::Label> scoreText;
    int32_t score = 0;

    void OnClickStopButton();

    void OnAwakePartyGame(const qwpb::DEPartyGameInfo& gameInfo) override;
    void OnEnterPartyGame(PlayerInfo& player) override;
    void OnEnterPlayer(PlayerInfo& player) override;
    void OnStartPartyGame() override;
    void OnSyncPlayer(PlayerInfo& player, const qwpb::PlayerPartyGameInfo& state) override;
    void OnResultPlayer(PlayerInfo& player, const qwpb::PlayerPartyGameInfo& result) override;
    void OnResultPartyGame(const qwpb::DEPartyGameResult& result) override;
    void OnLeavePlayer(PlayerInfo& player) override;

private:
    engine::Routine StartGame();
    engine::Routine ShowResult();

    engine::RoutineHandle counting_;
};

}  // namespace QuveloParty
