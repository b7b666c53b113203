#pragma once

#include "engine/ui/Label.h"
#include "engine/ui/Mask.h"
#include "engine/ui/Picture.h"
#include "module/app/master-data/AnimalRescue.h"
#include "module/app/world/activity/rescue/AnimalView.h"
#include "module/app/world/screen/WorldBasePopup.h"

namespace QuveloWorld::Game {

/// One animal: how one comes to it; else to ride it, or to make it better for coins.
class AnimalRescueManageConfirmPopup : public WorldBasePopup {
public:
    enum class TYPE : int32_t { VIEW, TOGGLE, LEVELUP };

    engine::Ref<AnimalView> thumb;
    engine::Ref<engine::Graphic> thumbBG;
    engine::Ref<engine::SceneObject> goLock;
    engine::Ref<engine::Label> textName;
    engine::Ref<engine::Label> textLevel;
    /// What it does better than people.
    engine::Ref<engine::Label> textDesc;
    engine::Ref<engine::Label> textAcquisitionCondition;
    /// From this level to the next one.
    engine::Ref<engine::SceneObject> levelUp;
    engine::Ref<engine::Label> textBefore;
    engine::Ref<engine::Label> textAfter;
    engine::Ref<engine::SceneObject> goLevelUpEffect;

    engine::Ref<engine::SceneObject> buttonToggle;
    engine::Ref<engine::Label> textButtonToggle;
    /// Leads to the next level, then pays it. Pale when the user can't afford that.
    engine::Ref<engine::SceneObject> buttonLevelup;
    engine::Ref<engine::Fade> fadeLevelup;
    engine::Ref<engine::SceneObject> cost;
    engine::Ref<engine::Label> textCost;
    engine::Ref<engine::SceneObject> buttonLevelupMax;

    static void Show(const MasterData::AnimalRescueAnimal::Found& animal);

    void OnClickToggle();
    /// The other button.
    void OnConfirm() override;
    /// Out of the way to a better one it leads back.
    void OnCancel() override;

private:
    using Level = MasterData::AnimalRescueAnimalManage::Found;
    void ShowType(TYPE type);
    /// As the user owns it now.
    void Refresh();
    void ShowButtons(const Level& level);
    /// What it does at that level, a line for each.
    std::string Effects(const Level& level) const;
    Level Present() const;
    void LevelUp();
    engine::Routine BuyLevel(std::string animal, int32_t level);

    TYPE type_ = TYPE::VIEW;
    engine::RoutineHandle buying_;
    MasterData::AnimalRescueAnimal::Found animal_;
};

}  // namespace QuveloWorld::Game
