#pragma once

#include "engine/graphics/Image.h"
#include "engine/graphics/Mesh.h"
#include "tools/make-content/Field.h"

/// A bob with a parting: locks over a cap, each laid over the same stretch of the texture.
engine::Geometry Hair();
engine::Image HairTexture();
/// Below 0 where hair hides the head.
float HairCovers(engine::Vector3 p);
