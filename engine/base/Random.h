#pragma once

#include <cstdint>
#include <string>

#include "engine/base/Math.h"

namespace engine {

/// Chance that can be repeated: the same seed draws the same on every device and in every version
/// (PCG32). Any thread, one at a time.
class SeededRandom {
public:
    explicit SeededRandom(uint64_t seed);

    uint32_t Next();
    /// From 0 to below 1.
    float Unit();
    /// Both ends included.
    float Range(float from, float to);
    /// Without `end`; an empty range gives `from`.
    int Range(int from, int end);
    /// A point in the disc of radius 1.
    Vector2 InDisc();

private:
    uint64_t state_ = 0;
};

/// Chance that nobody repeats. Main thread, but for `Id`.
class Random {
public:
    static float Unit() { return Source().Unit(); }
    static float Range(float from, float to) { return Source().Range(from, to); }
    static int Range(int from, int end) { return Source().Range(from, end); }
    static Vector2 InDisc() { return Source().InDisc(); }

    /// A new name for something, like "2f1c…-…": 36 characters. Any thread.
    static std::string Id();

    /// Makes what follows repeatable, for tests.
    static void Seed(uint64_t seed) { Source() = SeededRandom(seed); }

private:
    static SeededRandom& Source();
};

}  // namespace engine
