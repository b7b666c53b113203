#pragma once

#include "engine/ui/Label.h"
#include "engine/ui/Layout.h"
#include "engine/ui/Picture.h"
#include "module/app/state/SharedVariable.h"
#include "module/app/world/room/WorldFeature.h"
#include "module/app/world/script/ActionBase.h"

namespace QuveloWorld {

/// Opens what the HUD's buttons for quests lead to.
class QuestScreens : public WorldFeature {
public:
    void Init() override;
    /// Closes it, too.
    void OnClickQuest() const;
    /// What the map's event gives.
    void OnClickQuestReward() const;
};

/// The button for the day's quests.
class WorldQuestButton : public engine::Component {
public:
    engine::Ref<engine::SceneObject> questRedDot;

    void OnStart() override;
};

/// The button for what can be achieved here. It takes no room where the map has none.
class WorldAchievementButton : public engine::Component {
public:
    engine::Ref<engine::SceneObject> button;
    engine::Ref<engine::Picture> buttonIcon;
    engine::Ref<engine::SceneObject> redDot;
    engine::Ref<engine::Label> count;
    // What the quests tell.
    engine::Shared<BoolVariable> isAchieveQuestButtonShow;
    engine::Shared<BoolVariable> isAchieveQuestCountShow;
    engine::Shared<BoolVariable> hasNewAchieveQuestReward;
    engine::Shared<StringVariable> achieveQuestButtonIcon;
    engine::Shared<StringVariable> achieveQuestCount;

    void OnStart() override;

private:
    void ChangeIcon(const std::string& newIcon);
    void ShowButton() const;

    bool hasIcon_ = true;
};

/// The button for the map's event, with its picture.
class WorldEventQuestRewardButton : public engine::Component {
public:
    engine::Ref<engine::Picture> buttonIcon;

    void OnEnable() override;
};

/// Says what can be achieved in a map.
class ActionSetAchievementData : public ActionBase {
public:
    std::string category;
    std::vector<std::string> activeGroupKeys;
    std::vector<std::string> hiddenQuestKeys;
    std::string titleKey = "KEY_OT_UI_Title";
    std::string nextKey = "KEY_OT_Quest_next";
    std::string completeAllKey = "KEY_OT_Quest_end";
    std::string noQuestKey = "NO_QUEST";
    std::string buttonIcon;
    bool showCount = true;

    void Do(const ActionRun& run) override;
};

}  // namespace QuveloWorld
