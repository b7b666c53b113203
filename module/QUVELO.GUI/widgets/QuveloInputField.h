#pragma once

#include "engine/ui/TextField.h"
#include "module/QUVELO.GUI/shapes/RoundedRectangle.h"

/// The frame of a text field: a button that empties it, and a border that tells whether the entry is right.
class QuveloInputField : public engine::Component {
public:
    engine::Ref<engine::TextField> inputField;
    engine::Ref<engine::SceneObject> clearButton;
    engine::Color validColor{229 / 255.0F, 229 / 255.0F, 233 / 255.0F, 1};
    engine::Color invalidColor{1, 0, 0, 1};
    engine::Event<> OnClearListener;

    std::string text() const { return inputField ? inputField->Text() : std::string(); }
    void SetText(const std::string& value);
    void TextClear();
    void BorderClear() { SetValidationResult(true); }
    void SetValidationResult(bool isSuccess);
    void SetValidationResult(RoundedRectangle& target, bool isSuccess) const;
    /// Whether a tap opens the phone's keyboard.
    void SetMobileInputFieldEnabled(bool isEnabled);

    void OnStart() override;
};
