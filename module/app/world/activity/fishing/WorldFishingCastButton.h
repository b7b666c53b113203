#pragma once

#include "engine/scene/SceneObject.h"

namespace QuveloWorld {

/// Beside the screen's cast button: it takes the line back while that is out, and tells how near a bite is.
class WorldFishingCastButton : public engine::Component {
public:
    engine::Ref<engine::SceneObject> cast;
    engine::Ref<engine::SceneObject> takeBack;
    /// The rod and the bait, while they can be changed.
    engine::Ref<engine::SceneObject> tackle;
    /// Waits; something bites; it counts down to the fight.
    engine::Ref<engine::SceneObject> fishingReadyEffect;
    engine::Ref<engine::SceneObject> fishingStartEffect;
    engine::Ref<engine::SceneObject> fishingCountEffect;

    void OnCreate() override;
    void OnEnable() override { Refresh(); }

private:
    void Refresh() const;
};

}  // namespace QuveloWorld
