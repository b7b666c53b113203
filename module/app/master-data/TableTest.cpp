/*
 * Tests the tables from lookup to loading, then the reward icon and the texts built on them. Some
 * tests fill a table by hand and call OnEnable, which makes it the loaded one; others take tables
 * of the real content through WithTables. A table counts as loaded only while something holds it,
 * so the variables that own one matter even where they aren't read again.
 */
#include "module/app/master-data/Table.h"

#include <gtest/gtest.h>

#include "engine/device/Device.h"
#include "engine/testing/TestWorld.h"
#include "module/QUVELO.Common/base/Environment.h"
#include "module/QUVELO.Common/content/ContentTest.h"
#include "module/app/master-data/AnimalRescue.h"
#include "module/app/master-data/Backgrounds.h"
#include "module/app/master-data/Fishing.h"
#include "module/app/master-data/Items.h"
#include "module/app/master-data/Loader.h"
#include "module/app/master-data/Quests.h"
#include "module/app/master-data/RewardIcon.h"
#include "module/app/master-data/TowerOfHell.h"
#include "module/app/master-data/TowerOfTraining.h"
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
    // Moves the rows into shared storage and makes this the loaded table. The static lookups below
    // find nothing before it.
    table->OnEnable();
    using Row = ItemCollectionPageRow;
    auto names = [](const auto& rows) {
        std::string text;
        for (const auto& row : rows) text += row->item + " ";
        return text;
    };
    EXPECT_EQ(names(ItemCollectionPage::All()), "carp duck pike eel ");
    // "Fish" stands at places 0, 2 and 3; page 1 then drops the pike at place 2.
    EXPECT_EQ(names(ItemCollectionPage::Where(&Row::section, "Fish", &Row::page, 1)), "carp eel ");
    EXPECT_EQ(names(ItemCollectionPage::Where(&Row::page, 3)), "");
    EXPECT_EQ(ItemCollectionPage::Find(&Row::page, 2)->item, "pike");
    // Texts are compared byte by byte, so the small letter finds nothing.
    EXPECT_FALSE(ItemCollectionPage::Find(&Row::section, "fish"));

    auto eel = ItemCollectionPage::Find(&Row::item, "eel");
    // Ends the table, but eel shares ownership of the whole row storage, so its fields can still
    // be read.
    table = nullptr;
    EXPECT_EQ(eel->section, "Fish");
    // Announced ahead of the lookup that logs it.
    world.Expect("Tried to access MasterData without loading");
    EXPECT_FALSE(ItemCollectionPage::Find(&Row::item, "eel"));
}

TEST_F(TableTest, AKeyThatStandsThereTwiceIsToldAndTheFirstCounts) {
    auto table = engine::Make<Constants>();
    // The index lists places 0 and 2 for "a", which makes the 2 in the message; "b" has one place
    // and passes quietly.
    table->rows = {{.key = "a", .nvalue = 1}, {.key = "b"}, {.key = "a", .nvalue = 3}};
    // Expected before OnEnable, because the keys are checked there and not at the first lookup.
    world.Expect("2 rows of MasterData.Constants have the key 'a'");
    table->OnEnable();
    EXPECT_EQ(Constants::GetInt("a"), 1);
    // A missing key gives 0, the same as a row that holds 0.
    EXPECT_EQ(Constants::GetInt("missing"), 0);
}

TEST_F(TableTest, EveryTableOfTheContentCanBeRead) {
    size_t kinds = 0;
    for (const engine::Type* type : engine::Type::All()) {
        // Adds 1 for each registered type that is an AnyTable. Only the numbers are compared, so a
        // new table class needs its data in the content as well, or this test fails.
        kinds += engine::IsA(type->Info(), typeid(AnyTable));
    }
    EXPECT_EQ(engine::Resources::LoadAll<AnyTable>("MasterData").size(), kinds);
}

// Fills and enables a table in one step. The caller has to keep the result: the static lookup
// holds no ownership, so a dropped table is unloaded at once.
template <typename T, typename Row>
engine::Shared<T> Make(std::vector<Row> rows) {
    auto table = engine::Make<T>();
    table->rows = std::move(rows);
    table->OnEnable();
    return table;
}

