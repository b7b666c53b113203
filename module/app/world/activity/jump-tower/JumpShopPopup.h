#pragma once

#include "engine/ui/Label.h"
#include "engine/ui/Picture.h"
#include "module/QUVELO.GUI/lists/CollectionViewCell.h"
#include "module/app/master-data/TowerOfHell.h"
#include "module/app/room-common/PoolSlot.h"
#include "module/app/world/screen/WorldBasePopup.h"
#include "module/app/world/screen/WorldList.h"

namespace QuveloWorld::Game {

/// What can be bought for jump coins.
class JumpShopPopup : public WorldBasePopup {
public:
    engine::Ref<engine::Label> textCoin;
    engine::Ref<WorldList> list;

    void OnStart() override;
};

/// Something to buy, or that the user has already.
class JumpShopPopupItem
    : public Quvelo::UI::CollectionViewCellOf<MasterData::TowerOfHellShop::Found> {
public:
    engine::Ref<engine::Picture> thumb;
    engine::Ref<engine::Label> textName;
    /// Seen while the user has it on.
    engine::Ref<engine::SceneObject> equipEffect;
    /// Which level the user has, or the price.
    engine::Ref<engine::SceneObject> level;
    engine::Ref<engine::Label> textLevel;
    engine::Ref<engine::SceneObject> cost;
    engine::Ref<engine::Label> textCoin;

    void RefreshCellView() override;
    bool AlwaysRefreshCell() const override { return true; }
    void OnClick(const engine::PointerEvent& event) override;

private:
    VezeZurozu::Net::PoolSlot guide_;
};

}  // namespace QuveloWorld::Game
