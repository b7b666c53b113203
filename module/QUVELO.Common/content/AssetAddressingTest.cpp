/*
 * Tests loading by key, downloads, updates, scenes and the object pool in a test world whose HTTP
 * answers are set by hand. The fixture builds three bundles with their keys, and a test may add
 * more before Begin publishes the lists and initializes AssetAddressing. From there a test starts
 * an operation and steps the world until its answer is there. Several tests replace answers, hold
 * requests back or set the disk room to force a failure, then compare errors, sizes or the number
 * of requests.
 */
#include "module/QUVELO.Common/content/AssetAddressing.h"

#include <thread>

#include "engine/assets/BundleCache.h"
#include "engine/assets/Resources.h"
#include "engine/base/DiskRoom.h"
#include "engine/base/Files.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/Model.h"
#include "engine/net/HttpListener.h"
#include "module/QUVELO.Common/content/ContentTest.h"
#include "module/QUVELO.Common/content/ObjectPool.h"

namespace {

using engine::Bundle;
using engine::SceneObject;
using engine::Texture;

/// Three bundles: "hat" needs "colors"; "arena" is a scene.
class AssetAddressingTest : public ContentTest {
protected:
    // The label World covers hats and arena, and Shop covers colors and hats; the tests with
    // labels count on this overlap. The material felt names its texture in another bundle,
    // "colors/red", which is why hats lists colors as a dependency.
    AssetAddressingTest() {
        engine::BundleWriter colors;
        colors.Add("colors/red.png", *engine::Make<Texture>(3, 3));
        Add("colors", colors, "colors/red.png", "red", "Shop");
        engine::BundleWriter hat;
        hat.Add("hats/hat.template", Text(R"({"name": "Hat", "children": [{"name": "Brim"}]})"));
        hat.Add("hats/felt.material",
                Text(R"({"shader": "Unlit", "_MainTex": {"texture": "colors/red"}})"));
        Add("hats", hat, "hats/hat.template", "hat", "World Shop", {"colors"});
        AddKey("hats", "hats/felt.material", "felt", "World Shop");
        engine::BundleWriter arena;
        arena.Add("Arena.scene", Text(R"({"name": "Arena", "children": [{"name": "Floor"}]})"));
        Add("arena", arena, "Arena.scene", "Arena", "World");
    }
    // Like Wait, but passes RunUntil a limit of its own, because a real listener answers here and
    // not the prepared answers of the world.
    template <typename T>
    engine::Result<T> WaitForNetwork(const engine::Answer<T>& answer) {
        EXPECT_TRUE(world.RunUntil([&answer] { return answer.Ready(); }, 100));
        return answer.Get();
    }
};

// Before Begin there is no table, so even a known key ends in an error. Afterwards hat costs its
// own bundle and the one it depends on. The texture inside felt must be the same object as the one
// loaded by key, and three loads from hats and colors together may ask for each bundle only once.
TEST_F(AssetAddressingTest, LoadsByKeyWithWhatItNeeds) {
    EXPECT_EQ(Wait(AssetAddressing::LoadAsset<Texture>("red").answer).Error().text,
              "AssetAddressing not initialized.");
    Begin();
    EXPECT_EQ(AssetAddressing::GetTotalDownloadBytes("hat"), sizes["hats"] + sizes["colors"]);
    auto felt = *Wait(AssetAddressing::LoadAsset<engine::Material>("felt").answer);
    auto red = *Wait(AssetAddressing::LoadAsset<Texture>("red").answer);
    EXPECT_EQ(felt->Texture("_MainTex"), red);
    auto hat = *Wait(AssetAddressing::Instantiate("hat").answer);
    EXPECT_TRUE(hat->Child("Brim"));
    EXPECT_EQ(Asked("hats"), 1U);
    EXPECT_EQ(Asked("colors"), 1U);
    EXPECT_EQ(AssetAddressing::GetTotalDownloadBytes("hat"), 0U);
    // An unknown key is a built-in thing.
    EXPECT_TRUE(*Wait(AssetAddressing::LoadAsset<Texture>("icons/success.png").answer));
    EXPECT_EQ(Wait(AssetAddressing::LoadAsset<Texture>("no/thing").answer).Error().text,
              "Asset not found.");
}

// The new bundle lists itself among its dependencies, and the total must still count it once. Its
// model uses felt from hats, which in turn uses the texture in colors, so the width of 3 shows
// that the whole chain was resolved.
TEST_F(AssetAddressingTest, WhatABundleNeedsMayNeedOthers) {
    engine::BundleWriter shop;
    shop.Add("shop.template", Text(R"({"name": "Shop", "components": [
        {"type": "Model", "materials": ["hats/felt"]}]})"));
    Add("shops", shop, "shop.template", "shop", "", {"hats", "colors", "shops"});
    Begin();
    EXPECT_EQ(AssetAddressing::GetTotalDownloadBytes("shop"),
              sizes["shops"] + sizes["hats"] + sizes["colors"]);
    auto made = Wait(AssetAddressing::Instantiate("shop").answer);
    ASSERT_TRUE(made);
    const auto& materials = (*made)->Get<engine::Model>()->materials;
    ASSERT_EQ(materials.size(), 1U);
    EXPECT_EQ(materials[0]->Texture("_MainTex")->Width(), 3);
}

