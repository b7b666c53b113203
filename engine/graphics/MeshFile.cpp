#include "engine/graphics/MeshFile.h"

#include <stdexcept>
#include <string>

#include "engine/base/Binary.h"

namespace engine {

namespace {

constexpr std::string_view mark = "MESH";
static_assert(sizeof(Vector3) == 12 && sizeof(Color32) == 4 && sizeof(BoneWeights) == 24 &&
              sizeof(Matrix4) == 64);

/// The order of everything, for both ways.
void Visit(auto& each, auto& geometry) {
    each(geometry.positions);
    each(geometry.normals);
    each(geometry.tangents);
    each(geometry.uv);
    each(geometry.colors);
    each(geometry.parts);
    each(geometry.weights);
    each(geometry.bindPoses);
}
void VisitShape(auto& each, auto& shape) {
    each(shape.name);
    each(shape.indices);
    each(shape.positions);
    each(shape.normals);
    each(shape.tangents);
}

}  // namespace

std::vector<uint8_t> WriteMesh(const Mesh& mesh) {
    BinaryWriter write(mark);
    write(mesh.name);
    Visit(write, mesh.Read());
    write(uint32_t(mesh.ShapeCount()));
    for (size_t i = 0; i < mesh.ShapeCount(); ++i) VisitShape(write, mesh.ShapeAt(i));
    if (!mesh.Read().coarser.empty()) write(mesh.Read().coarser);
    return std::move(write.bytes);
}

Result<MeshContent> ReadMesh(std::span<const uint8_t> file) {
    if (!BinaryReader::HasMark(file, mark)) return Error{"no mesh file"};
    try {
        BinaryReader read(file, mark);
        MeshContent content;
        read(content.name);
        Visit(read, content.geometry);
        uint32_t shapes = 0;
        read(shapes);
        for (uint32_t i = 0; i < shapes; ++i) VisitShape(read, content.shapes.emplace_back());
        // Without coarser levels the file ends here.
        if (!read.AtEnd()) read(content.geometry.coarser);
        return content;
    } catch (const std::length_error& error) {
        return Error{error.what()};
    }
}

Result<Shared<Mesh>> MakeMesh(MeshContent content) {
    try {
        auto mesh = Make<Mesh>(std::move(content.geometry));
        mesh->name = std::move(content.name);
        for (Shape& shape : content.shapes) mesh->AddShape(std::move(shape));
        return mesh;
    } catch (const std::invalid_argument& error) {
        return Error{error.what()};
    }
}

}  // namespace engine
