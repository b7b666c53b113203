#include "module/app/master-data/Table.h"

#include <gtest/gtest.h>

#include "engine/device/Device.h"
#include "engine/testing/TestWorld.h"
#include "module/QUVELO.Common/content/ContentTest.h"
#include "module/QUVELO.Common/phone/Environment.h"
#include "module/app/master-data/Items.h"
#include "module/app/master-data/Loader.h"
#include "module/app/master-data/WorldTexts.h"
#include "module/app/master-data/testing/WithTables.h"

namespace MasterData {
namespace {

class TableTest : public testing::Test {
protected:
    TableTest() {
        VezeZurozu::Net::Environment::Now().debugMode = [] { return true; };
    }
    engine::TestWorld world;
};

TEST_F(TableTest, RowsAreFoundByAnyFieldsAndOutliveTheTable) {
    auto table = engine::Make<ItemCollectionPage>();
    table->rows = {
        {"carp", "Fish", 1}, {"duck", "Bird", 1}, {"pike", "Fish", 2}, {"eel", "Fish", 1}};
    table->OnEnable();
    using Row = ItemCollectionPageRow;
    auto names = [](const auto& rows) {
        std::string text;
        for (const auto& row : rows) text += row->item + " ";
        return text;
    };
    EXPECT_EQ(names(ItemCollectionPage::All()), "carp duck pike eel ");
    EXPECT_EQ(names(ItemCollectionPage::Where(&Row::section, "Fish", &Row::page, 1)), "carp eel ");
    EXPECT_EQ(names(ItemCollectionPage::Where(&Row::page, 3)), "");
    EXPECT_EQ(ItemCollectionPage::Find(&Row::page, 2)->item, "pike");
    EXPECT_FALSE(ItemCollectionPage::Find(&Row::section, "fish"));

    auto eel = ItemCollectionPage::Find(&Row::item, "eel");
    table = nullptr;
    EXPECT_EQ(eel->section, "Fish");
    world.Expect("Tried to access MasterData without loading");
    EXPECT_FALSE(ItemCollectionPage::Find(&Row::item, "eel"));
}

TEST_F(TableTest, AKeyThatStandsThereTwiceIsToldAndTheFirstCounts) {
    auto table = engine::Make<Constants>();
    table->rows = {{"a", 1}, {"b", 2}, {"a", 3}};
    world.Expect("2 rows of MasterData.Constants have the key 'a'");
    table->OnEnable();
    EXPECT_EQ(Constants::GetInt("a"), 1);
    EXPECT_EQ(Constants::GetInt("missing"), 0);
}

TEST_F(TableTest, EveryTableOfTheContentCanBeRead) {
    auto tables = engine::Resources::LoadAll<AnyTable>("MasterData");
    EXPECT_GE(tables.size(), 7U);
}

TEST_F(TableTest, TextsAreThoseOfTheLanguageElseEnglishElseTheApplications) {
    engine::Device::Now().language = "Korean";
    WithTables tables({"WorldLocalization"});
    EXPECT_EQ(WorldLocalization::Get("QW_Item_Dismiss", "X"), "X 효과가 끝났어요.");
    EXPECT_EQ(WorldLocalization::Get("missing"), "missing");
    auto texts = engine::Make<WorldTexts>();
    texts->rows = {{{"key", "a"}, {"English", "first"}, {"Korean", "하나"}},
                   {{"key", "a"}, {"English", "one\\nline"}, {"Korean", ""}},
                   {{"English", "without a key"}}};
    texts->OnEnable();
    EXPECT_EQ(WorldLocalization::Get("a"), "one\nline");
    EXPECT_EQ(WorldLocalization::Get(""), "");
}

/// Tables that come with the worlds' content.
class LoaderTest : public ContentTest {
protected:
    LoaderTest() {
        engine::BundleWriter tables;
        tables.Add("Ski.data", Text(R"({"type": "MasterData.ItemPackage", "rows": [
            {"key": "skis", "item_count": 2}]})"));
        Add("tables", tables, "Ski.data", "MasterData/ItemPackage", "World");
        Begin();
    }
};

TEST_F(LoaderTest, ATableStaysUntilAllWhoLoadedItHaveReleasedIt) {
    using Names = Loader::Names;
    EXPECT_EQ(*Wait(Loader::Load({})), Names());
    // The same one twice at a time, and one that isn't there.
    auto two = Loader::Load({"ItemPackage", "Nowhere", "ItemPackage"});
    EXPECT_FALSE(two.Ready());
    EXPECT_EQ(*Wait(two), Names{"Nowhere"});
    EXPECT_EQ(ItemPackage::Get("skis")->item_count, 2);
    EXPECT_TRUE(Loader::Load({"ItemPackage"}).Ready());

    Loader::Stash({"ItemPackage", "ItemPackage"});
    Loader::Unstash();
    Loader::Unstash();
    EXPECT_TRUE(ItemPackage::IsLoaded());
    Loader::Release({"ItemPackage", "Nowhere"});
    EXPECT_FALSE(ItemPackage::IsLoaded());
    Loader::Release({"ItemPackage"});
    EXPECT_TRUE(Wait(Loader::Load({"ItemPackage"}))->empty());
    EXPECT_TRUE(ItemPackage::IsLoaded());
}

}  // namespace
}  // namespace MasterData