// The update is started but not awaited, so the load of felt was begun before it and the first
// load of red is asked for right after it. Both must succeed, and so must a load after the update
// has ended.
TEST_F(AssetAddressingTest, WhatIsKnownServesDuringAnUpdate) {
    Begin();
    auto felt = AssetAddressing::LoadAsset<engine::Material>("felt");
    auto update = AssetAddressing::Update();
    EXPECT_TRUE(Wait(AssetAddressing::LoadAsset<Texture>("red").answer));
    EXPECT_TRUE(Wait(felt.answer));
    EXPECT_TRUE(Wait(update));
    EXPECT_TRUE(Wait(AssetAddressing::LoadAsset<Texture>("red").answer));
}

// Three bytes are no bundle, so the new table can't be read. The update has to fail without
// replacing the table that is in use, or red would no longer be found.
TEST_F(AssetAddressingTest, AFailedUpdateLeavesWhatWasKnown) {
    Begin();
    Publish("assetaddressingdata", {1, 2, 3});
    EXPECT_FALSE(Wait(AssetAddressing::Update()));
    EXPECT_TRUE(Wait(AssetAddressing::LoadAsset<Texture>("red").answer));
}

// The Refs here don't keep anything alive; they only tell whether it still lives. In each round
// felt is the sole owner in the test, so the texture must be gone when the loop ends, while the
// bundle gets some time to close. Throughout the thousand rounds the bundle has to stay open, and
// it is asked for once.
TEST_F(AssetAddressingTest, NothingIsHeldInTheEnd) {
    Begin();
    engine::Ref<Texture> red;
    engine::Ref<Bundle> hats;
    for (int i = 0; i < 1000; ++i) {
        auto felt = *Wait(AssetAddressing::LoadAsset<engine::Material>("felt").answer);
        red = felt->Texture().ToRef();
        ASSERT_TRUE(red);
        if (i == 0) hats = (*Bundle::Open(files["hats"])).ToRef();
        ASSERT_TRUE(hats);
    }
    EXPECT_FALSE(red);
    world.Run(2);
    EXPECT_FALSE(hats);
    EXPECT_EQ(Asked("hats"), 1U);
}

TEST_F(AssetAddressingTest, ADownloadIsTriedThreeTimes) {
    Begin();
    engine::HttpResponse broken{.status = 500, .error = "HTTP 500"};
    broken.failure = engine::HttpResponse::Failure::Status;
    int left = 2;
    auto file = *engine::Files::Read(engine::Resources::File("icons/success.png"));
    // Each request takes one from left, so three tries lead from 2 over 1 and 0 to -1. A fourth
    // try would end at -2, and giving up after the second at 0.
    world.http.Answer("https://content.test/Android/colors?", [&](const engine::HttpRequest&) {
        --left;
        return broken;
    });
    EXPECT_FALSE(Wait(AssetAddressing::LoadAsset<Texture>("red").answer));
    EXPECT_EQ(left, -1);
}

