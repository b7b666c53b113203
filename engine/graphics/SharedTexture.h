#pragma once

#include <cstdint>

#include "engine/graphics/Image.h"

namespace engine {

/// What the shell finds under a texture's `Handle()`, as it was last drawn; empty for a handle of nothing.
Image ReadSharedTexture(uint64_t handle);

}  // namespace engine
