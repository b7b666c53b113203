#include "module/app/media-editor/decoration/CustomToolbar.h"

#include "engine/base/Record.h"

ENGINE_COMPONENT(CustomToolbar, "CustomToolbar", decoType, addButton, deleteButton, deleteLabel,
                 changeButton, changeLabel)

void CustomToolbar::SetIsOn(bool isOn) {
    if (addButton) addButton->Object().SetActive(isOn);
    if (deleteButton) deleteButton->Object().SetActive(!isOn);
}

void CustomToolbar::SetIsDeletable(bool isDeletable) {
    constexpr float dimmed = 0.2F;
    if (!deleteButton) return;
    deleteButton->interactable = isDeletable;
    if (deleteLabel) deleteLabel->color.a = isDeletable ? 1 : dimmed;
    if (changeButton) changeButton->interactable = isDeletable;
    if (changeLabel && deleteLabel) changeLabel->color = deleteLabel->color;
}
