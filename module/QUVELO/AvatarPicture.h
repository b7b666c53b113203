#pragma once

#include "engine/graphics/Image.h"
#include "module/QUVELO/QuveloContext.h"

namespace Quvelo {

/// A picture of one avatar alone, taken at once. It may be hidden.
struct AvatarPicture {
    int width = 256;
    int height = 256;
    /// On the avatar, in metres above its feet, in the picture's middle.
    float middle = 0.55F;
    /// What the picture's height shows.
    float metres = 1.25F;
    engine::Color background{1, 1, 1, 1};

    engine::Image Take(QuveloContext& avatar) const;
};

}  // namespace Quvelo
