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

/// The screen in pixels. What is wished for shows in the next frame.
class Screen {
public:
    static int Width();
    static int Height();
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
    static void SetFrameRate(int framesPerSecond);
    /// 1 or 4; more smooths edges.
    static void SetSamples(int samples);

    // --- For whoever plays the device

    /// As it is held upright.
    static void SetSize(int width, int height);
    /// Distances from the edges: left, bottom, right, top.
    static void SetMargins(Vector4 margins);
    /// The user turns the phone.
    static void Turn(engine::Orientation orientation);
    /// At the start of a frame.
    static void Apply();
};

}  // namespace engine
