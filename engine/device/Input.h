#pragma once

#include <cstdint>
#include <vector>

#include "engine/base/Math.h"

namespace engine {

enum class TouchPhase : uint8_t { Began, Moved, Still, Ended };

/// A finger on the screen in this frame, in pixels of `Screen` from the bottom left.
struct Touch {
    int finger = 0;
    TouchPhase phase = TouchPhase::Began;
    Vector2 position;
    Vector2 moved;
};

/// What a mouse's wheel did in this frame.
struct Wheel {
    Vector2 position;
    /// Notches, up and to the right positive; zero while it stands still.
    Vector2 turned;
};

/// What the user does, one state for each frame.
class Input {
public:
    static const std::vector<Touch>& Touches();
    static const engine::Wheel& Wheel();
    /// Where the arrow keys point: x to the right, y up, at most 1 long. Zero while somebody writes.
    static Vector2 Steering();
    /// Whether the back key went down in this frame.
    static bool BackKey();
    /// The same for whoever uses it up: nobody hears of it after that.
    static bool TakeBackKey();

    // --- For whoever plays the device; each counts from the next frame on

    static void Press(int finger, Vector2 position);
    static void Move(int finger, Vector2 position);
    static void Release(int finger);
    static void PressBack();
    static void TurnWheel(Vector2 position, Vector2 notches);
    /// Until it is told another way.
    static void Steer(Vector2 way);
    /// At the start of a frame.
    static void Apply();
};

}  // namespace engine
