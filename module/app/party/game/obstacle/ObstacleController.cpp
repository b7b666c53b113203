/*
 * Runs a round in which obstacles come at the players one by one, counted in ticks. A state
 * machine leads from loading over an example to the play, then waits for the ranks. While it is
 * played, UpdatePlaying() works off the ticks that are due; a tick moves the obstacle on, then the
 * user's jump or bend, and compares the two. Other devices learn of it by event keys, which
 * OnSyncPlayer() turns into animations, effects and points. First speed, kinds and gains are drawn
 * from `random` in a fixed order, so another draw in between would change the course.
 */
#include "module/app/party/game/obstacle/ObstacleController.h"

#include <algorithm>
#include <cmath>

#include "engine/base/Record.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.Common/sound/MusicManager.h"
#include "module/app/party/game/PartySwitches.h"
#include "module/app/world-protocol/qw.pb.h"

ENGINE_ENUM(QuveloParty::ObstacleController::GameState, Loading, Tip, Starting, Playing, Waiting,
            Result)
ENGINE_COMPONENT(QuveloParty::ObstacleController, "QuveloParty.ObstacleController",
                 defaultVelocityMin, defaultVelocityMax, maximumVelocity, accelConstantMin,
                 accelConstantMax, duration, delay, defaultTickInterval, bonusVar1, bonusVar2,
                 bonusVar3, animatorController, noteContainer, woodCrashParticle, heartGroup,
                 buttonGroup, hearts, over, scorePanel, loseLifeGroup, fade, dim)
ENGINE_CALLS(QuveloParty::ObstacleController, OnClickJump, OnClickBend)

