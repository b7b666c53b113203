#pragma once

#include <string>

#include "engine/scene/Routine.h"
#include "module/app/world/room/PortraitMode.h"
#include "module/app/world/room/WorldFeature.h"

namespace QuveloWorld {

/// On a button of the HUD: what somebody who comes into a room can do there.
class RoomHint : public ButtonHint {
public:
    /// Else for all who may also watch.
    bool isForOwners = false;
};

/// Explains to the user, once each, how one plays, watches others, flies and takes pictures. Only with the phone held
/// sideways, where the thumbs do all that. Then it points at what is new to him in the room.
class Tutorials : public WorldFeature {
public:
    /// Something is being explained to the user.
    static bool AreOpen();
    /// Until the user sees the room, and then until nobody explains anything to him.
    static engine::Routine UntilFreeToLook();

    void Init() override;
    void OnMapLoaded() override { hasMap_ = true; }

private:
    /// What there is to explain now; "" for nothing.
    std::string Subject() const;
    void Open(const std::string& subject);
    void ShowHints();

    engine::Ref<engine::SceneObject> open_;
    bool hasMap_ = false;
    bool hasHinted_ = false;
};

}  // namespace QuveloWorld