TEST_F(AssetAddressingTest, ACutDownloadGoesOnAndOlderVersionsGo) {
    Begin();
    const char* name = "quveloworld/assets/colors";
    std::string whole(files["colors"].begin(), files["colors"].end());
    size_t half = whole.size() / 2;
    auto file = engine::BundleCache::PathOf(name, engine::Hash128::Of(files["colors"]));
    auto older = engine::BundleCache::PathOf(name, engine::Hash128{1, 2});
    // The first half lies in a .part file beside the place of the whole, as a cut download leaves
    // it. The path depends on the hash, so the older version is a separate file that must be gone
    // after the new one has arrived.
    ASSERT_TRUE(engine::Files::Write(file.string() + ".part", whole.substr(0, half)));
    ASSERT_TRUE(engine::Files::Write(older, "older"));

    std::vector<std::string> ranges;
    // The handler refers to ranges, whole and half, which are declared before the server and
    // therefore outlive it.
    engine::HttpListener server([&](const engine::HttpListener::Request& request,
                                    const engine::HttpListener::Respond& respond) {
        ranges.push_back(request.headers.Get("Range"));
        engine::HttpResponse response{.status = 206, .body = whole.substr(half)};
        // The first reply counts as a broken connection, so a second request has to follow. Both
        // must ask from the same byte: for a file of 1,000 bytes half is 500, and the header reads
        // "bytes=500-" twice.
        if (ranges.size() == 1) response.failure = engine::HttpResponse::Failure::Connection;
        respond(response);
    });
    // The address changes only after Begin, so the lists still come from the prepared answers and
    // the server sees nothing but requests for the bundle.
    engine::Preferences::SetText(AssetAddressing::RuntimeDataPath, server.Address());
    world.http.UseNetwork();
    EXPECT_TRUE(WaitForNetwork(AssetAddressing::LoadAsset<Texture>("red").answer));
    EXPECT_EQ(ranges, std::vector<std::string>(2, "bytes=" + std::to_string(half) + "-"));
    EXPECT_FALSE(engine::Files::Exists(older));
}

TEST_F(AssetAddressingTest, ProgressNeverGoesBack) {
    Begin();
    auto red = AssetAddressing::LoadAsset<Texture>("red");
    float shown = 0;
    EXPECT_TRUE(world.RunUntil([&] {
        float now = red.PercentComplete();
        // The exchange hands back the former value while storing the new one. After 0.2, a reading
        // of 0.5 is compared with 0.2 and then kept as the mark for the next step.
        EXPECT_GE(now, std::exchange(shown, now));
        return red.answer.Ready();
    }));
}

TEST_F(AssetAddressingTest, WhatComesWithTheApplicationIsOpenedWhereItLies) {
    Begin();
    AssetAddressing::Terminate();
    // The space and the number sign have a meaning of their own in addresses, so the path works
    // only if it is treated as a folder and not as an address.
    std::filesystem::path folder = world.Folder() / "My games #1";
    for (const auto& [name, file] : published)
        ASSERT_TRUE(engine::Files::Write(folder / "Android" / name, file));
    engine::Preferences::SetText(AssetAddressing::RuntimeDataPath, folder.string());
    const size_t before = world.http.Requests().size();
    // With no room on the disk a copy into the cache would fail, so success shows that the bundles
    // are opened in the folder itself. The count of requests must not rise either.
    engine::detail::SetDiskRoom(0);
    EXPECT_TRUE(Wait(AssetAddressing::Initialize()));
    EXPECT_EQ(AssetAddressing::GetTotalDownloadBytes("hat"), 0U);
    EXPECT_TRUE(Wait(AssetAddressing::Instantiate("hat").answer));
    EXPECT_EQ(world.http.Requests().size(), before);
    // The setting isn't part of the world, so it has to be put back here, or later tests would
    // find a full disk.
    engine::detail::SetDiskRoom(-1);
}

