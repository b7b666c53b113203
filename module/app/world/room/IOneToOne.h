#pragma once

#include <string>

#include "engine/base/Event.h"

namespace QuveloWorld {

/// The private talk of two, who stand on a stage meanwhile. The flag `isOneToOne` tells that one is going on.
class IOneToOne {
public:
    virtual ~IOneToOne() = default;
    /// Asks somebody for a talk, after all that has to be settled before.
    virtual void Request(const std::string& user) = 0;
    /// Whom the user talks with; "" outside of a talk.
    virtual const std::string& Partner() const = 0;
    /// Asks the room to end it; `onEnded` comes once it has.
    virtual void Quit() = 0;

    /// Both stand on their stage: the screen of the talk opens, and closes.
    engine::Event<> onStarted, onEnded;
};

}  // namespace QuveloWorld
