#pragma once

#include <functional>
#include <utility>

namespace QuveloWorld {

/// The feature that turns the world upright.
class IPortraitMode {
public:
    virtual ~IPortraitMode() = default;
    /// For what needs the phone held sideways: true while it is upright. Then the user has been asked to turn it, and the
    /// caller stops. `onTurned` comes once it lies, unless the user didn't want to. What lasts for a while only gives
    /// `isCurrent`: once that is over, the question goes.
    virtual bool CheckPortrait(std::function<void()> onTurned, std::function<bool()> isCurrent) = 0;
    bool CheckPortrait(std::function<void()> onTurned = {}) {
        return CheckPortrait(std::move(onTurned), {});
    }
};

}  // namespace QuveloWorld
