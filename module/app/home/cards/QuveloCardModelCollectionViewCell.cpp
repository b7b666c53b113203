/*
 * Draws one banner and opens its link on a click, either with the device's own handler or through
 * Links. Both methods do nothing until the cell has data, and a click also needs a link that
 * MayOpen accepts.
 */
#include "module/app/home/cards/QuveloCardModelCollectionViewCell.h"

#include "engine/base/Json.h"
#include "engine/base/Record.h"
#include "engine/base/Text.h"
#include "engine/device/Device.h"
#include "module/QUVELO.Assets/TextureDownloaderExtensions.h"
#include "module/app/application/Links.h"
#include "module/app/home/cards/CardsController.h"

ENGINE_COMPONENT(QuveloCardModelCollectionViewCell, "QuveloCardModelCollectionViewCell",
                 thumbnailImage, title)
ENGINE_CALLS(QuveloCardModelCollectionViewCell, OnButtonClick)

void QuveloCardModelCollectionViewCell::RefreshCellView() {
    if (!Data()) return;
    if (title) title->text = engine::Text::Replace(Data()->title, "\\n", "\n");
    TextureDownloaderExtensions::SetTextureFromUrl(*thumbnailImage, Data()->thumbnail);
}

void QuveloCardModelCollectionViewCell::OnButtonClick() {
    if (!Data() || !MayOpen(Data()->primaryButtonLink)) return;
    const std::string& link = Data()->primaryButtonLink;
    auto options = engine::Json::Parse(Data()->options);
    // Options that can't be parsed count as no wish to leave the application.
    bool leavesApplication = options && (*options)["useNativeBrowser"].AsBool();
    if (leavesApplication && engine::Text::Lower(link).starts_with("http")) {
        engine::Device::OpenUrl(link);
    } else {
        Links::OpenWithUrl(link, true);
    }
}
