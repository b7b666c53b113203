/*
 * Fills a table from the seed, mixes it four times, and then draws each number as the difference
 * of two entries, which replaces the first of them. `Unit` and both `Range` draw exactly once
 * through `Next`, so devices agree only while they make the same draws in the same order.
 */
#include "module/app/party/game/CourseRandom.h"

#include <algorithm>
#include <cstdlib>
#include <limits>

namespace QuveloParty {

CourseRandom::CourseRandom(int64_t roundSeed) {
    auto seed = int32_t(uint32_t(roundSeed));
    // The lowest number has no positive counterpart in 32 bits, so `std::abs` can't be asked for
    // it.
    bool hasNoOpposite = seed == std::numeric_limits<int32_t>::min();
    int32_t last = 161803398 - (hasNoOpposite ? Most : std::abs(seed));
    values_[Size] = last;
    int32_t next = 1;
    for (int i = 1; i < Size; ++i) {
        // 21 and 55 share no divisor, so the 54 steps fill places 1 to 54 once each.
        int32_t& value = values_[size_t(21 * i % Size)];
        value = next;
        next = last - next;
        if (next < 0) next += Most;
        last = value;
    }
    for (int pass = 0; pass < 4; ++pass) {
        for (int i = 1; i <= Size; ++i) {
            // A difference may pass the lowest number once, and then it comes back at the other end.
            uint32_t other = uint32_t(values_[size_t(1 + (i + 30) % Size)]);
            int32_t& value = values_[size_t(i)];
            value = int32_t(uint32_t(value) - other);
            if (value < 0) value += Most;
        }
    }
}

int32_t CourseRandom::Next() {
    at_ = at_ % Size + 1;
    other_ = other_ % Size + 1;
    int32_t value = values_[size_t(at_)] - values_[size_t(other_)];
    // Otherwise `Unit` could give 1 and `Range` its end.
    if (value == Most) --value;
    if (value < 0) value += Most;
    return values_[size_t(at_)] = value;
}

double CourseRandom::Unit() { return Next() * (1.0 / Most); }

int CourseRandom::Range(int from, int end) {
    double unit = Unit();
    // The width is taken in double, so a range wider than an int holds doesn't overflow.
    return from + int(unit * (double(std::max(end, from)) - from));
}

float CourseRandom::Range(float from, float end) { return from + (end - from) * float(Unit()); }

}  // namespace QuveloParty
