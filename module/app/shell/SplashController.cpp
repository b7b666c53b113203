/*
 * Switches between a loading group and the home object while the application initializes. OnCreate
 * picks one of them by the current state and, while initialization is under way, subscribes to its
 * progress and its completion. Each handler ends in one of the two Show methods, which leave out
 * references that are not set.
 */
#include "module/app/shell/SplashController.h"

#include "engine/base/Format.h"
#include "engine/base/Record.h"
#include "engine/scene/SceneObject.h"
#include "module/QUVELO.Common/base/StopwatchLogger.h"
#include "module/app/application/LastPicture.h"
#include "module/app/application/QuveloApplication.h"

ENGINE_COMPONENT(SplashController, "SplashController", loadingProgressText, loadingProgressSlider,
                 homeMainController, loadingGroup)

void SplashController::OnCreate() {
    QuveloApplication* application = QuveloApplication::Instance();
    ShowMain(application && application->IsInitialized());
    // Without an application the loading group stays up, and after initialization there is nothing
    // left to wait for.
    if (!application || application->IsInitialized()) return;
    progress_ = application->initializeProgressChanged.Add(
        *this, [this](const std::string& name, float duration, float current, float total) {
            ShowProgress(name, duration, current, total);
        });
    application->OnInitializeCompleted.Add(*this, [this] {
        progress_.End();
        // The last report may leave the slider short of its end, as 4 of 5 does.
        if (loadingProgressSlider) loadingProgressSlider->SetValue(1);
        Quvelo::StopwatchLogger time("Load Main");
        // Whoever is signed in now is the first to be seen.
        LastPicture::Keep();
        ShowMain(true);
        LastPicture::LetGo();
    });
}

void SplashController::ShowMain(bool isShow) {
    if (homeMainController) homeMainController->SetActive(isShow);
    if (loadingGroup) loadingGroup->SetActive(!isShow);
}

void SplashController::ShowProgress(const std::string& name, float duration, float current,
                                    float total) {
    if (loadingProgressSlider) loadingProgressSlider->SetValue(current / total);
    if (!loadingProgressText) return;
    // A negative duration belongs to a step without a time yet, so only its name is shown.
    std::string time = duration < 0 ? "" : engine::Format("({0} ms)", duration);
    loadingProgressText->text = engine::Format("Initialize {0} {1}", name, time);
}
