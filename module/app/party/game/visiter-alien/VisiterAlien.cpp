/*
 * Runs the counting game as a state machine: loading, tip, intro, Playing once for each bus, a
 * countdown, then waiting, finish and result. The course is drawn from the seeded random before
 * anything loads, so goalCount_ is known from the start and loading only turns seats into figures.
 * Taps raise touchCount_; its difference from goalCount_ is what gets sent, and the differences of
 * others are turned back into counts for the cards. The ranks move the game to Finish from
 * whatever state it is in.
 */
#include "module/app/party/game/visiter-alien/VisiterAlien.h"

#include <algorithm>
#include <numeric>

#include "engine/animation/ClipPlayer.h"
#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "engine/base/Random.h"
#include "engine/base/Record.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.Common/sound/MusicManager.h"
#include "module/app/party/game/PartySwitches.h"
#include "module/app/world-protocol/qw.pb.h"

ENGINE_RECORD(QuveloParty::VisiterAlienSetting::Phase, minCount, maxCount, fakeMinCount,
              fakeMaxCount, speed)
ENGINE_COMPONENT(QuveloParty::VisiterAlienSetting, "QuveloParty.VisiterAlienSetting", phases,
                 fSeatCount, fFollowerStartX, fFallDownStartTime, fFallDownPositionX, countDown,
                 fDurationMotion, bgm, templateAnimator)
ENGINE_ENUM(QuveloParty::VisiterAlien::GameState, Loading, Tip, Intro, Starting, Playing, Outro,
            Waiting, Finish, Result)
ENGINE_RECORD(QuveloParty::VisiterAlien::PhaseToggle, rect, text)
ENGINE_COMPONENT(QuveloParty::VisiterAlien, "QuveloParty.VisiterAlien", setting, gameCamera,
                 cameraSettingIntro, cameraSettingGame, beginBusPostion, endBusPosition,
                 transParentResource, btnCountUp, countText, grpPhase, phaseToggles, fade, uiResult)
ENGINE_CALLS(QuveloParty::VisiterAlien, OnClickCountUp)

