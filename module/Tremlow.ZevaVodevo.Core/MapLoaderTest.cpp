/*
 * Drives the map loader in a test world whose content folder holds one map, Hill, and one template
 * outside the maps folder. A loader test asks for a map, lets the world settle in Told, and
 * compares one text made of the reported results and the names of the maps then in the scene.
 * Cached maps are written by the tests themselves, as a bundle with a .json beside it. The last
 * test needs no loader: it turns service records into map descriptions.
 */
#include <gtest/gtest.h>

#include "engine/assets/Bundle.h"
#include "engine/assets/Resources.h"
#include "engine/audio/SoundSource.h"
#include "engine/base/Files.h"
#include "engine/base/Record.h"
#include "engine/scene/Scenes.h"
#include "engine/testing/TestWorld.h"
#include "module/Tremlow.ZevaVodevo.Core/KondriBGMManager.h"
#include "module/Tremlow.ZevaVodevo.Core/KondriMapLoader.h"

namespace Kondri {
namespace {

using Tremlow::InspectorMapInfo;
using Tremlow::PlayMapMeta;

class MapLoaderTest : public testing::Test {
protected:
    MapLoaderTest() {
        engine::Resources::SetFolder(world.Folder() / "content");
        Write(world.Folder() / "content/maps/Hill.template", R"({"name": "Hill"})");
        // Lies one folder above the maps, so a code such as "../secret" would reach a real file if
        // it were used as a path unchecked.
        Write(world.Folder() / "content/secret.template", R"({"name": "Secret"})");
        loader.callbackResults.Add(
            loader, [this](const std::string& error) { story += "[" + error + "]"; });
        loader.callbackProgresses.Add(loader, [this](float share) { progress = share; });
    }
    static void Write(const std::filesystem::path& path, std::string_view text) {
        // ASSERT_TRUE needs a function that returns void, and a failure leaves only Write: the
        // calling test goes on.
        ASSERT_TRUE(engine::Files::Write(path, text));
    }
    /// What the loader told, and the maps that are there then.
    std::string Told() {
        // A bundle is opened first, then what it holds.
        for (int i = 0; i < 4; ++i) world.Settle();
        // Empties the story, so each call tells only what came since the last one. "[] Hill" is
        // one result without an error and the map Hill in the scene.
        std::string told = std::exchange(story, "");
        for (const auto& root : engine::Scenes::Active().Roots()) {
            if (root->name != "PlayObjectRoot") continue;
            for (const auto& map : root->Children()) told += " " + map->name;
        }
        return told;
    }