namespace QuveloParty {

using engine::Routine;
using engine::Seconds;
using VezeZurozu::Audio::MusicManager;
using TYPE = ObstacleNote::TYPE;

namespace {

constexpr const char* slide = "PartyGame/Obstacle/game_6_slide";
constexpr const char* bound = "PartyGame/Obstacle/game_6_bound";
constexpr const char* collision = "PartyGame/Obstacle/game_6_collision";
constexpr const char* jump = "PartyGame/Obstacle/game_6_jump";
constexpr const char* sit = "PartyGame/Obstacle/game_6_sit";

}  // namespace

// --- The round -------------------------------------------------------------------------------------

void ObstacleController::OnAwakePartyGame(const qwpb::DEPartyGameInfo& /*gameInfo*/) {
    PartySwitches::Now().showPlayerName.SetValue(false);
    PartySwitches::Now().showPlayerScore.SetValue(true);
    defaultVelocity_ = currentVelocity_ = random.Range(defaultVelocityMin, defaultVelocityMax);
    delayTime_ = delay;
    for (const auto& part : {heartGroup, buttonGroup, loseLifeGroup}) part->SetActive(false);
    noteContainer->Object().SetActive(false);
    AddPhases();
    fsm_.SwitchTo(GameState::Loading);
}

void ObstacleController::AddPhases() {
    using S = GameState;
    fsm_.Add(S::Loading, {.Play = [this] { return PlayLoading(); }});
    fsm_.Add(S::Tip, {.Play = [this] { return PlayTip(); },
                      .Leave = [this] { noteContainer->Object().SetActive(false); }});
    // The ranks can cut this phase short while the view is covered, so leaving it uncovers the
    // view.
    fsm_.Add(S::Starting,
             {.Play = [this] { return PlayStarting(); }, .Leave = [this] { fade->Hide(); }});
    fsm_.Add(S::Playing, {.Enter = [this] { BeginPlaying(); },
                          .Update = [this] { UpdatePlaying(); },
                          .Leave = [this] { buttonGroup->SetActive(false); }});
    fsm_.Add(S::Waiting, {});
    // PlayStarting() shows the buttons before the play begins; if the ranks come then, the Leave
    // of Playing never runs and the buttons are taken away here.
    fsm_.Add(S::Result, {.Enter = [this] { buttonGroup->SetActive(false); },
                         .Play = [this] { return PlayResult(); }});
}

void ObstacleController::OnEnterPartyGame(PlayerInfo& player) {
    PutInPlace(player);
    player.container->UseMotions(animatorController);
    UpdatePlayerScore(player.slotNo, "0");
    Display& display = DisplayOf(player);
    // Who is out isn't seen any more, but how it came.
    engine::SceneObject& place = *places.at(size_t(player.slotNo));
    display.props.Keep("PartyGame/Obstacle/FX_GC_Hit_B", place, display.crash);
    display.props.Keep("PartyGame/Obstacle/UIFX_GC_Obstacle_OUT", place, display.out);
    if (!player.IsLocal()) return;
    over->SetPosition(place.Position());
    scorePanel->Init(player.slotNo);
}

void ObstacleController::OnEnterPlayer(PlayerInfo& player) {
    OnEnterPartyGame(player);
    CheckToStartPlayer(player.userId);
}

void ObstacleController::OnLeavePlayer(PlayerInfo& player) {
    // The motions go at the speed of the course since FinishNote(); who leaves gets the normal
    // speed back.
    UndateAnimationSpeed(player, 1);
    DisplayOf(player).props.Clear();
}

void ObstacleController::OnDestroyPartyGame() {
    fsm_.Shutdown();
    for (PlayerInfo* player : Players()) OnLeavePlayer(*player);
}

// BeginPlaying() leaves `elapsedTime_` as it is, so time missed during the explanation still
// shortens the play: 20 seconds away leave 10 of 30. While `gameStarted` is NaN nothing is added.
void ObstacleController::OnReturned(double secondsAway) {
    // Also while it is explained: the others play on.
    if (!std::isnan(gameStarted)) elapsedTime_ += float(secondsAway);
}

void ObstacleController::OnResultPartyGame(const qwpb::DEPartyGameResult& /*result*/) {
    fsm_.SwitchTo(GameState::Result);
}

// --- Before it is played ---------------------------------------------------------------------------

Routine ObstacleController::PlayLoading() {
    props_.TakeSounds({slide, bound, collision, jump, sit});
    co_await props_.Arrived();
    co_await Entered();
    // Local() is dereferenced here, and its effects are asked for in OnEnterPartyGame(), so
    // Entered() has to be awaited first.
    co_await DisplayOf(*Local()).props.Arrived();
    CheckToStartUser();
}

Routine ObstacleController::PlayTip() {
    ShowPlayers(false);
    Fade(false);
    co_await Seconds(0.3);
    co_await ShowGameTip("QG_Tip_Obstacle");
    co_await Seconds(1);
    // How it will be.
    StartNote(TYPE::BEND);
    // StartNote() has set the speed of the course; the example goes at speed 1, where tick 4 of
    // 0.1 seconds falls on the 0.4 seconds below. No tick runs in this phase, so OnStoneCrash() is
    // called directly.
    noteContainer->speed = 1;
    co_await Seconds(0.4);
    OnStoneCrash();
    co_await Seconds(1.6);
    fsm_.SwitchTo(GameState::Starting);
}

Routine ObstacleController::PlayStarting() {
    fade->Show();
    co_await Seconds(fade->AnimationTime() + 0.3);
    buttonGroup->SetActive(true);
    heartGroup->SetActive(true);
    ShowPlayers(true);
    SetGameTime(duration);
    fade->Hide();
    co_await Seconds(fade->AnimationTime() + 0.3);
    co_await PlayStartEffect();
    fsm_.SwitchTo(GameState::Playing);
}

void ObstacleController::ShowPlayers(bool show) const {
    for (const PlayerInfo* player : Players()) player->container->Object().SetActive(show);
}

// --- The course ------------------------------------------------------------------------------------

void ObstacleController::BeginPlaying() {
    MusicManager::instance().Play("PartyGame/Obstacle/game_6_bgm", true, 0.3F);
    // The example has left its obstacle in progress, since only ticks move it on; without this the
    // play would go on with it.
    note_ = {};
    // The first tick is due at once and adds 0 to the elapsed time; UpdatePlaying() then puts in
    // the default interval.
    currentTickInterval_ = 0;
    nextTick_ = engine::Time::Now();
}

void ObstacleController::UpdatePlaying() {
    // As many as are due: so ticks and what one sees keep step on slow devices.
    while (fsm_.Is(GameState::Playing) && engine::Time::Now() >= nextTick_) {
        // Adds the interval that led to this tick, not the time of the clock: at speed 2 a tick of
        // an obstacle counts 0.05 seconds, one between obstacles 0.1.
        elapsedTime_ += currentTickInterval_;
        if (elapsedTime_ >= float(duration)) {
            // Who is out has sent the end in Crash() already; this keeps it to one result.
            if (player_.HasLife()) SendEnd();
            return fsm_.SwitchTo(GameState::Waiting);
        }
        SetGameTime(int(engine::RoundEven(double(float(duration) - elapsedTime_))));
        if (currentTickInterval_ == 0) currentTickInterval_ = defaultTickInterval;
        Tick();
        // Counted on from the due time, not from now, so a late frame is made up by further turns
        // of the loop.
        nextTick_ += double(currentTickInterval_);
    }
}

// The obstacle goes on before the user's move, and both before they are compared. So a move tapped
// at the obstacle's index 6 stands at 3 when that reaches 9 and at 4 when it reaches 10, within
// the protected 1 to 5.
void ObstacleController::Tick() {
    if (note_.IsInProgress()) {
        DoNote();
    } else if (delayTime_ <= 0) {
        delayTime_ = delay;
        StartNote(TYPE(random.Range(0, 2)));
        currentTickInterval_ = defaultTickInterval / currentVelocity_;
    } else {
        delayTime_ -= currentTickInterval_;
    }
    player_.Do();
    if (player_.HasLife() && player_.IsCrashWith(note_)) Crash();
}

void ObstacleController::StartNote(TYPE type) {
    note_.Start(type);
    noteContainer->Object().SetActive(true);
    noteContainer->speed = currentVelocity_;
    noteContainer->Play(type == TYPE::JUMP ? "obstacle1" : "obstacle2");
    Sound(slide);
}

void ObstacleController::DoNote() {
    note_.Do();
    if (note_.type == TYPE::BEND && note_.lifeIndex == ObstacleNote::stoneCrash) OnStoneCrash();
    if (!note_.IsInProgress()) FinishNote();
}

void ObstacleController::FinishNote() {
    const PlayerInfo* user = Local();
    if (user && player_.HasLife() && !note_.isCrashed) {
        player_.IncreaseScore();
        UpdatePlayerScore(user->slotNo, std::to_string(player_.score));
        scorePanel->SetScore(1);
        SendEvent("SCORE");
    }
    noteContainer->Object().SetActive(false);
    // Drawn whether or not the user got past, or the course would differ between devices. With a
    // first speed of 1 an obstacle adds 0.05 to 0.1, so the limit of 2 comes after about 10 to 20
    // of them.
    float more = random.Range(accelConstantMin, accelConstantMax) * defaultVelocity_;
    currentVelocity_ = std::min(currentVelocity_ + more, maximumVelocity);
    currentTickInterval_ = defaultTickInterval;
    for (const PlayerInfo* player : Players()) UndateAnimationSpeed(*player, currentVelocity_);
}

void ObstacleController::OnStoneCrash() const {
    GameProps::Replay(woodCrashParticle);
    Sound(bound);
}

// --- Players ---------------------------------------------------------------------------------------

void ObstacleController::Act(TYPE type) {
    const PlayerInfo* user = Local();
    // One move at a time: during its six ticks further taps are dropped, not kept for later.
    if (!user || !fsm_.Is(GameState::Playing) || player_.IsInAction() || !player_.HasLife()) return;
    bool jumps = type == TYPE::JUMP;
    (jumps ? player_.jump : player_.bend).Start();
    const char* key = jumps ? "JUMP" : "BEND";
    user->container->PlayAnimation(key);
    Sound(jumps ? jump : sit);
    SendEvent(key);
}

// IsCrashWith() has marked the obstacle before, so its second tick in the hit range takes no
// further life. The last life sends DIE and the end together; the course ticks on until the time
// is over.
void ObstacleController::Crash() {
    const PlayerInfo* user = Local();
    if (!user) return;
    player_.DecreaseLifeCount();
    UpdateHeartColor();
    ShowCrash(*user);
    GameProps::Replay(loseLifeGroup);
    if (player_.HasLife()) return SendEvent("CRASH");
    ShowOut(*user);
    buttonGroup->SetActive(false);
    dim->Show();
    SendEvent("DIE");
    SendEnd();
}

void ObstacleController::ShowCrash(const PlayerInfo& player) {
    GameProps::Replay(DisplayOf(player).crash);
    Sound(collision);
}

void ObstacleController::ShowOut(const PlayerInfo& player) {
    GameProps::Replay(DisplayOf(player).out);
    player.container->Object().SetActive(false);
}

void ObstacleController::UndateAnimationSpeed(const PlayerInfo& player, float speed) {
    auto* animator = player.container ? player.container->Animator() : nullptr;
    if (animator) animator->speed = speed;
}

void ObstacleController::UpdateHeartColor() const {
    constexpr float lost = 0.4F;
    // Hearts fade from the front of the list: with 5 hearts and 3 lives left it is the first two.
    for (size_t i = 0; i + size_t(player_.lifeCount) < hearts.size(); ++i)
        hearts[i]->color.a = lost;
}

void ObstacleController::OnSyncPlayer(PlayerInfo& player, const qwpb::PlayerPartyGameInfo& state) {
    if (player.IsLocal() || !state.has_avoidobstacleinfo()) return;
    const std::string& key = state.avoidobstacleinfo().eventkey();
    if (key == "JUMP" || key == "BEND") player.container->PlayAnimation(key);
    if (key == "CRASH" || key == "DIE") ShowCrash(player);
    if (key == "DIE") ShowOut(player);
    if (key != "SCORE") return;
    // Points are counted by events, not read from the state's score, so each SCORE adds one.
    ObstaclePlayer& shown = DisplayOf(player).player;
    shown.IncreaseScore();
    UpdatePlayerScore(player.slotNo, std::to_string(shown.score));
}

// --- The server ------------------------------------------------------------------------------------

int ObstacleController::GetBonus() const {
    // With the defaults, 10 points are 5 too few: 50 - 5 * 4 = 30. For 2 points it comes to -2,
    // which becomes 0.
    int missing = std::max(bonusVar2 - player_.score, 0);
    return std::clamp(bonusVar1 - missing * bonusVar3, 0, 100);
}

qwpb::PlayerPartyGameInfo ObstacleController::State() const {
    qwpb::PlayerPartyGameInfo state;
    state.set_score(player_.score);
    state.set_isplay(player_.score > 0);
    return state;
}

void ObstacleController::SendEvent(const char* key) {
    qwpb::PlayerPartyGameInfo state = State();
    state.mutable_avoidobstacleinfo()->set_eventkey(key);
    SyncResult(state);
}

void ObstacleController::SendEnd() {
    qwpb::PlayerPartyGameInfo result = State();
    result.set_bonusscore(GetBonus());
    SendResult(result);
}

// --- After it --------------------------------------------------------------------------------------

Routine ObstacleController::PlayResult() {
    co_await PlayFinishEffect();
    HideGameTimer();
    fade->Show();
    co_await Seconds(fade->AnimationTime());
    dim->Hide();
    heartGroup->SetActive(false);
    noteContainer->Object().SetActive(false);
    // Behind the cover, those who are out come back for the ranks.
    ShowPlayers(true);
    for (const PlayerInfo* player : Players()) UndateAnimationSpeed(*player, 1);
    fade->Hide();
    co_await PlayRanks(3);
}

}  // namespace QuveloParty
