/*
 * Lets members create vehicles, ride in them and act as their drivers. The vehicles lie in the
 * room's info together with their seats, and a seat holds the account on it, so who rides where is
 * found by searching there. A member has at most one seat, and a vehicle lasts as long as its
 * maker stays in the driver's seat. The handlers share one garage and keep it alive through their
 * pointers.
 */
#include <algorithm>

#include "module/app/world-protocol/ServerCodes.h"
#include "servers/room/Rooms.h"

using qwcommonpb::VehicleSeat;
using RoomEvents::Event;

namespace {

constexpr auto driversSeat = "owner";

/// The vehicles of rooms: `RoomInfo` tells of them, for those who come later.
class Garage {
public:
    explicit Garage(Rooms& rooms) : rooms_(rooms) {}

    // Leaves the present seat first, which keeps a member to one; for a driver that also destroys
    // the old vehicle. The maker gets the driver's seat right here, as GetOn never gives that one
    // out.
    std::string Create(Rooms::Member& member, const std::string& kind) {
        GetOff(member);
        qwcommonpb::Vehicle& vehicle = *rooms_.Of(member).info.add_vehicles();
        // Counts over all rooms and never goes back, so an id isn't used twice: after vehicle1
        // comes vehicle2, also when the first is gone.
        vehicle.set_vehicleid("vehicle" + std::to_string(++made_));
        vehicle.set_vehicle(kind);
        VehicleSeat& seat = *vehicle.add_seats();
        seat.set_seat(driversSeat);
        seat.set_userid(member.account);
        qwpb::DivisionEvent event = Event(qwpb::ET_CreateVehicle, member.account);
        event.mutable_vehiclecreate()->set_vehicleid(vehicle.vehicleid());
        event.mutable_vehiclecreate()->set_vehicle(kind);
        event.mutable_vehiclecreate()->set_ownerid(member.account);
        rooms_.Tell(event);
        return vehicle.vehicleid();
    }

    /// False when the seat is taken, or there is none.
    bool GetOn(Rooms::Member& member, const std::string& id, const std::string& name) {
        auto& vehicles = *rooms_.Of(member).info.mutable_vehicles();
        auto vehicle = std::ranges::find(vehicles, id, &qwcommonpb::Vehicle::vehicleid);
        // Who already sits somewhere has to get off first, even to change seats in the same
        // vehicle. IsPassengers also keeps the driver's seat out of reach.
        if (vehicle == vehicles.end() || !IsPassengers(name) || Find(member)) return false;
        const auto& seats = vehicle->seats();
        if (std::ranges::find(seats, name, &VehicleSeat::seat) != seats.end()) return false;
        VehicleSeat& seat = *vehicle->add_seats();
        seat.set_seat(name);
        seat.set_userid(member.account);
        Tell(qwpb::ET_GetOnVehicle, id, seat);
        return true;
    }

    /// False for who is on none.
    bool GetOff(Rooms::Member& member) {
        qwcommonpb::Vehicle* vehicle = Find(member);
        if (!vehicle) return false;
        auto& seats = *vehicle->mutable_seats();
        auto found = std::ranges::find(seats, member.account, &VehicleSeat::userid);
        // Seat and id are saved before the erasing, as the events and the test for the driver
        // still need them. Find has matched the same account, so found isn't the end.
        VehicleSeat seat = std::move(*found);
        std::string id = vehicle->vehicleid();
        seats.erase(found);
        Tell(qwpb::ET_GetOffVehicle, id, seat);
        // A passenger just leaves. With the driver the vehicle goes too, along with passengers
        // still on it, who get no event of their own.
        if (seat.seat() != driversSeat) return true;
        auto& vehicles = *rooms_.Of(member).info.mutable_vehicles();
        vehicles.erase(std::ranges::find(vehicles, id, &qwcommonpb::Vehicle::vehicleid));
        qwpb::DivisionEvent gone = Event(qwpb::ET_DestroyVehicle, member.account);
        gone.set_vehicledestroy(id);
        rooms_.Tell(gone);
        return true;
    }

