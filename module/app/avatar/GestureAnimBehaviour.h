#pragma once

#include <functional>

#include "engine/animation/MotionPlayer.h"

namespace VezeZurozu::Net {

/// Tells whoever plays gestures on an avatar when one begins and when it is over. One that leads straight into the next
/// is one. The states of the graph name it as their listener.
class GestureAnimBehaviour : public engine::Component, public engine::MotionListener {
public:
    std::function<void()> onStartGesture;
    std::function<void()> onEndGesture;

    void OnStateFrame(std::string_view state, int layer) override;

private:
    bool _isGesture = false;
};

}  // namespace VezeZurozu::Net
