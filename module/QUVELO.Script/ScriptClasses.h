#pragma once

#include "engine/script/ScriptEnvironment.h"

namespace QUVELO::Script {

/// All that scripts reach besides their language.
void RegisterScriptClasses(engine::ScriptEnvironment& environment);

/// The same, for who tells about them.
std::vector<const engine::ScriptClass*> AllScriptClasses();

/// As the most special class that scripts know; nothing for what they don't.
engine::ScriptValue ToScript(engine::Tracked* object);

}  // namespace QUVELO::Script
