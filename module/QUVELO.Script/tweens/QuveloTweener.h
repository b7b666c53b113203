#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <string_view>

#include "engine/base/Ref.h"

namespace Quvelo::Utils {

/// To angles the short way or all the way around, or by angles about the world's axes or the own ones.
enum class QuveloRotateMode : int32_t { Fast, FastBeyond360, WorldAxisAdd, LocalAxisAdd };

/// How a value goes from its start to its end. Stored as numbers.
enum class QuveloTweenEase : int32_t {
    Unset,
    Linear,
    InSine,
    OutSine,
    InOutSine,
    InQuad,
    OutQuad,
    InOutQuad,
    InCubic,
    OutCubic,
    InOutCubic,
    InQuart,
    OutQuart,
    InOutQuart,
    InQuint,
    OutQuint,
    InOutQuint,
    InExpo,
    OutExpo,
    InOutExpo,
    InCirc,
    OutCirc,
    InOutCirc,
    InElastic,
    OutElastic,
    InOutElastic,
    InBack,
    OutBack,
    InOutBack,
    InBounce,
    OutBounce,
    InOutBounce,
    Flash,
    InFlash,
    OutFlash,
    InOutFlash,
    /// `OutQuad`, as without one.
    Default,
};

/// Where a tween is at a share of its time; both run from 0 to 1, the answer may overshoot.
float Eased(QuveloTweenEase ease, float share);

/// A change of an object that takes time. It ends with its target.
class QuveloTweener : public engine::Tracked {
public:
    /// Writes the target as it is at this eased share. The first call is the beginning.
    using Step = std::function<void(float share)>;

    QuveloTweenEase ease = QuveloTweenEase::Default;
    /// For `Kill`: a text, or an object.
    std::string id;
    engine::Ref<engine::Tracked> idObject;
    std::function<void()> completed;

    /// Runs from the next frame on.
    static QuveloTweener& Begin(engine::Tracked& target, float seconds, Step step);
    /// Those with that object as target or id; with `complete` they jump to their end first. Tells how many.
    static int Kill(const engine::Tracked& targetOrId, bool complete = false);
    static int Kill(std::string_view id);

    static size_t Count();

    /// Once a frame, for all.
    static void StepAll(float seconds);

private:
    void Advance(float seconds);
    void Complete();
    static int KillAll(const std::function<bool(const QuveloTweener&)>& test, bool complete);

    engine::Ref<engine::Tracked> target_;
    Step step_;
    float seconds_ = 0;
    float now_ = 0;
    bool over_ = false;
};

}  // namespace Quvelo::Utils
