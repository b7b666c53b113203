#pragma once

#include "engine/base/Math.h"
#include "engine/device/Screen.h"

namespace engine {

/// What the phone's sensors feel, in its own axes: x to its right edge, y to its upper one, z out of the screen.
class Motion {
public:
    struct State {
        /// Of length 1 at rest.
        Vector3 gravity{0, -1, 0};
        /// Besides gravity, in its measure.
        Vector3 acceleration;
        /// Radians a second.
        Vector3 turning;
        Quaternion attitude{1, 0, 0, 0};
        /// Not every phone feels how it turns.
        bool hasGyroscope = true;
    };
    static const State& Now();
    /// How the phone is held, whatever the screen does. One that lies flat is held as before.
    static Orientation Held();

    // --- For whoever plays the device; until then it is held upright, at rest. The screen turns with it.

    static void Set(const State& state);
    static void Hold(Orientation orientation);
};

}  // namespace engine
