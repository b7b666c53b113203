/*
 * Runs the requests in a test world whose web answers can be set, held back and released one by
 * one. The fixture empties every property and disables those with a default of their own, so that
 * each test asks only for what it names. Constructing `AssetPrepareRequests` starts the loading;
 * the tests then let time pass and look at the counters of the requests and at what has arrived in
 * the description.
 */
#include "module/QUVELO/wardrobe/AssetPrepareRequests.h"

#include <gtest/gtest.h>

#include "engine/device/Device.h"
#include "engine/graphics/Light.h"
#include "engine/scene/Edits.h"
#include "engine/scene/Template.h"
#include "engine/testing/TestWorld.h"
#include "module/QUVELO.API/QuveloService.h"

namespace {

using namespace Quvelo;
using enum QuveloPropertyFlag;
using State = QuveloMetadata::AssetPrepareState;

struct AssetPrepareRequestsTest : testing::Test {
    AssetPrepareRequestsTest() {
        QuveloService::hosts().Asset = "https://assets.test";
        auto loading = QuveloBaseModel::Load();
        // The base model has to be there first, because each test hands it to the requests by
        // reference.
        EXPECT_TRUE(world.RunUntil([&] { return loading.Ready(); }));
        model = *loading.Get();
        // Everything starts empty and dirty, so the requests go through all properties that aren't
        // disabled.
        for (QuveloPropertyFlag flag : QuveloPropertyFlags::All()) description.Set(flag, "");
        description.SetAllDirty();
        // These are asked for when they are empty.
        for (QuveloPropertyFlag flag : {Eyebrow, Lips, EyeLiner, RoomFloor, RoomWallpaper}) {
            options.disableProperties[flag] = true;
        }
    }
    // The name of the template's root object tells which cloth it is; "" means that no template is
    // there.
    std::string Worn(QuveloPropertyFlag flag) {
        auto cloth = description.loadedAssets[flag].Get<engine::Template>();
        return cloth ? cloth->Root().name : "";
    }

