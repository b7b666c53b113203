/*
 * Builds a skinned figure from formulas, so that tests and benchmarks have a heavy model without
 * loading an asset. The constructor makes a chain of bones below a root and gives the model a
 * material of its own, while mesh and texture are made at first use and shared by later figures.
 * Calling Move with a rising time animates bones and shapes. The bone positions set in the
 * constructor and the bind poses in the mesh describe the same resting chain, so they have to
 * change together.
 */
#pragma once

#include <cmath>
#include <string>
#include <vector>

#include "engine/graphics/SkinnedModel.h"
#include "engine/scene/SceneObject.h"

namespace engine {

/// A figure as large as an avatar, for tests and benchmarks: 10,000 vertices, 18,000 triangles, 60 bones
/// one above the other, 4 weights a vertex, 40 shapes of 500 vertices.
class TestFigure {
public:
    explicit TestFigure(Vector3 position = {}, std::string_view shader = "Lit")
        : root_(SceneObject::Create("Figure")), model_(root_.Add<SkinnedModel>()) {
        root_.SetPosition(position);
        model_.mesh = SharedMesh();
        auto material = Make<Material>(shader);
        material->SetTexture("_MainTex", SharedTexture());
        model_.materials = {material};
        SceneObject* parent = &root_;
        for (int i = 0; i < boneCount; ++i) {
            parent = &SceneObject::Create("Bone" + std::to_string(i), *parent);
            // The first bone sits at the root and each other one 1.7 / 60, about 0.028, above its
            // parent. Bone i so rests at height * i / 60, which the bind poses undo.
            parent->SetLocalPosition({0, i ? height / boneCount : 0, 0});
            model_.bones.emplace_back(*parent);
        }
    }

    /// Bends it, and presses eight of its shapes.
    void Move(float time) {
        for (int i = 0; i < boneCount; ++i) {
            // Each bone turns relative to its parent, so the small bends add up along the chain.
            // The 0.1 per bone shifts the phase and makes a wave.
            float bend = 0.4F * std::sin(time * 3 + float(i) * 0.1F);
            model_.bones[i]->SetLocalRotation(AngleAxis(bend, {0, 0, 1}));
        }
        // Presses shapes 0, 5, 10 up to 35, with weights that swing between 0 and 100.
        for (size_t i = 0; i < 8; ++i)
            model_.SetShapeWeight(i * 5, 50 + 50 * std::sin(time + float(i)));
    }

    SceneObject& Root() { return root_; }
    SkinnedModel& Model() { return model_; }

private:
    static constexpr int boneCount = 60;
    static constexpr int rows = 100;
    static constexpr int columns = 100;
    static constexpr float height = 1.7F;

    static Shared<Mesh> SharedMesh() {
        static Global<Shared<Mesh>> mesh;
        if (*mesh) return *mesh;
        Geometry geometry;
        for (int row = 0; row < rows; ++row) {
            for (int column = 0; column < columns; ++column) AddVertex(geometry, row, column);
        }
        // The reference stays valid only as long as no other part is added to the geometry.
        auto& triangles = geometry.parts.emplace_back();
        // From the top: the foot stays open.
        for (int row = rows - 2; row >= 0; --row) {
            // Each square adds six indices, so the limit of 54,000 is met after 9,000 squares: 90
            // full rows of 99, then 90 squares of the next. The lowest rows keep their vertices
            // but get no triangles.
            for (int column = 0; column + 1 < columns && triangles.size() < 18000 * 3; ++column) {
                auto at = uint32_t(row * columns + column);
                triangles.insert(triangles.end(), {at, at + columns, at + 1, at + 1, at + columns,
                                                   at + columns + 1});
            }
        }
        // A bind pose takes a vertex from the model into the space of its bone, hence the negative
        // height.
        for (int i = 0; i < boneCount; ++i) {
            geometry.bindPoses.push_back(
                Placement({0, -height * float(i) / boneCount, 0}, {}, Vector3(1)));
        }
        *mesh = Make<Mesh>(std::move(geometry));
        (*mesh)->UpdateNormals();
        // Bulges push along the normals, so these must have been computed before.
        for (int i = 0; i < 40; ++i) AddBulge(**mesh, i);
        return *mesh;
    }

    static void AddVertex(Geometry& geometry, int row, int column) {
        float up = float(row) / (rows - 1);
        // Dividing by columns - 1 puts the first and last column at the same place with u of 0 and
        // 1, so the texture closes around the figure without running backwards.
        float around = glm::radians(360.0F) * float(column) / (columns - 1);
        // A pawn: a wide foot that narrows to a neck, and a ball on top.
        float body = up < 0.8F ? 0.3F - 0.26F * std::sqrt(up) : 0;
        // The ball spans up from 0.66 to 1. Outside that the difference is negative, and without
        // the max the root would be NaN.
        float ball =
            std::sqrt(std::max(0.17F * 0.17F - (up - 0.83F) * (up - 0.83F), 0.0F)) * height;
        // The smallest radius keeps the top ring from shrinking to a point, where its triangles
        // would have no area.
        float radius = std::max({body, ball, 0.001F});
        geometry.positions.emplace_back(radius * std::cos(around), up * height,
                                        radius * std::sin(around));
        geometry.uv.emplace_back(float(column) / (columns - 1), up);
        BoneWeights by;
        // For up = 0.505 this is int(30.3) - 1 = 29, so bones 29 to 32 pull and the strongest
        // weight falls on bone 30. The clamp keeps all four within the chain: the top row gets 56
        // to 59.
        int first = std::clamp(int(up * boneCount) - 1, 0, boneCount - 4);
        for (int i = 0; i < 4; ++i) by.bones[i] = uint16_t(first + i);
        by.weights = {0.2F, 0.4F, 0.3F, 0.1F};
        geometry.weights.push_back(by);
    }

    static void AddBulge(Mesh& mesh, int number) {
        Shape shape;
        shape.name = "bulge" + std::to_string(number);
        for (uint32_t i = 0; i < 500; ++i) {
            // Shapes start 240 vertices apart and so overlap by 260. The last one ends at 39 * 240
            // + 499 = 9,859, still within the 10,000 vertices.
            uint32_t vertex = uint32_t(number) * 240 + i;
            shape.indices.push_back(vertex);
            shape.positions.push_back(mesh.Read().normals[vertex] * 0.01F);
            shape.normals.emplace_back(0, 0, 0);
        }
        mesh.AddShape(std::move(shape));
    }

    static Shared<Texture> SharedTexture() {
        static Global<Shared<Texture>> texture;
        if (*texture) return *texture;
        Image image(1024, 1024);
        for (int i = 0; i < 1024 * 1024; ++i) {
            int x = i % 1024;
            int y = i / 1024;
            // A chequerboard of squares 64 pixels wide. With the gradients below, green stays
            // within 140 to 206 and blue within 120 to 218, so no byte wraps around.
            auto light = uint8_t((x / 64 + y / 64) % 2 ? 235 : 200);
            uint8_t* pixel = image.pixels.data() + size_t(i) * 4;
            pixel[0] = light;
            pixel[1] = uint8_t(light - 60 + y / 32);
            pixel[2] = uint8_t(light - 80 + x / 16);
            pixel[3] = 255;
        }
        *texture = Make<Texture>(std::move(image));
        return *texture;
    }

    // Must be declared before the model, because members are initialised in this order and the
    // model is added to the root.
    SceneObject& root_;
    SkinnedModel& model_;
};

}  // namespace engine
