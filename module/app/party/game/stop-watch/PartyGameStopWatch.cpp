/*
 * Runs a round in which everybody stops a covered watch as near to a target time as possible. The
 * state machine goes from Intro to Playing by its own routines, but leaves Loading only when the
 * round is started. The user's own time leads to Waiting, and the ranks lead to Result from
 * whatever phase is on. What is known of a player is kept by slot in players_: other players'
 * times are written there as they come, and the phases read them when they start the watches and
 * show the result.
 */
#include "module/app/party/game/stop-watch/PartyGameStopWatch.h"

#include <algorithm>
#include <cmath>

#include "engine/base/Format.h"
#include "engine/base/Record.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.Common/sound/MusicManager.h"
#include "module/QUVELO.GUI/motion/EasingFunctions.h"
#include "module/app/party/game/PartySwitches.h"
#include "module/app/room-common/AvatarBody.h"
#include "module/app/world-protocol/qw.pb.h"

ENGINE_ENUM(QuveloParty::PartyGameStopWatch::GameState, Loading, Intro, Starting, Playing, Waiting,
            Result)
ENGINE_RECORD(QuveloParty::PartyGameStopWatch::PlayerPoints, gameCam, watch)
ENGINE_COMPONENT(QuveloParty::PartyGameStopWatch, "QuveloParty.PartyGameStopWatch", stopwatchAnim,
                 playerPoints, gameCamara, targetTimePanel, targetTimeTexts, stopButton, button,
                 cameraFade, splitScreen, sutterCloseDelay, forceStopWatch, minTime, maxTime)
ENGINE_CALLS(QuveloParty::PartyGameStopWatch, OnPushStopWatch)

