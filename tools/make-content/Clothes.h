#pragma once

#include <string>
#include <vector>

#include "engine/graphics/Mesh.h"
#include "tools/make-content/Paint.h"

/// Something that the figure wears.
struct Garment {
    std::string name;
    Surface surface;
    /// Round hems of one colour.
    Surface hems;
    engine::Color hemColor{1, 1, 1, 1};
    Paint paint;
    int textureSize = 512;
    /// What it covers: below 0 inside of it. The body isn't drawn there.
    Field covers;
};

Garment Top();
Garment Bottom();
Garment Shoes();
