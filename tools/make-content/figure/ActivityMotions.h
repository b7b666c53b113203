#pragma once

#include "engine/base/Json.h"

/// How avatars move in duels, when they fish, jump on skis, shoot and drive: layers of "figures/WorldMotions" that are
/// off until somebody does it. Each state has a clip of its own, which an activity may replace.
void AddActivityLayers(engine::Json& layers);
