/*
 * Drives the card of a catch, the choice of tackle, the shop with its confirmation and the book in
 * a test world. The tests open a popup, let the world run so that it can load and move, and then
 * check its look or its fields. The fixture fills the catalogue before each test; one test takes
 * it away and gives it back to go through the retry.
 */
#include <set>

#include "engine/scene/Waits.h"
#include "module/app/master-data/testing/WithTables.h"
#include "module/app/state/WorldFlags.h"
#include "module/app/world-protocol/qw.pb.h"
#include "module/app/world/activity/fishing/WorldFishingRewardView.h"
#include "module/app/world/activity/fishing/book/WorldCollectionPopup.h"
#include "module/app/world/activity/fishing/tackle/BuyFishingItemPopup.h"
#include "module/app/world/activity/fishing/tackle/WorldFishingItemController.h"
#include "module/app/world/testing/Catalogue.h"
#include "module/app/world/testing/OwnContent.h"
#include "module/app/world/testing/ScreenTest.h"

namespace QuveloWorld {
namespace {

const std::string folder = "module/app/world/activity/fishing";

class FishingScreensTest : public ScreenTest {
protected:
    FishingScreensTest() {
        UseOwnContent(world);
        ShowTackle();
    }
    // Apart from the constructor because a test calls it again after LoseCatalogue(). The bamboo
    // rod has no price, and the star rod alone is marked isVokk.
    void ShowTackle() {
        ShowCatalogue(world, R"({"contents": [
            {"id": "QW_ITEM_BAMBOOROD", "title": "Rod", "keywords": ["worlditem"]},
            {"id": "QW_ITEM_CARBONROD", "title": "Rod", "price": 120, "keywords": ["worlditem"]},
            {"id": "QW_ITEM_STARROD", "title": "Rod", "price": 400, "isVokk": true, "keywords": ["worlditem"]},
            {"id": "QW_ITEM_PASTEBAIT", "title": "Bait", "price": 5, "keywords": ["worlditem"]},
            {"id": "QW_ITEM_WORMBAIT", "title": "Bait", "price": 10, "keywords": ["worlditem"]}
        ]})");
    }
    // As a member it is built before the constructor's body runs, so the tables are there before
    // any content is shown.
    MasterData::WithTables tables{{"Fish", "FishingItem", "Item", "ItemCollectionPage",
                                   "CollectionPageReward", "CollectionNavigation",
                                   "WorldLocalization"}};
};

TEST_F(FishingScreensTest, TheCardShowsTheFishAndWhatIsNewAboutIt) {
    qwpb::FishingResult result;
    result.set_success(true);
    result.mutable_species()->set_species("fish_clownfish");
    result.mutable_species()->set_size(23.46);
    result.mutable_species()->set_grade("gold");
    result.set_newfish(true);
    result.set_updatesize(true);
    result.set_newgrade(true);
    auto* card = WorldBasePopup::Create<WorldFishingRewardView>(WorldBasePopup::LAYER::CONTENTS);
    card->SetContent(result, "chest");
    card->Open();
    world.Run(0.5);
    world.Settle();
    // The size of 23.46 is rounded to one decimal.
    EXPECT_EQ(card->size->text, "23.5cm");
    ExpectLook(folder, "Card");
}

TEST_F(FishingScreensTest, RodsAndBaitsCanBeChosen) {
    WorldFishingItemController::Show(true);
    world.Run(1);
    world.Settle();
    ExpectLook(folder, "Tackle");
}

// Both popups open while there is no catalogue, so their lists have nothing to show. The catalogue
// is back before the button is pressed, and the press has to fill the list.
TEST_F(FishingScreensTest, WhatCouldntBeHadCanBeAskedForAgain) {
    LoseCatalogue(world);
    WorldFishingItemController::Show(true);
    BuyFishingItemPopup::Enter();
    world.Run(1);
    WorldList* lists[] = {WorldBasePopup::FindActive<WorldFishingItemController>()->list.Get(),
                          WorldBasePopup::FindActive<BuyFishingItemPopup>()->list.Get()};
    ShowTackle();
    for (WorldList* list : lists) {
        auto& why = *list->empty->Get<WhyEmpty>();
        EXPECT_TRUE(why.again->Active());
        why.OnClickAgain();
        world.Run(1);
        EXPECT_GT(list->Count(), 0);
    }
}

