/*
 * Runs a round in which players come down by parachute and then dodge moving spotlights that cost
 * points. Boxes and the ways of the lights are drawn once at the beginning; after that, falling
 * heights and lights follow from the clock. Phases lead up to Playing, which begins when
 * ElapsedTimeSec() reaches FORCE_START_TIME, however far the routines have come. The user's figure
 * has a controller, the others have listeners, and both are reached by their common base. Points
 * are kept in `playerScore_`; when the user has none left the play goes to GameOver, which sends
 * the end early, otherwise Finish sends it.
 */
#include "module/app/party/game/spotlight/PartyGameSpotlights.h"

#include <algorithm>
#include <cmath>
#include <numeric>

#include "engine/base/Record.h"
#include "engine/device/Screen.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.Common/sound/MusicManager.h"
#include "module/app/party/game/PartySwitches.h"
#include "module/app/world-network/dispatch/PartyStreamDispatcher.h"
#include "module/app/world-protocol/qw.pb.h"

ENGINE_ENUM(QuveloParty::PartyGameSpotlights::State, Init, Tip, Intro, Starting, Playing, GameOver,
            Finish, Result)
ENGINE_COMPONENT(QuveloParty::PartyGameSpotlights, "QuveloParty.PartyGameSpotlights", setting,
                 generalLight, spotlightRoot, boxRoot, joystick, view, fade)

