#pragma once

#include "engine/graphics/Mesh.h"

/// About so many corners of triangles between the same vertices; more where the form needs them.
std::vector<uint32_t> Coarser(const std::vector<uint32_t>& triangles,
                              const std::vector<engine::Vector3>& positions, size_t count);
/// Coarser levels of a finished mesh, with a half, a fifth and a tenth of its triangles; none for small meshes.
std::vector<engine::Geometry::Parts> CoarserLevelsOf(const engine::Geometry& geometry);
