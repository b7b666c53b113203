#pragma once

#include <array>

#include "engine/graphics/Draw.h"

namespace ExternalAssets::SourceScripts::Utilities {

/// Four corners of a flat picture, from the bottom left clockwise. The uv rectangle is given by two corners.
/// Code outside of the module calls it.
class QuadUtils {
public:
    using Quad = std::array<engine::FlatVertex, 4>;

    /// The size is half of the whole.
    static Quad GetBillboardNotRotatedQuad(engine::Vector2 position, engine::Vector2 size,
                                           engine::Color32 color, engine::Vector4 uv);
    /// Radians.
    static Quad GetBillboardRotatedQuad(engine::Vector2 position, float rotation,
                                        engine::Vector2 size, engine::Color32 color,
                                        engine::Vector4 uv);
    /// Hangs below its origin; the picture on it is turned by a quarter.
    static Quad GenerateModel(float width, float height, float scalefactor, engine::Color32 color,
                              engine::Vector4 uv);
    static Quad& ApplyPositionAndRotationTransform(Quad& quad, engine::Vector2 position,
                                                   float angle);
    static engine::Vector2 GetRotatedAndMovedPoint(engine::Vector2 point, double sin, double cos,
                                                   engine::Vector2 position);
};

}  // namespace ExternalAssets::SourceScripts::Utilities
