/*
 * Checks how an avatar's description is written, read, changed and merged, and the tables of flags
 * and shape names it rests on. The tests of changes share a pattern: set up a description, call
 * Update so that nothing counts as changed, make one change, then look at values and dirty flags.
 * Only the test of exclusions needs a scene, for which it builds small templates instead of
 * loading any.
 */
#include "module/QUVELO/description/QuveloMetadata.h"

#include <gtest/gtest.h>

#include "engine/base/Json.h"
#include "engine/testing/TestWorld.h"
#include "module/QUVELO/description/QuveloBlendShapeNames.h"
#include "module/QUVELO/description/QuveloMetadataExtensions.h"

namespace {

using namespace Quvelo;
using enum QuveloPropertyFlag;
using Item = QuveloMetadata::DeformationItem;
using Flags = std::vector<QuveloPropertyFlag>;

TEST(QuveloMetadata, TravelsAsJson) {
    QuveloMetadata avatar;
    avatar.characterId = "7";
    // The quote inside the value checks that the writer escapes it and the reader takes it back.
    avatar.Set(Hair, "@HAIR_\"1");
    avatar.BlendShapes[0].value = 0.25F;
    avatar.SetDeformations({{.name = "hips", .positionY = 0.1F}});
    engine::Json json = *engine::Json::Parse(avatar.ToJSON());
    EXPECT_EQ(json.Size(), 8U);
    EXPECT_EQ(json["Properties"].Size(), 60U);
    EXPECT_EQ(json["Properties"][0].Write(), R"({"name":"None","value":"","color":"FFFFFF"})");
    EXPECT_EQ(json["BlendShapes"].Size(), 121U);
    EXPECT_EQ(json["BlendShapes"][0].Write(), R"({"name":"facelong","value":0.25})");

    QuveloMetadata read = *QuveloMetadata::Parse(avatar.ToJSON());
    // Parse leaves characterId empty even for text made from an avatar that has one, so it is set
    // again by hand before the two texts are compared.
    EXPECT_EQ(read.characterId, "");
    read.characterId = "7";
    EXPECT_EQ(read.ToJSON(), avatar.ToJSON());
    EXPECT_EQ(avatar.Clone().ToJSON(), avatar.ToJSON());
}

// Reading is lenient about what is in the text, but strict about its outer form. Property names
// match in any letter case and an unknown one, here "Wings", is passed over, while "FaceLong"
// finds no shape because those names must match exactly.
TEST(QuveloMetadata, TakesWhatOthersWrite) {
    auto read = QuveloMetadata::Parse(
        R"({"Name":"Mia","Properties":[{"name":"hair","value":"@A"},{"name":"Wings","value":"@B"}],
            "BlendShapes":[{"name":"FaceLong","value":1},{"name":"faceshort","value":0.5}]})");
    ASSERT_TRUE(read);
    EXPECT_EQ(read->Get(Hair), "@A");
    EXPECT_EQ(read->GetColor(Hair), (engine::Color{1, 1, 1, 1}));
    // A list of properties that is given but lacks one leaves it empty. The default floor,
    // expected a few lines below, comes only when the text has no such list at all.
    EXPECT_EQ(read->Get(RoomFloor), "");
    EXPECT_EQ(read->BlendShapes[0].value, 0);
    EXPECT_EQ(read->BlendShapes[1].value, 0.5F);
    EXPECT_EQ(QuveloMetadata::Parse(R"({"Name":"Mia"})")->Get(RoomFloor), "@F_WELCOME_1");
    // Empty text counts as the default avatar, whereas an array or a bare word gives none.
    EXPECT_EQ(QuveloMetadata::Parse("")->Get(Lips), "@LIP_00");
    EXPECT_FALSE(QuveloMetadata::Parse("[1]"));
    EXPECT_FALSE(QuveloMetadata::Parse("hello"));

    // The prefix is cut off, the name put in small letters and the percentage divided by 100, so
    // 50 becomes 0.5. The item with zero and the one with another prefix are both dropped.
    auto items = QuveloMetadata::BlendShapeItem::ParseItems(
        R"({"quvelo.JawOpen":50,"quvelo.eyeBlinkLeft":0,"other.x":9})");
    ASSERT_EQ(items.size(), 1U);
    EXPECT_EQ(items[0].name, "jawopen");
    EXPECT_EQ(items[0].value, 0.5F);
    // What isn't an object, here the 5, is skipped, and a scale that isn't given stays 1 rather
    // than 0.
    auto bones = Item::Parse(R"([{"name":"hips","positionY":2},5])");
    ASSERT_EQ(bones.size(), 1U);
    EXPECT_EQ(bones[0].scaleX, 1);
    EXPECT_TRUE(Item::Parse(R"({"name":"hips"})").empty());
}

