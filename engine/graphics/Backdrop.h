#pragma once

#include <functional>

#include "engine/graphics/Draw.h"

namespace engine {

/// A step of a command list that fills the view with a texture. Frames know what it shows: as long as that stays the same
/// they needn't draw it anew.
struct Backdrop {
    /// Null while there is none.
    std::function<Texture*()> find;

    void operator()() const {
        if (Texture* texture = find()) Draw::Blit(*texture, *Draw::Target());
    }
};

}  // namespace engine
