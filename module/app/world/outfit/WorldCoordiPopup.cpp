/*
 * Lets the user try on and buy what another player wears. Show stores the catalogue ids and passes
 * each change of decoration on to tryOn. Load then fetches the contents, drops what can't be had
 * and fills the list, with the wishes added last. Buying, picking and the answer to the caller lie
 * in ClothesPopup, whose hooks are overridden here for toasts, statistics and the footer.
 */
#include "module/app/world/outfit/WorldCoordiPopup.h"

#include <algorithm>

#include "engine/base/Record.h"
#include "module/QUVELO.API/catalogue/QuveloContents.h"
#include "module/QUVELO.API/session/ItemRequests.h"
#include "module/QUVELO.GUI/screen/Loading.h"
#include "module/app/world/outfit/Outfits.h"
#include "module/app/world/screen/WorldToast.h"

ENGINE_COMPONENT(QuveloWorld::WorldCoordiPopup, "QuveloWorld.WorldCoordiPopup", tryOn)

namespace QuveloWorld {

namespace {

/// Still sold, or the user's.
bool IsToBeHad(const QuveloContent& content) {
    // A World content with neither title nor price is dropped even if the user has it. Of the
    // rest, an expired one stays only for a user who owns it.
    bool isNothing =
        content.Type() == QuveloContentType::World && content.title.empty() && content.price == 0;
    return !isNothing && (content.hasItem() || !content.isExpired);
}

}  // namespace

void WorldCoordiPopup::Show(const std::vector<std::string>& ids) {
    ids_ = ids;
    onUpdateDecoration = [this](QuveloPropertyFlag category, const std::string& content) {
        if (tryOn) tryOn->Show(category, content);
    };
}

void WorldCoordiPopup::OnStart() {
    ShowFooter();
    Start(Load());
}

void WorldCoordiPopup::Close() {
    if (!isKept_ && tryOn) DestroyNow(*tryOn);
    ClothesPopup::Close();
}

void WorldCoordiPopup::TellWhyEmpty(Arrival arrival) {
    list->empty->Get<WhyEmpty>()->Tell(arrival, "QW_Gesture_Empty", [this] { Start(Load()); });
}

engine::Routine WorldCoordiPopup::Load() {
    auto loading = Loading::Create();
    // Awaited only after the clothes are shown, so a slow or failed answer costs no more than the
    // wish marks.
    auto request = Quvelo::Services::QuveloServiceManager::WishItemListRequest({});
    TellWhyEmpty(Arrival::Waits);
    auto found = co_await QuveloContentsExtention::FindContentAsync(ids_);
    TellWhyEmpty(found ? Arrival::HasCome : Arrival::HasFailed);
    std::vector<QuveloContent> contents = found.ValueOr({});
    std::erase_if(contents, [](const QuveloContent& content) { return !IsToBeHad(content); });
    ShowContents(std::move(contents));
    Tell("tryon", IdsOf(Contents()));
    loading.Dispose();
    // The clothes can be tried on meanwhile.
    co_await request;
    auto wishes = request.isSuccess() ? request.Value() : nullptr;
    if (wishes) ShowWishes(wishes->wishlist);
}

bool WorldCoordiPopup::IsForSale(const QuveloContent& content) const {
    return !content.hasItem() && content.price > 0;
}

void WorldCoordiPopup::ShowFooter() {
    ClothesPopup::ShowFooter();
    // Adds to the base's text, which is why the base goes first. With three pieces to buy it ends
    // in " 3"; with none, no number is added.
    if (size_t count = ToBuy().size(); count > 0)
        purchaseButtonText->text += " " + std::to_string(count);
    const std::vector<QuveloContent> picked = Picked();
    purchaseButton->interactable = !picked.empty();
    // The old count is replaced on every call, also when something is taken off. From 1 to 2 this
    // is true and from 2 to 1 false, so picking again after that tells again.
    bool isMore = picked.size() > std::exchange(pickedBefore_, picked.size());
    if (!isMore) return;
    // picked can't be empty here, since it has just grown. Its last entry is taken as the new one,
    // and a piece the user owns needs no word about its term.
    const auto* term = picked.back().hasItem() ? nullptr : picked.back().shortestFixedTerm();
    if (term) WorldToast::Show(TOAST_PRESET::COORDI, "FIXED_TERM_WORLD_TOAST", term->fixedTerm);
}

void WorldCoordiPopup::OnBought(bool wears) {
    // Bought but not to be worn: the popup thanks the user and closes itself.
    if (wears) return ClothesPopup::OnBought(wears);
    WorldToast::Show(TOAST_PRESET::NORMAL, "SHOP_MSG_COMPLETE");
    OnCancel();
}

void WorldCoordiPopup::OnWished(const QuveloContent& content) {
    WorldToast::Show(TOAST_PRESET::COORDI, content.isWish ? "QW_Wish_Add" : "QW_Wish_Subtract");
    Outfits::Tell("wish", engine::Json::Object()
                              .Set("action", content.isWish ? "add" : "substruct")
                              .Set("item", content.id));
}

void WorldCoordiPopup::Tell(const std::string& step, const std::string& ids) const {
    Outfits::Tell("buy", engine::Json::Object().Set("step", step).Set("item", ids));
}

}  // namespace QuveloWorld
