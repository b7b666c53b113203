#pragma once

#include "engine/script/ScriptEnvironment.h"

namespace engine {
class SceneObject;
}

namespace QUVELO::Script {

/// All that scripts reach besides their language.
void RegisterScriptClasses(engine::ScriptEnvironment& environment);

/// The same, for who tells about them.
std::vector<const engine::ScriptClass*> AllScriptClasses();

/// As the most special class that scripts know; nothing for what they don't. Objects of the scene are a "Transform".
engine::ScriptValue ToScript(engine::Tracked* object);
/// The same object as a "SceneObject", with other members.
engine::ScriptValue ToSceneObject(engine::SceneObject& object);

}  // namespace QUVELO::Script
