#pragma once

#include <optional>
#include <string>

#include "engine/animation/Humanoid.h"
#include "engine/base/Answer.h"
#include "engine/graphics/Texture.h"
#include "engine/scene/Routine.h"

namespace QuveloWorld {

/// The user's avatar in a gesture's pose, for lists, slots and the shop.
class PosePictures {
public:
    struct Shot {
        /// The pose's file, which is a content's `thumbnail`.
        std::string pose;
        /// On the avatar, in metres above its feet, and what the picture's height shows: its upper body.
        float middle = 0.81F;
        float metres = 0.62F;
        int size = 210;

        bool operator==(const Shot&) const = default;
    };

    /// One a frame at most, the latest wish first. It is kept until the avatar looks different. An error without an
    /// avatar, and for a pose that can't be read.
    static engine::Answer<engine::Shared<engine::Texture>> Take(const Shot& shot);
    /// None for a file that is missing or no pose.
    static engine::RoutineOf<std::optional<engine::HumanPose>> LoadPose(std::string path);
};

}  // namespace QuveloWorld
