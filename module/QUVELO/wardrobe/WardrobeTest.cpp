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
        {Hair, {"HAR_00", "HAR_01", "HAR_02", "HAR_03", "HAR_04"}},
        {ClothesTop, {"TOP_00", "TOP_01", "TOP_02", "TOP_03", "TOP_04"}},
        {ClothesBottom, {"BTM_00", "BTM_01", "BTM_02", "BTM_03"}},
        {ClothesDress, {"DRS_00", "DRS_01"}},
        {ClothesShoes, {"SHO_00", "SHO_01", "SHO_02"}},
        {ClothesGlasses, {"GLS_00"}},
        {AccessoryHeadwear, {"HAT_00"}},
        {AccessoryBag, {"BAG_00"}},
        {AccessoryEarring, {"EAR_00"}},
        {EyeLens, {"LENS_00", "LENS_01", "LENS_02"}},
        {Eyebrow, {"EYEBROW_00_2", "EYEBROW_01"}},
        {Lips, {"LIP_00", "LIP_01"}},
        {Blusher, {"BLUSH_00", "BLUSH_01"}},
        {EyeShadow, {"EYESHADOW_00"}},
        {EyeLiner, {"EYELINE_00"}},
        {Freckles, {"FRECKLES_00"}},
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
    EXPECT_TRUE(avatar.Bone("hairAll")->Child("hair1_physics_4_25_12/hair1_end"));
}

}  // namespace
