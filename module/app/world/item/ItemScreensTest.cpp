/*
 * Opens the item screens in a test world and compares them with stored looks, or reads their state
 * after taps and turns. The fixture gives each test the content, a small catalogue, the account
 * "me" and two tables. Fakes stand in for the features that the HUD and the inventory look for in
 * the scene, so a test decides what is at work and sees what a tap asked for. Time has to be run
 * after a popup is opened or closed, before its look or its answer is read.
 */
#include "module/QUVELO.API/session/QuveloUserInfo.h"
#include "module/app/home/cards/Card.h"
#include "module/app/master-data/testing/WithTables.h"
#include "module/app/room-common/Extensions.h"
#include "module/app/world-network/connection/Account.h"
#include "module/app/world/hub/WorldController.h"
#include "module/app/world/hud/WorldHud.h"
#include "module/app/world/item/WorldGetItemPopup.h"
#include "module/app/world/item/WorldInventoryBanner.h"
#include "module/app/world/item/WorldInventoryPopup.h"
#include "module/app/world/item/WorldItemPopup.h"
#include "module/app/world/room/IItems.h"
#include "module/app/world/room/IVehicles.h"
#include "module/app/world/testing/Catalogue.h"
#include "module/app/world/testing/ScreenTest.h"

namespace QuveloWorld {
namespace {

const std::string folder = "module/app/world/item";

class ItemScreensTest : public ScreenTest {
protected:
    // Only item_giant has a price here, which the test of the cost popup relies on. Tests that
    // need more show a catalogue of their own.
    ItemScreensTest() {
        OpenContent(world);
        ShowCatalogue(world, R"({"contents":[{"id":"item_giant","price":99.6}]})");
        VezeZurozu::Net::Account::SetId("me");
    }
    MasterData::WithTables tables{{"Item", "WorldLocalization"}};
};

TEST_F(ItemScreensTest, TellsWhatWasWon) {
    WorldGetItemPopup::Show({"world", "balloon", "Balloon", "You have got a balloon"}, 60);
    world.Run(0.5);
    world.Settle();
    ExpectLook(folder, "GetItem");
}

TEST_F(ItemScreensTest, AsksBeforeItIsPaid) {
    // A key that no item has is cancelled at once, without any time being run.
    auto unknown = WorldItemPopup::Ask(WorldItemPopup::ItemContent{.itemKey = "nothing"});
    EXPECT_TRUE(unknown.isCanceled());
    WorldItemPopup::CostContent content;
    content.itemKey = "item_giant";
    content.message = "QW_Toast_Disable_UseItem_Selfie";
    content.confirm = "QW_COMMON_CONFIRM_OK";
    content.cancel = "QW_COMMON_CONFIRM_CANCLE";
    content.itemCount = 3;
    auto answer = WorldItemPopup::Ask(content);
    world.Run(0.5);
    auto* popup = WorldBasePopup::FindActive<WorldItemPopup>();
    // The price is rounded before it is multiplied: 99.6 becomes 100, and three cost 300. Rounding
    // the sum of 298.8 would give 299.
    EXPECT_EQ(popup->countText->text, "300");
    ExpectLook(folder, "Cost");
    popup->OnConfirm();
    world.Run(0.5);
    EXPECT_TRUE(answer.Take());
    // The catalogue lacks it.
    content.itemKey = "item_bubbles";
    // This item has a row in the table but no price, so the popup can't ask; it must end as
    // cancelled and not wait for ever.
    answer = WorldItemPopup::Ask(content);
    world.Run(1);
    EXPECT_FALSE(answer.Waiting());
    EXPECT_TRUE(answer.isCanceled());
}

/// Three are at work.
class FakeItems : public WorldFeature, public IItems {
public:
    // Each spans 1000 seconds around the start of the world's clock, with about a half, a tenth
    // and nine tenths of the time left. Against such spans the half second that the test runs
    // hardly changes the picture.
    std::vector<ActivatedItem> GetActivatedList(std::string_view /*user*/) const override {
        return {{"item_superjump", ITEM_TYPE::SUPER_JUMP, -500, 500},
                {"item_bubbles", ITEM_TYPE::EFFECT, -900, 100},
                {"item_giant", ITEM_TYPE::QUVELO_SCALE, -100, 900}};
    }
    bool Has(std::string_view /*user*/, ITEM_TYPE /*type*/) const override { return false; }
    engine::Event<const std::string&>& OnChanged() override { return changed_; }
    engine::Answer<> UseItem(const std::string& /*key*/, const std::string& /*target*/) override {
        return engine::Result<>(engine::Error::Cancelled());
    }
    void DeactivateItem(const std::string& /*key*/) override {}

private:
    engine::Event<const std::string&> changed_;
};

TEST_F(ItemScreensTest, TheHudShowsWhatIsAtWork) {
    auto& scene = world.Create("World");
    scene.Add<FakeItems>();
    scene.Add<WorldHud>();
    scene.Add<WorldController>();
    world.Run(0.5);
    world.Settle();
    ExpectLook(folder, "AtWork");
}

/// Rides and slots are others' business.
class FakeVehicles : public WorldFeature, public IVehicles {
public:
    // The key of the last ride that was asked for, empty until then.
    std::string asked;

