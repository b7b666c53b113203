#pragma once

#include "module/app/party/hub/PartyGamePlayerRegistry.h"
#include "module/app/room-common/RoomFeature.h"
#include "module/app/world-network/dispatch/PartyStreamDispatcher.h"

namespace QuveloParty {

class PartyGameBase;

/// A feature of parties. Its template in `content/party/features/` is all it takes to be there.
class PartyFeature : public RoomFeature {
public:
    /// A game covers the lobby; none of its hooks has run.
    virtual void OnGameLoaded(PartyGameBase& /*game*/) {}
    /// The lobby shows again.
    virtual void OnGameRemoved() {}

protected:
    /// Null without a connection: then there is nothing to do.
    Party::StreamDispatcher* Dispatcher() const {
        return dynamic_cast<Party::StreamDispatcher*>(Room().streamDispatcher.Get());
    }
};

}  // namespace QuveloParty
