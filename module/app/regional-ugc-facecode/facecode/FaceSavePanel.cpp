/*
 * Asks the user whether to save another's face, and offers to keep the present one unless the list
 * is known to be full. `Ask` opens the panel and waits for the `Consent` it closes with.
 */
#include "module/app/regional-ugc-facecode/facecode/FaceSavePanel.h"

#include "engine/base/Record.h"
#include "module/QUVELO.Assets/TextureDownloaderExtensions.h"
#include "module/QUVELO.Common/text/Localization.h"
#include "module/app/popup/ResultOf.h"
#include "module/app/regional-ugc-facecode/facecode/FaceCodeController.h"

ENGINE_COMPONENT(QuveloHesparo::FaceSavePanel, "QuveloHesparo.FaceSavePanel", thumbnail, tipText,
                 countTip, keepsOldFace)
ENGINE_CALLS(QuveloHesparo::FaceSavePanel, Confirm)

namespace QuveloHesparo {

engine::RoutineOf<FaceSaving::Consent> FaceSavePanel::Ask(std::string image) {
    auto* panel = TemplateFactory::Instantiate<FaceSavePanel>();
    if (!panel) co_return FaceSaving::Consent();
    // Has to be set before the panel starts, because `OnStart` builds the picture's address from
    // it.
    panel->image_ = std::move(image);
    panel->Open();
    co_return co_await ResultOf(panel);
}

void FaceSavePanel::OnStart() {
    PopupBase::OnStart();
    TextureDownloaderExtensions::SetTextureFromUrl(*thumbnail,
                                                   DovServiceManager::ResourcesPath() + image_);
    const auto* faces = FaceCodeController::Instance();
    // Without a controller nobody knows the count, so the list passes for not full.
    bool isFull = faces && !faces->IsCreator && faces->IsFull();
    tipText->text = Localization::Get(isFull ? "FACECODE_NEARLY_FULL" : "FACECODE_GO_ON");
    countTip->SetActive(isFull);
    keepsOldFace->Object().SetActive(!isFull);
}

}  // namespace QuveloHesparo
