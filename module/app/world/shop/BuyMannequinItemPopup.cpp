/*
 * Asks about several clothes at once and adds up what they cost, separately for the two
 * currencies. Ask creates the popup, has Show fill it and hands back the pending choice, which
 * OnConfirm settles with the state of the toggle. Each cell shows one thing's picture and, where
 * the things differ in it, its term.
 */
#include "module/app/world/shop/BuyMannequinItemPopup.h"

#include <algorithm>

#include "engine/base/Format.h"
#include "engine/base/Record.h"
#include "engine/ui/Layout.h"
#include "module/QUVELO.Assets/TextureDownloaderExtensions.h"
#include "module/QUVELO.Common/text/WorldLocalization.h"

ENGINE_COMPONENT(QuveloWorld::BuyMannequinItemPopup, "QuveloWorld.BuyMannequinItemPopup",
                 needVokkCountText, needCoinCountText, vokkGroup, coinGroup, termText, option,
                 optionRow, list)
ENGINE_COMPONENT(QuveloWorld::ThumbnailCellView, "QuveloWorld.ThumbnailCellView", thumbnail, term)

namespace QuveloWorld {

BuyMannequinItemPopup::Choice BuyMannequinItemPopup::Ask(const std::vector<QuveloContent>& contents,
                                                         bool asksToWear) {
    auto* popup = Create<BuyMannequinItemPopup>();
    if (!popup) return {};
    popup->optionRow->SetActive(asksToWear);
    popup->Show(contents);
    // The static Ask of this class hides the inherited one, so the base has to be named.
    return popup->WorldPopupOf::Ask();
}

std::string BuyMannequinItemPopup::TermOf(const QuveloContent& content) {
    const auto* term = content.shortestFixedTerm();
    return term ? MasterData::WorldLocalization::Get("SHOP_COLOR_PICKER_DATE", term->fixedTerm)
                : "";
}

// Sums the shortest term's price of each content. Two for 30 coins and one for 5 vokk show 60 and
// 5; a currency that nothing costs is hidden with its group.
void BuyMannequinItemPopup::Show(const std::vector<QuveloContent>& contents) {
    float vokks = 0;
    float coins = 0;
    std::vector<ClothesToBuy> things;
    for (const QuveloContent& content : contents) {
        (content.isVokk ? vokks : coins) += content.shortestFixedTermPrice();
        things.push_back({content.thumbnail, TermOf(content)});
    }
    // For an empty list this is true without a look at things[0]; the next line therefore checks
    // for emptiness itself.
    const bool isOneTerm = std::ranges::all_of(
        things, [&things](const ClothesToBuy& each) { return each.term == things[0].term; });
    termText->text = isOneTerm && !things.empty() ? things[0].term : "";
    // A term shared by all stands beside the price, so the cells lose theirs and hide its frame.
    for (ClothesToBuy& each : things) {
        if (isOneTerm) each.term.clear();
    }
    needVokkCountText->text = engine::Format("{0}", vokks);
    needCoinCountText->text = engine::Format("{0}", coins);
    vokkGroup->SetActive(vokks > 0);
    coinGroup->SetActive(coins > 0);
    constexpr float cell = 150, widest = 500;
    list->Object().Get<engine::LayoutElement>()->preferred.x =
        std::min(cell * float(things.size()), widest);
    list->Show(std::move(things));
}

void ThumbnailCellView::RefreshCellView() {
    TextureDownloaderExtensions::SetTextureFromUrl(*thumbnail, Data().thumbnail);
    term->text = Data().term;
    term->Object().Parent()->SetActive(!term->text.empty());
}

}  // namespace QuveloWorld
