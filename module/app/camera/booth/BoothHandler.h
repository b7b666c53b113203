#pragma once

#include <memory>

#include "engine/graphics/Camera.h"
#include "module/QUVELO.API/catalogue/QuveloBoothContent.h"

/// What fingers do to what a booth shows: its camera looks elsewhere, nearer, or tilts. This one lets nothing move.
class BoothTransformHandler {
public:
    /// By the booth's type.
    static std::unique_ptr<BoothTransformHandler> For(QuveloBoothConstants::BoothType type);
    virtual ~BoothTransformHandler() = default;

    /// A finger, or two, came down.
    virtual void Begin(const engine::Camera& /*camera*/) {}
    /// All since they came down: in shares of the picture, of the distance between them, and in degrees.
    virtual void Move(engine::Camera& /*camera*/, engine::Vector2 /*by*/, float /*scale*/,
                      float /*degrees*/) {}
};
