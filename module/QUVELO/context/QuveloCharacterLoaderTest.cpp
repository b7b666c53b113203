/*
 * Runs the loaders from start to loaded avatar, with prepared answers in place of the web service.
 * The fixture's Load adds a loader, applies the setup and steps the world until it reports that it
 * is initialized. The tests cover a user found by hash code, an answer without a description, and
 * fields that are changed afterwards.
 */
#include "module/QUVELO/context/QuveloCharacterLoader.h"

#include <gtest/gtest.h>

#include "engine/assets/Resources.h"
#include "engine/testing/TestWorld.h"
#include "module/QUVELO.API/QuveloService.h"
#include "module/QUVELO/context/QuveloBakedContext.h"

namespace {

using namespace Quvelo;
using engine::SceneObject;
using enum QuveloPropertyFlag;

struct QuveloCharacterLoaderTest : testing::Test {
    engine::TestWorld world;

    template <typename Loader>
    Loader& Load(const std::function<void(Loader&)>& setup) {
        // The setup fills in the fields as the loader is added, which comes before its first frame
        // and thus before Initialize reads them.
        auto& loader = world.Create("Stage").Add<Loader>(setup);
        EXPECT_TRUE(world.RunUntil([&] { return loader.IsInitialized(); }, 60));
        return loader;
    }
};

TEST_F(QuveloCharacterLoaderTest, ShowsAUserByHashCode) {
    QuveloService::hosts().API = "https://api.test";
    // Braces in a name are only letters.
    std::string character = R"({"Name":"{}}{","BlendShapes":[{"name":"facelong","value":1}]})";
    // The slash of "a/b" has to arrive as %2F, or it would split the path.
    world.http.Answer("https://api.test/user/a%2Fb?",
                      R"({"isSuccess":true,"character":)" + character + R"(,"other":{}})");
    auto& loader = Load<QuveloCharacterHashLoader>([](auto& made) {
        made.HashKey = "a/b";
        made.baked = true;
    });
    // The name came through whole, so its unpaired braces didn't end the character early.
    EXPECT_EQ(loader.Context->Metadata.Name, "{}}{");
    EXPECT_EQ(loader.Context->Metadata.BlendShapes[0].value, 1);
    EXPECT_TRUE(loader.Context->CombinedRenderer() != loader.Context->Renderer());
    // Inplace is off, so the avatar has an object of its own.
    EXPECT_EQ(loader.Context->Object().name, "Quvelo Context");
}

TEST_F(QuveloCharacterLoaderTest, WithoutADescriptionItIsTheUsualAvatar) {
    QuveloService::hosts().API = "https://api.test";
    // A refused request counts as no description and not as a failure, so the loader still
    // finishes.
    world.http.Answer("https://api.test/user/x?", R"({"isSuccess":false})");
    auto& loader = Load<QuveloCharacterHashLoader>([](auto& made) {
        made.HashKey = "x";
        made.Inplace = true;
    });
    EXPECT_EQ(&loader.Context->Object(), &loader.Object());
    EXPECT_EQ(loader.Context->Metadata.GetColor(Skin), QuveloMetadata::Default().GetColor(Skin));
    EXPECT_FALSE(loader.Context->IsContentLoading());
}

TEST_F(QuveloCharacterLoaderTest, FollowsWhatIsTriedOn) {
    auto provider = engine::Make<QuveloCustomMetadataProvider>();
    provider->DefaultMetadata = R"({"Name":"Provided"})";
    // One deformation from the provider. The loader's own text is empty and therefore leaves it
    // alone.
    provider->Deformations = R"([{"name":"hips","positionY":1}])";
    auto hair = engine::Resources::Load<engine::Template>("quvelo/HAR_00");
    // The asset's name becomes part of its key in the cache.
    hair->name = "Wig";
    auto& loader = Load<QuveloCharacterCustomLoader>([&](auto& made) {
        made.metadataProvider = provider;
        made.allProperties = {{.flag = Hair, .asset = hair, .color = {1, 0, 0, 1}}};
    });
    QuveloMetadata& description = loader.Context->Metadata;
    EXPECT_EQ(description.Name, "Provided");
    EXPECT_EQ(description.Deformations.size(), 1U);
    // The property isn't active yet, so neither its hair nor its colour has reached the
    // description.
    EXPECT_EQ(description.Get(Hair), "");

    loader.allProperties[0].active = true;
    loader.deformations = "[]";
    // One step is enough for the watches to notice both changes.
    world.Step();
    // '$', then the name of the flag, then that of the asset.
    EXPECT_EQ(description.Get(Hair), "$HairWig");
    EXPECT_EQ(description.GetColor(Hair), (engine::Color{1, 0, 0, 1}));
    // "[]" is a list without items and replaces the provider's single one.
    EXPECT_TRUE(description.Deformations.empty());
    EXPECT_TRUE(world.RunUntil([&] { return !loader.Context->IsContentLoading(); }, 60));
    EXPECT_TRUE(loader.Context->GetWearable(Hair));

    // The property stays active without an asset, which takes the hair off and its entry out of
    // the cache.
    loader.allProperties[0].asset = nullptr;
    world.Step();
    EXPECT_EQ(description.Get(Hair), "");
    EXPECT_FALSE(QuveloAssetCache::Contains("HairWig"));
}

}  // namespace
