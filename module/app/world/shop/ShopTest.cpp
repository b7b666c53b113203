/*
 * Plays purchases through from the call to the shop up to the balance, the belongings and the
 * popups that follow. WorldTest's side stands for the room's server, Reply and Lose ending a call
 * to it, while a Till keeps the account with its coins, its things and a count of payments. Most
 * tests set the phone's knowledge and the account apart on purpose and check which of them the
 * shop goes by. Time passes just when a test runs the world, so each step waits for answers and
 * popups before it looks. The later tests cover trying things on, the lists and the look of the
 * shop.
 */
#include "module/QUVELO.API/QuveloRuntimeSettings.h"
#include "module/QUVELO.API/session/QuveloUserInfo.h"
#include "module/QUVELO.Assets/QuveloAssetRequest.h"
#include "module/QUVELO.Common/text/WorldLocalization.h"
#include "module/app/home/cards/Card.h"
#include "module/app/home/store/WorldInAppPurchaseController.h"
#include "module/app/master-data/testing/WithTables.h"
#include "module/app/orders/testing/Till.h"
#include "module/app/room-common/AvatarMotions.h"
#include "module/app/state/WorldFlags.h"
#include "module/app/world-protocol/qw.pb.h"
#include "module/app/world/avatar/QuveloLoadingContainer.h"
#include "module/app/world/gesture/WorldGesturesPopup.h"
#include "module/app/world/item/Balance.h"
#include "module/app/world/item/WorldInventoryPopup.h"
#include "module/app/world/movement/QuveloStateController.h"
#include "module/app/world/outfit/Outfits.h"
#include "module/app/world/outfit/WorldCoordiPopup.h"
#include "module/app/world/screen/BuyConfirmPopup.h"
#include "module/app/world/screen/WorldToast.h"
#include "module/app/world/shop/BuyMannequinItemPopup.h"
#include "module/app/world/shop/CoinAlertPopup.h"
#include "module/app/world/shop/WorldShopController.h"
#include "module/app/world/shop/WorldShopPopup.h"
#include "module/app/world/shop/WorldShopPopupConfirmView.h"
#include "module/app/world/testing/Catalogue.h"
#include "module/app/world/testing/ScreenTest.h"
#include "module/app/world/testing/WorldTest.h"

namespace QuveloWorld {
namespace {

// Small differences carry the tests: ANI_2 has no price and so isn't put on a shelf,
// item_superjump alone has a start date, and vehicle_scooter alone costs vokk.
const std::string catalogue = R"({"contents":[
    {"id":"item_bubbles","price":30,"keywords":["worlditem"]},
    {"id":"item_superjump","price":1250,"startDate":7,"keywords":["worlditem"]},
    {"id":"item_giant","price":5,"keywords":["worlditem"]},
    {"id":"vehicle_scooter","price":300,"isVokk":true,"keywords":["worlditem"]},
    {"id":"ANI_1","title":"A dance with a rather long name","price":80,"path":"x","keywords":["worldgesture"]},
    {"id":"ANI_2","title":"For nothing","path":"x","keywords":["worldgesture"]}]})";

/// In a room whose server the test plays; the service's payments are answered too.
class ShopTest : public WorldTest {
protected:
    // The members come first, so the tables are loaded and the shop's controller exists before the
    // screen, the catalogue and the account are set. Popups need that screen to be created at all.
    ShopTest() {
        screen = engine::Instantiate(*engine::Resources::Load<engine::Template>("world/screen"));
        ShowCatalogue(world, catalogue);
        QuveloRuntimeSettings::Active().APIHost = "https://api.test";
        // It says nothing of the account.
        world.http.Answer("https://api.test/AccountUser_v5", "{}");
        // The phone starts with 100 coins and two bubbles. Tests with a Till set the account's
        // side themselves.
        QuveloAccountUser::Apply(
            R"({"user":{"coin":100},"hasItems":[{"id":"item_bubbles","qty":2}]})");
    }
    // Tests copy this and change the id, and the price stays 30 coins whatever the catalogue says:
    // ANI_1 costs 80 there.
    static QuveloContent Bubbles() {
        QuveloContent content;
        content.id = "item_bubbles";
        content.price = 30;
        return content;
    }
    /// "" when it was bought, "silent" when nothing was told.
    std::string Buy(const QuveloContent& content, int count) {
        // The callback holds a reference to this local, so Buy suits orders that end within the
        // simulated second. Tests with late answers keep a string of their own and wait with
        // Until.
        std::string told = "silent";
        shop.StartPurchase(content, count, IWorldShop::Question::None,
                           [&told](const std::string& error) { told = error; });
        world.Run(1);
        return told;
    }

