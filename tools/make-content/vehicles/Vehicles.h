#pragma once

#include <functional>
#include <string>

#include "engine/animation/Clip.h"
#include "engine/base/Math.h"

/// A part that turns, by its angles at each share of the clip.
engine::ClipTrack Turning(const std::string& path, float seconds, int keys,
                          const std::function<engine::Vector3(float share)>& angles);

/// Writes the parts of which the vehicles of worlds are put together, and how they move.
void MakeVehicles();
