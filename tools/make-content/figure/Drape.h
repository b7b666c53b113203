#pragma once

#include <array>
#include <vector>

#include "tools/make-content/common/Field.h"

/// A leg as cloth finds it.
struct LegLine {
    engine::Vector3 hip;
    engine::Vector3 knee;
    engine::Vector3 ankle;
};
/// The left one first.
using Legs = std::array<LegLine, 2>;

/// Cloth that hangs around both legs, as a net which they push aside: it keeps its size and as much of its form as it
/// can, and spans from one thigh to the other.
class Drape {
public:
    /// As it hangs on who stands: the solid's outside, down to its hem. `trousers` is how far these stand off the knees.
    /// At the hips it may sink in by so much, where nobody sees the skin below.
    Drape(const Field& solid, float hem, float trousers, float sinks);

    /// Lets the legs move it; slow moves in many steps.
    void Push(const Legs& legs, int rounds);
    /// Takes out creases that are finer than its cloth has corners.
    void Smoothen(const Legs& legs);
    /// Where a point of the standing cloth, or near it, is now.
    [[nodiscard]] engine::Vector3 Lie(engine::Vector3 p) const;

    /// From here down it can move.
    static constexpr float top = 0.565F;

private:
    /// Two points that stay so far from each other: `press` tells how much they resist coming closer.
    struct Link {
        size_t a;
        size_t b;
        float length;
        float press;
    };
    void Tie(size_t a, size_t b, float press);
    void PushOut(const Legs& legs);
    [[nodiscard]] engine::Vector3 At(const std::vector<engine::Vector3>& net, float turn,
                                     float down) const;

    float hem_;
    float trousers_;
    float sinks_;
    std::vector<engine::Vector3> rest_;
    std::vector<engine::Vector3> now_;
    std::vector<Link> links_;
};
