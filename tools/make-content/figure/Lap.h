#pragma once

#include "engine/graphics/Mesh.h"
#include "tools/make-content/common/Field.h"

/// How a skirt lies when its wearer sits, as the shape "lap": on the thighs and closed between them, flat on the seat.
/// `solid` is the cloth's outside, which lies so far off the legs.
/// Coats and what is too short to be sat on hang down behind.
engine::Shape LapOf(const engine::Geometry& cloth, const Field& solid, float gap, bool isSatOn);
/// Tops lie over trousers; some skirts lie below tops.
enum class Layer { Top, Below, Alone };
/// How it spans from thigh to thigh when one is far ahead, as the shape "strideLeft" or "strideRight".
engine::Shape StrideOf(const engine::Geometry& cloth, const Field& solid, Layer layer,
                       bool isRight);
/// Where corners are when their wearer sits; what has no bone of the figure goes with the head.
std::vector<engine::Vector3> SeatedPositions(const engine::Geometry& worn,
                                             const std::vector<engine::Shape>& shapes);
/// The same for who has one thigh far ahead.
std::vector<engine::Vector3> StridingPositions(const engine::Geometry& worn,
                                               const std::vector<engine::Shape>& shapes,
                                               bool isRight);
/// The same for wide trousers and shorts: they lie closer around the thighs.
engine::Shape ShortLapOf(const engine::Geometry& cloth);