TEST_F(TableTest, QuestsKnowWhatComesFirst) {
    auto quests = Make<QuestGroup, QuestGroupRow>(
        {{"a", "1", "2", 0}, {"a", "2", "", 0}, {"b", "3", "2", 0}});
    // Only the first row has both "a" and "2" as its third value, and its second value is the
    // answer. The row of "b" has the same third value but another group.
    EXPECT_EQ(QuestGroup::GetPrevQuest("a", "2"), "1");
    EXPECT_EQ(QuestGroup::GetPrevQuest("a", "1"), "");
    // What must come first may belong to another category.
    auto groups = Make<AchievementGroup, AchievementGroupRow>({{"x", "third", "first", 9},
                                                               {"x", "first", "", 1},
                                                               {"x", "second", "far", 5},
                                                               {"y", "far", "", 1},
                                                               {"x", "", "", 0}});
    std::string text;
    for (const auto& group : AchievementGroup::Get("x")) {
        text += group.groupName + " " + std::to_string(group.prevGroup) + ", ";
    }
    // The groups come out in the order of their last values 1, 5 and 9, and the row without a name
    // is left out. "third" follows "first", which is at position 0; "first" follows nothing and
    // "far" isn't in this list, so both give -1.
    EXPECT_EQ(text, "first -1, second -1, third 0, ");
}

TEST_F(TableTest, EventsAreFoundInAnyLetterCase) {
    WithTables tables({"BackgroundEvent", "EventReward"});
    EXPECT_EQ(BackgroundEvent::GetByEventId("EVENT_Park")->key, "map/Playground");
    // The whole id has to match; its beginning isn't enough.
    EXPECT_FALSE(BackgroundEvent::GetByEventId("event"));
    EXPECT_EQ(EventReward::GetList("Event_Park").size(), 4U);
}

TEST_F(TableTest, TheFirstGaugeThatIsLargeEnoughCounts) {
    // The gauges of "a" are 10, 30 and 20, deliberately unsorted, and the last value tells which
    // row was found.
    auto gauges = Make<FishingGauge, FishingGaugeRow>(
        {{"a", 10, 1}, {"b", 99, 2}, {"a", 30, 3}, {"a", 20, 4}});
    EXPECT_EQ(FishingGauge::Get("a", 10)->range, 1);
    // 10 is too small for 10.5, and 30 stands before 20 in the table, so it wins although 20 would
    // be closer.
    EXPECT_EQ(FishingGauge::Get("a", 10.5)->range, 3);
    // The largest gauge of "a" is 30; the 99 belongs to "b" and doesn't help.
    EXPECT_FALSE(FishingGauge::Get("a", 31));
}

TEST_F(TableTest, TheTowersThingsHaveLevelsAndPrices) {
    WithTables tables({"TowerOfHellItem", "TowerOfHellPlayReward"});
    EXPECT_EQ(TowerOfHellItem::GetNextLevel("tower_umbrella_1")->item_level, "tower_umbrella_2");
    // The last level has nothing after it, which gives null.
    EXPECT_FALSE(TowerOfHellItem::GetNextLevel("tower_umbrella_2"));
    EXPECT_EQ(TowerOfHellPlayReward::TotalRewardStep(), 3);
    auto shop = engine::Make<TowerOfHellShop>();
    shop->rows = {{.item_id = "late", .cost = 5, .display = 2},
                  {.item_id = "dear", .cost = 9, .display = 0},
                  {.item_id = "cheap", .cost = 5, .display = 1}};
    shop->OnEnable();
    // "late" and "cheap" both cost 5; "cheap" wins with the smaller display, 1 against 2.
    EXPECT_EQ(TowerOfHellShop::GetMimimumCostItem()->item_id, "cheap");
    // "dear" was entered second but has display 0, so the shop's list starts with it.
    EXPECT_EQ(TowerOfHellShop::All().front()->item_id, "dear");
}

