/*
 * Shows the user's avatar with a face found by its code, lists the things it takes with their
 * prices, and buys and saves it. Load fetches the offer, and only then do the list, the costs and
 * the buy button come to life. Cells reach the offer through the page above them and send taps to
 * Tick, which changes the ticked set and with it the look and the price. Buying hands a copy of
 * the offer to a static routine that may outlast the page, so from there on the page is reached
 * only through a reference that is tested first.
 */
#include "module/app/regional-ugc-facecode/facecode/FaceCodePreviewController.h"

#include "engine/base/Format.h"
#include "engine/base/OfUser.h"
#include "engine/base/Record.h"
#include "engine/ui/Layout.h"
#include "module/QUVELO.API/session/QuveloUserInfo.h"
#include "module/QUVELO.Assets/TextureDownloaderExtensions.h"
#include "module/QUVELO.Common/text/Localization.h"
#include "module/QUVELO.GUI/screen/Loading.h"
#include "module/QUVELO.GUI/screen/Toast.h"
#include "module/app/bridge/NativeProxyRequests.h"
#include "module/app/home/store/NotEnoughCoinController.h"
#include "module/app/popup/MessageBox.h"
#include "module/app/regional-ugc-facecode/facecode/FaceCodeController.h"
#include "module/app/regional-ugc-facecode/facecode/FaceSavePanel.h"

ENGINE_COMPONENT(QuveloHesparo::FaceCodePreViewItemListViewCell,
                 "QuveloHesparo.FaceCodePreViewItemListViewCell", cellIdentifier, thumbnail, title,
                 coinIcon, diamondIcon, priceText, hasIcon, tick)
ENGINE_COMPONENT(QuveloHesparo::FaceCodePreviewController,
                 "QuveloHesparo.FaceCodePreviewController", stage, items, cellTemplate, itemCount,
                 coinCount, vokkCount, buyButton, buyText)
ENGINE_CALLS(QuveloHesparo::FaceCodePreviewController, BuyBtnClick)

