/*
 * Puts a user on a vehicle, either on a free seat of somebody's or by renting one at a stand. A
 * click on a stand starts a routine that lets him choose in a popup, goes through the shop if the
 * stand has a cost, and then asks IVehicles for the vehicle by its setting's name. The stand last
 * rented at is kept in one global, set before that request and cleared by Forget. A paid order
 * stays owed until the user is seen riding what he chose.
 */
#include "module/app/world/vehicle/VehicleAreas.h"

#include "engine/base/Record.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.API/catalogue/QuveloContents.h"
#include "module/app/orders/Orders.h"
#include "module/app/room-common/RoomController.h"
#include "module/app/world-network/connection/Account.h"
#include "module/app/world/area/MapStatistics.h"
#include "module/app/world/area/SoldContent.h"
#include "module/app/world/room/IVehicles.h"
#include "module/app/world/screen/WorldToast.h"
#include "module/app/world/shop/IWorldShop.h"
#include "module/app/world/vehicle/BuyVehiclePopup.h"

ENGINE_COMPONENT(QuveloWorld::WorldVehicleGetOnObjectArea,
                 "QuveloWorld.WorldVehicleGetOnObjectArea")
ENGINE_COMPONENT(QuveloWorld::WorldVehicleObjectArea, "QuveloWorld.WorldVehicleObjectArea",
                 settings, enterPoints)
ENGINE_COMPONENT(QuveloWorld::WorldVehiclePaidObjectArea, "QuveloWorld.WorldVehiclePaidObjectArea",
                 id)

namespace QuveloWorld {

using VezeZurozu::Net::RoomController;

namespace {
engine::Global<engine::Ref<WorldVehicleObjectArea>> rentedAt;

// False as well when the room has no IVehicles or the user rides nothing.
bool IsRiding(std::string_view name) {
    auto* vehicles = RoomController::Find<IVehicles>();
    const auto* vehicle = vehicles ? vehicles->Of(VezeZurozu::Net::Account::id()) : nullptr;
    return vehicle && vehicle->name == name;
}
}  // namespace

void WorldVehicleGetOnObjectArea::OnClick() {
    if (auto* vehicles = RoomController::Find<IVehicles>()) {
        vehicles->OnClickVehicleGetOnObject(VehicleId, Seat);
    }
}

WorldVehicleObjectArea* WorldVehicleObjectArea::current() { return rentedAt->Get(); }
void WorldVehicleObjectArea::Forget() { *rentedAt = nullptr; }

const std::optional<QuveloContent>& WorldVehicleObjectArea::Cost() const {
    // Static, because the caller gets a reference to it.
    static const std::optional<QuveloContent> nothing;
    return nothing;
}

void WorldVehicleObjectArea::OnClick() { Start(LetChoose()); }

engine::Routine WorldVehicleObjectArea::LetChoose() {
    // A copy, as the routine waits below and still needs the price and the id afterwards.
    auto cost = Cost();
    const bool isOwed = cost && Orders::IsOwed(cost->id);
    // An owed order is offered without its price, yet it still goes through PurchaseVehicle below
    // with the full content.
    auto chosen = co_await BuyVehiclePopup::Choose(settings, isOwed ? std::nullopt : cost);
    if (!chosen) co_return;
    if (!cost) co_return Rent(chosen);
    auto* shop = RoomController::Find<IWorldShop>();
    if (!shop) co_return;
    // What has gone wrong was shown. Who has gone on meanwhile isn't led back: it is owed.
    auto bought = [self = engine::Ref(this), chosen, id = cost->id](const std::string& error) {
        if (!error.empty()) return;
        if (!self || !self->IsNear()) return WorldToast::Show(TOAST_PRESET::NORMAL, "ORDER_OWED");
        self->Rent(chosen);
        // A refused or lost ride leaves the order owed, so the next click can ask for the vehicle
        // without a second payment.
        engine::WatchOnce(
            *self, [name = chosen->name] { return IsRiding(name); }, std::identity(),
            [id](bool) { Orders::Arrived(id); });
    };
    shop->PurchaseVehicle(*cost, bought);
}

void WorldVehicleObjectArea::Rent(const engine::Shared<WorldVehicleObjectSetting>& setting) {
    SendMapStatistics("quveloworld.vehicle",
                      std::move(engine::Json::Object().Set("rental", setting->assetKey)));
    *rentedAt = *this;
    // The stand is already remembered here, so current() can answer as soon as the room deals with
    // the request.
    if (auto* vehicles = RoomController::Find<IVehicles>()) {
        vehicles->OnClickVehicleObject(setting->name);
    }
}

void WorldVehiclePaidObjectArea::OnCreate() {
    WorldVehicleObjectArea::OnCreate();
    OfferContent(*this, id, content_);
}

}  // namespace QuveloWorld
