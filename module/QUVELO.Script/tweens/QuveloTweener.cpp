/*
 * Runs timed changes of objects. Begin puts a tween into one shared list, StepAll moves the tweens
 * on once a frame by calling their step with the eased share of their time, and KillAll marks
 * tweens as over. Steps and callbacks may begin or kill tweens while the list is being walked, so
 * ended ones stay in it, marked, until StepAll erases them after its loop.
 */
#include "module/QUVELO.Script/tweens/QuveloTweener.h"

#include <algorithm>
#include <cmath>
#include <memory>
#include <vector>

#include "engine/base/Log.h"
#include "module/QUVELO.GUI/motion/EasingFunctions.h"

namespace Quvelo::Utils {

namespace {

engine::Global<std::vector<std::unique_ptr<QuveloTweener>>> running;

/// By their numbers, from `Linear` on.
constexpr EaseType curves[] = {
    EaseType::linear,           EaseType::easeInSine,    EaseType::easeOutSine,
    EaseType::easeInOutSine,    EaseType::easeInQuad,    EaseType::easeOutQuad,
    EaseType::easeInOutQuad,    EaseType::easeInCubic,   EaseType::easeOutCubic,
    EaseType::easeInOutCubic,   EaseType::easeInQuart,   EaseType::easeOutQuart,
    EaseType::easeInOutQuart,   EaseType::easeInQuint,   EaseType::easeOutQuint,
    EaseType::easeInOutQuint,   EaseType::easeInExpo,    EaseType::easeOutExpo,
    EaseType::easeInOutExpo,    EaseType::easeInCirc,    EaseType::easeOutCirc,
    EaseType::easeInOutCirc,    EaseType::easeInElastic, EaseType::easeOutElastic,
    EaseType::easeInOutElastic, EaseType::easeInBack,    EaseType::easeOutBack,
    EaseType::easeInOutBack,    EaseType::easeInBounce,  EaseType::easeOutBounce,
    EaseType::easeInOutBounce,
};
// Unset is 0 and has no curve, so entry 0 belongs to Linear, number 1. The 31 curves end at
// InOutBounce, number 31, and Flash is 32.
static_assert(std::size(curves) + 1 == size_t(QuveloTweenEase::Flash));

/// To the end, back, and to the end again.
float Flashed(float share) {
    // A share of 0.5 gives 1.5, which is halfway back: 2 - 1.5 = 0.5.
    const float way = share * 3;
    return way < 1 ? way : way < 2 ? 2 - way : way - 2;
}

}  // namespace

float Eased(QuveloTweenEase ease, float share) {
    // These curves only come near their ends.
    if (share <= 0) return 0;
    if (share >= 1) return 1;
    switch (ease) {
        case QuveloTweenEase::Flash: return Flashed(share);
        case QuveloTweenEase::InFlash: return Flashed(Eased(QuveloTweenEase::InQuad, share));
        case QuveloTweenEase::OutFlash: return Flashed(Eased(QuveloTweenEase::OutQuad, share));
        case QuveloTweenEase::InOutFlash: return Flashed(Eased(QuveloTweenEase::InOutQuad, share));
        default: break;
    }
    // Unset wraps around to the largest size_t and Default gives 35. Both lie beyond the 31 curves
    // and so become OutQuad.
    auto index = static_cast<size_t>(ease) - 1;
    if (index >= std::size(curves)) index = static_cast<size_t>(QuveloTweenEase::OutQuad) - 1;
    return EasingFunctions::GetEasingFunction(curves[index])(0, 1, share);
}

QuveloTweener& QuveloTweener::Begin(engine::Tracked& target, float seconds, Step step) {
    // Held by pointer, so a tween stays where it is when the list grows, even if its own step
    // begins another one.
    auto& made = *running->emplace_back(std::make_unique<QuveloTweener>());
    made.target_ = target;
    made.seconds_ = seconds;
    made.step_ = std::move(step);
    return made;
}

void QuveloTweener::Advance(float seconds) {
    // Without its target a tween ends quietly: neither the step nor completed is called.
    if (!target_) {
        over_ = true;
        return;
    }
    now_ += seconds;
    // A duration of 0 ends here on the first step, before the division below.
    if (now_ >= seconds_) return Complete();
    step_(Eased(ease, now_ / seconds_));
}

void QuveloTweener::Complete() {
    // Set before the callbacks, so that a kill from inside them passes this tween by and can't
    // complete it twice.
    over_ = true;
    if (now_ < seconds_) now_ = seconds_;
    step_(1);
    if (completed) completed();
}

// Killed tweens count too until StepAll next erases them.
size_t QuveloTweener::Count() { return running->size(); }

void QuveloTweener::StepAll(float seconds) {
    auto& tweens = *running;
    // What is told of an end may begin others, which wait for the next frame, and kill any.
    for (size_t i = 0, count = tweens.size(); i < count; i++) {
        QuveloTweener& tween = *tweens[i];
        if (tween.over_) continue;
        try {
            tween.Advance(seconds);
        } catch (const std::exception& error) {
            engine::Log::Error(std::string("a tween ends: ") + error.what());
            // A failing callback ends its own tween; the others still get their step in this
            // frame.
            tween.over_ = true;
        }
    }
    std::erase_if(tweens, [](const auto& tween) { return tween->over_; });
}

int QuveloTweener::KillAll(const std::function<bool(const QuveloTweener&)>& test, bool complete) {
    auto& tweens = *running;
    int killed = 0;
    // The count is taken beforehand, so tweens begun by a completed callback aren't killed in the
    // same pass.
    for (size_t i = 0, count = tweens.size(); i < count; i++) {
        QuveloTweener& tween = *tweens[i];
        if (tween.over_ || !test(tween)) continue;
        killed++;
        tween.over_ = true;
        if (complete && tween.target_) tween.Complete();
    }
    return killed;
}

int QuveloTweener::Kill(const engine::Tracked& targetOrId, bool complete) {
    const uint32_t id = targetOrId.Id();
    return KillAll(
        [id](const QuveloTweener& tween) {
            return tween.target_.Id() == id || tween.idObject.Id() == id;
        },
        complete);
}

int QuveloTweener::Kill(std::string_view id) {
    // Tweens without a text id hold an empty one, and all of them would match.
    if (id.empty()) return 0;
    return KillAll([id](const QuveloTweener& tween) { return tween.id == id; }, false);
}

}  // namespace Quvelo::Utils
