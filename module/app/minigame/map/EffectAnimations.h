#pragma once

#include <vector>

#include "engine/base/Math.h"
#include "engine/scene/Waits.h"
#include "engine/ui/Picture.h"

// What effects and screens of the small games move with. Templates place them; nobody calls them.

enum class MsEffectType : int32_t { None, Once, Loop, PingPong };

/// Lets the picture beside it blink, or shows pictures one after the other.
class MsEffectTween : public engine::Component {
public:
    bool mIsFlicker = false;
    float mFlickerGap = 0;
    bool mIsSequence = false;
    /// Forth and back.
    bool mPingPong = false;
    std::vector<engine::Shared<engine::Texture>> mSeqSprites;
    float mSeqGap = 0;
    /// The pause at the end; forth and back at both.
    float mSeqSleep = 0;
    bool mHideInSleep = false;

    void SetIsFlicker(bool active);
    void SetIsSequence(bool active);

    void OnCreate() override;
    void OnFrame() override;

private:
    void Flicker();
    void ShowNext();

    engine::Ref<engine::Picture> mImg_;
    engine::Shared<engine::Texture> mDefaultSprite_;
    bool mDefaultEnable_ = true;
    float mFlickerTimer_ = 0;
    float mSeqTimer_ = 0;
    size_t mSeqIndex_ = 0;
    bool mSeqUp_ = true;
};

/// Moves its rectangle from one place to another, in steps.
class MsEffectMoveTo : public engine::Component {
public:
    MsEffectType mType = MsEffectType::None;
    engine::Vector3 mFrom;
    engine::Vector3 mTo;
    float mDuration = 1;
    int32_t mFPS = 25;

    void OnEnable() override;
    void OnDisable() override;

private:
    void UpdateAnim();
    void Place(engine::Vector3 at) const;

    engine::Connection steps_;
    float mTimer_ = 0;
    bool mIsForward_ = true;
};

/// Lights its children, one after the other.
class MsEfectTurboLight : public engine::Component {
public:
    float mCD = 0.2F;

    void OnEnable() override;
    void OnFrame() override;

private:
    void Light(bool isLit) const;

    size_t mIndex_ = 0;
    float mTimer_ = 0;
};

/// Turns its object for a while, then hides it.
class MsEffectRotate : public engine::Component {
public:
    float mDuration = 0;
    /// In degrees per second.
    float mSpeed = 0;
    engine::Vector3 mAxis{0, 0, 1};

    void OnEnable() override { mTimer_ = 0; }
    void OnFrame() override;

private:
    float mTimer_ = 0;
};

namespace MiniGame {

/// Turns its object for ever.
class EffectRotate : public engine::Component {
public:
    /// In degrees per second.
    float rotateSpeed = 90;

    void OnFrame() override;
};

}  // namespace MiniGame
