#pragma once

#include <cstdint>
#include <functional>
#include <memory>

#include "engine/base/Key.h"

/// What the application plugs into the framework bridge.
class INativeEngineFramework {
public:
    virtual ~INativeEngineFramework() = default;
    virtual int RecommendedFPS() = 0;
    virtual void SetScreenResolution(int width, int height, bool fullScreen) = 0;
    virtual void SetScreenOrientation(int orientation) = 0;

    enum class FrameCountType : uint8_t { Update, FixedUpdate, EndOfFrame };
    /// Runs the action once, at the next frame of that kind.
    virtual void NextFrame(std::function<void()> callback, FrameCountType frameCountType) = 0;
};

enum class SafeAreaViewPosition : uint8_t { Top, Left, Right, Bottom };

/// Lifecycle, frame rate, orientation and screen size between the shell and the module.
class NativeEngineFramework {
public:
    using FrameCountType = INativeEngineFramework::FrameCountType;

    /// The preference with how the shell wants the screen.
    static inline const engine::HeldKey OrientationKey{"NativeEngineFramework.Orientation"};

    // --- Start-up hooks, in this order

    static void InitializeBeforeSplashScreen();
    static void InitializeBeforeSceneLoad();
    static void InitializeAfterSceneLoad();

    // --- Reports to the shell

    static void PreInitialize();
    static void RequireInitialize();
    static void Initialize();
    static void OnOrientationChanged(int orientation);

    // --- What shell and module may both ask for

    static void SetTargetFrameRate(int frameRate);
    static int GetTargetFrameRate();
    /// 60 until the application has installed its services.
    static int RecommendFrameRate();
    /// Sets that one, unless the shell has chosen another.
    static void FollowRecommendedFrameRate();
    static void ApplicationQuit();
    static void SetAutoOrientation(bool portrait, bool portraitUpsideDown, bool landScapeRight,
                                   bool landScapeLeft);
    static void SetScreenOrientation(int orientation);
    static int GetScreenOrientation();
    /// At once without the application's services.
    static void NextFrame(std::function<void()> callback, FrameCountType frameCountType);

    /// The display's full size in pixels.
    static int DeviceScreenWidth();
    static int DeviceScreenHeight();
    /// An edge of the safe area as the shell counts them: `Right` is always 0.
    static float DeviceScreenSafeAreaSize(SafeAreaViewPosition position);

    static INativeEngineFramework* FrameworkInterface();
    static void SetFrameworkInterface(std::unique_ptr<INativeEngineFramework> services);
};
