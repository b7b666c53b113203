#pragma once

#include "module/QUVELO.GUI/motion/QuveloUIAnimation.h"

namespace QuveloParty {

/// Comes and goes with its animation; can be touched while it is fully shown. Hidden at first.
class GameBaseView : public engine::Component {
public:
    /// The one on its object unless set; without one it shows and hides at once.
    engine::Ref<QuveloUIAnimation> uiAnimation;

    void Show();
    void Hide();
    /// It is coming, or there.
    bool IsShown() const { return isShown_; }
    /// Seconds.
    float AnimationTime() const { return uiAnimation ? uiAnimation->duration : 0; }

    void OnCreate() override;

protected:
    /// Nothing of it was seen until now.
    virtual void OnShow() {}
    virtual void OnComplete();
    virtual void OnReverseComplete();

private:
    void SetUsable(bool isUsable);

    bool isShown_ = false;
};

/// Fades in on the way to its place, and out on the way on.
class PassingAnimation : public QuveloDissolveAnimation {
public:
    /// From its place, in design units.
    engine::Vector2 before, after;

protected:
    void OnBegin(bool isReverse) override;
    void OnUpdate(float value) override;

private:
    std::optional<engine::Vector2> place_;
    engine::Vector2 away_;
};

/// Its object is active only while something of it is seen.
class GameActivateView : public GameBaseView {
protected:
    void OnReverseComplete() override;
};

}  // namespace QuveloParty
