#pragma once

#include <cstdint>
#include <optional>

#include "engine/ui/Button.h"
#include "engine/ui/Label.h"
#include "module/app/room-common/PoolSlot.h"
#include "module/app/world-protocol/Forward.h"
#include "module/app/world/activity/TimerView.h"
#include "module/app/world/activity/fishing/game/WorldFishingNote.h"
#include "module/app/world/screen/WorldBasePopup.h"

namespace QuveloWorld {

/// The fish has bitten. It swims along a bar; taps while it is in the light part fill a gauge that runs dry by itself.
class WorldFishingController : public WorldBasePopup {
public:
    using RESULT = WorldFishingNote::RESULT;
    /// Seconds of a step. All rules hold at steps, and each ends with a whole frame.
    static constexpr float TICK_INTERVAL = 0.05F;

    // --- The fish, and what taps are worth

    engine::Shared<WorldFishingPatternSetting> pattern;
    engine::Shared<WorldFishingRaritySetting> rarity;
    /// How many steps a game has.
    int32_t tickCount = 300;
    int32_t fishingMissScore = -10;
    int32_t fishingGoodScore = 30;
    int32_t fishingPerfectScore = 70;
    /// Lost each second.
    int32_t fishingAutoDeduction = 3;
    int32_t fishingStartGauge = 100;
    /// Steps from one tap to the next that counts.
    int32_t inputDelay = 10;
    /// What lands the fish.
    int32_t successScore = 99999999;
    /// When the time is up, luck multiplies the score by something between the two.
    float fishingTimeOverRateMin = 0;
    float fishingTimeOverRateMax = 0;

    // --- What shows it

    engine::Ref<engine::UiRect> area;
    engine::Ref<engine::UiRect> good;
    engine::Ref<engine::UiRect> perfect;
    /// Its value is the fish's place, its handle the fish.
    engine::Ref<engine::Slider> fish;
    engine::Ref<engine::SceneObject> fishIcon;
    /// For the effects of turns, of the button, and for words.
    engine::Ref<engine::SceneObject> warning;
    engine::Ref<engine::SceneObject> touch;
    engine::Ref<engine::SceneObject> words;
    engine::Ref<engine::Label> scoreText;
    engine::Ref<engine::Label> progressText;
    engine::Ref<engine::Slider> progress;
    engine::Ref<TimerView> timer;

    /// Each tap that counted.
    engine::Event<RESULT> onFishing;
    /// Once: whether the fish is landed.
    engine::Event<bool> onEndGame;

    /// Open, with a game for that fish, which begins as soon as its settings are there.
    static WorldFishingController* Catch(const qwpb::FishSpecies& species);
    /// With everything as it is set.
    void StartGame();
    void OnClickFishing();
    /// Only luck landed it, or brought it nearer.
    bool IsLuckySuccess() const { return currentScore_ < timeoverScore_; }
    int32_t CurrentScore() const { return currentScore_; }

    void OnEnable() override;

protected:
    void OnClosed() override;

private:
    /// Seen for as long as it lasts, from the last time on that it was played.
    struct Effect {
        VezeZurozu::Net::PoolSlot slot;
        engine::Connection end;
    };

    engine::Routine LoadFishingGame(std::string patternKey, std::string rarityKey, int32_t gauge);
    void ShowZones() const;

    engine::Routine UpdateTick();
    engine::Routine WaitTick();
    bool IsGameOver();
    void Judge();
    bool IsSuccess();
    void ShowGauge() const;
    void MoveFish(float share);

    void Borrow(Effect& effect, const char* name, engine::SceneObject* parent, bool isShown);
    void Play(Effect& effect);
    static void SetShown(const Effect& effect, bool isShown);
    void ShowTap(RESULT result);

    std::optional<WorldFishingNote> note_;
    engine::RoutineHandle game_;
    int32_t currentScore_ = 0;
    /// As it was judged at the end.
    int32_t timeoverScore_ = 0;
    /// Steps since the last tap that counted, and since the beginning.
    int32_t inputIndex_ = 0;
    int32_t tickIndex_ = 0;
    bool hasInput_ = false;

    Effect trail_;
    Effect alarm_;
    Effect turn_;
    Effect touchIdle_;
    Effect touchFire_;
    VezeZurozu::Net::PoolSlot point_;
    VezeZurozu::Net::PoolSlot word_;
};

/// Begins a game by itself, for who wants to try it.
class WorldTestFishingController : public engine::Component {
public:
    engine::Ref<WorldFishingController> fishing;

    void OnStart() override;
};

}  // namespace QuveloWorld
