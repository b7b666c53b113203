/*
 * Runs the fishing minigame as a loop of fixed ticks. Catch opens the screen and starts the
 * loading routine, which fills in pattern, rarity and scores and then calls StartGame. Each tick
 * first settles the previous one in IsGameOver (tap, deduction, end check), then simulates the
 * note and spends the tick's time gliding the fish between its previous and current position. Taps
 * are only noted when they arrive and are judged at the next check. The result goes out once
 * through onEndGame, while effects sit in slots that are filled on enabling and emptied on
 * closing.
 */
#include "module/app/world/activity/fishing/game/WorldFishingController.h"

#include "engine/base/Random.h"
#include "engine/base/Record.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.Common/content/AssetAddressing.h"
#include "module/QUVELO.Common/sound/MusicManager.h"
#include "module/QUVELO.GUI/screen/QuveloScreen.h"
#include "module/app/master-data/Fishing.h"
#include "module/app/master-data/Items.h"
#include "module/app/room-common/Misc.h"
#include "module/app/world-protocol/qw.pb.h"

ENGINE_COMPONENT(QuveloWorld::WorldFishingController, "QuveloWorld.WorldFishingController", pattern,
                 rarity, tickCount, fishingMissScore, fishingGoodScore, fishingPerfectScore,
                 fishingAutoDeduction, fishingStartGauge, inputDelay, successScore,
                 fishingTimeOverRateMin, fishingTimeOverRateMax, area, good, perfect, fish,
                 fishIcon, warning, touch, words, scoreText, progressText, progress, timer)
ENGINE_CALLS(QuveloWorld::WorldFishingController, OnClickFishing)
ENGINE_COMPONENT(QuveloWorld::WorldTestFishingController, "QuveloWorld.WorldTestFishingController",
                 fishing)