namespace QuveloHesparo {

namespace {

using End = FaceSaving::End;

// Pairs an end of saving with the toast that tells of it. The key is localized only when the toast
// is shown.
struct Outcome {
    End end;
    Toast::Type type;
    const char* key;
};
// Ends that aren't listed here get no toast from this table: Save answers a lost connection and a
// lack of coins or vokks in other ways, and the rest pass silently.
constexpr Outcome outcomes[] = {{End::Saved, Toast::Type::Success, "FACECODE_CHANGED"},
                                {End::Failed, Toast::Type::Error, "COMMON_FAIL_SAVE_TEMPORAL"},
                                {End::OnlyBought, Toast::Type::Error, "FACECODE_ONLY_BOUGHT"},
                                {End::UsedUp, Toast::Type::Error, "FACECODE_USED_UP"},
                                {End::Full, Toast::Type::Error, "FACECODE_LIST_FULL"}};

engine::RoutineOf<bool> AskToGoOn() {
    return MessageBox::Ask("", Localization::Get("FACECODE_NOT_KEPT"), Localization::OK(),
                           Localization::Cancel());
}

/// Nobody is asked about a face that he has left meanwhile.
engine::RoutineOf<FaceSaving::Consent> AskOn(engine::Ref<FaceCodePreviewController> page,
                                             std::string image) {
    // An empty consent stands for no answer given, so the saving routine gets a result even if the
    // page is gone or closing.
    if (!page || page->IsClosing()) co_return FaceSaving::Consent();
    co_return co_await FaceSavePanel::Ask(std::move(image));
}

// Puts commas between groups of three digits: 1234567 gives 1,234,567. The last place is a 0, so
// that nothing to pay shows as 0 and not as an empty text.
std::string Grouped(int32_t amount) { return engine::Format("{0:###,###,##0}", {amount}); }

}  // namespace

// --- Its things ------------------------------------------------------------------------------------

void FaceCodePreViewItemListViewCell::RefreshCellView() {
    // Can rely on an offer being there, since GetNumberOfCells gives no cells before it has come.
    const auto& offer = Object().GetAbove<FaceCodePreviewController>()->Offer();
    const QuveloContent& item = offer->items[size_t(Data())];
    TextureDownloaderExtensions::SetTextureFromUrl(*thumbnail, item.thumbnail);
    title->text = item.title;
    // A thing costs something only if it has a price and isn't owned. At 300 vokks and not owned,
    // it shows the price with the diamond; once owned, the same thing shows the has-it icon and no
    // price.
    bool costs = item.price != 0 && !item.hasItem();
    priceText->Object().SetActive(costs);
    priceText->text = engine::Format("{0}", {item.price});
    coinIcon->SetActive(costs && !item.isVokk);
    diamondIcon->SetActive(costs && item.isVokk);
    hasIcon->SetActive(!costs);
    tick->SetActive(offer->ticked.contains(item.id));
}

void FaceCodePreViewItemListViewCell::OnClick(const engine::PointerEvent&) {
    Object().GetAbove<FaceCodePreviewController>()->Tick(Data());
}

int FaceCodePreviewController::GetNumberOfCells(Quvelo::UI::CollectionViewBase&) {
    return offer_ ? int(offer_->items.size()) : 0;
}
Quvelo::UI::CollectionViewCell* FaceCodePreviewController::GetCellView(
    Quvelo::UI::CollectionViewBase& scroller, int dataIndex, int) {
    auto* cell = scroller.GetCellView(*cellTemplate);
    cell->SetData(dataIndex);
    return cell;
}

// Ticks are kept by id, not by place. erase returns 0 if the id wasn't ticked, and only then is it
// put in, so one call serves for both directions.
void FaceCodePreviewController::Tick(int item) {
    const std::string& id = offer_->items.at(size_t(item)).id;
    if (offer_->ticked.erase(id) == 0) offer_->ticked.insert(id);
    items->RefreshActiveCellViews();
    ShowCosts();
    // The previous dressing is stopped first; otherwise an older look that finishes late could
    // replace the newer one.
    dressing_.Stop();
    dressing_ = Start(stage->Show(offer_->Worn()));
}

// Count and price both come from the offer, so this must run after each change to its ticks. If
// nothing is left to buy, the button offers just to save.
void FaceCodePreviewController::ShowCosts() {
    int count = offer_->BuyCount();
    Credits price = offer_->Price();
    buyText->text = count == 0 ? Localization::Get("COMMON_CONFIRM_SAVE")
                               : Localization::Get("FACECODE_BUY", count);
    itemCount->text = Localization::Get("FACECODE_ITEMS", count);
    coinCount->text = Grouped(price.coin);
    vokkCount->text = Grouped(price.vokk);
}

// --- Its life --------------------------------------------------------------------------------------

void FaceCodePreviewController::OnStart() {
    PopupBase::OnStart();
    items->SetDelegate(this);
    // Stays off until Load has dressed the avatar, so nobody can buy a face before seeing it.
    buyButton->interactable = false;
    Start(Load());
}

// Fills the page or closes it. A failure with a code other than 0 is an answer from the service
// and is told as a wrong code; code 0 means that no answer came and is told as a network error.
engine::Routine FaceCodePreviewController::Load() {
    auto loading = Loading::Create();
    auto offer = co_await FaceOffer::Load(faceCode, face);
    if (!offer) {
        // Its maker may have deleted it.
        bool isGone = offer.Error().code != 0;
        Toast::Show(Toast::Type::Error, Localization::Get(isGone ? "FACECODE_CODE_WRONG"
                                                                 : "COMMON_ERROR_NETWORK_OCCURED"));
        co_return Close();
    }
    // The offer must be stored before the list reloads, because the list asks this page for its
    // number of cells and its cells read the offer.
    offer_ = std::move(*offer);
    items->ReloadData();
    ShowCosts();
    co_await stage->Show(offer_->Worn());
    buyButton->interactable = true;
}

// --- Taking it -------------------------------------------------------------------------------------

void FaceCodePreviewController::BuyBtnClick() {
    // Ignores taps without an offer or while an earlier save still runs, so that a double tap
    // doesn't buy twice.
    if (!offer_ || !saving_.Done()) return;
    FaceCodeController::Tell("facecode.use", faceCode);
    // It outlives the page, but the next user doesn't get this one's face.
    saving_ = engine::Dispatcher::Start(Save(*this, *offer_), engine::TheUser());
}

// Takes the offer by value, so ticks changed after the tap don't alter what is being bought. It is
// static and has no page of its own: self may become empty at each wait.
engine::Routine FaceCodePreviewController::Save(Self self, FaceOffer offer) {
    FaceSaving saving;
    if (auto* faces = FaceCodeController::Instance()) saving.isCreator = faces->IsCreator;
    // The image is copied into the callback here, because the offer itself is moved away when
    // saving starts.
    saving.ask = [self, image = offer.face.image] { return AskOn(self, image); };
    saving.askToGoOn = AskToGoOn;
    End end = co_await saving.Save(std::move(offer));
    for (const Outcome& outcome : outcomes)
        if (outcome.end == end) Toast::Show(outcome.type, Localization::Get(outcome.key));
    if (end == End::Unanswered) FaceCodeController::ShowNetworkError();
    bool isOpen = self && !self->IsClosing();
    // The offer to get more coins or vokks only makes sense over the open page; if the user has
    // left, nothing is shown.
    if (isOpen && (end == End::NoCoins || end == End::NoVokks)) ShowNotEnough(end == End::NoCoins);
    // Ends such as Full, UsedUp or too few coins leave the page open, so the user can change the
    // ticks or try again. The other three refresh the user's data and close it.
    if (end != End::Saved && end != End::Failed && end != End::OnlyBought) co_return;
    if (auto* faces = FaceCodeController::Instance()) faces->RefreshMyRole();
    if (self) self->Close();
}

// A user who isn't logged in is led to registration instead of the coin page.
void FaceCodePreviewController::ShowNotEnough(bool isCoin) {
    if (!QuveloUserInfo::Instance().IsLoggedIn()) {
        RegistrationRecommendController::OpenDefault("", "facecode", true);
        return;
    }
    auto* page = TemplateFactory::Instantiate<NotEnoughCoinController>();
    if (!page) return;
    page->Place = "facecode";
    page->isCoin = isCoin;
    // The way to the games would leave the face.
    page->freeGetButton->SetLocalScale({0, 0, 0});
    page->freeGetButton->GetOrAdd<engine::LayoutElement>().ignored = true;
    page->Open();
}

}  // namespace QuveloHesparo
