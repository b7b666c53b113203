/*
 * Connects the shell with the engine's frame rate, orientation, quitting and frame callbacks, and
 * reports start-up phases the other way over the same bridge. The shell can reach these methods
 * only after InitializeBeforeSplashScreen has registered the handler. Recommended rate,
 * orientation and next frame are left to the installed INativeEngineFramework; without one, a
 * fixed 60, Screen or an immediate call stands in. That interface and the mark of a chosen frame
 * rate are the state that the calls share.
 */
#include "module/host-bridge/NativeEngineFramework.h"

#include "engine/base/Log.h"
#include "engine/base/Preferences.h"
#include "engine/base/Ref.h"
#include "engine/device/Screen.h"
#include "engine/world/World.h"
#include "module/host-bridge/NativeProxy.h"

namespace {

using engine::Log;
using engine::Orientation;
using engine::Screen;
using Plugins::NativeRenderer::NativeProxy;
using Target = std::shared_ptr<engine::ShellTarget>;

/// The shell has written none.
constexpr int noOrientation = -999;

// Owns the application's services; null until SetFrameworkInterface, so each use checks it first.
engine::Global<std::unique_ptr<INativeEngineFramework>> frameworkInterface;
// Set by SetTargetFrameRate and not cleared again: from then on FollowRecommendedFrameRate changes
// nothing.
engine::Global<bool> isFrameRateChosen;

void Listen(engine::ShellHandler& handler) {
    using Framework = NativeEngineFramework;
    // Setter and getter share one name; one takes a rate, the other returns it.
    handler.On("targetFrameRate", Framework::SetTargetFrameRate);
    handler.On("targetFrameRate", Framework::GetTargetFrameRate);
    handler.On("recommendFrameRate", Framework::RecommendFrameRate);
    handler.On("applicationQuit", Framework::ApplicationQuit);
    handler.On("setAutoOrientation", Framework::SetAutoOrientation);
    handler.On("setScreenOrientation", Framework::SetScreenOrientation);
    handler.On("getScreenOrientation", Framework::GetScreenOrientation);
    // The inner function holds its own shared pointer, so the shell's callback object lives until
    // the frame comes, after this call has returned.
    handler.On("nextFrame", [](const Target& callback, int kind) {
        Framework::NextFrame([callback] { engine::Shell::Tell(callback, "onNextFrame"); },
                             Framework::FrameCountType(kind));
    });
}

const NativeProxy bridge("framework.NativeEngineFramework", Listen);

void Report(const char* operation, const std::string& method) {
    Log::Info(std::string("NativeEngineFramework ") + operation);
    bridge.Call(method);
}

}  // namespace

void NativeEngineFramework::InitializeBeforeSplashScreen() {
    Log::Info("NativeEngineFramework InitializeBeforeSplashScreen");
    // Comes before the calls below, so that the shell can already call back while it answers them.
    bridge.RegisterHandler();
    // The default lies outside the orientations that SetScreenOrientation accepts, so a stored 0
    // still counts as a wish and is passed on.
    int orientation = engine::Preferences::Int(OrientationKey, noOrientation);
    if (orientation != noOrientation) {
        Log::Info("Android Orientation : " + std::to_string(orientation));
        bridge.Call("requestedOrientation", orientation);
    }
    bridge.Call("onInitializeBeforeSplashScreen");
}

void NativeEngineFramework::InitializeBeforeSceneLoad() {
    Report("InitializeBeforeSceneLoad", "onInitializeBeforeSceneLoad");
}
void NativeEngineFramework::InitializeAfterSceneLoad() {
    Report("InitializeAfterSceneLoad", "onInitializeAfterSceneLoad");
}
void NativeEngineFramework::PreInitialize() { Report("PreInitialize", "onPreInitialize"); }
void NativeEngineFramework::RequireInitialize() {
    Report("RequireInitialize", "onRequireInitialize");
}
void NativeEngineFramework::Initialize() { Report("Initialize", "onInitialize"); }

void NativeEngineFramework::OnOrientationChanged(int orientation) {
    bridge.Call("onOrientationChanged", orientation);
}

void NativeEngineFramework::SetTargetFrameRate(int frameRate) {
    *isFrameRateChosen = true;
    Screen::SetFrameRate(frameRate);
}
int NativeEngineFramework::GetTargetFrameRate() { return Screen::FrameRate(); }
int NativeEngineFramework::RecommendFrameRate() {
    return FrameworkInterface() ? FrameworkInterface()->RecommendedFPS() : 60;
}
void NativeEngineFramework::FollowRecommendedFrameRate() {
    if (!*isFrameRateChosen) Screen::SetFrameRate(RecommendFrameRate());
}
void NativeEngineFramework::ApplicationQuit() { engine::World::Quit(); }

void NativeEngineFramework::SetAutoOrientation(bool portrait, bool portraitUpsideDown,
                                               bool landScapeRight, bool landScapeLeft) {
    Screen::AllowTurning(portrait, portraitUpsideDown, landScapeRight, landScapeLeft);
}
void NativeEngineFramework::SetScreenOrientation(int orientation) {
    // Numbers outside the enumeration, such as -1, are dropped before the cast and leave the
    // screen as it is.
    if (orientation < 0 || orientation > int(Orientation::Auto)) return;
    if (FrameworkInterface()) {
        FrameworkInterface()->SetScreenOrientation(orientation);
    } else {
        Screen::SetOrientation(Orientation(orientation));
    }
}
int NativeEngineFramework::GetScreenOrientation() { return int(Screen::Orientation()); }

void NativeEngineFramework::NextFrame(std::function<void()> callback,
                                      FrameCountType frameCountType) {
    // The services decide when the callback runs. Without them it runs before this method returns,
    // so a caller can't count on a frame having passed.
    if (FrameworkInterface()) {
        FrameworkInterface()->NextFrame(std::move(callback), frameCountType);
    } else if (callback) {
        callback();
    }
}

int NativeEngineFramework::DeviceScreenWidth() { return int(Screen::Display().x); }
int NativeEngineFramework::DeviceScreenHeight() { return int(Screen::Display().y); }

// Top and Left are distances, Bottom is a coordinate: for an area with y 80 and height 2200, Top
// gives 80 and Bottom 2280.
float NativeEngineFramework::DeviceScreenSafeAreaSize(SafeAreaViewPosition position) {
    engine::Rect area = Screen::SafeArea();
    switch (position) {
        case SafeAreaViewPosition::Top: return area.y;
        case SafeAreaViewPosition::Left: return area.x;
        case SafeAreaViewPosition::Bottom: return area.y + area.height;
        case SafeAreaViewPosition::Right: return 0;
    }
    return 0;
}

INativeEngineFramework* NativeEngineFramework::FrameworkInterface() {
    return frameworkInterface->get();
}
// The earlier services are destroyed here, so a pointer taken from FrameworkInterface before must
// not be used afterwards.
void NativeEngineFramework::SetFrameworkInterface(
    std::unique_ptr<INativeEngineFramework> services) {
    *frameworkInterface = std::move(services);
}
