#pragma once

#include <vector>

#include "engine/graphics/Model.h"
#include "engine/graphics/Texture.h"

namespace QuveloWorld {

/// The baked light that a thing brings into its map. Kept as it came; the engine lights things by its lamps alone.
class TemplateLightmapData : public engine::Component {
public:
    struct RendererInfo {
        engine::Ref<engine::Model> renderer;
        /// In `m_Lightmaps`.
        int32_t lightmapIndex = 0;
        engine::Vector4 lightmapOffsetScale{1, 1, 0, 0};
    };
    std::vector<RendererInfo> m_RendererInfo;
    std::vector<engine::Shared<engine::Texture>> m_Lightmaps;

    /// From now on all that stands below is drawn as one thing for each material. What moves on its own doesn't any more.
    void StaticMeshCombine();
};

}  // namespace QuveloWorld
