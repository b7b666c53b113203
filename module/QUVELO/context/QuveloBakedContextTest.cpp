/*
 * Checks that an avatar merged into one figure looks and behaves like one made of several. The
 * first test feeds small hand-made meshes to the merger, where each corner can be followed. The
 * others load real avatars through the fixture and compare pictures, animation and detail at a
 * distance. They rely on stepping the world after each change, since avatar and LOD manager react
 * in its frames.
 */
#include "module/QUVELO/context/QuveloBakedContext.h"

#include <gtest/gtest.h>

#include "engine/animation/Clip.h"
#include "engine/assets/Resources.h"
#include "engine/graphics/Light.h"
#include "engine/testing/TestWorld.h"
#include "module/QUVELO/context/QuveloContextLODManager.h"
#include "module/QUVELO/photo/AvatarPicture.h"
#include "module/QUVELO/photo/QuveloCaptureScope.h"

namespace {

using namespace Quvelo;
using engine::SceneObject;
using engine::SkinnedModel;
using engine::Vector3;
using enum QuveloPropertyFlag;

/// Two triangles on bones, 1 unit apart.
SkinnedModel& Figure(engine::TestWorld& world, std::vector<engine::Ref<SceneObject>> bones,
                     float x) {
    engine::Geometry geometry;
    geometry.positions = {{x, 0, 0}, {x, 1, 0}, {x + 1, 0, 0}};
    geometry.parts = {{0, 1, 2}};
    geometry.bindPoses.assign(bones.size(), engine::Matrix4(1));
    // The three corners hang on the last bone of the list: index 1 for hips and head, 0 for a lone
    // head.
    geometry.weights.assign(3, {.bones = {uint16_t(bones.size() - 1)}});
    auto& figure = world.Create("Figure").Add<SkinnedModel>();
    figure.mesh = engine::Make<engine::Mesh>(std::move(geometry));
    figure.bones = std::move(bones);
    return figure;
}

TEST(FigureMerger, KeepsCornersBonesAndMaterialsTogether) {
    engine::TestWorld world;
    SceneObject& hips = world.Create("hips");
    SceneObject& head = world.Create("head");
    SkinnedModel& body = Figure(world, {hips, head}, 0);
    body.mesh->AddShape({.name = "quvelo.jawOpen", .indices = {0}, .positions = {{0, 0, 1}}});
    body.mesh->AddShape({.name = "quvelo.faceLong", .indices = {1}, .positions = {{0, 0.5F, 0}}});
    body.mesh->AddShape({.name = "lap", .indices = {2}, .positions = {{0, 0, 4}}});
    // Jaw at 50, long face at 100, lap at 50. Only the long face may end up in the merged
    // positions.
    body.shapeWeights = {50, 100, 50};
    SkinnedModel& hat = Figure(world, {head}, 5);
    hat.mesh->AddShape({.name = "any", .indices = {0}, .positions = {{0, 0, 2}}});
    // Shares its name with the body's shape and moves the same corner as "any", so a mistaken bake
    // would show in position 3.
    hat.mesh->AddShape({.name = "quvelo.jawOpen", .indices = {0}, .positions = {{0, 0, 7}}});
    hat.mesh->AddShape({.name = "lap", .indices = {1}, .positions = {{0, 0, 3}}});
    hat.shapeWeights = {50, 50, 50};
    hat.materials = {engine::Make<engine::Material>("Lit")};

    FigureMerger merger(body);
    merger.Add(hat);
    auto& merged = world.Create("Merged").Add<SkinnedModel>();
    merger.Finish(merged);
    const engine::Geometry& geometry = merged.mesh->Read();
    // The hat's corners follow the body's three, so its triangle 0, 1, 2 becomes 3, 4, 5.
    EXPECT_EQ(geometry.parts, (std::vector<std::vector<uint32_t>>{{0, 1, 2}, {3, 4, 5}}));
    EXPECT_EQ(merged.bones.size(), 2U);
    // The head is index 0 for the hat but 1 in the merged list. Corner 3 has to point at the same
    // object after that change.
    EXPECT_EQ(merged.bones[geometry.weights[3].bones[0]], engine::Ref(head));
    // The body has no material, and the hat's doesn't slip to its place.
    EXPECT_FALSE(merged.materials[0]);
    EXPECT_EQ(merged.materials[1], hat.materials[0]);
    // Forms are part of the mesh now, expressions aren't.
    EXPECT_EQ(geometry.positions[0], Vector3(0, 0, 0));
    // Corner 1 stood at y = 1, and the long face adds 0.5 at full weight.
    EXPECT_EQ(geometry.positions[1], Vector3(0, 1.5F, 0));
    // "any" moves by 2 at weight 50, which gives z = 1. With the hat's jaw it would be 1 + 3.5 =
    // 4.5.
    EXPECT_EQ(geometry.positions[3], Vector3(5, 0, 1));
    // One jaw and two laps: each figure keeps a lap of its own.
    ASSERT_EQ(merged.mesh->ShapeCount(), 3U);
    EXPECT_EQ(merged.mesh->ShapeAt(0).name, "quvelo.jawOpen");
    // Who sits down later has a lap, too, and a shadow below it.
    EXPECT_EQ(geometry.positions[2], Vector3(1, 0, 0));
    EXPECT_EQ(geometry.positions[4], Vector3(5, 1, 0));
    EXPECT_EQ(merged.mesh->ShapeAt(1).indices, std::vector<uint32_t>{2});
    // Corner 1 of the hat, moved on by the body's three corners.
    EXPECT_EQ(merged.mesh->ShapeAt(2).indices, std::vector<uint32_t>{4});
}

// A world with a loaded, dressed and smiling avatar in it, of whichever class the test names.
struct QuveloBakedContextTest : testing::Test {
    engine::TestWorld world;

