/*
 * Plays the stores and their offers against a scripted shell and service. The catalogue and the
 * card feed come as JSON, the shell's purchase call is caught together with its listener, and Sell
 * later reports an outcome to that listener. The tests then look at the user's balance, the cards
 * and the popups. Since the fixture keeps the listener of the latest purchase call alone, a Sell
 * needs a purchase before it.
 */
#include "engine/base/Format.h"
#include "module/QUVELO.GUI/screen/Loading.h"
#include "module/QUVELO.GUI/screen/Toast.h"
#include "module/app/home/games/RewardController.h"
#include "module/app/home/store/IAPCard.h"
#include "module/app/home/store/IAPPackageCard.h"
#include "module/app/home/store/InAppPackageController.h"
#include "module/app/home/store/InAppPurchaseController.h"
#include "module/app/home/store/WorldInAppPurchaseController.h"
#include "module/app/home/testing/HomeTest.h"
#include "module/app/orders/AccountSync.h"
#include "module/app/popup/MessageBox.h"

namespace {

// The feed refers to these by code. Gaps are on purpose for the tests: "s4" doesn't say how many
// slots it brings, and "unsold" has no storeProductType.
constexpr const char* packages = R"({"currencyPackages": [
    {"code": "c1", "storeProductType": "x", "coin": 100, "bonusCoin": 20},
    {"code": "once", "storeProductType": "x", "coin": 1000},
    {"code": "s3", "storeProductType": "x", "slot": 1},
    {"code": "s4", "storeProductType": "x"},
    {"code": "day", "storeProductType": "x", "type": "DayPackage", "title": "Only today", "coin": 5000},
    {"code": "first", "storeProductType": "x", "type": "FirstDayPackage", "coin": 300},
    {"code": "unsold", "coin": 1}]})";

// Five cards, in an order that the tests count on: the legal notice is cell 4 of the full list.
// The store inside of worlds takes those of type IAP by a word in the title, so "Get coins" alone
// fills its coin tab.
constexpr const char* feed = R"([
    {"type": "IAPPackage", "referenceType": "currencyPackages", "references": [
        {"code": "day", "title": "Only today: many coins and a surprise", "header": "ONCE A DAY", "reference": {"code": "box", "title": "A box for you"}}]},
    {"type": "IAP", "title": "Get coins", "referenceType": "currencyPackages", "references": [
        {"code": "c1", "coin": 100, "bonusCoin": 20, "bonusDescription": "20 on top"},
        {"code": "once", "coin": 1000, "productType": "NonConsumable", "roundBadgeDescription": "BEST", "roundBadgeColor": "#7A5CF0",
         "reference": {"code": "c2", "coin": 900}}]},
    {"type": "IAP", "title": "Get vokk", "referenceType": "currencyPackages", "references": [{"code": "v1", "vokk": 10}]},
    {"type": "IAPSlot", "title": "More characters", "referenceType": "currencyPackages", "references": [{"code": "s2"}, {"code": "s3"},
        {"code": "s4", "title": "A fourth\\none"}]},
    {"type": "IAPLegalNotice", "title": "What you should know", "description": "Prices are those of your phone's store.\\nNo refunds."}])";

class StoreTest : public HomeTest {
protected:
    StoreTest() {
        User().isRegistered = true;
        User().maxCharacterSlot = 2;
        Card::SetCards("IAP", Card::ParseCards(feed));
        world.http.Answer("https://api/currencyPackages", packages);
        world.shell.Answer("isInitialized", true);
        world.shell.Answer("getDisplayPrice", "$1.99");
        // Leaves the purchase open: the code is noted and the listener kept until Sell speaks to
        // it. Each code is followed by a space, so "c1 " means that the shell was asked exactly
        // once.
        world.shell.Answer("purchase", [this](std::span<const engine::ShellValue> values) {
            asked += values[0].To<std::string>() + " ";
            listener = values[1].To<std::shared_ptr<engine::ShellHandler>>();
            return engine::ShellValue();
        });
        // The service writes S3 where the catalogue has s3. The slot test expects the shell to be
        // asked for "s3", so the case of the letters must not matter.
        Answer("ItemFindNextSlotRequest", R"({"nextSlotProduct": "S3"})");
        Answer("CookRandomBoxRequest", R"({"cooked": false})");
    }

    /// However busy the machine is.
    void LoadCatalogue() {
        EXPECT_TRUE(world.RunUntil([this] {
            world.Settle();
            return InAppPurchaseInitializer::IsInitialized();
        }));
    }

