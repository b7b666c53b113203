#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/scene/Routine.h"
#include "module/app/world/area/WorldObjectArea.h"

namespace QuveloWorld {

class CharacterMovementController;

// Things of the map that move the user within it.

using Places = std::vector<engine::Ref<engine::SceneObject>>;

/// A place to arrive at. Of two with one key the later one counts.
class WorldLocalSpawnPoint : public engine::Component {
public:
    /// "": one of those that are chosen by chance.
    std::string key;

    /// "" for any without a key. Null when there is none.
    static engine::SceneObject* Find(std::string_view key);
};

/// Asks, then takes the user to a spawn point.
class WorldLocalSpawnedPortalArea : public WorldObjectArea {
public:
    std::string localSpawnPointKey;
    std::string popupLocalKey = "QW_Popup_General_Portal";

    void OnClick() override;

private:
    engine::Routine Travel();

    engine::RoutineHandle travel_;
};

/// Takes the user to one of its places, or without any back to where he was last on a course.
class WorldTeleportObjectArea : public WorldObjectArea {
public:
    Places points;
    /// The question before the way back.
    std::string teleportCustomLocalizeKey;

    void OnCreate() override;
    bool IsSavePoint() const { return points.empty(); }
    ICON_TYPE Icon() const override { return ICON_TYPE::TELEPORT; }
    bool IsSeenByDrivers() const override { return true; }
    void OnClick() override;
};

/// Takes whoever touches it to one of its places.
class WorldForceTeleportArea : public WorldTriggerArea {
public:
    Places points;
    std::string effectKey = "FX_GC_Hit_C";

protected:
    void OnTriggerAreaEnter(engine::Collider& other, PlayerInfo* player) override;
};

/// Whoever touches it begins anew.
class WorldRespawnedArea : public WorldTriggerArea {
public:
    bool showEffect = true;

protected:
    void OnTriggerAreaEnter(engine::Collider& other, PlayerInfo* player) override;
};

/// The user is at that place at once, for everybody. Does nothing without one.
void TakeUserTo(engine::SceneObject* place, std::string_view effectOut = "FX_Spawn_Ride_Out",
                std::string_view effectIn = "FX_Spawn_Ride_In");
/// The user begins anew, at a free point of the map.
void RespawnUser(std::function<void(CharacterMovementController&)> arrived = {});
/// One of them, by chance; null without any.
engine::SceneObject* AnyOf(const Places& places);

}  // namespace QuveloWorld