TEST_F(TableTest, CoursesAreSortedByDifficultyAndReadOnlyNames) {
    auto courses = engine::Make<TowerOfTraining>();
    courses->rows = {{.key = "1", .color_group = "violet", .difficulty = "hard"},
                     {.key = "2", .color_group = "violet", .difficulty = "easy"},
                     {.key = "3", .color_group = "Violet", .difficulty = "Hard"},
                     {.key = "4", .color_group = "77", .difficulty = "3"}};
    courses->OnEnable();
    auto violet = TowerOfTraining::Get(TowerOfTrainingRow::GROUP_COLORS::violet);
    // Courses 1 and 2 only: "Violet" with a capital and "77" don't name the color.
    ASSERT_EQ(violet.size(), 2U);
    // Course 2 is easy and comes before course 1, which is hard, against the order of the rows.
    EXPECT_EQ(violet[0]->key, "2");
    EXPECT_EQ(violet[0]->DifficultyLocal(), "JumpPractice_Difficulty_Easy");
    EXPECT_EQ(violet[1]->DifficultyColor().Hex(false), "FD246B");
    // "Hard" and "3" name no difficulty, just as "Violet" and "77" name no group, so both courses
    // fall back to none, white and an empty text.
    for (const char* key : {"3", "4"}) {
        auto odd = TowerOfTraining::Get(key);
        EXPECT_EQ(odd->Difficulty(), TowerOfTrainingRow::DIFFICULTY::none);
        EXPECT_EQ(odd->GroupColor().Hex(false), "FFFFFF");
        EXPECT_EQ(odd->ColorLocal(), "");
    }
    WithTables quests({"TowerOfTrainingQuest"});
    auto groups = Make<TowerOfTrainingQuestGroup, TowerOfTrainingQuestGroupRow>(
        {{"w", "train_2", 2}, {"w", "gone", 0}, {"w", "train_1", 1}});
    auto list = TowerOfTrainingQuestGroup::GetQuestListByGroup("w");
    // Three rows give two quests, since "gone" leads to none.
    ASSERT_EQ(list.size(), 2U);
    EXPECT_EQ(list[0]->ClearType(), TowerOfTrainingQuestRow::Type::clear_count);
}

TEST_F(TableTest, AnimalsGrowAndAreasHaveAnEnd) {
    // Without its table the list is empty, so callers can loop over it without asking first.
    EXPECT_TRUE(AnimalRescueAnimal::All().empty());
    WithTables tables({"AnimalRescueAnimal", "AnimalRescueAnimalManage", "AnimalRescueMap",
                       "AnimalRescuePlayReward"});
    auto giraffe = AnimalRescueAnimalManage::Get("animal_giraffe", 1)->Next();
    auto resources = giraffe->Resources();
    ASSERT_EQ(resources.size(), 2U);
    EXPECT_EQ(resources[1].option, AnimalRescueAnimalManageRow::RESOURCE_OPTION::IDLE);
    EXPECT_EQ(resources[1].key, "1");
    EXPECT_EQ(giraffe->Item2(), AnimalRescueAnimalManageRow::ITEM_OPTION::Move_Speed);
    EXPECT_EQ(giraffe->Animal()->BgColor().Hex(false), "FFE3A8");
    // A row without a color falls back to white.
    EXPECT_EQ(AnimalRescueAnimalRow().BgColor().Hex(false), "FFFFFF");
    // Two options but one key: the lists can't be paired, so the result is empty instead of half
    // filled.
    AnimalRescueAnimalManageRow uneven{.add_resource_option = "fx;idle", .add_resource_key = "a"};
    EXPECT_TRUE(uneven.Resources().empty());

    EXPECT_EQ(AnimalRescueMap::GetLast("Area_1")->section, "Section_5");
    EXPECT_FALSE(AnimalRescueMap::GetLast("Area_1")->CanSave());
    EXPECT_FALSE(AnimalRescueMap::GetLast("Area_9"));
    EXPECT_EQ(AnimalRescuePlayReward::GetAnimalReward("Area_1")->reward, "animal_giraffe");
}

// --- Rewards ---------------------------------------------------------------------------------------

