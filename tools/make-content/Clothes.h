#pragma once

#include <string>
#include <vector>

#include "engine/graphics/Mesh.h"
#include "tools/make-content/Paint.h"
#include "tools/make-content/Skeleton.h"

/// Something that the figure wears.
struct Garment {
    std::string name;
    engine::Geometry geometry;
    engine::Image texture;
    /// What it covers: below 0 inside of it. The body isn't drawn there.
    Field covers;
    std::vector<LooseBone> loose = {};
};

/// The whole wardrobe below the neck, by name.
std::vector<Garment> Wardrobe();
