/*
 * Follows the course of the party's games as the server announces it and holds at most one
 * PartyRound in round_. A ready event ends the old round and builds the next; start, sync and
 * result events are then passed to it, and without a round they have nothing to act on. A game
 * result waits in ranks_ until ShowBoard takes it, either when the round has finished showing its
 * end or when the next server event comes first. EndRound drops round, countdown and waiting
 * result together.
 */
#include "module/app/party/hub/Rounds.h"

#include <algorithm>

#include "engine/base/Record.h"
#include "engine/base/Time.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.API/QuveloAnalytics.h"
#include "module/QUVELO.Common/sound/MusicManager.h"
#include "module/app/party/game/PartySwitches.h"
#include "module/app/party/hub/Errors.h"
#include "module/app/party/hub/PartyInterfaces.h"
#include "module/app/party/screen/GameStateController.h"
#include "module/app/world-network/connection/Account.h"
#include "module/app/world-network/events/GameStateEvents.h"
#include "module/app/world-protocol/qw.pb.h"

ENGINE_COMPONENT(QuveloParty::Rounds, "QuveloParty.Rounds")

namespace QuveloParty {

using QuveloWorld::WorldSystemPopup;
using State = GameStateController::State;
using VezeZurozu::Audio::MusicManager;
using VezeZurozu::Audio::SoundManager;

namespace {

// The registry counts the user too, so fewer than two means that nobody else is left.
bool IsAlone() { return PartyGamePlayerRegistry::All().size() < 2; }

void ReportResult(const qwpb::PartyGameResult& mine) {
    constexpr const char* ranks[] = {"dummy", "1st", "2nd", "3rd", "4th"};
    // Ranks 0 to 4 have a name; others are sent as digits. Rank 2 becomes "2nd", rank 7 becomes
    // "7". The test for negatives comes first because the cast would turn them into huge numbers.
    bool isKnown = mine.rank() >= 0 && size_t(mine.rank()) < std::size(ranks);
    engine::Json data = engine::Json::Object();
    data.Set("rank", isKnown ? ranks[mine.rank()] : std::to_string(mine.rank()));
    data.Set("reward", "coin").Set("quantity", mine.rewardcoin());
    QuveloAnalytics::CustomEvent("partygame_result", data);
    QuveloAnalytics::AppendEventCount("partygame_result");
}

}  // namespace

void Rounds::Init() {
    PartySwitches::Now().Reset();
    PartyGamePlayerRegistry::OnRemovePlayer().Add(*this, [this](PlayerInfo& player) {
        // Takes a player who leaves during a game out of the running round as well.
        if (round_) round_->Leave(player);
    });
    if (!Dispatcher()) return;
    ListenToCourse();
    ListenToGames();
}

void Rounds::ListenToCourse() {
    // Captures only the component, so the handlers can keep copies of it after this method has
    // returned.
    auto change = [this](State state) {
        if (auto* states = Find<GameStateController>()) states->ChangeGameState(state);
    };
    Channel<Party::EnterEvent>()->handler.Add(*this, [change](const RoomMember& member, double) {
        if (Account::IsMe(member.id)) change(State::SEARCHING);
    });
    Channel<Party::GameState_SearchPlayerEvent>()->handler.Add(
        *this, [change](auto) { change(State::SEARCHING); });
    Channel<Party::GameState_StartCountDownEvent>()->handler.Add(*this, [this, change](auto) {
        change(State::COUNT_DOWN);
        // A repeated start event begins the countdown anew instead of letting two run over each
        // other.
        countdown_.Stop();
        countdown_ = Start(PlayCountdown());
    });
    Channel<Party::GameState_StopCountDownEvent>()->handler.Add(*this, [this, change](auto) {
        countdown_.Stop();
        change(State::SEARCHING);
    });
    Channel<Party::GameState_ReadyToStartEvent>()->handler.Add(
        *this, [this](auto, const qwpb::DEPartyGameInfo* info) {
            // A slow device comes late to the board, or still shows how the last game ended.
            constexpr double boardTime = 4;
            // If the last result is still waiting, its board is shown now, which also sets
            // boardShownAt_ for the delay below. EndRound follows because ShowBoard returns early
            // when no result waits.
            ShowBoard();
            EndRound();
            // The next game waits for the rest of the board's 4 seconds: shown at 100 and ready at
            // 101.5 gives a delay of 2.5, ready at 106 gives 0. Missing info is replaced by the
            // message's defaults.
            OnReadyToStartGame(info ? *info : qwpb::DEPartyGameInfo::default_instance(),
                               std::max(boardShownAt_ + boardTime - engine::Time::Now(), 0.0));
        });
    Channel<Party::GameState_WaitToReplayEvent>()->handler.Add(*this, [this, change](auto) {
        // This device may have been away while the game showed how it ended.
        ShowBoard();
        EndRound();
        // Has to follow ShowBoard, which sets the state to RESULT when it shows something.
        change(State::REPLAY);
        if (auto* errors = Find<Errors>()) errors->Table().currRound = "none";
        MusicManager::instance().Play("PartyGame/lobby_bgm", true, 0.5F);
    });
}

void Rounds::ListenToGames() {
    using Info = qwpb::PlayerPartyGameInfo;
    Channel<Party::GameState_StartEvent>()->handler.Add(*this, [this](auto, double sentTime) {
        // Who came after the announcement waits for the next one.
        auto* states = Find<GameStateController>();
        // Without a round the device stays in SEARCHING although the others start.
        if (states) states->ChangeGameState(round_ ? State::START : State::SEARCHING);
        if (round_) round_->Start(sentTime);
    });
    Channel<Party::GameState_SyncPartyGameInfoEvent>()->handler.Add(
        *this, [this](const std::string& sender, auto, const Info* state) {
            if (round_ && state) round_->SyncPlayer(sender, *state);
        });
    Channel<Party::GameState_RoundResultEvent>()->handler.Add(
        *this, [this](auto, const qwpb::DEPartyGameInGameRoundInfo* round, double sentTime) {
            if (round_ && round) round_->SyncRound(*round, sentTime);
        });
    Channel<Party::GameState_PlayerResultEvent>()->handler.Add(
        *this, [this](const std::string& sender, auto, const Info* result) {
            if (round_ && result) round_->ResultPlayer(sender, *result);
        });
    Channel<Party::GameState_GameResultEvent>()->handler.Add(
        *this, [this](auto, const qwpb::DEPartyGameResult* result) {
            // A result without a round is dropped here, so OnGameResult may use round_ untested.
            if (round_ && result) OnGameResult(*result);
        });
}

engine::Routine Rounds::PlayCountdown() {
    // Five sounds, at 0, 1, 2, 3 and 4 seconds; stopping countdown_ cuts the rest.
    for (int i = 0; i < 5; ++i) {
        SoundManager::instance().Play("PartyGame/lobby_4");
        co_await engine::Seconds(1);
    }
}

// --- A round ---------------------------------------------------------------------------------------

void Rounds::OnReadyToStartGame(const qwpb::DEPartyGameInfo& info, double delay) {
    auto* errors = Find<Errors>();
    if (errors) errors->Table().currRound = std::to_string(info.currentround());
    auto onBegin = [this] {
        if (auto* states = Find<GameStateController>()) states->ChangeGameState(State::READY);
    };
    // The switches turned off for the game stay off until onRemoved resets them all.
    auto onLoaded = [this](PartyGameBase& game) {
        PartySwitches::Now().characterTouchEnabled.SetValue(false);
        PartySwitches::Now().showPlayerState.SetValue(false);
        Room().Tell(&PartyFeature::OnGameLoaded, game);
    };
    auto onRemoved = [this] {
        PartySwitches::Now().Reset();
        Room().Tell(&PartyFeature::OnGameRemoved);
    };
    // The caller has to end the old round first: in a plain assignment the new one would be
    // constructed before the old one is destroyed. The callbacks capture this component, which
    // owns the round.
    round_ = std::make_unique<PartyRound>(
        info,
        PartyRound::Host{.streamDispatcher = engine::Shared<Party::StreamDispatcher>(Dispatcher()),
                         .onException = VezeZurozu::Net::OnRpcException(),
                         .delay = delay,
                         .onBegin = onBegin,
                         .onLoaded = onLoaded,
                         .onFailed = [this] { Start(TellAndLeave()); },
                         .onRemoved = onRemoved});
}

engine::Routine Rounds::TellAndLeave() {
    if (auto* states = Find<GameStateController>()) states->Fade(false);
    // The answer is ignored: the popup only informs, and the user leaves the room either way.
    co_await WorldSystemPopup::Ask(
        {.title = "QW_ALERT_WAIT", .text = "QG_Popup_ServerError_DataLode"}, 10);
    if (auto* entry = Find<IPartyRoom>()) entry->ExitRoom();
}

void Rounds::OnGameResult(const qwpb::DEPartyGameResult& result) {
    if (auto* states = Find<GameStateController>()) states->ChangeGameState(State::GAME_RESULT);
    // A copy, because the board is shown after this event is over and the ranks may be changed
    // below.
    auto ranks = std::make_shared<qwpb::DEPartyGameResult>(result);
    // When everybody else has gone, all items get rank 1, so the user's does too. The round itself
    // still receives the unchanged result.
    if (IsAlone()) {
        wonAlone_ = WorldSystemPopup::Create(
            {.title = "QG_Popup_Title_WonByDefalt", .text = "QG_Popup_WonByDefalt"});
        if (wonAlone_) wonAlone_->Open(10);
        // Whatever the points say.
        for (qwpb::PartyGameResult& item : *ranks->mutable_items()) item.set_rank(1);
    }
    MusicManager::instance().Stop(3);
    // Stored before Result is called, since ShowBoard, given to it as callback, finds nothing to
    // show while ranks_ is empty.
    ranks_ = std::move(ranks);
    round_->Result(result, [this] { ShowBoard(); });
}

void Rounds::ShowBoard() {
    // Taking the ranks out makes the board appear once per result, whichever caller comes first:
    // the round's callback, a ready event or a wait for replay.
    auto ranks = std::exchange(ranks_, nullptr);
    if (!ranks) return;
    // It would lie over the coins.
    if (wonAlone_) wonAlone_->Close();
    // On a slow device the game itself may not be there yet.
    bool isFinal = IsAlone() || (round_ && round_->IsLast());
    if (auto* states = Find<GameStateController>()) states->ChangeGameState(State::RESULT);
    // Comes after isFinal is computed, which still needs round_. The ranks are held by the local
    // pointer and outlast this.
    EndRound();
    boardShownAt_ = engine::Time::Now();
    SoundManager::instance().Play("PartyGame/lobby_3");
    if (isFinal) MusicManager::instance().Play("PartyGame/lobby_2", false, 0.5F);
    onShowPartyGameResult.Raise(*ranks, isFinal);
    auto mine = std::ranges::find_if(
        ranks->items(), [](const auto& item) { return Account::IsMe(item.accountid()); });
    // Reported after the final game only, and only if the user is among the items. A user left
    // alone is reported as "1st".
    if (isFinal && mine != ranks->items().end()) ReportResult(*mine);
}

void Rounds::EndRound() {
    // A result not yet shown is lost here, so callers that still want the board call ShowBoard
    // first. Calling this with no round does no harm.
    ranks_ = nullptr;
    countdown_.Stop();
    round_ = nullptr;
}

void Rounds::OnSelectToReplay() {
    if (!Dispatcher()) return;
    Dispatcher()->rpcManager().ReplayPartyGame().Then(
        *this,
        [this](const auto&) {
            // The state moves on only once the server has accepted; a failed call goes to the
            // exception handler and leaves the choice as it was.
            if (auto* states = Find<GameStateController>()) states->OnReplayChosen();
        },
        OnRpcException());
}

void Rounds::End() {
    // Ends without a board, even if a result is waiting.
    EndRound();
    if (auto* states = Find<GameStateController>()) states->ChangeGameState(State::MAX);
}

}  // namespace QuveloParty
