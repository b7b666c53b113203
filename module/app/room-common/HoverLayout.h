#pragma once

#include <cstdint>
#include <vector>

#include "engine/base/Math.h"

namespace VezeZurozu::Net {

/// One of those that hang over heads and things, as the screen shows it. All in pixels.
struct HoverBox {
    /// Who comes first gets the place; of two alike the nearer one.
    enum class Claim : uint8_t {
        /// Over the user's own head.
        Own,
        /// Over a thing that the user can touch. It is seen in any case.
        Reach,
        Others,
    };
    Claim claim = Claim::Others;
    float distance = 0;
    /// What belongs to one place stands one on the other, in the order of `kind`.
    uint32_t over = 0;
    int kind = 0;
    /// It comes and goes within seconds: stands on the others, and they don't make way for it.
    bool isEffect = false;
    /// Where it hangs if nothing is in the way.
    engine::Rect home;
    /// How high the ground below it is seen.
    float foot = 0;
    /// Of whom it hangs over; nothing lies there. Empty for things.
    engine::Rect face;
    /// What somebody says or has won. Without room above the face it stands beside it, or below.
    bool leavesTop = false;
    /// The user can touch it. Without room for all over one head, names make way for it.
    bool isButton = false;
    /// From the nearest place inside of the free part, in the last frame. Who has stepped aside stays there.
    engine::Vector2 before;
    /// Of its own size. The user's own words become smaller where there is little room, and stay so.
    float size = 1;

    /// The nearest place inside of the free part, and from there the way to one where nothing else is.
    engine::Rect edge;
    engine::Vector2 way;
    /// False: it would lie on others, or be read as somebody else's.
    bool hasPlace = false;
};

struct HoverSpace {
    engine::Rect free;
    /// What stands in the free part already.
    std::vector<engine::Rect> taken;
    /// Which one looks at, the user's own among them. They stay free as well.
    std::vector<engine::Rect> faces;
    /// Farther ones, with room for a name: only the user's own words leave them free.
    std::vector<engine::Rect> smallFaces;
    float gap = 0;
};

/// Gives each a place in the free part, so that no two lie on each other. What doesn't fit has none.
void LayOut(std::vector<HoverBox>& all, const HoverSpace& space);

}  // namespace VezeZurozu::Net
