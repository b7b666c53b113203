#include "module/app/world/vehicle/VehicleAreas.h"

#include "engine/base/Record.h"
#include "module/app/room-common/RoomController.h"
#include "module/app/world/vehicle/IVehicles.h"

ENGINE_COMPONENT(QuveloWorld::WorldVehicleGetOnObjectArea,
                 "QuveloWorld.WorldVehicleGetOnObjectArea")
ENGINE_COMPONENT(QuveloWorld::WorldVehicleObjectArea, "QuveloWorld.WorldVehicleObjectArea",
                 settings, enterPoints)

namespace QuveloWorld {

using VezeZurozu::Net::RoomController;

namespace {
engine::Global<engine::Ref<WorldVehicleObjectArea>> rentedAt;
}  // namespace

void WorldVehicleGetOnObjectArea::OnClick() {
    if (auto* vehicles = RoomController::Find<IVehicles>()) {
        vehicles->OnClickVehicleGetOnObject(VehicleId, Seat);
    }
}

WorldVehicleObjectArea* WorldVehicleObjectArea::current() { return rentedAt->Get(); }
void WorldVehicleObjectArea::Forget() { *rentedAt = nullptr; }

void WorldVehicleObjectArea::OnClick() {
    if (!settings.empty() && settings.front()) Rent(*settings.front());
}

void WorldVehicleObjectArea::Rent(const WorldVehicleObjectSetting& setting) {
    *rentedAt = *this;
    if (auto* vehicles = RoomController::Find<IVehicles>()) {
        vehicles->OnClickVehicleObject(setting.name);
    }
}

}  // namespace QuveloWorld
