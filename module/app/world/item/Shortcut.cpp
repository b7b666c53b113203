/*
 * Reads and writes a quick slot's text.
 */
#include "module/app/world/item/Shortcut.h"

#include "engine/base/Text.h"

namespace QuveloWorld {

Shortcut Shortcut::Parse(std::string_view text) {
    size_t bar = text.find('|');
    // Without a bar, find gives npos; for an empty text size() - 1 wraps round to npos as well.
    // Both are thus refused.
    if (bar == 0 || bar >= text.size() - 1) return {};
    return {engine::Text::Lower(text.substr(0, bar)), std::string(text.substr(bar + 1))};
}

std::string Shortcut::Text() const { return IsEmpty() ? "" : category + "|" + key; }

}  // namespace QuveloWorld
