#pragma once

#include <cstdint>
#include <string>

#include "engine/base/Event.h"

namespace engine {

/// The keyboard on the screen, with the text that is being written.
class Keyboard {
public:
    struct Options {
        std::string text;
        std::string placeholder;
        bool severalLines = false;
        /// In 16-bit units, 0 for none; a character that doesn't fit is left out whole.
        int limit = 0;
    };
    enum class State : uint8_t { Hidden, Visible, Done, Cancelled, LostFocus };

    /// Visible from this call on.
    static void Open(Options options);
    static void Close();
    static State Now();
    static const std::string& Text();
    /// Shown while there is no text.
    static const std::string& Placeholder();
    /// In place of what has been written; whoever writes goes on from there.
    static void SetText(std::string text);
    /// In pixels; told on its own, later than `Open`.
    static float Height();
    static Event<float>& HeightChanged();

    // --- For whoever plays the device

    static void Type(std::string_view text);
    static void Erase();
    static void End(State state);
    static void SetHeight(float pixels);
};

}  // namespace engine
