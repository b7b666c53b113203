#pragma once

namespace QuveloWorld {

/// The feature that turns the world upright.
class IPortraitMode {
public:
    virtual ~IPortraitMode() = default;
    /// For what needs the phone held sideways: true while it is upright. Then the user has been asked to turn it, and the
    /// caller stops.
    virtual bool CheckPortrait() = 0;
};

}  // namespace QuveloWorld
