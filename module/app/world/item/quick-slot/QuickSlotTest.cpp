/*
 * Checks quick slots from their saved text to their editor: how eight parts are read and written,
 * when a gesture can be used, where a thing that has run out leads, and how the server's answers
 * and the editor work together. The fixture sets up the tables, the slots, the screen and an empty
 * catalogue. Tests then answer as the server with `Load` and `Reply`, and let time pass with
 * `world.Run` before they look at the effects.
 */
#include "module/QUVELO.API/catalogue/QuveloContents.h"
#include "module/QUVELO.API/session/QuveloUserInfo.h"
#include "module/app/master-data/testing/WithTables.h"
#include "module/app/state/WorldFlags.h"
#include "module/app/world-protocol/Wire.h"
#include "module/app/world-protocol/qw.pb.h"
#include "module/app/world/area/zone/UIBlockArea.h"
#include "module/app/world/gesture/fun-action/FunActions.h"
#include "module/app/world/item/quick-slot/QuickSlotKinds.h"
#include "module/app/world/item/quick-slot/QuickSlots.h"
#include "module/app/world/item/quick-slot/WorldQuickSlotManageController.h"
#include "module/app/world/shop/IWorldShop.h"
#include "module/app/world/testing/Catalogue.h"
#include "module/app/world/testing/ScreenTest.h"
#include "module/app/world/testing/WorldTest.h"

namespace QuveloWorld {
namespace {

// Seven commas make eight parts; the first and the last are filled, the six between them empty.
const std::string kept = "item|item_bubbles,,,,,,,funaction|SLOT2";

TEST(QuickSlotsText, EightPartsOrNothing) {
    EXPECT_EQ(QuickSlots::Text(QuickSlots::Parse(kept)), kept);
    // One part instead of eight is dropped as a whole, and eight empty slots are written as seven
    // commas.
    EXPECT_EQ(QuickSlots::Text(QuickSlots::Parse("item|item_bubbles")), ",,,,,,,");
    // Eight parts again, so the text is read. The capital letter doesn't matter, and the
    // incomplete "b" and "|" don't spoil the first part.
    EXPECT_EQ(QuickSlots::Parse("Item|a,b,|,,,,,")[0].category, Shortcut::Item);
}

/// With what the server keeps.
class QuickSlotsTest : public WorldTest {
protected:
    QuickSlotsTest() {
        engine::Instantiate(*engine::Resources::Load<engine::Template>("world/screen"));
        OpenContent(world);
        ShowCatalogue(world, R"({"contents":[]})");
    }
    void Load() {
        qwpb::ResGetOption options;
        qwpb::UserOption& option = *options.add_options();
        option.set_key("QuickSlots");
        option.mutable_value()->set_svalue(kept);
        Reply(options);
    }
    // The editor must be open, as the pointer isn't checked.
    static WorldQuickSlotManageController& Editor() {
        return *WorldBasePopup::FindActive<WorldQuickSlotManageController>();
    }

