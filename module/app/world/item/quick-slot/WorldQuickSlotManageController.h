#pragma once

#include <vector>

#include "module/app/world/item/quick-slot/QuickSlots.h"
#include "module/app/world/item/quick-slot/WorldQuickSlot.h"
#include "module/app/world/screen/WorldBasePopup.h"

namespace QuveloWorld {

/// Here the user fills the quick slots: a slot and something of a list, in either order.
class WorldQuickSlotManageController : public WorldBasePopup {
public:
    std::vector<engine::Ref<WorldQuickSlot>> quickSlots;
    engine::Ref<engine::SceneObject> clearButton;

    static void Open(const QuickSlots& slots, int slot);
    using WorldBasePopup::Open;

    void Take(const Shortcut& shortcut);
    void OnClickClear();
    void OnClickReset();
    void OnClickSave();
    void OnClickGestures();
    void OnClickInventory();

    void OnStart() override;
    void OnDestroy() override;

private:
    void Select(int slot);
    void Put(int slot, const Shortcut& shortcut);

    int selected_ = -1;
    /// What was touched while no slot was chosen.
    Shortcut pending_;
};

}  // namespace QuveloWorld
