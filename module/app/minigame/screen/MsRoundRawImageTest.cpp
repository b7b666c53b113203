/*
 * Checks the mesh of the rounded image by its area and its texture coordinates, without drawing
 * it. The fields are changed between calls of Mesh, so the later checks hold only if the mesh is
 * filled again.
 */
#include "module/app/minigame/screen/MsRoundRawImage.h"

#include <gtest/gtest.h>

#include "engine/testing/TestWorld.h"
#include "engine/ui/Canvas.h"

namespace {

using engine::Vector2;

/// How much of a 100 by 40 rectangle the mesh covers, from its middle.
float Covered(const engine::UiMesh::Part& part) {
    float area = 0;
    for (size_t i = 0; i < part.indices.size(); i += 3) {
        auto at = [&](size_t corner) {
            return Vector2(part.vertices[part.indices[i + corner]].position);
        };
        // Half the cross product of two sides. Strips run clockwise and fans counterclockwise, so
        // without the absolute value they would cancel out.
        Vector2 a = at(1) - at(0);
        Vector2 b = at(2) - at(0);
        area += std::abs(a.x * b.y - a.y * b.x) / 2;
    }
    return area;
}

}  // namespace

TEST(MsRoundRawImage, RoundsTheCornersThatItIsToldAndSpansTheTexture) {
    engine::TestWorld world;
    auto& canvas = world.Create("Canvas");
    canvas.Add<engine::Canvas>();
    auto& object = engine::SceneObject::Create("Image", canvas);
    auto& image = object.Add<MsRoundRawImage>();
    engine::UiRect::Of(object).SetSize({100, 40});
    image.Radius = 30;  // no more than half the height
    image.TriangleNum = 64;
    // What one corner loses: a square of 20 by 20 without its quarter disc, about 85.8. Four of
    // them leave about 3657 of 4000.
    constexpr float corner = 20 * 20 * (1 - 3.1416F / 4);
    EXPECT_NEAR(Covered(image.Mesh(1).parts[0]), 4000 - 4 * corner, 2);
    for (const auto& vertex : image.Mesh(1).parts[0].vertices) {
        EXPECT_NEAR(vertex.uv.x, vertex.position.x / 100 + 0.5F, 1e-5);
        EXPECT_NEAR(vertex.uv.y, vertex.position.y / 40 + 0.5F, 1e-5);
    }
    image.Radius = -5;
    image.TriangleNum = 0;
    EXPECT_NEAR(Covered(image.Mesh(1).parts[0]), 4000, 0.1);
    EXPECT_EQ(image.Radius, 0);
    EXPECT_EQ(image.TriangleNum, 1);
}
