/*
 * Runs two kinds of offer cards that end with time. The day's card keeps its progress by package
 * code in offers, outside the card, so it lasts across reloads: Cook asks the service for a box,
 * ShowOffer draws the state, and a click either buys the package or opens the waiting box. At
 * midnight that progress is dropped and the cards reload. The card for new users asks the service
 * which product to offer, counts down the seconds it gets, and removes itself when they are over
 * or the product is bought. Both wait for the store before they read prices.
 */
#include "module/app/home/store/IAPPackageCard.h"

#include <algorithm>
#include <map>
#include <memory>
#include <optional>

#include "engine/base/Format.h"
#include "engine/base/OfUser.h"
#include "engine/base/Record.h"
#include "engine/base/Text.h"
#include "engine/scene/Waits.h"
#include "engine/world/World.h"
#include "module/QUVELO.API/QuveloAnalytics.h"
#include "module/QUVELO.API/QuveloAnalyticsKey.h"
#include "module/QUVELO.API/session/QuveloUserInfo.h"
#include "module/QUVELO.Assets/TextureDownloaderExtensions.h"
#include "module/QUVELO.Common/text/Localization.h"
#include "module/QUVELO.GUI/screen/Loading.h"
#include "module/QUVELO.GUI/screen/Toast.h"
#include "module/app/home/cards/CardsController.h"
#include "module/app/home/cards/TimeLeft.h"
#include "module/app/home/games/RewardController.h"
#include "module/app/orders/AccountSync.h"

ENGINE_COMPONENT(IAPOfferCard, "IAPOfferCard", timeText, timeGroup, badge, loadingView)
ENGINE_COMPONENT(IAPPackageCard, "IAPPackageCard")
ENGINE_COMPONENT(IAPNDUPackageCard, "IAPNDUPackageCard")

using engine::Date;
using engine::Routine;
using engine::TimeSpan;
using Quvelo::Services::RewardType;
namespace QuveloServiceManager = Quvelo::Services::QuveloServiceManager;

namespace {

/// How far the user is with a day's offer.
struct Offer {
    /// A box that waits to be opened.
    std::string randomBoxId;
    // When false, the card shows the completed text and ignores clicks.
    bool showItem = true;
    // Decides in DropBox whether opening the box also ends the offer.
    bool isBought = false;
};
// Keyed by package code. Reading a code that isn't there creates an offer that is shown, not
// bought and without a box.
engine::OfUser<std::map<std::string, Offer>> offers;

// Built from the date alone, so the time of day falls away: the 14th at 23:50 gives the 15th at
// 00:00.
Date NextMidnight() {
    Date now = Date::Now();
    return Date(now.Year(), now.Month(), now.Day()) + TimeSpan::OfDays(1);
}

// A box opened before the purchase leaves the package for sale, one opened after it completes the
// offer.
void DropBox(Offer& offer) {
    offer.randomBoxId.clear();
    if (offer.isBought) offer.showItem = false;
}

}  // namespace

// --- What offers share -----------------------------------------------------------------------------

std::shared_ptr<QuveloCurrencyPackageModel> IAPOfferCard::First() const {
    // Null without a card or without packages, so callers have to check. The decltype only makes
    // an empty list of the matching type.
    auto packages = GetCard() ? GetCard()->FilteredReferences() : decltype(GetCard()->references)();
    return packages.empty() ? nullptr : packages.front();
}

// Takes the base model, so that a package and its reference can be presented alike.
void IAPOfferCard::Present(const QuveloCurrencyPackageModelBase& package,
                           const std::string& price) {
    auto show = [](engine::Label& label, const std::string& text) {
        // The texts carry a line break as a backslash and an n, which becomes a real one here.
        label.text = engine::Text::Replace(text, "\\n", "\n");
        label.Object().SetActive(!text.empty());
    };
    show(*headerText, package.header);
    show(*titleText, package.title);
    show(*descriptionText, package.description);
    primaryButton->SetActive(true);
    primaryButtonText->text = price;
    badge->Object().SetActive(!package.badge.empty());
    TextureDownloaderExtensions::SetTextureFromUrl(*badge, package.badge, engine::Color32());
    TextureDownloaderExtensions::SetTextureFromUrl(*thumbnailImage, package.thumbnail,
                                                   engine::Color32());
}

Routine IAPOfferCard::CountDown(Date end, std::string format) {
    timeGroup->SetActive(true);
    // The rest is worked out from the clock on every turn, so late wake-ups don't add up. An end
    // already past hides the group at once.
    for (TimeSpan left = end - Date::Now(); left > TimeSpan(); left = end - Date::Now()) {
        timeText->text = TimeLeftText(format, left);
        co_await engine::Seconds(1);
    }
    timeGroup->SetActive(false);
}

// --- The day's package -----------------------------------------------------------------------------

void IAPPackageCard::clearCache() { offers->clear(); }

