#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "engine/scene/Routine.h"
#include "module/app/world/room/IMapLoader.h"
#include "module/app/world/screen/WorldBasePopup.h"

namespace QuveloWorld {

/// What the loaders of both kinds of maps do alike.
class MapLoaderCommon : public IMapLoader {
public:
    /// From the room's server; without one a place of the map where nobody stands.
    engine::Answer<SpawnPoint> FindSpawnPoint() override;

    std::string mapName() const override { return mapName_; }
    /// One of so many, the same for the room on every device.
    static int Choose(std::string_view roomId, int count);

protected:
    explicit MapLoaderCommon(SpawnPoint otherwise) : otherwise_(otherwise) {}
    /// Those of the map, the one to try first at the beginning.
    virtual std::vector<SpawnPoint> SpawnPoints() const = 0;

    static bool IsOnMobileNetwork();
    /// Whether the user wants to download the map all the same.
    static WorldBasePopup::End AskForMobileData();

    std::string mapName_;
    std::string roomId_;
    /// All that is under way ends with it.
    engine::Scope scope_;

private:
    /// When the server can't tell, or nothing is free.
    SpawnPoint otherwise_;
};

}  // namespace QuveloWorld
