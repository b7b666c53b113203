#pragma once

#include <cstdint>
#include <memory>

#include "engine/scene/Routine.h"
#include "module/app/room-common/PoolSlot.h"
#include "module/app/world-protocol/Forward.h"
#include "module/app/world/activity/fishing/FishingStay.h"
#include "module/app/world/activity/fishing/WorldFishingRewardView.h"
#include "module/app/world/activity/fishing/game/WorldFishingController.h"
#include "module/app/world/screen/WorldExitContentsPopup.h"

namespace QuveloWorld {

/// What the user sees who fishes: the buttons for each step, the countdown to a bite, the fight and the catch.
class FishingUser : public engine::Component {
public:
    enum class STATE : int32_t { NONE, WAIT, READY, FISHING, RESULT };
    /// Where the line is, for the cast button.
    enum class LINE : uint8_t { In, Out, Bites, Counts };

    engine::Ref<FishingStay> stay;

    STATE State() const { return state_; }
    LINE Line() const { return line_; }
    /// One of the two has changed.
    static engine::Event<>& Changed();

    void Wait();
    /// Something bites in so many seconds.
    void AwaitBite(int seconds);
    void Fight(const qwpb::FishSpecies& species);
    void Land();
    engine::Routine ShowCatch(FishingStay::Result result);

    void OnEnable() override;
    void OnDisable() override;

private:
    /// For a cast or for a bite.
    bool IsWaiting() const { return state_ == STATE::WAIT || state_ == STATE::READY; }
    void SetState(STATE state);
    void SetLine(LINE line);
    void OpenTutorial();
    void EndGame(bool isLanded);
    engine::Routine CountDown(int seconds);

    /// A coin goes from the card to the notice of it.
    engine::Routine ShowFishingRewardEffect(engine::Ref<engine::SceneObject> from,
                                            engine::Ref<engine::SceneObject> to);

    /// From behind the avatar; `turn` and `pitch` in degrees.
    void Look(float distance, float turn, float pitch, float height, bool isFixed);
    /// Over the avatar's shoulder; from there the user may turn it.
    void LookAtWater();
    static void ShowOnScreen(VezeZurozu::Net::PoolSlot& slot, const std::string& effect);
    void OfferExit(bool isOpen);

    STATE state_ = STATE::NONE;
    LINE line_ = LINE::In;
    engine::RoutineHandle countdown_;
    engine::Ref<WorldExitContentsPopup> exit_;
    engine::Ref<WorldFishingController> game_;
    engine::Ref<WorldFishingRewardView> card_;
    engine::Ref<engine::SceneObject> view_;
    engine::Ref<engine::SceneObject> tutorial_;
    /// Still fades as the catch is shown.
    VezeZurozu::Net::PoolSlot white_;
    VezeZurozu::Net::PoolSlot effect_;
    VezeZurozu::Net::PoolSlot coin_;
    bool wasLucky_ = false;
    bool isFighting_ = false;
};

}  // namespace QuveloWorld
