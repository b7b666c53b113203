#pragma once

#include "engine/graphics/Camera.h"

namespace Quvelo::Graphic {

/// On a camera: changes its picture's colours by a table, moves it, and puts it over a background and under a
/// watermark. It owns the table and the background's picture.
class PostProcessingLUT : public engine::Component, public engine::CameraListener {
public:
    engine::Shared<engine::Texture> LUT;
    float intensity = 1;
    engine::Shared<engine::Texture> watermarkTexture;
    /// In shares of the picture, from the bottom left.
    engine::Rect watermarkRect{0, 0, 0, 0};
    engine::Vector2 backgroundOffset{0, 0};
    float backgroundScale = 1;
    /// Of the camera's picture.
    engine::Vector2 offset{0, 0};
    float scale = 1;
    float rotate = 0;
    float alpha = 1;

    const engine::Color& BackgroundColor() const { return backgroundColor_; }
    /// Takes the background's picture away.
    void SetBackgroundColor(engine::Color color);
    const engine::Shared<engine::Texture>& BackgroundTexture() const { return backgroundTexture_; }
    /// As it lies, not moved.
    void SetBackgroundTexture(engine::Shared<engine::Texture> texture);

    bool WantsImage() const override { return !IsNeutral(); }
    void OnImage(engine::RenderTarget& source, engine::RenderTarget& destination) override;

private:
    bool IsNeutral() const;
    void UpdateMaterial();

    engine::Color backgroundColor_{0, 0, 0, 0};
    engine::Shared<engine::Texture> backgroundTexture_;
    engine::Shared<engine::Material> material_;
};

}  // namespace Quvelo::Graphic
