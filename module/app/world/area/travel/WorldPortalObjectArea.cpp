/*
 * Leads users into another map, started by an area of the map or by a script action. The area can
 * hold its activation back for a stay time; its run then lets a passenger wait for the driver,
 * while others must pass the attach and password checks. Area and action both travel through
 * Enter, whose result decides whether the area's actions run or what the script action logs.
 */
#include "module/app/world/area/travel/WorldPortalObjectArea.h"

#include "engine/base/Record.h"
#include "engine/scene/Waits.h"
#include "module/app/room-common/RoomController.h"
#include "module/app/world-network/connection/Account.h"
#include "module/app/world/room/IVehicles.h"
#include "module/app/world/screen/WorldToast.h"

ENGINE_COMPONENT(QuveloWorld::WorldPortalObjectArea, "QuveloWorld.WorldPortalObjectArea",
                 invalidPasswordMsg, invalidAttachMsg, minStayTime, actions, parameter)
ENGINE_COMPONENT(QuveloWorld::ActionPortal, "QuveloWorld.ActionPortal")

namespace QuveloWorld {

using VezeZurozu::Net::RoomController;

void WorldPortalObjectArea::OnActive(bool active) {
    // Ends a stay still being timed, whatever the new state. With minStayTime 2, a call with false
    // after 1.5 seconds reaches the base at once, and the delayed true never does.
    staying_.End();
    if (!active || minStayTime <= 0) return WorldConditionObjectArea::OnActive(active);
    staying_ =
        engine::After(*this, minStayTime, [this] { WorldConditionObjectArea::OnActive(true); });
}

engine::Routine WorldPortalObjectArea::Operate() {
    if (!HasMaps()) co_return;
    auto* vehicles = RoomController::Find<IVehicles>();
    const auto* vehicle = vehicles ? vehicles->Of(VezeZurozu::Net::Account::id()) : nullptr;
    // The first in the vehicle is its driver, who goes on below like somebody on foot.
    bool isPassenger = vehicle && !VezeZurozu::Net::Account::IsMe(vehicle->passengers.front());
    if (isPassenger) {
        auto* portals = RoomController::Find<Portals>();
        if (!portals || runMode == RunMode::POPUP) co_return;
        // The driver may have to write a password.
        bool goes = co_await portals->WaitForDriver(password.empty() ? 20 : 10);
        if (!goes) WorldToast::Show(TOAST_PRESET::ERROR, "QW_Portal_Error");
        co_return;
    }
    if (!CheckAttach(invalidAttachMsg)) co_return;
    if (co_await CheckPassword(invalidPasswordMsg) != PASSWORD::VALID) co_return;
    bool goes = co_await Enter(Object().name, true);
    if (!goes) co_return;
    // Reached only once Enter has succeeded; without a parameter the actions get the portal itself
    // twice.
    ActionSystemCommon::DoActions(actions, {Object(), parameter ? *parameter : Object()},
                                  "WorldPortalObjectArea", Object().name);
}

void ActionPortal::Do(const ActionRun& run) {
    // A call during a running trip is dropped, not queued.
    if (!IsRunning()) Start(run, Travel(run.owner ? run.owner->name : ""));
}

engine::Routine ActionPortal::Travel(std::string portal) {
    bool goes = co_await Enter(portal, false);
    ActionSystemCommon::Log("Portal({0}): {1}", name, goes ? "OK" : "stays here");
}

}  // namespace QuveloWorld
