#pragma once

#include "engine/base/Json.h"
#include "engine/scene/SceneObject.h"

namespace engine {

/// The object and all below it as templates write them, for people who look for something: each has its `path`, whether
/// it is active, where it stands in the world, and of its components the fields that aren't as in a new one.
Json WriteTree(const SceneObject& root);
/// Everything in all scenes.
Json WriteScenes();

}  // namespace engine
