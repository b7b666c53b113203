#pragma once

#include "engine/ui/Button.h"
#include "engine/ui/Label.h"
#include "module/app/home/games/PrizeIcon.h"

/// A reward for several quests: what it is, and whether it can be taken.
class QuestRewardBox : public engine::Component {
public:
    engine::Ref<engine::Button> boxButton;
    engine::Ref<engine::Graphic> ground;
    engine::Ref<PrizeIcon> icon;
    engine::Ref<engine::Label> titleText;
    engine::Ref<engine::Label> countText;
    /// Moves while the reward waits.
    engine::Ref<engine::SceneObject> effect;
    engine::Ref<engine::SceneObject> redDot;

    /// The title says what is still to do.
    void Show(const QuestRewardModel& reward, const std::string& title);
};
