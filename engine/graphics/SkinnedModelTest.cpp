/*
 * Checks where bones and shapes put vertices, that the picture follows the bones, and that meshes
 * refuse lists and files that don't hold together. AddArm builds an arm whose second vertex hangs
 * half on each of two bones, so that expected places can be worked out by hand; the first and the
 * last test share it. The drawing test reads a pixel back from a render target instead. Each test
 * makes its TestWorld before any object or mesh.
 */
#include "engine/graphics/SkinnedModel.h"

#include "engine/graphics/Camera.h"
#include "engine/graphics/MeshFile.h"
#include "engine/graphics/TestFigure.h"
#include "engine/testing/TestWorld.h"

namespace engine {

namespace {

/// Two vertices: one of the first bone, one that both bones move; the second bone rests at (0, 1, 0).
SkinnedModel& AddArm() {
    Geometry geometry;
    geometry.positions = {{0, 0, 0}, {0, 2, 0}};
    // Not normalised on purpose: 5 for a single bone has to count as 1, and 2 and 2 as a half
    // each.
    geometry.weights = {{{0, 0, 0, 0}, {5, 0, 0, 0}}, {{0, 1, 0, 0}, {2, 2, 0, 0}}};
    // A bind pose takes the mesh's space to the bone's: for the second bone, the vertex at y 2
    // lies at (0, 1, 0).
    geometry.bindPoses = {Matrix4(1), Placement({0, -1, 0}, {}, Vector3(1))};
    SceneObject& object = SceneObject::Create("Arm");
    SceneObject& lower = SceneObject::Create("Lower", object);
    SceneObject& upper = SceneObject::Create("Upper", lower);
    upper.SetLocalPosition({0, 1, 0});
    return object.Add<SkinnedModel>([&](SkinnedModel& model) {
        model.mesh = Make<Mesh>(std::move(geometry));
        model.mesh->AddShape({"long", {1}, {{0, 1, 0}}, {}, {}});
        model.bones = {lower, upper};
    });
}

void ExpectNear(Vector3 value, Vector3 expected) {
    EXPECT_LT(glm::distance(value, expected), 1e-5F) << value.x << " " << value.y << " " << value.z;
}

}  // namespace

TEST(SkinnedModel, BonesMoveVerticesByWeightsThatSumToOneAndShapesComeFirst) {
    TestWorld world;
    SkinnedModel& arm = AddArm();
    arm.Object().SetActive(false);
    ExpectNear(arm.Vertex(1), {0, 2, 0});

    arm.Object().SetPosition({5, 0, 0});
    arm.bones[1]->SetLocalAngles({0, 0, 90});  // takes +Y to -X
    ExpectNear(arm.Vertex(0), {5, 0, 0});
    // The first bone puts it at (5, 2, 0). The second turns its (0, 1, 0) to (-1, 0, 0) and,
    // standing at (5, 1, 0), puts it at (4, 1, 0). Half of each is (4.5, 1.5, 0).
    ExpectNear(arm.Vertex(1), {4.5F, 1.5F, 0});

    arm.SetShapeWeight(0, 200);
    // Twice the shape lifts the vertex from y 2 to y 4 before the bones act, which give (5, 4, 0)
    // and (2, 1, 0). Added after the bones, it would end at (4.5, 3.5, 0) instead.
    ExpectNear(arm.Vertex(1), {5 - 1.5F, 2.5F, 0});
    arm.SetShapeWeight(0, 0);
    ExpectNear(arm.Vertex(1), {4.5F, 1.5F, 0});

    Mesh baked;
    arm.Bake(baked);
    // Relative to the object, which stands at x 5, so 4.5 becomes -0.5.
    ExpectNear(baked.Read().positions[1], {-0.5F, 1.5F, 0});
    EXPECT_THROW(arm.Vertex(2), std::out_of_range);
    EXPECT_THROW(arm.SetShapeWeight(1, 1), std::out_of_range);
}

TEST(SkinnedModel, IsDrawnWhereItsBonesAre) {
    TestWorld world;
    TestFigure figure;
    SceneObject& object = SceneObject::Create("Camera");
    auto& camera = object.Add<Camera>();
    camera.target = Make<RenderTarget>(64, 64);
    camera.orthographic = true;
    camera.orthographicSize = 1;
    auto center = [&] {
        camera.DrawNow();
        Image image = camera.target->Read();
        // First channel of the pixel in column 32 and row 32, at four bytes a pixel: byte 8320.
        return int(image.pixels[(32 * 64 + 32) * 4]);
    };
    object.SetPosition({0, 1, -5});
    EXPECT_GT(center(), 50);
    EXPECT_TRUE(figure.Model().Seen());

    // Far from where its own object is.
    object.SetPosition({20, 1, -5});
    EXPECT_EQ(center(), 0);
    // The figure's own object stays behind, so this fails if drawing or culling goes by the
    // object's place.
    figure.Model().bones[0]->SetPosition({20, 0, 0});
    EXPECT_GT(center(), 50);
}

TEST(Mesh, RefusesListsThatDontFitAndKeepsWhatItHad) {
    TestWorld world;
    Geometry geometry;
    geometry.positions.resize(3);
    geometry.parts = {{0, 1, 2}};
    Mesh mesh(geometry);
    auto refused = [&](auto spoil) {
        // A fresh copy for each case, so that only one thing is wrong at a time.
        Geometry spoilt = geometry;
        spoil(spoilt);
        EXPECT_THROW(mesh.Write(spoilt), std::invalid_argument);
        EXPECT_EQ(mesh.Read().positions.size(), 3U);
    };
    refused([](Geometry& g) { g.parts[0][2] = 3; });
    // Four indices don't make whole triangles.
    refused([](Geometry& g) { g.parts[0].push_back(0); });
    refused([](Geometry& g) { g.uv.resize(2); });
    refused([](Geometry& g) { g.weights.resize(3); });  // without any bone
    EXPECT_THROW(mesh.AddShape({"far", {3}, {{0, 0, 0}}, {}, {}}), std::invalid_argument);
}

TEST(Mesh, IsReadAsWrittenAndNeverFromABrokenFile) {
    TestWorld world;
    Shared<Mesh> mesh = AddArm().mesh;
    mesh->name = "Arm";
    std::vector<uint8_t> file = WriteMesh(*mesh);
    auto whole = [](std::span<const uint8_t> bytes) -> Result<Shared<Mesh>> {
        Result<MeshContent> content = ReadMesh(bytes);
        if (!content) return content.Error();
        return MakeMesh(std::move(*content));
    };
    Result<Shared<Mesh>> read = whole(file);
    ASSERT_TRUE(read) << read.Error().text;
    EXPECT_EQ((*read)->name, "Arm");
    EXPECT_EQ((*read)->FindShape("long"), 0);
    EXPECT_TRUE(WriteMesh(**read) == file);

    mesh->Write(&Geometry::coarser, {mesh->Read().parts, mesh->Read().parts});
    EXPECT_EQ((*whole(WriteMesh(*mesh)))->Read().coarser, mesh->Read().coarser);

    // Each shorter beginning has to give an error, the empty one included.
    for (size_t length = 0; length < file.size(); ++length) {
        EXPECT_FALSE(whole(std::span(file).first(length))) << length;
    }
    for (size_t at = 4; at < file.size(); ++at) {  // whatever comes of it, it must not crash
        std::vector<uint8_t> spoilt = file;
        spoilt[at] = 0xFF;
        (void)whole(spoilt);
    }
}

}  // namespace engine
