/*
 * Declares the component that swaps the loading group for the home object and holds the references
 * it switches.
 */
#pragma once

#include "engine/ui/Button.h"
#include "engine/ui/Label.h"

/// Shows how far the start-up is, then the home screen.
class SplashController : public engine::Component {
public:
    engine::Ref<engine::Label> loadingProgressText;
    engine::Ref<engine::Slider> loadingProgressSlider;
    engine::Ref<engine::SceneObject> homeMainController;
    engine::Ref<engine::SceneObject> loadingGroup;

    void OnCreate() override;

private:
    void ShowMain(bool isShow);
    void ShowProgress(const std::string& name, float duration, float current, float total);

    // Kept as a member so that the completion handler can end the progress reports.
    engine::Connection progress_;
};
