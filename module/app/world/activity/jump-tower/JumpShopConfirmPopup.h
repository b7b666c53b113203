#pragma once

#include "engine/ui/Label.h"
#include "engine/ui/Mask.h"
#include "engine/ui/Picture.h"
#include "module/app/master-data/TowerOfHell.h"
#include "module/app/room-common/PoolSlot.h"
#include "module/app/world/screen/WorldBasePopup.h"

namespace QuveloWorld::Game {

/// A thing of the jump maps: buys it, puts it on or off, or makes it better.
class JumpShopConfirmPopup : public WorldBasePopup {
public:
    enum class TYPE : int32_t { BUY, OWNED, LEVELUP };

    engine::Ref<engine::Picture> thumb;
    /// The user has it on.
    engine::Ref<engine::SceneObject> equipped;
    engine::Ref<engine::Label> textName;
    engine::Ref<engine::Label> textLevel;
    engine::Ref<engine::Label> textItemEffect;
    engine::Ref<engine::Label> textDesc;
    /// From this level to the next one.
    engine::Ref<engine::SceneObject> levelUp;
    engine::Ref<engine::Label> textBefore;
    engine::Ref<engine::Label> textAfter;
    engine::Ref<engine::SceneObject> levelUpEffect;

    /// Puts it on or off.
    engine::Ref<engine::SceneObject> buttonNo;
    engine::Ref<engine::Label> textNo;
    /// Buys it or makes it better. Pale when the user can't afford that.
    engine::Ref<engine::SceneObject> buttonYes;
    engine::Ref<engine::Fade> fadeYes;
    engine::Ref<engine::Label> textYes;
    engine::Ref<engine::SceneObject> cost;
    engine::Ref<engine::Label> textCost;
    engine::Ref<engine::SceneObject> buttonMax;

    static void Show(const MasterData::TowerOfHellShop::Found& shop);

    void OnConfirm() override;
    /// Out of the way to a better one it leads back.
    void OnCancel() override;
    void OnClickNo();

private:
    using Level = MasterData::TowerOfHellItem::Found;

    void ShowType(TYPE type);
    /// As the user owns it now.
    void Refresh();
    void ShowButtons(const Level& owned);
    void ShowPrice(std::string_view text, int32_t price);
    /// What a level of it does, a line for each.
    std::string Effects(const Level& level) const;
    void Buy();
    void LevelUp();
    static engine::Routine BuyItem(engine::Ref<JumpShopConfirmPopup> self,
                                   MasterData::TowerOfHellShop::Found shop);
    static engine::Routine RaiseItem(engine::Ref<JumpShopConfirmPopup> self, std::string item);

    TYPE type_ = TYPE::BUY;
    /// Buys it or makes it better.
    engine::RoutineHandle buying_;
    MasterData::TowerOfHellShop::Found shop_;
    int32_t price_ = 0;
};

}  // namespace QuveloWorld::Game
