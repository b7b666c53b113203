#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "engine/base/Answer.h"
#include "engine/graphics/Mesh.h"

namespace engine {

/// A mesh as content and bundles store it. Reading checks every length and index.
std::vector<uint8_t> WriteMesh(const Mesh& mesh);
Result<Shared<Mesh>> ReadMesh(std::span<const uint8_t> file);

}  // namespace engine