/// True when a box waits.
engine::RoutineOf<bool> IAPPackageCard::Cook(std::string code, bool isAfterPurchase) {
    auto answer = co_await QuveloServiceManager::CookRandomBoxRequest(NextMidnight().Ms(),
                                                                      isAfterPurchase, code);
    auto box = answer.isSuccess() ? answer.Value() : nullptr;
    // Without a box the stored offer stays untouched.
    if (!box || !box->cooked) co_return false;
    // Looked up after the wait, because clearCache may have emptied the map meanwhile and a
    // reference from before would dangle.
    Offer& offer = (*offers)[code];
    offer.randomBoxId = box->randomBoxOid;
    offer.showItem = true;
    QuveloUserInfo::Instance().hasRandomBoxes = true;
    co_return true;
}

// Brings the stored offer in line with the store, asks for a box if none waits, then stays in the
// countdown until midnight, when it clears the offers and reloads the cards.
Routine IAPPackageCard::ReloadContents() {
    auto package = First();
    if (!package) co_return;
    loadingView->SetActive(true);
    timeGroup->SetActive(false);
    co_await engine::Until(InAppPurchaseInitializer::IsInitialized);
    const std::string code = package->code;
    if (InAppPurchaseInitializer::CanOneDayPackagePurchase(code)) {
        // A box that waits is kept.
        Offer& offer = (*offers)[code];
        offer.isBought = false;
        offer.showItem = true;
    } else {
        Offer& offer = (*offers)[code];
        offer.isBought = true;
        // Bought already, so there is something to show only while a box waits. If none does, Cook
        // may still find one and set showItem again.
        offer.showItem = !offer.randomBoxId.empty();
    }
    if ((*offers)[code].randomBoxId.empty()) co_await Cook(code, (*offers)[code].isBought);
    loadingView->SetActive(false);
    ShowOffer();
    co_await CountDown(NextMidnight(), package->timeFormat);
    clearCache();
    CardsController()->ReloadCards();
    // It has begun anew meanwhile; what would end here isn't the loading any more.
    co_await engine::NextFrame{};
}

void IAPPackageCard::ShowOffer() {
    auto package = First();
    if (!package) return;
    const Offer& offer = (*offers)[package->code];
    bool hasBox = !offer.randomBoxId.empty();
    // Completed comes first, then a waiting box, then the price. A bought offer whose box is still
    // closed thus reads as one to collect.
    std::string price = !offer.showItem ? Localization::Get("COMMON_CONFIRM_COMPLETE")
                        : hasBox        ? Localization::Get("COMMON_TEXT_GET")
                                        : InAppPurchaseInitializer::GetPrice(package->code);
    // The reference describes the box, the package itself what is for sale.
    if (hasBox && package->reference) {
        Present(*package->reference, price);
    } else {
        Present(*package, price);
    }
}

void IAPPackageCard::OnPrimaryButtonClick() {
    auto package = First();
    if (!package || !action_.Done()) return;
    const Offer& offer = (*offers)[package->code];
    if (!offer.showItem) return;
    // Started without the card as owner, unlike the other cards' purchases. Both routines hold the
    // card as a Ref and check it after their waits, so they can finish the bookkeeping when it is
    // gone.
    action_ = engine::Dispatcher::Start(offer.randomBoxId.empty() ? Buy(*this, package)
                                                                  : OpenBox(*this, package->code));
}

Routine IAPPackageCard::Buy(engine::Ref<IAPPackageCard> self, std::shared_ptr<Package> package) {
    auto outcome = co_await InAppPurchaser::Purchase(package->code);
    if (!outcome || !outcome->isSuccess) co_return;
    Offer& offer = (*offers)[package->code];
    offer.isBought = true;
    // Completed for now; Cook sets it back to true if the purchase brings a box.
    offer.showItem = false;
    // Covers the screen while Cook waits, until this routine ends.
    auto loading = Loading::Create();
    if (package->reference && !package->reference->code.empty()) co_await Cook(package->code, true);
    if (self) self->ShowOffer();
}

namespace {

// Shared by OpenBox and the order's requests, so the contents reach OpenBox through it. The box
// stays empty if no answer delivered them.
struct OpenedBox {
    std::optional<QuveloRandomBoxResponseModel> box;
    /// Until the first answer: the user may be elsewhere by the next one.
    Loading::LoadingScope cover = Loading::Create();
};

/// The service opens it once, and says later that it can't be.
engine::RoutineOf<Orders::Word> AskForBox(std::string id, std::shared_ptr<OpenedBox> opened) {
    auto answer = co_await QuveloServiceManager::OpenRandomBoxRequest(id);
    opened->cover.Dispose();
    auto box = answer.Status() == 200 ? answer.Value() : nullptr;
    if (box && box->openSuccess) {
        opened->box = *box;
        co_return Orders::Word::Yes;
    }
    const Orders::Word word = Orders::WordOf(answer);
    // An answer that has openSuccess but no opened box counts as refused as well. It is reported
    // as Given, since an earlier request may have opened the box and its answer been lost.
    const bool isRefused = word == Orders::Word::No || answer.Json().Has("openSuccess");
    co_return isRefused ? Orders::Word::Given : word;
}

}  // namespace

