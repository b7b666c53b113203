#pragma once

#include "engine/script/ScriptClass.h"

namespace QUVELO::Script {

/// `Room.state`, and the parts of that tree. Scripts read it and hear of changes; the room's server writes it.
extern const engine::ScriptClass room;
extern const engine::ScriptClass schema;
extern const engine::ScriptClass arraySchema;

}  // namespace QUVELO::Script
