#pragma once

#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/Event.h"
#include "engine/device/Screen.h"
#include "engine/graphics/Camera.h"
#include "engine/scene/Scenes.h"
#include "module/QUVELO.Assets/QuveloAssetRequest.h"
#include "module/QUVELO.Common/base/DependencyActivator.h"
#include "module/QUVELO.Common/settings/Preference.h"

namespace Quvelo {
class QuveloContext;
class QuveloRoomRenderer;
}  // namespace Quvelo
class QuveloCamera;
namespace engine {
class Clip;
}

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
    /// The user's avatar; null before its step.
    static Quvelo::QuveloContext* MainContext();
    /// For the scene in which it stands; at other times it is hidden there.
    static void ShowMainContext(bool isShown);
    /// Who holds it needs the avatar alive and seen by its own camera. Null before its step.
    static DependencyActivator::Dependency* MainContextDependency();
    /// Shows the avatar alone, in its room, to the shell and to pictures. It draws only while somebody holds
    /// it. Null before its step, as the next two.
    static engine::Camera* MainCamera();
    static QuveloCamera* MainQuveloCamera();
    static Quvelo::QuveloRoomRenderer* MainRoomRenderer();
    /// A camera below the parent that shows the avatar alone, in its room, in a square texture of its own. The
    /// shell may be given that texture.
    static engine::SceneObject& InitializeQuveloCamera(Quvelo::QuveloContext& context,
                                                       engine::SceneObject* parent,
                                                       bool nativeRenderCreate);

    /// Keeps the avatar alive, seen or not: asleep it never finishes dressing.
    class MainContextHold {
    public:
        MainContextHold();
        ~MainContextHold();
        MainContextHold(const MainContextHold&) = delete;

    private:
        std::optional<DependencyActivator::Dependency> avatar_;
    };

    /// Borrows the avatar and its camera for the owner, with or without its room.
    class MainContextScope {
    public:
        MainContextScope(engine::Ref<engine::Tracked> owner, bool room);
        ~MainContextScope();
        MainContextScope(const MainContextScope&) = delete;

    private:
        engine::Ref<engine::Tracked> owner_;
        float oldRoomFill_ = 1;
    };

    /// One of the ways to stand there.
    static engine::Shared<engine::Clip> GetRandomIdleAnimation();
    /// Without an avatar the user's.
    static void PlayRandomAnimation(Quvelo::QuveloContext* context = nullptr);
    /// Null for anything but a picture.
    static engine::Shared<engine::Texture> GetSprite(
        const QuveloAssetRequest::RequestResult& result);
    /// For a control that lies over the avatar.
    static void OnCharacterClick();

    // --- Photos and videos

    /// The path; false when there is none.
    using MediaSelected = std::function<void(const std::string& path, bool isSelected)>;
    /// Asks the user for one of the phone's. Always answers.
    static void SelectMedia(int maxSize, MediaSelected callback, std::string title = {},
                            bool image = true, bool video = true);
    /// First asks which of the two it should be.
    static void OnSelectMedia(MediaSelected callback);

    // --- Log-in and log-out

    static void Login();
    /// Ignored while one is running.
    static void Logout();
    /// What must end with the user's session, in the order added.
    static engine::Event<>& LoggingOut();

    /// Whether a changed avatar also changes the profile's picture.
    static bool ProfileAutoUpdate();
    static void SetProfileAutoUpdate(bool value);
    static Preference<bool> IsLoginCompleted();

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

    // --- Deep links

    /// The entry for every link. Any thread.
    static void OpenWithUrl(const std::string& url, bool useInAppBrowser);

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
