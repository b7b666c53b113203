/*
 * Lists the text of each HeldKey as it is constructed, and fills the places in a key.
 */
#include "engine/base/Key.h"

#include "engine/base/Format.h"

namespace engine {

namespace {

/// Filled before main; never freed.
std::vector<std::string>& Held() {
    // Made on first use, so it is there for whichever constant is constructed first.
    static auto* held = new std::vector<std::string>();
    return *held;
}

}  // namespace

HeldKey::HeldKey(std::string_view text) : Key(text) { Held().emplace_back(text); }

Key HeldKey::Of(std::string_view first, std::string_view second) const {
    return Key(Format(Text(), first, second));
}

std::vector<std::string> HeldKey::All() { return Held(); }

}  // namespace engine
