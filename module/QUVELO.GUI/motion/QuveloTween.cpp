/*
 * Plays values from a start to an end, one step a frame. Play and Tween build a playback and hand
 * it to the shared runner, which steps it once immediately and then from OnFrame until it reports
 * its end. TweenPlayback::Step fixes the order of the phases, and the two animation classes fill
 * in the hooks. Each component tween keeps one id for life, so playing it the other way replaces
 * the playback under way. Its `isPlaying_` and direction flags decide whether a new playback is
 * taken at all.
 */
#include "module/QUVELO.GUI/motion/QuveloTween.h"

#include <algorithm>

#include "engine/base/Log.h"
#include "engine/base/Record.h"
#include "engine/base/Time.h"
#include "engine/scene/Describe.h"
#include "engine/scene/SceneObject.h"

ENGINE_COMPONENT(TweenPlayerSharedRoutine, "TweenPlayerSharedRoutine")
ENGINE_RECORD(QuveloTween, autoPlay, delay, reverseDelay, duration, reverse, easeType, isRealtime,
              OnStartEvent, OnCompleteEvent, OnReverseStartEvent, OnReverseCompleteEvent)
ENGINE_CALLS(QuveloTween, TogglePlay)
ENGINE_RECORD(TweenPlayerFloat, playWith, valueFrom, valueTo)
ENGINE_RECORD(TweenPlayerVector2, playWith, valueFrom, valueTo)
ENGINE_RECORD(TweenPlayerVector3, playWith, valueFrom, valueTo)
ENGINE_RECORD(TweenPlayerColor, playWith, valueFrom, valueTo)

// --- The runner ------------------------------------------------------------------------------------

namespace {
engine::Global<engine::Ref<TweenPlayerSharedRoutine>> runner;
engine::Global<int> nextId;
}  // namespace

TweenPlayerSharedRoutine& TweenPlayerSharedRoutine::Instance() {
    if (!*runner) {
        auto& object = engine::SceneObject::Create("TweenPlayerSharedRoutine");
        object.Survive();
        *runner = object.Add<TweenPlayerSharedRoutine>();
    }
    return **runner;
}

// A playback that is refused or over in its first step is never queued. The others wait in the
// queue instead of going straight into the map: a completion listener may play its tween again,
// and assigning to the same id would then destroy the playback whose Step is still running.
void TweenPlayerSharedRoutine::AddRoutine(int id, std::unique_ptr<TweenRoutine> routine) {
    if (routine->Step()) enumeratorsAddQueue_.emplace_back(id, std::move(routine));
}

void TweenPlayerSharedRoutine::OnFrame() {
    for (auto& [id, routine] : std::exchange(enumeratorsAddQueue_, {})) {
        if (enumerators_.contains(id)) engine::Log::Warning("already registered");
        enumerators_.insert_or_assign(id, std::move(routine));
    }
    // Routines that are added during this walk land in the queue and join in the next frame.
    std::erase_if(enumerators_, [](auto& each) { return !each.second->Step(); });
}

// --- One playback ----------------------------------------------------------------------------------

void TweenPlayback::Guard(const std::function<void()>& call) {
    // Catches everything, so that a throwing callback neither breaks off a Step midway nor keeps
    // OnFrame from stepping the other tweens.
    try {
        call();
    } catch (...) {
        engine::Log::Error("a tween's listener failed: " +
                           engine::detail::Describe(std::current_exception()));
    }
}

double TweenPlayback::Clock() const { return engine::Time::Now(); }