Routine IAPPackageCard::OpenBox(engine::Ref<IAPPackageCard> self, std::string code) {
    constexpr const char* event = QuveloAnalyticsKey::EVENT_KEY_SHOP_RANDOMBOX;
    QuveloAnalytics::AppendEventCount(event);
    // Taken before the box is opened, so that a gain can be measured against it.
    Credits before = Credits::Now();
    auto opened = std::make_shared<OpenedBox>();
    const std::string id = (*offers)[code].randomBoxId;
    Orders::One order{.kind = Orders::Kind::Prize};
    order.things.Set("box " + id, nullptr);
    order.make = [id, opened](const auto&) { return AskForBox(id, opened); };
    const Orders::End end = co_await Orders::Make(std::move(order));
    const auto& box = opened->box;
    // The outcome isn't settled or nothing came, so the box is kept and a later click can try
    // again.
    if (end == Orders::End::Open || end == Orders::End::NotCome) co_return;
    DropBox((*offers)[code]);
    QuveloUserInfo::Instance().hasRandomBoxes = false;
    if (self) self->ShowOffer();
    if (end != Orders::End::Come) {
        Toast::Show(Toast::Type::Error, Localization::Get("TOAST_SALE_ENDED"));
        co_return;
    }
    if (!box) {
        // The box was opened but its contents are unknown. Fresh balances are needed first, as the
        // prize is then read from their difference to before.
        co_await AccountSync::Ask();
        auto given = RewardController::Since(before);
        if (given.empty()) {
            Toast::Show(Toast::Type::Error, Localization::Get("TOAST_SALE_ENDED"));
        } else if (self) {
            co_await RewardController::Show(std::move(given), before);
        } else {
            RewardController::Tell(given);
        }
        co_return;
    }
    // Coins go first: coin 0 and vokk 5 give a reward of 5 vokk, and 0 for both keeps the message
    // for an empty box and sends the event without type and amount.
    bool isCoin = box->coin >= 1;
    int32_t amount = isCoin ? box->coin : box->vokk;
    engine::Json data = engine::Json::Object();
    if (amount >= 1) data.Set("type", isCoin ? "coin" : "vokk").Set("amount", amount);
    QuveloAnalytics::CustomEvent(event, data);
    RewardController::Reward reward{.message = "RANDOMBOX_EMPTY"};
    if (amount >= 1) {
        reward = {.type = isCoin ? RewardType::COIN : RewardType::VOKK,
                  .count = amount,
                  .message = isCoin ? "COMMON_WIN_COIN" : "COMMON_WIN_VOKK"};
    }
    // Without the card the prize is told instead of shown.
    if (!self) co_return RewardController::Tell({reward});
    co_await RewardController::Show({reward}, before);
}

// --- For new users ---------------------------------------------------------------------------------

bool IAPNDUPackageCard::IsValid(const Card& card) const {
    return QuveloUserInfo::Instance().is1stDayPackAvailable && IAPOfferCard::IsValid(card);
}

Routine IAPNDUPackageCard::ReloadContents() {
    // Clicks do nothing until a product has been matched and priced.
    product_.clear();
    loadingView->SetActive(true);
    timeGroup->SetActive(false);
    co_await engine::Until(InAppPurchaseInitializer::IsInitialized);
    auto answer = co_await QuveloServiceManager::FindUserCareProduct(true);
    auto offer = answer.isSuccess() ? answer.Value() : nullptr;
    loadingView->SetActive(false);
    for (const auto& package : GetCard()->FilteredReferences()) {
        // Without an offer every package is skipped, and the loop ends at RemoveCard.
        if (!offer || offer->product.empty() ||
            !engine::Text::Equal(package->code, offer->product, engine::LetterCase::Any))
            continue;
        product_ = package->code;
        Present(*package, InAppPurchaseInitializer::GetPrice(product_));
        // One without an end stays until it is bought.
        if (offer->availableSec <= 0) co_return;
        // The service gives seconds that remain, not a date: 3600 ends one hour from now on the
        // device's clock.
        co_await CountDown(Date::Now() + TimeSpan::OfSeconds(offer->availableSec),
                           package->timeFormat);
        // A purchase begun just before the end may finish before its row goes.
        co_await engine::Until([this] { return buying_.Done(); });
        break;
    }
    RemoveCard(Data());
}

void IAPNDUPackageCard::RemoveCard(const std::shared_ptr<Card>& row) {
    // IsValid reads this flag, so the card doesn't return when the cards are reloaded.
    QuveloUserInfo::Instance().is1stDayPackAvailable = false;
    CardsController()->RemoveCard(row);
}

void IAPNDUPackageCard::OnPrimaryButtonClick() {
    if (!product_.empty() && buying_.Done()) buying_ = engine::Dispatcher::Start(Buy(), *this);
}

Routine IAPNDUPackageCard::Buy() {
    // Held across the purchase, so that the row which was bought from is the one removed.
    std::shared_ptr<Card> row = Data();
    auto outcome = co_await InAppPurchaser::Purchase(product_);
    if (outcome && outcome->isSuccess) RemoveCard(row);
}
