#pragma once

#include <string>

#include "engine/base/Event.h"
#include "engine/scene/Routine.h"
#include "engine/scene/SceneObject.h"

namespace QUVELO::Multiplay {
class Room;
}

namespace QUVELO::GameSystem {

/// Brings a world with scripts into the scene, and tells the shell of its way in and out.
class CustomQuveloScriptSceneLoader {
public:
    ~CustomQuveloScriptSceneLoader() { Close(); }

    /// With the room that its scripts see. False when there is no such world.
    engine::RoutineOf<bool> Load(std::string id, engine::Shared<QUVELO::Multiplay::Room> room);
    /// Ends it at once.
    void Close();

    /// Null without a world.
    engine::SceneObject* World() const { return world_.Get(); }

private:
    engine::Ref<engine::SceneObject> world_;
    bool isOpen_ = false;
};

}  // namespace QUVELO::GameSystem