    const Vehicle* Of(std::string_view /*user*/) const override { return nullptr; }
    void TryVehicle(const std::string& itemKey) override { asked = itemKey; }
    void OnClickVehicleObject(const std::string& /*name*/) override {}
    void OnClickVehicleGetOnObject(const std::string& /*vehicleId*/, int /*seat*/) override {}
    void OnClickCloseVehicle() override {}
    void GetOff() override {}
};

// The account has three of the four things in the catalogue. The balloon isn't owned and the
// scooter stands under another tab, so two are left in the list that opens first.
TEST_F(ItemScreensTest, TheInventoryHasWhatTheUserOwns) {
    ShowCatalogue(world, R"({"contents":[
        {"id":"item_bubbles","keywords":["worlditem"]},
        {"id":"item_giant","startDate":5,"keywords":["worlditem","New"]},
        {"id":"item_balloon","keywords":["worlditem"]},
        {"id":"vehicle_scooter","keywords":["worlditem"]}]})");
    QuveloAccountUser::Apply(R"({"hasItems":[{"id":"item_bubbles","qty":1200},
        {"id":"item_giant","qty":1},{"id":"vehicle_scooter","qty":1}]})");
    // The text holds an escaped line break, so the look also covers a title of two lines beside a
    // long one.
    Card::SetCards("Inventory_test", Card::ParseCards(R"([{"title": "New:\\na cart for two"},
        {"title": "Bubbles for everybody"}])"));
    auto& scene = world.Create("World");
    auto& vehicles = scene.Add<FakeVehicles>();
    scene.Add<WorldController>();
    world.Step();
    WorldInventoryPopup::Toggle();
    world.Run(0.5);
    world.Settle();
    auto* popup = WorldBasePopup::FindActive<WorldInventoryPopup>();
    EXPECT_EQ(popup->list->Count(), 2);
    auto& view = *popup->list->Object().Get<Quvelo::UI::CollectionView>();
    // The first tap makes it a favourite and the second takes that back, so the stored list must
    // be empty again. The cell is fetched anew for each tap.
    for (int i = 0; i < 2; ++i) Tap(*view.ActiveCells().at(1)->Object().Get<TileView>()->star);
    EXPECT_TRUE(VezeZurozu::Net::Utils::GetFavoriteData("FAVORITE_ITEM_KEY").empty());
    ExpectLook(folder, "Inventory");
    // Used up.
    QuveloAccountUser::SetItemQuantity("item_giant", 0);
    // The popup stays open while the quantity falls to 0, and its list has to follow by itself.
    world.Run(0.5);
    EXPECT_EQ(popup->list->Count(), 1);
    Tap(popup->tabs[0]->Object());
    world.Run(0.2);
    // Choosing a ride hands its key to the vehicles and closes the popup.
    Tap(view.ActiveCells().at(0)->Object());
    EXPECT_EQ(vehicles.asked, "vehicle_scooter");
    EXPECT_FALSE(popup->IsOpen());
}

TEST_F(ItemScreensTest, OffersStandBesideTheUsersThingsWhileThereAreAnyAndRoomForThem) {
    auto& scene = world.Create("World");
    scene.Add<WorldController>();
    // The round without offers comes first, as the loop never takes the cards away again.
    for (bool hasOffers : {false, true}) {
        if (hasOffers)
            Card::SetCards("Inventory_test", Card::ParseCards(R"([{"title": "A cart"}])"));
        WorldInventoryPopup::Toggle();
        // The popup stays open while the screen is turned, so the banner has to follow the turn
        // and not just the opening.
        for (bool isUpright : {true, false}) {
            Turn(isUpright);
            auto* popup = WorldBasePopup::FindActive<WorldInventoryPopup>();
            EXPECT_EQ(popup->banner->Object().Active(), hasOffers && !isUpright);
        }
        WorldInventoryPopup::Toggle();
        // Gives the popup time to close, so that the next round finds a new one.
        world.Run(0.5);
    }
}

}  // namespace
}  // namespace QuveloWorld
