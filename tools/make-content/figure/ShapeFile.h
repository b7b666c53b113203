#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "engine/graphics/Mesh.h"

/// Shapes apart from their mesh, as the avatar loads them at start-up: 32 bytes, then a packed block file.
std::vector<uint8_t> ShapeFile(std::span<const engine::Shape> shapes);
