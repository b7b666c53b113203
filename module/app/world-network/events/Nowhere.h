#pragma once

#include "engine/base/Math.h"

namespace VezeZurozu::Net {

/// The place of somebody whose place the room hasn't told: far from everything that is seen.
constexpr engine::Vector3 nowhere{-99999, -99999, -99999};
inline bool IsNowhere(engine::Vector3 place) { return place.y < nowhere.y / 2; }

}  // namespace VezeZurozu::Net
