#pragma once

#include <string>

#include "engine/animation/ClipPlayer.h"
#include "engine/animation/MotionPlayer.h"

namespace QuveloWorld {

/// Lets what a map ties to it play clips and states of the objects below.
class AnimationPlayer : public engine::Component {
public:
    /// Without: the first one below it.
    engine::Ref<engine::ClipPlayer> animationComp;
    engine::Ref<engine::MotionPlayer> animatorComp;

    void PlayAnimation(const std::string& name);
    void PlayAnimator(const std::string& name);

    void OnCreate() override;
};

/// Plays any of the clips of the player beside it, another one each time it is shown.
class AnimationsRandomPlayer : public engine::Component {
public:
    void OnEnable() override;
    void OnDisable() override;
};

/// Holds an avatar still for a picture; it goes on where it was.
class AnimatorDisable {
public:
    /// Without `reset` it moves on until the end.
    AnimatorDisable(engine::MotionPlayer& animator, bool reset);
    ~AnimatorDisable();
    AnimatorDisable(const AnimatorDisable&) = delete;
    AnimatorDisable& operator=(const AnimatorDisable&) = delete;

private:
    engine::Ref<engine::MotionPlayer> animator_;
    std::string state_;
    float time_;
};

}  // namespace QuveloWorld
