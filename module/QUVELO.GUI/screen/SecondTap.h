#pragma once

#include "engine/scene/SceneObject.h"

/// For what has just come to stand below the finger: it doesn't take the second tap of a double tap, which was meant for
/// what stood there before.
void IgnoreSecondTap(engine::SceneObject& object);
