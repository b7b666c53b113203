#pragma once

#include "engine/graphics/Material.h"
#include "engine/graphics/RenderTarget.h"
#include "module/QUVELO/QuveloBaseModel.h"
#include "module/QUVELO/QuveloMetadata.h"

namespace Quvelo {

/// Mixes an avatar's skin: its colour, its own texture and the make-up, layer over layer.
class QuveloTextureCustomizer {
public:
    /// As the shader counts them.
    enum class BlendModes : int32_t { None, Add, Darken, Multiply };

    QuveloTextureCustomizer(const QuveloBaseModel& model, int size);

    const engine::Shared<engine::RenderTarget>& MixedTexture() const { return mixed_; }
    void Update(const QuveloMetadata& description);

private:
    using Mesh = engine::Shared<engine::Mesh>;
    void DrawLayer(engine::Shared<engine::Texture> texture, engine::Color color, engine::Mesh& mesh,
                   BlendModes mode);
    void DrawProperty(const QuveloMetadata& description, QuveloPropertyFlag flag, const Mesh& mesh,
                      BlendModes mode);

    const QuveloBaseModel& model_;
    engine::Shared<engine::Material> mixer_;
    engine::Shared<engine::RenderTarget> mixed_;
};

}  // namespace Quvelo
