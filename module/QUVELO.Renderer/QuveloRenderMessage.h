#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/Answer.h"
#include "engine/base/Json.h"
#include "module/QUVELO/description/QuveloMetadata.h"

namespace Quvelo {

/// Which picture of which avatars. JSON has the same names.
struct QuveloRenderMessage {
    /// More would hold up everybody else's pictures; booths have places for far fewer.
    static constexpr size_t MostAvatars = 64;

    /// How they pose, see `Poses.cpp`.
    std::string type;
    int32_t width = 512;
    int32_t height = 512;
    /// `width` is a booth's shorter side, and one that would be too large becomes as large as can be; not in JSON, where
    /// that is an error.
    bool shrinks = false;

    /// The avatars: of users, asked of the service, or else described here.
    std::vector<std::string> characterHashCodes;
    std::vector<QuveloMetadata> characterMetadatas;
    /// Nobody can answer these: a message with one is an error.
    std::vector<std::string> characterIds;
    /// What changes about them. Fewer than avatars: they repeat.
    std::vector<QuveloMetadata::Override> metadataOverrides;
    bool ignoreRootTransform = false;
    bool ignoreDeformations = false;

    /// Moves a bone of an avatar on top of its pose; without a name, or one that it doesn't have, the avatar itself.
    struct BoneTransform {
        std::string name;
        std::optional<engine::Vector3> position;
        /// Degrees.
        std::optional<engine::Vector3> rotation;
        std::optional<engine::Vector3> scale;
        /// In place of the bone's own when it isn't set.
        bool relative = true;
    };
    /// For each avatar.
    std::vector<std::vector<BoneTransform>> bones;

    /// What the type asks for. Its text `metadataOverride` counts before `metadataOverrides`.
    engine::Json renderData;
    /// Always a new one.
    std::string messageId;

    QuveloRenderMessage();
    static engine::Result<QuveloRenderMessage> Parse(std::string_view text);
};

}  // namespace Quvelo
