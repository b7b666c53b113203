#pragma once

#include "engine/base/Event.h"
#include "engine/scene/SceneObject.h"

namespace QuveloWorld::Game {

/// The HUD's button for the week's quests on the practice courses.
class JumpGamePracticeQuestButton : public engine::Component {
public:
    /// A reward waits.
    engine::Ref<engine::SceneObject> redDot;
    engine::Ref<engine::SceneObject> tooltip;

    void OnEnable() override;

private:
    engine::Connection refresh_;
};

}  // namespace QuveloWorld::Game