    /// Null for who doesn't drive.
    qwcommonpb::Vehicle* DrivenBy(const Rooms::Member& member) {
        qwcommonpb::Vehicle* vehicle = Find(member);
        if (!vehicle) return nullptr;
        auto seat = std::ranges::find(vehicle->seats(), member.account, &VehicleSeat::userid);
        // Find chose this vehicle because of that account, so the search above can't come up
        // empty.
        return seat->seat() == driversSeat ? vehicle : nullptr;
    }

private:
    static bool IsPassengers(const std::string& seat) {
        // Seats are exactly the texts 1 to 16; 0, 01 and 17 are none.
        constexpr int most = 16;
        for (int i = 1; i <= most; ++i) {
            if (seat == std::to_string(i)) return true;
        }
        return false;
    }
    // The result points into the room's info, so it mustn't be used once that vehicle is erased.
    qwcommonpb::Vehicle* Find(const Rooms::Member& member) {
        for (qwcommonpb::Vehicle& vehicle : *rooms_.Of(member).info.mutable_vehicles()) {
            auto seat = std::ranges::find(vehicle.seats(), member.account, &VehicleSeat::userid);
            if (seat != vehicle.seats().end()) return &vehicle;
        }
        return nullptr;
    }
    void Tell(qwpb::EventType kind, const std::string& id, const VehicleSeat& seat) {
        qwpb::DivisionEvent event = Event(kind, seat.userid());
        event.mutable_vehicle()->set_vehicleid(id);
        *event.mutable_vehicle()->mutable_seat() = seat;
        rooms_.Tell(event);
    }

    Rooms& rooms_;
    int made_ = 0;
};

const ServerFeature vehicles([](Rooms& rooms) {
    auto garage = std::make_shared<Garage>(rooms);
    rooms.On(QWorld::CreateVehicle, [garage](Rooms::Member& member, const auto& request) {
        qwpb::ResCreateVehicle response;
        response.set_vehicleid(garage->Create(member, request.vehicle()));
        return response;
    });
    rooms.On(QWorld::GetOnVehicle, [garage](Rooms::Member& member, const auto& request) {
        // One code for every refusal of GetOn, also for an unknown vehicle or a member who already
        // rides.
        Rooms::Result<qwpb::ResGetOnVehicle> taken =
            engine::Error{ServerCodes::seatTaken, engine::RpcStatus::Unknown};
        return garage->GetOn(member, request.vehicleid(), request.seat()) ? qwpb::ResGetOnVehicle()
                                                                          : taken;
    });
    rooms.On(QWorld::GetOffVehicle, [garage](Rooms::Member& member, const auto&) {
        Rooms::Result<qwpb::ResGetOffVehicle> ridesNothing =
            engine::Error{ServerCodes::ridesNothing, engine::RpcStatus::Unknown};
        return garage->GetOff(member) ? qwpb::ResGetOffVehicle() : ridesNothing;
    });
    rooms.On(QWorld::Headlight, [&rooms, garage](Rooms::Member& member, const auto& request) {
        qwcommonpb::Vehicle* vehicle = garage->DrivenBy(member);
        // Who doesn't drive gets the same empty answer as a driver, but nothing changes and nobody
        // is told.
        if (!vehicle) return qwpb::ResHeadlight();
        // Kept in the vehicle for those who come later, while an action below is only told.
        vehicle->set_headlight(request.on());
        qwpb::DivisionEvent event = Event(qwpb::ET_Headlight, member.account);
        event.mutable_headlight()->set_vehicleid(vehicle->vehicleid());
        event.mutable_headlight()->set_headlight(request.on());
        rooms.Tell(event);
        return qwpb::ResHeadlight();
    });
    rooms.On(QWorld::VehicleAction, [&rooms, garage](Rooms::Member& member, const auto& request) {
        qwcommonpb::Vehicle* vehicle = garage->DrivenBy(member);
        if (!vehicle) return qwpb::ResVehicleAction();
        qwpb::DivisionEvent event = Event(qwpb::ET_VehicleAction, member.account);
        event.mutable_vehicleaction()->set_vehicleid(vehicle->vehicleid());
        event.mutable_vehicleaction()->set_action(request.action());
        rooms.Tell(event);
        return qwpb::ResVehicleAction();
    });
    rooms.Relay(QWorld::Honk, qwpb::ET_Honk);
    // The result is ignored, since who rides nothing has nothing to leave. A driver's vehicle goes
    // with him.
    rooms.OnReset([garage](Rooms::Member& member) { garage->GetOff(member); });
});

}  // namespace
