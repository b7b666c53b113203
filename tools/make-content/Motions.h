#pragma once

#include <vector>

#include "engine/animation/Clip.h"

/// The figure's clips, for a player on the object that holds the bone "body".
std::vector<engine::Shared<engine::Clip>> Motions();

/// Once around in a second, for what shows that somebody waits.
engine::Shared<engine::Clip> Turn();
