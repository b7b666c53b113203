/*
 * Keeps the view settings shared by all sessions and works out the view's shape and the scale of
 * its contents. Both follow from the present mode, the medium's original mode and the screen's
 * size, which is read anew each time.
 */
#include "module/KIVRA/ACConfig.h"

#include <algorithm>
#include <cmath>

#include "engine/base/Enum.h"
#include "engine/device/Screen.h"

using Mode = KIVRA::ACConfig::CameraViewMode;
using engine::Vector2;

ENGINE_ENUM(KIVRA::ACConfig::CameraViewMode, Original, Full, Ratio9To16, Ratio3To4, Ratio1To1,
            Ratio4To3, Ratio16To9, RatioCustom)

namespace KIVRA {

namespace {

engine::Global<ACConfig> config;

Vector2 ScreenSize() { return {float(engine::Screen::Width()), float(engine::Screen::Height())}; }

}  // namespace

ACConfig& ACConfig::Now() { return *config; }

ACConfig::ACConfig() : ViewRatioCustom(ScreenSize()), CameraViewOriginalSize(ScreenSize()) {}

void ACConfig::SetViewMode(CameraViewMode mode) {
    // Set before the event, so that listeners already read the new mode. It is raised even if the
    // mode stays the same.
    viewMode_ = mode;
    ViewModeChanged.Raise();
}

Vector2 ACConfig::Shape(CameraViewMode mode) const {
    switch (mode) {
        case Mode::Ratio9To16: return {9, 16};
        case Mode::Ratio3To4: return {3, 4};
        case Mode::Ratio1To1: return {1, 1};
        case Mode::Ratio4To3: return {4, 3};
        case Mode::Ratio16To9: return {16, 9};
        // What is edited keeps its shape when the phone is turned.
        default: {
            const Vector2 screen = ScreenSize();
            // Always upright: a screen of 1920 by 1080 gives 1080 to 1920.
            return {std::min(screen.x, screen.y), std::max(screen.x, screen.y)};
        }
    }
}

Vector2 ACConfig::ViewShape() const {
    bool isOriginal = viewMode_ == Mode::Original || viewMode_ == Mode::RatioCustom;
    return isOriginal ? CameraViewOriginalSize : Shape(viewMode_);
}

float ACConfig::CalculateBasicScale() const {
    Vector2 screen = ScreenSize();
    float upright = screen.y / screen.x;
    bool isCustom = ViewModeOriginal == Mode::RatioCustom;
    Vector2 original = isCustom ? ViewRatioCustom : Shape(ViewModeOriginal);
    if (viewMode_ == Mode::Original) {
        // On a 1080 by 1920 screen, a custom 540 by 1920 gives 16/9 * 540/1920 * 2 = 1.
        return upright * original.x / original.y * (isCustom ? screen.x / original.x : 1);
    }
    if (viewMode_ == Mode::Full && !isCustom) return 1;

    Vector2 present = Shape(viewMode_);
    if (isCustom) {
        // A medium taller in shape than the view is scaled by heights, any other by widths.
        bool isHigher = original.y / original.x > present.y / present.x;
        return isHigher ? screen.y / original.y
                        : upright * present.x / present.y * (screen.x / original.x);
    }
    // The ratios are declared from narrow to wide, so comparing modes compares shapes; another
    // order would break this. From 3:4 to 1:1 on that screen, 3:4 is narrower: 16/9 * 3/4 = 4/3.
    const Vector2& narrower = ViewModeOriginal < viewMode_ ? original : present;
    return upright * narrower.x / narrower.y;
}

}  // namespace KIVRA