    /// The shell's store answers, from whatever state it is in.
    void Sell(const std::string& code, bool isSold = true, int reason = 5) {
        // The listener is null until something was purchased. The failure reason is sent with a
        // success too, where it must have no effect.
        listener->FromShell(
            "onPurchase",
            {engine::Format(R"({{"productId": "{0}", "isSuccess": {1}, "failureReason": {2}}})",
                            code, isSold ? "true" : "false", reason)});
        world.Run(0.3);
    }
    template <typename T>
    T& Cell(CardsController& list, size_t i) {
        // The index counts active cells, not cards. A cell of another type throws std::bad_cast,
        // so a test can't go on with the wrong card.
        return dynamic_cast<T&>(*list.ActiveCells().at(i));
    }
    static IAPCardItem& Item(IAPCard& card, size_t i) {
        return *card.contentsPanel->Child(i).Get<IAPCardItem>();
    }
    size_t Syncs() {
        // Without its first letter the name matches in either case. Reading the calls takes them
        // out, so this counts what came since the last reading.
        return size_t(std::ranges::count_if(world.shell.Calls(), [](const std::string& call) {
            return call.contains("yncCredit");
        }));
    }

    // Shared, so it can outlive the card or popup that asked, and a late Sell still reaches it.
    std::shared_ptr<engine::ShellHandler> listener;
    std::string asked;
};

// Beginning at the vokk card has to scroll the list by more than 200 units. A tap on the legal
// notice must then leave its cell higher than 150.
TEST_F(StoreTest, TheListShowsWhatIsSoldAndBeginsWhereItIsWished) {
    Turn(false);
    auto& store = *TemplateFactory::Instantiate<InAppPurchaseController>();
    store.initialPosition = CreditShopInitialPosition::Vokk;
    store.Open();
    EXPECT_TRUE(world.RunUntil([&] { return store.cardsController->Cards().size() == 5; }));
    world.Run(0.2);
    EXPECT_GT(store.cardsController->ScrollPosition(), 200);
    ExpectLook("store", "Store");
    world.Run(0.2);
    auto& notice = Cell<IAPLegalNoticeCard>(*store.cardsController, 4);
    notice.OnPrimaryButtonClick();
    world.Run(0.2);
    EXPECT_GT(store.cardsController->GetCellViewSize(*store.cardsController, 4), 150);
}

// The balance step by step: 1000, unchanged by the failure, then 1120 with 100 coins and 20 bonus,
// and still 1120 when the same success is reported again. "once" adds 1000 to make 2120, and the
// last c1, answered after the store has closed, makes 2240.
TEST_F(StoreTest, WhatIsBoughtCountsAtOnceAndOnce) {
    auto* store = WorldInAppPurchaseController::Open(WorldInAppPurchaseController::TAB::COIN);
    EXPECT_TRUE(world.RunUntil([&] { return !store->list->Cards().empty(); }));
    world.Run(0.3);
    ExpectLook("store", "WorldStore");
    world.Run(0.2);
    auto& card = Cell<IAPCard>(*store->list, 0);
    // Drops the calls made while the store opened, so that Syncs counts from here.
    world.shell.Calls();
    Item(card, 0).Purchase();
    // A second tap while the first purchase is open must not reach the shell.
    Item(card, 0).Purchase();
    EXPECT_EQ(asked, "c1 ");
    Sell("c1", false);
    EXPECT_EQ(User().coin, 1000);
    EXPECT_EQ(Syncs(), 0U);
    Item(card, 0).Purchase();
    Sell("c1");
    EXPECT_EQ(User().coin, 1120);
    EXPECT_EQ(Syncs(), 1U);
    Sell("c1");
    EXPECT_EQ(User().coin, 1120);
    // What can be bought once gives way to the ordinary package; the answer may come when the store has closed.
    Item(card, 1).Purchase();
    Sell("once");
    // The feed puts c2 with 900 coins under "once", so the same cell now shows that amount.
    EXPECT_EQ(Item(card, 1).valueText->text, "900");
    Item(card, 0).Purchase();
    store->Close();
    world.Run(0.5);
    Sell("c1");
    EXPECT_EQ(User().coin, 2240);
}

