#pragma once

#include <functional>
#include <string>

#include "engine/world/World.h"

/// Runs a stand-in server as a program, in a World that draws nothing, and returns the program's status. Whatever it
/// writes lies in a folder of that name, which ends with it.
int RunServer(const std::string& name, const std::function<void(engine::World&)>& serve);

/// Until somebody ends it.
void KeepServing(engine::World& world);
