/*
 * Prepares the application's UI: it adds a loader for animated textures, puts the three canvases
 * on the application's layer, gives two of them to the templates, and follows turns of the screen.
 * From then on a watch shows or hides the loading canvas as loading begins and ends.
 */
#include "engine/base/Log.h"
#include "engine/scene/Scenes.h"
#include "engine/scene/Waits.h"
#include "engine/ui/Canvas.h"
#include "module/QUVELO.Assets/AnimatedTexture.h"
#include "module/QUVELO.Common/content/TemplateFactory.h"
#include "module/QUVELO.GUI/screen/Loading.h"
#include "module/QUVELO.GUI/screen/QuveloScreen.h"
#include "module/app/application/QuveloApplication.h"
#include "module/app/entry/LoadingScreen.h"
#include "module/app/popup/UnsavedWork.h"

void QuveloApplication::InitializeUI() {
    QuveloAssetRequest::customTextureLoader().emplace_back(AnimatedTexture::TextureLoader);
    for (const auto& object : {sharedCanvas, toastCanvas, loadingCanvas}) {
        auto* canvas = object ? object->Get<engine::Canvas>() : nullptr;
        if (canvas) canvas->layer = engine::Canvas::Layer::Application;
    }
    TemplateFactory::templateCanvas() = sharedCanvas;
    TemplateFactory::templateTopCanvas() = toastCanvas;
    engine::Log::Info("templates: " + std::to_string(TemplateFactory::Instance().templates.size()));
    QuveloScreen::OnOrientationChanged().Add(
        *this, [this](engine::Orientation orientation) { OnOrientationChanged(orientation); });
    // A loading screen says it already, and says more.
    auto isWaiting = [] {
        // While the user is asked about unsaved work, an answer is needed, so the loading canvas
        // stays away even if something still loads.
        return Loading::HasLoading() && !UnsavedWork::IsAsking() &&
               !engine::Scenes::First<LoadingScreen>();
    };
    engine::Watch(*this, isWaiting, [this](bool isShown) {
        if (loadingCanvas) loadingCanvas->SetActive(isShown);
    });
}
