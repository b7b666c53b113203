#pragma once

#include <string>
#include <vector>

#include "engine/base/Answer.h"
#include "engine/shell/ShellValue.h"
#include "module/host-bridge/NativeProxy.h"

/// Calls a method of the shell whose listener comes last and hears a text later. A shell that stays silent for a
/// minute has answered "".
engine::Answer<std::string> AskShell(const Plugins::NativeRenderer::NativeProxy& bridge,
                                     const std::string& method, const std::string& answer,
                                     std::vector<engine::ShellValue> values);