TEST_F(StoreTest, AStoreThatStaysSilentKeepsNobodyWaitingAndStillCounts) {
    LoadCatalogue();
    std::string told;
    // In the first round u1 buys and is still there when the success comes: 1000 + 120 = 1120. In
    // the second u1 buys but u2 is signed in by then, so the balance stays at 1120.
    for (const char* user : {"u1", "u2"}) {
        InAppPurchaser::Purchase("c1").Then(engine::Always(), [&told](const auto& outcome) {
            told +=
                outcome->reason == PurchaseFailureReason::ExistingPurchasePending ? "late " : "?";
        });
        // After 100 seconds the cover still stands and after 130 it is gone, so the store's
        // patience ends between the two.
        world.Run(100);
        EXPECT_TRUE(Loading::HasLoading());
        world.Run(30);
        EXPECT_FALSE(Loading::HasLoading());
        User().userId = user;
        Sell("c1");
        // Whoever is signed in by then hasn't bought it.
        EXPECT_EQ(User().coin, 1120);
    }
    // One word for each purchase: the success that follows the timeout brings no second outcome.
    EXPECT_EQ(told, "late late ");
    // The shell is told to sync after both successes, also after the one that added no coins here.
    EXPECT_EQ(Syncs(), 2U);
}

// A single card of the feed with two references must become two cards. The second has to carry its
// own title and its own code, not those of the first.
TEST_F(StoreTest, EachOfferOfTheDayHasACard) {
    Card::SetCards("IAP",
                   Card::ParseCards(R"([{"type": "IAPPackage", "referenceType": "currencyPackages",
        "references": [{"code": "day", "title": "Coins"}, {"code": "c1", "title": "More"}]}])"));
    LoadCatalogue();
    auto& store = Open<InAppPurchaseController>();
    world.RunUntil([&] { return store.cardsController->Cards().size() == 2; });
    world.Run(0.2);
    auto& second = Cell<IAPPackageCard>(*store.cardsController, 1);
    world.RunUntil([&] { return !second.titleText->text.empty(); });
    EXPECT_EQ(second.titleText->text, "More");
    second.OnPrimaryButtonClick();
    EXPECT_EQ(asked, "c1 ");
}

// The s3 package names one slot, so 2 becomes 3. s4 names none and still counts as one, so 3
// becomes 4. When the service knows no next product, the slot card goes and four of the five cards
// are left.
TEST_F(StoreTest, ASlotCountsOnceAndTheNextOneIsAskedFor) {
    auto& store = Open<InAppPurchaseController>();
    world.RunUntil([&] { return store.cardsController->Cards().size() == 5; });
    // The search below sees active cells only, so the slot card has to be scrolled into view
    // first.
    store.cardsController->SetScrollPosition(600);
    world.Run(0.5);
    IAPSlotCard* slot = nullptr;
    for (auto* cell : store.cardsController->ActiveCells())
        if (auto* found = dynamic_cast<IAPSlotCard*>(cell)) slot = found;
    ASSERT_TRUE(slot);
    slot->OnPrimaryButtonClick();
    EXPECT_EQ(asked, "s3 ");
    // Has to stand before Sell: the success makes the card ask for the next slot, and the old
    // answer would offer S3 again.
    Answer("ItemFindNextSlotRequest", R"({"nextSlotProduct": "s4"})");
    Sell("s3");
    EXPECT_EQ(User().maxCharacterSlot, 3);
    world.Run(0.3);
    // The feed's JSON holds a backslash and an "n" here, not a line break. The card has to turn
    // them into one.
    EXPECT_EQ(slot->titleText->text, "A fourth\none");
    // The catalogue doesn't say of each one what it brings.
    slot->OnPrimaryButtonClick();
    Answer("ItemFindNextSlotRequest", "{}");
    Sell("s4");
    EXPECT_EQ(User().maxCharacterSlot, 4);
    world.Run(0.3);
    EXPECT_EQ(store.cardsController->Cards().size(), 4U);
}

// The store waits 10 seconds: there is no message after 9.5 and there is one after 10.5. Its OK
// must leave no popup behind, so the store goes as well.
TEST_F(StoreTest, AStoreThatNeverAnswersIsClosedWithAMessage) {
    world.shell.Answer("isInitialized", false);
    auto* store = WorldInAppPurchaseController::Open(WorldInAppPurchaseController::TAB::VOKK);
    world.Run(9.5);
    EXPECT_FALSE(dynamic_cast<MessageBox*>(Popup::ActivePopup()));
    world.Run(1);
    Top<MessageBox>()->OnOk();
    world.Run(1);
    EXPECT_EQ(Popup::PopupCount(), 0);
    (void)store;
}

