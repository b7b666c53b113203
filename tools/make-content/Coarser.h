#pragma once

#include "engine/graphics/Mesh.h"

/// Two coarser levels of a finished mesh, with half and a seventh of its triangles; none for small meshes.
std::vector<engine::Geometry::Parts> CoarserLevelsOf(const engine::Geometry& geometry);
