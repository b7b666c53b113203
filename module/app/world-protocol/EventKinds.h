#pragma once

#include "module/app/world-protocol/Forward.h"

/// What the kinds of room events carry. The kind alone decides which member is read: `PortalIncoming`
/// comes with the member `VehicleCreate`, not with the one of its name. Any thread.
class EventKinds {
public:
    /// The field number of the member of `Data` that goes with the kind; 0 for none.
    static int Payload(qwpb::EventType kind);
    /// False when the event lacks its kind's message: drop it, or an empty record is taken for real.
    static bool IsWhole(const qwpb::DivisionEvent& event);
    /// True for what is dropped when it arrives during a pause, in world and party rooms alike.
    static bool IsTransient(qwpb::EventType kind);
};