// The first request for these cards fails with 500. The wait must ask again instead of ending with
// false, and the next answer makes it ready.
TEST_F(StoreTest, OneLostAnswerClosesNoStore) {
    world.http.Answer("https://api/v2/cards/NEW", engine::HttpResponse{.status = 500});
    std::optional<bool> isReady;
    // The pointer is a parameter because the coroutine's frame keeps its parameters, while a
    // capture would live in the lambda object alone.
    auto wait = [](std::optional<bool>* isReady) -> engine::Routine {
        *isReady = co_await InAppPurchaseInitializer::WaitInitialize({}, {.cards = "NEW"});
    };
    engine::Dispatcher::Start(wait(&isReady));
    world.Run(1);
    Answer("v2/cards/NEW", "{}");
    ASSERT_TRUE(world.RunUntil([&] { return world.Settle(), isReady.has_value(); }));
    EXPECT_TRUE(*isReady);
}

// With availableSec 0 there is no end: the clocks are hidden, and popup and card stay. With 3
// seconds both clocks show after the first second, and four seconds later the popup and the card
// are gone.
TEST_F(StoreTest, AnOfferForNewUsersWithoutAnEndStays) {
    User().is1stDayPackAvailable = true;
    Card::SetCards("IAP", Card::ParseCards(R"([{"type": "IAPNDUPackage",
        "referenceType": "currencyPackages", "references": [{"code": "first", "title": "Welcome"}]}])"));
    LoadCatalogue();
    for (int seconds : {0, 3}) {
        Answer("FindUserCareProduct",
               engine::Format(R"({{"product": "first", "availableSec": {0}}})", seconds));
        bool stays = seconds == 0;
        CardsController& list = ShowCards("IAP");
        // Must capture nothing: this temporary lambda is gone after the statement, while its
        // coroutine runs on.
        engine::Dispatcher::Start([] -> engine::Routine {
            co_await InAppPackageController::OpenUserCareProductPopup();
        }());
        world.Run(1);
        EXPECT_EQ(Top<InAppPackageController>()->expireTimeGroup->Active(), !stays);
        EXPECT_EQ(Cell<IAPNDUPackageCard>(list, 0).timeGroup->Active(), !stays);
        world.Run(4);
        EXPECT_EQ(Popup::PopupCount(), stays ? 1 : 0);
        EXPECT_EQ(list.Cards().size(), stays ? 1U : 0U);
        if (stays) Popup::ActivePopup()->Close();
        // The next round makes a list of its own, so this one is put out of its way.
        list.Object().SetActive(false);
        world.Run(1);
    }
}

// The number changes only when the popup's routine ends, and it must outlive this coroutine, which
// holds a reference to it.
engine::Routine Offer(int& shown) {
    shown = co_await InAppPackageController::OpenDayPackagePopup() ? 1 : 0;
}

// Two days with a purchase each bring 6000 and then 11000 coins. After each one the offer must
// stay away until the day is over, whether the phone or the account knows of the purchase.
TEST_F(StoreTest, TheDaysOfferIsGoneForAWeekOrADay) {
    Answer("AccountUser_v5", R"({"hasItems": []})");
    int shown = -1;
    for (int day : {1, 2}) {
        engine::Dispatcher::Start(Offer(shown));
        world.Run(1);
        auto* offer = Top<InAppPackageController>();
        if (day == 1) ExpectLook("store", "Offer");
        offer->Purchase();
        Sell("day");
        world.Run(0.5);
        EXPECT_EQ(shown, 1);
        EXPECT_EQ(User().coin, 1000 + 5000 * day);
        // The service doesn't know of it yet.
        AccountSync::Refresh();
        world.Run(0.5);
        engine::Dispatcher::Start(Offer(shown));
        world.Run(1);
        // The account has just come back without items, so the phone's own memory of the purchase
        // has to hold the offer back.
        EXPECT_EQ(shown, 0);
        // 3 minutes are a day for testers.
        world.Away(181);
    }
    EXPECT_TRUE(InAppPurchaseInitializer::CanOneDayPackagePurchase("day"));
    // Another phone has bought it.
    Answer("AccountUser_v5",
           engine::Format(R"({{"hasItems": [{{"id": "day", "qty": 3, "created": {0}}}]}})",
                          engine::Time::UtcMs()));
    AccountSync::Refresh();
    world.Run(0.5);
    // An item of the account that was created just now closes the offer like a purchase made here.
    EXPECT_FALSE(InAppPurchaseInitializer::CanOneDayPackagePurchase("day"));
    world.Away(181);
    engine::Dispatcher::Start(Offer(shown));
    world.Run(1);
    Top<InAppPackageController>()->WeekDontShowAgain();
    world.Run(1);
    EXPECT_FALSE(InAppPackageController::CanShowPopup("day"));
    world.Away(181);
    // A tester's week, too, is over after these 181 seconds.
    EXPECT_TRUE(InAppPackageController::CanShowPopup("day"));
}