// The first load leaves colors in the cache. After a restart with a full disk red must open from
// there without a second request, while hat still needs the bundle hats and has to fail with the
// error for missing room.
TEST_F(AssetAddressingTest, WhatIsHereOpensOnAFullPhone) {
    Begin();
    EXPECT_TRUE(Wait(AssetAddressing::LoadAsset<Texture>("red").answer));
    AssetAddressing::Terminate();
    engine::detail::SetDiskRoom(0);
    Begin();
    EXPECT_TRUE(Wait(AssetAddressing::LoadAsset<Texture>("red").answer));
    EXPECT_EQ(Asked("colors"), 1U);
    auto hat = Wait(AssetAddressing::LoadAsset<engine::Template>("hat").answer);
    EXPECT_TRUE(engine::DiskRoom::IsMissing(hat.Error())) << hat.Error().text;
    EXPECT_EQ(AssetAddressing::GetTotalDownloadBytes("red"), 0U) << "what is in use stays";
    engine::detail::SetDiskRoom(-1);
}

TEST_F(AssetAddressingTest, ALabelIsBroughtWithQuestions) {
    Begin();
    // Shop is carried by red, hat and felt, which makes three keys in two bundles.
    EXPECT_EQ(AssetAddressing::GetAllInfoByLabel("Shop").size(), 3U);
    // World alone means hats and arena. Hats carries Shop too, so leaving out Shop leaves arena.
    // In the next check the label is left out of itself, nothing remains, and that counts as a
    // failure.
    EXPECT_EQ(AssetAddressing::GetTotalDownloadBytes("World", "Shop", true), sizes["arena"]);
    EXPECT_FALSE(Wait(AssetAddressing::DownloadDependencies("World", "World", {}).answer));
    world.http.Hold();
    int questions = 0;
    size_t before = world.http.Requests().size();
    // The handler would retry once and then cancel, but no download fails here, so it must not be
    // called at all.
    auto operation = AssetAddressing::DownloadDependencies(
        "World", [&](auto, auto retry, auto cancel) { ++questions == 1 ? retry() : cancel(); });
    world.Settle();
    // While the requests are held no byte has arrived, so progress must be exactly 0. It may rise
    // only after the first one is released.
    EXPECT_EQ(operation.PercentComplete(), 0);
    world.http.Release(before);
    world.RunUntil([&] { return world.http.Requests().size() > before + 1; });
    EXPECT_GT(operation.PercentComplete(), 0.1F);
    world.http.Release(before + 1);
    EXPECT_EQ(Wait(operation.answer)->size(), 2U);
    EXPECT_EQ(questions, 0);
}

TEST_F(AssetAddressingTest, AQuestionThatNobodyAnswersMeansNo) {
    Begin();
    engine::HttpResponse broken{.failure = engine::HttpResponse::Failure::Connection,
                                .error = "cut"};
    world.http.Answer("https://content.test/Android/colors?", broken);
    // The handler lets go of both callbacks without calling either. That has to count as
    // cancelling, with the error of the download as the answer; otherwise the operation would
    // never end.
    auto operation = AssetAddressing::DownloadDependencies("red", [](auto, auto, auto) {});
    EXPECT_EQ(Wait(operation.answer).Error().text, "cut");
}

TEST_F(AssetAddressingTest, WhoIsAskedToTryAgainHearsThatThePhoneIsFull) {
    Begin();
    engine::detail::SetDiskRoom(0);
    bool isFull = false;
    // The reason must carry the lack of room within itself. Since the room is back before it is
    // examined, a check that looked at the disk at this moment would give the wrong answer.
    auto operation = AssetAddressing::DownloadDependencies("red", [&](auto why, auto, auto cancel) {
        // There is room again by the time that somebody asks.
        engine::detail::SetDiskRoom(-1);
        isFull = engine::DiskRoom::IsMissing(why);
        cancel();
    });
    EXPECT_TRUE(engine::DiskRoom::IsMissing(Wait(operation.answer).Error()));
    EXPECT_TRUE(isFull);
}

TEST_F(AssetAddressingTest, NothingIsAskedForAfterTheEnd) {
    Begin();
    world.http.Hold();
    size_t before = world.http.Requests().size();
    auto retry = [](auto, auto, auto) { ADD_FAILURE() << "the user is asked"; };
    auto operation = AssetAddressing::DownloadDependencies("World", retry);
    // Waits until the first request is out, so that Terminate strikes in the middle of a download.
    // The operation must then fail by itself: no question to the user, no new try and no request
    // for the next bundle, which leaves the count at one above before.
    world.RunUntil([&] { return world.http.Requests().size() > before; });
    AssetAddressing::Terminate();
    EXPECT_FALSE(Wait(operation.answer));
    world.Run(5);
    EXPECT_EQ(world.http.Requests().size(), before + 1);
}

