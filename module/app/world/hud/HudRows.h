#pragma once

#include <span>
#include <string_view>

#include "module/app/state/WorldFlags.h"

namespace QuveloWorld {

enum class HudCorner : uint8_t {
    None,
    TopLeft,
    TopCenter,
    TopRight,
    CenterLeft,
    CenterRight,
    BottomLeft,
    BottomCenter,
    BottomRight,
};

/// When and where an element of the HUD stands: `content/world/hud/<element>`.
struct HudRow {
    /// Empty: goes on with the row above, as "or". A corner's name: a rule for all that stands there.
    std::string_view element;
    /// None: not there when the screen is held that way.
    HudCorner wide, upright;
    /// Shown while all of these are set, and none of those.
    WorldFlagSet all, none;

    bool Holds(WorldFlagSet now) const { return now.HasAll(all) && !now.HasAny(none); }
};

/// Elements stand in their corner in this order.
std::span<const HudRow> HudRows();

/// Where the element stands; none while it is hidden.
HudCorner FindHudCorner(std::string_view element, bool isUpright, WorldFlagSet now);

}  // namespace QuveloWorld