namespace QuveloWorld {

using MasterData::Constants;

namespace {

// Has to agree with TICK_INTERVAL: the deduction counts ticks by this number, while the length of
// the game is derived from the interval.
constexpr int32_t tickPerSecond = 20;

template <typename T>
auto Load(const std::string& key) {
    return AssetAddressing::LoadAsset<T>("Fishing/Game/" + key).answer;
}

}  // namespace

// --- A fish ----------------------------------------------------------------------------------------

WorldFishingController* WorldFishingController::Catch(const qwpb::FishSpecies& species) {
    // Null when the screen could not be created, so callers have to check the result.
    auto* game = Create<WorldFishingController>(LAYER::CONTENTS);
    if (!game) return nullptr;
    game->Open();
    auto row = MasterData::Fish::Get(species.species());
    auto gauge = MasterData::FishingGauge::Get(species.grade(), species.size());
    constexpr int32_t usual = 100;
    game->Start(game->LoadFishingGame(row ? row->pattern : "", row ? row->rarity : "",
                                      gauge ? gauge->range : usual));
    return game;
}

// The keys are taken by value because the routine goes on after Catch has returned, when
// references to its temporaries would dangle. A setting that fails to load leaves the component's
// own in place.
engine::Routine WorldFishingController::LoadFishingGame(std::string patternKey,
                                                        std::string rarityKey, int32_t gauge) {
    // Both are requested before either is awaited, so the second request need not wait for the
    // first answer.
    auto loadedPattern = Load<WorldFishingPatternSetting>(patternKey);
    auto loadedRarity = Load<WorldFishingRaritySetting>(rarityKey);
    if (auto found = co_await loadedPattern) pattern = *found;
    if (auto found = co_await loadedRarity) rarity = *found;
    successScore = gauge;
    // Rounded because the quotient can fall just short of a whole number: 15 / 0.05F is about
    // 299.999996, which a bare cast would cut to 299 ticks.
    tickCount = int32_t(
        engine::RoundEven(Constants::GetInt("FishingMiniGameTime") / double(TICK_INTERVAL)));
    fishingMissScore = Constants::GetInt("FishingMissScore");
    fishingGoodScore = Constants::GetInt("FishingGoodScore");
    fishingPerfectScore = Constants::GetInt("FishingPerfectScore");
    fishingAutoDeduction = Constants::GetInt("FishingAutoDeduction");
    fishingStartGauge = Constants::GetInt("FishingStartGauge");
    fishingTimeOverRateMin = Constants::GetFloat("FishingTimeOverRateMin");
    fishingTimeOverRateMax = Constants::GetFloat("FishingTimeOverRateMax");
    StartGame();
}

void WorldFishingController::StartGame() {
    note_.emplace();
    ShowZones();
    currentScore_ = fishingStartGauge;
    timeoverScore_ = 0;
    hasInput_ = false;
    // A loop still running from an earlier start would share the score and tick fields with the
    // new one. The fields are reset before Start, as the routine runs at once up to its first
    // wait.
    game_.Stop();
    game_ = Start(UpdateTick());
}

void WorldFishingController::ShowZones() const {
    if (!rarity || !area) return;
    auto place = [](const engine::Ref<engine::UiRect>& zone, float from, float until) {
        if (!zone) return;
        engine::RectForm form;
        // With no size of its own, the zone spans exactly the stretch between its anchors: 0 to
        // 0.6 covers the left 60 percent at full height.
        form.anchorMin = {from, 0};
        form.anchorMax = {until, 1};
        form.size = {0, 0};
        zone->SetForm(form);
    };
    place(good, rarity->goodMinimumValue, rarity->goodMaximumValue);
    place(perfect, rarity->perfectMinimumValue, rarity->perfectMaximumValue);
}

// --- The game --------------------------------------------------------------------------------------

engine::Routine WorldFishingController::UpdateTick() {
    inputIndex_ = 0;
    tickIndex_ = 0;
    while (!IsGameOver()) {
        if (scoreText) scoreText->text = "SCORE : " + std::to_string(currentScore_);
        ++inputIndex_;
        ++tickIndex_;
        if (pattern) note_->Simulate(*pattern, TICK_INTERVAL);
        SetShown(alarm_, note_->turnReserved);
        ShowGauge();
        co_await WaitTick();
    }
    // The last check may have changed the score after the gauge was drawn, so it is drawn once
    // more.
    ShowGauge();
    SetShown(alarm_, false);
    onEndGame.Raise(IsSuccess());
}

engine::Routine WorldFishingController::WaitTick() {
    // A tick ends with a whole frame and the excess is not carried over: at 30 frames a second, an
    // interval of 0.05 takes two frames, about 0.067 seconds.
    for (float elapsed = 0; elapsed < TICK_INTERVAL; elapsed += float(engine::Time::Delta())) {
        MoveFish(elapsed / TICK_INTERVAL);
        co_await engine::NextFrame{};
    }
}

void WorldFishingController::OnClickFishing() {
    // Counts ticks since the last accepted tap or the start. With a delay of 10, a tap at tick 6
    // is dropped and does not restart the wait.
    if (inputIndex_ < inputDelay) return;
    inputIndex_ = 0;
    hasInput_ = true;
}

// Changes the score as well as testing it, so it must run exactly once per tick. Tick 0 already
// costs a deduction: from 100 with 3 a second the score is 97 at once, and 52 after 300 ticks,
// which make 16 deductions. A score of exactly 0 plays on.
bool WorldFishingController::IsGameOver() {
    if (fish) fish->SetSilently(note_->currPosition);
    if (std::exchange(hasInput_, false)) Judge();
    if (tickIndex_ % tickPerSecond == 0) currentScore_ -= fishingAutoDeduction;
    return currentScore_ >= successScore || tickIndex_ >= tickCount || currentScore_ < 0;
}

void WorldFishingController::Judge() {
    RESULT result = rarity ? note_->Touch(*rarity) : RESULT::MISS;
    // Indexed by RESULT, which must keep the order miss, good, perfect; the names in ShowTap rely
    // on it too.
    const int32_t scores[] = {fishingMissScore, fishingGoodScore, fishingPerfectScore};
    currentScore_ += scores[size_t(result)];
    ShowTap(result);
    // Raised after the score has changed, so listeners already read the new one.
    onFishing.Raise(result);
}

// Rolls the dice when time ran out short of the goal, so a second call could answer differently. A
// score of 52 with a rate of 2 becomes 104 and beats a goal of 100, while currentScore_ stays 52.
bool WorldFishingController::IsSuccess() {
    timeoverScore_ = currentScore_;
    if (tickIndex_ >= tickCount && currentScore_ < successScore) {
        float luck = engine::Random::Range(fishingTimeOverRateMin, fishingTimeOverRateMax);
        timeoverScore_ = int32_t(engine::RoundEven(float(currentScore_) * luck));
    }
    return timeoverScore_ >= successScore;
}

// --- What is seen and heard ------------------------------------------------------------------------

void WorldFishingController::ShowGauge() const {
    // A goal of 0 counts as full, which avoids dividing by zero.
    float share = successScore > 0 ? float(currentScore_) / float(successScore) : 1;
    if (timer) {
        timer->SetTimeText(int(engine::RoundEven(float(tickCount - tickIndex_) * TICK_INTERVAL)));
    }
    if (progress) progress->SetSilently(share);
    if (!progressText) return;
    int percent = std::clamp(int(engine::RoundEven(share * 100)), 0, 100);
    progressText->text = std::to_string(percent) + "%";
}

void WorldFishingController::MoveFish(float share) {
    if (!fish) return;
    float former = fish->value;
    fish->SetSilently(std::lerp(note_->prevPosition, note_->currPosition, share));
    if (fish->value == former) return;
    // It looks to the left.
    if (fishIcon) fishIcon->SetLocalScale({fish->value > former ? -1 : 1, 1, 1});
    // Turns at 0 and 1, the ends of the bar, play no effect.
    bool turnsInside = note_->hasTurn && 0 < note_->turnPosition && note_->turnPosition < 1;
    if (!turnsInside) return;
    Play(turn_);
    SetShown(alarm_, false);
}

void WorldFishingController::OnEnable() {
    Borrow(trail_, "FX_Moving_Fish", fishIcon.Get(), true);
    Borrow(alarm_, "FX_Direction_Change_Ready", warning.Get(), false);
    Borrow(turn_, "FX_Direction_Change_Fire", warning.Get(), false);
    Borrow(touchIdle_, "FX_Fishing_TouchIcon_Idle", touch.Get(), true);
    Borrow(touchFire_, "FX_Fishing_TouchIcon_Fire", touch.Get(), false);
}

void WorldFishingController::OnClosed() {
    for (Effect* effect : {&trail_, &alarm_, &turn_, &touchIdle_, &touchFire_}) {
        effect->slot.Clear();
    }
    point_.Clear();
    word_.Clear();
}

void WorldFishingController::Borrow(Effect& effect, const char* name, engine::SceneObject* parent,
                                    bool isShown) {
    // Effects that loop are shown as soon as they are there; the others stay hidden until SetShown
    // or Play.
    if (!parent) return;
    effect.slot.Show("Fishing/" + std::string(name), *parent,
                     [isShown](engine::SceneObject& object) { object.SetActive(isShown); });
}

void WorldFishingController::SetShown(const Effect& effect, bool isShown) {
    if (auto* object = effect.slot.Get()) object->SetActive(isShown);
}

void WorldFishingController::Play(Effect& effect) {
    SetShown(effect, true);
    // Ends the wait of an earlier run, which would otherwise hide the effect in the middle of this
    // one. The new wait keeps a reference, so the effect has to be a member, not a local.
    effect.end.End();
    float seconds = VezeZurozu::Net::Misc::GetParticleDuration(effect.slot.Get());
    effect.end = engine::After(*this, seconds, [&effect] { SetShown(effect, false); });
}

void WorldFishingController::ShowTap(RESULT result) {
    constexpr const char* names[] = {"Miss", "Good", "Perfect"};
    std::string name = names[size_t(result)];
    if (words) word_.Show("Fishing/UIFX_FS_" + name, *words);
    if (fish) {
        // Hangs on the slider rather than the icon, so the splash stays where it was placed while
        // the fish swims on. The icon's scale also carries over its mirroring.
        point_.Show("Fishing/FX_Fish_Point", fish->Object(), [this](engine::SceneObject& splash) {
            if (!fishIcon) return;
            splash.SetPosition(fishIcon->Position());
            splash.SetLocalScale(fishIcon->LocalScale());
        });
    }
    Play(touchFire_);
    VezeZurozu::Audio::SoundManager::instance().Play("Fishing/game_fishing_" + name);
}

// --- To try it -------------------------------------------------------------------------------------

void WorldTestFishingController::OnStart() {
    QuveloScreen::SetPreferOrientation(engine::Orientation::LandscapeLeft);
    if (!fishing) return;
    fishing->Open();
    // Skips LoadFishingGame, so the game runs with the settings and scores stored on the
    // component.
    fishing->StartGame();
}

}  // namespace QuveloWorld
