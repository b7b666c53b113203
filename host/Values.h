#pragma once

#include <string>
#include <vector>

#include "engine/base/Json.h"
#include "engine/shell/ShellRecord.h"

/// As scripts and answers write them: 1 is an int, 1.0 a float, {"callback":"c1"} a callback object.
engine::ShellValue ToShell(const engine::Json& json, engine::ShellRecord& shell);
std::vector<engine::ShellValue> ToShellValues(const engine::Json& list, engine::ShellRecord& shell);

/// One line of the record. Secrets are written as "***".
std::string RecordLine(const engine::ShellRecord::Entry& entry);