// The first call fails with 500 and the next is refused, as the box is already open. What it held
// then follows from the refreshed account: 1070 - 1000 = 70 coins, with the vokks still at 10.
TEST_F(StoreTest, ABoxThatWasOpenedByALostCallIsNoFailure) {
    LoadCatalogue();
    Answer("CookRandomBoxRequest", R"({"cooked": true, "randomBoxOid": "b1"})");
    CardsController& list = ShowCards("IAP");
    auto& card = Cell<IAPPackageCard>(list, 0);
    world.RunUntil([&] { return !card.titleText->text.empty(); });
    world.http.Answer("https://api/OpenRandomBoxRequest", engine::HttpResponse{.status = 500});
    card.OnPrimaryButtonClick();
    world.Run(0.5);
    Refuse("OpenRandomBoxRequest", "1");
    Answer("AccountUser_v5", R"({"user": {"coin": 1070, "vokk": 10}})");
    // Nobody taps again: the card repeats the call by itself within this time.
    world.Run(4);
    EXPECT_EQ(Top<RewardController>()->messageText->text, "You got 70 coins!");
}

TEST_F(StoreTest, WhoLeavesWhileABoxIsOpenedIsToldWhatItHeld) {
    LoadCatalogue();
    Answer("CookRandomBoxRequest", R"({"cooked": true, "randomBoxOid": "b1"})");
    Answer("OpenRandomBoxRequest", R"({"openSuccess": true, "coin": 70})");
    CardsController& list = ShowCards("IAP");
    auto& card = Cell<IAPPackageCard>(list, 0);
    world.RunUntil([&] { return !card.titleText->text.empty(); });
    card.OnPrimaryButtonClick();
    // The card goes before the answer is dealt with, so a toast has to tell the result. The
    // reference to the card must not be used from here on.
    engine::DestroyNow(list.Object());
    world.Run(1);
    EXPECT_TRUE(Toast::IsAnyToastShowing());
}

TEST_F(StoreTest, ABoxIsKeptUntilTheServiceHasOpenedIt) {
    LoadCatalogue();
    Answer("CookRandomBoxRequest", R"({"cooked": true, "randomBoxOid": "b1"})");
    // Notes for each request whether the screen was covered: yes for the one that follows the tap,
    // no for the later repetition.
    std::vector<bool> covers;
    auto answer = [&](engine::HttpResponse response) {
        // The response is copied because the handler stays in use after this helper has returned.
        world.http.Answer("https://api/OpenRandomBoxRequest", [&covers, response](const auto&) {
            covers.push_back(Loading::HasLoading());
            return response;
        });
    };
    answer({.status = 500});
    CardsController& list = ShowCards("IAP");
    auto& card = Cell<IAPPackageCard>(list, 0);
    world.RunUntil([&] { return !card.titleText->text.empty(); });
    EXPECT_EQ(card.titleText->text, "A box for you");
    card.OnPrimaryButtonClick();
    world.Run(0.5);
    EXPECT_TRUE(User().hasRandomBoxes);
    answer({.status = 200, .body = R"({"openSuccess": true, "coin": 70})"});
    // Both taps come while the box still waits for its repetition, so they must send nothing: one
    // more request follows in all, and it has no cover.
    card.OnPrimaryButtonClick();
    card.OnPrimaryButtonClick();
    world.Run(4);
    EXPECT_EQ(covers, (std::vector{true, false})) << "the user may be elsewhere by then";
    EXPECT_EQ(Top<RewardController>()->messageText->text, "70 coins!");
    EXPECT_FALSE(User().hasRandomBoxes);
    // Opening a box is no purchase, so the shell was never asked for one.
    EXPECT_EQ(asked, "");

    // The next day's is empty.
    Top<RewardController>()->Close();
    world.Run(0.5);
    list.ReloadCards();
    Cell<IAPPackageCard>(list, 0).RefreshCellView();
    world.Run(0.5);
    Answer("OpenRandomBoxRequest", R"({"openSuccess": true})");
    Cell<IAPPackageCard>(list, 0).OnPrimaryButtonClick();
    world.Run(1);
    // A success that names no prize still opens the reward popup, which then shows its icon for
    // nothing.
    EXPECT_TRUE(Top<RewardController>()->icon->nothing->Active());
    ExpectLook("store", "EmptyBox");
}

}  // namespace