TEST_F(FishingScreensTest, TheShopByTheWater) {
    BuyFishingItemPopup::Enter();
    world.Run(1);
    world.Settle();
    ExpectLook(folder, "Shop");
}

TEST_F(FishingScreensTest, BaitsAreBoughtInAnyNumberAndRodsOneByOne) {
    auto* popup = WorldBasePopup::Create<BuyFishingItemConfirmPopup>();
    ASSERT_TRUE(popup);
    WorldFishingItemData item{.info = MasterData::FishingItem::Get("QW_ITEM_CARBONROD")};
    item.content.price = 30;
    popup->SetItem(item);
    // Asking for more has no effect on a rod: the cost stays that of one, 30.
    popup->OnMore();
    EXPECT_EQ(popup->costText->text, "30");
    // Only the table row is swapped and the price of 30 stays, so five baits cost 5 x 30 = 150.
    item.info = MasterData::FishingItem::Get("QW_ITEM_WORMBAIT");
    popup->SetItem(item);
    popup->OnSelectItemCount(5);
    EXPECT_EQ(popup->costText->text, "150");
    popup->Ask();
    world.Run(0.5);
    world.Settle();
    ExpectLook(folder, "Confirm");
}

TEST_F(FishingScreensTest, TheBookTellsWhatIsThere) {
    WorldCollectionPopup::Show();
    world.Run(1);
    world.Settle();
    ExpectLook(folder, "Book");
    // It isn't in the way of a game.
    WorldFlags::Set(isShooting, true);
    // The popup gets a second to go away after the flag is set.
    world.Run(1);
    EXPECT_FALSE(WorldBasePopup::FindActive<WorldCollectionPopup>());
}

/// Those that were shown in their colours, frame by frame.
engine::Routine FindUnknownFish(std::set<std::string>* unveiled) {
    // Has no end of its own, so whoever starts it has to stop it. It looks at the end of each
    // frame because a wrong colour may last for a single one.
    while (true) {
        co_await engine::EndOfFrame{};
        for (auto* cell : engine::Scenes::All<WorldCollectionCellView>()) {
            // A cell without a texture, or with a fully transparent one, shows nothing yet and
            // doesn't count. An unknown fish is told by its title of question marks, and then any
            // colour but disabledIconColor gives it away.
            const bool isSeen = cell->thumbnail->texture && cell->thumbnail->color.a > 0;
            if (isSeen && cell->title->text == "???" &&
                cell->thumbnail->color != cell->disabledIconColor)
                unveiled->insert(cell->Data().info->key);
        }
    }
}

TEST_F(FishingScreensTest, FishThatWerentCaughtNeverShowTheirColours) {
    std::set<std::string> unveiled;
    auto search = engine::Dispatcher::Start(FindUnknownFish(&unveiled));
    // The second time all pictures are there.
    for (int i = 0; i < 2; ++i) {
        WorldCollectionPopup::Show();
        world.Run(1);
        world.Settle();
        WorldBasePopup::CloseActive<WorldCollectionPopup>();
        world.Run(1);
    }
    // The search writes into the local set through a pointer, so it is stopped before the set is
    // read and goes out of scope.
    search.Stop();
    EXPECT_EQ(unveiled, std::set<std::string>());
}

TEST_F(FishingScreensTest, WhereAFishLivesCanBeReadAtEveryEdge) {
    WorldCollectionPopup::Show();
    for (bool isUpright : {true, false}) {
        Turn(isUpright);
        world.Run(1);
        // Book and cells are looked up anew after each turn, so nothing here relies on them
        // outliving it.
        auto* book = WorldBasePopup::FindActive<WorldCollectionPopup>();
        ASSERT_TRUE(book);
        auto cells = book->Object().GetAllBelow<WorldCollectionCellView>();
        ASSERT_FALSE(cells.empty());
        for (auto* cell : cells) {
            cell->OnPress({});
            // The box measured is that of the parent around the text's place. It moves with the
            // pressed cell, so each cell is tried, those at the borders included.
            engine::Rect info =
                engine::UiRect::Of(*book->fishInfoUI.textTargetPlace->Object().Parent()).Box();
            EXPECT_GE(info.x, 0);
            EXPECT_LE(info.x + info.width, float(engine::Screen::Width()));
            EXPECT_LE(info.y + info.height, float(engine::Screen::Height()));
        }
    }
}

}  // namespace
}  // namespace QuveloWorld
