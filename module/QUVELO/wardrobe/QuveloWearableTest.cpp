/*
 * Dresses avatars with tiny home-made clothes and checks how these hang on the body, hide parts of
 * it and move its bones; further tests cover swinging strands, binding by distance, measuring and
 * facial shapes. A Piece is built in steps: bones and extra values first, then Finish, which
 * stores it as a template under a key. An avatar puts it on when that key, with "$" in front, is
 * set in its metadata. Loading takes several frames, so a test has to let the world run through
 * Follow before it looks at what is worn.
 */
#include <gtest/gtest.h>

#include "engine/testing/TestWorld.h"
#include "module/QUVELO/body/MeshExtensions.h"
#include "module/QUVELO/body/QuveloDeformationSnapshot.h"
#include "module/QUVELO/body/SwingBone.h"
#include "module/QUVELO/photo/QuveloCaptureScope.h"

namespace {

using namespace Quvelo;
using engine::SceneObject;
using engine::SkinnedModel;
using engine::Vector3;
using enum QuveloPropertyFlag;

/// A piece of cloth in the making: one triangle, and bones by name.
struct Piece {
    // The order of these members matters, as each one is built from those above it: the skin needs
    // the root, and the model needs the skin.
    SceneObject& root = SceneObject::Create("PIECE");
    SceneObject& skin = SceneObject::Create("skin", root);
    SkinnedModel& model = skin.Add<SkinnedModel>();
    engine::Geometry geometry{.positions = {{0, 0.5F, 0}, {0.1F, 0.5F, 0}, {0, 0.6F, 0}},
                              .parts = {{0, 1, 2}}};
    QuveloExtraValue extra;

    // Bones, bind poses and weights have to fit together: each call adds one bone and one bind
    // pose at the same index, while the weights stay at one entry for each of the three corners. A
    // piece for which this is never called has no weights at all.
    SceneObject& Bone(const std::string& name, SceneObject* parent = nullptr) {
        SceneObject& bone = SceneObject::Create(name, parent ? *parent : root);
        model.bones.emplace_back(bone);
        geometry.bindPoses.emplace_back(1);
        geometry.weights.resize(3);
        return bone;
    }
    /// Wearable under this key.
    void Finish(const std::string& key, const char* material = "cloth") {
        // Mesh and template are made from what the piece holds now, so bones and extra values have
        // to be there before this call.
        model.mesh = engine::Make<engine::Mesh>(geometry);
        model.materials = {engine::Make<engine::Material>("Lit")};
        model.materials[0]->name = material;
        extra.ReplaceToSpriteHolder(root);
        QuveloAssetCache::Set(key, engine::Make<engine::Template>(root));
    }
};

struct QuveloWearableTest : testing::Test {
    engine::TestWorld world;

