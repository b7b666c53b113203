#pragma once

#include <array>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/graphics/Camera.h"
#include "engine/scene/Template.h"
#include "module/QUVELO/description/QuveloMetadata.h"

namespace Quvelo {

/// Takes pictures of avatars in a photo booth: a template with a camera, things around it and places for avatars. What
/// stands in the places is for those who extend it.
class QuveloBoothRenderer : public engine::Component {
public:
    struct RenderOptions {
        /// A JSON list of what changes about each of the characters.
        std::string metadataOverride;
        std::vector<QuveloMetadata> characters;
        engine::Color backgroundColor{1, 1, 1, 1};
        /// Of the picture's sides, unless the height is given too.
        int size = 256;
        int height = 0;
        /// The copy of the template goes when the picture is taken.
        bool destroyWhenCreated = true;
        std::function<void(float)> progress;
    };
    using Picture = engine::Shared<engine::RenderTarget>;
    /// Keeps the booth's assets as long as it lives. Without a picture: the booth can't be had.
    struct Rendered {
        Picture picture;
        QuveloAssetRequest::RequestResult booth;
    };
    engine::Answer<Rendered> RenderWithURL(std::string_view url, RenderOptions options);

    /// What could be read before the first broken one.
    static std::vector<QuveloMetadata::Override> LoadOverrideMetadatas(
        std::string_view metadataOverride);
    /// By how much the camera's angle may shrink, or must grow, so that it just sees all of the target.
    static float FindBestFitScale(const engine::SceneObject& target, const engine::Camera& camera);
    using Corners = std::array<engine::Vector3, 8>;
    static bool IsFullyVisible(const Corners& boundsCorners, const engine::Matrix4& toClip);

protected:
    virtual engine::RoutineOf<Picture> RenderContent(engine::Shared<engine::Template> content,
                                                     RenderOptions options) = 0;

private:
    engine::RoutineOf<engine::Result<Rendered>> Render(std::string url, RenderOptions options);
};

}  // namespace Quvelo
