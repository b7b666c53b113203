/*
 * Draws a camera's picture through one material that grades, moves and backs it and lays a
 * watermark over it. The camera asks WantsImage, which is false while the settings are neutral;
 * otherwise OnImage refreshes the material and blits with it.
 */
#include "module/QUVELO.Common/camera/PostProcessingLUT.h"

#include "engine/base/Record.h"
#include "engine/graphics/Draw.h"

ENGINE_COMPONENT(Quvelo::Graphic::PostProcessingLUT, "Quvelo.Graphic.PostProcessingLUT", LUT,
                 intensity, watermarkTexture, watermarkRect, backgroundOffset, backgroundScale,
                 offset, scale, rotate, alpha)

namespace Quvelo::Graphic {

using engine::Vector2;

void PostProcessingLUT::SetBackgroundColor(engine::Color color) {
    backgroundColor_ = color;
    backgroundTexture_ = {};
}

// Resets offset and scale, so set those after this call; the colour stays.
void PostProcessingLUT::SetBackgroundTexture(engine::Shared<engine::Texture> texture) {
    backgroundTexture_ = std::move(texture);
    backgroundOffset = {0, 0};
    backgroundScale = 1;
}

// A table counts even at intensity 0.
bool PostProcessingLUT::IsNeutral() const {
    bool hasPictures = LUT || backgroundTexture_ || watermarkTexture;
    bool isMoved = offset != Vector2(0) || scale != 1 || rotate != 0 || alpha != 1;
    return !hasPictures && !isMoved && backgroundColor_ == engine::Color();
}

// Sets everything anew for each picture, since the public fields can change without notice.
void PostProcessingLUT::UpdateMaterial() {
    if (!material_) material_ = engine::Make<engine::Material>("Quvelo/LUT");
    engine::Material& material = *material_;
    material.SetVector("_MainTexOffset", {offset, 0, 0});
    material.SetNumber("_MainTexScale", scale);
    material.SetNumber("_MainTexAlpha", alpha);
    material.SetNumber("_MainTexRotate", rotate);
    material.SetTexture("_LUTTex", LUT);
    // Without a table the intensity goes to 0, whatever the field says.
    material.SetNumber("_Intensity", LUT ? intensity : 0);
    material.SetKeyword("USE_WATERMARK", bool(watermarkTexture));
    material.SetTexture("_WatermarkTex", watermarkTexture);
    // The shader gets two corners instead of a size: x 0.5 with width 0.25 becomes 0.5 and 0.75.
    const engine::Rect& mark = watermarkRect;
    material.SetVector("_WatermarkRect",
                       {mark.x, mark.y, mark.x + mark.width, mark.y + mark.height});
    material.SetKeyword("USE_BACKGROUND_IMAGE",
                        backgroundTexture_ || backgroundColor_ != engine::Color());
    material.SetTexture("_BackgroundTex", backgroundTexture_);
    material.SetVector("_BackgroundOffset", {backgroundOffset, 0, 0});
    material.SetNumber("_BackgroundScale", backgroundScale);
    material.SetColor("_BackgroundColor", backgroundColor_);
}

void PostProcessingLUT::OnImage(engine::RenderTarget& source, engine::RenderTarget& destination) {
    UpdateMaterial();
    engine::Draw::Blit(source, destination, material_.Get());
}

}  // namespace Quvelo::Graphic