// Falls through as many phases as it can in one call. A `return true` waits for the next frame,
// and `phase_` tells where to go on. Without waits or a delay, the first call goes from New to
// Running.
bool TweenPlayback::Step() {
    // Asked before the other hooks, since those of Animation reach through the tween.
    if (!Alive()) return false;
    if (phase_ == Phase::New) {
        if (!Accept()) return false;
        phase_ = Phase::Accepted;
        if (BeginsLater()) return true;
    }
    if (phase_ == Phase::Accepted) {
        Begin();
        phase_ = Phase::Begun;
        if (Settles()) return true;
    }
    double now = Clock();
    if (phase_ == Phase::Begun) {
        since_ = now;
        delay_ = Delay();
        phase_ = Phase::Delayed;
    }
    if (phase_ == Phase::Delayed) {
        if (now - since_ < double(delay_)) return true;
        // The run counts from the step that finds the delay over, so it starts at progress 0.
        // Begun at 10.0 with a delay of 0.5 and a duration of 1, a step at 10.52 starts the run
        // and one at 11.02 is halfway.
        if (delay_ > 0) since_ = now;
        ease_ = EasingFunctions::GetEasingFunction(Ease());
        // `punch` and unknown types have no curve and run linearly.
        if (!ease_) ease_ = EasingFunctions::GetEasingFunction(EaseType::linear);
        phase_ = Phase::Running;
    }
    float duration = Duration();
    // A duration of 0 or less counts as finished: Update is left out and End follows in the same
    // step.
    float progress = duration > 0 ? std::clamp(float(now - since_) / duration, 0.0F, 1.0F) : 1;
    if (duration > 0) Update(progress, ease_);
    if (progress < 1) return true;
    // Sets the exact end, which some curves miss: easeOutExpo stops at about 0.999.
    End();
    return false;
}

// --- Without a component ---------------------------------------------------------------------------

namespace {

// Drives a bare callback with no component behind it. As Alive is not overridden, it runs to its
// end, and whatever the callback captures must live that long.
class DirectAnimation final : public TweenPlayback {
public:
    DirectAnimation(std::function<void(float)> callback, float duration, float delay, EaseType ease)
        : callback_(std::move(callback)), duration_(duration), delay_(delay), easeType_(ease) {}

protected:
    // Told before the delay, and already within the call to Tween.
    void Begin() override { Tell(0); }
    float Delay() override { return delay_; }
    float Duration() override { return duration_; }
    EaseType Ease() override { return easeType_; }
    void Update(float progress, EasingFunction ease) override { Tell(ease(0, 1, progress)); }
    void End() override { Tell(1); }

private:
    void Tell(float value) {
        Guard([this, value] { callback_(value); });
    }
    std::function<void(float)> callback_;
    float duration_;
    float delay_;
    EaseType easeType_;
};

}  // namespace

// Component tweens and bare callbacks draw from the same counter, so their ids don't collide in
// the runner.
int QuveloTween::NextId() { return (*nextId)++; }

void QuveloTween::TogglePlay() {
    Play(reverse);
    // Flipped even if the playback was refused. The forms of Play and Clear without an argument
    // read this field too, so they follow the new direction.
    reverse = !reverse;
}

void QuveloTween::Tween(std::function<void(float)> callback, float duration, float delay,
                        EaseType easeType) {
    TweenPlayerSharedRoutine::Instance().AddRoutine(
        NextId(),
        std::make_unique<DirectAnimation>(std::move(callback), duration, delay, easeType));
}

// --- Values ----------------------------------------------------------------------------------------

namespace {

float Mix(float from, float to, float progress, EasingFunction ease) {
    return ease(from, to, progress);
}
// Each part is eased on its own with the same progress. Curves that overshoot, such as
// easeOutBack, take the parts beyond both ends for a while.
engine::Vector2 Mix(engine::Vector2 from, engine::Vector2 to, float progress, EasingFunction ease) {
    return {ease(from.x, to.x, progress), ease(from.y, to.y, progress)};
}
engine::Vector3 Mix(engine::Vector3 from, engine::Vector3 to, float progress, EasingFunction ease) {
    return {ease(from.x, to.x, progress), ease(from.y, to.y, progress),
            ease(from.z, to.z, progress)};
}
engine::Color Mix(engine::Color from, engine::Color to, float progress, EasingFunction ease) {
    return {ease(from.r, to.r, progress), ease(from.g, to.g, progress),
            ease(from.b, to.b, progress), ease(from.a, to.a, progress)};
}

}  // namespace

