#pragma once

#include "engine/ui/Button.h"
#include "module/QUVELO.GUI/motion/QuveloTween.h"
#include "module/app/room-common/OneCall.h"
#include "module/app/world/activity/jump-practice/JumpGamePracticeStar.h"
#include "module/app/world/screen/WorldBasePopup.h"
#include "module/app/world/screen/WorldList.h"

namespace QuveloWorld::Game {

using Course = MasterData::TowerOfTraining::Found;

/// All practice courses, by colour. The room's owner chooses the next one here.
class JumpGamePracticeLevelPopup : public WorldBasePopup {
public:
    /// In the order of `GROUP_COLORS`.
    std::vector<engine::Ref<engine::Toggle>> tabs;
    engine::Ref<WorldList> list;
    engine::Ref<engine::Picture> thumb;
    engine::Ref<engine::Label> textRecord;
    /// Bronze, silver, gold.
    std::vector<engine::Ref<JumpGamePracticeStar>> rewards;
    /// One of them is seen: the owner can take the course; somebody else can't; it is there already.
    engine::Ref<engine::SceneObject> ok;
    engine::Ref<engine::SceneObject> disable;
    engine::Ref<engine::SceneObject> selected;
    /// Tells the others who chooses.
    engine::Ref<QuveloTween> disableGuide;

    /// With that course chosen.
    static void Show(const std::string& level);

    void OnConfirm() override;
    void OnClickDisable();

private:
    void Set(const std::string& level);
    void ShowColor(size_t tab);
    void ShowLevel(int place);
    void ShowButtons() const;

    /// The one that stands in the map.
    std::string present_;
    std::vector<Course> levels_;
    Course chosen_;
    bool wasShown_ = false;
    OneCall change_;
};

/// A course to choose.
class JumpGamePracticeLevelPopupItem : public Quvelo::UI::CollectionViewCellOf<Course> {
public:
    engine::Ref<engine::Graphic> imgBg;
    engine::Ref<engine::Graphic> imgSelected;
    std::vector<engine::Ref<engine::SceneObject>> stars;
    engine::Ref<engine::Label> textName;
    engine::Ref<engine::Graphic> imgDifficulty;
    engine::Ref<engine::Label> textDifficulty;
    engine::Ref<engine::SceneObject> goNew;
    /// One of the week's quests is about it.
    engine::Ref<engine::SceneObject> goQuest;

    void OnCreate() override { OnIsSelectedChanged(isSelected()); }
    void RefreshCellView() override;

protected:
    void OnIsSelectedChanged(bool value) override;
};

}  // namespace QuveloWorld::Game
