/*
 * Keeps a list of contents and the ids picked from it in the order of picking; the footer, what
 * the avatar tries on and the outfit handed back all follow from these two. Purchase() keeps the
 * outfit at once when nothing has to be paid; otherwise it asks first and gives the order to the
 * shop, whose answer may come after the popup has closed. Rows know just their id and look up the
 * rest in the popup above them, so a change shows only once the list is refreshed.
 */
#include "module/app/world/outfit/ClothesPopup.h"

#include <algorithm>

#include "engine/base/Format.h"
#include "engine/base/Record.h"
#include "module/QUVELO.API/catalogue/QuveloKeywords.h"
#include "module/QUVELO.API/session/ItemRequests.h"
#include "module/QUVELO.Assets/TextureDownloaderExtensions.h"
#include "module/QUVELO.Common/text/WorldLocalization.h"
#include "module/QUVELO.GUI/screen/Loading.h"
#include "module/app/room-common/RoomController.h"
#include "module/app/world/outfit/Outfits.h"
#include "module/app/world/outfit/WorldMannequinContentDetail.h"
#include "module/app/world/screen/WorldToast.h"
#include "module/app/world/shop/BuyMannequinItemPopup.h"
#include "module/app/world/shop/IWorldShop.h"

ENGINE_RECORD(QuveloWorld::ClothesPopup, list, purchaseCountText, purchaseButtonText,
              needVokkCountText, needCoinCountText, vokkGroup, coinGroup, purchaseButton)
ENGINE_CALLS(QuveloWorld::ClothesPopup, OnClickPurchase)
ENGINE_COMPONENT(QuveloWorld::WorldMannequinCellView, "QuveloWorld.WorldMannequinCellView",
                 thumbnail, badge, title, cost, priceGroup, owned, fixedTermBadge, term,
                 detailButton, selectedMark, iconCoin, iconVokk, wishButton, toggleWish)
ENGINE_CALLS(QuveloWorld::WorldMannequinCellView, OnToggleWish, OnDetail)

