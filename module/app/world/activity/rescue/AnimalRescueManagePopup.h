#pragma once

#include "engine/ui/Label.h"
#include "engine/ui/Picture.h"
#include "module/app/master-data/AnimalRescue.h"
#include "module/app/room-common/PoolSlot.h"
#include "module/app/world/screen/WorldBasePopup.h"
#include "module/app/world/screen/WorldList.h"

namespace QuveloWorld::Game {

/// All animals that can be rescued: those that the user has, and the others.
class AnimalRescueManagePopup : public WorldBasePopup {
public:
    engine::Ref<engine::Label> textCoin;
    engine::Ref<WorldList> list;

    /// One at a time.
    static void Show();
    /// Points at the first animal of the user's, until that was looked at.
    std::string guideTarget;

    void OnStart() override;

private:
};

class AnimalRescueManagePopupItem
    : public Quvelo::UI::CollectionViewCellOf<MasterData::AnimalRescueAnimal::Found> {
public:
    engine::Ref<engine::Picture> thumb;
    engine::Ref<engine::Graphic> bg;
    engine::Ref<engine::Label> textName;
    engine::Ref<engine::Label> textLevel;
    /// The user rides it.
    engine::Ref<engine::SceneObject> equip;
    engine::Ref<engine::SceneObject> lock;

    void RefreshCellView() override;
    bool AlwaysRefreshCell() const override { return true; }
    void OnClick(const engine::PointerEvent& event) override;

private:
    VezeZurozu::Net::PoolSlot guide_;
};

}  // namespace QuveloWorld::Game
