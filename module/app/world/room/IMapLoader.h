#pragma once

#include <functional>
#include <string>
#include <vector>

#include "engine/base/Answer.h"
#include "engine/scene/SceneObject.h"
#include "module/app/world-protocol/Forward.h"

namespace QuveloWorld {

/// Brings a room's map. There is one for official maps and one for those that users have built.
class IMapLoader {
public:
    /// The error of a user who doesn't want the download.
    static constexpr const char* Cancelled = "MapUserCancelled";

    virtual ~IMapLoader() = default;
    /// Gives the level, -1 for none.
    virtual engine::Answer<int> LoadAsync(const qwcommonpb::RoomInfo& room,
                                          std::function<void(float)> onProgress) = 0;
    virtual bool isLoaded() const = 0;
    virtual qwcommonpb::MapType_Enum mapType() const = 0;
    virtual std::string mapName() const = 0;
    /// As people know it; "" for maps that the service hasn't described.
    virtual std::string displayName() const { return {}; }
    /// By which posts name it.
    virtual std::string feedMapCode() const { return mapName(); }
    virtual std::string customMapId() const { return {}; }
    virtual bool useInventory() const { return true; }
    /// All that belongs to the map lies below these.
    virtual std::vector<engine::Ref<engine::SceneObject>> roots() const = 0;

    struct SpawnPoint {
        engine::Vector3 position;
        /// Degrees.
        engine::Vector3 angles;
    };
    /// A free one; known before the whole map is there.
    virtual engine::Answer<SpawnPoint> FindSpawnPoint() = 0;
};

/// The feature that has the room's map.
class IWorldMap {
public:
    virtual ~IWorldMap() = default;
    /// Null until the room is known.
    virtual IMapLoader* mapLoader() const = 0;
    /// The same for everybody in the room; 0 without levels.
    virtual int GetSelectedLevel() const = 0;
};

}  // namespace QuveloWorld
