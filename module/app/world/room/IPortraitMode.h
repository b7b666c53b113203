#pragma once

#include <functional>

namespace QuveloWorld {

/// The feature that turns the world upright.
class IPortraitMode {
public:
    virtual ~IPortraitMode() = default;
    /// For what needs the phone held sideways: true while it is upright. Then the user has been asked to turn it, and the
    /// caller stops. `onTurned` comes once it lies, unless the user didn't want to.
    virtual bool CheckPortrait(std::function<void()> onTurned) = 0;
    bool CheckPortrait() { return CheckPortrait({}); }
};

}  // namespace QuveloWorld
