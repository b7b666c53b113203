#pragma once

#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/Event.h"
#include "engine/device/Screen.h"
#include "engine/scene/Scenes.h"
#include "module/QUVELO.Assets/QuveloAssetRequest.h"

/// The one application object. It lives across all scenes, runs the start-up and changes scenes.
class QuveloApplication : public engine::Component {
public:
    /// One start-up step: an operation, or a routine that is waited for.
    struct Initializer {
        std::string name;
        std::function<void()> action;
        std::function<engine::Routine()> enumerator;
    };

    /// Null, with a warning, while there is none.
    static QuveloApplication* Instance();

    // --- Start-up

    /// Whoever owns a step installs its work before the application starts; a step without work is reported
    /// all the same.
    static void Install(Initializer work);
    bool IsInitialized() const { return isInitialized_; }
    /// Before each step (duration -1) and after it: name, milliseconds, position, length of the list.
    engine::Event<const std::string&, float, float, float> initializeProgressChanged;
    /// Once, when both lists are done.
    engine::Event<> OnInitializeCompleted;
    /// Runs the steps one after another, as soon as the device has a network. Empty slots only count.
    engine::Routine InitializeProcess(std::vector<std::optional<Initializer>> initializers);

    /// Makes the user's avatar and waits until it is dressed.
    engine::Routine InitializeSDK();
    /// Null for anything but a picture.
    static engine::Shared<engine::Texture> GetSprite(
        const QuveloAssetRequest::RequestResult& result);

    // --- Scenes

    /// Both events last for one scene change only.
    engine::Event<const std::string&> beforeSceneUnloaded;
    engine::Event<const std::string&> afterSceneLoaded;
    std::string PrevSceneName;
    /// Screens and popups stand on it; a scene change empties it.
    engine::Ref<engine::SceneObject> sharedCanvas;
    engine::Ref<engine::SceneObject> toastCanvas;
    /// Shows while something is waited for.
    engine::Ref<engine::SceneObject> loadingCanvas;
    /// Log-in, log-out and what the framework bridge asks for.
    static void InitializeNativeFramework();
    void InitializeScreen();
    /// Its shorter side is always 750 design units.
    void InitializeScreen(int width, int height);
    /// Called once, when a new screen size has settled; true in portrait.
    std::function<void(bool)> OnPostInitializeScreen;
    void InitializeUI();
    void LoadSceneAsync(std::string sceneName,
                        engine::Scenes::Mode mode = engine::Scenes::Mode::Single);
    void LoadBackSceneAsync(engine::Scenes::Mode mode = engine::Scenes::Mode::Single);
    engine::Routine InternalLoadSceneAsync(std::string sceneName, engine::Scenes::Mode mode);
    void CleanUp();

    void OnCreate() override;
    void OnStart() override;
    void OnQuit() override;

private:
    engine::Routine RunRequiredList();
    engine::Routine RunOptionalList();
    void WatchInitialized();
    void OnOrientationChanged(engine::Orientation orientation);
    static void OnNotAuthorized(int status, const std::string& text);

    bool isInitialized_ = false;
    bool isRequireInitialized_ = false;
    bool isOptionalInitialized_ = false;
};