    MasterData::WithTables tables{{"Item", "Shop", "ItemPackage", "WorldLocalization"}};
    engine::Ref<engine::SceneObject> screen;
    WorldShopController& shop = scene.Add<WorldShopController>();
};

TEST_F(ShopTest, PaysWhatItCostsAndCountsWhatWasBought) {
    Begin();
    Come("me");
    Till till(world);
    till.coins = 100;
    // Another device has bought one.
    till.owned["item_bubbles"] = 3;
    // Three at 30 take 90 of the 100 coins. The account's three bubbles become six; counting from
    // the phone's two would give five.
    EXPECT_EQ(Buy(Bubbles(), 3), "");
    EXPECT_EQ(Balance::Of("coin"), 10);
    EXPECT_EQ(Balance::Of("vokk"), 9);
    EXPECT_EQ(QuveloAccountUser::GetItemQuantity("item_bubbles"), 6);
    // Too little: an offer, and nobody is told.
    EXPECT_EQ(Buy(Bubbles(), 1), "silent");
    EXPECT_TRUE(WorldBasePopup::FindActive<CoinAlertPopup>());
    // An order for none ends without payment and without a word, so the count of payments stays at
    // one.
    EXPECT_EQ(Buy(Bubbles(), 0), "silent");
    EXPECT_EQ(till.paid, 1);
}

TEST_F(ShopTest, TellsWhyTheServiceSellsNothing) {
    Begin();
    Come("me");
    Till till(world);
    // 33205 goes first, since an alert opened for 33204 could still be up in a second round and
    // spoil the check that there is none.
    for (const char* code : {"33205", "33204"}) {
        // The phone believes in 100 coins and so lets the order of 30 go out, while the account
        // has 7. After the refusal the phone has to show 7.
        Balance::Set("coin", 100);
        till.coins = 7;
        till.Serve("PaymentRequest_v3", [code](const auto&) {
            // The raw string ends just after the quote that opens the code; the last piece closes
            // it.
            return R"({"isSuccess":false,"errorCode":")" + std::string(code) + "\"}";
        });
        EXPECT_EQ(Buy(Bubbles(), 1), code);
        EXPECT_EQ(bool(WorldBasePopup::FindActive<CoinAlertPopup>()), code == std::string("33204"));
        EXPECT_EQ(Balance::Of("coin"), 7) << "what the phone has thought is mended";
    }
}

TEST_F(ShopTest, NothingIsPaidTwiceWhenAnswersGetLost) {
    Begin();
    Come("me");
    Till till(world);
    Balance::Set("coin", 500);
    till.owned["item_bubbles"] = 2;
    QuveloContent cap = Bubbles();
    cap.id = "HAT_00";
    cap.isFixedTerm = true;
    // A thing for a fixed term takes its price from this list, here 30 for a term of 7.
    cap.fixedTermItems = {{.price = 30, .fixedTerm = 7}};
    std::string told;
    auto hear = [&told](const std::string& error) { told = error; };
    auto bought = [&] {
        // Waits for any word at all; an empty one then means that the thing was bought.
        EXPECT_TRUE(till.Until([&] { return told != "silent"; }));
        return told.empty();
    };
    till.ExpectOnePayment([&] {
        told = "silent";
        shop.StartPurchase(Bubbles(), 1, IWorldShop::Question::None, hear);
        return bought();
    });
    // Phone and account start level again, so that the comparison of coins at the end speaks of
    // the second order alone.
    till.coins = 500;
    Balance::Set("coin", 500);
    EXPECT_EQ(QuveloAccountUser::GetItemQuantity("item_bubbles"), till.owned["item_bubbles"]);
    till.ExpectOnePayment(
        [&] {
            told = "silent";
            shop.StartPurchaseList({cap}, hear);
            // Takes the cap out of the account again: clothes that are owned aren't paid for, and
            // another try would find nothing to pay.
            return bought();
        },
        [&] { till.owned.erase("HAT_00"); });
    EXPECT_EQ(Balance::Of("coin"), till.coins);
}

