/*
 * Decides whether a channel takes an event, and converts vectors between protocol and engine.
 */
#include "module/app/world-network/connection/StreamEvent.h"

#include "module/app/world-protocol/EventKinds.h"
#include "module/app/world-protocol/qw.pb.h"

namespace VezeZurozu::Net {

bool StreamEvent::Raise(const qwpb::DivisionEvent& event) {
    if (std::ranges::count(Types(), event.eventtype()) == 0) return false;
    // An event that isn't whole still counts as taken, so the dispatcher offers it to no later
    // channel.
    if (TakesEmpty() || EventKinds::IsWhole(event)) Take(event);
    return true;
}

engine::Vector3 StreamEvent::ToVector3(const qwpb::Vector& vector) {
    return {vector.x(), vector.y(), vector.z()};
}

qwpb::Vector StreamEvent::FromVector3(const engine::Vector3& vector) {
    qwpb::Vector result;
    result.set_x(vector.x);
    result.set_y(vector.y);
    result.set_z(vector.z);
    return result;
}

}  // namespace VezeZurozu::Net
