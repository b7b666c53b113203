#pragma once

#include <functional>
#include <vector>

#include "module/app/world/activity/TapScreen.h"

namespace QuveloWorld {

/// Over the whole screen during the user's duel: counts how often he taps.
class WorldGameInputController : public TapScreen {
public:
    /// Tells the user to tap.
    engine::Ref<engine::SceneObject> gameGuide;

    /// After each interval: its taps, those of all before it, and whether it was the last one.
    using OnTick = std::function<void(int current, int total, bool ended)>;
    /// Seconds. The first time it tells of none, at once.
    void StartInput(float interval, float duration, OnTick onTick);
    /// Who still taps then touches nothing behind it.
    void EndInput();

private:
    void OnTap(const engine::PointerEvent& event) override;
    engine::Routine Tick(float interval, float remain, OnTick onTick);

    bool isStarted_ = false;
    int currentCount_ = 0;
    int totalCount_ = 0;
    /// Where the user has tapped; used in turns.
    std::vector<engine::Ref<engine::SceneObject>> effects_;
};

}  // namespace QuveloWorld
