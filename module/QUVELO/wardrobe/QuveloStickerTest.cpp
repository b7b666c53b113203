/*
 * Checks how a sticker travels inside its PNG, how it poses an avatar and how its picture is
 * rendered and kept. Files go to the folder of a test world, and loads are finished by running
 * that world until the answer is there. The picture tests add an avatar to the same fixture, store
 * its pose in the chunk of a small artwork and show that through a component. They then compare
 * pixels to tell whether a kept file was used.
 */
#include "module/QUVELO/wardrobe/QuveloSticker.h"

#include <gtest/gtest.h>

#include "engine/base/Files.h"
#include "engine/base/Record.h"
#include "engine/testing/TestWorld.h"
#include "module/QUVELO/wardrobe/QuveloCustomAvatarBuilder.h"
#include "module/QUVELO/wardrobe/QuveloStickerImage.h"

namespace {

using namespace Quvelo;
using engine::HumanBone;

struct QuveloStickerTest : testing::Test {
    engine::TestWorld world;

    QuveloContext& Avatar() {
        QuveloContext& avatar = QuveloContext::Create(nullptr);
        // Bones and the humanoid are asked for right after this, so the content has to be there
        // first.
        EXPECT_TRUE(world.RunUntil([&] { return !avatar.IsContentLoading(); }, 60));
        return avatar;
    }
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
    // The JSON has 29 bytes, and a PNG chunk adds 12 around its data: 4 for the length, 4 for the
    // type and 4 for the checksum.
    EXPECT_EQ(png.size(), engine::EncodePng(artwork).size() + 29 + 12);
    auto loaded = Load(png);
    ASSERT_TRUE(loaded && loaded->sticker && loaded->texture);
    EXPECT_EQ(loaded->sticker->id, "s1");
    EXPECT_EQ(loaded->sticker->name, "Hi");
    EXPECT_EQ(loaded->sticker->muscles, (std::vector<float>{1, 2}));
    EXPECT_EQ(loaded->texture->Width(), 3);

    // A picture without the chunk still loads, just with no sticker; bytes that are no PNG at all
    // are a failure.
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
    // Muscles lie three to a bone, and the bone counted 0 has none, hence the number less one.
    size_t arm = (size_t(HumanBone::LeftUpperArm) - 1) * 3;
    sticker.muscles[arm] = 0.5F;
    sticker.bodyPosition = {0, 1, 0};
    engine::SceneObject& bone = *avatar.Bone("upperArm_L");
    engine::Quaternion before = bone.LocalRotation();
    QuveloSticker::ApplyPoseAndBlendShapes(avatar, &sticker, false, true);
    EXPECT_NEAR(human.Pose().muscles[arm], 0.5F, 1e-4F);
    // The angle is in radians, so the arm must have turned by more than about 29 degrees.
    EXPECT_GT(glm::angle(bone.LocalRotation() * engine::Inverse(before)), 0.5F);
    EXPECT_EQ(human.Object().Parent()->LocalPosition().y, 0.5F);
    // Muscles of another figure are left out.
    sticker.muscles = {0};
    // One value doesn't fit this figure's list, so the 0.5 from the first call has to survive.
    QuveloSticker::ApplyPoseAndBlendShapes(avatar, &sticker, false, false);
    EXPECT_NEAR(human.Pose().muscles[arm], 0.5F, 1e-4F);
}

TEST_F(QuveloStickerTest, DeformationsMoveHowTheHumanRests) {
    QuveloContext& avatar = Avatar();
    engine::SceneObject& hips = *avatar.Bone("hips");
    engine::Vector3 before = hips.LocalPosition();
    EXPECT_TRUE(QuveloCustomAvatarBuilder::EnsureAvatar(avatar));
    // The answer tells whether a humanoid was made: asking again with the same deformations
    // changes nothing.
    EXPECT_FALSE(QuveloCustomAvatarBuilder::EnsureAvatar(avatar));
    engine::Humanoid* usual = QuveloCustomAvatarBuilder::Humanoid(avatar);
    // Kept as a number, since the next call puts another humanoid in place of this one.
    float height = usual->Pose().bodyPosition.y;
    EXPECT_TRUE(
        QuveloCustomAvatarBuilder::EnsureAvatar(avatar, {{.name = "hips", .positionY = 0.5F}}));
    engine::Humanoid* taller = QuveloCustomAvatarBuilder::Humanoid(avatar);
    // The same stance, measured against a rest with higher hips, gives a lower body position.
    EXPECT_LT(taller->Pose().bodyPosition.y, height * 0.9F);
    // The deformation may move the hips for measuring, but must leave them where they were.
    EXPECT_EQ(hips.LocalPosition(), before);
    // Going back to no deformations is a change too, so a humanoid is made once more.
    EXPECT_TRUE(QuveloCustomAvatarBuilder::EnsureAvatar(avatar));
}

// --- Pictures --------------------------------------------------------------------------------------

struct QuveloStickerImageTest : QuveloStickerTest {
    /// A frame around a hole.
    std::string SaveSticker() {
        engine::Image artwork(64, 64);
        for (int i = 0; i < 64 * 64; ++i) {
            // Columns 0 to 5 and 58 to 63 and rows 0 to 5 are opaque. Pixel 70 is column 6 of row
            // 1, so its row makes it part of the frame.
            bool isFrame = i % 64 < 6 || i % 64 > 57 || i / 64 < 6;
            const uint8_t pixel[] = {255, 120, 0, uint8_t(isFrame ? 255 : 0)};
            std::memcpy(&artwork.pixels[size_t(i) * 4], pixel, 4);
        }
        engine::HumanPose pose = QuveloCustomAvatarBuilder::Humanoid(avatar)->Pose();
        pose.muscles[(size_t(HumanBone::LeftUpperArm) - 1) * 3 + 2] = 0.5F;
        QuveloSticker sticker;
        sticker.muscles = pose.muscles;
        sticker.bodyPosition = pose.bodyPosition;
        sticker.blendShapes = {{"mouthsmileleft", 1}, {"mouthsmileright", 1}, {"eyeblinkleft", 1}};
        std::string path = (world.Folder() / "made.png").string();
        EXPECT_TRUE(engine::Files::Write(
            path, QuveloSticker::EncodeWithQVLSChunk(artwork, engine::ToJson(sticker).Write())));
        return path;
    }
    QuveloStickerImage& Show(const std::string& path) {
        auto& image = world.Create("Sticker").Add<QuveloStickerImage>([&](auto& made) {
            made.Context = avatar;
            made.id = "wink";
            made.url = path;
        });
        EXPECT_TRUE(world.RunUntil([&] { return bool(image.texture); }));
        return image;
    }

