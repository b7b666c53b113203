/*
 * Mixes the skin of an avatar in one render target and draws a second, smaller one that blacks out
 * the body under clothes. Each update starts again from the plain skin colour and lays textures
 * over it in a fixed order, each through a mesh that says where on the skin it goes. The target
 * stays the same object throughout, so whoever holds it sees the new mix. The mask is drawn apart
 * from this and takes just its size from the mixed target.
 */
#include "module/QUVELO/wardrobe/QuveloTextureCustomizer.h"

#include "engine/graphics/Draw.h"

namespace Quvelo {

using engine::Color;
using engine::Draw;
using engine::RenderTarget;
using engine::Shared;
using enum QuveloPropertyFlag;

namespace {

constexpr Color white{1, 1, 1, 1};

}  // namespace

// The model is kept by reference and must outlive this object. The layout is copied because
// PartOfSkin() overwrites its corners, which would otherwise move the skin of the shared model.
QuveloTextureCustomizer::QuveloTextureCustomizer(const QuveloBaseModel& model, int size)
    : model_(model),
      mixer_(engine::Make<engine::Material>("Quvelo/TextureMixer")),
      // Nobody waits for the driver to make a borrowed one.
      mixed_(RenderTarget::Borrow(size, size, {.depth = 0})),
      part_(model.skinLayout->Copy()) {
    mixed_->name = "Texture Mixer";
    Draw::Into into(*mixed_);
    // A borrowed target may still hold an earlier picture, which would be seen until the first
    // Update().
    Draw::Clear(Color(), false);
}

// --- Layers ----------------------------------------------------------------------------------------

void QuveloTextureCustomizer::DrawLayer(const Texture& texture, Color color, engine::Mesh& mesh,
                                        BlendModes mode) {
    // Draws into whatever target is bound, which Update() has set to the mixed one. Without a
    // texture the layer is left out.
    if (!texture) return;
    mixer_->SetTexture("_MainTex", texture);
    mixer_->SetColor("_Color", color);
    mixer_->SetNumber("_Alpha", color.a);
    mixer_->SetNumber("_BlendMode", float(mode));
    if (mode == BlendModes::None) return Draw::Mesh(mesh, *mixer_);
    // The usual one needs no copy of what lies below.
    if (mode == BlendModes::Multiply) {
        return Draw::Mesh(mesh, *mixer_, mixer_->Shader()->Pass("Multiply"));
    }
    Combine(mesh);
}

void QuveloTextureCustomizer::Combine(engine::Mesh& mesh) {
    auto next = RenderTarget::Borrow(mixed_->Width(), mixed_->Height(), {.depth = 0});
    // The mesh may cover just a part of the target; the rest has to be there before the whole is
    // copied back.
    Draw::Blit(*mixed_, *next);
    // The shader reads what lies below from here, and a target can't be read while it is drawn
    // into, hence the second one.
    mixer_->SetTexture("_BackgroundTex", mixed_);
    {
        Draw::Into into(*next);
        Draw::Mesh(mesh, *mixer_, mixer_->Shader()->Pass("Combine"));
    }
    mixer_->SetTexture("_BackgroundTex", nullptr);
    Draw::Blit(*next, *mixed_);
}

engine::Mesh& QuveloTextureCustomizer::PartOfSkin(const engine::Rect& rect) {
    // Turns 0 to 1, with y counted down, into -1 to 1 with y counted up. The rect {0.25, 0.5, 0.5,
    // 0.25} gives left -0.5, right 0.5, bottom -0.5 and top 0.
    float left = rect.x * 2 - 1;
    float right = (rect.x + rect.width) * 2 - 1;
    float bottom = 1 - (rect.y + rect.height) * 2;
    float top = 1 - rect.y * 2;
    // The copy keeps its indices and texture coordinates, so the four corners must come in this
    // order. The next call overwrites them: draw before asking for another part.
    part_->Write(&engine::Geometry::positions,
                 {{left, bottom, 0}, {right, bottom, 0}, {left, top, 0}, {right, top, 0}});
    return *part_;
}

namespace {

float LightnessOf(Color color) { return 0.3F * color.r + 0.6F * color.g + 0.1F * color.b; }

}  // namespace

Color QuveloTextureCustomizer::SeenOn(Color skin, Color hairs) {
    constexpr float least = 0.14F;
    const float own = LightnessOf(hairs);
    const float under = LightnessOf(skin);
    // With skin at 0.6 and hairs at 0.55 the gap is 0.05, so the hairs are scaled by 0.46 / 0.55
    // and end 0.14 below the skin. On skin darker than 0.14 they turn black. The 0.01 keeps black
    // hairs from dividing by zero.
    if (std::abs(own - under) >= least) return hairs;
    const float share = std::max(under - least, 0.0F) / std::max(own, 0.01F);
    return {hairs.r * share, hairs.g * share, hairs.b * share, hairs.a};
}

void QuveloTextureCustomizer::DrawProperty(const QuveloMetadata& description,
                                           QuveloPropertyFlag flag, const Mesh& mesh,
                                           BlendModes mode) {
    const auto& asset = description.loadedAssets[flag];
    auto texture = asset.Get<engine::Texture>();
    if (!texture || !mesh) return;
    Color color = description.GetColor(flag);
    if (flag == Eyebrow) color = SeenOn(description.GetColor(Skin), color);
    constexpr engine::Rect whole{0, 0, 1, 1};
    if (!asset.rect || *asset.rect == whole) return DrawLayer(texture, color, *mesh, mode);
    // This layout covers the whole texture, so moving its corners is enough. Other layouts have
    // their own shape on the face and need the step below.
    if (mesh == model_.skinLayout) return DrawLayer(texture, color, PartOfSkin(*asset.rect), mode);
    // Its place in the texture first, then that on the face.
    auto placed = RenderTarget::Borrow(mixed_->Width(), mixed_->Height(), {.depth = 0});
    {
        Draw::Into into(*placed);
        // Clear all around the picture, so that nothing but the picture reaches the face.
        Draw::Clear(Color{0, 0, 0, 0}, false);
        // Copies colour and alpha as they are. Blending here would mix half-transparent colours
        // with the black below, and DrawLayer() would then apply the alpha a second time.
        engine::Material copy("Copy");
        copy.SetTexture("_MainTex", texture);
        Draw::Mesh(PartOfSkin(*asset.rect), copy);
    }
    DrawLayer(placed, color, *mesh, mode);
}

void QuveloTextureCustomizer::Update(const QuveloMetadata& description) {
    Draw::Into into(*mixed_);
    Draw::Clear(description.GetColor(Skin), false);
    const Mesh& skin = model_.skinLayout;
    const Mesh& eyes = model_.eyeLayout;
    // Multiplied, so the texture shades the skin colour that the target was just cleared to.
    DrawLayer(model_.skin, white, *skin, BlendModes::Multiply);
    DrawLayer(model_.skinDetail, white, *skin, BlendModes::None);
    struct Layer {
        QuveloPropertyFlag flag;
        const Mesh& mesh;
        BlendModes mode;
    };
    using enum BlendModes;
    constexpr BlendModes plain = BlendModes::None;
    // Later layers cover earlier ones, so the order counts: wrinkles lie under the make-up, and
    // face painting lies over everything.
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

// --- The body under clothes ------------------------------------------------------------------------

void QuveloTextureCustomizer::UpdateBodyMaskTexture(const std::vector<bool>& hidden) {
    const engine::Geometry& body = model_.mesh->Read();
    std::vector<engine::FlatVertex> corners;
    std::vector<uint32_t> indices;
    // Corners past the end of the list count as visible.
    auto isHidden = [&hidden](uint32_t corner) { return corner < hidden.size() && hidden[corner]; };
    for (const auto& part : body.parts) {
        for (size_t i = 0; i + 2 < part.size(); i += 3) {
            if (!isHidden(part[i]) || !isHidden(part[i + 1]) || !isHidden(part[i + 2])) continue;
            for (size_t corner = i; corner < i + 3; ++corner) {
                indices.push_back(uint32_t(corners.size()));
                // The texture coordinate serves as the position, so the triangle is drawn where
                // its skin lies in the texture. Each one brings its own three corners, and the
                // indices simply count up.
                corners.push_back({.position = {body.uv[part[corner]], 0}});
            }
        }
    }
    if (!bodyMask_) {
        // Once made, the mask stays and is wiped to white when nothing is hidden any more.
        if (corners.empty()) return;
        // A mixed texture of 256 gets a mask of 128, one of 512 a mask of 256.
        int size = mixed_->Width() <= 256 ? 128 : 256;
        bodyMask_ = engine::Make<RenderTarget>(
            size, size, engine::TargetOptions{.depth = 0, .format = engine::PixelFormat::R8});
        bodyMask_->name = "Body Mask";
    }
    Draw::Into into(*bodyMask_);
    Draw::Clear(white, false);
    engine::Material mask("Hidden/BodyMask");
    Draw::Triangles(corners, indices, mask);
}

}  // namespace Quvelo
