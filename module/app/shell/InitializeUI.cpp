#include "engine/base/Log.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.Assets/AnimatedTexture.h"
#include "module/QUVELO.Common/TemplateFactory.h"
#include "module/QUVELO.GUI/Loading.h"
#include "module/QUVELO.GUI/QuveloScreen.h"
#include "module/app/shell/QuveloApplication.h"

void QuveloApplication::InitializeUI() {
    QuveloAssetRequest::customTextureLoader().emplace_back(AnimatedTexture::TextureLoader);
    TemplateFactory::templateCanvas() = sharedCanvas;
    TemplateFactory::templateTopCanvas() = toastCanvas;
    engine::Log::Info("templates: " + std::to_string(TemplateFactory::Instance().templates.size()));
    QuveloScreen::OnOrientationChanged().Add(
        *this, [this](engine::Orientation orientation) { OnOrientationChanged(orientation); });
    engine::Watch(*this, Loading::HasLoading, [this](bool isWaiting) {
        if (loadingCanvas) loadingCanvas->SetActive(isWaiting);
    });
}
