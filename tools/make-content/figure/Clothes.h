#pragma once

#include <string>
#include <vector>

#include "engine/graphics/Mesh.h"
#include "tools/make-content/common/Skeleton.h"
#include "tools/make-content/figure/Paint.h"

/// Something that the figure wears.
struct Garment {
    std::string name;
    engine::Geometry geometry;
    engine::Image texture;
    /// What it covers: below 0 inside of it. The body isn't drawn there.
    Field covers;
    std::vector<LooseBone> loose = {};
    struct Mark {
        std::string name;
        engine::Vector3 at;
    };
    /// Objects of its template whose names mean something, "COVERS_hair".
    std::vector<Mark> marks = {};
    std::vector<engine::Shape> shapes = {};
};

struct Pattern;
/// What follows with the same name is worn together with it.
std::vector<Pattern> Tops();
std::vector<Pattern> Jackets();
std::vector<Pattern> Bottoms();
std::vector<Pattern> Dresses();
std::vector<Pattern> Shoes();
/// The whole wardrobe below the neck, by name.
std::vector<Garment> Wardrobe();
