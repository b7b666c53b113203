#pragma once

#include "engine/graphics/Camera.h"

/// On a camera whose target has one sample for each pixel: softens the steps of slanted edges.
class SoftEdges : public engine::Component, public engine::CameraListener {
public:
    bool WantsImage() const override { return true; }
    void OnImage(engine::RenderTarget& source, engine::RenderTarget& destination) override;

private:
    engine::Shared<engine::Material> smooth_;
};
