#pragma once

#include <functional>

#include "engine/graphics/Image.h"
#include "engine/graphics/Mesh.h"
#include "tools/make-content/common/Surface.h"

/// Corners with normals and bones; uv comes with the charts.
engine::Geometry Skinned(const Surface& surface);
/// Several in one part.
engine::Geometry Merged(std::span<const engine::Geometry> pieces);

/// Darkens corners towards a colour where solids keep the light of the sky away.
void AddShade(engine::Geometry& geometry, const Field& solids, engine::Color dark);

/// A stretch of a figure that is cut open along its back and front and laid flat.
struct Strip {
    int number = 0;
    engine::Vector3 from;
    engine::Vector3 to;
    /// The side that a texture's middle shows.
    engine::Vector3 front{0, 0, 1};
    /// Room in the texture, compared with others.
    float detail = 1;
};

/// Gives every corner of the first part a place in the texture; corners on seams are doubled.
void LayFlat(engine::Geometry& geometry, const std::function<Strip(engine::Vector3)>& stripOf);

/// What a point of the surface looks like.
using Paint = std::function<engine::Color(engine::Vector3 at, engine::Vector3 normal)>;
engine::Image Painted(const engine::Geometry& geometry, int size, const Paint& paint);
