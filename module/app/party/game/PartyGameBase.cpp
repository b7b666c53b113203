/*
 * Holds what party games share: the list of players, the ready handshake with the server, the
 * reports on the user, and the tips, effects and ranks on the screen. The round calls Awake,
 * Enter, Finish and End in that order, with Leave possible in between, and these pass on to the
 * game's own hooks. Games mark players ready one by one; once nobody in the list is missing, the
 * server is told again and again until gameStarted holds a number. Displays that take time run as
 * routines, which own their effect until they end.
 */
#include "module/app/party/game/PartyGameBase.h"

#include <algorithm>
#include <cmath>
#include <numeric>

#include "engine/animation/MotionPlayer.h"
#include "engine/base/Random.h"
#include "engine/base/Record.h"
#include "engine/base/Text.h"
#include "engine/scene/Scenes.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.API/QuveloRuntimeSettings.h"
#include "module/QUVELO.Common/base/Lock.h"
#include "module/QUVELO.Common/sound/MusicManager.h"
#include "module/QUVELO.Common/text/Localization.h"
#include "module/app/party/game/IGameScreen.h"
#include "module/app/room-common/PoolSlot.h"
#include "module/app/world-network/dispatch/PartyStreamDispatcher.h"
#include "module/app/world-protocol/qw.pb.h"

ENGINE_RECORD(QuveloParty::PartyGameBase, places)

