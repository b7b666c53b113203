/*
 * Binds the HUD's row of slots to the shared QuickSlots. A change there is copied into the
 * widgets; a tap uses a filled slot or asks for the editor at an empty one, and a hold asks for
 * the editor either way. Whether the row is unfolded is kept as a preference.
 */
#include "module/app/world/item/quick-slot/WorldQuickSlotController.h"

#include "engine/base/Record.h"
#include "module/QUVELO.Common/settings/NativePreference.h"
#include "module/app/room-common/RoomController.h"
#include "module/app/world/item/quick-slot/QuickSlots.h"

ENGINE_COMPONENT(QuveloWorld::WorldQuickSlotController, "QuveloWorld.WorldQuickSlotController",
                 quickSlotToggle, quickSlotGroup, quickSlots)

namespace QuveloWorld {

using VezeZurozu::Net::RoomController;

namespace {
const engine::HeldKey shownKey("WorldQuickSlot_Landscape");
}

void WorldQuickSlotController::OnStart() {
    // Set silently and before the listener is added, so that restoring the state doesn't write it
    // back.
    quickSlotToggle->SetSilently(NativePreference::GetInt(shownKey) == 1);
    quickSlotGroup->SetActive(quickSlotToggle->isOn);
    quickSlotToggle->changed.Add(*this, [this](bool isOn) { ShowQuickSlots(isOn); });
    auto* slots = RoomController::Find<QuickSlots>();
    if (!slots) return;
    slots->Changed().Add(*this, [this] { SetQuickSlots(); });
    for (size_t i = 0; i < quickSlots.size(); ++i) {
        auto edit = [i] {
            if (auto* known = RoomController::Find<QuickSlots>()) known->Open(int(i));
        };
        quickSlots[i]->held.Add(*this, edit);
        quickSlots[i]->clicked.Add(
            *this, [this, i, edit] { quickSlots[i]->IsEmpty() ? edit() : quickSlots[i]->Use(i); });
    }
    // The slots may have been loaded before the listener was added, and that change isn't told a
    // second time.
    SetQuickSlots();
}

void WorldQuickSlotController::ShowQuickSlots(bool isShown) {
    quickSlotGroup->SetActive(isShown);
    NativePreference::SetInt(shownKey, isShown ? 1 : 0);
}

void WorldQuickSlotController::SetQuickSlots() {
    auto* slots = RoomController::Find<QuickSlots>();
    for (size_t i = 0; slots && i < quickSlots.size(); ++i) quickSlots[i]->SetData(slots->Get()[i]);
}

}  // namespace QuveloWorld
