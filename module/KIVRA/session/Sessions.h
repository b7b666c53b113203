#pragma once

#include <string_view>

#include "module/KIVRA/ACConfig.h"

namespace KIVRA {

/// What a screen wants to see.
struct Wish {
    /// Without a camera: a photo, a video, or a tiny picture for the plain room.
    Media media;
    bool useCamera = false;
    bool useRear = false;
    bool useFaceTracking = false;
    /// The avatar does what the face does, and no mask is shown.
    bool hideArMask = false;
    bool useSlam = false;
    /// What lies over the former session's picture goes.
    bool resetPrevContents = false;
};

/// Bits of `ACConfig::Status`.
int32_t StatusOf(const Wish& wish);
/// The name of its template in content/kivra; empty: there is no such session.
std::string_view SessionOf(int32_t status);

}  // namespace KIVRA
