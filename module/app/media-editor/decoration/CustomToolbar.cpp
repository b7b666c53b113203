/*
 * Swaps the add button for the delete button and back, and switches delete and change between
 * usable and dimmed; a button that was not assigned is skipped.
 */
#include "module/app/media-editor/decoration/CustomToolbar.h"

#include "engine/base/Record.h"

ENGINE_COMPONENT(CustomToolbar, "CustomToolbar", decoType, addButton, deleteButton, changeButton)

void CustomToolbar::SetIsOn(bool isOn) {
    if (addButton) addButton->Object().SetActive(isOn);
    if (deleteButton) deleteButton->Object().SetActive(!isOn);
}

void CustomToolbar::SetIsDeletable(bool isDeletable) {
    constexpr float dimmed = 0.2F;
    for (const auto& button : {deleteButton, changeButton}) {
        if (!button) continue;
        button->interactable = isDeletable;
        button->offAlpha = dimmed;
    }
}
