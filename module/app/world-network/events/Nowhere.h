#pragma once

#include "engine/base/Math.h"

namespace VezeZurozu::Net {

/// Far from everything that is seen: for whoever has no place yet, and for what must not be seen yet.
constexpr engine::Vector3 nowhere{-99999, -99999, -99999};
inline bool IsNowhere(engine::Vector3 place) { return place.y < nowhere.y / 2; }

}  // namespace VezeZurozu::Net
