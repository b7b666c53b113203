/*
 * Takes a line of text and strips slashes and excess length on every change and once more on Okay.
 * Okay then gives the text to OnOkayCallback or, without one, closes with it, while Cancel closes
 * with no result.
 */
#include "module/app/popup/InputBox.h"

#include "engine/base/Record.h"
#include "engine/base/Text.h"
#include "engine/ui/TextField.h"

ENGINE_COMPONENT(InputBox, "InputBox", inputText, placeholderText)
ENGINE_CALLS(InputBox, Okay, Cancel)

using engine::Text;

void InputBox::OnStart() {
    PopupBase::OnStart();
    inputText->changed.Add(*this, [this](const std::string&) { CheckValidation(); });
}

InputBox& InputBox::InitValue(const std::string& value, bool isModify) {
    placeholderText->text = value;
    if (isModify) inputText->SetSilently(value);
    return *this;
}

void InputBox::CheckValidation() {
    std::string text = inputText->Text();
    // It becomes a file's name.
    for (const char* forbidden : {"/", "\\"}) text = Text::Replace(text, forbidden, "");
    // Counted in bytes: a field limit of 20 allows 30. Elements are kept whole, so of those with 4
    // bytes each seven stay, making 28.
    auto limit = size_t(inputText->limit * 3 / 2);
    if (limit > 0 && text.size() > limit) {
        size_t length = 0;
        for (std::string_view element : Text::SplitElements(text)) {
            if (length + element.size() > limit) break;
            length += element.size();
        }
        text.resize(length);
    }
    // Set silently, so that the correction doesn't come back here through changed.
    if (text != inputText->Text()) inputText->SetSilently(text);
}

void InputBox::Okay() {
    CheckValidation();
    std::string text = inputText->Text();
    // Blank input stands for the placeholder's text.
    if (Text::Trim(text).empty()) text = placeholderText->text;
    if (OnOkayCallback) return OnOkayCallback(text);
    Close(text);
}

void InputBox::Cancel() { Close(std::nullopt); }
