#pragma once

#include <vector>

#include "engine/graphics/Mesh.h"

/// What a corner belongs to: shapes move eyes and clothes never, and lashes keep before the lids.
enum class Tissue : uint8_t { Skin, Lash, Fixed };

/// `Figure`: what clothes follow.
enum class ShapeSet : uint8_t { All, Expressions, Figure };
/// Every shape of the body, "quvelo.jawOpen" and so on, for the corners of its mesh.
std::vector<engine::Shape> BodyShapes(const engine::Geometry& body,
                                      const std::vector<Tissue>& tissues,
                                      ShapeSet set = ShapeSet::All);
