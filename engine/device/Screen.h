#pragma once

#include <cstdint>

#include "engine/base/Math.h"

namespace engine {

enum class Orientation : uint8_t {
    None = 0,
    Portrait = 1,
    PortraitUpsideDown = 2,
    LandscapeLeft = 3,
    LandscapeRight = 4,
    Auto = 5,
};

/// A place on the screen in pixels, from the bottom left.
struct ScreenPoint {
    Vector2 at;
    bool operator==(const ScreenPoint&) const = default;
};

/// From one point of the screen to another, in its pixels. `Canvas::Units` tells it in design units.
struct ScreenWay {
    Vector2 by;
};

/// The screen in pixels: of the picture that is drawn and touched, which the display shows in its own size. What is
/// wished for shows in the next frame.
class Screen {
public:
    static int Width();
    static int Height();
    /// The pixels of the display itself, as it is held now.
    static Vector2 Display();
    /// The part that no notch or bar covers, from the bottom left.
    static Rect SafeArea();
    /// As it is held now, never `Auto`.
    static engine::Orientation Orientation();
    static int FrameRate();
    static int Samples();

    /// `Auto` follows the device among those that are allowed.
    static void SetOrientation(engine::Orientation orientation);
    static void AllowTurning(bool portrait, bool upsideDown, bool landscapeRight,
                             bool landscapeLeft);
    /// How many pixels the shorter side of the picture has, on whatever display; 0: as many as that one.
    static void SetShorterSide(int pixels);
    static void SetFrameRate(int framesPerSecond);
    /// 1 or 4; more smooths edges.
    static void SetSamples(int samples);

    // --- For whoever plays the device

    /// The display's, as it is held upright.
    static void SetSize(int width, int height);
    /// Distances from the display's edges: left, bottom, right, top.
    static void SetMargins(Vector4 margins);
    /// The user turns the phone.
    static void Turn(engine::Orientation orientation);
    /// At the start of a frame.
    static void Apply();
};

}  // namespace engine
