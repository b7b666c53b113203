/*
 * Fetches a booth's template by its URL and hands it to RenderContent, which a derived class fills
 * in, to get the picture. Two helpers stand beside that path and keep no state: one reads the list
 * of changes to the characters from JSON, the other searches for the camera angle that just holds
 * a target.
 */
#include "module/QUVELO/photo/QuveloBoothRenderer.h"

#include <algorithm>

#include "engine/base/Log.h"
#include "engine/base/Record.h"
#include "engine/graphics/Draw.h"
#include "engine/graphics/SkinnedModel.h"
#include "engine/scene/Ask.h"
#include "engine/scene/SceneObject.h"

namespace Quvelo {

using engine::Matrix4;
using engine::Vector3;

// --- Pictures --------------------------------------------------------------------------------------

engine::Answer<QuveloBoothRenderer::Rendered> QuveloBoothRenderer::RenderWithURL(
    std::string_view url, RenderOptions options) {
    // The routine gets its own copy of the URL, since it may go on after the caller's text is
    // gone.
    return engine::Ask(Render(std::string(url), std::move(options)), *this);
}

engine::RoutineOf<engine::Result<QuveloBoothRenderer::Rendered>> QuveloBoothRenderer::Render(
    std::string url, RenderOptions options) {
    using AssetType = QuveloAssetRequest::AssetType;
    auto booth = co_await QuveloAssetRequest::Create(url, AssetType::ObjectTemplate);
    auto content = booth ? booth->Get<engine::Template>() : nullptr;
    Rendered rendered;
    if (content) {
        // The result of the request goes along with the picture, so the assets stay as long as the
        // caller keeps both. If the template can't be had, an empty Rendered comes back and not an
        // error.
        rendered.booth = *booth;
        rendered.picture = co_await RenderContent(content, std::move(options));
    }
    co_return rendered;
}

std::vector<QuveloMetadata::Override> QuveloBoothRenderer::LoadOverrideMetadatas(
    std::string_view metadataOverride) {
    std::vector<QuveloMetadata::Override> descriptions;
    if (metadataOverride.empty()) return descriptions;
    auto json = engine::Json::Parse(metadataOverride);
    if (!json) {
        engine::Log::Warning("a booth's descriptions can't be read: " + json.Error().text);
        return descriptions;
    }
    if (!json->IsList()) return descriptions;
    for (const engine::Json& element : *json) {
        if (!element.IsObject()) {
            engine::Log::Warning("a booth has a broken description");
            // Stops here and doesn't skip, so entry i of the result is always element i of the
            // list: an object, a number and an object give one entry.
            return descriptions;
        }
        descriptions.push_back(engine::FromJson<QuveloMetadata::Override>(element));
    }
    return descriptions;
}

// --- How near the camera can go --------------------------------------------------------------------

bool QuveloBoothRenderer::IsFullyVisible(const Corners& boundsCorners, const Matrix4& toClip) {
    engine::View view(Matrix4(1), toClip, {});
    // A corner exactly on a plane counts as outside.
    return std::ranges::all_of(view.planes, [&](const engine::Plane& plane) {
        return std::ranges::all_of(boundsCorners,
                                   [&](Vector3 corner) { return plane.DistanceTo(corner) > 0; });
    });
}

float QuveloBoothRenderer::FindBestFitScale(const engine::SceneObject& target,
                                            const engine::Camera& camera) {
    // Both start at the origin, so the box takes that in, and is a single point there when no
    // model counts.
    Vector3 min(0);
    Vector3 max(0);
    constexpr size_t cornersOfMarkers = 3;
    for (const auto* model : target.GetAllBelow<engine::SkinnedModel>()) {
        if (!model->mesh || model->mesh->Read().positions.size() == cornersOfMarkers) continue;
        engine::Bounds box = model->Box();
        min = glm::min(min, box.center - box.extents);
        max = glm::max(max, box.center + box.extents);
    }
    Corners corners;
    for (size_t i = 0; i < corners.size(); ++i) {
        // The bits of i choose the sides: 5 is 101 in binary and gives max.x, min.y and max.z.
        corners[i] = {i & 1 ? max.x : min.x, i & 2 ? max.y : min.y, i & 4 ? max.z : min.z};
    }
    auto isVisible = [&](float angle) {
        Matrix4 projection =
            glm::perspectiveLH_NO(glm::radians(angle), camera.Aspect(), 0.001F, 1000.0F);
        return IsFullyVisible(corners, projection * camera.ToView());
    };
    float best = camera.angle;
    bool mayGoNearer = IsFullyVisible(corners, camera.Projection() * camera.ToView());
    // Each try starts from the camera's own angle: 30 degrees shrink to 28.6, then 27.3, or grow
    // to 31.5, then 33.
    for (float factor = 1.05F; factor < 10; factor += 0.05F) {
        float next = mayGoNearer ? std::max(1.0F, camera.angle / factor)
                                 : std::min(179.9F, camera.angle * factor);
        bool sees = isVisible(next);
        // Going nearer, this stops before the angle that cuts something off is kept; going wider,
        // the first angle that sees all is kept before the stop. If none does, the widest one
        // tried remains.
        if (mayGoNearer && !sees) break;
        best = next;
        if (!mayGoNearer && sees) break;
    }
    return best / camera.angle;
}

}  // namespace Quvelo
