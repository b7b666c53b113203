#pragma once

#include <cstdint>

/// How a value goes from its start to its end. Stored as numbers.
enum class EaseType : int32_t {
    easeInQuad,
    easeOutQuad,
    easeInOutQuad,
    easeInCubic,
    easeOutCubic,
    easeInOutCubic,
    easeInQuart,
    easeOutQuart,
    easeInOutQuart,
    easeInQuint,
    easeOutQuint,
    easeInOutQuint,
    easeInSine,
    easeOutSine,
    easeInOutSine,
    easeInExpo,
    easeOutExpo,
    easeInOutExpo,
    easeInCirc,
    easeOutCirc,
    easeInOutCirc,
    linear,
    spring,
    easeInBounce,
    easeOutBounce,
    easeInOutBounce,
    easeInBack,
    easeOutBack,
    easeInOutBack,
    easeInElastic,
    easeOutElastic,
    easeInOutElastic,
    punch,
};

/// The value at a progress of 0 to 1.
using EasingFunction = float (*)(float start, float end, float value);

class EasingFunctions {
public:
    /// Null for `punch`, which takes other values, and for unknown types.
    static EasingFunction GetEasingFunction(EaseType easeType);
    /// Degrees, the short way around.
    static float clerp(float start, float end, float value);
    /// A shake that dies away.
    static float punch(float amplitude, float value);
};
