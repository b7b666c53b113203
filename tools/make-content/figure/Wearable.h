#pragma once

#include <string>
#include <vector>

#include "engine/graphics/Mesh.h"
#include "tools/make-content/figure/Clothes.h"

/// The bare body's corners in their final order, for what is told by their numbers.
void SetBody(std::vector<engine::Vector3> corners);

/// A piece of the wardrobe with its mesh and template under "quvelo/". It brings only those of the body's bones
/// that move it; its weights count all of them first, then the loose ones.
void SaveWearable(Garment garment, const std::string& material);
