/*
 * Leads users through portals into other rooms, and takes the passengers of a vehicle along with
 * its driver. The Portal handler chooses the target room, remembers it for that portal and calls
 * `Begin`, which does something only for a driver. Each rider's PortalArrive then reaches
 * `Arrive`. A journey ends when all on board are there, when its time is up, or when the vehicle
 * sets out for a different room; `End` then tells the target room how it went.
 */
#include <algorithm>
#include <optional>
#include <set>

#include "servers/room/Rooms.h"

using qwcommonpb::PortalIncoming;
using qwcommonpb::RoomInfo;
using qwcommonpb::Vehicle;
using qwcommonpb::VehicleSeat;
using RoomEvents::Event;

namespace {

/// Vehicles that are on their way into another room, until everybody on board has seen its map.
class Journeys {
public:
    explicit Journeys(Rooms& rooms) : rooms_(rooms) {}

    /// The driver goes there: so do the passengers.
    void Begin(const Rooms::Member& driver, const qwpb::ResPortal& target) {
        const Vehicle* vehicle = DrivenBy(driver);
        if (!vehicle) return;
        const std::string& id = vehicle->vehicleid();
        const auto former = journeys_.find(id);
        // A journey to a different room is closed first, so that the room it led to hears of its
        // end. One to the same room is simply started over below.
        if (former != journeys_.end() && former->second.room != target.divisionid()) End(id);
        Journey& journey = journeys_[id];
        // The vehicle is copied, since the journey goes on after the driver has left the room that
        // lists it. Nobody has arrived yet, and the new number makes the timer of an earlier
        // journey harmless.
        journey = {*vehicle, target.divisionid(), {}, ++begun_};
        RoomInfo& room = rooms_.Named(target.divisionid()).info;
        // Whoever asks again is awaited once.
        TakeEntry(room, id);
        PortalIncoming& coming = *room.add_portalincoming();
        coming.set_vehicleid(vehicle->vehicleid());
        coming.set_vehicle(vehicle->vehicle());
        for (const VehicleSeat& seat : journey.vehicle.seats()) {
            // The entry names everybody on board, the driver too. Only the passengers are sent the
            // portal event, as the driver gets the same target as the answer to the call.
            coming.add_userids(seat.userid());
            if (seat.userid() == driver.account) continue;
            qwpb::DivisionEvent event = Event(qwpb::ET_Portal, driver.account);
            *event.mutable_portal() = target;
            rooms_.TellOnly(seat.userid(), event);
        }
        qwpb::DivisionEvent event = Event(qwpb::ET_PortalIncoming, driver.account);
        Describe(journey.vehicle, driver.account, *event.mutable_vehiclecreate());
        rooms_.TellRoom(target.divisionid(), event);
        constexpr double patience = 40;
        // `id` is captured as a copy, because the reference points into a vehicle that may be gone
        // when the timer fires. If the driver asks twice for the same room, journeys 1 and 2 share
        // the id: the first timer finds number 2 and leaves it alone.
        rooms_.After(patience, [this, id, number = journey.number] {
            // It may be on its next journey by then.
            auto found = journeys_.find(id);
            if (found != journeys_.end() && found->second.number == number) End(id);
        });
    }

    void Arrive(const Rooms::Member& rider) {
        for (auto& [id, journey] : journeys_) {
            const auto& seats = journey.vehicle.seats();
            bool isOnBoard = std::ranges::count(seats, rider.account, &VehicleSeat::userid) > 0;
            if (journey.room != rider.room || !isOnBoard) continue;
            journey.arrived.insert(rider.account);
            // `arrived` is a set, so a rider who reports twice counts once: with two seats it
            // takes two different riders. The loop must be left here, since `End` erases the entry
            // it stands on.
            if (journey.arrived.size() == size_t(seats.size())) return End(id);
        }
    }

private:
    struct Journey {
        Vehicle vehicle;
        std::string room;
        std::set<std::string> arrived;
        int number = 0;
    };

    const Vehicle* DrivenBy(const Rooms::Member& member) {
        for (const Vehicle& vehicle : rooms_.Of(member).info.vehicles()) {
            const auto& seats = vehicle.seats();
            bool drives = std::ranges::any_of(seats, [&](const VehicleSeat& seat) {
                return seat.seat() == "owner" && seat.userid() == member.account;
            });
            if (drives) return &vehicle;
        }
        return nullptr;
    }

