/*
 * Keeps one shared state of the size drawn, the safe area in its pixels and the wished
 * orientation, and tells listeners when these change. A new size is stored at once, while the safe
 * area is worked out a frame later from what the display then reports. Canvas sizes and paddings
 * are derived from the state at each call, so they need no update of their own. Turning is polled
 * only while the orientation is Auto.
 */
#include "module/QUVELO.GUI/screen/QuveloScreen.h"

#include <algorithm>

#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "engine/base/Record.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/RenderTarget.h"
#include "engine/scene/Waits.h"
#include "engine/ui/UiRect.h"

using engine::Orientation;
using engine::Rect;
using engine::Screen;
using engine::Vector2;

namespace {

struct State {
    Vector2 device{Screen::Width(), Screen::Height()};
    Vector2 size{Screen::Width(), Screen::Height()};
    /// In pixels of `size`.
    Rect safeArea = Screen::SafeArea();
    engine::Event<Orientation> orientationChanged;
    engine::Event<int, int> resolutionChanged;
    engine::Event<> safeAreaChanged;
    engine::Connection monitor;
    Orientation preferred = Screen::Orientation();
};
engine::Global<State> state;

bool IsLandscape() { return Screen::Orientation() == Orientation::LandscapeLeft; }

// Brings the display's safe area into pixels of `size`. With a display 1080 wide and a size of
// 750, a lower inset of 63 becomes 43.75.
void UpdateSafeArea(Vector2 size) {
    Vector2 screen(Screen::Width(), Screen::Height());
    Rect safe = Screen::SafeArea();
    Vector2 scale = size / screen;
    // The device may tell it for the way that it was held before.
    if (safe.width > screen.x) scale *= Vector2(screen.x / safe.width, screen.y / safe.height);
    // In landscape the left inset is taken off both sides: with 100 at the left, a width of 2000
    // leaves 1800, still centred.
    if (IsLandscape()) {
        state->safeArea = {scale.x * safe.x, 0, state->size.x - 2 * scale.x * safe.x,
                           state->size.y - scale.y * safe.y};
    } else {
        state->safeArea = {scale.x * safe.x, scale.y * safe.y, scale.x * safe.width,
                           scale.y * safe.height};
    }
    // Raised after the area is stored, so listeners that ask for it get the new one.
    state->safeAreaChanged.Raise();
    auto log = [](std::string_view name, const Rect& area) {
        engine::Log::Info(
            engine::Format("QuveloScreen {0} : (x:{1:F2}, y:{2:F2}, width:{3:F2}, height:{4:F2})",
                           name, area.x, area.y, area.width, area.height));
    };
    engine::Log::Info(engine::Format("QuveloScreen _screenSize : ({0:F2}, {1:F2})", state->size.x,
                                     state->size.y));
    log("_safeArea", state->safeArea);
    log("Screen.safeArea", safe);
}

// Looks twice a second, so a turn that is undone between two looks goes unheard. It starts from
// the present orientation and tells the real one, never Auto.
void MonitorOrientation() {
    state->monitor =
        engine::Every(engine::Always(), 0.5, [last = Screen::Orientation()](float) mutable {
            if (Screen::Orientation() == last) return;
            last = Screen::Orientation();
            state->orientationChanged.Raise(last);
        });
}

}  // namespace

Vector2 QuveloScreen::OriginalDeviceScreenSize() { return state->device; }
void QuveloScreen::SetOriginalDeviceScreenSize(Vector2 size) { state->device = size; }
Vector2 QuveloScreen::Size() { return state->size; }

// A size without width or height changes nothing. Listeners of the resolution are called before
// the safe area follows, so they still find the old one; those who need it listen to
// OnSafeAreaChanged.
void QuveloScreen::SetSize(Vector2 size) {
    if (size.x <= 0 || size.y <= 0) return;
    state->size = size;
    Screen::SetShorterSide(int(std::min(size.x, size.y)));
    state->resolutionChanged.Raise(int(size.x), int(size.y));
    engine::After(engine::Always(), 0, [size] { UpdateSafeArea(size); });
}

Vector2 QuveloScreen::OriginalScreenSize() { return {Screen::Width(), Screen::Height()}; }

// The shorter side is 750 units and the other keeps the proportion: 1080 by 2340 gives 750 by
// 1625, and 2340 by 1080 gives 1625 by 750.
Vector2 QuveloScreen::CanvasSize() {
    Vector2 size = state->size;
    return IsLandscape() ? Vector2(size.x / size.y * BaseCanvasWidth, BaseCanvasWidth)
                         : Vector2(BaseCanvasWidth, size.y * BaseCanvasWidth / size.x);
}

// Compares the longer sides, so it holds either way up: 2340 pixels over 1625 units is 1.44.
float QuveloScreen::ScaleFactorOfScreenAndCanvas() {
    Vector2 screen = OriginalScreenSize();
    Vector2 canvas = CanvasSize();
    return std::max(screen.x, screen.y) / std::max(canvas.x, canvas.y);
}

Rect QuveloScreen::SafeArea() {
    Vector2 scale = CanvasSize() / state->size;
    const Rect& safe = state->safeArea;
    return {safe.x * scale.x, safe.y * scale.y, safe.width * scale.x, safe.height * scale.y};
}
Rect QuveloScreen::InternalSafeArea() { return state->safeArea; }
void QuveloScreen::SetInternalSafeArea(Rect area) { state->safeArea = area; }
// With a canvas 1625 high and a safe area from 43.75 that is 1531.25 high, 50 remain.
float QuveloScreen::SafeAreaTopPadding() {
    return IsLandscape() ? 0 : CanvasSize().y - (SafeArea().y + SafeArea().height);
}
float QuveloScreen::SafeAreaBottomPadding() { return SafeArea().y; }
float QuveloScreen::SafeAreaLeftPadding() { return SafeArea().x; }
float QuveloScreen::SafeAreaRightPadding() {
    return IsLandscape() ? CanvasSize().x - (SafeArea().x + SafeArea().width) : 0;
}

// The comparison must come before the screen is told, or nothing would ever be new. The old watch
// ends in any case, so a fixed orientation isn't polled. Asking for the present orientation raises
// nothing.
void QuveloScreen::SetOrientation(Orientation orientation) {
    const bool isNew = orientation != Screen::Orientation();
    state->monitor.End();
    if (orientation == Orientation::Auto) MonitorOrientation();
    // A phone that turns freely stays as it is from now on.
    Screen::SetOrientation(orientation);
    if (isNew) state->orientationChanged.Raise(orientation);
}

Orientation QuveloScreen::preferOrientation() { return state->preferred; }
// Stored first, so that listeners called by the change already read the new wish. SetOrientation
// alone leaves the wish as it was.
void QuveloScreen::SetPreferOrientation(Orientation orientation) {
    state->preferred = orientation;
    SetOrientation(orientation);
}

engine::Event<Orientation>& QuveloScreen::OnOrientationChanged() {
    return state->orientationChanged;
}
engine::Event<int, int>& QuveloScreen::OnResolutionChanged() { return state->resolutionChanged; }
engine::Event<>& QuveloScreen::OnSafeAreaChanged() { return state->safeAreaChanged; }

// --- Rectangles that follow it ---------------------------------------------------------------------
