#pragma once

#include "engine/graphics/Camera.h"

/// On a camera: softens the steps of slanted edges where its target has one sample for each pixel.
class SoftEdges : public engine::Component, public engine::CameraListener {
public:
    bool WantsImage() const override;
    void OnImage(engine::RenderTarget& source, engine::RenderTarget& destination) override;

private:
    engine::Shared<engine::Material> smooth_;
};
