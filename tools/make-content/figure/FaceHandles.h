#pragma once

#include <vector>

#include "engine/graphics/Mesh.h"

/// Where the face editor's handles sit on that body, and what they change: `studio/face/`.
void SaveFaceHandles(const engine::Geometry& body, const std::vector<engine::Shape>& shapes);
/// The same for what the plain figure's face does: `widgets/Face`.
void SaveExpressionHandles(const engine::Geometry& figure,
                           const std::vector<engine::Shape>& shapes);
