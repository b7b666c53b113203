#pragma once

#include <vector>

#include "engine/ui/Button.h"
#include "module/app/world/item/quick-slot/WorldQuickSlot.h"

namespace QuveloWorld {

/// The HUD's bar of quick slots, which folds away.
class WorldQuickSlotController : public engine::Component {
public:
    engine::Ref<engine::Toggle> quickSlotToggle;
    engine::Ref<engine::SceneObject> quickSlotGroup;
    std::vector<engine::Ref<WorldQuickSlot>> quickSlots;

    void OnStart() override;

private:
    void SetQuickSlots();
    void ShowQuickSlots(bool isShown);
};

}  // namespace QuveloWorld
