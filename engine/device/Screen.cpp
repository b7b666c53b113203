#include "engine/device/Screen.h"

#include <optional>
#include <utility>

#include "engine/base/Ref.h"

namespace engine {

namespace {

using Held = engine::Orientation;

struct State {
    int width = 750;
    int height = 1624;
    Vector4 margins;
    Held orientation = Held::Portrait;
    /// What the module asks for, and how the user holds the phone.
    Held wish = Held::Auto;
    Held hand = Held::Portrait;
    bool allowed[5] = {false, true, false, false, false};
    int frameRate = 60;
    int samples = 1;
    std::optional<std::pair<int, int>> newSize;
    std::optional<int> newFrameRate;
    std::optional<int> newSamples;
};
Global<State> screen;

bool IsLandscape() { return screen->orientation >= Held::LandscapeLeft; }

}  // namespace

int Screen::Width() { return IsLandscape() ? screen->height : screen->width; }
int Screen::Height() { return IsLandscape() ? screen->width : screen->height; }

Rect Screen::SafeArea() {
    Vector4 edges = screen->margins;
    // The notch turns with the phone.
    if (screen->orientation == Held::LandscapeLeft) edges = {edges.w, edges.x, edges.y, edges.z};
    if (screen->orientation == Held::LandscapeRight) edges = {edges.y, edges.z, edges.w, edges.x};
    if (screen->orientation == Held::PortraitUpsideDown)
        edges = {edges.z, edges.w, edges.x, edges.y};
    return {edges.x, edges.y, float(Width()) - edges.x - edges.z,
            float(Height()) - edges.y - edges.w};
}

engine::Orientation Screen::Orientation() { return screen->orientation; }
int Screen::FrameRate() { return screen->frameRate; }
int Screen::Samples() { return screen->samples; }

void Screen::SetOrientation(engine::Orientation orientation) { screen->wish = orientation; }

void Screen::AllowTurning(bool portrait, bool upsideDown, bool landscapeRight, bool landscapeLeft) {
    screen->allowed[int(Held::Portrait)] = portrait;
    screen->allowed[int(Held::PortraitUpsideDown)] = upsideDown;
    screen->allowed[int(Held::LandscapeRight)] = landscapeRight;
    screen->allowed[int(Held::LandscapeLeft)] = landscapeLeft;
}

void Screen::SetFrameRate(int framesPerSecond) { screen->newFrameRate = framesPerSecond; }
void Screen::SetSamples(int samples) { screen->newSamples = samples > 1 ? 4 : 1; }

void Screen::SetSize(int width, int height) { screen->newSize = {width, height}; }
void Screen::SetMargins(Vector4 margins) { screen->margins = margins; }
void Screen::Turn(engine::Orientation orientation) { screen->hand = orientation; }

void Screen::Apply() {
    if (auto size = std::exchange(screen->newSize, std::nullopt)) {
        std::tie(screen->width, screen->height) = *size;
    }
    screen->frameRate =
        std::exchange(screen->newFrameRate, std::nullopt).value_or(screen->frameRate);
    screen->samples = std::exchange(screen->newSamples, std::nullopt).value_or(screen->samples);
    if (screen->wish != Held::Auto && screen->wish != Held::None) {
        screen->orientation = screen->wish;
    } else if (screen->hand <= Held::LandscapeRight && screen->allowed[int(screen->hand)]) {
        screen->orientation = screen->hand;
    }
}

}  // namespace engine
