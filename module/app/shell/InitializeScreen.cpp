/*
 * Fits the app to the screen and links it to the native framework. The framework gets an object
 * through which it asks for a frame rate, sets size and orientation, and delays callbacks. A size
 * from there and the one read at the start go through the same method, which scales it to design
 * units, turns the three canvases and, a moment later, tells a waiting listener. A change of
 * orientation turns the canvases too, and goes on to both bridges.
 */
#include <algorithm>

#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "engine/scene/Waits.h"
#include "engine/ui/Canvas.h"
#include "module/QUVELO.Common/phone/QuveloNative.h"
#include "module/QUVELO.GUI/screen/QuveloScreen.h"
#include "module/app/application/QuveloApplication.h"
#include "module/app/application/UserSession.h"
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
        // The grade is the index and must be below 6: grade 1 gives 10, grade 2 gives 20, the
        // others 30.
        return rates[size_t(QuveloSystemInfo::Grade())];
    }
    void SetScreenResolution(int width, int height, bool) override {
        if (QuveloApplication* application = QuveloApplication::Instance())
            application->InitializeScreen(width, height);
    }
    void SetScreenOrientation(int orientation) override {
        QuveloScreen::SetOrientation(Orientation(orientation));
    }
    void NextFrame(std::function<void()> callback, FrameCountType moment) override {
        engine::Dispatcher::Start(CallAt(moment, std::move(callback)));
    }

private:
    // The routine outlives the call that starts it, so it takes the callback by value and keeps it
    // until its moment. The callback must not be empty.
    static engine::Routine CallAt(FrameCountType moment, std::function<void()> callback) {
        switch (moment) {
            case FrameCountType::FixedUpdate: co_await engine::FixedStep{}; break;
            case FrameCountType::EndOfFrame: co_await engine::EndOfFrame{}; break;
            default: co_await engine::NextFrame{}; break;
        }
        callback();
    }
};

/// What screens are designed for turns with the screen, whose shorter side always has as many units.
void TurnCanvases(const QuveloApplication& application, bool isPortrait) {
    for (const auto& object :
         {application.sharedCanvas, application.toastCanvas, application.loadingCanvas}) {
        auto* canvas = object ? object->Get<engine::Canvas>() : nullptr;
        if (!canvas) continue;
        // Both names refer to the numbers in design itself, so the new vector is built whole
        // before it is assigned. With 1334 by 750 turned upright, writing x first would make it
        // 750, and y would then get 750 too.
        auto [least, most] = std::minmax(canvas->design.x, canvas->design.y);
        canvas->design = isPortrait ? engine::Vector2(least, most) : engine::Vector2(most, least);
        canvas->match = isPortrait ? 0.F : 1.F;
    }
}

}  // namespace

void QuveloApplication::InitializeNativeFramework() {
    NativeEngineFramework::SetFrameworkInterface(
        std::make_unique<NativeEngineFrameworkExtension>());
    // Only now it is known how much this phone can do.
    NativeEngineFramework::FollowRecommendedFrameRate();
    NativeProxyService::OnLoginEvent().Add(engine::Always(), UserSession::Login);
    NativeProxyService::OnLogoutEvent().Add(engine::Always(), UserSession::Logout);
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
    // A side of 0 can't be divided by below; the layout and the listener then stay as they are.
    if (width <= 0 || height <= 0) return;
    constexpr float side = QuveloScreen::BaseScreenWidth;
    // The shorter side gets BaseScreenWidth units and the other keeps the ratio: 375 by 812 makes
    // the height about 2.165 times that. Equal sides count as landscape.
    engine::Vector2 size = isPortrait ? engine::Vector2(side, float(height) * side / float(width))
                                      : engine::Vector2(float(width) * side / float(height), side);
    QuveloScreen::SetSize(size);
    TurnCanvases(*this, isPortrait);
    engine::After(*this, 0, [this, size, isPortrait] {
        Log::Info(Format("QuveloScreen MODIFIED SCREEN RESOLUTION : {0}/{1}", size.x, size.y));
        // The listener is cleared before it is called, so it is told once, and a new one set
        // during the call is kept.
        auto listener = std::exchange(OnPostInitializeScreen, nullptr);
        if (listener) listener(isPortrait);
    });
}

void QuveloApplication::OnOrientationChanged(Orientation orientation) {
    // Relies on the order of the orientations. One outside this range leaves the canvases alone,
    // but both bridges still hear of it.
    if (orientation >= Orientation::Portrait && orientation <= Orientation::LandscapeRight)
        TurnCanvases(*this, orientation <= Orientation::PortraitUpsideDown);
    NativeProxyService::OnOrientationChanged(int(orientation));
    NativeEngineFramework::OnOrientationChanged(int(orientation));
}
