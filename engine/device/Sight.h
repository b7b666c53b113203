#pragma once

#include <map>
#include <optional>
#include <string>
#include <vector>

#include "engine/base/Math.h"

namespace engine {

/// What stands before the cameras, besides their picture: nothing, unless whoever plays the device says so. Read by
/// what recognises it.
class Sight {
public:
    struct Face {
        int id = 1;
        /// Its middle as a share of the upright picture, from the bottom left; its width as one of the shorter side.
        Vector2 at{0.5F, 0.5F};
        float size = 0.35F;
        /// Degrees: nods, turns to its left, tilts.
        Vector3 angles;
        /// "jawOpen" and the like, 0 to 1.
        std::map<std::string, float> shapes;
    };
    static std::vector<Face>& Faces();

    /// A flat floor, in metres from where the phone was at first.
    struct Ground {
        float height = -1.4F;
        float size = 4;
        /// Where the phone is now, and how it is turned, in degrees.
        Vector3 position;
        Vector3 angles;
    };
    static std::optional<Ground>& Floor();
};

}  // namespace engine
