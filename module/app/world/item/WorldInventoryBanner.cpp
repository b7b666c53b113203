/*
 * Leafs through cards and leads to the shop. `Show` gets the cards, decides whether the banner is
 * there and reloads the pages, which take their card by index through `GetData`.
 */
#include "module/app/world/item/WorldInventoryBanner.h"

#include "engine/base/Record.h"
#include "engine/base/Text.h"
#include "module/QUVELO.Assets/TextureDownloaderExtensions.h"
#include "module/app/state/WorldFlags.h"
#include "module/app/world/item/WorldInventoryPopup.h"

ENGINE_COMPONENT(QuveloWorld::WorldInventoryBanner, "QuveloWorld.WorldInventoryBanner")
ENGINE_COMPONENT(QuveloWorld::WorldInventoryBannerView, "QuveloWorld.WorldInventoryBannerView",
                 thumbnailImage, titleText)
ENGINE_CALLS(QuveloWorld::WorldInventoryBannerView, OnClick)

namespace QuveloWorld {

void WorldInventoryBanner::Show(bool isUpright) {
    // Cards once found are kept for later calls; a failed or empty answer is asked for again at
    // the next one.
    if (cards_.empty()) cards_ = Card::GetCards("Inventory_test").value_or(Card::List());
    // The shop, to which they lead, doesn't open below the camera.
    bool hasPlace = !isUpright && WorldFlags::Is(isCameraOff);
    Object().SetActive(hasPlace && !cards_.empty());
    if (Object().Active()) ForceReloadData();
}

std::shared_ptr<Card> WorldInventoryBanner::GetData(int index) {
    return IsValidIndex(index) ? cards_[size_t(index)] : nullptr;
}

void WorldInventoryBannerView::RefreshView() {
    const Card* card = Data() ? Data()->get() : nullptr;
    // The title marks a line break with two characters, a backslash and an n, which become a real
    // one here.
    titleText->text = card ? engine::Text::Replace(card->title, "\\n", "\n") : "";
    if (card) TextureDownloaderExtensions::SetTextureFromUrl(*thumbnailImage, card->thumbnail);
}

void WorldInventoryBannerView::OnClick() { Object().GetAbove<WorldInventoryPopup>()->OpenShop(""); }

}  // namespace QuveloWorld
