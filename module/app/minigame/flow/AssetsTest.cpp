/*
 * Tests how assets are found by path, how a list of bundles is turned down, how tables of settings
 * are renewed and how pooled objects are lent. `Download` writes one bundle into the game's folder
 * and hands over the list by itself, so these tests ask no content server. What is loaded is kept
 * between calls, which is why the tests look once before and once after a change.
 */
#include "engine/assets/Bundle.h"
#include "engine/base/Files.h"
#include "engine/scene/Template.h"
#include "engine/testing/TestWorld.h"
#include "module/app/minigame/flow/AssetList.h"
#include "module/app/minigame/flow/MiniGameObjectPoolManager.h"
#include "module/app/minigame/flow/MsConfigData.h"
#include "module/app/minigame/flow/MsResourceMgr.h"
#include "module/app/room-common/PoolSlot.h"

using namespace MiniGame;

namespace {

std::vector<uint8_t> Bytes(std::string_view text) { return {text.begin(), text.end()}; }

/// A game of one bundle, whose template "hat" is the assets "game4/Fx/Hat" and "game4/Fx/Game4_Hat".
void Download() {
    engine::BundleWriter writer;
    writer.Add("hat.template", Bytes(R"({"name": "hat"})"));
    ASSERT_TRUE(engine::Files::Write(GameFolder("game4") / "hats", writer.Write("hats")));
    MsResourceMgr::InitData(
        R"({"data": [{"fileName": "game4/Fx/Hat", "bundleName": "hats", "assetName": "hat"},)"
        R"({"fileName": "game4/Fx/Game4_Hat", "bundleName": "hats", "assetName": "hat"}]})",
        "game4");
}

}  // namespace

TEST(MsResourceMgr, FindsAssetsInAnyCaseWithAndWithoutTheGamesName) {
    engine::TestWorld world;
    EXPECT_FALSE(MsResourceMgr::Load<engine::Template>("Fx/Hat"));
    Download();
    auto hat = MsResourceMgr::Load<engine::Template>("FX/HAT");
    ASSERT_TRUE(hat);
    EXPECT_EQ(MsResourceMgr::Load<engine::Template>("game4/fx/hat"), hat);
    EXPECT_EQ(MsResourceMgr::Load<engine::Template>("Fx/Game4_Hat"), hat);
    // The game's name in front may be left out or written in another case, but the folder "Fx" is
    // part of the path.
    EXPECT_FALSE(MsResourceMgr::Load<engine::Template>("Game4/Hat"));
    MsResourceMgr::Dispose();
    EXPECT_FALSE(MsResourceMgr::Load<engine::Template>("Fx/Hat"));
}

TEST(MsResourceMgr, AListReachesNoFilesOutsideOfItsFolder) {
    // The first, third and fourth names fail at their leading dot, "a/b" at its slash and the last
    // one for being empty.
    for (const char* name : {"../hats", "a/b", "..", ".hidden", ""}) {
        std::string list = R"({"data": [{"bundleName": ")" + std::string(name) + R"("}]})";
        EXPECT_FALSE(MsAssetBundlePack::Read(list)) << name;
    }
}

TEST(MsConfigData, TheFirstRowOfAnIdCountsAndNewFilesAreReadWhenTheOldAreForgotten) {
    engine::TestWorld world;
    ASSERT_TRUE(MsConfigData::Find<ZombieEffectVOData>(2));
    EXPECT_FALSE(MsConfigData::Find<ZombieEffectVOData>(99));
    ASSERT_TRUE(
        engine::Files::Write(MsConfigData::Folder() / "zombie_effect.json",
                             R"({"zombie_effect": [{"id": 99, "lastTime": 7}, {"id": 99}]})"));
    // The table was read by the searches above and is kept, so the new file isn't seen until
    // `Renew`.
    EXPECT_FALSE(MsConfigData::Find<ZombieEffectVOData>(99));
    MsConfigData::Renew({});
    ASSERT_TRUE(MsConfigData::Find<ZombieEffectVOData>(99));
    // The second row with id 99 sets no `lastTime`; only the first row can give the 7.
    EXPECT_EQ(MsConfigData::Find<ZombieEffectVOData>(99)->lastTime, 7);
}

TEST(MiniGameObjectPoolManager, LendsWhatWasMadeAheadAndTakesItBackOnce) {
    engine::TestWorld world;
    Download();
    auto& pool = world.Create("Pool").Add<MiniGameObjectPoolManager>(
        [](auto& made) { made.PoolItems = {{"Fx/Hat", 2}, {"Fx/None", 1}}; });
    world.Step();
    // The list has no "Fx/None", so of the three objects wished for only the two hats are there.
    EXPECT_EQ(pool.FreeCount(), 2);
    auto& player = world.Create("ann");
    VezeZurozu::Net::PoolSlot first(pool);
    VezeZurozu::Net::PoolSlot second(pool);
    first.Show("Fx/Hat", player);
    ASSERT_TRUE(first.Get());
    // The object goes back by hand while the slot still holds it, and `Clear` comes on top. Were
    // it put among the free ones twice, both slots could get the same hat below, and one would
    // still be free at the end.
    pool.ReturnObject(*first.Get());
    first.Clear();
    first.Show("Fx/Hat", player);
    second.Show("Fx/Hat", player);
    EXPECT_NE(first.Get(), second.Get());
    EXPECT_EQ(pool.FreeCount(), 0);
}
