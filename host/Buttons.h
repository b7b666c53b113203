#pragma once

#include <optional>
#include <string_view>

#include "engine/base/Math.h"

/// Where a finger reaches the button with that text, or whose object is called so; none while nobody can press it.
std::optional<engine::Vector2> FindButton(std::string_view caption);
