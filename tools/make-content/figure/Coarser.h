#pragma once

#include <string>
#include <vector>

#include "engine/graphics/Mesh.h"

/// Tells where triangles are needed: by the form at rest and by that of who sits, where cloth has corners that it
/// hasn't when it hangs. Weights name bones by their numbers.
std::vector<engine::Vector3> FormOf(const engine::Geometry& geometry,
                                    const std::vector<engine::Shape>& shapes = {});
/// About so many corners of triangles between the same vertices; more where the form needs them.
std::vector<uint32_t> Coarser(const std::vector<uint32_t>& triangles,
                              const std::vector<engine::Vector3>& form, size_t count);
/// Saves what moves with bones, with coarser levels for who stands far away.
void SaveBoned(const std::string& path, const engine::Mesh& mesh,
               const std::vector<engine::Vector3>& form);
