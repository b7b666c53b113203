#pragma once

#include <string>
#include <vector>

#include "module/app/world/area/WorldObjectArea.h"
#include "module/app/world/vehicle/VehicleSettings.h"

namespace QuveloWorld {

/// A free seat of somebody's vehicle. The vehicle fills in what stands here.
class WorldVehicleGetOnObjectArea : public WorldObjectArea {
public:
    std::string VehicleId;
    /// From 1 on.
    int Seat = 0;

    void OnClick() override;
};

/// Where vehicles are rented.
class WorldVehicleObjectArea : public WorldObjectArea {
public:
    std::vector<engine::Shared<WorldVehicleObjectSetting>> settings;
    /// Where they stand at first.
    std::vector<engine::Ref<engine::SceneObject>> enterPoints;

    /// Where the user has rented one that isn't there yet; null for nowhere.
    static WorldVehicleObjectArea* current();
    static void Forget();

    void OnClick() override;
    void OnDestroy() override { Forget(); }

protected:
    void Rent(const WorldVehicleObjectSetting& setting);
};

}  // namespace QuveloWorld
