#include "module/app/world/shop/BuyMannequinItemPopup.h"

#include <algorithm>

#include "engine/base/Format.h"
#include "engine/base/Record.h"
#include "engine/ui/Layout.h"
#include "module/QUVELO.Assets/TextureDownloaderExtensions.h"

ENGINE_COMPONENT(QuveloWorld::BuyMannequinItemPopup, "QuveloWorld.BuyMannequinItemPopup",
                 needVokkCountText, needCoinCountText, vokkGroup, coinGroup, option, optionRow,
                 list)
ENGINE_COMPONENT(QuveloWorld::ThumbnailCellView, "QuveloWorld.ThumbnailCellView", thumbnail)

namespace QuveloWorld {

BuyMannequinItemPopup::Choice BuyMannequinItemPopup::Ask(const std::vector<QuveloContent>& contents,
                                                         bool asksToWear) {
    auto* popup = Create<BuyMannequinItemPopup>();
    if (!popup) return {};
    popup->optionRow->SetActive(asksToWear);
    popup->Show(contents);
    return popup->WorldPopupOf::Ask();
}

void BuyMannequinItemPopup::Show(const std::vector<QuveloContent>& contents) {
    float vokks = 0;
    float coins = 0;
    std::vector<std::string> pictures;
    for (const QuveloContent& content : contents) {
        (content.isVokk ? vokks : coins) += content.shortestFixedTermPrice();
        pictures.push_back(content.thumbnail);
    }
    needVokkCountText->text = engine::Format("{0}", vokks);
    needCoinCountText->text = engine::Format("{0}", coins);
    vokkGroup->SetActive(vokks > 0);
    coinGroup->SetActive(coins > 0);
    constexpr float cell = 150, widest = 500;
    list->Object().Get<engine::LayoutElement>()->preferred.x =
        std::min(cell * float(pictures.size()), widest);
    list->Show(std::move(pictures));
}

void ThumbnailCellView::RefreshCellView() {
    TextureDownloaderExtensions::SetTextureFromUrl(*thumbnail, Data());
}

}  // namespace QuveloWorld
