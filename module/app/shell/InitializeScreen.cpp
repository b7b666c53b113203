#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "engine/scene/Waits.h"
#include "engine/ui/Canvas.h"
#include "module/QUVELO.Common/phone/QuveloNative.h"
#include "module/QUVELO.GUI/screen/QuveloScreen.h"
#include "module/app/application/QuveloApplication.h"
#include "module/app/bridge/NativeProxyService.h"
#include "module/host-bridge/NativeEngineFramework.h"

using engine::Format;
using engine::Log;
using engine::Orientation;

namespace {

/// What the framework bridge asks of the application.
class NativeEngineFrameworkExtension : public INativeEngineFramework {
public:
    int RecommendedFPS() override {
        constexpr int rates[] = {30, 10, 20, 30, 30, 30};
        return rates[size_t(QuveloSystemInfo::Grade())];
    }
    void SetScreenResolution(int width, int height, bool) override {
        if (QuveloApplication* application = QuveloApplication::Instance())
            application->InitializeScreen(width, height);
    }
    void NextFrame(std::function<void()> callback, FrameCountType) override {
        engine::After(engine::Always(), 0, std::move(callback));
    }
};

/// The longer side of what screens are designed for turns with the screen.
void SetCanvasOrientation(const engine::Ref<engine::SceneObject>& object, Orientation orientation) {
    auto* canvas = object ? object->Get<engine::Canvas>() : nullptr;
    if (!canvas) return;
    bool isPortrait =
        orientation == Orientation::Portrait || orientation == Orientation::PortraitUpsideDown;
    bool isLandscape =
        orientation == Orientation::LandscapeLeft || orientation == Orientation::LandscapeRight;
    bool isWide = canvas->design.x > canvas->design.y;
    if ((isPortrait && isWide) || (isLandscape && !isWide))
        std::swap(canvas->design.x, canvas->design.y);
}

}  // namespace

void QuveloApplication::InitializeNativeFramework() {
    NativeEngineFramework::SetFrameworkInterface(
        std::make_unique<NativeEngineFrameworkExtension>());
    NativeProxyService::OnLoginEvent().Add(engine::Always(), Login);
    NativeProxyService::OnLogoutEvent().Add(engine::Always(), Logout);
}

void QuveloApplication::InitializeScreen() {
    engine::Vector2 device(NativeEngineFramework::DeviceScreenWidth(),
                           NativeEngineFramework::DeviceScreenHeight());
    QuveloScreen::SetOriginalDeviceScreenSize(device);
    Log::Info(Format("QuveloScreen ORIGINAL DEVICE SCREEN RESOLUTION : {0}/{1}", int(device.x),
                     int(device.y)));
    InitializeScreen(engine::Screen::Width(), engine::Screen::Height());
}

void QuveloApplication::InitializeScreen(int width, int height) {
    bool isPortrait = width < height;
    Log::Info(Format("QuveloScreen SCREEN RESOLUTION : {0}/{1}/ => orientation: {2}", width, height,
                     isPortrait ? "Portrait" : "LandScape"));
    if (width <= 0 || height <= 0) return;
    constexpr float side = QuveloScreen::BaseScreenWidth;
    engine::Vector2 size = isPortrait ? engine::Vector2(side, float(height) * side / float(width))
                                      : engine::Vector2(float(width) * side / float(height), side);
    QuveloScreen::SetSize(size);
    engine::After(*this, 0, [this, size, isPortrait] {
        Log::Info(Format("QuveloScreen MODIFIED SCREEN RESOLUTION : {0}/{1}", size.x, size.y));
        auto listener = std::exchange(OnPostInitializeScreen, nullptr);
        if (listener) listener(isPortrait);
    });
}

void QuveloApplication::OnOrientationChanged(Orientation orientation) {
    SetCanvasOrientation(sharedCanvas, orientation);
    SetCanvasOrientation(toastCanvas, orientation);
    SetCanvasOrientation(loadingCanvas, orientation);
    NativeProxyService::OnOrientationChanged(int(orientation));
    NativeEngineFramework::OnOrientationChanged(int(orientation));
}
