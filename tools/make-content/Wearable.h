#pragma once

#include <string>
#include <vector>

#include "engine/graphics/Mesh.h"
#include "tools/make-content/Hair.h"

/// A piece of the wardrobe with its mesh and template under "quvelo/". It brings only those of the body's bones
/// that move it; its weights count all of them first, then the loose ones.
void SaveWearable(const std::string& name, engine::Geometry geometry, const std::string& material,
                  const std::vector<LooseBone>& loose = {});
