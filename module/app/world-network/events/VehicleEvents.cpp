/*
 * Keeps who sits where in a vehicle, and carries what happens to vehicles between the room and the
 * server. Three kinds of message can become a Vehicle; two of them name their seats and go through
 * Place, the third lists its users in seat order. The events hand listeners the protocol's own
 * parts, from which they can build or change a Vehicle themselves. Each Send asks the server and
 * returns the pending answer; it changes no Vehicle here.
 */
#include "module/app/world-network/events/VehicleEvents.h"

#include <algorithm>

#include "engine/base/Text.h"
#include "module/QUVELO.Common/base/Debug.h"
#include "module/app/world-network/events/ChannelRow.h"

using namespace VezeZurozu::Net;
using namespace VezeZurozu::Net::World;

// --- A vehicle -------------------------------------------------------------------------------------

Vehicle::Vehicle(const qwcommonpb::Vehicle& vehicle)
    : name(vehicle.vehicle()), headlight(vehicle.headlight()) {
    Place(vehicle.seats());
}
// The owner takes seat 0 before the listed seats are placed, so an entry for "owner" would replace
// that account. With owner "a" and "b" on seat "2", the passengers are "a", "", "b".
Vehicle::Vehicle(const qwpb::VehicleCreate& vehicle)
    : name(vehicle.vehicle()), passengers{vehicle.ownerid()} {
    Place(vehicle.seat());
}
// The position in the list is the seat, so empty ids must stay in it: from "b", "", "c" the last
// user gets seat 2.
Vehicle::Vehicle(const qwcommonpb::PortalIncoming& vehicle)
    : name(vehicle.vehicle()), passengers(vehicle.userids().begin(), vehicle.userids().end()) {}

template <typename Seats>
void Vehicle::Place(const Seats& seats) {
    for (const qwcommonpb::VehicleSeat& seat : seats) {
        int index = GetSeatIndex(seat.seat());
        // A wrong name is logged and the loop goes on; SetPassenger ignores the -1, so the other
        // seats are still filled.
        if (index < 0) Debug::LogError("Vehicle(): invalid seat " + seat.seat());
        SetPassenger(index, seat.userid());
    }
}

int Vehicle::GetSeatIndex(std::string_view seat) {
    // The position in this table is the seat's number, so the order matters. The match is exact:
    // "3" gives 3, while "Owner" and "17" give -1.
    static constexpr std::string_view names[] = {"owner", "1",  "2",  "3",  "4",  "5",
                                                 "6",     "7",  "8",  "9",  "10", "11",
                                                 "12",    "13", "14", "15", "16"};
    const auto* found = std::ranges::find(names, seat);
    return found == std::end(names) ? -1 : static_cast<int>(found - names);
}

// An empty id frees the seat. A seat that the user had before isn't cleared, so whoever moves a
// user must free the old one too.
void Vehicle::SetPassenger(int seatIndex, const std::string& userId) {
    if (seatIndex < 0) return;
    auto seat = static_cast<size_t>(seatIndex);
    // The list grows just as far as needed and never shrinks: seat 3 in a list of one makes it
    // four long, with free seats between.
    if (passengers.size() <= seat) passengers.resize(seat + 1);
    passengers[seat] = userId;
}

// The first match counts. An empty id finds the first free seat in the list, not -1.
int Vehicle::SeatNo(std::string_view userId) const {
    auto found = std::ranges::find(passengers, userId);
    return found == passengers.end() ? -1 : static_cast<int>(found - passengers.begin());
}

std::vector<std::string> Vehicle::Users() const {
    std::vector<std::string> users;
    std::ranges::copy_if(passengers, std::back_inserter(users),
                         [](const std::string& user) { return !user.empty(); });
    return users;
}

std::string Vehicle::ToString() const {
    return "[Name: " + name + ", Passengers: " + engine::Text::Join(Users(), "/") + "]";
}

// --- What happens to vehicles ----------------------------------------------------------------------

WORLD_CHANNEL(CreateVehicleEvent, qwpb::ET_CreateVehicle) {
    Tell(event.sender(), event.sender(), event.vehiclecreate());
}
Sent<qwpb::ResCreateVehicle> CreateVehicleEvent::Send(const std::string& settingName) {
    Debug::Log("CreateVehicleEvent.Send");
    return Ask(&RpcManager::CreateVehicle, settingName);
}

WORLD_CHANNEL(GetOnVehicleEvent, qwpb::ET_GetOnVehicle) {
    Tell(event.sender(), event.sender(), event.vehicle());
}
Sent<qwpb::ResGetOnVehicle> GetOnVehicleEvent::Send(const std::string& vehicleId,
                                                    const std::string& seat) {
    Debug::Log("GetOnVehicleEvent.Send " + vehicleId);
    return Ask(&RpcManager::GetOnVehicle, vehicleId, seat);
}

WORLD_CHANNEL(GetOffVehicleEvent, qwpb::ET_GetOffVehicle) {
    // Getting off brings the same kind of part as getting on, so the event's type alone tells them
    // apart.
    Tell(event.sender(), event.sender(), event.vehicle());
}
Sent<qwpb::ResGetOffVehicle> GetOffVehicleEvent::Send() {
    Debug::Log("GetOffVehicleEvent.Send");
    return Ask(&RpcManager::GetOffVehicle);
}

WORLD_CHANNEL(HeadlightEvent, qwpb::ET_Headlight) {
    Tell(event.sender(), event.sender(), event.headlight());
}
Sent<qwpb::ResHeadlight> HeadlightEvent::Send(bool on) {
    Debug::LogFormat("HeadlightEvent.Send {0}", on);
    return Ask(&RpcManager::Headlight, on);
}

WORLD_CHANNEL(HonkEvent, qwpb::ET_Honk) { Tell(event.sender(), event.sender()); }
Sent<qwpb::ResHonk> HonkEvent::Send() {
    Debug::Log("HonkEvent.Send");
    return Ask(&RpcManager::Honk);
}

WORLD_CHANNEL(VehicleActionEvent, qwpb::ET_VehicleAction) {
    Tell(event.sender(), event.sender(), event.vehicleaction().action());
}
Sent<qwpb::ResVehicleAction> VehicleActionEvent::Send(const std::string& action) {
    return Ask(&RpcManager::VehicleAction, action);
}