namespace QuveloParty {

using engine::Routine;
using engine::RoutineHandle;
using VezeZurozu::Audio::SoundManager;
using VezeZurozu::Net::PoolSlot;

namespace {

// Looked up anew for each call. It may be null, and then the callers skip what they would have
// shown.
IGameScreen* Screen() { return engine::Scenes::First<IGameScreen>(); }

/// Lasts until the effect is there, or that time is over.
auto Arrival(const PoolSlot& effect, double patience) {
    // The deadline is fixed once, at the call. The slot is held by reference, so it has to outlive
    // the wait; callers keep it in their own routine.
    return engine::While([&effect, until = engine::Time::Now() + patience] {
        return !effect.Get() && engine::Time::Now() < until;
    });
}

}  // namespace

// --- The round -------------------------------------------------------------------------------------

void PartyGameBase::Awake(const qwpb::DEPartyGameInfo& gameInfo) {
    // Seeded before the hook, because games draw their course in there.
    random = CourseRandom(gameInfo.randomseed());
    OnAwakePartyGame(gameInfo);
}

void PartyGameBase::Enter(std::vector<PlayerInfo*> players) {
    players_ = std::move(players);
    // Maybe still glad about the last game.
    for (const PlayerInfo* player : players_) player->container->ResetQuvelo();
    PlayerInfo* local = Local();
    // Without the user in the list no enter hook runs, though the list itself is kept.
    if (!local) return;
    OnEnterPartyGame(*local);
    // Goes over a copy, so that a hook which changes players_ doesn't break the loop.
    for (PlayerInfo* player : std::vector(players_)) {
        if (player != local) OnEnterPlayer(*player);
    }
}

void PartyGameBase::Leave(PlayerInfo& player) {
    // Someone who isn't in the list gets neither the hook nor the reset, so a second call for the
    // same player does nothing.
    if (std::erase(players_, &player) == 0) return;
    OnLeavePlayer(player);
    GiveBack(player);
    // The one who left may have been the last that the others waited for: with two ready and one
    // not, the third's leaving completes the list.
    if (!hasToldReady_ && IsReady()) TellReady();
}

void PartyGameBase::Finish(const qwpb::DEPartyGameResult& result) {
    // Keeps a copy of its own, which Result() dereferences; whatever shows the ranks therefore has
    // to come after this.
    result_ = std::make_shared<qwpb::DEPartyGameResult>(result);
    OnResultPartyGame(*result_);
}

void PartyGameBase::End() {
    // The list is emptied before the avatars go back, so a second call finds nobody to give back.
    for (const PlayerInfo* player : std::exchange(players_, {})) GiveBack(*player);
    HideGameTimer();
    HideGameResult();
}

void PartyGameBase::OnPause(bool paused) {
    double now = engine::Time::Real();
    // Both calls note the time, and the return uses the one noted at the pause: paused at 100 and
    // back at 130 gives 30 seconds away.
    if (!paused) OnReturned(now - pausedAt_);
    pausedAt_ = now;
}

// --- Players ---------------------------------------------------------------------------------------

PlayerInfo* PartyGameBase::PlayerIn(int slot) const {
    auto found = std::ranges::find(players_, slot, &PlayerInfo::slotNo);
    return found == players_.end() ? nullptr : *found;
}

PlayerInfo* PartyGameBase::Find(std::string_view accountId) const {
    auto found = std::ranges::find_if(players_, [accountId](const PlayerInfo* player) {
        // Letter case is ignored, so "Ann" finds "ann".
        return engine::Text::Equal(player->userId, accountId, engine::LetterCase::Any);
    });
    return found == players_.end() ? nullptr : *found;
}

PlayerInfo* PartyGameBase::Local() const {
    auto found = std::ranges::find_if(players_, &PlayerInfo::IsLocal);
    return found == players_.end() ? nullptr : *found;
}

void PartyGameBase::PutInPlace(PlayerInfo& player) {
    auto slot = size_t(player.slotNo);
    // A negative slot has become a huge number in the cast above, so this one comparison turns
    // away both -1 and a slot past the end.
    if (!player.container || slot >= places.size() || !places[slot]) return;
    player.container->PutOn(*places[slot]);
    player.container->ShowShadow(true);
    player.container->ShowArrow(player.IsLocal());
}

void PartyGameBase::GiveBack(const PlayerInfo& player) {
    if (!player.container) return;
    // Takes the avatar out from below its place in the game, whose object the round destroys after
    // End.
    player.container->Object().SetParent(nullptr);
    player.container->ResetQuvelo();
}

void PartyGameBase::CheckToStartPlayer(std::string_view userId) {
    // An unknown account marks nobody, yet the check below still runs.
    if (PlayerInfo* player = Find(userId)) player->isReady = true;
    if (IsReady()) TellReady();
}

bool PartyGameBase::IsReady() const { return std::ranges::all_of(players_, &PlayerInfo::isReady); }

void PartyGameBase::TellReady() {
    hasToldReady_ = true;
    if (streamDispatcher) Start(InsistOnReady());
}

/// The others wait for it: the round's beginning is the answer that counts.
Routine PartyGameBase::InsistOnReady() {
    constexpr double patience = 5;
    // Repeats every five real seconds until PartyRound::Start puts a number into gameStarted. An
    // answer to the call itself wouldn't end the loop.
    while (std::isnan(gameStarted)) {
        streamDispatcher->rpcManager().ReadyPartyGame();
        co_await engine::RealSeconds(patience);
    }
}

// --- The server ------------------------------------------------------------------------------------

double PartyGameBase::ElapsedTimeSec() const {
    // Before the start gameStarted is not a number, and so is the difference; comparisons with it
    // are false. Started at 100 and now 112.5 gives 12.5.
    return streamDispatcher ? streamDispatcher->serverTime().Now() - gameStarted : 0;
}

template <typename Send>
void PartyGameBase::Insist(Send send) {
    // Two attempts at most: a failure of the first sends again, and a failure of the second goes
    // to onException. The handler holds a copy of `send`, and with it the state, since the caller
    // has long returned by then. The dispatcher is checked again because it may have gone in the
    // meantime.
    send().Then(*this, {}, [this, send](const auto& /*status*/, const auto& /*label*/) {
        if (streamDispatcher) send().Then(*this, {}, onException);
    });
}

void PartyGameBase::SyncResult(const qwpb::PlayerPartyGameInfo& state) {
    // The next one tells the same.
    if (streamDispatcher) streamDispatcher->rpcManager().SyncPartyGame(state);
}

void PartyGameBase::SyncRound(bool isFinalRound, const qwpb::PlayerPartyGameInfo& state) {
    if (!streamDispatcher) return;
    Insist([this, isFinalRound, state] {
        return streamDispatcher->rpcManager().EndPartyRound(isFinalRound, state);
    });
}

void PartyGameBase::SendResult(const qwpb::PlayerPartyGameInfo& result) {
    if (!streamDispatcher) return;
    Insist([this, result] { return streamDispatcher->rpcManager().EndPartyGame(result); });
}

// --- What games do alike ---------------------------------------------------------------------------

Routine PartyGameBase::Entered() const {
    while (!Local()) co_await engine::NextFrame{};
}

void PartyGameBase::CheckToStartUser() {
    if (const PlayerInfo* user = Local()) CheckToStartPlayer(user->userId);
}

void PartyGameBase::PlayHello() {
    std::vector<double> delays{0, 0.3, 0.6, 0.9};
    for (const PlayerInfo* player : players_) {
        // There are four delays, one for each of MAX_USER_COUNT players; whoever came after them
        // would get no greeting.
        if (delays.empty()) return;
        auto delay = delays.begin() + engine::Random::Range(0, int(delays.size()));
        engine::After(*this, *delay, [container = player->container] {
            const char* hello = engine::Random::Range(0, 2) == 0 ? "HELLO" : "HELLO2";
            if (container) container->PlayAnimation(hello);
        });
        // A drawn delay is taken out, so no two players begin together: after 0.3 is drawn, 0, 0.6
        // and 0.9 remain.
        delays.erase(delay);
    }
}

void PartyGameBase::Sound(std::string_view key) { SoundManager::instance().Play(key); }

// --- What games show alike -------------------------------------------------------------------------

RoutineHandle PartyGameBase::ShowGameTip(const std::string& localizeKey) {
    return Start(Tip(Localization::Get(localizeKey)));
}

// The text comes by value because the routine outlives the caller's temporary string.
Routine PartyGameBase::Tip(std::string text) {
    auto show = [](const std::string& shown) {
        if (IGameScreen* screen = Screen()) screen->ShowTip(shown);
    };
    // Hiding is tied to the end of the scope instead of standing after the wait, so it doesn't
    // depend on the routine reaching its last line.
    VezeZurozu::Net::Scope tip([&] { show(text); }, [&] { show(""); });
    SoundManager::instance().Play("PartyGame/game_common_tip");
    co_await engine::Seconds(2);
}

RoutineHandle PartyGameBase::PlayStartEffect() {
    // The state follows the round, "ROUND2" for the second. The two beats of one second make the
    // effect last two.
    return Start(
        ScreenEffect("PartyGame/UIFX_GC_ROUNDSTART", "ROUND" + std::to_string(roundIndex),
                     {{"PartyGame/game_common_ready", 1}, {"PartyGame/game_common_start", 1}}));
}

RoutineHandle PartyGameBase::PlayFinishEffect() {
    return Start(
        ScreenEffect("PartyGame/UIFX_GC_FINISH", "", {{"PartyGame/game_common_finish", 1}}));
}

Routine PartyGameBase::ScreenEffect(std::string key, std::string state, std::vector<Beat> beats) {
    IGameScreen* screen = Screen();
    if (!screen) co_return;
    if (QuveloRuntimeSettings::Active().IsChina()) key += "_CN";
    // The sum of the beats also limits the wait for the effect. With two beats of one second it
    // may come up to two seconds late and still plays in full, four seconds in the longest case.
    double length =
        std::accumulate(beats.begin(), beats.end(), 0.0,
                        [](double sum, const Beat& beat) { return sum + beat.seconds; });
    PoolSlot effect;
    effect.Show(key, screen->Root());
    co_await Arrival(effect, length);
    // An effect that didn't come in time takes its sounds with it.
    if (!effect.Get()) co_return;
    auto* player = effect.Get()->GetBelow<engine::MotionPlayer>();
    if (player && !state.empty()) player->Play(state);
    for (const Beat& beat : beats) {
        SoundManager::instance().Play(beat.sound);
        co_await engine::Seconds(beat.seconds);
    }
}

RoutineHandle PartyGameBase::PlayEffect(const std::string& key, engine::SceneObject& parent,
                                        double seconds) {
    return Start(Effect(key, parent, seconds));
}

Routine PartyGameBase::Effect(std::string key, engine::Ref<engine::SceneObject> parent,
                              double seconds) {
    PoolSlot effect;
    effect.Show(key, *parent);
    co_await Arrival(effect, seconds);
    // The full time counts from the effect's arrival, so 3 seconds may become nearly 6 with the
    // wait. The slot goes with the routine's end.
    if (effect.Get()) co_await engine::Seconds(seconds);
}

void PartyGameBase::Fade(bool show) {
    if (IGameScreen* screen = Screen()) screen->Fade(show);
}
void PartyGameBase::SetGameTime(int seconds) {
    if (IGameScreen* screen = Screen()) screen->ShowTime(seconds);
}
void PartyGameBase::HideGameTimer() {
    if (IGameScreen* screen = Screen()) screen->ShowTime(std::nullopt);
}
void PartyGameBase::UpdatePlayerScore(int slot, const std::string& score) {
    if (IGameScreen* screen = Screen()) screen->UpdateScore(slot, score);
}
void PartyGameBase::ShowGameResult() {
    if (IGameScreen* screen = Screen()) screen->ShowGameResult(Result());
}
void PartyGameBase::HideGameResult() {
    if (IGameScreen* screen = Screen()) screen->HideGameResult();
}

RoutineHandle PartyGameBase::PlayRanks(double seconds) { return Start(Ranks(seconds)); }

Routine PartyGameBase::Ranks(double seconds) {
    ShowGameResult();
    co_await engine::Seconds(seconds);
    HideGameResult();
    // Comes after the ranks are hidden, since the callback lets the party go on and may end this
    // game.
    ShowPartyGameResult();
}

void PartyGameBase::ShowPartyGameResult() {
    // The callback is moved out before it runs. A second call, even from inside the callback,
    // finds nothing, and the function stays alive in the local variable if it ends the game.
    if (auto shown = std::exchange(onShowGameResult, nullptr)) shown();
}

}  // namespace QuveloParty
