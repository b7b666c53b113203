#pragma once

#include "engine/graphics/Texture.h"
#include "engine/ui/Graphic.h"

/// The corners that are round; `None` means all of them.
enum class RoundType : int32_t {
    None,
    UP,
    Down,
    Left,
    Right,
    UpLeft,
    UpRight,
    DownLeft,
    DownRight
};

/// A texture with some round corners.
class MsRoundRawImage : public engine::Graphic {
public:
    engine::Shared<engine::Texture> texture;
    float Radius = 10;
    RoundType roundType = RoundType::None;
    /// For each corner.
    int32_t TriangleNum = 6;

    void OnFill(engine::UiMesh& mesh) override;

protected:
    bool HasChanged(float scale) override;

private:
    struct Look {
        uint32_t texture;
        float radius;
        RoundType roundType;
        int32_t triangles;
        bool operator==(const Look&) const = default;
    };
    Look look_{};
};
