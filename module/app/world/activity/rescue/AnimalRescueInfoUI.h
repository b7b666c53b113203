#pragma once

#include "engine/ui/Label.h"
#include "module/QUVELO.GUI/motion/QuveloUIAnimation.h"

namespace QuveloWorld::Game {

/// How far the user is on the course, at the top of the screen while he is on one.
class AnimalRescueInfoUI : public engine::Component {
public:
    engine::Ref<QuveloUIAnimation> tween;
    engine::Ref<engine::Label> textAreaName;
    engine::Ref<engine::Label> textProgress;
    engine::Ref<engine::Label> textOf;

    void OnStart() override;

private:
    void Refresh();
    bool isShow_ = false;
};

/// The button for what repeated rescues bring.
class AnimalRescueAchievementButton : public engine::Component {
public:
    engine::Ref<engine::SceneObject> redDot;
    void OnStart() override;
};

}  // namespace QuveloWorld::Game
