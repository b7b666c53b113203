#pragma once

#include "engine/base/Event.h"
#include "engine/device/Screen.h"
#include "engine/scene/Component.h"

namespace engine {
class Camera;
}

/// The module's screen: what is drawn, what interfaces are designed for, and what no notch covers. Only
/// LandscapeLeft counts as landscape.
class QuveloScreen {
public:
    static constexpr float BaseScreenWidth = 750;
    static constexpr float BaseCanvasWidth = 750;

    /// Pixels of the display.
    static engine::Vector2 OriginalDeviceScreenSize();
    static void SetOriginalDeviceScreenSize(engine::Vector2 size);
    /// What is drawn and touched, in pixels.
    static engine::Vector2 Size();
    /// Shows in the next frame, whatever the display has; the safe area follows then.
    static void SetSize(engine::Vector2 size);
    static engine::Vector2 OriginalScreenSize();
    static engine::Vector2 CanvasSize();
    static float ScaleFactorOfScreenAndCanvas();

    /// In canvas units, from the bottom left.
    static engine::Rect SafeArea();
    /// The same in pixels of `Size`, to be kept and put back.
    static engine::Rect InternalSafeArea();
    static void SetInternalSafeArea(engine::Rect area);
    static float SafeAreaTopPadding();
    static float SafeAreaBottomPadding();
    static float SafeAreaLeftPadding();
    static float SafeAreaRightPadding();

    static engine::Orientation orientation() { return engine::Screen::Orientation(); }
    static void SetOrientation(engine::Orientation orientation);
    /// The one last wished for, which holds again when a screen that needs another one is left.
    static engine::Orientation preferOrientation();
    static void SetPreferOrientation(engine::Orientation orientation);

    static engine::Event<engine::Orientation>& OnOrientationChanged();
    static engine::Event<int, int>& OnResolutionChanged();
    static engine::Event<>& OnSafeAreaChanged();
};

/// Keeps its rectangle inside of the safe area, at the chosen edges.
class SafeAreaFitter : public engine::Component {
public:
    enum SafeAreaFit : int32_t {
        Nothing = 0,
        Top = 1,
        Left = 16,
        Right = 256,
        Bottom = 4096,
        Everything = 2147483647
    };
    int32_t safeAreaFit = Everything;

    void SetFitMode(int32_t fit);
    void ApplySafeArea();
    void OnEnable() override;
    void OnDisable() override { watch_.End(); }

private:
    engine::Connection watch_;
};

/// Reaches past the safe area to the screen's upper and lower edge.
class ScreenHeightFitter : public engine::Component {
public:
    void OnCreate() override;
};
/// As wide as the screen's longer side and the margins.
class ScreenWidthFitter : public engine::Component {
public:
    void OnCreate() override;
};

/// Makes a layout smaller for a camera that draws into a small picture.
class CustemRectScaler : public engine::Component {
public:
    int32_t minTargetSize = 720;
    engine::Ref<engine::Camera> targetCamera;
    void OnEnable() override;
};
