#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <vector>

#include "engine/base/Answer.h"
#include "engine/graphics/Mesh.h"

namespace engine {

/// What a mesh's file holds: plain data that any thread may read.
struct MeshContent {
    std::string name;
    Geometry geometry;
    std::vector<Shape> shapes;
};

std::vector<uint8_t> WriteMesh(const Mesh& mesh);
/// Checks every length. Any thread.
Result<MeshContent> ReadMesh(std::span<const uint8_t> file);
/// Checks that all fits together.
Result<Shared<Mesh>> MakeMesh(MeshContent content);

}  // namespace engine
