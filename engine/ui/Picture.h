#pragma once

#include "engine/ui/Graphic.h"

namespace engine {

/// A texture or plain colour in the rectangle, with round corners if wished for.
class Picture : public Graphic {
public:
    enum class Fit : uint8_t {
        Stretch,
        /// All of it is seen.
        Inside,
        /// No part stays empty.
        Cover,
    };
    Shared<Texture> texture;
    Fit fit = Fit::Stretch;
    /// The part of the texture that shows.
    engine::Rect window{0, 0, 1, 1};
    /// Of the corners, in design units.
    float radius = 0;
    /// Only the edge, so wide; 0 fills it.
    float border = 0;
    /// How much of it shows, 0 to 1, from the left.
    float filled = 1;
    /// The colour of the bottom edge; `color` is the top's. Nothing: one colour.
    Color bottomColor;

    void OnFill(UiMesh& mesh) override;

protected:
    bool HasChanged(float scale) override;

private:
    struct Look {
        uint32_t texture;
        int width;
        int height;
        Fit fit;
        engine::Rect window;
        float radius;
        float border;
        float filled;
        Color bottomColor;
        float scale;
        bool operator==(const Look&) const = default;
    };
    Look look_{};
};

}  // namespace engine