    // The change is made before the avatar exists, so what it puts on is part of the first
    // loading, and the avatar is returned only after waiting for that.
    QuveloContext& Make(const std::function<void(QuveloMetadata&)>& change = [](auto&) {}) {
        QuveloMetadata description;
        change(description);
        QuveloContext& avatar =
            QuveloContext::Create(nullptr, description, QuveloContext::TextureQuality::VeryFast);
        Follow(avatar);
        return avatar;
    }
    void Follow(QuveloContext& avatar) {
        EXPECT_TRUE(world.RunUntil([&avatar] { return !avatar.IsContentLoading(); }, 60));
    }
};

TEST_F(QuveloWearableTest, HangsOnTheBodyAndHidesItsPart) {
    Piece piece;
    piece.Bone("chest");
    // The number at the end of the name is a corner of the body; further down this bone is
    // expected within a millimetre of corner 1624.
    piece.Bone("strap_vertex_1624");
    Piece mask;
    mask.Bone("hips");
    Piece plain;
    plain.Bone("hips");
    QuveloContext& avatar = Make();
    const auto& whole = avatar.BaseModel()->mesh->Read().parts[0];
    // The first three indices are the body's first triangle. Wearing the mask should take just
    // that one away, so the drawn part gets three indices shorter while the base model stays
    // whole.
    mask.extra.Value.IntValues.assign(whole.begin(), whole.begin() + 3);
    piece.Finish("piece", "Skin");
    mask.Finish("mask");
    plain.Finish("plain");

    // Away from the origin, a strap placed without regard to the avatar's position would miss the
    // corner by five metres.
    avatar.Object().SetPosition({5, 0, 0});
    avatar.Metadata.Set(ClothesTop, "$piece");
    avatar.Metadata.Set(ClothesBottom, "$mask");
    Follow(avatar);
    SkinnedModel& worn = *avatar.GetWearable(ClothesTop)->WearableRenderer();
    EXPECT_EQ(worn.bones[0].Get(), avatar.Bone("chest"));
    // The piece's material was named "Skin", which is why the body's own first material is
    // expected here and not the one from the template.
    EXPECT_EQ(worn.materials[0], avatar.Renderer()->materials[0]);
    EXPECT_LT(glm::distance(worn.bones[1]->Position(), avatar.Renderer()->Vertex(1624)), 0.001F);
    EXPECT_EQ(avatar.Renderer()->mesh->Read().parts[0].size(), whole.size() - 3);
    // Once nothing is hidden, the body has to go back to the very mesh of the base model, not to
    // an equal copy.
    avatar.Metadata.Set(ClothesBottom, "$plain");
    Follow(avatar);
    EXPECT_EQ(avatar.Renderer()->mesh, avatar.BaseModel()->mesh);
}

TEST_F(QuveloWearableTest, LiesOnTheSkinOfEachWhoWearsIt) {
    Piece piece;
    piece.Bone("chest");
    // One body corner and one offset for each corner of the triangle: the first should end up a
    // centimetre along each axis from corner 1624, wherever the piece itself had it.
    piece.extra.Value.SecondIntValues = {1624, 923, 2511};
    piece.extra.Value.Vector3Values.assign(3, {0.01F, 0.01F, 0.01F});
    piece.Finish("piece");
    auto wear = [](QuveloMetadata& made) { made.Set(ClothesTop, "$piece"); };
    auto corner = [](QuveloContext& avatar) {
        return avatar.GetWearable(ClothesTop)->WearableRenderer()->mesh->Read().positions[0];
    };
    QuveloContext& first = Make(wear);
    QuveloContext& second = Make(wear);
    Vector3 top = first.BaseModel()->mesh->Read().positions[1624];
    EXPECT_LT(glm::distance(corner(first), top + Vector3(0.01F)), 0.002F);
    // Both avatars wear the same template. Had fitting the first one altered shared data, the
    // second would come out differently.
    EXPECT_EQ(corner(first), corner(second));
}

TEST_F(QuveloWearableTest, WhatIsMadeForTheHeadStaysThereWithoutBonesOfItsOwn) {
    Piece piece;
    piece.extra.Value.SecondIntValues = {1624, 1624, 1624};
    piece.Finish("piece");
    QuveloContext& avatar = Make([](auto& made) { made.Set(AccessoryHeadwear, "$piece"); });
    const QuveloWearable& hat = *avatar.GetWearable(AccessoryHeadwear);
    EXPECT_EQ(hat.Owner()->Parent(), avatar.Bone("head"));
    EXPECT_TRUE(hat.WearableRenderer()->bones.empty());
}

TEST_F(QuveloWearableTest, MovesTheBodysBones) {
    Piece piece;
    SceneObject& chest = piece.Bone("chest");
    piece.model.root = chest;
    SceneObject& group = SceneObject::Create("expressions", chest);
    // Below the model's root bone, a child of "expressions" named after a body bone with "_" in
    // front changes that bone: the head gets scale 2 while the piece is worn and 1 again without
    // it.
    SceneObject::Create("_head", group).SetLocalScale({2, 2, 2});
    piece.Finish("piece");
    QuveloContext& avatar = Make([](auto& made) { made.Set(ClothesTop, "$piece"); });
    EXPECT_EQ(avatar.Bone("head")->LocalScale(), Vector3(2));
    avatar.Metadata.Set(ClothesTop, "");
    Follow(avatar);
    EXPECT_EQ(avatar.Bone("head")->LocalScale(), Vector3(1));
}

TEST_F(QuveloWearableTest, TakesTheBodysJointsOverWhenThatIsReshaped) {
    Piece piece;
    piece.Bone("chest");
    QuveloContext& avatar = Make();
    // A corner that the joint moves, and one that it doesn't.
    const auto& bones = avatar.Renderer()->bones;
    const auto& weights = avatar.BaseModel()->mesh->Read().weights;
    auto moves = [&](const engine::BoneWeights& corner) {
        return bones[corner.bones[0]]->name == "chest_scale";
    };
    auto moved = int32_t(std::ranges::find_if(weights, moves) - weights.begin());
    // Without such a corner the search ends at the size of the list, which is no valid index; the
    // test stops here instead of reading past the end.
    ASSERT_LT(size_t(moved), weights.size());
    piece.extra.Value.SecondIntValues = {moved, 1624, 1624};
    piece.Finish("piece");
    avatar.Metadata.Set(ClothesTop, "$piece");
    Follow(avatar);
    SkinnedModel& cloth = *avatar.GetWearable(ClothesTop)->WearableRenderer();
    // As long as the body keeps its shape, the cloth gets by with the one bone it came with.
    EXPECT_EQ(cloth.bones.size(), 1U);
    avatar.Metadata.SetDeformations({{.name = "chest_scale", .scaleX = 2}});
    world.Step();
    const auto& rigged = cloth.mesh->Read().weights;
    // The first corner lies where "chest_scale" moves the body, so it changes over to that joint;
    // the second one's body corner isn't moved by it and stays on "chest".
    EXPECT_EQ(cloth.bones.at(rigged[0].bones[0]).Get(), avatar.Bone("chest_scale"));
    EXPECT_EQ(cloth.bones.at(rigged[1].bones[0]).Get(), avatar.Bone("chest"));
}

TEST_F(QuveloWearableTest, WhatCannotBeWornLeavesTheRestAsItWas) {
    Piece broken;
    broken.Bone("chest");
    // An index far beyond the mesh and a negative corner: neither may be used. The offsets of a
    // metre would show at once if the fitting were done nevertheless, but the corner checked below
    // is where the piece had it.
    broken.extra.Value.IntValues = {1 << 30};
    broken.extra.Value.SecondIntValues = {-1, 0, 0};
    broken.extra.Value.Vector3Values.assign(3, {1, 1, 1});
    broken.Finish("broken");
    QuveloContext& avatar = Make();
    avatar.Object().SetPosition({1, 2, 3});
    avatar.Metadata.Set(ClothesShoes, "$broken");
    Follow(avatar);
    EXPECT_EQ(avatar.Object().Position(), Vector3(1, 2, 3));
    EXPECT_TRUE(avatar.GetWearable(ClothesTop));
    EXPECT_EQ(avatar.GetWearable(ClothesShoes)->WearableRenderer()->mesh->Read().positions[1],
              Vector3(0.1F, 0.5F, 0));
}

TEST_F(QuveloWearableTest, StrandsSwingBehindAndComeToRest) {
    SceneObject& head = world.Create("head");
    SceneObject& strand = SceneObject::Create("hair_physics_3_30", head);
    strand.SetLocalPosition({0, -0.1F, 0});
    SceneObject& tip = SceneObject::Create("tip", strand);
    tip.SetLocalPosition({0, -0.1F, 0});
    strand.Add<SwingBone>();
    world.Run(0.5);
    float most = 0;
    // The head moves on by 2 cm a frame and tilts to and fro by one degree, so the strand is
    // pulled and shaken at once.
    for (int frame = 0; frame < 30; ++frame) {
        head.SetPosition({0.02F * float(frame), 0, 0});
        head.SetAngles({0, 0, float(frame % 2)});
        world.Step();
        most = std::max(most, head.Position().x - tip.Position().x);
    }
    // The tip has to trail visibly, yet by less than 0.2, the length of both links together; more
    // would mean that the strand was stretched or torn off.
    EXPECT_GT(most, 0.005F);
    EXPECT_LT(most, 0.2F);
    head.SetAngles({0, 0, 0});
    world.Run(3);
    EXPECT_LT(engine::AngleBetween(strand.LocalRotation(), {1, 0, 0, 0}), 1);
}

TEST_F(QuveloWearableTest, HairHangsAsFarAsItMayWhenTheHeadIsBent) {
    SceneObject& head = world.Create("head");
    SceneObject& tail = SceneObject::Create("tail_physics_4_25_12_30", head);
    SceneObject::Create("tip", tail).SetLocalPosition({0, -0.1F, 0});
    tail.Add<SwingBone>();
    world.Run(1);
    EXPECT_LT(engine::AngleBetween(tail.LocalRotation(), {1, 0, 0, 0}), 1);
    // Bent by 20 degrees, the tail turns back by all 20 and hangs straight down. At 80 it turns
    // back by 30 only, so 80 - 30 = 50 degrees of the bend remain in the world.
    for (auto [bent, hangs] : {std::pair(20.0F, 20.0F), {80.0F, 30.0F}}) {
        head.SetAngles({bent, 0, 0});
        world.Run(3);
        EXPECT_NEAR(engine::AngleBetween(tail.LocalRotation(), {1, 0, 0, 0}), hangs, 1) << bent;
        EXPECT_NEAR(engine::AngleBetween(tail.Rotation(), {1, 0, 0, 0}), bent - hangs, 1) << bent;
    }
}

TEST_F(QuveloWearableTest, BonesWithinReachMoveAMesh) {
    Piece piece;
    piece.model.mesh = engine::Make<engine::Mesh>(piece.geometry);
    std::vector<engine::Ref<SceneObject>> bones;
    for (float x : {5.0F, 0.0F, 0.05F, 6.0F}) {
        bones.emplace_back(world.Create());
        bones.back()->SetPosition({x, 0.5F, 0});
    }
    // The first corner is right at the second bone and 0.05 from the third. A pull that fades from
    // 1 to 0 over the reach of 0.1 gives 1 and 0.5, and the nearer bone's share of that is 1 / 1.5
    // = 2/3.
    MeshExtensions::BindBones(piece.model, bones, 0.1F);
    const auto& weights = piece.model.mesh->Read().weights;
    // On the second bone, half-way to the third; the last corner is out of reach.
    EXPECT_EQ(weights[0].bones[0], 1);
    EXPECT_NEAR(weights[0].weights[0], 2 / 3.0F, 1e-5F);
    // A corner that no bone reaches goes wholly to the first bone of the list, however far off
    // that is, so no corner is left without weight.
    EXPECT_EQ(weights[2].bones[0], 0);
    EXPECT_EQ(weights[2].weights[0], 1);
    EXPECT_EQ(piece.model.Vertex(1), Vector3(0.1F, 0.5F, 0));
}

TEST_F(QuveloWearableTest, MeasuresAndPicturesLeaveTheAvatarAsItWas) {
    QuveloContext& avatar = Make();
    avatar.Object().SetPosition({1, 0, 0});
    avatar.Object().SetLocalScale({2, 2, 2});
    avatar.Bone("upperLeg_L")->SetLocalAngles({20, 0, 0});
    avatar.Metadata.SetDeformations({{.name = "head", .scaleX = 1.5F}});
    avatar.ApplyFacialExpressions({{"jawopen", 1}});
    world.Step();
    auto pose = [&avatar] {
        std::vector<Vector3> corners;
        for (size_t corner : {923U, 4883U, 7751U}) {
            corners.push_back(avatar.Renderer()->Vertex(corner));
        }
        return corners;
    };
    std::vector<Vector3> before = pose();
    // The snapshot is a temporary that is gone at the end of this statement, so the next line sees
    // what it leaves behind.
    EXPECT_NEAR(QuveloDeformationSnapshot(avatar).GetHeight(), 1.055F, 0.02F);
    EXPECT_EQ(pose(), before);
    {
        // The avatar stands at the origin only while this object lives; the braces end it before
        // the corners are compared again. Its deformations stay in force meanwhile.
        QuveloCaptureScope scope(avatar, nullptr, true);
        EXPECT_EQ(avatar.Object().Position(), Vector3(0));
        EXPECT_NEAR(avatar.Bone("head")->LocalScale().x, 1.5F, 1e-5F);
    }
    EXPECT_EQ(pose(), before);
    // One more frame shows that nothing is left over which would change the pose only later.
    world.Step();
    EXPECT_EQ(pose(), before);
}

TEST_F(QuveloWearableTest, FaceBonesAndCorrectionsFollowTheShapes) {
    QuveloContext& avatar = Make([](QuveloMetadata& made) {
        // All other shapes are set to zero, so that the nose's scale can come from this one alone.
        for (auto& shape : made.BlendShapes) shape.value = shape.name == "nosebig" ? 0.5F : 0;
    });
    avatar.ApplyFacialExpressions({{"tongueout", 1.5F}, {"jawopen", 1}});
    world.Step();
    auto weight = [&avatar](QuveloBlendShapes shape) {
        return avatar.Renderer()->ShapeWeight(size_t(avatar.BaseModel()->shapeIndexes[shape]));
    };
    // The correction matches the product of both expressions in percent: 1.5 * 1 * 100 = 150.
    // Values above 1 aren't cut off.
    EXPECT_FLOAT_EQ(weight(QuveloBlendShapes::TongueOutJawOpen), 150);
    EXPECT_FLOAT_EQ(avatar.Bone("nose")->LocalScale().x, 1.3F);
    // A frame without any change mustn't write to the bone again, so the count of its moves has to
    // stay the same.
    uint32_t moves = avatar.Bone("nose")->Moves();
    world.Step();
    EXPECT_EQ(avatar.Bone("nose")->Moves(), moves);
}

}  // namespace
