#pragma once

#include <optional>
#include <string>

#include "engine/device/Screen.h"
#include "engine/scene/SceneObject.h"

namespace QuveloWorld {

/// Lets the user write something: `std::optional<std::string> text = co_await AskText({.limit = 50});`. Nothing when
/// the user cancels, when the phone is to be held in another way, and while somebody else has the keyboard. It closes
/// with whoever waits.
class AskText {
public:
    struct Options {
        std::string text;
        std::string placeholder;
        bool severalLines = false;
        /// In 16-bit units, 0 for none.
        int limit = 0;
        /// Seconds after which it closes without a text, 0 for never.
        float autoClose = 0;
    };
    explicit AskText(Options options);
    AskText(const AskText&) = delete;
    AskText& operator=(const AskText&) = delete;
    ~AskText() { End(); }

    bool Waiting();
    std::optional<std::string> Take() { return std::move(text_); }

private:
    void End();

    bool isOpen_ = false;
    float autoClose_;
    double began_;
    engine::Orientation orientation_;
    std::optional<std::string> text_;
};

/// So much of the object's rectangle lies behind the keyboard and the line in which one writes.
float CoveredByKeyboard(const engine::SceneObject& object);

}  // namespace QuveloWorld
