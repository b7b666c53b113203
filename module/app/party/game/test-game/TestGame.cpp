/*
 * Runs a bare game for trying out the course of a party round: it logs what the server tells,
 * counts up from the start, and sends the count as the score when the button is clicked. The ranks
 * stop the counter too, then the finish effect plays and the result is shown.
 */
#include "module/app/party/game/test-game/TestGame.h"

#include "engine/base/Record.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.Common/base/Debug.h"
#include "module/app/party/game/PartySwitches.h"
#include "module/app/world-protocol/qw.pb.h"

ENGINE_COMPONENT(QuveloParty::PartyGameTest, "QuveloParty.PartyGameTest", scoreText)
ENGINE_CALLS(QuveloParty::PartyGameTest, OnClickStopButton)

namespace QuveloParty {

using VezeZurozu::Net::Debug;

namespace {

// Both switches go together: off when the game awakes, on again just before the result.
void ShowPlayers(bool show) {
    PartySwitches::Now().showPlayerName.SetValue(show);
    PartySwitches::Now().showPlayerScore.SetValue(show);
}

void LogPlayer(const char* hook, const PlayerInfo& player) {
    // A player may have no quvelo yet, and is then logged with an empty name.
    Debug::LogFormat("[PartyGameTest.{0}]Player Info : no.{1} ID = {2}, Quvelo = {3}", hook,
                     player.slotNo, player.userId, player.quvelo() ? player.quvelo()->name : "");
}

}  // namespace

void PartyGameTest::OnAwakePartyGame(const qwpb::DEPartyGameInfo& gameInfo) {
    Debug::LogFormat("Game Type : {0}", qwpb::PartyGameType_Name(gameInfo.gametype()));
    ShowPlayers(false);
}

void PartyGameTest::OnEnterPartyGame(PlayerInfo& player) {
    LogPlayer("OnEnterPartyGame", player);
    PutInPlace(player);
    CheckToStartPlayer(player.userId);
}

void PartyGameTest::OnEnterPlayer(PlayerInfo& player) {
    LogPlayer("OnEnterPlayer", player);
    PutInPlace(player);
    CheckToStartPlayer(player.userId);
}

void PartyGameTest::OnLeavePlayer(PlayerInfo& player) { LogPlayer("OnLeavePlayer", player); }

void PartyGameTest::OnStartPartyGame() {
    Fade(false);
    // The handle is kept because the counter has no end of its own; a click or the ranks stop it
    // through this.
    counting_ = Start(StartGame());
    PlayStartEffect();
}

engine::Routine PartyGameTest::StartGame() {
    // Starts at 1 and adds one after each wait of 0.1 seconds, so after ten waits the score is 11.
    // It is a member, so it outlives the stopped routine and can be sent.
    for (score = 1;; ++score) {
        if (scoreText) scoreText->text = std::to_string(score);
        co_await engine::Seconds(0.1);
    }
}

void PartyGameTest::OnClickStopButton() {
    counting_.Stop();
    qwpb::PlayerPartyGameInfo result;
    result.set_score(score);
    SendResult(result);
}

void PartyGameTest::OnSyncPlayer(PlayerInfo& player, const qwpb::PlayerPartyGameInfo& state) {
    Debug::LogFormat("[{0}] {1}", player.userId, state.score());
}

void PartyGameTest::OnResultPlayer(PlayerInfo& player, const qwpb::PlayerPartyGameInfo& result) {
    Debug::LogFormat("[{0}] {1}", player.userId, result.score());
}

void PartyGameTest::OnResultPartyGame(const qwpb::DEPartyGameResult& result) {
    for (const qwpb::PartyGameResult& item : result.items()) {
        Debug::LogFormat("[Rank {0}] {1}, Score : {2}", item.rank(), item.accountid(),
                         item.playergamerecord().ShortDebugString());
    }
    // Whoever never clicked still has a running counter here.
    counting_.Stop();
    Start(ShowResult());
}

engine::Routine PartyGameTest::ShowResult() {
    // Names and scores stay hidden until the finish effect is over.
    co_await PlayFinishEffect();
    ShowPlayers(true);
    ShowPartyGameResult();
}

}  // namespace QuveloParty
