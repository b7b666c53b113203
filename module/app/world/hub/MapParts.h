#pragma once

#include <typeinfo>

#include "engine/base/Ref.h"

namespace QuveloWorld {

/// What maps may hold that users have built: things of the world, zones, variables, conditions and actions, which the
/// .cpp lists. Features, screens and everything else that the application consists of don't come in a map. A canvas
/// stands in the world, and a camera draws into a picture of its own: nothing lies over the application.
bool MayStandInMaps(const std::type_info& type, const engine::Tracked* thing);

}  // namespace QuveloWorld