TEST_F(ShopTest, WhatAnotherDeviceHasBoughtIsntPaidOnceMore) {
    Begin();
    Come("me");
    Till till(world);
    struct Case {
        const char* id;
        int owned;
        std::string told;
        int paid;
    };
    // The service also lists what there is none of any more.
    const Case cases[] = {{"ANI_1", 1, "33205", 0},
                          {"vehicle_scooter", 1, "33205", 0},
                          {"vehicle_scooter", 0, "", 1},
                          {"item_bubbles", 1, "", 1}};
    for (const Case& each : cases) {
        till.owned[each.id] = each.owned;
        till.paid = 0;
        QuveloContent content = Bubbles();
        content.id = each.id;
        EXPECT_EQ(Buy(content, 1), each.told) << each.id;
        EXPECT_EQ(till.paid, each.paid) << each.id;
    }
    // Clothes are put on all the same, and the others paid.
    till.owned["HAT_00"] = 1;
    // Coins and payments are set once, before both tries. The first pays 30 for TOP_00 alone and
    // leaves 70; the second finds both owned, pays nothing and still reports success.
    till.coins = 100;
    till.paid = 0;
    std::vector<QuveloContent> clothes(2, Bubbles());
    clothes[0].id = "HAT_00";
    clothes[1].id = "TOP_00";
    for (int tries = 0; tries < 2; ++tries) {
        std::string told = "silent";
        shop.StartPurchaseList(clothes, [&told](const std::string& error) { told = error; });
        world.Run(1);
        EXPECT_EQ(told, "");
        EXPECT_EQ(till.coins, 70);
        EXPECT_EQ(till.paid, 1);
    }
}

TEST_F(ShopTest, ClothesThatWereTickedWhileTheOrderWasUnderWayArentKept) {
    ShowCatalogue(world, R"({"contents":[{"id":"TOP_03","property":19,"price":30},
                                         {"id":"HAT_00","property":42,"price":30}]})");
    world.http.Answer("https://api.test/WishItemListRequest", R"({"isSuccess":true})");
    scene.Add<Outfits>();
    Begin();
    Come("me");
    Till till(world);
    // Leads from the outfit popup through the question to an order that is still on its way.
    // BeLate comes after both popups have opened and right before the confirmation, so the caller
    // can act before the order ends. The popup is returned as a Ref, which turns false when it is
    // gone.
    auto order = [&](const char* id, bool wears) {
        auto* popup = WorldBasePopup::Create<WorldCoordiPopup>();
        popup->Show({"TOP_03", "HAT_00"});
        auto choice = popup->Ask();
        world.Run(0.7);
        popup->UpdateSelected(id);
        popup->OnClickPurchase();
        world.Run(0.7);
        till.BeLate();
        auto* question = WorldBasePopup::FindActive<BuyMannequinItemPopup>();
        question->option->isOn = wears;
        question->OnConfirm();
        world.Run(1);
        return std::pair(engine::Ref(*popup), choice);
    };
    auto [popup, choice] = order("TOP_03", true);
    // HAT_00 is ticked after the order for TOP_03 has left. The popup closes by itself when that
    // ends, and its outfit holds the top without the hat.
    popup->UpdateSelected("HAT_00");
    ASSERT_TRUE(till.Until([&] { return !popup; }));
    const std::optional<Outfit> outfit = choice.Take();
    ASSERT_TRUE(outfit);
    EXPECT_TRUE(outfit->Has(QuveloPropertyFlag::ClothesTop));
    EXPECT_FALSE(outfit->Has(QuveloPropertyFlag::AccessoryHeadwear));
    // Who has closed it hears of it, too.
    order("HAT_00", false).first->OnCancel();
    EXPECT_TRUE(till.Until([] {
        auto* toast = WorldBasePopup::FindActive<WorldToast>();
        return toast &&
               toast->message->text == MasterData::WorldLocalization::Get("SHOP_MSG_COMPLETE");
    }));
    auto isKept = [this] {
        // Looks through all calls so far, so the check that nothing is kept has to come before the
        // order that does keep something.
        return std::ranges::any_of(server.calls, [](const auto& call) {
            return call.path == QWorld::DecorateAndFreeze.path;
        });
    };
    EXPECT_FALSE(isKept());
    // And has it on, if that was wished.
    till.owned.clear();
    // Phone and account both forget the hat, or it would count as owned and not be bought anew.
    QuveloAccountUser::Apply(R"({"hasItems":[]})");
    order("HAT_00", true).first->OnCancel();
    EXPECT_TRUE(till.Until(isKept));
    EXPECT_EQ(server.Last(QWorld::DecorateAndFreeze).item(), "HAT_00");
}

