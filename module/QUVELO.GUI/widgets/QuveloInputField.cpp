/*
 * Wraps a text field with a clear button and a border that shows validity. All border changes go
 * through SetValidationResult, which colours the RoundedRectangle on this object, or does nothing
 * if there is none.
 */
#include "module/QUVELO.GUI/widgets/QuveloInputField.h"

#include "engine/base/Record.h"
#include "engine/scene/Waits.h"

ENGINE_COMPONENT(QuveloInputField, "QuveloInputField", inputField, clearButton, validColor,
                 invalidColor, OnClearListener)
ENGINE_CALLS(QuveloInputField, TextClear)

void QuveloInputField::SetText(const std::string& value) {
    if (inputField) inputField->SetText(value);
}

void QuveloInputField::TextClear() {
    SetText("");
    BorderClear();
    // Raised last, so listeners find the text already emptied and the border reset.
    OnClearListener.Raise();
}

void QuveloInputField::SetValidationResult(bool isSuccess) {
    if (auto* frame = Object().Get<RoundedRectangle>()) SetValidationResult(*frame, isSuccess);
}
void QuveloInputField::SetValidationResult(RoundedRectangle& target, bool isSuccess) const {
    target.borderColor = isSuccess ? validColor : invalidColor;
}
void QuveloInputField::SetMobileInputFieldEnabled(bool isEnabled) {
    if (inputField) inputField->interactable = isEnabled;
}

void QuveloInputField::OnStart() {
    // Both parts are needed: without a clear button the border isn't reset either when the user
    // empties the field by hand.
    if (!inputField || !clearButton) return;
    engine::Watch(
        *this, [this] { return text().empty(); },
        [this](bool isEmpty) {
            clearButton->SetActive(!isEmpty);
            if (isEmpty) BorderClear();
        });
}
