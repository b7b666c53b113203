/*
 * Runs shows and hides as playbacks of one number, 0 for hidden and 1 for shown, which subclasses
 * turn into looks in OnUpdate. Play sends the companions ahead and hands an Animation to the
 * shared routine. Accept decides there whether the playback runs and where it begins, and the
 * other overrides feed it timing, hooks and events. Clear takes the same hooks and events in the
 * same order without any time passing.
 */
#include "module/QUVELO.GUI/motion/QuveloUIAnimation.h"

#include "engine/base/Record.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Mask.h"

ENGINE_RECORD(QuveloUIAnimation, playOnStart, activeWhenShowHide, delay, reverseDelay, playWith,
              duration, easeType, OnStartEvent, OnCompleteEvent, OnReverseStartEvent,
              OnReverseCompleteEvent, destroyWhenHide, waitFirstFrame)
ENGINE_CALLS(QuveloUIAnimation, Show, Hide)
ENGINE_COMPONENT(QuveloDissolveAnimation, "QuveloDissolveAnimation", alpha)
ENGINE_COMPONENT(QuveloDissolveAndScaleAnimation, "QuveloDissolveAndScaleAnimation")

class QuveloUIAnimation::Animation final : public TweenPlayback {
public:
    Animation(QuveloUIAnimation& shown, bool reverse) : shown_(shown), reverse_(reverse) {}

protected:
    bool Alive() const override { return bool(shown_); }
    bool Accept() override {
        // The direction stays recorded after the end, so a second show is refused until a hide was
        // accepted. Before the first playback the optional is empty and equals neither direction,
        // so both are accepted.
        if (shown_->isPlayingReverse_ == reverse_) return false;
        // Must be read before isPlaying_ is set below. A hide that interrupts a show at 0.6 runs
        // from 0.6 to 0 instead of jumping to 1.
        from_ = shown_->isPlaying_ ? shown_->shown_ : reverse_ ? 1 : 0;
        shown_->isPlaying_ = true;
        shown_->isPlayingReverse_ = reverse_;
        return true;
    }
    bool BeginsLater() override { return shown_->waitFirstFrame; }
    void Begin() override {
        Guard([this] { shown_->OnBegin(reverse_); });
        Raise(reverse_ ? shown_->OnReverseStartEvent : shown_->OnStartEvent);
        // Comes after OnBegin, which may have to activate the object first.
        Update(from_);
    }
    bool Settles() override { return shown_->activeWhenShowHide && !shown_->isComponentStarted_; }
    float Delay() override {
        // With a delay of 0.2, a reverseDelay of -1 makes a hide wait 0.2, while 0 starts it at
        // once.
        return reverse_ && shown_->reverseDelay >= 0 ? shown_->reverseDelay : shown_->delay;
    }
    float Duration() override { return shown_->duration; }
    EaseType Ease() override { return shown_->easeType; }
    void Update(float progress, EasingFunction ease) override {
        Update(ease(from_, reverse_ ? 0 : 1, progress));
    }
    void End() override {
        // Some curves stop short, as easeOutExpo does at 1 - 1/1024, so the exact end is written
        // here.
        Update(reverse_ ? 0.0F : 1.0F);
        Guard([this] { shown_->OnComplete(reverse_); });
        // Cleared before the event, so that its listeners find isPlaying() false.
        shown_->isPlaying_ = false;
        Raise(reverse_ ? shown_->OnReverseCompleteEvent : shown_->OnCompleteEvent);
    }

private:
    void Update(float value) {
        shown_->shown_ = value;
        Guard([this, value] { shown_->OnUpdate(value); });
    }
    void Raise(engine::Event<>& event) {
        Guard([&event] { event.Raise(); });
    }
    engine::Ref<QuveloUIAnimation> shown_;
    bool reverse_;
    float from_ = 0;
};

void QuveloUIAnimation::OnStart() {
    // Set before Show, because Settles() reads it.
    isComponentStarted_ = true;
    // It may have been hidden before its first frame.
    if (playOnStart && !isPlaying_) Show();
}

void QuveloUIAnimation::Play(bool reverse) {
    // Companions pass the call on to their own playWith, so the links must not form a circle, or
    // the calls would never end.
    for (const auto& other : playWith) {
        if (other) other->Play(reverse);
    }
    TweenPlayerSharedRoutine::Instance().AddRoutine(id,
                                                    std::make_unique<Animation>(*this, reverse));
}

void QuveloUIAnimation::Clear(bool isReverse) {
    for (const auto& other : playWith) {
        if (other) other->Clear(isReverse);
    }
    // OnBegin goes first to activate the object, and OnComplete follows the last value because it
    // may deactivate or destroy it.
    OnBegin(isReverse);
    (isReverse ? OnReverseStartEvent : OnStartEvent).Raise();
    OnUpdate(isReverse ? 0.0F : 1.0F);
    OnComplete(isReverse);
    (isReverse ? OnReverseCompleteEvent : OnCompleteEvent).Raise();
    isCleared_ = true;
}

void QuveloUIAnimation::OnBegin(bool isReverse) {
    if (activeWhenShowHide && !isReverse) Object().SetActive(true);
}

void QuveloUIAnimation::OnComplete(bool isReverse) {
    if (!isReverse) return;
    if (activeWhenShowHide) Object().SetActive(false);
    if (destroyWhenHide) Destroy(Object());
}

void QuveloDissolveAnimation::OnUpdate(float value) {
    // alpha is the fully shown value: 0.8 at a progress of 0.5 gives 0.4.
    if (auto* fade = Object().Get<engine::Fade>()) fade->alpha = alpha * value;
}

void QuveloDissolveAndScaleAnimation::OnUpdate(float value) {
    QuveloDissolveAnimation::OnUpdate(value);
    if (!Object().Get<engine::Fade>()) return;
    constexpr float least = 0.95F;
    // With alpha at 1, a value of 0.5 gives a scale of 0.975. The clamp keeps overshooting curves
    // from scaling past the ends.
    Object().SetLocalScale(engine::Vector3(least + (alpha - least) * engine::Clamp01(value)));
}
