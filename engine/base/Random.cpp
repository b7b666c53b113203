/*
 * Draws repeatable numbers by PCG32: Next steps a 64-bit state and the other draws build on it.
 * Ids bypass this and come from the system's source, so that Seed can't make them repeat.
 */
#include "engine/base/Random.h"

#include <limits>
#include <random>

namespace engine {

namespace {

// 109; it must be odd, or the state wouldn't pass through all 2^64 values.
constexpr uint64_t stream = 54 << 1 | 1;

uint64_t SystemRandom() {
    std::random_device device;
    return uint64_t(device()) << 32 | device();
}

}  // namespace

SeededRandom::SeededRandom(uint64_t seed) {
    Next();
    state_ += seed;
    Next();
}

uint32_t SeededRandom::Next() {
    uint64_t old = state_;
    state_ = old * 6364136223846793005ULL + stream;
    auto mixed = uint32_t((old >> 18 ^ old) >> 27);
    auto turn = uint32_t(old >> 59);
    // A turn to the right; the & 31 keeps the left shift from being 32 when turn is 0.
    return mixed >> turn | mixed << (-turn & 31);
}

// 24 bits are what a float holds exactly, so nothing rounds up to 1.
float SeededRandom::Unit() { return float(Next() >> 8) * 0x1p-24F; }

float SeededRandom::Range(float from, float to) {
    constexpr double most = std::numeric_limits<uint32_t>::max();
    return float(from + (double(to) - from) * (Next() / most));
}

int SeededRandom::Range(int from, int end) {
    if (end <= from) return from;
    // Unsigned, as the distance may exceed the largest int.
    uint32_t count = uint32_t(end) - uint32_t(from);
    // 2^32 mod count: for 3 that is 1, so only the draw 0 is refused and each number keeps equally
    // many.
    uint32_t unfair = -count % count;  // draws below it would favour the first numbers
    uint32_t drawn = Next();
    while (drawn < unfair) drawn = Next();
    return int(uint32_t(from) + drawn % count);
}

Vector2 SeededRandom::InDisc() {
    while (true) {
        float x = Range(-1.0F, 1.0F);
        float y = Range(-1.0F, 1.0F);
        if (x * x + y * y <= 1) return {x, y};
    }
}

SeededRandom& Random::Source() {
    static SeededRandom source(SystemRandom());
    return source;
}

std::string Random::Id() {
    constexpr char digits[] = "0123456789abcdef";
    uint64_t halves[2] = {SystemRandom(), SystemRandom()};
    halves[0] = (halves[0] & ~0xF000ULL) | 0x4000;                // a random name, of
    halves[1] = (halves[1] & ~(3ULL << 62)) | uint64_t(2) << 62;  // the usual kind
    std::string id;
    for (uint64_t half : halves) {
        for (int shift = 60; shift >= 0; shift -= 4) {
            size_t length = id.size();
            if (length == 8 || length == 13 || length == 18 || length == 23) id += '-';
            id += digits[half >> shift & 15];
        }
    }
    return id;
}

}  // namespace engine