TEST(QuveloMetadata, ADressTakesThePlaceOfTopAndBottom) {
    QuveloMetadata avatar;
    // A new description already counts as changed where it differs from a bare one, which would
    // spoil the list of dirty flags expected below.
    avatar.Update();
    avatar.Set(ClothesTop, "@T");
    avatar.Set(ClothesBottom, "@B");
    avatar.Set(ClothesDress, "@D");
    // Top and bottom are in the list because they were changed and then cleared; the order is that
    // of the enum, not that of the calls.
    EXPECT_EQ(avatar.GetDirtyFlags(), (Flags{ClothesTop, ClothesBottom, ClothesDress}));
    EXPECT_EQ(avatar.Get(ClothesTop) + avatar.Get(ClothesBottom), "");
    avatar.Set(ClothesTop, "@T");
    EXPECT_EQ(avatar.Get(ClothesDress), "");

    avatar.Set(EyeLens, "@L");
    EXPECT_EQ(avatar.GetColor(EyeLens).a, 0);
    avatar.Update();
    // Setting the value it already has marks nothing.
    avatar.Set(EyeLens, "@L");
    EXPECT_FALSE(avatar.hasDirty());
    avatar.SetFloat(Eye, 0.5F);
    EXPECT_EQ(avatar.Get(Eye), "0.50000");
    // Each channel becomes two hex digits, alpha last: 0.5 * 255 is 127.5, which rounds to 128, or
    // 80.
    avatar.SetColor(Eye, {1, 0.5F, 0, 1});
    EXPECT_EQ(avatar.GetProperty(Eye).color, "FF8000FF");
}

// With `overrideOnly`, a source says something only through the entries it holds. This part has
// one property, no shapes and one bone, so hair, shapes and spine must stay as they are, and hair
// must not even count as changed. The top still pushes out the dress, as it does with Set.
TEST(QuveloMetadata, Merges) {
    QuveloMetadata part;
    part.Properties = {{"ClothesTop", "@T", "FFFFFF"}};
    part.BlendShapes.clear();
    part.Deformations = {{.name = "hips", .positionX = 1}};
    QuveloMetadata avatar;
    avatar.Set(ClothesDress, "@D");
    avatar.Set(Hair, "@H");
    avatar.BlendShapes[3].value = 1;
    avatar.SetDeformations({{.name = "hips"}, {.name = "spine"}});
    avatar.Update();
    avatar.Apply(part, true);
    EXPECT_EQ(avatar.Get(ClothesTop), "@T");
    EXPECT_EQ(avatar.Get(ClothesDress), "");
    EXPECT_EQ(avatar.Get(Hair), "@H");
    EXPECT_FALSE(avatar.IsDirty(Hair));
    EXPECT_EQ(avatar.BlendShapes[3].value, 1);
    EXPECT_EQ(avatar.Deformations[0].positionX, 1);
    EXPECT_EQ(avatar.Deformations[1].name, "spine");
    // Merged by name like the others, "clear" would make a third item beside hips and spine; as
    // the first item it must leave only two.
    part.Deformations.insert(part.Deformations.begin(), {.name = "clear"});
    avatar.Apply(part, true);
    EXPECT_EQ(avatar.Deformations.size(), 2U);

    // A dress alone takes top and bottom off.
    part.Properties = {{"ClothesDress", "@D", "FFFFFF"}};
    avatar.Set(ClothesBottom, "@B");
    avatar.Apply(part, true);
    EXPECT_EQ(avatar.Get(ClothesTop) + avatar.Get(ClothesBottom), "");
    EXPECT_EQ(avatar.Get(ClothesDress), "@D");

    EXPECT_FALSE(avatar.RestoreLastMetadata());
    avatar.SaveLastMetadata();
    std::string saved = avatar.ToJSON();
    // Without `overrideOnly` the source's empty values count too, so the hair comes off and the
    // shape goes back to 0.
    avatar.Apply(QuveloMetadata());
    EXPECT_EQ(avatar.Get(Hair), "");
    EXPECT_EQ(avatar.BlendShapes[3].value, 0);
    EXPECT_TRUE(avatar.RestoreLastMetadata());
    EXPECT_EQ(avatar.ToJSON(), saved);
}

// Until it is asked for, the items come back untouched. Afterwards the root becomes an identity
// and its scale is multiplied into the hips: 1.5 * 2 is 3.
TEST(QuveloMetadata, TheRootMayStayWhereItIs) {
    QuveloMetadata avatar;
    std::vector<Item> items{{.name = "@", .positionX = 1, .positionY = 2, .positionZ = 3},
                            {.name = "hips", .scaleX = 1.5F}};
    items[0].scaleX = 2;
    EXPECT_EQ(avatar.ApplyIgnoreRootTransform(items), items);
    avatar.IgnoreDeformationsRootTransform();
    auto moved = avatar.ApplyIgnoreRootTransform(items);
    EXPECT_TRUE(moved[0].IsIdentity());
    EXPECT_EQ(moved[1].scaleX, 3);
    // With no hips in the list, an item for them is made and comes first. The root's height of 2
    // isn't carried over to it.
    moved = avatar.ApplyIgnoreRootTransform({items[0]});
    EXPECT_EQ(moved[0].name, "hips");
    EXPECT_EQ(moved[0].positionY, 0);
}

