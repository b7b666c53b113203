#pragma once

namespace engine {

/// While it lives, a unit of canvases in the world takes so many pixels: for a picture that is drawn larger than usual, so
/// that letters are sharp there.
class Sharpness {
public:
    explicit Sharpness(float pixels);
    ~Sharpness();
    Sharpness(const Sharpness&) = delete;
    Sharpness& operator=(const Sharpness&) = delete;
};

}  // namespace engine
