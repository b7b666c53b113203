#pragma once

#include "engine/ui/TextField.h"
#include "module/QUVELO.GUI/RoundedRectangle.h"

/// The frame of a text field: a button that empties it, and a border that tells whether the entry is right.
class QuveloInputField : public engine::Component {
public:
    engine::Ref<engine::TextField> inputField;
    engine::Ref<engine::SceneObject> clearButton;
    engine::Color validColor{0.898F, 0.898F, 0.914F, 1};
    engine::Color invalidColor{1, 0, 0, 1};
    engine::Event<> OnClearListener;

    std::string text() const { return inputField ? inputField->Text() : std::string(); }
    void SetText(const std::string& value);
    void TextClear();
    void BorderClear() { SetValidationResult(true); }
    void SetValidationResult(bool isSuccess);

    void OnStart() override;
};
