#pragma once

#include <string>
#include <string_view>

#include "engine/script/ScriptValue.h"

/// Values of scripts as texts: {"type": …, "value": …}. A text chooses among plain types, it can't name a class.
namespace QUVELO::Script::QuveloScriptSerializer {

/// Lists, objects and functions are stored as nothing.
std::string Serialize(const engine::ScriptValue& value);
/// Nothing for an unknown type. A value that doesn't fit its type is logged.
engine::ScriptValue Deserialize(std::string_view text);

}  // namespace QUVELO::Script::QuveloScriptSerializer
