#pragma once

#include <optional>

#include "engine/base/Math.h"

namespace KIVRA {

/// Smooths what a phone's recognition tells frame after frame: a Kalman filter whose values share one gain.
template <typename T>
class KFilter {
public:
    /// How much it changes by itself, and how uncertain each value is; what is given once stays.
    T Execute(const T& measured, std::optional<float> change = {},
              std::optional<float> doubt = {}) {
        q_ = change.value_or(q_);
        r_ = doubt.value_or(r_);
        float gain = (p_ + q_) / (p_ + q_ + r_);
        p_ = r_ * gain;
        return estimate_ = engine::Blend(estimate_, measured, gain);
    }
    void Reset() { *this = KFilter{q_, r_}; }

    KFilter() = default;
    KFilter(float change, float doubt) : q_(change), r_(doubt) {}

private:
    float q_ = 0.000001F;
    float r_ = 0.01F;
    float p_ = 1;
    T estimate_{};
};

}  // namespace KIVRA