// One run of a component tween in one direction. Backwards, the two values change places, and a
// `reverseDelay` of 0 or more takes the place of `delay`.
template <typename T>
class QuveloTweenOf<T>::Animation final : public TweenPlayback {
public:
    /// Later changes of the tween's values don't reach it.
    Animation(QuveloTweenOf& tween, bool reverse)
        : tween_(tween),
          reverse_(reverse),
          from_(reverse ? tween.valueTo : tween.valueFrom),
          to_(reverse ? tween.valueFrom : tween.valueTo),
          delay_(reverse && tween.reverseDelay >= 0 ? tween.reverseDelay : tween.delay),
          duration_(tween.duration),
          easeType_(tween.easeType) {}

protected:
    bool Alive() const override { return bool(tween_); }
    double Clock() const override {
        return tween_->isRealtime ? engine::Time::Real() : TweenPlayback::Clock();
    }
    bool Accept() override {
        // Refuses only the direction that is already playing. The opposite one takes over the
        // flags at once, and the older playback is replaced in the runner's next pass, as both
        // have the same id.
        if (tween_->isPlaying_ && tween_->isPlayingReverse_ == reverse_) return false;
        tween_->isPlaying_ = true;
        tween_->isPlayingReverse_ = reverse_;
        return true;
    }
    // Runs before the delay, so the start value is on show while the tween waits.
    void Begin() override {
        Guard([this] { tween_->OnBegin(); });
        Raise(reverse_ ? tween_->OnReverseStartEvent : tween_->OnStartEvent);
        Show(from_);
    }
    float Delay() override { return delay_; }
    float Duration() override { return duration_; }
    EaseType Ease() override { return easeType_; }
    void Update(float progress, EasingFunction ease) override {
        Show(Mix(from_, to_, progress, ease));
    }
    void End() override {
        Show(to_);
        Guard([this] { tween_->OnComplete(to_); });
        // Before its listeners, who may play it again.
        tween_->isPlaying_ = false;
        // With the flags still set, Accept would refuse a listener that plays the tween again in
        // the same direction.
        tween_->isPlayingReverse_ = false;
        Raise(reverse_ ? tween_->OnReverseCompleteEvent : tween_->OnCompleteEvent);
    }

private:
    void Show(const T& value) {
        Guard([&] { tween_->OnUpdate(value); });
    }
    void Raise(engine::Event<>& event) {
        Guard([&event] { event.Raise(); });
    }

    engine::Ref<QuveloTweenOf> tween_;
    bool reverse_;
    T from_;
    T to_;
    float delay_;
    float duration_;
    EaseType easeType_;
};

// The companions get the same direction but keep their own delays and durations. `playWith` must
// not lead back to this tween, since the calls would never end.
template <typename T>
void QuveloTweenOf<T>::Play(bool reverse) {
    for (const auto& tween : playWith) {
        if (tween) tween->Play(reverse);
    }
    TweenPlayerSharedRoutine::Instance().AddRoutine(id,
                                                    std::make_unique<Animation>(*this, reverse));
}

// Works without the runner, in the order of a playback: start event, value, OnComplete, completion
// event. Nothing is guarded here, so what a listener throws reaches the caller and the rest is
// left out.
template <typename T>
void QuveloTweenOf<T>::Clear(bool reverse) {
    for (const auto& tween : playWith) {
        if (tween) tween->Clear(reverse);
    }
    // A copy, so a start listener that changes the values doesn't alter the end that is shown.
    const T end = reverse ? valueFrom : valueTo;
    (reverse ? OnReverseStartEvent : OnStartEvent).Raise();
    OnUpdate(end);
    OnComplete(end);
    (reverse ? OnReverseCompleteEvent : OnCompleteEvent).Raise();
    // Set last: listeners of this first Clear still see isCleared() as false.
    isCleared_ = true;
}

// The members are defined in this source file, so a further kind of value needs a line here, and a
// Mix overload that takes it.
template class QuveloTweenOf<float>;
template class QuveloTweenOf<engine::Vector2>;
template class QuveloTweenOf<engine::Vector3>;
template class QuveloTweenOf<engine::Color>;
