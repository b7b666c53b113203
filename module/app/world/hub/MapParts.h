#pragma once

#include <typeinfo>

namespace QuveloWorld {

/// What maps may hold that users have built: parts of the engine, zones, variables, conditions and actions, and what the
/// .cpp lists besides. Features, screens and everything else that the application consists of don't come in a map.
bool MayStandInMaps(const std::type_info& type);

}  // namespace QuveloWorld