TEST_F(ShopTest, WhoReadsAPriceSeesWhatTheyHave) {
    Begin();
    Come("me");
    Till till(world);
    till.coins = 77;
    auto ask = [this](const WorldShopData& goods) {
        WorldShopPopupConfirmView::Ask(goods, {});
        world.Run(0.5);
    };
    ask({.content = Bubbles(), .shop = MasterData::Shop::Get("item_bubbles")});
    // Opening the question is enough to bring the account's 77 coins to the phone, which knew of
    // 100; nothing has been bought.
    EXPECT_EQ(Balance::Of("coin"), 77);
    // What another device buys meanwhile is no more for sale.
    QuveloContent gesture = Bubbles();
    gesture.id = "ANI_1";
    ask({.content = gesture});
    // The gesture turns up in the account after the question has opened, so what was known then is
    // out of date. Confirming closes the question and pays nothing.
    till.owned["ANI_1"] = 1;
    engine::Ref question(*WorldBasePopup::FindActive<WorldShopPopupConfirmView>());
    question->OnConfirm();
    world.Run(1);
    EXPECT_FALSE(question);
    EXPECT_EQ(till.paid, 0);
}

TEST_F(ShopTest, TheShopHearsOfWhatWasBoughtAlsoWhenTheQuestionIsGone) {
    Begin();
    Come("me");
    Till till(world);
    // With late answers the order is still under way when the question is cancelled half a second
    // after the confirmation. The callback must come although its popup no longer exists.
    till.BeLate();
    bool isTold = false;
    WorldShopPopupConfirmView::Ask({.content = Bubbles()}, [&isTold] { isTold = true; });
    world.Run(0.5);
    engine::Ref question(*WorldBasePopup::FindActive<WorldShopPopupConfirmView>());
    question->OnConfirm();
    world.Run(0.5);
    question->OnCancel();
    world.Run(0.5);
    EXPECT_FALSE(question);
    EXPECT_TRUE(till.Until([&isTold] { return isTold; }));
}

TEST_F(ShopTest, NobodyIsSentForMoneyBeforeTheAccountWasAsked) {
    Begin();
    Come("me");
    Till till(world);
    auto buy = [this](const char* id) {
        // With 5 coins on the phone a price of 30 looks too high, and yet no alert may open while
        // the account can still be asked.
        Balance::Set("coin", 5);
        QuveloContent content = Bubbles();
        content.id = id;
        const std::string told = Buy(content, 1);
        EXPECT_FALSE(WorldBasePopup::FindActive<CoinAlertPopup>()) << id;
        return told;
    };
    // The account is as poor as the phone here, but it owns the scooter, and that is told before
    // the lack of money.
    till.coins = 5;
    till.owned["vehicle_scooter"] = 1;
    EXPECT_EQ(buy("vehicle_scooter"), "33205") << "it came from another device";
    till.coins = 300;
    // The account has 300 by now, so the order is paid and 270 are left.
    EXPECT_EQ(buy("item_bubbles"), "") << "coins did";
    EXPECT_EQ(till.coins, 270);
    // Who hears nothing goes by what is known.
    Balance::Set("coin", 5);
    // With the answers held back the shop has to fall back on the 5 coins it knows of, and the
    // alert comes after all, within ten seconds.
    world.http.Hold();
    shop.StartPurchase(Bubbles(), 1, IWorldShop::Question::None, {});
    EXPECT_TRUE(world.RunUntil([] { return WorldBasePopup::FindActive<CoinAlertPopup>(); }, 10));
}