    // Avatar() runs the world, which is ready by now because a base's members are made before
    // those of the derived fixture.
    QuveloContext& avatar = Avatar();
};

TEST_F(QuveloStickerImageTest, IsMadeOnceForEachAvatar) {
    std::string path = SaveSticker();
    // Away from the origin, so that a picture that moves the avatar and doesn't put it back is
    // noticed.
    avatar.Object().SetPosition({5, 0, 0});
    engine::Quaternion arm = avatar.Bone("upperArm_L")->LocalRotation();
    engine::Image made = Show(path).texture->Content();
    EXPECT_EQ(made.width, 256);
    // Column 0 is frame in each row, so this corner shows the frame's red whichever way up the
    // picture is.
    EXPECT_EQ(made.pixels[0], 255);
    // The avatar is as it was.
    EXPECT_EQ(avatar.Object().Position(), engine::Vector3(5, 0, 0));
    EXPECT_EQ(avatar.Bone("upperArm_L")->LocalRotation(), arm);

    std::string kept = QuveloStickerImage::GetCachePath(avatar, "wink");
    // With the artwork gone, the same pixels can only come from the kept file.
    std::filesystem::rename(path, path + ".away");
    EXPECT_EQ(Show(path).texture->Content().pixels, made.pixels);
    // A damaged file is made anew.
    std::filesystem::rename(path + ".away", path);
    EXPECT_TRUE(engine::Files::Write(kept, "broken"));
    EXPECT_EQ(Show(path).texture->Content().pixels, made.pixels);
    // A kept picture belongs to one state of the avatar; another timestamp makes it count as
    // missing.
    avatar.Metadata.timestamp = 7;
    EXPECT_FALSE(QuveloStickerImage::HasCache(avatar, "wink"));
}

TEST_F(QuveloStickerImageTest, ShowsTheLastOneThatWasAskedFor) {
    std::string path = SaveSticker();
    QuveloStickerImage& image = Show(path);
    image.id = "other";
    image.url = "/nothing.png";
    world.Step();
    // One step is enough to drop the old picture, even though the new address leads nowhere.
    EXPECT_FALSE(image.texture);
    image.url = path;
    world.Step();
    // The step before has begun a load; its late answer must not show up once the address is
    // empty.
    image.url = "";
    world.Run(1);
    EXPECT_FALSE(image.texture);
}

}  // namespace
