#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/scene/Routine.h"
#include "module/QUVELO.API/catalogue/QuveloContent.h"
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
    /// What the user pays for; nothing here.
    virtual const std::optional<QuveloContent>& Cost() const;

private:
    engine::Routine LetChoose();
    void Rent(const engine::Shared<WorldVehicleObjectSetting>& setting);
};

/// Where they cost something.
class WorldVehiclePaidObjectArea : public WorldVehicleObjectArea {
public:
    /// In the catalogue.
    std::string id;

    void OnCreate() override;
    ICON_TYPE Icon() const override { return ICON_TYPE::ATTACH_PAID; }

protected:
    const std::optional<QuveloContent>& Cost() const override { return content_; }

private:
    std::optional<QuveloContent> content_;
};

}  // namespace QuveloWorld