TEST_F(ShopTest, TheQuestionNamesTheMoneyThatAGestureCosts) {
    Begin();
    Come("me");
    QuveloContent gesture = Bubbles();
    // Bubbles are priced in coins; the flag alone switches the question to the other currency.
    gesture.isVokk = true;
    shop.StartPurchase(gesture, 1, IWorldShop::Question::Gesture, {});
    world.Run(0.5);
    auto* question = WorldBasePopup::FindActive<BuyGestureConfirmPopup>();
    ASSERT_TRUE(question);
    EXPECT_TRUE(question->vokk->Active());
    EXPECT_FALSE(question->coin->Active());
}

TEST_F(ShopTest, PackagesArePaidInTheRoomAndALostAnswerIsLookedUp) {
    Begin();
    Come("me");
    Till till(world);
    till.coins = 1000;
    std::string told;
    auto buy = [&] {
        told = "silent";
        Balance::Set("coin", 1000);
        shop.StartPurchasePackage("package_bubbles",
                                  [&](const std::string& error) { told = error; });
        world.Run(0.5);
    };
    buy();
    // The reply names the currency but sets no amount. Protobuf reads an unset number as 0, and so
    // the balance falls from 1000 to 0.
    qwpb::ResBuyPackageItem response;
    response.mutable_cash()->set_cashid("COIN");
    response.mutable_item()->set_count(7);
    Reply(response);
    world.Run(0.1);
    EXPECT_EQ(told, "");
    EXPECT_EQ(Balance::Of("coin"), 0);
    EXPECT_EQ(QuveloAccountUser::GetItemQuantity("item_bubbles"), 7);

    // A lost answer leaves open whether the room has sold the package. The account is changed
    // after the order has gone out: five more bubbles mean that it was bought, none more end in
    // error 30000.
    for (int more : {0, 5}) {
        buy();
        till.owned["item_bubbles"] += more;
        Lose();
        EXPECT_TRUE(till.Until([&] { return told != "silent"; }));
        EXPECT_EQ(told, more > 0 ? "" : "30000");
    }
}

TEST_F(ShopTest, TheRoomIsToldOnceThatTheUserIsBackFromTheShop) {
    Begin();
    Come("me");
    // Gives the calls since the last look, not a total: it is 1 after entering and 1 again after
    // leaving. Each use therefore belongs to the step right before it.
    auto asked = [this] {
        std::vector<std::string> names = server.Names();
        return std::ranges::count(names, "ShopBusy");
    };
    // Two requests in a row make one popup and one message to the room, and the popup opens before
    // the room has replied.
    shop.EnterShopPopup();
    shop.EnterShopPopup();
    // It doesn't wait for the answer.
    world.Run(1);
    auto* popup = WorldBasePopup::FindActive<WorldShopPopup>();
    ASSERT_TRUE(popup);
    EXPECT_EQ(asked(), 1);
    Reply(qwpb::ResShopBusy());
    // Behind a broken line the room has forgotten it.
    scene.Get<WorldController>()->Tell(&WorldFeature::OnRoomReentered);
    EXPECT_EQ(asked(), 1);
    EXPECT_TRUE(server.Last(QWorld::ShopBusy).enter());
    Reply(qwpb::ResShopBusy());
    // However it ends.
    DestroyNow(popup->Object());
    world.Step();
    EXPECT_EQ(asked(), 1);
    EXPECT_FALSE(server.Last(QWorld::ShopBusy).enter());
    // Lost, it goes once more.
    Lose();
    EXPECT_EQ(asked(), 1);
    EXPECT_FALSE(server.Last(QWorld::ShopBusy).enter());
    // A room that hears nothing keeps nobody from the shop.
    Lose();
    // Entering works again although the messages before it and after it get lost.
    shop.EnterShopPopup();
    Lose();
    world.Run(1);
    EXPECT_TRUE(WorldBasePopup::FindActive<WorldShopPopup>());
}

