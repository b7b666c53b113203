/*
 * Moves the user into a room of another map, with his vehicle and its riders, and hides other
 * travellers until their vehicle is there. Travel asks the server for a room; Leave, called by the
 * answer or by the driver's event, notes the trip and exits. The trip is kept outside the feature,
 * so that the Portals of the next room can finish it: OnRoom, OnArrived and OnBroken compare it
 * with what the server tells. Others on their way are noted in coming_, from which Show takes each
 * one once, whichever signal comes first.
 */
#include "module/app/world/area/travel/Portals.h"

#include <algorithm>

#include "engine/base/Record.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.API/QuveloAnalyticsExtensions.h"
#include "module/QUVELO.GUI/screen/QuveloScreen.h"
#include "module/app/master-data/WorldContents.h"
#include "module/app/room-common/RoomLeaving.h"
#include "module/app/state/WorldFlags.h"
#include "module/app/world-network/connection/Account.h"
#include "module/app/world-network/dispatch/WorldStreamDispatcher.h"
#include "module/app/world-network/lobby/WorldLobby.h"
#include "module/app/world/lobby/NewRooms.h"
#include "module/app/world/movement/CharacterMovementBase.h"
#include "module/app/world/room/IMapLoader.h"
#include "module/app/world/room/IPlayers.h"
#include "module/app/world/room/IVehicles.h"
#include "module/app/world/room/IWorldRoom.h"
#include "module/app/world/screen/WorldLoadingPopup.h"
#include "module/app/world/screen/WorldToast.h"

ENGINE_COMPONENT(QuveloWorld::Portals, "QuveloWorld.Portals")

namespace QuveloWorld {

using World::Connector;
using World::PortalEvent;

namespace {

/// The vehicle with which the user travels, from the old room into the new one.
struct Trip {
    std::string vehicleId;
    std::string vehicle;
    /// The driver first.
    std::vector<std::string> riders;
    /// The map where it began.
    std::string from;