    template <typename Context>
    Context& Make() {
        auto& avatar = world.Create("Avatar").Add<Context>([](Context& made) {
            made.Metadata.Set(Hair, "@HAR_00");
            made.Metadata.Set(ClothesGlasses, "@GLS_00");
            made.Metadata.BlendShapes[2].value = 1;
            made.textureQuality = TextureQuality::Fast;
        });
        EXPECT_TRUE(world.RunUntil([&] { return !avatar.IsContentLoading(); }, 60));
        // Two expressions on top of a form from the description, so that both kinds of shape take
        // part in the comparison.
        avatar.ApplyFacialExpressions({{"mouthsmileleft", 1}, {"mouthsmileright", 1}});
        world.Step();
        return avatar;
    }
};

TEST_F(QuveloBakedContextTest, LooksLikeTheSeparateFigures) {
    AvatarPicture picture{.width = 400, .height = 500};
    engine::Image separate = picture.Take(Make<QuveloContext>());
    auto& avatar = Make<QuveloBakedContext>();
    EXPECT_NE(avatar.CombinedRenderer(), avatar.Renderer());
    engine::Image merged = picture.Take(avatar);
    int different = 0;
    // Counts colour values that are off by more than 16, so slight differences in rounding don't
    // matter. Fewer than one value in 500 may differ.
    for (size_t i = 0; i < merged.pixels.size(); ++i) {
        different += std::abs(int(merged.pixels[i]) - int(separate.pixels[i])) > 16;
    }
    EXPECT_LT(different, int(merged.pixels.size() / 500));
    size_t corners = avatar.CombinedRenderer()->mesh->Read().positions.size();
    // It goes on following its description.
    avatar.Metadata.Set(Hair, "");
    EXPECT_TRUE(world.RunUntil([&] { return !avatar.IsContentLoading(); }, 60));
    // Without the hair the merged mesh has to be smaller, which shows that it was merged anew.
    EXPECT_LT(avatar.CombinedRenderer()->mesh->Read().positions.size(), corners);
}

TEST_F(QuveloBakedContextTest, MovesWhileItIsSeen) {
    auto& avatar = Make<QuveloBakedContext>();
    avatar.Animator()->graph =
        engine::Resources::Load<engine::MotionGraph>("PoseMaleAnimatorController");
    // The animator may now rest while nobody sees the avatar, so the merged figure has to count as
    // the avatar being seen.
    avatar.Animator()->writesUnseen = false;
    // A new graph shows one pose in any case.
    world.Step();
    SceneObject& arm = *avatar.Bone("upperArm_L");
    const engine::Quaternion posed = arm.LocalRotation();
    // Puts the arm 90 degrees off, so that only an animator that writes again can bring it back.
    arm.SetLocalRotation(posed * engine::FromAngles({90, 0, 0}));
    AvatarPicture().Take(avatar);
    world.Step();
    // A quaternion and its negative are the same rotation, hence the absolute value. Left as it
    // was, the arm would give cos 45° = 0.71.
    EXPECT_NEAR(std::abs(glm::dot(arm.LocalRotation(), posed)), 1, 1e-3F);
}

TEST_F(QuveloBakedContextTest, ShowsLessFromAfarAndFromBehind) {
    auto& avatar = Make<QuveloBakedContext>();
    auto& manager = world.Create("Manager").Add<QuveloContextLODManager>();
    auto& eye = world.Create("Camera");
    struct Case {
        float distance;
        float turn;
        QuveloLODFlags flags;
    };
    // The camera looks back along z at the avatar, which shows its face at turn 0 and its back at
    // 180. The step lets the manager decide.
    auto place = [&](const Case& each) {
        eye.SetPosition({0, 0.9F, each.distance});
        eye.SetAngles({0, 180, 0});
        avatar.Object().SetAngles({0, each.turn, 0});
        world.Step();
    };
    // Without a camera the manager has nothing to measure from, so even 6 units away full detail
    // stays.
    place({6, 0, {}});
    EXPECT_EQ(avatar.LODFlags(), QuveloLODFlags::None);
    manager.mainCamera = eye.Add<engine::Camera>();
    // 4 units keep full detail and 6 don't. From behind it goes even at 1 unit, while a turn of 45
    // degrees isn't enough for that.
    for (const Case& each :
         {Case{4, 0, QuveloLODFlags::None}, Case{6, 0, QuveloLODFlags::All},
          Case{1, 180, QuveloLODFlags::All}, Case{4, 45, QuveloLODFlags::None}}) {
        place(each);
        EXPECT_EQ(avatar.LODFlags(), each.flags) << each.distance << " " << each.turn;
        const SkinnedModel& shown = *avatar.CombinedRenderer();
        EXPECT_EQ(shown.byOneBone, each.flags == QuveloLODFlags::All);
        // A smile of 1 is a weight of 100. Forms are baked into the merged mesh and can't be
        // mistaken for it.
        bool smiles = std::ranges::count(shown.shapeWeights, 100) > 0;
        EXPECT_EQ(smiles, each.flags == QuveloLODFlags::None);
    }
    // Who sits far away in a skirt isn't looked into, either.
    avatar.Metadata.Set(ClothesDress, "@DRS_00");
    ASSERT_TRUE(world.RunUntil([&] { return !avatar.IsContentLoading(); }, 60));
    place({6, 0, {}});
    engine::Resources::Load<engine::Clip>("figures/sit")
        ->Sample(*avatar.Renderer()->Object().Parent(), 0);
    world.Step();
    const int lap = avatar.CombinedRenderer()->mesh->FindShape("lap");
    ASSERT_GE(lap, 0);
    // The flags are All here, as the check after the portrait confirms, and yet the lap is shown
    // and more than one bone is used.
    EXPECT_EQ(avatar.CombinedRenderer()->ShapeWeight(size_t(lap)), 100);
    EXPECT_FALSE(avatar.CombinedRenderer()->byOneBone);
    {
        // Full detail holds as long as the scope lives, and its end brings back the former flags.
        QuveloCaptureScope portrait(avatar);
        EXPECT_EQ(avatar.LODFlags(), QuveloLODFlags::None);
    }
    // Where nobody looks after it, nobody would give it back what it leaves out.
    ASSERT_EQ(avatar.LODFlags(), QuveloLODFlags::All);
    QuveloContextLODManager::Remove(avatar);
    EXPECT_EQ(avatar.LODFlags(), QuveloLODFlags::None);
    world.Expect("LOD Manager is already created");
    world.Create("Second").Add<QuveloContextLODManager>();
    // The second manager is refused with the expected message, and the first stays in charge.
    EXPECT_EQ(QuveloContextLODManager::Instance(), &manager);
}

}  // namespace
