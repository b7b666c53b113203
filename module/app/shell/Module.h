#pragma once

#include "engine/world/World.h"

/// What a program needs to run the module: its start-up hooks and its first scene. The program adds its
/// shell.
engine::WorldOptions ModuleOptions();