namespace QuveloParty {

using engine::Routine;
using engine::Seconds;
using PLAY_STATE = SpotlightCharacterMovementBase::PLAY_STATE;
using VezeZurozu::Audio::MusicManager;

namespace {

constexpr const char* shot = "PartyGame/SpotLight/game_5_shot";
constexpr const char* intro = "PartyGame/SpotLight/game_5_intro";

}  // namespace

// --- The course ------------------------------------------------------------------------------------

void PartyGameSpotlights::OnAwakePartyGame(const qwpb::DEPartyGameInfo& /*gameInfo*/) {
    PartySwitches::Now().showPlayerName.SetValue(false);
    PartySwitches::Now().showPlayerScore.SetValue(true);
    ShowJoystick(false);
    prevAmbientColor_ = engine::Light::Ambient();
    engine::Light::SetAmbient(setting->ambientColor);
    generalLight->intensity = setting->generalLightIntensity;
    // Boxes before lights: both draw from `random`, and another order would give another course.
    InitBox();
    InitSpotlights();
    AddPhases();
    fsm_.SwitchTo(State::Init);
}

void PartyGameSpotlights::InitBox() {
    std::vector<size_t> places(boxRoot->ChildCount());
    std::iota(places.begin(), places.end(), 0);
    auto put = [this](size_t place) {
        // Only the building depends on the template, not the drawing, so the draws that follow
        // stay the same without one.
        if (setting->boxTemplate) Instantiate(*setting->boxTemplate, &boxRoot->Child(place));
    };
    if (size_t(setting->NumberOfBox) >= places.size()) {
        std::ranges::for_each(places, put);
        return;
    }
    for (int i = 0; i < setting->NumberOfBox; ++i) {
        auto drawn = places.begin() + random.Range(0, int(places.size()));
        put(*drawn);
        // No place is taken twice: 3 boxes on 5 places are drawn from 5, then 4, then 3.
        places.erase(drawn);
    }
}

void PartyGameSpotlights::InitSpotlights() {
    if (!setting->spotlightTemplate) return;
    auto starts = setting->GetStartList();
    auto normals = setting->GetNormalList();
    // One light for each time of appearance, in the same order; UpdateSpotlights() pairs the two
    // lists by index.
    for (size_t i = 0; i < setting->spotlightAppearTime.size(); ++i) {
        auto& light =
            *Instantiate(*setting->spotlightTemplate, spotlightRoot.Get()).Get<Spotlight>();
        light.Init(setting->time, setting->tick);
        light.SetPath(DrawPath(starts, normals));
        light.onSpotlight.Add(*this, [this] { OnSpotlight(); });
        spotlightList_.emplace_back(light);
    }
}

// Chains paths end to start: one of `starts`, which must not be empty, then up to ten of
// `normals`. Where nothing fits, nothing is drawn or added, and as the end stays the same, the
// remaining turns find nothing either. So a way has 1 to 11 paths.
std::vector<SpotlightPath> PartyGameSpotlights::DrawPath(
    const std::vector<SpotlightPath>& starts, const std::vector<SpotlightPath>& normals) {
    constexpr int extensions = 10;
    std::vector<SpotlightPath> way{starts.at(size_t(random.Range(0, int(starts.size()))))};
    for (int i = 0; i < extensions; ++i) {
        std::vector<const SpotlightPath*> next;
        for (const SpotlightPath& path : normals) {
            if (path.GetFirst() == way.back().GetLast()) next.push_back(&path);
        }
        // Of several the last one is never taken: that is how all devices draw.
        if (!next.empty()) way.push_back(*next[size_t(random.Range(0, int(next.size()) - 1))]);
    }
    return way;
}

void PartyGameSpotlights::UpdateSpotlights() {
    auto elapsed = float(std::clamp(GamePlayTime(), 0.0, double(setting->playTime)));
    for (size_t i = 0; i < spotlightList_.size(); ++i) {
        float appears = setting->spotlightAppearTime[i];
        spotlightList_[i]->SetIsShow(elapsed >= appears);
        // Each light has its own time: one that appears at 5 is 7 seconds along its way at 12, and
        // gets -2 at 3, when it is hidden.
        spotlightList_[i]->UpdatePosition(elapsed - appears);
    }
}

// --- Players ---------------------------------------------------------------------------------------

void PartyGameSpotlights::OnEnterPartyGame(PlayerInfo& player) {
    InitQuvelo(player);
    auto& controller = player.container->Object().Add<SpotlightCharacterMovementController>();
    controller.ConnectJoystick(*joystick);
    controller.SetPlayState(PLAY_STATE::PARACHUTE);
    controller.LoadParachute(setting->parachuteTemplate);
    props_.Keep("PartyGame/FX_GC_Hit_A", player.container->Object(), hit_);
}

void PartyGameSpotlights::OnEnterPlayer(PlayerInfo& player) {
    InitQuvelo(player);
    auto& listener = player.container->Object().Add<SpotlightCharacterMoveListener>();
    listener.SetPlayState(PLAY_STATE::PARACHUTE);
    listener.LoadParachute(setting->parachuteTemplate);
    listener.StopMove();
    CheckToStartPlayer(player.userId);
}

void PartyGameSpotlights::InitQuvelo(PlayerInfo& player) {
    PutInPlace(player);
    player.container->UseMotions(setting->quveloAnim);
    player.container->OnArrowLightAffected(true);
    player.container->Object().SetLocalPosition({0, PARACHUTE_HEIGHT, 0});
    // The stage is large.
    player.container->Object().SetLocalScale(engine::Vector3(1.6F));
    SetScore(player.slotNo, setting->startScore);
}

// Finds the user's controller and the others' listeners alike. Null after Release(), so callers
// have to check.
SpotlightCharacterMovementBase* PartyGameSpotlights::MovementOf(const PlayerInfo& player) {
    return player.container ? player.container->Object().Get<SpotlightCharacterMovementBase>()
                            : nullptr;
}

SpotlightCharacterMovementController* PartyGameSpotlights::Controller() const {
    const PlayerInfo* user = Local();
    return user && user->container
               ? user->container->Object().Get<SpotlightCharacterMovementController>()
               : nullptr;
}

void PartyGameSpotlights::SetPlayState(PLAY_STATE state) const {
    for (const PlayerInfo* player : Players()) {
        auto* movement = MovementOf(*player);
        if (!movement) continue;
        movement->SetPlayState(state);
        movement->StopMove();
    }
}

// Height of a fall with drag that grows with the square of the speed, worked out anew from the
// time, so slow frames don't delay the landing. The greater `k`, the slower: the speed nears
// sqrt(g / k), about 1 a second under the parachute and 3.7 without. After one second that makes
// 0.92 and 2.75 fallen.
void PartyGameSpotlights::Fall() {
    if (isOnGround_) return;
    constexpr double g = 9.8;
    bool hasParachute = fsm_.Is(State::Tip);
    double k = hasParachute ? 10 : 0.71;
    double from = hasParachute ? PARACHUTE_HEIGHT : fallingHeight_;
    double time = std::max(ElapsedTimeSec() - (hasParachute ? 0 : fallingTimestamp_), 0.0);
    double height = std::max(from - std::log(std::cosh(std::sqrt(k * g) * time)) / k, 0.0);
    for (const PlayerInfo* player : Players()) {
        engine::SceneObject& object = player->container->Object();
        engine::Vector3 place = object.LocalPosition();
        object.SetLocalPosition({place.x, float(height), place.z});
    }
    // std::max() gives exactly 0 at the ground, so the comparison holds; from then on Fall() does
    // nothing.
    isOnGround_ = height == 0;
}

void PartyGameSpotlights::SetPlayingMode() {
    // Stops Fall(), which is still called in the Starting phase and could otherwise lift the
    // figures again.
    isOnGround_ = true;
    for (const PlayerInfo* player : Players()) player->container->Object().SetLocalPosition({});
    SetPlayState(PLAY_STATE::PLAYING);
}

void PartyGameSpotlights::Release(PlayerInfo& player) {
    if (auto* movement = MovementOf(player)) DestroyNow(*movement);
}

void PartyGameSpotlights::OnLeavePlayer(PlayerInfo& player) {
    // The hit effect hangs on the user's figure, so it stays when somebody else leaves.
    if (player.IsLocal()) props_.Clear();
    Release(player);
}

void PartyGameSpotlights::ResetGameSettings() {
    props_.Clear();
    for (PlayerInfo* player : Players()) Release(*player);
    // Called behind the cover in PlayResult() and again when the round is destroyed. The exchange
    // empties the stored colour, so the second call doesn't overwrite an ambient light set since.
    if (prevAmbientColor_) engine::Light::SetAmbient(*std::exchange(prevAmbientColor_, {}));
    generalLight->intensity = setting->generalLightDefault;
}

void PartyGameSpotlights::OnDestroyPartyGame() {
    fsm_.Shutdown();
    ResetGameSettings();
}

// --- Points ----------------------------------------------------------------------------------------

void PartyGameSpotlights::SetScore(int slot, int score) {
    playerScore_.at(size_t(slot)) = score;
    UpdatePlayerScore(slot, std::to_string(score));
}

void PartyGameSpotlights::OnSyncPlayer(PlayerInfo& player, const qwpb::PlayerPartyGameInfo& state) {
    // The user's points are counted on this device; an older state coming back would undo a loss.
    if (!player.IsLocal()) SetScore(player.slotNo, int(state.score()));
}
void PartyGameSpotlights::OnResultPlayer(PlayerInfo& player,
                                         const qwpb::PlayerPartyGameInfo& result) {
    SetScore(player.slotNo, int(result.score()));
}

void PartyGameSpotlights::OnResultPartyGame(const qwpb::DEPartyGameResult& result) {
    for (const qwpb::PartyGameResult& item : result.items()) {
        if (PlayerInfo* player = Find(item.accountid()))
            OnResultPlayer(*player, item.playergamerecord());
    }
    fsm_.SwitchTo(State::Result);
}

void PartyGameSpotlights::OnSpotlight() {
    const PlayerInfo* user = Local();
    // In GameOver the lights still move, but cost nothing.
    if (!user || !fsm_.Is(State::Playing)) return;
    SetScore(user->slotNo, std::max(Score(user->slotNo) - setting->decreaseScore, 0));
    Sound(shot);
    // One burst after the other.
    if (engine::Time::Now() < nextHitEffect_) return;
    nextHitEffect_ = engine::Time::Now() + 0.3;
    GameProps::Replay(hit_);
}

void PartyGameSpotlights::OnReturned(double secondsAway) {
    const PlayerInfo* user = Local();
    double now = GamePlayTime();
    // Relies on the order of State: the phases after Playing take no more penalties. Earlier ones
    // do, as the clock may have passed into the play while the device was away. Written as !(now >
    // 0) so that NaN is turned away too.
    if (!user || !(now > 0) || int(fsm_.CurrentState()) > int(State::Playing)) return;
    // As if one had stood in a light, but only while it is played.
    double end = setting->playTime;
    // The part of the absence that lies within the play. Say that lasts 60: back at 70 after 20
    // seconds makes 60 - 50 = 10, back at 10 after 25 makes 10 - 0 = 10. With a tick of 3 either
    // costs 3 times.
    double away = std::min(now, end) - std::clamp(now - secondsAway, 0.0, end);
    auto times = int(away / double(setting->penaltyTick));
    engine::Log::Info("[PENALTY] : " + std::to_string(times) + " times.");
    if (times <= 0) return;
    int lost = times * setting->penaltyDecreaseScore;
    SetScore(user->slotNo, std::max(Score(user->slotNo) - lost, 0));
    Sound(shot);
}

int PartyGameSpotlights::GetBonuseScore(int lastScore) const {
    // Two less for each point lost: 20 lost give 60, 50 or more give 0.
    return std::clamp(100 - (setting->startScore - lastScore) * 2, 0, 100);
}

void PartyGameSpotlights::SyncScore() {
    // Numbers the periods and sends when the number changes: with a period of 2, going from 3.9 to
    // 4.0 seconds leads from 1 to 2. Periods skipped by a long frame aren't made up.
    auto index = int(GamePlayTime() / double(setting->syncPeriod));
    if (std::exchange(lastSyncIndex_, index) == index) return;
    const PlayerInfo* user = Local();
    if (!user) return;
    qwpb::PlayerPartyGameInfo state;
    state.set_isplay(true);
    state.set_score(Score(user->slotNo));
    SyncResult(state);
}

void PartyGameSpotlights::SendEnd(int remainTime, int remainHP, int bonus) {
    const PlayerInfo* user = Local();
    if (!user) return;
    qwpb::PlayerPartyGameInfo result;
    result.set_score(Score(user->slotNo));
    result.set_isplay(result.score() != 0);
    result.set_bonusscore(bonus);
    result.mutable_spotlightinfo()->set_remaintime(remainTime);
    result.mutable_spotlightinfo()->set_remainhp(remainHP);
    SendResult(result);
}

// --- Phases ----------------------------------------------------------------------------------------

void PartyGameSpotlights::AddPhases() {
    using S = State;
    auto comeDown = [this] {
        Fall();
        // However far a slow device has come.
        if (ElapsedTimeSec() >= FORCE_START_TIME) fsm_.SwitchTo(State::Playing);
    };
    fsm_.Add(S::Init, {.Play = [this] { return PlayInit(); }});
    fsm_.Add(S::Tip, {.Play = [this] { return PlayTip(); }, .Update = comeDown});
    fsm_.Add(S::Intro, {.Play = [this] { return PlayIntro(); }, .Update = comeDown});
    // The clock may end this phase while the view is covered, so leaving it uncovers the view.
    fsm_.Add(S::Starting, {.Play = [this] { return PlayStart(); },
                           .Update = comeDown,
                           .Leave = [this] { fade->Hide(); }});
    fsm_.Add(S::Playing, {.Enter = [this] { EnterPlaying(); },
                          .Update = [this] { UpdatePlaying(); },
                          .Leave = [this] { ShowJoystick(false); }});
    // The lights go on until the time is over, though the user's end has been sent.
    fsm_.Add(S::GameOver, {.Enter = [this] { EnterGameOver(); },
                           .Update =
                               [this] {
                                   UpdateSpotlights();
                                   if (GamePlayTime() >= setting->playTime)
                                       fsm_.SwitchTo(State::Finish);
                               }});
    fsm_.Add(S::Finish, {.Enter = [this] { EnterFinish(); }});
    fsm_.Add(S::Result,
             {.Enter = [this] { ShowJoystick(false); }, .Play = [this] { return PlayResult(); }});
}

void PartyGameSpotlights::TurnView() const {
    float angle = engine::Screen::Width() > engine::Screen::Height() ? 90 : 0;
    view->SetLocalAngles({0, angle, 0});
    if (auto* controller = Controller()) controller->viewAngle = angle;
}

void PartyGameSpotlights::OnFrame() {
    TurnView();
    fsm_.Update();
    double now = GamePlayTime();
    // From the start to the ranks.
    if (std::isnan(now) || fsm_.Is(State::Result)) return;
    // Rounded up, so 0 shows only when the time is over; the limits hold it at the full time
    // before the play.
    SetGameTime(
        int(std::ceil(std::clamp(setting->playTime - now, 0.0, double(setting->playTime)))));
}

Routine PartyGameSpotlights::PlayInit() {
    props_.TakeSounds({shot, intro});
    co_await props_.Arrived();
    co_await Entered();
    CheckToStartUser();
}

Routine PartyGameSpotlights::PlayTip() {
    MusicManager::instance().Play("PartyGame/SpotLight/game_5_bgm", true, 0.5F);
    Sound(intro);
    Fade(false);
    co_await Seconds(0.3);
    ShowGameTip("QG_Tip_Spotlight");
    // The tip isn't awaited, so the phase lasts TIP_TIME in all, however long the tip is shown.
    co_await Seconds(TIP_TIME - 0.3);
    fsm_.SwitchTo(State::Intro);
}

Routine PartyGameSpotlights::PlayIntro() {
    SetPlayState(PLAY_STATE::FALL);
    const PlayerInfo* user = Local();
    // Taken before the first wait, since Fall() goes on from here in this phase. One height serves
    // for all, as Fall() gives everybody the same.
    if (user) fallingHeight_ = user->container->Object().LocalPosition().y;
    fallingTimestamp_ = ElapsedTimeSec();
    co_await Seconds(INTRO_TIME);
    fsm_.SwitchTo(State::Starting);
}

Routine PartyGameSpotlights::PlayStart() {
    fade->Show();
    co_await Seconds(fade->AnimationTime());
    SetPlayingMode();
    // The thumb may lie on it before it steers.
    joystick->Object().SetActive(true);
    co_await Seconds(0.5);
    fade->Hide();
    co_await Seconds(fade->AnimationTime());
    // The server's clock begins the play.
    co_await PlayStartEffect();
}

void PartyGameSpotlights::EnterPlaying() {
    // PlayStart() does this too, but the clock may have overtaken it.
    SetPlayingMode();
    ShowJoystick(true);
    for (const PlayerInfo* player : Players()) {
        if (auto* movement = MovementOf(*player)) movement->Init(streamDispatcher.Get());
    }
    if (auto* controller = Controller()) controller->enableSync = true;
}

void PartyGameSpotlights::UpdatePlaying() {
    UpdateSpotlights();
    SyncScore();
    const PlayerInfo* user = Local();
    // Points are looked at before the time: who has none left in the last frame goes to GameOver,
    // not to Finish.
    if (user && Score(user->slotNo) == 0) return fsm_.SwitchTo(State::GameOver);
    if (GamePlayTime() >= setting->playTime) fsm_.SwitchTo(State::Finish);
}

void PartyGameSpotlights::EnterGameOver() {
    // By FAIL, EnterFinish() later sees that the end has been sent.
    if (auto* controller = Controller()) controller->SetPlayState(PLAY_STATE::FAIL);
    double left = std::clamp(setting->playTime - GamePlayTime(), 0.0, double(setting->playTime));
    SendEnd(int(std::ceil(left)), 0, 0);
}

void PartyGameSpotlights::EnterFinish() {
    for (const auto& light : spotlightList_) light->SetIsEnable(false);
    const PlayerInfo* user = Local();
    auto* controller = Controller();
    // Only who is still playing sends the end here. A controller also means that there is a user,
    // so `user` needs no check below.
    if (!controller || controller->PlayState() != PLAY_STATE::PLAYING) return;
    int score = Score(user->slotNo);
    SendEnd(0, score, GetBonuseScore(score));
    controller->SetPlayState(score != 0 ? PLAY_STATE::SUCCESS : PLAY_STATE::FAIL);
}

Routine PartyGameSpotlights::PlayResult() {
    HideGameTimer();
    for (const PlayerInfo* player : Players()) {
        auto* listener = player->container->Object().Get<SpotlightCharacterMoveListener>();
        if (listener) listener->isFlush = true;
    }
    co_await Seconds(1.5);
    co_await PlayFinishEffect();
    fade->Show();
    co_await Seconds(fade->AnimationTime());
    // Behind the cover, since light and movements change at once.
    ResetGameSettings();
    fade->Hide();
    co_await PlayRanks(3);
}

void PartyGameSpotlights::ShowJoystick(bool show) const {
    joystick->blockInput = !show;
    // Done for showing and hiding alike, so that a stick held before doesn't steer on.
    joystick->ResetInput();
    joystick->Object().SetActive(show);
}

}  // namespace QuveloParty
