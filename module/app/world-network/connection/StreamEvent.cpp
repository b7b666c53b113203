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
    // Whoever is put at a place that no map reaches is out of the world for good.
    constexpr float farthest = 1e6F;
    auto isNear = [](float value) { return std::abs(value) < farthest; };
    return isNear(read.x) && isNear(read.y) && isNear(read.z) ? read : engine::Vector3();
}

qwpb::Vector StreamEvent::FromVector3(const engine::Vector3& vector) {
    qwpb::Vector result;
    result.set_x(vector.x);
    result.set_y(vector.y);
    result.set_z(vector.z);
    return result;
}

}  // namespace VezeZurozu::Net
