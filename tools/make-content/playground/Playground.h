#pragma once

#include <string>

#include "engine/base/Json.h"

/// Objects of what is seen around a map and above it: hills with woods, beyond a ground that is as wide as the
/// playground, sky and light. The name tells its meshes from those of other maps.
engine::Json Landscape(const std::string& name, float front, float back);

/// The map in which each thing that maps can have stands once, in a park; and `maps/Block`, of which their
/// corners are built.
void MakePlayground();
