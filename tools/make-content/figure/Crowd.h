#pragma once

#include <string>
#include <vector>

#include "engine/graphics/Mesh.h"

/// The figure as it is seen from afar, in two steps: "figures/far" and "figures/farther". They move like avatars.
void SaveFarFigures(const engine::Geometry& figure, const std::vector<std::string>& materials);

/// The spot below players and what they take selfies with.
void SavePlayersThings();
