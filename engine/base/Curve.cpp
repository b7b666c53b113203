/*
 * Evaluates a curve by cubic Hermite interpolation between the two keys around a time, and
 * registers both structs' fields as records.
 */
#include "engine/base/Curve.h"

#include <algorithm>
#include <cmath>

#include "engine/base/Record.h"

ENGINE_RECORD(engine::CurveKey, time, value, in, out)
ENGINE_RECORD(engine::Curve, keys)

namespace engine {

float Curve::At(float time) const {
    if (keys.empty()) return 0;
    // The first key later than the time, so a key's own time belongs to the stretch after it and
    // the length below is never 0.
    auto next = std::ranges::upper_bound(keys, time, {}, &CurveKey::time);
    if (next == keys.begin()) return keys.front().value;
    if (next == keys.end()) return keys.back().value;
    const CurveKey& a = *(next - 1);
    const CurveKey& b = *next;
    if (std::isinf(a.out) || std::isinf(b.in)) return a.value;
    float length = b.time - a.time;
    float t = (time - a.time) / length;
    float t2 = t * t;
    float t3 = t2 * t;
    // Slopes are per second while t runs from 0 to 1, hence the factor length.
    return (2 * t3 - 3 * t2 + 1) * a.value + (t3 - 2 * t2 + t) * length * a.out +
           (3 * t2 - 2 * t3) * b.value + (t3 - t2) * length * b.in;
}

}  // namespace engine
