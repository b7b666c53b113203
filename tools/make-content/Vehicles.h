#pragma once

#include <functional>
#include <string>
#include <vector>

#include "engine/animation/Clip.h"
#include "engine/base/Math.h"
#include "tools/make-content/Field.h"

struct Piece {
    Field solid;
    engine::Color tone;
    /// Thin ones need smaller triangles.
    bool isFine = false;
};
/// Pieces in their tones, darker where they are close to each other and towards the ground: "vehicles/`name`.mesh".
void SavePieces(const std::string& name, const std::vector<Piece>& pieces, engine::Vector3 least,
                engine::Vector3 most, float cell = 0.022F);

/// A part that turns, by its angles at each share of the clip.
engine::ClipTrack Turning(const std::string& path, float seconds, int keys,
                          const std::function<engine::Vector3(float share)>& angles);

/// Writes the parts of which the vehicles of worlds are put together, and how they move.
void MakeVehicles();
