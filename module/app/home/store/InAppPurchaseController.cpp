/*
 * Shows the store as a popup with a list of cards and scrolls to the kind of package that the
 * caller asks for. OnOpened sets the online status, asks guests to sign up and starts Load without
 * waiting for them. Load gets the store and the cards ready, gives each offer its own row, fills
 * cardsController and then calls MoveToSlot. initialPosition is read only at that point, so it has
 * to be set by then.
 */
#include "module/app/home/store/InAppPurchaseController.h"

#include <algorithm>

#include "engine/base/Record.h"
#include "engine/base/Text.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.API/session/QuveloUserInfo.h"
#include "module/QUVELO.GUI/screen/Loading.h"
#include "module/app/bridge/NativeProxyRequests.h"

ENGINE_COMPONENT(InAppPurchaseController, "InAppPurchaseController", cardsController)

namespace {

using Position = CreditShopInitialPosition;
using Packages = ReferenceableCard<QuveloCurrencyPackageModel>;

bool IsAt(const Card& card, Position position) {
    const auto* packages = dynamic_cast<const Packages*>(&card);
    if (!packages) return false;
    auto isType = [&card](std::string_view type) {
        return engine::Text::Equal(card.type, type, engine::LetterCase::Any);
    };
    // One fitting package is enough: a card with packages of 0 and 100 coins is a place for Coin.
    auto references = packages->FilteredReferences();
    if (position == Position::Slot) return isType("iapslot") && !references.empty();
    return isType("iap") && std::ranges::any_of(references, [position](const auto& package) {
               // Whatever isn't Slot or Coin is taken for vokk, so None must not get here.
               // MoveToSlot leaves before that.
               return (position == Position::Coin ? package->coin : package->vokk) > 0;
           });
}

/// Offers that come together have a card each.
Card::List WithEachOffer(const Card::List& cards) {
    Card::List rows;
    for (const auto& card : cards) {
        const auto* offers = dynamic_cast<const Packages*>(card.get());
        if (!offers || !engine::Text::Equal(card->type, "iappackage", engine::LetterCase::Any)) {
            rows.push_back(card);
            continue;
        }
        // A card with three offers becomes three rows, in the same order. One without offers left
        // gives no row and so drops out of the list.
        for (const auto& package : offers->FilteredReferences()) {
            // A copy, since the list shares its cards with others who ask Card for them; a change
            // to the card itself would take away their offers.
            auto row = std::make_shared<Packages>(*offers);
            row->references = {package};
            rows.push_back(std::move(row));
        }
    }
    return rows;
}

}  // namespace

void InAppPurchaseController::OnOpened() {
    PopupBase::OnOpened();
    status_.emplace("inapp");
    if (!QuveloUserInfo::Instance().IsLoggedIn()) AskToSignUp();
    engine::Dispatcher::Start(Load(), *this);
}

void InAppPurchaseController::AskToSignUp() {
    auto& prompt = RegistrationRecommendController::OpenDefault("", "entercreditshop", false);
    prompt.Place = "entercreditshop";
    // A guest who closes the prompt without signing up loses the store behind it, too.
    prompt.OnPopupClosing.Add(*this, [this] {
        if (!QuveloUserInfo::Instance().IsLoggedIn()) Close();
    });
}

engine::Routine InAppPurchaseController::Load() {
    auto loading = Loading::Create();
    cardsController->Object().SetActive(false);
    // On false the user was told and the popup is closing, so nothing is left to do.
    if (!co_await InAppPurchaseInitializer::WaitInitialize(*this, {.cards = CARD_ID})) co_return;
    auto cards = Card::GetCards(CARD_ID);
    // The wait can succeed with a list that has no cards. That ends like a store that can't be
    // had.
    if (!cards || cards->empty()) co_return co_await InAppPurchaseInitializer::TellFailure(*this);
    cardsController->Object().SetActive(true);
    cardsController->SetCards(WithEachOffer(*cards));
    // The list gets a frame to take in its cards before MoveToSlot asks for their positions.
    co_await engine::NextFrame{};
    MoveToSlot();
}

void InAppPurchaseController::MoveToSlot() {
    if (initialPosition == Position::None) return;
    // The rows of the controller are searched, not the cards of the service: after WithEachOffer
    // the indexes differ.
    const Card::List& cards = cardsController->Cards();
    auto found = std::ranges::find_if(
        cards, [this](const auto& card) { return IsAt(*card, initialPosition); });
    // Nothing to scroll to for the first row, and without this check the row above it would be -1.
    // A match at index 4 scrolls to row 3.
    if (found == cards.end() || found == cards.begin()) return;
    // With what stands above it.
    int above = int(found - cards.begin()) - 1;
    cardsController->SetScrollPosition(cardsController->GetScrollPositionForDataIndex(
        above, CardsController::CellViewPositionEnum::Before));
}
