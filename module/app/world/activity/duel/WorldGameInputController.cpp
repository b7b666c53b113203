/*
 * Counts taps during a timed round and reports them at a fixed interval. StartInput prepares the
 * touch effects and starts Tick; OnTap counts, and Tick moves the interval's count into the total
 * after each report within the loop. Counting depends on isStarted_, which EndInput clears,
 * whether the round has run out or a caller ends it early.
 */
#include "module/app/world/activity/duel/WorldGameInputController.h"

#include "engine/assets/Resources.h"
#include "engine/base/Record.h"
#include "engine/scene/Template.h"
#include "engine/scene/Waits.h"
#include "engine/ui/Canvas.h"

ENGINE_COMPONENT(QuveloWorld::WorldGameInputController, "QuveloWorld.WorldGameInputController",
                 gameGuide)

namespace QuveloWorld {

void WorldGameInputController::StartInput(float interval, float duration, OnTick onTick) {
    constexpr int effects = 10;
    auto original = engine::Resources::Load<engine::Template>("Game/FX_TouchTab");
    for (int i = 0; original && i < effects; ++i) {
        effects_.emplace_back(
            engine::Instantiate(*original, &Object(), engine::Keep::Local,
                                [](engine::SceneObject& effect) { effect.SetActive(false); }));
    }
    if (gameGuide) gameGuide->SetActive(true);
    Start(Tick(interval, duration, std::move(onTick)));
}

engine::Routine WorldGameInputController::Tick(float interval, float remain, OnTick onTick) {
    isStarted_ = true;
    while (remain > 0) {
        // Only whole intervals are waited: 1.2 seconds at 0.5 report at 0, 0.5 and 1, and the
        // closing report comes at 1.5. The interval must be above 0, or the loop never ends.
        remain -= interval;
        onTick(currentCount_, totalCount_, false);
        totalCount_ += std::exchange(currentCount_, 0);
        co_await engine::Seconds(interval);
    }
    onTick(currentCount_, totalCount_, true);
    // Has to come last, since it stops the component's routines, and this is one of them.
    EndInput();
}

void WorldGameInputController::EndInput() {
    isStarted_ = false;
    StopRoutines();
    if (gameGuide) gameGuide->SetActive(false);
}

void WorldGameInputController::OnTap(const engine::PointerEvent& event) {
    if (!isStarted_) return;
    ++currentCount_;
    auto point = engine::Canvas::PointOn(Object(), event.position);
    // The tap has been counted by now, so it counts even when no effect can be shown. The check
    // for empty also keeps the remainder below from dividing by zero.
    if (effects_.empty() || !point) return;
    engine::SceneObject& effect = *effects_[size_t(currentCount_) % effects_.size()];
    effect.SetLocalPosition({point->x, point->y, 0});
    // Begins anew.
    effect.SetActive(false);
    effect.SetActive(true);
}

}  // namespace QuveloWorld