namespace QuveloParty {

using engine::Routine;
using engine::SceneObject;
using engine::Seconds;
using engine::Vector3;
using VezeZurozu::Audio::MusicManager;

namespace {

constexpr const char* busSound = "PartyGame/VisiterAlien/game_7_Bus";
constexpr const char* alienSound = "PartyGame/VisiterAlien/game_7_Alien";
constexpr const char* followerSound = "PartyGame/VisiterAlien/game_7_Alien2";
constexpr const char* touchSound = "PartyGame/VisiterAlien/game_7_Touch";

/// Each in a way of his own.
void Liven(const SceneObject& figures) {
    for (auto* figure : figures.GetAllBelow<engine::ClipPlayer>()) {
        // Looks only, so this draws from engine::Random and leaves alone the seeded random on
        // which the common course depends.
        int any = engine::Random::Range(0, int(figure->clips.size()));
        if (!figure->clips.empty()) figure->Play(figure->clips[size_t(any)]->name);
    }
}

}  // namespace

// --- The course ------------------------------------------------------------------------------------

void VisiterAlien::OnAwakePartyGame(const qwpb::DEPartyGameInfo& gameInfo) {
    engine::Log::Info(engine::Format("Game Type : {0}", int(gameInfo.gametype())));
    PartySwitches::Now().showPlayerName.SetValue(false);
    PartySwitches::Now().showPlayerScore.SetValue(false);
    // The course has to exist before Loading begins, since PlayLoading sizes and fills the buses
    // from phases_. The states must be added before the switch as well.
    DrawCourse();
    for (const auto& part : {btnCountUp, grpPhase}) part->SetActive(false);
    uiResult->Object().SetActive(false);
    AddPhases();
    fsm_.SwitchTo(GameState::Loading);
}

// The order of the draws is part of the course: first every bus, then the follower. One draw more
// or less shifts all that come after it, and players with the same seed would no longer see the
// same. Buses with 4, 2 and 5 aliens and a follower make a goal of 12.
void VisiterAlien::DrawCourse() {
    for (const VisiterAlienSetting::Phase& phase : setting->phases)
        phases_.push_back(DrawSeats(phase));
    for (const Seats& seats : phases_) goalCount_ += int(std::ranges::count(seats, eSeat::Alien));
    // The upper end is left out, so this is one chance in three.
    bExistFollower_ = random.Range(0, 3) == 0;
    goalCount_ += bExistFollower_ ? 1 : 0;
}

// Draws how many sit in the bus, shuffles the seat numbers and hands them out in that order,
// aliens first. With 15 seats, 4 aliens and 3 others, order[0] to order[3] get aliens, order[4] to
// order[6] a penguin or a dog, and 8 seats stay empty.
VisiterAlien::Seats VisiterAlien::DrawSeats(const VisiterAlienSetting::Phase& phase) {
    auto aliens = size_t(random.Range(phase.minCount, phase.maxCount + 1));
    auto others = size_t(random.Range(phase.fakeMinCount, phase.fakeMaxCount + 1));
    std::vector<size_t> order(size_t(setting->fSeatCount));
    std::iota(order.begin(), order.end(), 0);
    // A Fisher-Yates shuffle from the back: with 15 left it draws from 0 to 14, swaps that one
    // into place 14 and goes on with the 14 before it.
    for (size_t left = order.size(); left > 1;) {
        auto any = size_t(random.Range(0, int(left)));
        std::swap(order[--left], order[any]);
    }
    Seats seats(order.size(), eSeat::Empty);
    // Where the ranges ask for more than there are seats, the bus is just full, and the others are
    // the first to be left out. The goal is counted from the seats, so it still fits.
    for (size_t i = 0; i < std::min(aliens + others, order.size()); ++i) {
        bool isAlien = i < aliens;
        seats[order[i]] = isAlien                   ? eSeat::Alien
                          : random.Range(0, 2) != 0 ? eSeat::Penguin
                                                    : eSeat::Dog;
    }
    return seats;
}

void VisiterAlien::TakeBus(size_t place, const Seats& seats) {
    // The remainder gives the intro's bus, which has the place after the last phase, the look of
    // the first: with three phases, places 0 to 2 take 01 to 03 and place 3 takes 01 again. The
    // seats are captured by value because the intro's are a temporary.
    visitors_.Take(engine::Format("PartyGame/VisiterAlien/VA_Bus_0{0}", place % phases_.size() + 1),
                   *transParentResource, [this, place, seats](SceneObject& bus) {
                       buses_[place] = bus;
                       // A bus that arrives when its turn has already begun is shown at once, as
                       // BeginBus has then passed it by. Any other stays hidden until it is
                       // needed.
                       bus.SetActive(fsm_.Is(GameState::Playing) && currentPhase_ == place);
                       FillBus(bus, seats);
                   });
}

void VisiterAlien::FillBus(const SceneObject& bus, const Seats& seats) {
    // Indexed by eSeat, so the order must be that of the enum.
    constexpr const char* passengers[] = {"", "Alien", "dog", "penguin"};
    SceneObject& places = *bus.Child("Visiter Positions");
    for (size_t i = 0; i < seats.size(); ++i) {
        // A model with fewer places than the setting has seats costs a warning and those
        // passengers, not the game.
        if (i >= places.ChildCount()) {
            engine::Log::Warning(
                engine::Format("visiterPosition Count Error. {0} // {1}", places.ChildCount(), i));
        } else if (seats[i] != eSeat::Empty) {
            visitors_.Take(std::string("PartyGame/VisiterAlien/VACha_") + passengers[int(seats[i])],
                           places.Child(i), [](SceneObject& passenger) { Liven(passenger); });
        }
    }
}

// --- Who plays -------------------------------------------------------------------------------------

void VisiterAlien::OnEnterPartyGame(PlayerInfo& player) {
    PutInPlace(player);
    player.container->UseMotions(setting->templateAnimator);
    // Hung on the player's own place and kept by slot, so that PlayIntro can replay it and
    // EndIntro hide it.
    props_.Keep("PartyGame/VisiterAlien/UIFX_GC_Alien_Question", *places.at(size_t(player.slotNo)),
                questions_.at(size_t(player.slotNo)));
}

void VisiterAlien::OnEnterPlayer(PlayerInfo& player) {
    OnEnterPartyGame(player);
    CheckToStartPlayer(player.userId);
}

/// The cards may be seen already.
void VisiterAlien::OnLeavePlayer(PlayerInfo& player) {
    const VisiterAlienResultPlayer& card = uiResult->Card(player.slotNo);
    card.rank->SetActive(false);
    card.exit->SetActive(true);
}

void VisiterAlien::ShowPlayers(bool show) const {
    for (const PlayerInfo* player : Players()) player->container->Object().SetActive(show);
}

void VisiterAlien::OnResultPlayer(PlayerInfo& player, const qwpb::PlayerPartyGameInfo& result) {
    if (!result.has_aliencountinginfo()) return;
    // Others may send anything.
    constexpr int most = 9999;
    // The lower bound keeps the count from going below zero, the upper one keeps the sum from
    // overflowing. With a goal of 12, -3 gives 9, and -50 becomes -12 and gives 0.
    int off = std::clamp(result.aliencountinginfo().count(), -goalCount_, most);
    resultCount_.at(size_t(player.slotNo)) = goalCount_ + off;
}

void VisiterAlien::OnResultPartyGame(const qwpb::DEPartyGameResult& /*result*/) {
    // The own count comes straight from the taps, so the card is right even if the ranks arrive
    // before SendCount has run.
    if (const PlayerInfo* user = Local()) resultCount_.at(size_t(user->slotNo)) = touchCount_;
    fsm_.SwitchTo(GameState::Finish);
}

// --- Phases ----------------------------------------------------------------------------------------

void VisiterAlien::AddPhases() {
    using S = GameState;
    fsm_.Add(S::Loading, {.Play = [this] { return PlayLoading(); }});
    fsm_.Add(S::Tip, {.Play = [this] { return PlayTip(); }});
    // The clearing up hangs on leaving the state and not on the end of PlayIntro, so it is also
    // done when the ranks cut the intro short.
    fsm_.Add(S::Intro, {.Play = [this] { return PlayIntro(); }, .Leave = [this] { EndIntro(); }});
    fsm_.Add(S::Starting, {.Play = [this] { return PlayStarting(); }});
    // Entered anew for each bus: DriveBus switches from Playing to Playing, which runs EndBus for
    // the old bus and BeginBus for the next.
    fsm_.Add(S::Playing, {.Enter = [this] { BeginBus(); },
                          .Update = [this] { DriveBus(); },
                          .Leave = [this] { EndBus(); }});
    fsm_.Add(S::Outro,
             {.Play = [this] { return PlayOutro(); }, .Leave = [this] { HideGameTimer(); }});
    // Nothing here leads on by itself; the state lasts until OnResultPartyGame.
    fsm_.Add(S::Waiting, {.Enter = [this] { SendCount(); }});
    fsm_.Add(S::Finish, {.Play = [this] { return PlayFinish(); }});
    fsm_.Add(S::Result, {.Play = [this] { return PlayResult(); }});
}

Routine VisiterAlien::PlayLoading() {
    // Sized before the first TakeBus, since each arriving bus is stored by its index. The one
    // place more is for the intro's bus.
    buses_.resize(phases_.size() + 1);
    for (size_t i = 0; i < phases_.size(); ++i) TakeBus(i, phases_[i]);
    // The first one shows what an alien is.
    TakeBus(phases_.size(), Seats(size_t(setting->fSeatCount), eSeat::Alien));
    if (bExistFollower_)
        visitors_.Keep("PartyGame/VisiterAlien/VACha_Follower", *transParentResource, follower_);
    props_.Keep("PartyGame/UIFX_GC_ButtonTouch", *btnCountUp, touch_);
    props_.TakeSounds({busSound, alienSound, followerSound, touchSound});
    co_await visitors_.Arrived(GameProps::WithoutWhichThereIsNoGame);
    co_await props_.Arrived();
    co_await Entered();
    // Comes last, so that this check isn't made while buses or sounds are still on their way.
    CheckToStartUser();
}

Routine VisiterAlien::PlayTip() {
    cameraSettingIntro.ApplyTo(*gameCamera);
    Fade(false);
    co_await Seconds(0.3);
    co_await ShowGameTip("QG_Tip_Alien");
    fsm_.SwitchTo(GameState::Intro);
}

Routine VisiterAlien::PlayIntro() {
    PlayHello();
    for (const PlayerInfo* player : Players())
        GameProps::Replay(questions_.at(size_t(player->slotNo)));
    // Without this bus the intro goes straight on to the fade.
    if (auto bus = buses_.back()) {
        bus->SetActive(true);
        Liven(*bus);
        bPlaySoundOneShot_ = false;
        stopwatch_.Restart();
        while (!MoveBus(bus, setting->phases.back().speed)) co_await engine::NextFrame{};
    }
    // The screen is covered before the switch, because EndIntro starts to uncover it and
    // PlayStarting moves the players and the camera at that moment.
    fade->Show();
    co_await Seconds(fade->AnimationTime());
    fsm_.SwitchTo(GameState::Starting);
}

void VisiterAlien::EndIntro() {
    if (buses_.back()) buses_.back()->SetActive(false);
    for (const auto& question : questions_) {
        if (question) question->SetActive(false);
    }
    fade->Hide();
}

Routine VisiterAlien::PlayStarting() {
    // From here on everybody is alone with the road.
    ShowPlayers(false);
    if (const PlayerInfo* user = Local()) {
        user->container->Object().SetActive(true);
        // The user stands in the first place whatever his slot, as the others are hidden and the
        // camera is the same for everybody.
        user->container->PutOn(*places.front());
        user->container->Object().SetLocalAngles({0, 180, 0});
        user->container->ShowArrow(false);
        user->container->PlayAnimation("IDLE");
    }
    cameraSettingGame.ApplyTo(*gameCamera);
    countText->text = "0";
    btnCountUp->SetActive(true);
    // Waits until the fade that EndIntro has begun to open is gone.
    co_await Seconds(fade->AnimationTime());
    co_await PlayStartEffect();
    MusicManager::instance().Play(setting->bgm, true, 0.5F);
    fsm_.SwitchTo(GameState::Playing);
}

// --- The buses -------------------------------------------------------------------------------------

void VisiterAlien::BeginBus() {
    // MoveBus reckons the place from the time since this restart, so each bus needs its own.
    stopwatch_.Restart();
    SetPhaseUI(int(currentPhase_));
    bPlaySoundOneShot_ = false;
    const auto& bus = buses_.at(currentPhase_);
    // The phase still takes its full time without a bus, as MoveBus goes by the clock alone.
    if (!bus) return;
    bus->SetActive(true);
    Liven(*bus);
}

// The place follows from the time passed and isn't added up by frame, so slow frames don't delay
// the bus. From -20 at 10 metres a second it is at -5 after 1.5 seconds, by then past the point
// where it is heard.
bool VisiterAlien::MoveBus(const engine::Ref<SceneObject>& bus, float speed) {
    constexpr float heard = -7.5F;
    Vector3 place = beginBusPostion->Position();
    place.x += speed * stopwatch_.Seconds();
    if (bus) bus->SetPosition(place);
    // The exchange has to stand last: it sets the flag, and done before the bus is near it would
    // use up the sounds unheard.
    if (bus && place.x > heard && !std::exchange(bPlaySoundOneShot_, true)) {
        Sound(busSound);
        Sound(alienSound);
    }
    return place.x > endBusPosition->Position().x;
}

void VisiterAlien::DriveBus() {
    if (!MoveBus(buses_.at(currentPhase_), setting->phases[currentPhase_].speed)) return;
    // Asked before the switch, since EndBus moves currentPhase_ on during it.
    bool isLast = currentPhase_ + 1 == phases_.size();
    fsm_.SwitchTo(isLast ? GameState::Outro : GameState::Playing);
}

void VisiterAlien::EndBus() {
    stopwatch_.Stop();
    if (buses_.at(currentPhase_)) buses_[currentPhase_]->SetActive(false);
    // Stops at the last phase, so the index stays valid for the setting and never reaches the
    // intro's bus at the end of buses_.
    if (currentPhase_ + 1 < phases_.size()) ++currentPhase_;
}

Routine VisiterAlien::PlayOutro() {
    // Started beside the countdown and not awaited, so the follower runs while the seconds are
    // counted.
    if (bExistFollower_) Start(PlayFollower());
    for (int left = setting->countDown; left > 0; --left) {
        SetGameTime(left);
        co_await Seconds(1);
    }
    fsm_.SwitchTo(GameState::Waiting);
}

Routine VisiterAlien::PlayFollower() {
    float from = beginBusPostion->Position().x + setting->fFollowerStartX;
    // The pace that brings him to the place of his fall just in time. If he starts at -14, falls
    // at 0.8 and has 3.3 seconds, it is 14.8 / 3.3, about 4.5 metres a second. Taking the absolute
    // value is right for a start left of zero.
    float pace = (std::abs(from) + setting->fFallDownPositionX) / setting->fFallDownStartTime;
    bool hasSounded = false;
    for (double began = engine::Time::Now();; co_await engine::NextFrame{}) {
        // Capped, so that the last step puts him exactly where he falls, even after a long frame.
        auto time = std::min(float(engine::Time::Now() - began), setting->fFallDownStartTime);
        Vector3 place = beginBusPostion->Position();
        if (follower_) {
            follower_->SetActive(true);
            follower_->SetPosition({from + pace * time, place.y, place.z});
        }
        if (time > 0.8F && !std::exchange(hasSounded, true)) Sound(followerSound);
        if (time >= setting->fFallDownStartTime) co_return;
    }
}

void VisiterAlien::OnClickCountUp() {
    // Taps still count in the countdown, but not before the first bus or once the count has been
    // sent.
    if (!fsm_.Is(GameState::Playing) && !fsm_.Is(GameState::Outro)) return;
    countText->text = std::to_string(++touchCount_);
    GameProps::Replay(touch_);
    Sound(touchSound);
}

// Sends the signed difference, so that others can work out the count from their own goal. With a
// goal of 25 and 22 taps it is -3: the score is 97 and the bonus, by whole-number division, 100 -
// 3 * 2 = 94.
void VisiterAlien::SendCount() {
    int off = touchCount_ - goalCount_;
    qwpb::PlayerPartyGameInfo result;
    result.set_score(100 - std::abs(off));
    result.set_bonusscore(100 - std::abs(off) * (goalCount_ / 10));
    result.set_isplay(touchCount_ > 0);
    result.mutable_aliencountinginfo()->set_count(off);
    SendResult(result);
}

void VisiterAlien::PhaseToggle::Show(bool isOn) const {
    rect->color = isOn ? engine::Color{1, 38 / 255.F, 92 / 255.F, 1} : engine::Color{0, 0, 0, 0.4F};
    text->color = {1, 1, 1, isOn ? 1 : 0.5F};
}

void VisiterAlien::SetPhaseUI(int phase) const {
    grpPhase->SetActive(phase >= 0);
    // Phase 1 lights the first two toggles and dims the rest. The index is cast to int so that -1
    // lights none.
    for (size_t i = 0; i < phaseToggles.size(); ++i) phaseToggles[i].Show(int(i) <= phase);
}

// --- After it --------------------------------------------------------------------------------------

Routine VisiterAlien::PlayFinish() {
    co_await PlayFinishEffect();
    co_await Seconds(setting->fDurationMotion);
    fsm_.SwitchTo(GameState::Result);
}

Routine VisiterAlien::PlayResult() {
    fade->Show();
    co_await Seconds(fade->AnimationTime());
    SetPhaseUI(-1);
    btnCountUp->SetActive(false);
    // Open clears the cards, so it has to come before they are filled. All this happens behind the
    // closed fade.
    uiResult->Open();
    for (int slot = 0; slot < MAX_USER_COUNT; ++slot) {
        const PlayerInfo* player = PlayerIn(slot);
        VisiterAlienResultPlayer& card = uiResult->Card(slot);
        if (!player) {
            card.ShowExit(slot);
            continue;
        }
        card.SetCount(resultCount_.at(size_t(slot)));
        card.SetLocalPlayer(player->IsLocal());
    }
    fade->Hide();
    // Leaves a second to look at the counts before the goal and the ranks are shown.
    co_await Seconds(fade->AnimationTime() + 1);
    Sound("PartyGame/game_common_ranking");
    uiResult->SetResultCount(goalCount_);
    for (const qwpb::PartyGameResult& item : Result().items()) {
        // Whoever is in the ranks but no longer found among the players is passed over.
        if (const PlayerInfo* player = Find(item.accountid()))
            uiResult->Card(player->slotNo).ShowRank(item.gamerank());
    }
    co_await Seconds(2.6);
    Fade(true);
    co_await Seconds(0.5);
    ShowPartyGameResult();
}

}  // namespace QuveloParty
