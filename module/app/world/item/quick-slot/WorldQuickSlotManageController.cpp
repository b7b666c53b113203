/*
 * Lets the user rearrange the slots on copies held by the popup's own widgets, while the shared
 * QuickSlots change only on saving. Open() fills the copies and marks a slot, Select() keeps the
 * mark, and Take() receives what was picked in a list. When the pick comes first, pending_ keeps
 * it until a slot is touched. The edit mode flag is set in OnStart() and taken back in
 * OnDestroy().
 */
#include "module/app/world/item/quick-slot/WorldQuickSlotManageController.h"

#include "engine/base/Record.h"
#include "engine/scene/Waits.h"
#include "module/app/room-common/RoomController.h"
#include "module/app/state/WorldFlags.h"
#include "module/app/world/gesture/WorldGesturesPopup.h"
#include "module/app/world/item/WorldInventoryPopup.h"
#include "module/app/world/screen/WorldPopupUIController.h"
#include "module/app/world/screen/WorldToast.h"

ENGINE_COMPONENT(QuveloWorld::WorldQuickSlotManageController,
                 "QuveloWorld.WorldQuickSlotManageController", quickSlots, clearButton)
ENGINE_CALLS(QuveloWorld::WorldQuickSlotManageController, OnClickClear, OnClickReset, OnClickSave,
             OnClickGestures, OnClickInventory)

namespace QuveloWorld {

void WorldQuickSlotManageController::Open(const QuickSlots& slots, int slot) {
    auto* popup = Create<WorldQuickSlotManageController>(LAYER::CONTENTS);
    if (!popup) return;
    popup->Open();
    for (size_t i = 0; i < popup->quickSlots.size(); ++i) {
        popup->quickSlots[i]->SetData(slots.Get()[i]);
    }
    popup->Select(slot);
}

void WorldQuickSlotManageController::OnStart() {
    WorldFlags::Set(isQuickSlotEditMode, true);
    for (size_t i = 0; i < quickSlots.size(); ++i) {
        // Touching the marked slot again gives -1, which means that none is chosen.
        quickSlots[i]->clicked.Add(*this, [this, i] { Select(selected_ == int(i) ? -1 : int(i)); });
    }
    // A game takes all touches: nobody could close it any more.
    engine::Watch(
        *this,
        [] {
            constexpr auto games = isGameMode | isShooting | isSkiJumpMode | isFishingMode;
            return WorldFlags::Now().HasAny(games);
        },
        [this](bool plays) {
            if (plays) Close();
        },
        engine::First::Skip);
}

void WorldQuickSlotManageController::OnDestroy() { WorldFlags::Set(isQuickSlotEditMode, false); }

void WorldQuickSlotManageController::Select(int slot) {
    // With a shortcut pending, Select(3) puts it into slot 3, empties pending_ and leaves
    // selected_ at -1. With none pending, slot 3 is merely marked.
    bool hasPending = slot >= 0 && !pending_.IsEmpty();
    selected_ = hasPending ? -1 : slot;
    if (hasPending) Put(slot, std::exchange(pending_, {}));
    for (size_t i = 0; i < quickSlots.size(); ++i) quickSlots[i]->SetSelected(int(i) == selected_);
    // The sign is checked before indexing, because -1 as a size_t would be far out of range.
    // Data() is asked rather than the widget's IsEmpty(), so that a shortcut to something gone can
    // still be cleared.
    clearButton->SetActive(selected_ >= 0 && !quickSlots[size_t(selected_)]->Data().IsEmpty());
}

void WorldQuickSlotManageController::Put(int slot, const Shortcut& shortcut) {
    quickSlots[size_t(slot)]->SetData(shortcut);
}

void WorldQuickSlotManageController::Take(const Shortcut& shortcut) {
    if (selected_ < 0) {
        // A second pick before any slot is touched replaces the first.
        pending_ = shortcut;
        return;
    }
    Put(selected_, shortcut);
    // Ends the choice, so that another pick waits for a slot instead of overwriting this one.
    Select(-1);
}

void WorldQuickSlotManageController::OnClickClear() {
    if (selected_ >= 0) Put(selected_, {});
    Select(-1);
}

void WorldQuickSlotManageController::OnClickReset() {
    for (size_t i = 0; i < quickSlots.size(); ++i) Put(int(i), {});
    Select(-1);
}

void WorldQuickSlotManageController::OnClickSave() {
    auto* slots = VezeZurozu::Net::RoomController::Find<QuickSlots>();
    if (!slots) return Close();
    QuickSlots::Slots chosen;
    // Reads a widget for each of the eight slots, while Open() reads a slot for each widget. So
    // the popup has to have exactly eight.
    for (size_t i = 0; i < chosen.size(); ++i) chosen[i] = quickSlots[i]->Data();
    // The answer may come after the popup is gone, so the Ref is tested before closing.
    slots->Save(chosen, [popup = engine::Ref(*this)] {
        WorldToast::Show(TOAST_PRESET::NORMAL, "QW_Toast_QuickSlot_Saved");
        WorldPopupUIController::ClosePanels();
        if (popup) popup->Close();
    });
}

void WorldQuickSlotManageController::OnClickGestures() { WorldGesturesPopup::Toggle(); }
void WorldQuickSlotManageController::OnClickInventory() { WorldInventoryPopup::Toggle(); }

}  // namespace QuveloWorld
