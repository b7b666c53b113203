#pragma once

#include <optional>
#include <string>

#include "engine/animation/Humanoid.h"
#include "engine/base/Answer.h"
#include "engine/scene/Routine.h"
#include "engine/ui/Graphic.h"
#include "module/QUVELO/description/QuveloMetadata.h"

/// A picture of an avatar alone, in a pose or with an expression, for lists.
struct AvatarThumbnail {
    using Texture = engine::Shared<engine::Texture>;

    struct Look {
        /// In metres above the feet, or above the base of the head, and what the picture's height shows.
        float middle;
        float metres;
        /// Pixels of its sides.
        int size;
        /// With an expression, on white; else in a pose, on nothing.
        bool isExpression;
        bool operator==(const Look&) const = default;
    };
    static constexpr Look Pose{0.6F, 1.5F, 210, false};
    static constexpr Look Figure{0.56F, 1.25F, 210, false};
    static constexpr Look CloseUp{0.75F, 0.96F, 210, false};
    static constexpr Look UpperBody{0.81F, 0.62F, 210, false};
    static constexpr Look Selfie{0.81F, 0.4F, 210, false};
    static constexpr Look Expression{0.08F, 0.38F, 144, true};

    /// The pose's or expression's path; a content's `thumbnail` or `path`.
    std::string asset;
    Look look = Pose;
    /// Somebody else's; none: the user's as it is now.
    std::optional<Quvelo::QuveloMetadata> description = {};

    /// One a frame at most, the latest wish first; the last ones are kept. An error without an avatar, and when the asset
    /// can't be had.
    engine::Answer<Texture> Take() const;

    /// None for a file that is missing or no pose.
    static engine::RoutineOf<std::optional<engine::HumanPose>> LoadPose(std::string path);
};

/// Shows a thumbnail on a picture. The latest wish counts; a hidden picture waits until it is seen.
class RenderableTextureDownloaderExtensions {
public:
    static void SetRenderableTextureFromUrl(engine::Graphic& graphic, const AvatarThumbnail& wish);
};