// An object named "exclude_" and a flag, in any letter case, says what can't be worn with that
// asset. Which of the two comes off depends on which has changed since Update: first the hair is
// new and the old hat goes, then the hat is new and the hair goes.
TEST(QuveloMetadata, WhatIsNewStaysOn) {
    // Declared before the avatar, so that it is destroyed after the avatar and the templates held
    // in it.
    engine::TestWorld world;
    auto load = [](const char* name) {
        auto& root = engine::SceneObject::Create("Cloth");
        engine::SceneObject::Create(name, root);
        return QuveloAssetRequest::RequestResult{.asset = engine::Make<engine::Template>(root)};
    };
    QuveloMetadata avatar;
    avatar.Set(AccessoryHeadwear, "@HAT");
    avatar.Set(Hair, "@HAIR");
    avatar.Update();
    avatar.loadedAssets[AccessoryHeadwear] = load("EXCLUDE_hair");
    avatar.Set(Hair, "@OTHER");
    avatar.UpdateExcludeProperties();
    EXPECT_EQ(avatar.Get(AccessoryHeadwear), "");
    avatar.Update();
    avatar.Set(AccessoryHeadwear, "@HAT");
    avatar.loadedAssets[AccessoryHeadwear] = load("exclude_Hair");
    avatar.UpdateExcludeProperties();
    EXPECT_EQ(avatar.Get(Hair), "");
    EXPECT_EQ(avatar.Get(AccessoryHeadwear), "@HAT");
}

TEST(QuveloPropertyFlags, KnowTheirKind) {
    using AssetType = QuveloAssetRequest::AssetType;
    const Flags& editable = QuveloPropertyFlags::Editable();
    // Ten of the 60 flags have no row in the table, Beard among them.
    EXPECT_EQ(editable.size(), 50U);
    EXPECT_EQ(editable.front(), Skin);
    EXPECT_EQ(editable.back(), AccessoryEffect);
    EXPECT_FALSE(QuveloPropertyFlags::Attribute(Beard));
    const std::pair<QuveloPropertyFlag, AssetType> kinds[] = {{Eye, AssetType::Bytes},
                                                              {EyeLens, AssetType::Eye},
                                                              {Hair, AssetType::ObjectTemplate},
                                                              {RoomFloor, AssetType::Texture},
                                                              {Lips, AssetType::TextureWithRect},
                                                              {Skin, AssetType::Texture}};
    for (const auto& [flag, kind] : kinds) {
        EXPECT_EQ(QuveloPropertyFlags::Attribute(flag)->AssetType(), kind);
    }
    // Found by customizer alone: Hair belongs to no group, the other two to the accessories.
    EXPECT_EQ(QuveloPropertyFlags::With(QuveloCustomizerFlag::Headwear),
              (Flags{Hair, AccessoryEarring, AccessoryHeadwear}));
}

TEST(QuveloMetadataExtensions, MakeupIsWhatLiesOnTheSkin) {
    const Flags& makeup = QuveloMetadataExtensions::MakeupProperties();
    // The table has 18 flags in the makeup group, and EyeLash is left out.
    EXPECT_EQ(makeup.size(), 17U);
    EXPECT_EQ(makeup.front(), Skin);
    EXPECT_EQ(makeup.back(), WrinkleMongo);
    QuveloMetadata avatar;
    avatar.Update();
    avatar.Set(Hair, "@OTHER");
    EXPECT_FALSE(QuveloMetadataExtensions::HasMakeupDirty(avatar));
    // A new colour is enough; the value needn't change.
    avatar.SetColor(Lips, "FF0000");
    EXPECT_TRUE(QuveloMetadataExtensions::HasMakeupDirty(avatar));
}

TEST(QuveloBlendShapeNames, FindShapesByTheirUse) {
    using Names = QuveloBlendShapeNames;
    EXPECT_EQ(Names::Parse("jawopen"), QuveloBlendShapes::JawOpen);
    // Parse wants the exact small-letter name, while the map of expressions below has its keys in
    // mixed case.
    EXPECT_EQ(Names::Parse("jawOpen"), QuveloBlendShapes::Unknown);
    EXPECT_EQ(Names::FacialExpressionsMap().at("eyeBlinkLeft"), QuveloBlendShapes::EyeBlinkLeft);
    EXPECT_EQ(Names::FacialExpressionsMap().size(), 59U);
    const std::pair<Names::Range, size_t> sizes[] = {
        {Names::FacialExpressions, 59}, {Names::FacialExtraExpressions, 21},
        {Names::BlendShapeCombos, 42},  {Names::Deformations, 121},
        {Names::FaceDeformations, 26},  {Names::EyeDeformations, 31},
        {Names::NoseDeformations, 24},  {Names::MouthDeformations, 30}};
    // The ranges for face, eyes, nose and mouth add up to 111, so they can't cover all 121
    // deformations.
    for (const auto& [range, size] : sizes) EXPECT_EQ(range.Size(), size);
}

}  // namespace
