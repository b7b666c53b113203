#include <gtest/gtest.h>

#include "engine/testing/TestWorld.h"
#include "module/QUVELO/context/QuveloContext.h"

namespace {

using namespace Quvelo;
using enum QuveloPropertyFlag;

struct Shelf {
    QuveloPropertyFlag flag;
    std::vector<const char*> things;
};

TEST(Wardrobe, EverythingThatComesWithTheApplicationCanBeWorn) {
    engine::TestWorld world;
    QuveloContext& avatar = QuveloContext::Create(nullptr, QuveloMetadata::CreateDefault(),
                                                  QuveloContext::TextureQuality::VeryFast);
    // So that it keeps its make-up.
    avatar.editMode = true;
    const Shelf shelves[] = {
        {Hair,
         {"HAR_00", "HAR_01", "HAR_02", "HAR_03", "HAR_04", "HAR_05", "HAR_06", "HAR_07", "HAR_08",
          "HAR_09"}},
        {ClothesTop,
         {"TOP_00", "TOP_01", "TOP_02", "TOP_03", "TOP_04", "TOP_05", "TOP_06", "TOP_07"}},
        {ClothesBottom, {"BTM_00", "BTM_01", "BTM_02", "BTM_03", "BTM_04", "BTM_05"}},
        {ClothesDress, {"DRS_00", "DRS_01"}},
        {ClothesShoes, {"SHO_00", "SHO_01", "SHO_02", "SHO_03"}},
        {ClothesGlasses, {"GLS_00"}},
        {AccessoryHeadwear, {"HAT_00", "HAT_01", "HAT_02"}},
        {AccessoryBag, {"BAG_00"}},
        {AccessoryEarring, {"EAR_00"}},
        {EyeLens, {"LENS_00", "LENS_01", "LENS_02"}},
        {Eyebrow, {"EYEBROW_00_2", "EYEBROW_01"}},
        {Lips, {"LIP_00", "LIP_01"}},
        {Blusher, {"BLUSH_00", "BLUSH_01"}},
        {EyeShadow, {"EYESHADOW_00"}},
        {EyeLiner, {"EYELINE_00"}},
        {Freckles, {"FRECKLES_00"}},
        {FaceHair, {"FACEHAIR_00", "FACEHAIR_01"}},
    };
    for (const Shelf& shelf : shelves) {
        for (const std::string thing : shelf.things) {
            avatar.Metadata.Set(shelf.flag, "@" + thing);
            ASSERT_TRUE(world.RunUntil([&avatar] { return !avatar.IsContentLoading(); }, 60));
            EXPECT_TRUE(avatar.Metadata.loadedAssets[shelf.flag]) << thing;
        }
    }
    // The same in a bundle, as a service sends it.
    avatar.Metadata.Set(ClothesTop, "#wardrobe/TOP_02");
    ASSERT_TRUE(world.RunUntil([&avatar] { return !avatar.IsContentLoading(); }, 60));
    ASSERT_TRUE(avatar.GetWearable(ClothesTop));
    EXPECT_EQ(avatar.GetWearable(ClothesTop)->Owner()->name, "TOP_02");
    EXPECT_TRUE(avatar.GetWearable(ClothesTop)->WearableRenderer()->materials[0]->Texture());
    // Long hair swings on bones of its own, and all else hangs on the body's.
    avatar.Metadata.Set(Hair, "@HAR_01");
    ASSERT_TRUE(world.RunUntil([&avatar] { return !avatar.IsContentLoading(); }, 60));
    EXPECT_TRUE(avatar.Bone("hairAll")->Child("hair1_physics_4_25_12_18/hair1_end"));
}

TEST(Wardrobe, HairUnderAHatIsNotDrawn) {
    engine::TestWorld world;
    QuveloContext& avatar = QuveloContext::Create(nullptr, QuveloMetadata::CreateDefault(),
                                                  QuveloContext::TextureQuality::VeryFast);
    auto hides = [&](const char* hat, const char* hair) {
        avatar.Metadata.Set(AccessoryHeadwear, hat);
        avatar.Metadata.Set(Hair, hair);
        EXPECT_TRUE(world.RunUntil([&avatar] { return !avatar.IsContentLoading(); }, 60));
        return avatar.GetWearable(Hair)->WearableRenderer()->materials[0]->Number("_Hat") > 0;
    };
    EXPECT_FALSE(hides("", "@HAR_03"));
    EXPECT_TRUE(hides("@HAT_00", "@HAR_03"));
    // Whatever is chosen first.
    EXPECT_TRUE(hides("@HAT_00", "@HAR_01"));
    EXPECT_FALSE(hides("", "@HAR_01"));
}

}  // namespace
