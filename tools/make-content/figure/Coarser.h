#pragma once

#include <string>
#include <vector>

#include "engine/graphics/Mesh.h"

/// About so many corners of triangles between the same vertices; more where the form needs them.
std::vector<uint32_t> Coarser(const std::vector<uint32_t>& triangles,
                              const std::vector<engine::Vector3>& positions, size_t count);
/// Saves what moves with bones, with coarser levels for who stands far away.
void SaveBoned(const std::string& path, const engine::Mesh& mesh);
