/*
 * Writes an effect as one line of text and reads it back. Key() puts eight fields behind the
 * prefix and Parse() expects them in the same order, so a change to one needs the same change to
 * the other.
 */
#include "module/app/world-protocol/ActionEffect.h"

#include "engine/base/Text.h"

using engine::Text;

// Others choose the number; a hostile one must not bury the scene in effects.
constexpr int mostAllowed = 20;

std::optional<ActionEffect> ActionEffect::Parse(std::string_view key) {
    if (!Is(key)) return {};
    auto parts = Text::Split(key.substr(prefix.size()), '|');
    if (parts.size() != 8) return {};
    auto most = Text::Read<int32_t>(parts[3]);
    auto bone = Text::Read<int32_t>(parts[4]);
    auto x = Text::Read<float>(parts[5]);
    auto y = Text::Read<float>(parts[6]);
    auto z = Text::Read<float>(parts[7]);
    if (!most || !bone || !x || !y || !z) return {};
    // 2000000000 becomes 20 and -5 becomes 0; the effect itself is kept.
    return ActionEffect{parts[0], parts[1],    parts[2], std::clamp(*most, 0, mostAllowed),
                        *bone,    {*x, *y, *z}};
}

// A bar within a name makes nine parts, and Parse() then drops the key.
std::string ActionEffect::Key() const {
    return std::string(prefix) +
           Text::Join({target, effect, group, Text::Of(most), Text::Of(bone), Text::Of(offset.x),
                       Text::Of(offset.y), Text::Of(offset.z)},
                      "|");
}
