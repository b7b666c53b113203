#pragma once

#include <optional>

#include "module/QUVELO.GUI/motion/QuveloTween.h"

/// How something appears and disappears. Popups and toasts take their events from it.
class QuveloUIAnimation : public engine::Component {
public:
    static constexpr float DURATION = 0.25F;

    bool playOnStart = false;
    /// Its object is active from the beginning of a show to the end of a hide.
    bool activeWhenShowHide = false;
    float delay = 0;
    /// Of a hide; below 0: as `delay`.
    float reverseDelay = 0;
    /// Play and clear together with this one, before it.
    std::vector<engine::Ref<QuveloUIAnimation>> playWith;
    float duration = DURATION;
    EaseType easeType = EaseType::easeInOutQuad;
    engine::Event<> OnStartEvent;
    engine::Event<> OnCompleteEvent;
    engine::Event<> OnReverseStartEvent;
    engine::Event<> OnReverseCompleteEvent;
    bool destroyWhenHide = false;
    /// Begins every playback a frame later.
    bool waitFirstFrame = false;

    bool isPlaying() const { return isPlaying_; }
    /// The direction of the last playback; none before the first.
    std::optional<bool> isPlayingReverse() const { return isPlayingReverse_; }
    bool isCleared() const { return isCleared_; }

    /// Refused after a show, until there was a hide.
    void Show() { Play(false); }
    void Hide() { Play(true); }
    void Play(bool reverse);
    /// Shows the end of a direction at once, with all hooks and events.
    void Clear(bool isReverse = false);

    void OnStart() override;

protected:
    virtual void OnBegin(bool isReverse);
    /// 0 is hidden, 1 shown.
    virtual void OnUpdate(float value) = 0;
    virtual void OnComplete(bool isReverse);

private:
    class Animation;
    const int id = QuveloTween::NextId();
    bool isPlaying_ = false;
    std::optional<bool> isPlayingReverse_;
    bool isCleared_ = false;
    bool isComponentStarted_ = false;
    /// What `OnUpdate` was told last; a playback that another one interrupts hands over there.
    float shown_ = 0;
};

/// Fades.
class QuveloDissolveAnimation : public QuveloUIAnimation {
public:
    float alpha = 1;

protected:
    void OnUpdate(float value) override;
};

/// Fades and grows a little.
class QuveloDissolveAndScaleAnimation : public QuveloDissolveAnimation {
protected:
    void OnUpdate(float value) override;
};
