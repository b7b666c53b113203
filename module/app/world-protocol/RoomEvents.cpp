/*
 * Builds the events that a room server sends, stamped with their sender and the current time.
 * Moved turns a movement request into such an event by translating its type and copying its parts.
 */
#include "module/app/world-protocol/RoomEvents.h"

#include "engine/base/Time.h"

namespace RoomEvents {

using qwpb::DivisionEvent;

namespace {

qwpb::EventType KindOf(qwpb::MoveReqType type) {
    switch (type) {
        case qwpb::MRT_Teleport: return qwpb::ET_Teleport;
        case qwpb::MRT_Action: return qwpb::ET_Action;
        case qwpb::MRT_ActivateItem: return qwpb::ET_ActivateItem;
        case qwpb::MRT_DeactivateItem: return qwpb::ET_DeactivateItem;
        // A plain move leaves its type unset and ends up here, like any type without a case.
        default: return qwpb::ET_Move;
    }
}

}  // namespace

DivisionEvent Event(qwpb::EventType kind, const std::string& sender) {
    DivisionEvent event;
    event.set_eventtype(kind);
    event.set_sender(sender);
    event.set_ts(static_cast<double>(engine::Time::UtcMs()) / 1000);
    return event;
}

DivisionEvent Moved(const std::string& sender, const qwpb::ReqMove& request) {
    DivisionEvent event = Event(KindOf(request.type()), sender);
    // Only parts that are present are copied; otherwise receivers would see empty ones.
    if (request.has_movedata()) *event.mutable_movedata() = request.movedata();
    if (request.has_actiondata()) *event.mutable_actiondata() = request.actiondata();
    if (request.has_item()) *event.mutable_itemactivated() = request.item();
    return event;
}

}  // namespace RoomEvents
