#pragma once

#include "engine/scene/Component.h"

namespace engine {

/// A component that changes the pose after all players have written theirs.
class PoseListener {
public:
    virtual ~PoseListener() = default;
    virtual void OnPose() = 0;
};

namespace detail {

/// A player: while it is switched on, the frame's animation step advances it.
class Animated : public Component {
public:
    void OnEnable() final;
    void OnDisable() final;

private:
    friend void RunAnimation();
    /// It was switched on.
    virtual void Restart() = 0;
    /// 0 seconds in the first frame, which only shows the first pose.
    virtual void Advance(float seconds) = 0;

    bool isNew_ = false;
};

/// The World's step: players in the order in which they were switched on, then pose listeners, then constraints.
void RunAnimation();

}  // namespace detail

}  // namespace engine