class RewardIconTest : public ContentTest {
protected:
    RewardIconTest() {
        engine::BundleWriter pictures;
        pictures.Add("bubbles.png", *engine::Make<engine::Texture>(3, 3));
        // The address is the one that ShowPicture puts together from "Item/" and the item's thumb.
        Add("pictures", pictures, "bubbles.png", "Item/bubbles", "World");
        Begin();
        icon.iconItem = world.Create("Item").Add<engine::Picture>();
        icon.iconCoin = world.Create("Coin");
        icon.iconVokk = world.Create("Vokk");
        world.shell.Answer("isNullContent", false);
        // The catalogue's answer for an id that the Item table doesn't have.
        world.shell.Answer("findContentJson",
                           R"({"id":"hat","title":"Hat","thumbnail":"https://a/hat"})");
        // The hat's thumbnail can't be loaded, which lets the test see a text told without a
        // picture.
        world.http.Answer("https://a/hat", {.status = 404});
    }
    /// The kind, the text and what is seen in the end.
    std::string Show(const std::string& type, const std::string& id) {
        std::string told;
        icon.SetRewardIcon(type, id, 3, [&told](const std::string& kind, const std::string& text) {
            told += kind + "|" + text + "|";
        });
        // Several rounds, since a reward may wait for the catalogue and then for its picture. They
        // also let the callback finish while `told`, which it refers to, still exists.
        for (int i = 0; i < 10; ++i) {
            world.Settle();
            world.Step();
        }
        // Hidden objects aren't found, so the names added here are those of the visible ones.
        for (const std::string object : {"Item", "Coin", "Vokk"}) {
            if (engine::Scenes::Find(object)) told += object;
        }
        return told;
    }
    // Member initializers run before the constructor's body, so icon is there when the references
    // are set above.
    RewardIcon& icon = world.Create("Reward").Add<RewardIcon>();
    WithTables tables{{"Item", "BackgroundEvent"}};
};

TEST_F(RewardIconTest, ShowsWhatItIs) {
    constexpr const char* item = "QW_Quest_System_GetReward_Item|";
    // The type and a currency's id are both taken in any letter case. All calls here use the same
    // icon, so each one also shows that the previous picture was hidden.
    EXPECT_EQ(Show("Asset", "COIN"), "coin|QW_Quest_System_GetReward_Coin|Coin");
    EXPECT_EQ(Show("item", "item_bubbles"), std::string("world|") + item + "Item");
    // No "Item" at the end, because its picture failed.
    EXPECT_EQ(Show("item", "hat"), std::string("quvelo|") + item);
    EXPECT_EQ(Show("asset", "gold"), "unknown||");
    EXPECT_EQ(Show("event", "gone"), "unknown||");
    // The type decides first; a known currency id doesn't help without it.
    EXPECT_EQ(Show("", "coin"), "unknown||");
}

TEST_F(RewardIconTest, APictureThatComesLateIsNotShown) {
    // Not waited for, so the next call finds it unfinished. If it went on, "Item" would be seen
    // beside "Vokk".
    icon.SetRewardIcon("item", "item_bubbles", 1);
    EXPECT_EQ(Show("asset", "vokk"), "vokk|QW_Quest_System_GetReward_Vokk|Vokk");
}

TEST_F(TableTest, TextsAreThoseOfTheLanguageElseEnglishElseTheApplications) {
    for (auto [language, text] :
         {std::pair{"Chinese", "现在要结束“X”吗？"}, {"Korean", "X 효과를 지금 끝낼까요?"}}) {
        // Set before the tables are loaded, and the tables are loaded anew for each language.
        // Korean stays set after the loop.
        engine::Device::Now().language = language;
        WithTables tables({"WorldLocalization"});
        EXPECT_EQ(WorldLocalization::Get("QW_Item_Dismiss", "X"), text);
    }
    EXPECT_EQ(WorldLocalization::Get("missing"), "missing");
    auto texts = engine::Make<WorldTexts>();
    texts->rows = {{{"key", "a"}, {"English", "first"}, {"Korean", "하나"}},
                   {{"key", "a"}, {"English", "one\\nline"}, {"Korean", ""}},
                   {{"English", "without a key"}}};
    texts->OnEnable();
    // Here the later of two rows with one key counts, unlike in Constants. Its Korean text is
    // empty, so the English one is taken instead of the first row's Korean. The backslash and n in
    // the data become a line break.
    EXPECT_EQ(WorldLocalization::Get("a"), "one\nline");
    // The row without a key can't be reached through an empty one.
    EXPECT_EQ(WorldLocalization::Get(""), "");
}

/// Tables that come with the worlds' content.
class LoaderTest : public ContentTest {
protected:
    LoaderTest() {
        engine::BundleWriter tables;
        // The file is called Ski.data but holds an ItemPackage: the address given to Add and the
        // type in the data count, not the file's name.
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
    // The answer lists the names that could not be loaded; the name given twice isn't among them.
    EXPECT_EQ(*Wait(two), Names{"Nowhere"});
    EXPECT_EQ(ItemPackage::Get("skis")->item_count, 2);
    // The table is already there, so nothing has to be waited for. It still counts as another load
    // to be released.
    EXPECT_TRUE(Loader::Load({"ItemPackage"}).Ready());

    Loader::Stash({"ItemPackage", "ItemPackage"});
    // Releases what was stashed. The second call has nothing left to release, so the table stays
    // loaded.
    Loader::Unstash();
    Loader::Unstash();
    EXPECT_TRUE(ItemPackage::IsLoaded());
    // The last hold goes here, after two loads and one stash. A name that was not loaded does no
    // harm in the list.
    Loader::Release({"ItemPackage", "Nowhere"});
    EXPECT_FALSE(ItemPackage::IsLoaded());
    // One release too many must not be counted against the next load, which the two checks below
    // show.
    Loader::Release({"ItemPackage"});
    EXPECT_TRUE(Wait(Loader::Load({"ItemPackage"}))->empty());
    EXPECT_TRUE(ItemPackage::IsLoaded());
}

}  // namespace
}  // namespace MasterData