namespace QuveloWorld {

using MasterData::WorldLocalization;
using VezeZurozu::Net::RoomController;
namespace Service = Quvelo::Services::QuveloServiceManager;

namespace {

/// As the wardrobe calls it. What has no title is called by its first keyword.
std::string NameOf(const QuveloContent& content) {
    // Without title and keywords the empty title is returned, so keywords[0] is never read from an
    // empty list.
    bool hasTitle = !content.title.empty() || content.keywords.empty();
    return hasTitle ? content.title : QuveloKeywords::Get(content.keywords[0]);
}

}  // namespace

// --- Picking ---------------------------------------------------------------------------------------

const QuveloContent* ClothesPopup::Find(const std::string& id) const {
    // The pointer leads into contents_ and doesn't outlast the next ShowContents(), so don't hold
    // it across a wait.
    auto found = std::ranges::find(contents_, id, &QuveloContent::id);
    return found == contents_.end() ? nullptr : &*found;
}

bool ClothesPopup::IsPicked(const std::string& id) const {
    return std::ranges::find(picked_, id) != picked_.end();
}

std::vector<QuveloContent> ClothesPopup::Picked() const {
    std::vector<QuveloContent> picked;
    // Find() can't give null here: SetSelected() takes no id that isn't in contents_, and
    // ShowContents() clears the picks together with the old contents.
    for (const std::string& id : picked_) picked.push_back(*Find(id));
    return picked;
}

void ClothesPopup::ShowContents(std::vector<QuveloContent> contents) {
    contents_ = std::move(contents);
    picked_.clear();
    std::vector<std::string> ids;
    for (const QuveloContent& content : contents_) ids.push_back(content.id);
    list->Show(std::move(ids));
    ShowFooter();
}

void ClothesPopup::ShowWishes(const std::vector<std::string>& ids) {
    for (QuveloContent& content : contents_)
        content.isWish = std::ranges::find(ids, content.id) != ids.end();
    list->Refresh();
}

void ClothesPopup::SetSelected(const std::string& id, bool selected) {
    const QuveloContent* content = Find(id);
    if (!content) return;
    // Removed even when it is about to be added, so an id is in the list once at most and a
    // renewed pick becomes the latest.
    std::erase(picked_, id);
    if (selected) picked_.push_back(id);
    // Of several for one place the last is worn.
    std::string worn;
    // With A and then B picked for one place, B is worn. Unticking B brings A back, and unticking
    // A too leaves "".
    for (const QuveloContent& each : Picked()) {
        if (each.property == content->property) worn = each.id;
    }
    if (onUpdateDecoration) onUpdateDecoration(content->property, worn);
    list->Refresh();
    ShowFooter();
}

Outfit ClothesPopup::Made(bool hasPurchase) const {
    Outfit made{.pieces = {}, .hasPurchase = hasPurchase};
    for (const QuveloContent& content : Picked()) {
        // A later pick replaces the earlier one for its place, so the outfit matches what
        // SetSelected() has put on the avatar.
        std::erase_if(made.pieces,
                      [&content](const auto& piece) { return piece.first == content.property; });
        made.pieces.emplace_back(content.property, content.id);
        made.hasFixedTerms = made.hasFixedTerms || content.isFixedTerm;
    }
    return made;
}

// --- Buying ----------------------------------------------------------------------------------------

std::vector<QuveloContent> ClothesPopup::ToBuy() const {
    // Starts from all picks, not from Made(): two unowned pieces for one place are both bought,
    // though just the later one is worn.
    std::vector<QuveloContent> wanted = Picked();
    std::erase_if(wanted, [this](const QuveloContent& content) { return !IsForSale(content); });
    return wanted;
}

void ClothesPopup::ShowFooter() {
    const std::vector<QuveloContent> wanted = ToBuy();
    float coins = 0;
    float vokks = 0;
    for (const QuveloContent& content : wanted) {
        (content.isVokk ? vokks : coins) += content.shortestFixedTermPrice();
    }
    // Of three picked with one owned, the footer counts the two to buy. If all three are owned it
    // counts three, and the button offers saving.
    size_t count = wanted.empty() ? picked_.size() : wanted.size();
    purchaseCountText->text = WorldLocalization::Get("SHOP_TEXT", count);
    needCoinCountText->text = engine::Format("{0}", coins);
    needVokkCountText->text = engine::Format("{0}", vokks);
    coinGroup->SetActive(coins > 0);
    vokkGroup->SetActive(vokks > 0);
    purchaseButtonText->text =
        WorldLocalization::Get(wanted.empty() ? "COMMON_CONFIRM_SAVE" : "SHOP_LINK");
}

std::string ClothesPopup::IdsOf(const std::vector<QuveloContent>& contents) {
    std::string ids;
    for (const QuveloContent& content : contents) {
        if (!ids.empty()) ids += ", ";
        ids += content.id;
    }
    return ids;
}

engine::Routine ClothesPopup::Purchase() {
    // Copied before the wait, so the question, the order and the ids that are told all speak of
    // the same pieces.
    const std::vector<QuveloContent> wanted = ToBuy();
    if (wanted.empty()) co_return Keep(false);
    auto* shop = RoomController::Find<IWorldShop>();
    if (!shop) co_return;
    const std::string ids = IdsOf(wanted);
    Tell("buy_1", ids);
    auto answer = co_await BuyMannequinItemPopup::Ask(wanted, AsksToWear());
    // Only a missing answer cancels. An answer of false still buys, without wearing.
    if (!answer) co_return Tell("cancel", ids);
    // The callback takes the outfit and the ids by value and the popup as a reference it can test,
    // because the popup may be gone when the shop answers. Where the popup doesn't ask about
    // wearing, wears is true.
    shop->StartPurchaseList(wanted, [popup = engine::Ref(*this), ids, outfit = Made(true),
                                     wears = *answer || !AsksToWear()](const std::string& error) {
        if (!error.empty()) return;
        // On an error nothing changes and the picks stay. With the popup gone or closed, the
        // static TakeHome() makes do with what was captured.
        if (!popup || !popup->IsOpen()) return TakeHome(outfit, wears);
        popup->Tell("buy_2", ids);
        popup->OnBought(wears);
    });
}

void ClothesPopup::TakeHome(const Outfit& outfit, bool wears) {
    auto* outfits = RoomController::Find<Outfits>();
    // Who is trying on others by now finds them in the wardrobe.
    if (wears && outfits && !FindActive<ClothesPopup>()) return outfits->Keep(outfit, false);
    WorldToast::Show(TOAST_PRESET::NORMAL, "SHOP_MSG_COMPLETE");
}

// By now ToBuy() must no longer name the paid pieces, since whatever it still returns is unticked
// before the outfit is made. It returns a copy, so SetSelected() may change the picks during the
// loop.
void ClothesPopup::OnBought(bool /*wears*/) {
    // What was ticked while the order was under way isn't paid.
    for (const QuveloContent& content : ToBuy()) SetSelected(content.id, false);
    // Needed even if nothing was unticked: the rows of the paid pieces still show their price.
    list->Refresh();
    Keep(true);
}

void ClothesPopup::Keep(bool hasPurchase) {
    // Set before Choose(), so that whatever runs during that call already finds it true.
    isKept_ = true;
    Choose(Made(hasPurchase));
}

// --- Wishes ----------------------------------------------------------------------------------------

void ClothesPopup::ToggleWish(const std::string& id) {
    if (const QuveloContent* content = Find(id)) Start(SetWish(id, !content->isWish));
}

// The id is taken by value, as the routine goes on after its caller's reference may have ended.
engine::Routine ClothesPopup::SetWish(std::string id, bool isWish) {
    auto loading = Loading::Create();
    auto request = isWish ? Service::AddWishItemRequest(id) : Service::DeleteWishItemRequest(id);
    co_await request;
    // It was so already.
    bool isKnown = request.ErrorCode() == "33255" || request.ErrorCode() == "33256";
    // Looked up after the wait, since ShowContents() may have replaced the list meanwhile and left
    // an earlier pointer dangling.
    auto content = std::ranges::find(contents_, id, &QuveloContent::id);
    if (!request.isSuccess() && !isKnown) {
        WorldToast::Show(TOAST_PRESET::ERROR, "COMMON_ERROR_NETWORK");
        co_return;
    }
    // The request went through, but the piece has left the list, so there is no row to update.
    if (content == contents_.end()) co_return;
    content->isWish = isWish;
    list->Refresh();
    OnWished(*content);
}

// --- A row -----------------------------------------------------------------------------------------

void WorldMannequinCellView::RefreshCellView() {
    const QuveloContent* content = Popup().Find(Data());
    // A row whose id has left the popup's contents keeps what it showed.
    if (!content) return;
    TextureDownloaderExtensions::SetTextureFromUrl(*thumbnail, content->thumbnail);
    title->text = NameOf(*content);
    cost->text = engine::Format("{0:n0}", content->shortestFixedTermPrice());
    iconCoin->SetActive(!content->isVokk);
    iconVokk->SetActive(content->isVokk);
    // What is owned or costs nothing shows the owned mark in place of price, wish button and term.
    bool isFree = content->hasItem() || content->price == 0;
    priceGroup->SetActive(!isFree);
    owned->SetActive(isFree);
    wishButton->SetActive(!isFree);
    toggleWish->color = *engine::Color::Parse(content->isWish ? "#FF5F7E" : "#D3D6E3");
    fixedTermBadge->SetActive(content->isFixedTerm);
    term->text = isFree ? "" : BuyMannequinItemPopup::TermOf(*content);
    // Hidden for free pieces and for those whose term is "".
    term->Object().SetActive(!term->text.empty());
    badge->Show(content->Badge());
    detailButton->SetActive(!Popup().DetailOf(Data()).empty());
    selectedMark->SetActive(Popup().IsPicked(Data()));
}

void WorldMannequinCellView::OnClick(const engine::PointerEvent&) {
    // The row doesn't mark itself: SetSelected() refreshes the list, and RefreshCellView() then
    // reads the new state.
    Popup().UpdateSelected(Data());
}
void WorldMannequinCellView::OnToggleWish() { Popup().ToggleWish(Data()); }
void WorldMannequinCellView::OnDetail() {
    WorldMannequinContentDetail::Show(Popup().DetailOf(Data()));
}

}  // namespace QuveloWorld
