#pragma once

#include <string>

#include "engine/graphics/Image.h"

namespace engine {

/// Fails unless the picture looks like the stored PNG: a few pixels may differ, as they do from one driver
/// to the next. What was drawn then lies under build/pictures; copy it over the stored one if it is right.
void ExpectPicture(const Image& picture, const std::string& file);

}  // namespace engine
