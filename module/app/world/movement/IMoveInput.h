#pragma once

#include "engine/base/Math.h"
#include "engine/base/Ref.h"

namespace QuveloWorld {

/// The feature that knows where the user wants to go.
class IMoveInput {
public:
    virtual ~IMoveInput() = default;
    /// x to the right, y ahead, at most 1 long; zero while blocked.
    virtual engine::Vector2 JoystickDirection() const = 0;
    /// Ends with the owner.
    virtual void Block(const engine::Tracked& owner, bool blocks = true) = 0;
};

}  // namespace QuveloWorld
