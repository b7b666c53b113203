#pragma once

#include <array>
#include <cstdint>

namespace QuveloParty {

/// Chance that falls the same on every device of the room, phones included: Knuth's subtractive generator.
class CourseRandom {
public:
    /// By the seed's low 32 bits.
    explicit CourseRandom(int64_t roundSeed = 0);

    /// 0 to 2^31 - 2.
    int32_t Next();
    /// From 0 to below 1.
    double Unit();
    /// Without `end`. An empty range gives `from`, and draws all the same.
    int Range(int from, int end);
    /// In single precision.
    float Range(float from, float end);

private:
    static constexpr int32_t Most = 2147483647;
    static constexpr int Size = 55;

    /// The first one isn't used.
    std::array<int32_t, Size + 1> values_{};
    int at_ = 0;
    int other_ = 21;
};

}  // namespace QuveloParty
