/*
 * Shows booths as cells in a popup, by picture or else by title, and closes the popup with the
 * booth that was tapped.
 */
#include "module/app/regional-ugc-facecode/facecode/DecoFaceCodeContentsPresenter.h"

#include "engine/base/Record.h"
#include "module/QUVELO.Assets/TextureDownloaderExtensions.h"

ENGINE_COMPONENT(QuveloHesparo::FaceCodeBoothCell, "QuveloHesparo.FaceCodeBoothCell",
                 cellIdentifier, Thumbnail, nameText)
ENGINE_COMPONENT(QuveloHesparo::DecoFaceCodeContentsPresenter,
                 "QuveloHesparo.DecoFaceCodeContentsPresenter", collectionView, cellTemplate)

namespace QuveloHesparo {

void FaceCodeBoothCell::RefreshCellView() {
    // A booth may come without content. It then counts as one without a picture, and its title is
    // shown instead.
    std::string picture = Data()->content ? Data()->content->thumbnail : "";
    nameText->text = picture.empty() ? Data()->title : "";
    TextureDownloaderExtensions::SetTextureFromUrl(*Thumbnail, picture,
                                                   engine::Color32{0xF3, 0xF0, 0xFF, 0xFF});
}
void FaceCodeBoothCell::OnClick(const engine::PointerEvent&) {
    // Closing with the booth makes it the popup's result, which its opener receives.
    Object().GetAbove<DecoFaceCodeContentsPresenter>()->Close(Data());
}

}  // namespace QuveloHesparo
