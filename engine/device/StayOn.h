#pragma once

namespace engine {

/// While one lives, the display stays on although nobody touches it.
class StayOn {
public:
    StayOn();
    ~StayOn();
    StayOn(const StayOn&) = delete;

    /// For whoever plays the device.
    static bool Wished();
};

}  // namespace engine
