#pragma once

#include <vector>

#include "engine/scene/SceneObject.h"

namespace QuveloWorld {

// What moves in a map by the time since its room was made, and so is the same for everybody.

/// Turns for ever. Outside of rooms it goes by its own time.
class ObjectSelfRotator : public engine::Component {
public:
    engine::Vector3 axis{0, 1, 0};
    /// Degrees per second.
    float speed = 0;

    void OnCreate() override { start_ = Object().LocalRotation(); }
    void OnFrame() override;

private:
    engine::Quaternion start_;
};

/// Shows objects for a while and hides them for a while, in turn.
class NetworkSyncActiveState : public engine::Component {
public:
    std::vector<engine::Ref<engine::SceneObject>> targets;
    // Seconds. What stands there before the first turn is hidden.
    float startDelay = 0;
    float activeDuration = 0;
    float inactiveDuration = 0;

    void OnCreate() override;

private:
    bool GetActiveState(double elapsed) const;
    void Show(bool isActive);

    bool activeState_ = true;
};

}  // namespace QuveloWorld