TEST_F(ShopTest, WhoRidesStandsWhileHeTriesThingsOn) {
    Begin();
    Come("me");
    auto& ride = world.Create("Ride").Add<AvatarMode>([](AvatarMode& mode) { mode.user = "me"; });
    auto& mirror = world.Create("Mirror");
    mirror.Add<TryOn>();
    // TryOn switches the riding mode off for as long as it exists; its destruction brings the mode
    // back. DestroyNow makes that happen before the next line looks.
    EXPECT_FALSE(ride.Enabled());
    DestroyNow(mirror);
    EXPECT_TRUE(ride.Enabled());
}

TEST_F(ShopTest, WhoRidesAlongDoesSoAgainAfterTheShop) {
    // Needs a container that loads an avatar, since the test reads the state of its animator.
    // Motions are played once that avatar is there.
    UseContainer<QuveloLoadingContainer, AvatarMotions>();
    Begin();
    PlayerInfo& me = Come("me");
    auto& motions = *me.Get<AvatarMotions>();
    ASSERT_TRUE(world.RunUntil([&] { return motions.HasAvatar(); }, 10));
    world.Create("Ride").Add<AvatarMode>([](AvatarMode& mode) {
        mode.user = "me";
        mode.mode = {"Vehicle", {}};
    });
    motions.PlayAnimation("Passenger");
    auto& mirror = world.Create("Mirror");
    mirror.Add<TryOn>();
    // As vehicles on sale have it.
    motions.PlayAnimation("Vehicle_Idle");
    DestroyNow(mirror);
    const engine::MotionPlayer& animator = *me.Get<AvatarContainer>()->Animator();
    EXPECT_EQ(animator.StateName(animator.LayerNumber("Vehicle")), "Passenger");
}

TEST_F(ShopTest, AfterTheShopTheAvatarGoesOnWithWhatItDid) {
    auto wave = engine::Make<engine::Clip>();
    // The clip lasts one second. The first visit falls into it and the avatar goes on with its
    // action; two seconds later it is over.
    wave->length = 1;
    QuveloAssetCache::Set("ANI_WAVE", wave);
    ShowCatalogue(world, R"({"contents":[{"id":"ANI_WAVE","path":"$ANI_WAVE"}]})");
    UseContainer<PlainContainer, AvatarMotions, QuveloStateController>();
    Begin();
    PlayerInfo& me = Come("me");
    auto& states = *me.Get<QuveloStateController>();
    auto visit = [this] {
        auto& mirror = world.Create("Mirror");
        mirror.Add<TryOn>();
        DestroyNow(mirror);
    };
    states.UpdateActionState("ACTION:ANI_WAVE:false");
    ASSERT_TRUE(world.RunUntil([&] { return !me.Get<AvatarMotions>()->PlayingGesture().empty(); }));
    visit();
    EXPECT_EQ(states.currState(), QUVELO_STATE::ACTION);
    // It is over, though nothing else has begun.
    world.Run(2);
    // The state stays at ACTION after the clip has ended. A visit then must not bring the finished
    // gesture back, and the avatar ends up idle.
    EXPECT_EQ(states.currState(), QUVELO_STATE::ACTION);
    visit();
    EXPECT_EQ(states.currState(), QUVELO_STATE::IDLE);
}