    engine::TestWorld world;
    // Made from the world, so it has to stay declared below it.
    KondriMapLoader& loader = world.Create("Loader").Add<KondriMapLoader>();
    std::string story;
    float progress = 0;
};

TEST_F(MapLoaderTest, ALaterMapTakesTheFormersPlace) {
    loader.LoadMap("Hill", true);
    EXPECT_EQ(story, "");
    EXPECT_EQ(Told(), "[] Hill");
    EXPECT_EQ(progress, 1);
    // Neither the content nor the cache has Valley. No name follows the error, so Hill must be
    // gone although the new load failed.
    loader.LoadMap("Valley", true);
    EXPECT_EQ(Told(), "[the map \"Valley\" is missing or broken]");
    // The world doesn't settle between these two calls. The second load replaces the first, whose
    // error must never be told.
    loader.LoadMap("Valley", true);
    loader.LoadMap("Hill", true);
    EXPECT_EQ(Told(), "[] Hill");
    // The map goes with its loader, and no further result is reported.
    DestroyNow(loader);
    EXPECT_EQ(Told(), "");
}

TEST_F(MapLoaderTest, CodesLeadToMapsOnly) {
    // "a/../Hill" would lead to an existing map and is refused all the same: a code has to be a
    // plain name, not a path.
    for (const char* code : {"../secret", "..", "", "a/../Hill"}) {
        loader.LoadMap(code, true);
        EXPECT_EQ(Told(), std::string("[no map is called \"") + code + "\"]");
        EXPECT_FALSE(KondriMapUtils::IsExistCache({.code = code}));
    }
}

TEST_F(MapLoaderTest, ACachedMapIsTakenFromItsBundle) {
    engine::BundleWriter bundle;
    std::string cave = R"({"name": "Cave"})";
    bundle.Add("Map.template", {reinterpret_cast<const uint8_t*>(cave.data()), cave.size()});
    PlayMapMeta map = {.code = "Hill", .version = 3};
    // Cached maps lie beside the preview's description and are named by code and version, here
    // Hill_3.
    auto file = PathUtils::GetTempMapMetaPath().parent_path() / "Hill_3";
    ASSERT_TRUE(engine::Files::Write(file, bundle.Write("Hill")));
    // The bundle alone doesn't count as cached; only the .json beside it makes it so.
    EXPECT_FALSE(KondriMapUtils::IsExistCache(map));
    Write(file.string() + ".json", "{}");
    EXPECT_TRUE(KondriMapUtils::IsExistCache(map));
    loader.LoadMap(map);
    // The bundle's template is named Cave, the content's Hill, so the name tells which of the two
    // was taken.
    EXPECT_EQ(Told(), "[] Cave");

    // Version 4 isn't in the cache, only 3 is, so the preview comes from the content.
    Write(PathUtils::GetTempMapMetaPath(), R"({"code": "Hill", "version": 4})");
    loader.LoadPreviewMap();
    EXPECT_EQ(Told(), "[] Hill");
}

TEST_F(MapLoaderTest, AMapOfWhichOnlyTheCodeIsKnownIsTheNewestOne) {
    // 11 is written neither first nor last, and as text it would sort before 2 and 9. Only a
    // comparison as numbers finds it.
    for (int version : {2, 11, 9}) {
        engine::BundleWriter bundle;
        // The raw text leaves the name's quote open; the number and the last piece complete it, as
        // in {"name": "Cave11"}.
        std::string map = R"({"name": "Cave)" + std::to_string(version) + "\"}";
        bundle.Add("Map.template", {reinterpret_cast<const uint8_t*>(map.data()), map.size()});
        auto file = PathUtils::GetTempMapMetaPath().parent_path();
        file /= "Cave_" + std::to_string(version);
        ASSERT_TRUE(engine::Files::Write(file, bundle.Write("Cave")));
        Write(file.string() + ".json", "{}");
    }
    loader.LoadMap("Cave", true);
    EXPECT_EQ(Told(), "[] Cave11");
}

TEST_F(MapLoaderTest, MusicIsWhereSoundsAreHeardFrom) {
    loader.LoadMap("Hill", true);
    Told();
    world.Run(1);
    engine::SceneObject* music = engine::Scenes::Find("KondriBGMManager");
    ASSERT_TRUE(music);
    // While nobody else listens, the music's own object carries the listener.
    EXPECT_TRUE(music->Get<engine::SoundListener>());

    // Players come later than the map, and anew.
    for (float place : {3.0F, 5.0F}) {
        auto& ear = world.Create("Ear");
        ear.SetPosition({place, 0, 0});
        ear.Add<engine::SoundListener>();
        world.Run(0.1);
        // With a player's ear there, the music gives up its own listener and moves to the ear. The
        // second round shows that it also finds a new one after the first is destroyed.
        EXPECT_FALSE(music->Get<engine::SoundListener>());
        EXPECT_EQ(music->Position(), ear.Position());
        DestroyNow(ear);
    }
    loader.Unload();
    world.Step();
    EXPECT_FALSE(engine::Scenes::Find("KondriBGMManager"));
}

TEST(InspectorMapInfo, CompletesTheMapsDescription) {
    engine::TestWorld world;
    auto read = [](const char* text) {
        return engine::FromJson<InspectorMapInfo>(*engine::Json::Parse(text));
    };
    // Both ids and both moments are given on purpose: the outer id has to replace "own", and
    // blocked has to win over published.
    auto info =
        read(R"({"contentfulId": "c1", "quveloVersion": 21503, "blockedAt": "x", "publishedAt": "y",
        "fields": {"id": "own", "code": "M1", "createTime": "2023-01-02", "modifiedTime": "2023-01-03",
                   "publishedTime": "2023-01-04T05:00:00Z", "spawnPoints": [{"position": {"x": 1, "y": 2, "z": 3}}],
                   "mapMeta": {"useInventory": false, "speed": 2}}})");
    PlayMapMeta map = info.ToPlayMapMeta();
    EXPECT_EQ(info.version() + " " + map.id + " " + map.contentStatus, "2.15.3 c1 BLOCKED");
    EXPECT_EQ(map.modifiedDateTime, engine::Date(2023, 1, 3));
    EXPECT_EQ(map.spawnPoints[0].position, engine::Vector3(1, 2, 3));
    EXPECT_EQ(map.mapMeta.speed, 2);
    EXPECT_FALSE(map.mapMeta.useInventory);

    // The id in the message is blank because the record has no contentfulId. The two missing dates
    // count as unreadable, just as "yesterday" does.
    world.Expect("Custom map(M2, ) meta error. (created: yesterday, modified: , published: )");
    auto other =
        read(R"({"contentStatus": "DRAFT", "fields": {"code": "M2", "createTime": "yesterday"}})");
    EXPECT_EQ(other.ToPlayMapMeta().createDateTime, engine::Date());
    EXPECT_EQ(other.ToPlayMapMeta().contentStatus, "DRAFT");
    EXPECT_EQ(other.version(), "0.0.0");
}

}  // namespace
}  // namespace Kondri
