#pragma once

#include "module/app/room-common/IRoomErrors.h"
#include "module/app/room-common/RoomController.h"

namespace VezeZurozu::Net {

/// One of the things that a room does, with its own state. It stands below the room's controller and hears these in
/// the controller's order.
class RoomFeature : public engine::Component {
public:
    /// Every feature is there, no room yet: listen to the room's channels here.
    virtual void Init() {}
    /// Every feature listens: the room may be entered.
    virtual void Begin() {}
    /// The user's own avatar may not be there yet.
    virtual void OnMapLoaded() {}
    /// All that the feature listens to ends right after.
    virtual void Term() {}

protected:
    RoomController& Room() const;
    /// `Channel<World::ChatEvent>()`; null without a connection.
    template <typename T>
    T* Channel() const {
        const auto& dispatcher = Room().streamDispatcher;
        return dispatcher ? dispatcher->QueryEvent<T>() : nullptr;
    }
    /// Another feature, by its class or an interface; null when this room has none.
    template <typename T>
    T* Find() const {
        return Room().Get<T>();
    }
};

}  // namespace VezeZurozu::Net

namespace QuveloWorld {
using namespace VezeZurozu::Net;
}
namespace QuveloParty {
using namespace VezeZurozu::Net;
}
