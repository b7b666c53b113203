/*
 * Shows one of several pictures for a prize: a currency, nothing, or a picture loaded by its
 * address. Each change goes through ShowCurrency, which counts it, so that a late lookup can tell
 * whether it is still wanted.
 */
#include "module/app/home/games/PrizeIcon.h"

#include "engine/base/Record.h"
#include "module/QUVELO.API/catalogue/QuveloContents.h"
#include "module/QUVELO.Assets/TextureDownloaderExtensions.h"

ENGINE_COMPONENT(PrizeIcon, "PrizeIcon", coin, manyCoins, vokk, nothing, picture)

using Quvelo::Services::RewardType;

void PrizeIcon::ShowCurrency(RewardType type, bool isMany) {
    ++shown_;
    coin->SetActive(type == RewardType::COIN && !isMany);
    manyCoins->SetActive(type == RewardType::COIN && isMany);
    vokk->SetActive(type == RewardType::VOKK);
    nothing->SetActive(type == RewardType::Unknown);
    picture->Object().SetActive(false);
}

void PrizeIcon::ShowPicture(const std::string& url) {
    // ITEM matches none of the currency objects, so this clears them all.
    ShowCurrency(RewardType::ITEM);
    if (url.empty()) return;
    picture->Object().SetActive(true);
    TextureDownloaderExtensions::SetTextureFromUrl(*picture, url, engine::Color32());
}

void PrizeIcon::ShowItem(const std::string& code) {
    ShowPicture({});
    QuveloContentsExtention::FindContentAsync(code).Then(
        *this, [this, shown = shown_](const engine::Result<QuveloContent>& found) {
            // The number was taken after ShowPicture had counted up; a higher one by now means
            // that something else is shown.
            if (found && shown == shown_) ShowPicture(found->thumbnail);
        });
}
