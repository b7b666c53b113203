/*
 * Computes the coloured and textured corners of flat quads, in the order bottom left, top left,
 * top right, bottom right. The billboard methods build a quad around a centre, GenerateModel one
 * that hangs from the origin, and all of them end in Make. ApplyPositionAndRotationTransform can
 * then turn a quad around the origin and move it, in place. No state is kept between calls.
 */
#include "module/QUVELO.GUI/shapes/QuadUtils.h"

#include <cmath>

using engine::Vector2;
using engine::Vector4;

namespace ExternalAssets::SourceScripts::Utilities {

namespace {

/// The corners' places, then those in the texture.
QuadUtils::Quad Make(const std::array<Vector2, 4>& places, const std::array<Vector2, 4>& uv,
                     engine::Color32 color) {
    QuadUtils::Quad quad;
    for (size_t i = 0; i < 4; ++i) {
        quad[i] = {{places[i], 0}, color, {uv[i], 0, 0}};
    }
    return quad;
}

}  // namespace

QuadUtils::Quad QuadUtils::GetBillboardNotRotatedQuad(Vector2 position, Vector2 size,
                                                      engine::Color32 color, Vector4 uv) {
    return GetBillboardRotatedQuad(position, 0, size, color, uv);
}

QuadUtils::Quad QuadUtils::GetBillboardRotatedQuad(Vector2 position, float rotation, Vector2 size,
                                                   engine::Color32 color, Vector4 uv) {
    // Half the turned quad's width and height as vectors. With size (2, 1) around the origin,
    // rotation 0 gives corners from (-2, -1) to (2, 1); a quarter turn makes across (0, 2) and up
    // (-1, 0).
    Vector2 across = size.x * Vector2(std::cos(rotation), std::sin(rotation));
    Vector2 up = size.y * Vector2(-std::sin(rotation), std::cos(rotation));
    return Make({position - across - up, position - across + up, position + across + up,
                 position + across - up},
                {{{uv.x, uv.y}, {uv.x, uv.w}, {uv.z, uv.w}, {uv.z, uv.y}}}, color);
}

QuadUtils::Quad QuadUtils::GenerateModel(float width, float height, float scalefactor,
                                         engine::Color32 color, Vector4 uv) {
    float side = width / 2;
    float bottom = -height * scalefactor;
    // Width 4, height 10 and factor 0.5 span (-2, -5) to (2, 0). The picture's x runs from the top
    // edge down, its y from left to right.
    return Make({{{-side, bottom}, {-side, 0}, {side, 0}, {side, bottom}}},
                {{{uv.z, uv.y}, {uv.x, uv.y}, {uv.x, uv.w}, {uv.z, uv.w}}}, color);
}

QuadUtils::Quad& QuadUtils::ApplyPositionAndRotationTransform(Quad& quad, Vector2 position,
                                                              float angle) {
    for (engine::FlatVertex& corner : quad) {
        // The turn comes before the move, so a quad from GenerateModel swings around the point it
        // hangs from.
        corner.position = {
            GetRotatedAndMovedPoint(Vector2(corner.position), std::sin(double(angle)),
                                    std::cos(double(angle)), position),
            0};
    }
    return quad;
}

Vector2 QuadUtils::GetRotatedAndMovedPoint(Vector2 point, double sin, double cos,
                                           Vector2 position) {
    return {float(point.x * cos - point.y * sin + position.x),
            float(point.x * sin + point.y * cos + position.y)};
}

}  // namespace ExternalAssets::SourceScripts::Utilities