    // The list holds no free seats, so its front is the first person on board; an empty list has
    // no driver.
    bool IsDriver() const { return !riders.empty() && Account::IsMe(riders.front()); }
};
// Global, because Leave fills it in the old room and the Portals of the new room reads it. While
// it is filled, neither Travel nor Leave begins another trip, so each outcome in the new room has
// to empty it.
engine::Global<std::optional<Trip>> trip;

std::string MapName() {
    auto* map = RoomController::Find<IWorldMap>();
    auto* loader = map ? map->mapLoader() : nullptr;
    return loader ? loader->mapName() : "none";
}

/// A server may be named by its host alone: then it has the present one's port.
std::string WithPort(const std::string& server, int32_t port) {
    // With port 1, "other.test" becomes "other.test:1"; "other.test:7" and an empty name stay as
    // they are.
    bool isHost = !server.empty() && !server.contains(':');
    return isHost ? server + ":" + std::to_string(port) : server;
}

std::optional<Trip> TripWithVehicle() {
    auto* vehicles = RoomController::Find<IVehicles>();
    const auto* mine = vehicles ? vehicles->Of(Account::id()) : nullptr;
    // Who walks goes without a trip, and nothing has to be settled in the next room.
    if (!mine) return {};
    Trip with{mine->id, mine->name, mine->passengers, MapName()};
    // Free seats are "" in the list: {"ann", "", "bob"} becomes {"ann", "bob"}. OnArrived and
    // Disperse take the size for the number of people.
    std::erase(with.riders, "");
    return with;
}

}  // namespace

void Portals::SendStatistics(const std::string& use, const std::string& from, const std::string& to,
                             const std::string& portal) {
    // An empty end stands for the map that is loaded now. So "try" names only the destination, and
    // "success" only the start.
    QuveloAnalyticsExtensions::Parameters parameters{
        {"portaluse", use},
        {"region", Connector::ReferrerRegion()},
        {"startingpoint", from.empty() ? MapName() : from},
        {"destination", to.empty() ? MapName() : to}};
    if (!portal.empty()) parameters.emplace_back("portalid", portal);
    QuveloAnalyticsExtensions::SendAnalytics("quveloworld.portal", parameters,
                                             AnalyticsType::Ferrow);
}

void Portals::SetAtPortal(bool isThere) { PortalEvent::SendEnterArea(isThere); }

// --- Leaving ---------------------------------------------------------------------------------------

engine::Answer<> Portals::Travel(const Wish& wish) {
    engine::Promise<> gone;
    // One wish at a time, and none while the trip into this room is unsettled: then nothing is
    // sent.
    if (isAsking_ || isLeaving_ || *trip) return gone.Answer();
    isAsking_ = true;
    loading_.emplace("PORTAL");
    const std::string& map = wish.room.mapcode();
    SendStatistics("try", "", map, wish.portal);
    PortalEvent::Send(wish.room, wish.isLinked ? wish.portal : "", wish.screen)
        .Then(
            *this,
            [this, gone](const qwpb::ResPortal& response) {
                // After a success isAsking_ stays true, so no further wish is sent from this room,
                // and the loading scope lasts until Term.
                gone.Give(engine::Nothing());
                Leave({.serverAddress = response.serveraddress(),
                       .roomId = response.divisionid(),
                       .mapCode = response.mapcode(),
                       .screenMode = response.screenmode()});
            },
            [this, gone, map, portal = wish.portal](const engine::RpcStatus& status,
                                                    const std::string& rpc) {
                // A failure opens the way for another try. The map and the portal are copies here,
                // as the wish belongs to the caller and may be gone when the answer comes.
                isAsking_ = false;
                loading_.reset();
                SendStatistics("servererror", "", map, portal);
                OnRpcException()(status, rpc);
                gone.Give(engine::Error{status.detail, status.code});
            });
    return gone.Answer();
}

engine::RoutineOf<bool> Portals::WaitForDriver(float seconds) {
    Loading::LoadingScope loading("PORTAL");
    double until = engine::Time::Real() + double(seconds);
    // Leave sets isLeaving_ when the driver's event comes in; otherwise the deadline ends the
    // wait.
    auto isOver = [this, until] { return isLeaving_ || engine::Time::Real() >= until; };
    co_await engine::Until(isOver);
    // Still false at the deadline, which tells the caller that no trip has begun.
    co_return isLeaving_;
}

void Portals::Leave(const World::PortalTarget& target) {
    // The server's answer and the driver's event both lead here, and an event may come twice. In
    // the condition below the exchange stands last, so isLeaving_ is set only when all else allows
    // the exit, and a second call finds it true and stops.
    auto* room = Find<IWorldRoom>();
    // Not before the vehicle of the last trip has arrived, or is lost.
    if (!room || !Dispatcher() || *trip || std::exchange(isLeaving_, true)) return;
    ChooseRoom({.mapCode = target.mapCode,
                .address = WithPort(target.serverAddress, Dispatcher()->rpcManager().port),
                .division = target.roomId,
                .playType = qwcommonpb::RoomPlayType_Enum_Player},
               ReferrerType::QUICK_INGAME_PORTAL);
    *trip = TripWithVehicle();
    // None_Mode leaves the screen and the remembered orientation as they are.
    if (target.screenMode != qwcommonpb::None_Mode) {
        bool isUpright = target.screenMode == qwcommonpb::Portrait_Mode;
        QuveloScreen::SetPreferOrientation(isUpright ? engine::Orientation::Portrait
                                                     : engine::Orientation::LandscapeLeft);
        // Games for a wide screen go by it, and the next visit begins so.
        WorldLobby::SetLastOrientation(isUpright);
    }
    // Comes last, since TripWithVehicle looks up the vehicle and the map among the features of
    // this room.
    room->ExitRoom(ReloadScene);
}

void Portals::Term() {
    loading_.reset();
    // The trip outlives this object only when the room is being left. Otherwise an unsettled one
    // would keep the next room from any travel.
    if (!isLeaving_) trip->reset();
}

// --- Arriving --------------------------------------------------------------------------------------

void Portals::Init() {
    if (!Dispatcher()) return;
    auto* portals = Channel<PortalEvent>();
    // The driver's trip leads the passengers along.
    portals->handler.Add(
        *this, [this](const std::string&, const World::PortalTarget& target) { Leave(target); });
    portals->portalingInHandler.Add(
        *this,
        [this](const std::string& id, const World::Vehicle& vehicle) { Expect(id, vehicle); });
    portals->portaledHandler.Add(
        *this, [this](bool hasArrived, const std::string& id, const World::Vehicle& vehicle) {
            // Goes before the outcome, because OnArrived and OnBroken may empty the trip, with
            // which ShowRidersOf compares the id to end the wait for the user's own vehicle.
            ShowRidersOf(id);
            hasArrived ? OnArrived(id, vehicle) : OnBroken(id);
        });
    Channel<World::RoomInfoEvent>()->handler.Add(*this, [this](const qwcommonpb::RoomInfo* room) {
        if (!room) return;
        // After a broken line it tells who is still on the way.
        for (const auto& [user, vehicle] : std::map(coming_)) Show(user);
        // Who was shown just now is in the registry, so Expect doesn't hide him again; only those
        // who haven't come yet are noted anew.
        for (const auto& vehicle : room->portalincoming()) {
            Expect(vehicle.vehicleid(), World::Vehicle(vehicle));
        }
        // While leaving, the trip is already the one into the next room and must not be judged by
        // the vehicles of this one.
        if (!isLeaving_) OnRoom(*room);
    });
}

// Settles the trip by the state of the room. The vehicle is here with the user on it: success. It
// is here without him: he has lost it, but it exists. It is neither here nor coming: it is lost
// and may be replaced. Still coming, the trip stays open for OnArrived or OnBroken.
void Portals::OnRoom(const qwcommonpb::RoomInfo& room) {
    if (!*trip) return;
    // Who has been elsewhere since has left the vehicle behind.
    auto referrer = Connector::referrerInfo();
    if (!referrer || referrer->type != ReferrerType::QUICK_INGAME_PORTAL) return trip->reset();
    // Refers into the trip, so it is not to be used once the trip is emptied below.
    const std::string& id = (*trip)->vehicleId;
    auto here = std::ranges::find(room.vehicles(), id, &qwcommonpb::Vehicle::vehicleid);
    bool isHere = here != room.vehicles().end();
    bool isComing =
        std::ranges::count(room.portalincoming(), id, &qwcommonpb::PortalIncoming::vehicleid) > 0;
    if (auto* players = Find<IPlayers>()) players->AwaitVehicle(isComing && !isHere);
    // It arrived while the line was broken.
    if (isHere && World::Vehicle(*here).SeatNo(Account::id()) >= 0) {
        SendStatistics("success", (*trip)->from, "");
        Start(GetOffForGame());
        return trip->reset();
    }
    if (isHere || !isComing) Start(Disperse(!isHere));
}

void Portals::OnMapLoaded() {
    if (*trip) PortalEvent::SendReady();
}

void Portals::OnArrived(const std::string& id, const World::Vehicle& vehicle) {
    const std::vector<std::string> riders = vehicle.Users();
    if (riders.empty()) return;
    // The arrival is passed on as the usual events of creating a vehicle and getting on, so their
    // listeners need no case for portals.
    qwpb::VehicleCreate created;
    created.set_vehicleid(id);
    created.set_vehicle(vehicle.name);
    created.set_ownerid(riders.front());
    Channel<World::CreateVehicleEvent>()->handler.Raise(riders.front(), created);
    // Seat 0 is covered by the owner above. Numbers are kept across free seats: in {"ann", "",
    // "bob"} Bob gets on seat "2".
    for (size_t seat = 1; seat < vehicle.passengers.size(); ++seat) {
        const std::string& rider = vehicle.passengers[seat];
        if (rider.empty()) continue;
        qwpb::VehicleGet taken;
        taken.set_vehicleid(id);
        taken.mutable_seat()->set_seat(std::to_string(seat));
        taken.mutable_seat()->set_userid(rider);
        Channel<World::GetOnVehicleEvent>()->handler.Raise(rider, taken);
    }
    // The rest is for who travelled with this very vehicle.
    if (!*trip || (*trip)->vehicleId != id) return;
    if (std::ranges::count(riders, Account::id()) == 0) return (void)Start(Disperse(false));
    // Somebody was lost on the way, as when three began and two arrive.
    if (riders.size() < (*trip)->riders.size()) {
        WorldToast::Show(TOAST_PRESET::NORMAL, "QW_Portal_disperse1");
    }
    SendStatistics("success", (*trip)->from, "");
    Start(GetOffForGame());
    trip->reset();
}

engine::Routine Portals::GetOffForGame() {
    // All hear first which room it is.
    co_await engine::NextFrame{};
    // Passengers get off with their driver.
    auto* vehicles = Find<IVehicles>();
    const auto* mine = vehicles ? vehicles->Of(Account::id()) : nullptr;
    if (mine && WorldFlags::HasCourse() && Account::IsMe(mine->passengers.front()))
        vehicles->GetOff();
}

void Portals::OnBroken(const std::string& id) {
    if (*trip && (*trip)->vehicleId == id) Start(Disperse(true));
}

engine::Routine Portals::Disperse(bool renewsVehicle) {
    // Copied and emptied before the first wait: a further message about this vehicle then finds no
    // trip, and a new one can begin meanwhile. A trip must be there when the routine starts.
    Trip lost = **trip;
    trip->reset();
    auto isCovered = [] { return WorldBasePopup::FindActive<WorldLoadingPopup>() != nullptr; };
    co_await engine::While(isCovered);
    // Only the driver asks, else every rider would get a vehicle. He asks by its name, not by the
    // id of the lost one.
    if (renewsVehicle && lost.IsDriver() && !WorldFlags::HasCourse()) {
        World::CreateVehicleEvent::Send(lost.vehicle).Then(*this, {}, OnRpcException());
    }
    // Who travelled alone has nobody to be parted from.
    if (lost.riders.size() > 1) WorldToast::Show(TOAST_PRESET::NORMAL, "QW_Portal_disperse2");
    SendStatistics("fail", lost.from, "");
}

// --- Others who come with a vehicle ----------------------------------------------------------------

void Portals::Expect(const std::string& vehicleId, const World::Vehicle& vehicle) {
    // A later vehicle replaces the one noted before for the same user.
    for (const std::string& user : vehicle.Users()) {
        // Who has been seen doesn't vanish.
        if (!Account::IsMe(user) && !WorldPlayerRegistry::Get(user)) coming_[user] = vehicleId;
    }
}

void Portals::OnPlayer(PlayerInfo& player) {
    if (!player.object || !coming_.contains(player.userId)) return;
    player.object->SetActive(false);
    // Brings him into view when neither an arrival nor a loss is heard.
    Start(ShowAtLast(player.object));
}

// Also forgets him, so that he isn't hidden when he comes again.
void Portals::OnPlayerReset(PlayerInfo& player) { Show(player.userId); }

void Portals::ShowRidersOf(const std::string& vehicleId) {
    auto* players = Find<IPlayers>();
    if (players && *trip && (*trip)->vehicleId == vehicleId) players->AwaitVehicle(false);
    // Goes over a copy, since Show erases from coming_.
    for (const auto& [user, vehicle] : std::map(coming_)) {
        if (vehicle == vehicleId) Show(user);
    }
}

void Portals::Show(const std::string& user) {
    // Erased even when he isn't in the room yet; then OnPlayer won't hide him. A second signal,
    // such as the timer after an arrival, finds nothing and plays no second effect.
    if (coming_.erase(user) == 0) return;
    PlayerInfo* player = WorldPlayerRegistry::Get(user);
    if (!player || !player->object) return;
    player->object->SetActive(true);
    if (auto* players = Find<IPlayers>()) players->Refresh();
    CharacterMovementBase::ShowEffect("FX_Spawn_In", *player->object);
}

engine::Routine Portals::ShowAtLast(engine::Ref<engine::SceneObject> player) {
    constexpr double patience = 10;
    co_await engine::RealSeconds(patience);
    // The object may be gone after the wait. Its name serves as the account, the key of coming_.
    if (player) Show(player->name);
}

}  // namespace QuveloWorld
