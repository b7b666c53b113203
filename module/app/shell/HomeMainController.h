#pragma once

#include <functional>
#include <string>

#include "engine/ui/Button.h"
#include "engine/ui/Label.h"
#include "engine/ui/TextField.h"
#include "module/app/application/MainAvatar.h"
#include "module/app/samples/HomeMainButton.h"
#include "module/app/shell/HomeController.h"

/// The home screen, with the user's avatar in view. It is hidden while popups are open.
class HomeMainController : public HomeChildController {
public:
    /// Lies over the avatar, unseen.
    engine::Ref<engine::Button> character;
    /// Only seen in test mode.
    engine::Ref<engine::SceneObject> scrollRect;
    engine::Ref<engine::SceneObject> buttonLayout;
    engine::Ref<HomeMainButton> buttonTemplate;
    engine::Ref<engine::TextField> inputFieldTemplate;

    void OnCreate() override;
    void OnStart() override;
    void OnDestroy() override;

private:
    void BuildTestUI();
    void AddButton(const std::string& buttonName, std::function<void()> onClick);
    engine::TextField& AddInputField(const std::string& placeholder);
    /// Makes sure that the avatar is alive, and looks ahead.
    void ContextRestore();

    std::optional<MainAvatar::MainContextHold> avatar_;
    /// Where its room is drawn: beside the avatar's own camera, through which nobody looks here.
    std::optional<DependencyActivator::Dependency> room_;
    bool isTestModeInitialize_ = false;
};
