/*
 * Computes eased values between two ends. Small shapes turn a progress of 0 to 1 into a share of
 * the way, Out and InOut derive further shapes from an "in" shape by mirroring, and Between
 * applies a shape to start and end. GetEasingFunction picks from `curves` by the number of the
 * type, so the table and EaseType must keep the same order. clerp and punch stand outside the
 * table.
 */
#include "module/QUVELO.GUI/motion/EasingFunctions.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <numbers>

#include "engine/base/Enum.h"

ENGINE_ENUM(EaseType, easeInQuad, easeOutQuad, easeInOutQuad, easeInCubic, easeOutCubic,
            easeInOutCubic, easeInQuart, easeOutQuart, easeInOutQuart, easeInQuint, easeOutQuint,
            easeInOutQuint, easeInSine, easeOutSine, easeInOutSine, easeInExpo, easeOutExpo,
            easeInOutExpo, easeInCirc, easeOutCirc, easeInOutCirc, linear, spring, easeInBounce,
            easeOutBounce, easeInOutBounce, easeInBack, easeOutBack, easeInOutBack, easeInElastic,
            easeOutElastic, easeInOutElastic, punch)

namespace {

constexpr double pi = std::numbers::pi_v<double>;

// --- Shapes from 0 to 1; reckoned finer than the result, whose last digit is then right

template <int power>
double In(double t) {
    double product = t;
    for (int i = 1; i < power; ++i) product *= t;
    return product;
}
double InSine(double t) { return 1 - std::cos(t * (pi / 2)); }
// Needs t within -1 to 1; beyond that the root is not a number.
double InCirc(double t) { return 1 - std::sqrt(1 - t * t); }
/// Not 0 at its start, nor 1 at the end of the way out.
double InExpo(double t) { return std::exp2(10 * (t - 1)); }

// Four parabolas, each shifted to the lowest point of its arc. As 7.5625 is 2.75 squared, they
// meet at 1 on their borders: at 2 / 2.75 the second gives 0.25 + 0.75. At t = 0.5 the result is
// 0.0156 + 0.75 = 0.7656.
double OutBounce(double t) {
    if (t < 1 / 2.75) return 7.5625 * t * t;
    if (t < 2 / 2.75) {
        t -= 1.5 / 2.75;
        return 7.5625 * t * t + 0.75;
    }
    if (t < 2.5 / 2.75) {
        t -= 2.25 / 2.75;
        return 7.5625 * t * t + 0.9375;
    }
    t -= 2.625 / 2.75;
    return 7.5625 * t * t + 0.984375;
}
double InBounce(double t) { return 1 - OutBounce(1 - t); }

template <int permille>
double InBack(double t) {
    constexpr double overshoot = 1.70158 * permille / 1000;
    // Goes below 0 first: with 1000 permille, t = 0.3 gives about -0.08. At 1 the overshoot
    // cancels out and leaves exactly 1.
    return t * t * ((overshoot + 1) * t - overshoot);
}

/// What both ends of a spring that swings share: 0.3 is one swing.
double Swing(double t) { return std::sin((t - 0.075) * (2 * pi) / 0.3); }
double InElastic(double t) {
    // The formula misses its far end by about 0.0005, so both ends are returned as they are.
    if (t == 0 || t == 1) return t;
    return -std::exp2(10 * (t - 1)) * Swing(t - 1);
}
double OutElastic(double t) {
    if (t == 0 || t == 1) return t;
    return 1 + std::exp2(-10 * t) * Swing(t);
}
double InOutElastic(double t) {
    if (t == 0 || t == 1) return t;
    // Both halves give 0.5 at u = 0, where Swing is -1, so the curve has no jump in the middle.
    double u = 2 * t - 1;
    return u < 0 ? -0.5 * std::exp2(10 * u) * Swing(u) : 1 + 0.5 * std::exp2(-10 * u) * Swing(u);
}

double Spring(double t) {
    // Beyond 1 the power below would have a negative base and give no number.
    t = std::clamp(t, 0.0, 1.0);
    double swing = std::sin(t * pi * (0.2 + 2.5 * t * t * t)) * std::pow(1 - t, 2.2) + t;
    return swing * (1 + 1.2 * (1 - t));
}
double Linear(double t) { return std::clamp(t, 0.0, 1.0); }

// --- Made of them

using Shape = double (*)(double);

template <Shape in>
double Out(double t) {
    // Runs the shape backwards from its end: In<2> at 0.25 becomes 1 - 0.75 * 0.75 = 0.4375.
    return 1 - in(1 - t);
}
template <Shape in>
double InOut(double t) {
    return t < 0.5 ? in(2 * t) / 2 : 1 - in(2 - 2 * t) / 2;
}
template <Shape shape>
float Between(float start, float end, float value) {
    // Reckoned in double and rounded to float once, at the end.
    return float(start + (double(end) - start) * shape(value));
}

/// In the order of the types.
constexpr EasingFunction curves[] = {
    Between<In<2>>,
    Between<Out<In<2>>>,
    Between<InOut<In<2>>>,
    Between<In<3>>,
    Between<Out<In<3>>>,
    Between<InOut<In<3>>>,
    Between<In<4>>,
    Between<Out<In<4>>>,
    Between<InOut<In<4>>>,
    Between<In<5>>,
    Between<Out<In<5>>>,
    Between<InOut<In<5>>>,
    Between<InSine>,
    Between<Out<InSine>>,
    Between<InOut<InSine>>,
    Between<InExpo>,
    Between<Out<InExpo>>,
    Between<InOut<InExpo>>,
    Between<InCirc>,
    Between<Out<InCirc>>,
    Between<InOut<InCirc>>,
    Between<Linear>,
    Between<Spring>,
    Between<InBounce>,
    Between<OutBounce>,
    Between<InOut<InBounce>>,
    Between<InBack<1000>>,
    Between<Out<InBack<1000>>>,
    Between<InOut<InBack<1525>>>,
    Between<InElastic>,
    Between<OutElastic>,
    Between<InOutElastic>,
};

}  // namespace

EasingFunction EasingFunctions::GetEasingFunction(EaseType easeType) {
    auto index = size_t(easeType);
    // The table has 32 entries and `punch` is number 32, so it falls outside. A negative type
    // becomes a huge index and gives null too.
    return index < std::size(curves) ? curves[index] : nullptr;
}

// Crosses 0 when the gap is over 180 either way. From 350 to 10 it adds 20 degrees and ends at
// 370, from 10 to 350 it ends at -10: the result isn't brought back into 0 to 360.
float EasingFunctions::clerp(float start, float end, float value) {
    float gap = end - start;
    if (gap < -180) return start + ((360 - start) + end) * value;
    if (gap > 180) return start - ((360 - end) + start) * value;
    return start + gap * value;
}

float EasingFunctions::punch(float amplitude, float value) {
    // At 1 the formula would still leave a small rest of the swing, so both ends are set to 0.
    if (value == 0 || value == 1) return 0;
    return amplitude * std::exp2(-10 * value) * float(std::sin(value * 2 * pi / 0.3));
}
