/*
 * Paints an avatar's face and skin into one square texture. Update fills it with the skin colour,
 * then lays the model's own textures and the described make-up over it in a fixed order.
 * DrawProperty finds out where an asset belongs, and DrawLayer does the blending. The layers share
 * one material, so a drawing must set what it relies on.
 */
#include "module/QUVELO/QuveloTextureCustomizer.h"

#include "engine/graphics/Draw.h"

namespace Quvelo {

using engine::Color;
using engine::Draw;
using engine::RenderTarget;
using engine::Shared;
using enum QuveloPropertyFlag;

namespace {

constexpr Color white{1, 1, 1, 1};

/// A part of the texture, counted from its top.
Shared<engine::Mesh> Part(const engine::Mesh& whole, const engine::Rect& rect) {
    // Starts from a copy of the whole mesh, so that what isn't a position stays as it is; the four
    // new corners have to keep its order. The rectangle runs from 0 to 1 downwards, the positions
    // from -1 to 1 upwards: x 0.25, y 0, width 0.5 and height 0.25 give left -0.5, right 0.5,
    // bottom 0.5 and top 1.
    engine::Geometry quad = whole.Read();
    float left = rect.x * 2 - 1;
    float right = (rect.x + rect.width) * 2 - 1;
    float bottom = 1 - (rect.y + rect.height) * 2;
    float top = 1 - rect.y * 2;
    quad.positions = {{left, bottom, 0}, {right, bottom, 0}, {left, top, 0}, {right, top, 0}};
    return engine::Make<engine::Mesh>(std::move(quad));
}

}  // namespace

// The model is kept by reference and has to outlive this object.
QuveloTextureCustomizer::QuveloTextureCustomizer(const QuveloBaseModel& model, int size)
    : model_(model),
      mixer_(engine::Make<engine::Material>("Quvelo/TextureMixer")),
      mixed_(engine::Make<RenderTarget>(size, size, engine::TargetOptions{.depth = 0})) {
    mixed_->name = "Texture Mixer";
}

void QuveloTextureCustomizer::DrawLayer(Shared<engine::Texture> texture, Color color,
                                        engine::Mesh& mesh, BlendModes mode) {
    if (!texture) return;
    mixer_->SetTexture("_MainTex", std::move(texture));
    mixer_->SetColor("_Color", color);
    mixer_->SetNumber("_Alpha", color.a);
    mixer_->SetNumber("_BlendMode", float(mode));
    if (mode == BlendModes::None) {
        Draw::Into into(*mixed_);
        Draw::Mesh(mesh, *mixer_);
        return;
    }
    // The shader needs what lies below, and a target can't be read while it is drawn to. So the
    // result is made in a second one, which starts as a copy because the mesh may cover just a
    // part of it, and is then copied back.
    auto next = RenderTarget::Borrow(mixed_->Width(), mixed_->Height(), {.depth = 0});
    Draw::Blit(*mixed_, *next);
    mixer_->SetTexture("_BackgroundTex", mixed_);
    {
        Draw::Into into(*next);
        Draw::Mesh(mesh, *mixer_);
    }
    // The material lets go of the mixed texture, as a later plain layer draws into it with this
    // same material.
    mixer_->SetTexture("_BackgroundTex", nullptr);
    Draw::Blit(*next, *mixed_);
}

void QuveloTextureCustomizer::DrawProperty(const QuveloMetadata& description,
                                           QuveloPropertyFlag flag, const Mesh& mesh,
                                           BlendModes mode) {
    const auto& asset = description.loadedAssets[flag];
    auto texture = asset.Get<engine::Texture>();
    // An asset that isn't loaded, or a model without this layout, leaves the layers below as they
    // are.
    if (!texture || !mesh) return;
    Color color = description.GetColor(flag);
    if (!asset.rect) return DrawLayer(texture, color, *mesh, mode);
    Shared<engine::Mesh> part = Part(*model_.skinLayout, *asset.rect);
    // On the skin's own layout the part is already in its final place, so one drawing is enough.
    if (mesh == model_.skinLayout) return DrawLayer(texture, color, *part, mode);
    // Its place in the texture first, then that on the face.
    auto placed = RenderTarget::Borrow(mixed_->Width(), mixed_->Height(), {.depth = 0});
    {
        Draw::Into into(*placed);
        // Transparent outside the part, so that the second drawing adds nothing there.
        Draw::Clear(Color{0, 0, 0, 0}, false);
        mixer_->SetTexture("_MainTex", texture);
        // Neutral here, because the colour comes in with the second drawing; given to both, an
        // alpha of 0.5 would count twice.
        mixer_->SetColor("_Color", white);
        mixer_->SetNumber("_Alpha", 1);
        mixer_->SetNumber("_BlendMode", 0);
        Draw::Mesh(*part, *mixer_);
    }
    DrawLayer(placed, color, *mesh, mode);
}

void QuveloTextureCustomizer::Update(const QuveloMetadata& description) {
    {
        // Starts afresh, so nothing of an earlier description shines through.
        Draw::Into into(*mixed_);
        Draw::Clear(description.GetColor(Skin), false);
    }
    const Mesh& skin = model_.skinLayout;
    const Mesh& eyes = model_.eyeLayout;
    DrawLayer(model_.skin, white, *skin, BlendModes::Multiply);
    DrawLayer(model_.skinDetail, white, *skin, BlendModes::None);
    struct Layer {
        QuveloPropertyFlag flag;
        const Mesh& mesh;
        BlendModes mode;
    };
    using enum BlendModes;
    constexpr BlendModes plain = BlendModes::None;
    // The order is that of painting: what comes later lies on top, so eye liner covers eye shadow.
    for (const Layer& layer :
         {Layer{WrinkleForehead, skin, Multiply}, Layer{WrinkleMouth, skin, Multiply},
          Layer{WrinkleEye, skin, Multiply}, Layer{WrinkleMongo, eyes, Multiply},
          Layer{DoubleEyelidBottom, eyes, plain}, Layer{Blusher, skin, Multiply},
          Layer{Eyebrow, model_.eyebrowLayout, plain}, Layer{EyeShadow, eyes, plain},
          Layer{EyeLiner, eyes, plain}, Layer{DoubleEyelid, eyes, plain},
          Layer{Lips, model_.lipsLayout, plain}, Layer{FaceHair, skin, plain},
          Layer{Point, skin, plain}, Layer{Freckles, skin, plain},
          Layer{FacePainting, skin, plain}}) {
        DrawProperty(description, layer.flag, layer.mesh, layer.mode);
    }
}

}  // namespace Quvelo