TEST_F(ScreenTest, ListsThatGotNoAnswerAskAgainByAButton) {
    MasterData::WithTables tables({"Item", "Shop", "WorldLocalization"});
    OpenContent(world);
    // Something has to be owned, or the inventory's list would stay empty even with an answer.
    QuveloAccountUser::Apply(R"({"hasItems":[{"id":"item_superjump","qty":2}]})");
    // Opens a popup without a catalogue, checks the message on every size of phone, then brings
    // the catalogue back and taps the button. The list must fill without the popup being opened
    // again.
    auto expectAgain = [this](WorldBasePopup& popup, const engine::Ref<WorldList>& list) {
        LoseCatalogue(world);
        popup.Open();
        world.Run(0.7);
        auto& why = *list->empty->Get<WhyEmpty>();
        EXPECT_TRUE(why.text->text.starts_with("There is no connection")) << why.text->text;
        engine::ExpectFitsEveryPhone(world, popup.Object().name, [this](bool up) { Turn(up); });
        // The check before turns the phone about, so it is set to a known position before the tap.
        Turn(true);
        ShowCatalogue(world, catalogue);
        Tap(*why.again);
        world.Run(0.7);
        world.Settle();
        EXPECT_GT(list->Count(), 0) << popup.Object().name;
        popup.Close();
        world.Run(0.5);
    };
    auto* shop = WorldBasePopup::Create<WorldShopPopup>();
    expectAgain(*shop, shop->list);
    auto* gestures = WorldBasePopup::Create<WorldGesturesPopup>(WorldBasePopup::LAYER::MENU);
    expectAgain(*gestures, gestures->list);
    auto* things = WorldBasePopup::Create<WorldInventoryPopup>(WorldBasePopup::LAYER::MENU);
    expectAgain(*things, things->list);
}

TEST_F(ScreenTest, TheShopShowsWhatItSells) {
    MasterData::WithTables tables({"Item", "Shop", "WorldLocalization"});
    OpenContent(world);
    ShowCatalogue(world, catalogue);
    QuveloAccountUser::Apply(
        R"({"user":{"coin":1234567,"vokk":20},"hasItems":[{"id":"vehicle_scooter","qty":1}]})");
    auto* popup = WorldBasePopup::Create<WorldShopPopup>();
    popup->selectedContentId = "item_superjump";
    popup->Open();
    world.Run(0.7);
    world.Settle();
    // The popup opens on the shelf where the selected thing lies.
    EXPECT_EQ(popup->tabs->Chosen(), ShopGoods::Items);
    // Three ids in the catalogue start with item_, but a shelf takes just those with an Item row
    // and a Shop row of the type "item".
    EXPECT_EQ(popup->list->Count(), 2);
    ExpectLook("module/app/world/shop", "Items");
    popup->tabs->Choose(ShopGoods::Gestures);
    world.Run(0.2);
    // ANI_2 costs nothing and is missing here.
    EXPECT_EQ(popup->list->Count(), 1);
    popup->tabs->Choose(ShopGoods::Vehicles);
    world.Run(0.2);
    // The scooter is owned already and vehicles are sold once, so there is nothing to buy.
    EXPECT_FALSE(popup->buyButton->Active());

    popup->tabs->Choose(ShopGoods::Recommended);
    world.Run(0.2);
    popup->OnClickBuy();
    world.Run(0.5);
    auto* question = WorldBasePopup::FindActive<WorldShopPopupConfirmView>();
    question->bundles->Choose(1);
    world.Run(0.2);
    world.Settle();
    EXPECT_EQ(question->txtPrice->text, "150");
    ExpectLook("module/app/world/shop", "Buy");
    EXPECT_FALSE(question->elsewhere->Active());
    // The first question has to be gone, or the search after the second click could find it
    // instead of the new one.
    question->Close();
    world.Run(0.5);
    // Without a bag nothing of it can be used here.
    WorldFlags::Set(isInventoryEnabled, false);
    popup->OnClickBuy();
    world.Run(0.5);
    EXPECT_TRUE(WorldBasePopup::FindActive<WorldShopPopupConfirmView>()->elsewhere->Active());
}

TEST_F(ShopTest, CurrencyIsSoldInsideOfTheRoom) {
    Begin();
    Card::SetCards("IAP", {});
    // While purchases are off the call must open nothing. Switched on, the same call opens the
    // store, where `true` selects the second toggle.
    QuveloRuntimeSettings::Active().canInAppPurchase = false;
    shop.OpenInAppPurchasePopup(true);
    EXPECT_FALSE(Popup::ActivePopup());
    QuveloRuntimeSettings::Active().canInAppPurchase = true;
    shop.OpenInAppPurchasePopup(true);
    world.Run(0.5);
    auto* store = dynamic_cast<WorldInAppPurchaseController*>(Popup::ActivePopup());
    ASSERT_TRUE(store);
    EXPECT_TRUE(store->toggles[1]->isOn);
}

}  // namespace
}  // namespace QuveloWorld