namespace QuveloParty {

using engine::Routine;
using engine::Seconds;
using engine::Vector3;
using StopWatch::StopWatchController;
using VezeZurozu::Audio::MusicManager;

namespace {

constexpr const char* crowd = "PartyGame/StopWatch/game_2_crowd";
constexpr const char* ticking = "PartyGame/StopWatch/game_2_watchticking";
constexpr const char* stop = "PartyGame/StopWatch/game_2_watchstop";
constexpr const char* open = "PartyGame/StopWatch/game_2_watchopen";

}  // namespace

// --- The round -------------------------------------------------------------------------------------

void PartyGameStopWatch::OnAwakePartyGame(const qwpb::DEPartyGameInfo& /*gameInfo*/) {
    PartySwitches::Now().showPlayerName.SetValue(false);
    PartySwitches::Now().showPlayerScore.SetValue(false);
    // With 6 and 9 the draw is from 0 to 5, so the target is one of 6.0, 6.5 and so on up to 8.5.
    // The upper bound is left out, which keeps it below maxTime.
    targetTime_ = float(minTime) + 0.5F * float(random.Range(0, 2 * (maxTime - minTime)));
    for (const auto& text : targetTimeTexts) text->text = engine::Format("{0:00.0}", targetTime_);
    splitScreen->Close();
    AddPhases();
    fsm_.SwitchTo(GameState::Loading);
}

void PartyGameStopWatch::AddPhases() {
    using S = GameState;
    fsm_.Add(S::Loading, {.Play = [this] { return PlayLoading(); }});
    fsm_.Add(S::Intro, {.Play = [this] { return PlayIntro(); }});
    fsm_.Add(S::Starting, {.Play = [this] { return PlayStarting(); }});
    // Playing can end by a push, by running out of time or by early ranks. Clean-up stands in
    // Leave so that a push counts no more and the button goes in all three cases.
    fsm_.Add(S::Playing, {.Play = [this] { return PlayPlaying(); },
                          .Leave =
                              [this] {
                                  isActiveStopwatch_ = false;
                                  stopButton->Hide();
                              }});
    // Nothing runs here; only the ranks lead on.
    fsm_.Add(S::Waiting, {});
    fsm_.Add(S::Result, {.Play = [this] { return PlayResult(); }});
}

void PartyGameStopWatch::OnEnterPartyGame(PlayerInfo& player) {
    PutInPlace(player);
    player.container->UseMotions(stopwatchAnim);
    auto slot = size_t(player.slotNo);
    // The watch comes later, and until then the slot's reference is null. playerPoints must have
    // an entry for the slot, or at() throws.
    players_.at(slot).props.Keep(engine::Format("PartyGame/StopWatch/Watch{0}", slot),
                                 *playerPoints.at(slot).watch, players_[slot].watch);
}

void PartyGameStopWatch::OnEnterPlayer(PlayerInfo& player) {
    OnEnterPartyGame(player);
    CheckToStartPlayer(player.userId);
}

void PartyGameStopWatch::OnLeavePlayer(PlayerInfo& player) {
    players_.at(size_t(player.slotNo)).props.Clear();
}

// Null also if the object has no controller, so callers have to check before they use it.
StopWatchController* PartyGameStopWatch::WatchOf(int slot) const {
    const auto& watch = players_.at(size_t(slot)).watch;
    return watch ? watch->Get<StopWatchController>() : nullptr;
}

void PartyGameStopWatch::OnStartPartyGame() {
    // Told twice, it would begin anew on this device alone.
    if (fsm_.Is(GameState::Loading)) fsm_.SwitchTo(GameState::Intro);
}

// --- What the others tell --------------------------------------------------------------------------

void PartyGameStopWatch::Stop(const PlayerInfo& player, const qwpb::PlayerPartyGameInfo& state) {
    // The user's own time is entered by SendTime, so what comes back about him must not stop or
    // change it.
    if (player.IsLocal() || !state.has_stopwatchinfo()) return;
    Clocked& clocked = players_.at(size_t(player.slotNo));
    clocked.isFail = !state.isplay();
    // Kept even if the watch hasn't come or doesn't run yet: PlayPlaying looks here after starting
    // the watches and stops this one at the same time.
    clocked.stoppedAt = float(state.stopwatchinfo().timer());
    if (auto* watch = WatchOf(player.slotNo)) watch->StopTimer(*clocked.stoppedAt);
}
void PartyGameStopWatch::OnSyncPlayer(PlayerInfo& player, const qwpb::PlayerPartyGameInfo& state) {
    Stop(player, state);
}
void PartyGameStopWatch::OnResultPlayer(PlayerInfo& player,
                                        const qwpb::PlayerPartyGameInfo& result) {
    Stop(player, result);
}
void PartyGameStopWatch::OnResultPartyGame(const qwpb::DEPartyGameResult& /*result*/) {
    // Asks for no particular phase, so the result has to cope with watches that are still running
    // or never started.
    fsm_.SwitchTo(GameState::Result);
}

// --- Before the watches run ------------------------------------------------------------------------

Routine PartyGameStopWatch::PlayLoading() {
    props_.TakeSounds({crowd, ticking, stop, open});
    // Local() is used unchecked below, so the user has to have entered first.
    co_await Entered();
    // Waits for the user's own watch only; one that is missing for somebody else doesn't hold up
    // the start.
    co_await players_.at(size_t(Local()->slotNo)).props.Arrived();
    CheckToStartUser();
}

Routine PartyGameStopWatch::PlayIntro() {
    Fade(false);
    co_await ShowGameTip("QG_Tip_StopWatch");
    Sound(crowd);
    PlayHello();
    co_await Seconds(4);
    fsm_.SwitchTo(GameState::Starting);
}

// Called before play and again for the result, where it also takes players out of the motion of
// pushing. Those whose watch hasn't come are still posed, but nothing is shown for them.
void PartyGameStopWatch::ShowWatches() {
    for (const PlayerInfo* player : Players()) {
        player->container->PlayAnimation("PLAYING");
        player->container->ShowArrow(false);
        const auto& watch = players_.at(size_t(player->slotNo)).watch;
        if (!watch) continue;
        watch->SetActive(true);
        auto* body = player->container->Object().Get<VezeZurozu::Net::AvatarBody>();
        watch->SetLocalPosition({0, body ? body->ShoesHeight() : 0, 0});
    }
}

Routine PartyGameStopWatch::MoveCamera() {
    constexpr double length = 3;
    const PlayerInfo* user = Local();
    if (!user) co_return;
    engine::SceneObject& eye = gameCamara->Object();
    const PlayerPoints& points = playerPoints.at(size_t(user->slotNo));
    Vector3 from = eye.Position();
    engine::Quaternion turn = eye.Rotation();
    auto* watch = WatchOf(user->slotNo);
    // The watch is as high as the shoes lift it.
    Vector3 lift(0, watch ? watch->Object().LocalPosition().y : 0, 0);
    auto ease = EasingFunctions::GetEasingFunction(EaseType::easeInOutQuad);
    for (double began = engine::Time::Now();; co_await engine::NextFrame{}) {
        // Capped at exactly 1, so the comparison below holds in the last frame and the camera ends
        // precisely on its point, however long that frame took.
        float share = std::min(float((engine::Time::Now() - began) / length), 1.0F);
        float at = ease(0, 1, share);
        eye.SetPosition(glm::mix(from, points.gameCam->Position() + lift, at));
        eye.SetRotation(glm::slerp(turn, points.gameCam->Rotation(), at));
        if (share == 1) co_return;
    }
}

Routine PartyGameStopWatch::PlayStarting() {
    ShowWatches();
    co_await MoveCamera();
    targetTimePanel->Show();
    // The target stays readable for a second after the panel has come in.
    co_await Seconds(targetTimePanel->AnimationTime() + 1);
    co_await PlayStartEffect();
    fsm_.SwitchTo(GameState::Playing);
}

// --- While they run --------------------------------------------------------------------------------

Routine PartyGameStopWatch::PlayPlaying() {
    Sound(ticking);
    // The button is seen at once but can't be pushed until the displays are covered.
    button->interactable = false;
    stopButton->Show();
    for (const PlayerInfo* player : Players()) {
        auto* watch = WatchOf(player->slotNo);
        if (!watch) continue;
        watch->StartTimer();
        // Somebody may have been quicker than this device.
        if (auto stoppedAt = players_.at(size_t(player->slotNo)).stoppedAt)
            watch->StopTimer(*stoppedAt);
    }
    // Both waits below count from here. With the defaults the displays are covered after 2 seconds
    // and time is up after 2 + 7 = 9, which is later than the latest target of 8.5.
    playTime_.Restart();
    co_await engine::While([this] { return playTime_.Seconds() < sutterCloseDelay; });
    for (const PlayerInfo* player : Players()) {
        if (auto* watch = WatchOf(player->slotNo)) watch->CloseShutter();
    }
    isActiveStopwatch_ = true;
    button->interactable = true;
    co_await engine::While(
        [this] { return playTime_.Seconds() < sutterCloseDelay + forceStopWatch; });
    // Time is up without a push, so this is sent as a failure.
    SendTime(false);
}

void PartyGameStopWatch::OnPushStopWatch() {
    const PlayerInfo* user = Local();
    // Reads the flag and clears it in one go, so a second push can't send another time.
    if (!user || !std::exchange(isActiveStopwatch_, false)) return;
    user->container->PlayAnimation("PUSH");
    Sound(stop);
    SendTime(true);
}

int PartyGameStopWatch::GetBonusScore(float distance) {
    // A distance of 0.5 seconds gives 100 - 30 = 70. The product is cut to a whole number, and
    // from about 1.67 seconds on the bonus is 0 rather than negative.
    return std::max(100 - int(60 * distance), 0);
}

void PartyGameStopWatch::SendTime(bool hasPressed) {
    const PlayerInfo* user = Local();
    if (!user) return;
    // Has to be set here, because Stop passes over the local player.
    players_.at(size_t(user->slotNo)).isFail = !hasPressed;
    // Nobody waits for a user whose watch didn't come.
    float time = std::nearbyint(10 * playTime_.Seconds()) / 10;
    // If there is a watch, its own time counts instead of the one rounded from playTime_.
    if (auto* watch = WatchOf(user->slotNo)) {
        watch->StopTimer();
        time = watch->GetStopwatchTime();
    }
    float distance = std::abs(targetTime_ - time);
    qwpb::PlayerPartyGameInfo result;
    result.set_isplay(hasPressed);
    result.mutable_stopwatchinfo()->set_timer(double(time));
    // For a target of 7.5 stopped at 7.0 the score is 9.5 and the bonus 70. Without a push neither
    // is set, however near the time was.
    if (hasPressed) {
        result.set_score(double(10 - distance));
        result.set_bonusscore(GetBonusScore(distance));
    }
    SendResult(result);
    fsm_.SwitchTo(GameState::Waiting);
}

// --- After it --------------------------------------------------------------------------------------

void PartyGameStopWatch::StopLateWatches() {
    // Whoever is left alone has won, and needn't stop it any more.
    bool isAlone = PartyGamePlayerRegistry::All().size() < 2;
    for (const PlayerInfo* player : Players()) {
        auto* watch = WatchOf(player->slotNo);
        // Watches already stopped keep the verdict that came with their time.
        if (!watch || !watch->IsRunning()) continue;
        watch->StopTimer();
        players_.at(size_t(player->slotNo)).isFail = !isAlone;
    }
}

Routine PartyGameStopWatch::PlayResult() {
    // Comes first, so that no watch is still running when the displays are opened.
    StopLateWatches();
    targetTimePanel->Hide();
    co_await PlayFinishEffect();
    cameraFade->Show();
    co_await Seconds(cameraFade->AnimationTime());
    // The change to the split screen is made while the fade covers the picture, and it is
    // uncovered only when the frames are filled.
    ShowWatches();
    splitScreen->Open();
    for (int slot = 0; slot < MAX_USER_COUNT; ++slot) {
        const PlayerInfo* player = PlayerIn(slot);
        // Slots whose player has left, or never had one, still have a frame, and it says so.
        if (!player) splitScreen->Frame(slot).ShowExit(slot);
        splitScreen->Frame(slot).SetLocalPlayer(player && player->IsLocal());
    }
    cameraFade->Hide();
    MusicManager::instance().Play("PartyGame/StopWatch/game_2_ambient", true, 0.3F);
    co_await Seconds(2);
    Sound(open);
    for (const PlayerInfo* player : Players()) {
        // The times are uncovered before the ranks appear, with a second between.
        if (auto* watch = WatchOf(player->slotNo)) watch->OpenShutter();
    }
    co_await Seconds(1);
    MusicManager::instance().Play("PartyGame/game_common_acclamation", false, 0.5F);
    for (const qwpb::PartyGameResult& item : Result().items()) {
        const PlayerInfo* player = Find(item.accountid());
        // The ranks can name somebody who isn't in the round any more; his frame already shows the
        // exit.
        if (!player) continue;
        StopWatch::ResultFrame& frame = splitScreen->Frame(player->slotNo);
        frame.ShowRank(item.gamerank());
        // Failure goes by what was noted for the slot, not by the rank, so a frame can show both.
        if (players_.at(size_t(player->slotNo)).isFail) frame.ShowFail();
    }
    Sound("PartyGame/game_common_ranking");
    co_await Seconds(2);
    Fade(true);
    co_await Seconds(0.3);
    ShowPartyGameResult();
}

}  // namespace QuveloParty
