#include "module/app/world-network/connection/StreamEvent.h"

#include <cmath>

#include "module/app/world-protocol/EventKinds.h"
#include "module/app/world-protocol/qw.pb.h"

namespace VezeZurozu::Net {

bool StreamEvent::Raise(const qwpb::DivisionEvent& event) {
    if (std::ranges::count(Types(), event.eventtype()) == 0) return false;
    if (TakesEmpty() || EventKinds::IsWhole(event)) Take(event);
    return true;
}

engine::Vector3 StreamEvent::ToVector3(const qwpb::Vector& vector) {
    engine::Vector3 read(vector.x(), vector.y(), vector.z());
    // Whoever is put at such a place is out of the world for good.
    bool isFinite = std::isfinite(read.x) && std::isfinite(read.y) && std::isfinite(read.z);
    return isFinite ? read : engine::Vector3();
}

qwpb::Vector StreamEvent::FromVector3(const engine::Vector3& vector) {
    qwpb::Vector result;
    result.set_x(vector.x);
    result.set_y(vector.y);
    result.set_z(vector.z);
    return result;
}

}  // namespace VezeZurozu::Net