TEST_F(AssetAddressingTest, ScenesComeFromBundles) {
    Begin();
    EXPECT_TRUE(AssetAddressing::HasScene("Arena"));
    EXPECT_FALSE(AssetAddressing::HasScene("Nowhere"));
    auto scene = Wait(AssetAddressing::LoadScene("Arena", engine::Scenes::Mode::Add).answer);
    EXPECT_EQ(scene->Name(), "Arena");
    EXPECT_TRUE(engine::Scenes::Find("/Floor"));
    // Terminate also drops the scenes known from bundles. The address that follows lacks https,
    // and Initialize must refuse it with its own error.
    AssetAddressing::Terminate();
    EXPECT_FALSE(AssetAddressing::HasScene("Arena"));
    engine::Preferences::SetText(AssetAddressing::RuntimeDataPath, "http://content.test");
    EXPECT_EQ(Wait(AssetAddressing::Initialize()).Error().text, "the content's address isn't safe");
}

TEST_F(AssetAddressingTest, CopiesAreUsedAgain) {
    Begin();
    auto& parent = world.Create("Parent");
    auto get = [&](auto hard) {
        SceneObject* got = nullptr;
        // A separate flag is needed because the callback may also bring null, which got alone
        // couldn't tell from no answer yet.
        bool answered = false;
        auto loaded = [&](SceneObject* object) {
            got = object;
            answered = true;
        };
        ObjectPool::Get("hat", loaded, &parent, hard);
        EXPECT_TRUE(world.RunUntil([&answered] { return answered; }));
        return got;
    };
    using enum E_OBJECT_POOL_DESTROY_OPTION;
    SceneObject* first = get(CHECK_LIMIT);
    SceneObject* second = get(CHECK_LIMIT);
    EXPECT_NE(first, second);
    EXPECT_EQ(first->Parent(), &parent);
    ObjectPool::Return(first);
    ObjectPool::Return(second);
    // The second return of the same object has to be ignored. If it were listed twice, two callers
    // could be given one object.
    ObjectPool::Return(second);
    EXPECT_FALSE(second->Active());
    // The copy returned last is given out first. So second comes before first here, and first
    // comes only after second has been destroyed.
    EXPECT_EQ(get(CHECK_LIMIT), second);
    // One that was destroyed meanwhile is in nobody's way.
    ObjectPool::Return(second);
    DestroyNow(*second);
    EXPECT_EQ(get(CHECK_LIMIT), first);

    std::vector<SceneObject*> many;
    // The free list is empty at this point, as first is in use, so all 31 have to be made.
    for (int i = 0; i < 31; ++i) many.push_back(get(CHECK_LIMIT));
    for (SceneObject* each : many) ObjectPool::Return(each);
    auto& pool = CommonObjectPool::instance();
    EXPECT_EQ(pool.FreeCount(), 31U);
    ObjectPool::CleanupOnLimit();
    // Clean keeps the whole part of REMAIN_RATE_ON_CLEAN times HARD_LIMIT, expected to be 15 here,
    // so 31 less 15 makes 16 to destroy. The copy in use isn't counted and must survive.
    EXPECT_EQ(pool.FreeCount(), 15U);
    EXPECT_TRUE(first->Active());
    // The soft option of all of them is to go with the scene; one that is being made goes too.
    int late = 0;
    std::vector<SceneObject*> used;
    for (int i = 0; i < 15; ++i) used.push_back(get(CHECK_LIMIT));
    // The 15 free copies are all taken, so this one has to be made and is still under way when the
    // clean-up comes. Create then destroys it without calling back, which keeps late at 0.
    ObjectPool::Get("hat", [&late](SceneObject*) { ++late; });
    ObjectPool::CleanupOnLoadScene();
    world.Run(0.5);
    EXPECT_EQ(pool.FreeCount(), 0U);
    EXPECT_EQ(pool.Object().ChildCount(), 0U);
    EXPECT_EQ(late, 0);
}

}  // namespace
