#pragma once

#include "engine/graphics/Image.h"
#include "engine/graphics/Mesh.h"
#include "tools/make-content/Surface.h"

/// What fills the openings of the body's surface.
engine::Geometry Eyes();
/// The lids' edges, which reach back to the eyes.
engine::Geometry LidEdges(const Surface& body);
engine::Geometry Lashes(const Surface& body);
/// The mouth's inside, teeth and tongue.
engine::Geometry MouthInside(const Surface& body);

/// What a point inside of the skin belongs to.
enum class Inside { Skin, LidEdge, Mouth };
Inside InsideAt(engine::Vector3 p);

engine::Image EyeTexture();
engine::Color SkinAt(engine::Vector3 p, engine::Vector3 normal);