    static void Describe(const Vehicle& vehicle, const std::string& driver,
                         qwpb::VehicleCreate& told) {
        told.set_vehicleid(vehicle.vehicleid());
        told.set_vehicle(vehicle.vehicle());
        told.set_ownerid(driver);
        *told.mutable_seat() = vehicle.seats();
    }

    // Removes the vehicle's announcement from the room and hands it over. `Begin` uses this just
    // to avoid a second entry, `End` to put the entry into its event.
    static std::optional<PortalIncoming> TakeEntry(RoomInfo& room, const std::string& id) {
        auto& coming = *room.mutable_portalincoming();
        const auto entry = std::ranges::find(coming, id, &PortalIncoming::vehicleid);
        if (entry == coming.end()) return std::nullopt;
        PortalIncoming taken = std::move(*entry);
        coming.erase(entry);
        return taken;
    }

    /// Those who are there go on together; without the driver nobody does.
    void End(std::string id) {
        // The id is a copy on purpose: `Arrive` passes the key of the very entry that is erased
        // below, and it is needed after that.
        auto found = journeys_.find(id);
        if (found == journeys_.end()) return;
        Journey journey = std::move(found->second);
        journeys_.erase(found);
        // Everybody may have left it meanwhile.
        if (!rooms_.All().contains(journey.room)) return;
        RoomInfo& room = rooms_.Named(journey.room).info;
        // The journey counts as broken until the driver turns out to be there; then this event is
        // replaced as a whole.
        qwpb::DivisionEvent event = Event(qwpb::ET_PortalIncomingBroken);
        if (auto entry = TakeEntry(room, id)) *event.mutable_portalincoming() = std::move(*entry);
        auto& seats = *journey.vehicle.mutable_seats();
        auto isMissing = [&](const VehicleSeat& seat) {
            return !journey.arrived.contains(seat.userid());
        };
        // Seats of those who haven't arrived are dropped before the driver is looked for. If ann
        // drives and bob rides along, but only ann came, the vehicle appears with her seat alone.
        // If only bob came, no owner is left and the room is told that the journey broke.
        seats.erase(std::remove_if(seats.begin(), seats.end(), isMissing), seats.end());
        auto driver = std::ranges::find(seats, "owner", &VehicleSeat::seat);
        if (driver != seats.end()) {
            event = Event(qwpb::ET_PortalArrived, driver->userid());
            Describe(journey.vehicle, driver->userid(), *event.mutable_vehiclecreate());
            *room.add_vehicles() = journey.vehicle;
        }
        rooms_.TellRoom(journey.room, event);
    }

    Rooms& rooms_;
    std::map<std::string, Journey> journeys_;
    int begun_ = 0;
};

/// Rooms to which portals have led, by the room and the portal.
struct Links {
    std::map<std::pair<std::string, std::string>, std::string> rooms;
};

const ServerFeature portals([](Rooms& rooms) {
    // Held by the two handlers below, which need it long after this function has returned.
    auto journeys = std::make_shared<Journeys>(rooms);
    rooms.On(QWorld::PortalReady, [&rooms](Rooms::Member& member, const auto& request) {
        constexpr auto busy = qwpb::RoomPlayer_Busy_B_Portal;
        request.in() ? rooms.SetBusy(member, busy) : rooms.EndBusy(member, busy);
        return qwpb::ResPortalReady();
    });
    rooms.On(QWorld::Portal, [&rooms, journeys](Rooms::Member& member, const auto& request) {
        auto& links = rooms.notes.Note<Links>().rooms;
        const std::pair portal(member.room, request.instanceid());
        // The same portal of the same room leads everybody to one room for as long as that room
        // exists. After that a room is chosen anew and takes the place of the old link.
        auto linked = links.find(portal);
        // A room ends with its last visitor.
        bool isLinked = linked != links.end() && rooms.All().contains(linked->second);
        const RoomInfo& room = isLinked ? rooms.Named(linked->second).info
                                        : rooms.Wished(request.option(), member.account).info;
        constexpr size_t mostLinks = 10'000;
        // A portal without an id can't be told from others, so its target isn't remembered.
        if (!portal.second.empty() && links.size() < mostLinks) links[portal] = room.id();
        qwpb::ResPortal target;
        target.set_serveraddress(room.address());
        target.set_divisionid(room.id());
        target.set_mapcode(room.mapcode());
        target.set_screenmode(request.screenmode());
        journeys->Begin(member, target);
        return target;
    });
    rooms.On(QWorld::PortalArrive, [journeys](Rooms::Member& member, const auto&) {
        journeys->Arrive(member);
        return qwpb::ResPortalArrive();
    });
});

}  // namespace
