#pragma once

#include <functional>
#include <optional>
#include <string>

#include "module/app/popup/Popup.h"

namespace engine {
class Label;
class TextField;
}  // namespace engine

/// Asks for a line of text; no result when it was cancelled.
class InputBox : public PopupBase<std::optional<std::string>> {
public:
    engine::Ref<engine::TextField> inputText;
    engine::Ref<engine::Label> placeholderText;
    /// Takes the text in place of closing; it closes the box when it accepts it.
    std::function<void(const std::string&)> OnOkayCallback;

    /// What stands there until something is written, or to be changed.
    InputBox& InitValue(const std::string& value, bool isModify = false);
    void Okay();
    void Cancel();
    void OnStart() override;

private:
    void CheckValidation();
};