    // Members are built before the constructor's body runs, so the tables and the slots are there
    // when the screen is instantiated.
    MasterData::WithTables tables{{"Item", "WorldLocalization"}};
    QuickSlots& slots = scene.Add<QuickSlots>();
};

TEST_F(QuickSlotsTest, GesturesRestWhereTheirButtonDoes) {
    ShowCatalogue(world, R"({"contents":[{"id":"wave","path":"figures/wave"}]})");
    // `isUsable` doesn't wait for the catalogue, so the gesture is fetched beforehand and `Settle`
    // lets the answer in.
    QuveloContentsExtention::FindContentAsync("wave");
    world.Settle();
    auto* gesture = QuickSlotKind::Of({"gesture", "wave"});
    EXPECT_TRUE(gesture->isUsable("wave"));
    // The gesture stays the same throughout; only this button, while it exists, makes it unusable.
    auto& ride = world.Create("Ride").Add<BlockedButton>(
        [](auto& blocked) { blocked.button = UIBlockSetting::UIType::Gesture; });
    EXPECT_FALSE(gesture->isUsable("wave"));
    engine::DestroyNow(ride);
    EXPECT_TRUE(gesture->isUsable("wave"));
}

/// Remembers what it was opened for.
class Shop : public WorldFeature, public IWorldShop {
public:
    // Only `EnterShopPopup` leaves a trace; the others do nothing.
    void StartPurchase(const QuveloContent&, int, Question, Bought) override {}
    void PurchaseAttachObject(const std::vector<std::string>&, const QuveloContent&,
                              std::function<engine::RoutineOf<bool>()>, Bought) override {}
    void PurchaseVehicle(const QuveloContent&, Bought) override {}
    void StartPurchaseList(const std::vector<QuveloContent>&, Bought) override {}
    void StartPurchasePackage(const std::string&, Bought) override {}
    void EnterShopPopup(const std::string& key) override { wanted = key; }
    void OpenInAppPurchasePopup(bool) override {}
    std::string wanted;
};

TEST_F(QuickSlotsTest, WhatHasRunOutLeadsToTheShop) {
    auto& shop = scene.Add<Shop>();
    Begin();
    auto& editor = *WorldBasePopup::Create<WorldQuickSlotManageController>();
    for (const char* slot : {"vehicle|vehicle_scooter", "item|item_bubbles"}) {
        Shortcut shortcut = Shortcut::Parse(slot);
        // The user has neither, so both are unusable, yet `Use` must still reach the shop with the
        // key of that very thing. The two go different ways, through `Ride` and `UseItem`.
        EXPECT_FALSE(QuickSlotKind::Of(shortcut)->isUsable(shortcut.key));
        editor.quickSlots[0]->SetData(shortcut);
        editor.quickSlots[0]->Use(0);
        EXPECT_EQ(shop.wanted, shortcut.key);
    }
}

TEST_F(QuickSlotsTest, AGestureIsGoneOnlyWhenTheCatalogueSaysSo) {
    auto answer = [this](const std::string& json) {
        world.shell.Answer("onFindContentsJson", [json](std::span<const engine::ShellValue> given) {
            // The last argument is the handler that waits for the result; it is called before the
            // shell's own call returns.
            given.back().To<std::shared_ptr<engine::ShellHandler>>()->FromShell(
                "onFindContentsJson", {json});
            return engine::ShellValue();
        });
    };
    world.shell.Answer("isNullContent", true);
    answer("");
    auto& editor = *WorldBasePopup::Create<WorldQuickSlotManageController>();
    WorldQuickSlot& slot = *editor.quickSlots[0];
    slot.SetData({"gesture", "wave"});
    world.Run(1);
    EXPECT_FALSE(slot.IsEmpty());
    // Now the catalogue does answer, with a list that lacks the gesture. `SetData` isn't called
    // again, so the slot has to find this out by itself.
    answer(R"({"contents":[]})");
    world.Run(2);
    EXPECT_TRUE(slot.IsEmpty());
}

TEST_F(QuickSlotsTest, AreAskedForUntilTheyAreThere) {
    Begin();
    Come("me");
    Lose();
    // The connection was lost before any answer, so the slots must have asked again by the time
    // `Load` replies.
    world.Run(3);
    Load();
    world.Run(0.1);
    EXPECT_EQ(QuickSlots::Text(slots.Get()), kept);
}

TEST_F(QuickSlotsTest, TheEditorDoesNotStayOverAGame) {
    auto& editor = *WorldBasePopup::Create<WorldQuickSlotManageController>();
    editor.Open();
    world.Run(0.5);
    // Had the editor not opened, the last check would pass without proving anything.
    ASSERT_TRUE(slots.IsEditing());
    WorldFlags::Set(isGameMode, true);
    world.Run(0.5);
    EXPECT_FALSE(slots.IsEditing());
}

TEST_F(QuickSlotsTest, TheEditorSavesOnlyOverWhatIsKnown) {
    Begin();
    Come("me");
    slots.Open(0);
    // The editor waits for what the server keeps, but the wish isn't forgotten: after `Load` it
    // opens without another call.
    EXPECT_FALSE(slots.IsEditing());
    Load();
    world.Run(0.5);
    ASSERT_TRUE(slots.IsEditing());
    // `Open(0)` has chosen the first slot, so the gesture goes there at once, in place of the
    // item.
    slots.Take({"gesture", "wave"});
    // No slot is chosen any more: the latest waits for one.
    slots.Take({"pose", "old"});
    slots.Take({"pose", "new"});
    // "new" has replaced "old" as the one that waits, and the tap puts it into the third slot.
    Editor().quickSlots[2]->OnClick();
    Editor().OnClickSave();
    // Compared with `kept`, the first slot has changed from the item to the gesture and the third
    // from empty to the pose. The last is saved as it was.
    std::string saved = "gesture|wave,,pose|new,,,,,funaction|SLOT2";
    auto told = Wire::Decode<qwpb::ReqSetOption>(server.calls.back().request);
    EXPECT_EQ(told->options(0).value().svalue(), saved);
    Reply(qwpb::ResSetOption());
    world.Run(0.5);
    EXPECT_FALSE(slots.IsEditing());
    EXPECT_EQ(QuickSlots::Text(slots.Get()), saved);
}

}  // namespace
}  // namespace QuveloWorld