    engine::TestWorld world;
    QuveloMetadata description;
    const QuveloBaseModel* model = nullptr;
    AssetPrepareOptions options;
};

TEST_F(AssetPrepareRequestsTest, FillsWhatIsMissing) {
    // Written straight into the property. It is no path, so the top must end as the model's
    // default.
    description.Properties[size_t(ClothesTop)].value = "?broken#";
    options.disableProperties[Eyebrow] = false;
    world.http.Answer("https://assets.test", engine::HttpResponse{.status = 404, .error = "none"});
    AssetPrepareRequests requests(description, *model, options);
    // Only the eyebrow has a default to load. Empty hair has none and is ready at once, and the
    // disabled lips aren't touched.
    EXPECT_EQ(requests.Count(), 1);
    EXPECT_EQ(description.Get(Eyebrow), "@EYEBROW_00_2");
    EXPECT_EQ(Worn(ClothesTop), "TOP_00");
    EXPECT_EQ(Worn(ClothesBottom), "BTM_00");
    EXPECT_EQ(description.assetStates[Hair], State::Ready);
    EXPECT_EQ(description.assetStates[Lips], State::NotYet);
    EXPECT_TRUE(world.RunUntil([&] { return !requests.Waiting(); }));
}

TEST_F(AssetPrepareRequestsTest, WhatTakesTooLongIsReplaced) {
    description.Set(ClothesDress, "dress#");
    description.Set(Hair, "hair#");
    // No answer gets through, so only the timers can end the waiting.
    world.http.Hold();
    AssetPrepareRequests requests(description, *model, options);
    EXPECT_EQ(requests.Count(), 2);
    // Patience and timeout are both 30 s by default: after 29 s two things are awaited, after 31 s
    // none. The missing dress has then become a top and a bottom.
    world.Run(29);
    EXPECT_TRUE(requests.Waiting());
    world.Run(2);
    EXPECT_FALSE(requests.Waiting());
    EXPECT_EQ(Worn(ClothesTop), "TOP_00");
    EXPECT_EQ(Worn(ClothesBottom), "BTM_00");
}

TEST_F(AssetPrepareRequestsTest, WhatIsLateHoldsUpOthersOnlyOnce) {
    description.Set(Skin, "slow#");
    options.patience = 1;
    world.http.Hold();
    AssetPrepareRequests requests(description, *model, options);
    // It may come at any moment.
    world.Run(2.5);
    EXPECT_TRUE(requests.IsHolding());
    world.Run(1);
    EXPECT_FALSE(requests.IsHolding());
    // Other make-up has come, so all of it is asked for.
    options.patience = 30;
    description.SetDirtyFlags({Skin});
    requests.Prepare(options);
    // With a patience of 30 a request made anew would hold the avatar for half a minute. It
    // doesn't, because it takes over that its forerunner was replaced.
    world.Run(0.1);
    EXPECT_FALSE(requests.IsHolding());
    EXPECT_TRUE(requests.Waiting());
}

TEST_F(AssetPrepareRequestsTest, NobodyIsSeenInAStandInForAMomentWhileTheirThingsArrive) {
    auto png = engine::EncodePng(engine::Image(4, 4));
    world.http.Answer("https://assets.test", std::string(png.begin(), png.end()));
    world.http.Hold();
    // Each gets a path of its own, so there are four answers to release one after the other.
    for (QuveloPropertyFlag flag : {Skin, EyeShadow, Freckles, Blusher})
        description.Set(flag, std::to_string(int(flag)) + "#");
    options.patience = 1;
    AssetPrepareRequests requests(description, *model, options);
    world.Run(0.9);
    for (size_t thing : {0, 1, 2}) {
        world.http.Release(thing);
        world.Settle();
        // Shorter than the pause of 1.5 s. The things come at about 0.9, 2.1 and 3.3 s, and each
        // look falls 1.2 s later, when the next may still follow.
        world.Run(1.2);
        EXPECT_TRUE(requests.IsHolding()) << thing;
    }
    // The last one never comes.
    world.Run(0.8);
    // About 5.3 s have passed, two since the third thing came. The pause has ended the hold,
    // before the limit of six seconds could.
    EXPECT_FALSE(requests.IsHolding());
}

TEST_F(AssetPrepareRequestsTest, WhatCouldntBeHadComesAsSoonAsItCan) {
    // A broken connection is a failure that may pass, unlike the answer 404 further down.
    engine::HttpResponse cut{.failure = engine::HttpResponse::Failure::Connection, .error = "cut"};
    world.http.Answer("https://assets.test", cut);
    description.Set(Hair, "@SOMEBODYS");
    description.Set(Skin, "@TANNED");
    AssetPrepareRequests requests(description, *model, options);
    EXPECT_TRUE(world.RunUntil([&] { return !requests.IsHolding(); }));
    EXPECT_EQ(Worn(Hair), "HAR_00");
    EXPECT_TRUE(requests.IsIncomplete());
    // Called before the skin arrives, so that the dirty mark checked at the end belongs to that
    // arrival.
    description.Update();

    // It is asked for again, less and less often, and at once with a new connection.
    size_t asked = world.http.Requests().size();
    engine::Device::Now().network = engine::Network::None;
    world.Run(60);
    // Two things are asked for again, so 6 to 12 requests in a minute are about three to six for
    // each.
    EXPECT_GE(world.http.Requests().size(), asked + 6);
    EXPECT_LE(world.http.Requests().size(), asked + 12);
    world.http.Answer("https://assets.test", {.status = 200, .headers = {{"X-Asset-Id", "tan"}}});
    auto png = engine::EncodePng(engine::Image(4, 4));
    world.http.Answer("https://assets.test/assets/tan", std::string(png.begin(), png.end()));
    // For the hair the host now has a definite answer, which must end the asking instead of
    // prolonging it.
    world.http.Answer("https://assets.test/assets/2019/SOMEBODYS",
                      {.status = 404, .failure = engine::HttpResponse::Failure::Status});
    // Half a second is all the new network gets, so the requests can't have waited for a long
    // pause to end.
    engine::Device::Now().network = engine::Network::Mobile;
    world.Run(0.5);
    world.Settle();
    world.Step();
    EXPECT_EQ(description.assetStates[Skin], State::Ready);
    EXPECT_TRUE(description.loadedAssets[Skin]);
    EXPECT_TRUE(description.IsDirty(Skin));
    // There is none: that is an answer, too.
    EXPECT_EQ(Worn(Hair), "");
    EXPECT_FALSE(requests.IsIncomplete());
}

TEST_F(AssetPrepareRequestsTest, AnAnswerForWhatIsNoLongerWornIsDropped) {
    description.Set(Skin, "skin#");
    auto png = engine::EncodePng(engine::Image(4, 4));
    world.http.Answer("https://assets.test", std::string(png.begin(), png.end()));
    AssetPrepareRequests requests(description, *model, options);
    // The request still bears the old path and is no longer current. It stops counting at once,
    // and its answer must not reach the new value.
    description.Set(Skin, "other#");
    EXPECT_TRUE(world.RunUntil([&] { return !requests.Waiting(); }));
    EXPECT_EQ(description.assetStates[Skin], State::NotYet);
    options.textureQuality = TextureQuality::Fast;
    AssetPrepareRequests again(description, *model, options);
    EXPECT_TRUE(world.RunUntil([&] { return !again.Waiting(); }));
    // `Fast` asks for the half texture: the picture is 4 wide, so 2 are left.
    EXPECT_EQ(description.loadedAssets[Skin].Get<engine::Texture>()->Width(), 2);
}

TEST_F(AssetPrepareRequestsTest, OthersCannotNameFilesAndForeignHosts) {
    for (const char* path : {"/etc/passwd", "#../x", "https://evil.test/x.png",
                             "http://assets.test/x.png", "https://evil.test/x#hat"}) {
        description.Set(Skin, path);
        // The refusal is there at once, so the constructor has already dealt with it and no frame
        // has to run.
        EXPECT_FALSE(AssetPrepareRequests(description, *model, options).Waiting()) << path;
        EXPECT_EQ(description.assetStates[Skin], State::Ready);
    }
    // The same file path is now asked for without the check, and the request stays open.
    options.anySource = true;
    description.Set(Skin, "/etc/passwd");
    EXPECT_TRUE(AssetPrepareRequests(description, *model, options).Waiting());
}

/// Otherwise a popup opens below somebody's avatar, and a screen's sun lights the scene.
TEST_F(AssetPrepareRequestsTest, OthersWearOnlyWhatIsMadeToBeWorn) {
    auto wear = [&](const char* path) {
        // "$lamp" is worn twice below; the empty value in between makes the second time a change
        // too.
        description.Set(Hair, "");
        description.Set(Hair, path);
        AssetPrepareRequests requests(description, *model, options);
        EXPECT_TRUE(world.RunUntil([&] { return !requests.Waiting(); }));
        return Worn(Hair);
    };
    // Both lie outside the "quvelo/" folder, so their paths are refused before anything is loaded.
    EXPECT_EQ(wear("popup/FullScreenBox"), "");
    EXPECT_EQ(wear("home/Home"), "");
    EXPECT_EQ(wear("quvelo/HAR_01"), "HAR_01");
    // Also while somebody edits templates.
    engine::Edits::Begin();
    EXPECT_EQ(wear("quvelo/HAR_02"), "HAR_02");

    engine::SceneObject& lamp = world.Create("Lamp");
    // A light isn't among the components that clothes may have, so the lamp is worn only with
    // `anySource`.
    lamp.Add<engine::Light>();
    QuveloAssetCache::Set("lamp", engine::Make<engine::Template>(lamp));
    EXPECT_EQ(wear("$lamp"), "");
    options.anySource = true;
    EXPECT_EQ(wear("$lamp"), "Lamp");
}

}  // namespace
