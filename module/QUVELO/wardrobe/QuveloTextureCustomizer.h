#pragma once

#include <vector>

#include "engine/graphics/Material.h"
#include "engine/graphics/RenderTarget.h"
#include "module/QUVELO/body/QuveloBaseModel.h"
#include "module/QUVELO/description/QuveloMetadata.h"

namespace Quvelo {

/// Mixes an avatar's skin: its colour, its own texture and the make-up, layer over layer. Also draws where clothes hide
/// the body.
class QuveloTextureCustomizer {
public:
    /// As the shader counts them.
    enum class BlendModes : int32_t {
        None,
        Add,
        Darken,
        Multiply,
        ColorBurn,
        LinearBurn,
        Screen,
        ColorDodge,
        LinearDodge,
        Overlay,
        SoftLight,
        HardLight,
        VividLight,
        LinearLight,
        PinLight,
        Difference,
        Exclusion
    };

    QuveloTextureCustomizer(const QuveloBaseModel& model, int size);

    const engine::Shared<engine::RenderTarget>& MixedTexture() const { return mixed_; }
    void Update(const QuveloMetadata& description);
    /// The colour of brows and lashes, darker where it is as light as the skin: they couldn't be seen from afar, and with
    /// them what a face feels.
    static engine::Color SeenOn(engine::Color skin, engine::Color hairs);

    /// The body's "_MaskTex": black where it is hidden. Empty until something is.
    const engine::Shared<engine::RenderTarget>& BodyMaskTexture() const { return bodyMask_; }
    /// One for each corner of the body. Triangles with three hidden ones are left out.
    void UpdateBodyMaskTexture(const std::vector<bool>& hidden);

private:
    using Mesh = engine::Shared<engine::Mesh>;
    using Texture = engine::Shared<engine::Texture>;
    void DrawLayer(const Texture& texture, engine::Color color, engine::Mesh& mesh,
                   BlendModes mode);
    void Combine(engine::Mesh& mesh);
    void DrawProperty(const QuveloMetadata& description, QuveloPropertyFlag flag, const Mesh& mesh,
                      BlendModes mode);
    /// The skin's texture, but only this part of it, counted from the top.
    engine::Mesh& PartOfSkin(const engine::Rect& rect);

    const QuveloBaseModel& model_;
    engine::Shared<engine::Material> mixer_;
    engine::Shared<engine::RenderTarget> mixed_;
    engine::Shared<engine::RenderTarget> bodyMask_;
    Mesh part_;
};

}  // namespace Quvelo
