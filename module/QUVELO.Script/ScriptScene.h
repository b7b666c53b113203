#pragma once

#include <typeinfo>

#include "engine/base/Answer.h"
#include "engine/scene/SceneObject.h"

namespace QUVELO::Script {

/// Whether scenes that users have made may hold it: things of the engine that belong to a world. Nothing that hears all
/// fingers, takes texts from the user or has the sound for itself.
bool IsOfWorlds(const std::type_info& type);

/// A world with scripts has the screen for itself: besides these things it may hold scripts, canvases that lie over the
/// screen, and one camera that shows it; what its scripts add later has none. What is wrong is an error.
engine::Result<> CheckScene(engine::SceneObject& scene, int mostCameras = 1);

}  // namespace QUVELO::Script
