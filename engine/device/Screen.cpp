/*
 * Keeps one shared state of the display and computes from it, at each call, the picture's size,
 * its safe part and its orientation. Setters for size, shorter side, frame rate and samples park
 * their value until `Apply` takes it, so every reader within a frame sees the same numbers.
 * Margins count at once, while the wished orientation and the user's hand are weighed against each
 * other in `Apply`.
 */
#include "engine/device/Screen.h"

#include <algorithm>
#include <optional>
#include <utility>

#include "engine/base/Ref.h"

namespace engine {

namespace {

using Held = engine::Orientation;

struct State {
    int width = 750;
    int height = 1624;
    /// Of the picture; 0: the display's.
    int shorterSide = 0;
    Vector4 margins;
    Held orientation = Held::Portrait;
    /// What the module asks for, and how the user holds the phone.
    Held wish = Held::Auto;
    Held hand = Held::Portrait;
    // Indexed by the value of `Orientation`. Entry 0, for `None`, is never set, so a hand of
    // `None` leaves the orientation as it is.
    bool allowed[5] = {false, true, false, false, false};
    int frameRate = 60;
    int samples = 4;
    std::optional<std::pair<int, int>> newSize;
    std::optional<int> newShorterSide;
    std::optional<int> newFrameRate;
    std::optional<int> newSamples;
};
Global<State> screen;

// By its number `Auto` would count as well, but `Apply` never stores that one.
bool IsLandscape() { return screen->orientation >= Held::LandscapeLeft; }

/// Pixels of the picture for one of the display.
float Scale() {
    int side = std::min(screen->width, screen->height);
    return screen->shorterSide > 0 && side > 0 ? float(screen->shorterSide) / float(side) : 1;
}

/// The picture's side for one of the display's. Whole pixels, and never none.
int Side(int pixels) { return std::max(int(float(pixels) * Scale() + 0.001F), 1); }

}  // namespace

// The stored size is that of the upright phone. 750 by 1624 with a shorter side of 375 gives 375
// by 812 upright, 812 by 375 lying.
int Screen::Width() { return Side(IsLandscape() ? screen->height : screen->width); }
int Screen::Height() { return Side(IsLandscape() ? screen->width : screen->height); }

Vector2 Screen::Display() {
    Vector2 upright(screen->width, screen->height);
    return IsLandscape() ? Vector2(upright.y, upright.x) : upright;
}

Rect Screen::SafeArea() {
    Vector4 edges = screen->margins * Scale();
    // The notch turns with the phone.
    if (screen->orientation == Held::LandscapeLeft) edges = {edges.w, edges.x, edges.y, edges.z};
    // Margins of {0, 34, 0, 47} become {34, 0, 47, 0} here and {47, 0, 34, 0} in the case above:
    // what was the top is now at the right or at the left.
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

void Screen::SetShorterSide(int pixels) { screen->newShorterSide = pixels; }
void Screen::SetFrameRate(int framesPerSecond) { screen->newFrameRate = framesPerSecond; }
void Screen::SetSamples(int samples) { screen->newSamples = samples > 1 ? 4 : 1; }

void Screen::SetSize(int width, int height) { screen->newSize = {width, height}; }
void Screen::SetMargins(Vector4 margins) { screen->margins = margins; }
void Screen::Turn(engine::Orientation orientation) { screen->hand = orientation; }

void Screen::Apply() {
    if (auto size = std::exchange(screen->newSize, std::nullopt)) {
        std::tie(screen->width, screen->height) = *size;
    }
    screen->shorterSide =
        std::exchange(screen->newShorterSide, std::nullopt).value_or(screen->shorterSide);
    screen->frameRate =
        std::exchange(screen->newFrameRate, std::nullopt).value_or(screen->frameRate);
    screen->samples = std::exchange(screen->newSamples, std::nullopt).value_or(screen->samples);
    // A fixed wish wins even over a turn that isn't allowed. With `Auto`, a hand that isn't
    // allowed changes nothing, so the last orientation stays.
    if (screen->wish != Held::Auto && screen->wish != Held::None) {
        screen->orientation = screen->wish;
    } else if (screen->hand <= Held::LandscapeRight && screen->allowed[int(screen->hand)]) {
        screen->orientation = screen->hand;
    }
}

}  // namespace engine
