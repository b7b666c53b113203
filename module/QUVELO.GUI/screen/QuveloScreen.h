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
