#pragma once

#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <vector>

#include "engine/base/Event.h"
#include "engine/base/Math.h"
#include "engine/scene/Component.h"
#include "module/QUVELO.GUI/motion/EasingFunctions.h"

/// Something that advances once a frame until it is over.
class TweenRoutine {
public:
    virtual ~TweenRoutine() = default;
    /// False when it has ended.
    virtual bool Step() = 0;
};

/// Steps every running tween of the process, one for each id. Scene changes don't end them.
class TweenPlayerSharedRoutine : public engine::Component {
public:
    static TweenPlayerSharedRoutine& Instance();

    /// Makes the first step at once. In the next pass it takes the place of another one with its id, which
    /// then never completes.
    void AddRoutine(int id, std::unique_ptr<TweenRoutine> routine);
    void OnFrame() override;

private:
    std::map<int, std::unique_ptr<TweenRoutine>> enumerators_;
    std::vector<std::pair<int, std::unique_ptr<TweenRoutine>>> enumeratorsAddQueue_;
};

/// The course that all tweens take: start, delay, eased steps by its clock, exact end. What a hook or
/// listener throws is logged and stops nothing.
class TweenPlayback : public TweenRoutine {
public:
    bool Step() final;

protected:
    virtual bool Alive() const { return true; }
    /// Whether it may begin; then whether it does so a frame later.
    virtual bool Accept() { return true; }
    virtual bool BeginsLater() { return false; }
    virtual void Begin() = 0;
    /// Whether it waits a frame more, since its object has only just appeared.
    virtual bool Settles() { return false; }
    /// Seconds of the clock that it follows: the game's unless it says otherwise.
    virtual double Clock() const;
    virtual float Delay() = 0;
    virtual float Duration() = 0;
    virtual EaseType Ease() = 0;
    virtual void Update(float progress, EasingFunction ease) = 0;
    virtual void End() = 0;

    static void Guard(const std::function<void()>& call);

private:
    enum class Phase : uint8_t { New, Accepted, Begun, Delayed, Running };
    Phase phase_ = Phase::New;
    double since_ = 0;
    float delay_ = 0;
    EasingFunction ease_ = nullptr;
};

/// Takes a value from one to another. Subclasses write it into what they stand on.
class QuveloTween : public engine::Component {
public:
    bool autoPlay = true;
    float delay = 0;
    /// Below 0: as `delay`.
    float reverseDelay = -1;
    float duration = 1;
    bool reverse = false;
    EaseType easeType = EaseType::linear;
    /// Goes on while the game's time is slowed down or stands still.
    bool isRealtime = false;
    engine::Event<> OnStartEvent;
    engine::Event<> OnCompleteEvent;
    engine::Event<> OnReverseStartEvent;
    engine::Event<> OnReverseCompleteEvent;

    bool isCleared() const { return isCleared_; }
    bool isPlaying() const { return isPlaying_; }

    void Play() { Play(reverse); }
    /// Ignored while it plays in that direction.
    virtual void Play(bool reverse) = 0;
    /// Forward and back in turns.
    void TogglePlay();
    void Clear() { Clear(reverse); }
    /// Shows the end at once, with all events.
    virtual void Clear(bool reverse) = 0;

    void OnStart() override {
        if (autoPlay) Play(reverse);
    }

    static int NextId();
    /// From 0 to 1; it can't be stopped.
    static void Tween(std::function<void(float)> callback, float duration, float delay = 0,
                      EaseType easeType = EaseType::linear);
    template <typename T, typename Lerp, typename Callback>
    static void Tween(T from, T to, Lerp lerpFunction, Callback callback, float duration,
                      float delay = 0, EaseType easeType = EaseType::linear) {
        Tween(
            [=](float progress) {
                if constexpr (std::is_invocable_v<Callback, T, float>) {
                    callback(lerpFunction(from, to, progress), progress);
                } else {
                    callback(lerpFunction(from, to, progress));
                }
            },
            duration, delay, easeType);
    }

protected:
    const int id = NextId();
    bool isCleared_ = false;
    bool isPlaying_ = false;
};

/// The same for a kind of value, eased part by part.
template <typename T>
class QuveloTweenOf : public QuveloTween {
public:
    /// Play and clear together with this one, before it.
    std::vector<engine::Ref<QuveloTween>> playWith;
    T valueFrom{};
    T valueTo{};

    using QuveloTween::Clear;
    using QuveloTween::Play;
    void Play(bool reverse) override;
    void Clear(bool reverse) override;

protected:
    virtual void OnUpdate(const T& value) = 0;
    virtual void OnBegin() {}
    virtual void OnComplete(const T& /*value*/) {}

private:
    class Animation;
    bool isPlayingReverse_ = false;
};

using TweenPlayerFloat = QuveloTweenOf<float>;
using TweenPlayerVector2 = QuveloTweenOf<engine::Vector2>;
using TweenPlayerVector3 = QuveloTweenOf<engine::Vector3>;
using TweenPlayerColor = QuveloTweenOf<engine::Color>;
