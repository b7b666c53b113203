#pragma once

#include "engine/graphics/Mesh.h"

/// Brows, lips and eyeliner as pictures for their places on the face. They are white: descriptions colour them.
void MakeMakeUp(const engine::Geometry& skin);
