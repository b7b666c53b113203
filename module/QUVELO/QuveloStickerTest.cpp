/*
 * Checks that a sticker survives being stored inside its PNG, that it poses a real avatar, and
 * that deformations change the humanoid's rest but not the bones. The fixture's world runs the
 * frames that loading needs, so the helpers wait in it until the avatar or the sticker has come.
 * The avatar tests then read the result back from the humanoid and from the bones themselves.
 */
#include "module/QUVELO/QuveloSticker.h"

#include <gtest/gtest.h>

#include "engine/base/Files.h"
#include "engine/testing/TestWorld.h"
#include "module/QUVELO/QuveloCustomAvatarBuilder.h"

namespace {

using namespace Quvelo;
using engine::HumanBone;

struct QuveloStickerTest : testing::Test {
    engine::TestWorld world;

    QuveloContext& Avatar() {
        QuveloContext& avatar = QuveloContext::Create(nullptr);
        // The wait has a limit, so an avatar that never finishes loading fails the test instead of
        // hanging it.
        EXPECT_TRUE(world.RunUntil([&] { return !avatar.IsContentLoading(); }, 60));
        return avatar;
    }
    // Goes through a real file, as the loader takes a path; a later call in the same test
    // overwrites the earlier picture.
    engine::Result<QuveloSticker::Loaded> Load(const std::vector<uint8_t>& png) {
        std::string path = (world.Folder() / "sticker.png").string();
        EXPECT_TRUE(engine::Files::Write(path, png));
        auto answer = QuveloSticker::Load("s1", path, true);
        EXPECT_TRUE(world.RunUntil([&] { return answer.Ready(); }));
        return answer.Get();
    }
};

TEST_F(QuveloStickerTest, TravelsInItsArtwork) {
    engine::Image artwork(3, 2);
    auto png = QuveloSticker::EncodeWithQVLSChunk(artwork, R"({"name":"Hi","muscles":[1,2]})");
    // The JSON is 29 characters long, and a PNG chunk adds 12 bytes around its data: length, type
    // and checksum of 4 bytes each.
    EXPECT_EQ(png.size(), engine::EncodePng(artwork).size() + 29 + 12);
    auto loaded = Load(png);
    // Asserted rather than expected, because the lines below dereference both.
    ASSERT_TRUE(loaded && loaded->sticker && loaded->texture);
    EXPECT_EQ(loaded->sticker->id, "s1");
    EXPECT_EQ(loaded->sticker->name, "Hi");
    EXPECT_EQ(loaded->sticker->muscles, (std::vector<float>{1, 2}));
    EXPECT_EQ(loaded->texture->Width(), 3);

    // A picture without the chunk still loads, just with no sticker in it; bytes that aren't a
    // picture are an error.
    auto plain = Load(engine::EncodePng(artwork));
    EXPECT_TRUE(plain && !plain->sticker);
    EXPECT_FALSE(Load({1, 2, 3}));
}

TEST_F(QuveloStickerTest, PosesTheAvatar) {
    QuveloContext& avatar = Avatar();
    engine::Humanoid& human = *QuveloCustomAvatarBuilder::Humanoid(avatar);
    QuveloSticker sticker;
    sticker.position = {0, 0.5F, 0};
    sticker.muscles = human.Pose().muscles;
    // Three muscles to a bone, and the bone with the number 1 starts at index 0; a bone with the
    // number 5 would start at 12.
    size_t arm = (size_t(HumanBone::LeftUpperArm) - 1) * 3;
    sticker.muscles[arm] = 0.5F;
    sticker.bodyPosition = {0, 1, 0};
    engine::SceneObject& bone = *avatar.Bone("upperArm_L");
    engine::Quaternion before = bone.LocalRotation();
    QuveloSticker::ApplyPoseAndBlendShapes(avatar, &sticker, false, true);
    EXPECT_NEAR(human.Pose().muscles[arm], 0.5F, 1e-4F);
    // The angle between the old and the new rotation, in radians, shows that the bone itself has
    // turned and not just the reported muscle.
    EXPECT_GT(glm::angle(bone.LocalRotation() * engine::Inverse(before)), 0.5F);
    EXPECT_EQ(human.Object().Parent()->LocalPosition().y, 0.5F);
    // Muscles of another figure are left out.
    sticker.muscles = {0};
    QuveloSticker::ApplyPoseAndBlendShapes(avatar, &sticker, false, false);
    EXPECT_NEAR(human.Pose().muscles[arm], 0.5F, 1e-4F);
}

TEST_F(QuveloStickerTest, DeformationsMoveHowTheHumanRests) {
    QuveloContext& avatar = Avatar();
    engine::SceneObject& hips = *avatar.Bone("hips");
    engine::Vector3 before = hips.LocalPosition();
    EXPECT_TRUE(QuveloCustomAvatarBuilder::EnsureAvatar(avatar));
    // True means that a humanoid was built; the same deformations again leave nothing to do.
    EXPECT_FALSE(QuveloCustomAvatarBuilder::EnsureAvatar(avatar));
    engine::Humanoid* usual = QuveloCustomAvatarBuilder::Humanoid(avatar);
    float height = usual->Pose().bodyPosition.y;
    EXPECT_TRUE(
        QuveloCustomAvatarBuilder::EnsureAvatar(avatar, {{.name = "hips", .positionY = 0.5F}}));
    engine::Humanoid* taller = QuveloCustomAvatarBuilder::Humanoid(avatar);
    // With the hips resting 0.5 higher, the unmoved figure counts as standing lower.
    EXPECT_LT(taller->Pose().bodyPosition.y, height * 0.9F);
    // The deformation must not stay behind on the bone.
    EXPECT_EQ(hips.LocalPosition(), before);
    // Going back to no deformations is a change too, so it builds once more.
    EXPECT_TRUE(QuveloCustomAvatarBuilder::EnsureAvatar(avatar));
}

}  // namespace
