/*
 * Keeps two tables in step: vehicles_, which says who sits where as the room tells it, and rides_,
 * which says what is on screen for each user. Room events change the first and then call Show or
 * EndRide to bring the second into line. A driver gets the vehicle model, and passengers are
 * seated once that model has loaded. Button presses show their effect on the user's own vehicle
 * first and are then sent to the room, while getting on and off are requests that take effect when
 * the room reports them.
 */
#include "module/app/world/vehicle/Vehicles.h"

#include <algorithm>

#include "engine/base/Format.h"
#include "engine/base/Record.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.Common/base/Singleton.h"
#include "module/QUVELO.Common/content/Velnar.h"
#include "module/QUVELO.Common/sound/MusicManager.h"
#include "module/QUVELO.Common/text/WorldLocalization.h"
#include "module/app/master-data/Items.h"
#include "module/app/master-data/WorldSetting.h"
#include "module/app/room-common/FailedCall.h"
#include "module/app/room-common/IRoomErrors.h"
#include "module/app/state/WorldFlags.h"
#include "module/app/world-network/connection/Account.h"
#include "module/app/world-network/dispatch/WorldStreamDispatcher.h"
#include "module/app/world-network/events/MemberEvents.h"
#include "module/app/world-network/events/ObjectEvents.h"
#include "module/app/world-protocol/ServerCodes.h"
#include "module/app/world-protocol/qw.pb.h"
#include "module/app/world/area/seat/TakenPlace.h"
#include "module/app/world/area/zone/MovementAreas.h"
#include "module/app/world/avatar/AvatarMode.h"
#include "module/app/world/avatar/AvatarShadow.h"
#include "module/app/world/avatar/Decorations.h"
#include "module/app/world/capture/PictureMode.h"
#include "module/app/world/capture/VideoRecorderButton.h"
#include "module/app/world/movement/CharacterMovementBase.h"
#include "module/app/world/movement/QuveloStateController.h"
#include "module/app/world/room/IMapLoader.h"
#include "module/app/world/room/QuestCheck.h"
#include "module/app/world/screen/WorldButtonBind.h"
#include "module/app/world/screen/WorldSystemPopup.h"
#include "module/app/world/screen/WorldToast.h"
#include "module/app/world/vehicle/UserOnBoard.h"
#include "module/app/world/vehicle/VehicleAreas.h"

// Either cooldown may be unset, so Act tests each pointer before it forces a value.
ENGINE_COMPONENT(QuveloWorld::Vehicles, "QuveloWorld.Vehicles", vehicleBoostCooldown,
                 vehicleActionCooldown)

namespace QuveloWorld {

using engine::Format;
using MasterData::WorldLocalization;
using VezeZurozu::Net::VELNAR;

namespace {

constexpr int driversSeat = World::Vehicle::SEAT_OWNER;

// The scene object stays empty here because the room's data knows nothing of it. Take carries it
// over from the former entry, and otherwise OnLoaded fills it in.
IVehicles::Vehicle Known(const std::string& id, const World::Vehicle& vehicle) {
    return {.id = id,
            .name = vehicle.name,
            .headlight = vehicle.headlight,
            .passengers = vehicle.passengers,
            .object = {}};
}

// The action state and the animation are reset separately, since a player may have either
// component without the other.
void EndGesture(const PlayerInfo& player) {
    if (auto* states = player.Get<QuveloStateController>()) states->UpdateActionState("IDLE");
    if (auto* motions = player.Get<AvatarMotions>()) motions->CancelAnimation();
}

void Play(const PlayerInfo& player, std::string_view state) {
    if (auto* motions = player.Get<AvatarMotions>()) motions->PlayAnimation(state);
}

// LeaveTrace("VehicleOn", "v1", 2) leaves "[VehicleOn] (v1,2)".
void LeaveTrace(std::string_view event, const std::string& vehicle, int seat) {
    VELNAR::Breadcrumb(Format("[{0}] ({1},{2})", event, vehicle, seat));
}

// Without a map or a loader the answer rests on single mode alone. Drive uses it to let a vehicle
// tilt here even if its setting has no isSlope.
bool IsUsersOwnMap() {
    auto* map = RoomController::Find<IWorldMap>();
    auto* loader = map ? map->mapLoader() : nullptr;
    return WorldFlags::Is(isSingleMode) ||
           (loader && loader->mapType() == qwcommonpb::MapType_Enum_Custom);
}

}  // namespace

// --- The room's vehicles ---------------------------------------------------------------------------

void Vehicles::Init() {
    // Show puts nobody on a vehicle whose setting is unknown, so the users are shown again when a
    // table has loaded. The loop may run over vehicles_ itself because Show and what it calls
    // neither add nor erase entries there; they change at most the object of one.
    auto showAll = [this] {
        for (const auto& [id, vehicle] : vehicles_) ShowAll(vehicle);
    };
    settings_.Load(*this, "world/vehicles", "World, VehicleData", showAll);
    attaches_.Load(*this, "world/vehicles", "World, VehicleAttachData", showAll);
    const std::pair<const char*, const char*> buttons[] = {
        {"Horn", "horn"}, {"Boost", "boost"}, {"VehicleAction", "action"}};
    for (const auto& [button, action] : buttons) {
        WorldButtonBind::Pressed(button).Add(*this, [this, action] { Act(action); });
    }
    WorldButtonBind::Pressed("Headlight").Add(*this, [this] { ToggleHeadlight(); });
    // If the one who leaves was the driver, Remove drops the whole vehicle and ends the rides of
    // its passengers too.
    WorldPlayerRegistry::OnRemovePlayer().Add(
        *this, [this](PlayerInfo& player) { Remove(player.userId); });
    if (Dispatcher()) Listen();
}

void Vehicles::Listen() {
    Channel<World::RoomInfoEvent>()->handler.Add(*this, [this](const qwcommonpb::RoomInfo* room) {
        if (room) Take(*room);
    });
    Channel<World::CreateVehicleEvent>()->handler.Add(
        *this, [this](const std::string& user, const qwpb::VehicleCreate& vehicle) {
            OnCreated(user, vehicle);
        });
    Channel<World::GetOnVehicleEvent>()->handler.Add(
        *this, [this](const std::string&, const qwpb::VehicleGet& seat) { OnGotOn(seat); });
    Channel<World::GetOffVehicleEvent>()->handler.Add(
        *this, [this](const std::string&, const qwpb::VehicleGet& seat) { OnGotOff(seat); });
    Channel<World::HeadlightEvent>()->handler.Add(
        *this, [this](const std::string& user, const qwpb::VehicleHeadlight& light) {
            OnHeadlight(user, light);
        });
    Channel<World::VehicleActionEvent>()->handler.Add(
        *this, [this](const std::string& user, const std::string& action) {
            // The user has seen it already.
            if (!Account::IsMe(user)) OnAction(user, action);
        });
}

// The room's list replaces everything known. Scene objects are carried over by id, so a user whose
// vehicle and seat are unchanged keeps the ride as it is, and the model isn't loaded anew.
void Vehicles::Take(const qwcommonpb::RoomInfo& room) {
    auto former = std::exchange(vehicles_, {});
    for (const qwcommonpb::Vehicle& vehicle : room.vehicles()) {
        // For an id that wasn't known before, former[...] makes an empty entry, so its object is
        // empty and passengers wait for OnLoaded.
        auto& known = vehicles_[vehicle.vehicleid()] =
            Known(vehicle.vehicleid(), World::Vehicle(vehicle));
        known.object = former[known.id].object;
        // Somebody may have switched the light while the line was broken.
        auto* model = known.object ? known.object->Get<VehicleStateController>() : nullptr;
        if (model) model->SetHeadLight(known.headlight);
    }
    // This goes through all players and not just the passengers in the new list: for a user who is
    // no longer on any vehicle, Show finds none and ends the old ride.
    for (const std::string& user : WorldPlayerRegistry::Ids()) Show(user);
}

// The pointer leads into vehicles_ and holds until that entry is erased. A user should sit in one
// place at a time, which is why OnCreated and OnGotOn call Remove before they seat anybody.
const IVehicles::Vehicle* Vehicles::Of(std::string_view user) const {
    if (user.empty()) return nullptr;  // that is who sits in free seats
    auto found = std::ranges::find_if(
        vehicles_, [user](const auto& each) { return SeatOf(each.second, user) >= 0; });
    return found == vehicles_.end() ? nullptr : &found->second;
}

// The index in passengers is the seat number, and free seats are empty strings that keep the later
// ones in place. With {"a", "", "b"}, "b" gives 2, "c" gives -1 and an empty name would give 1.
int Vehicles::SeatOf(const Vehicle& vehicle, std::string_view user) {
    auto seat = std::ranges::find(vehicle.passengers, user);
    return seat == vehicle.passengers.end() ? -1 : int(seat - vehicle.passengers.begin());
}

void Vehicles::OnCreated(const std::string& user, const qwpb::VehicleCreate& vehicle) {
    const std::string& id = vehicle.vehicleid();
    // The owner leaves the former seat first, or Of could find the same user in two vehicles. If
    // the owner was driving, that vehicle goes as well.
    Remove(vehicle.ownerid());
    // Another one of that name is gone, and whoever was on it stands.
    auto former = vehicles_.extract(id);
    if (former) {
        // The entry is already out of vehicles_, so EndRide finds no object to reset there. Empty
        // names in free seats have no ride, and EndRide returns at once for them.
        for (const std::string& rider : former.mapped().passengers) EndRide(rider);
    }
    vehicles_[id] = {
        .id = id, .name = vehicle.vehicle(), .passengers = {vehicle.ownerid()}, .object = {}};
    Show(vehicle.ownerid());
    auto setting = settings_.Get(vehicle.vehicle());
    // Everybody in the room gets this event, but the quest counts only for the user who created
    // the vehicle.
    if (Account::IsMe(user) && setting) CheckQuests("vehicleobject", setting->assetKey);
}

void Vehicles::OnGotOn(const qwpb::VehicleGet& seat) {
    const std::string& user = seat.seat().userid();
    int number = World::Vehicle::GetSeatIndex(seat.seat().seat());
    auto found = vehicles_.find(seat.vehicleid());
    // Drivers come with their vehicle.
    if (found == vehicles_.end() || number <= driversSeat || user.empty()) return;
    // Past this line the user isn't on this vehicle, so Remove can erase only another entry, and
    // the iterator found stays valid.
    if (SeatOf(found->second, user) >= 0) return;
    Remove(user);
    auto& passengers = found->second.passengers;
    // Seats are filled in any order. If only the driver is known and seat 2 is taken, the list
    // grows from 1 to max(1, 3) = 3 entries and seat 1 stays empty. It never shrinks here.
    passengers.resize(std::max(passengers.size(), size_t(number) + 1));
    // The exchange seats the user and hands back whoever was listed there, whose ride ends. A free
    // seat hands back an empty name, for which nothing happens.
    EndRide(std::exchange(passengers[size_t(number)], user));
    Show(user);
}

// The id is compared so that a late message about a former vehicle doesn't take the user off the
// present one.
void Vehicles::OnGotOff(const qwpb::VehicleGet& seat) {
    const Vehicle* vehicle = Of(seat.seat().userid());
    if (vehicle && vehicle->id == seat.vehicleid()) Remove(seat.seat().userid());
}

void Vehicles::Remove(const std::string& user) {
    const Vehicle* vehicle = Of(user);
    if (!vehicle) return;
    // The ride ends before the entry changes, because EndRide still looks the vehicle up to reset
    // its object. It erases nothing from vehicles_, so the pointer holds for the lines below.
    EndRide(user);
    int seat = SeatOf(*vehicle, user);
    if (seat == driversSeat) {
        // The key is copied since vehicle->id belongs to the very entry that is being erased.
        vehicles_.erase(std::string(vehicle->id));
    } else {
        // The name is cleared and not erased from the list, or the passengers behind it would move
        // up a seat.
        vehicles_[vehicle->id].passengers[size_t(seat)].clear();
    }
}

// Drivers and passengers share this step. The mode is added to the ride object, so it goes when
// EndRide destroys that object.
void Vehicles::Board(const PlayerInfo& player, const WorldVehicleObjectSetting& setting,
                     engine::SceneObject& ride, std::string_view state) {
    EndGesture(player);
    ride.Add<AvatarMode>([&](AvatarMode& mode) {
        mode.user = player.userId;
        mode.mode = {"Vehicle", setting.Clips()};
    });
    if (auto* shadow = player.Get<AvatarShadow>()) shadow->Hide(ride);
    if (auto* motions = player.Get<AvatarMotions>()) motions->PlayAnimation(state);
}

// --- What is seen ----------------------------------------------------------------------------------

void Vehicles::OnPlayer(PlayerInfo& player) {
    player.Plays() ? Show(player.userId) : Remove(player.userId);
}

void Vehicles::ShowAll(const Vehicle& vehicle) {
    // The loop runs over a copy of the names, so it doesn't depend on the entry staying unchanged
    // while Show works.
    for (const std::string& user : std::vector(vehicle.passengers)) {
        if (!user.empty()) Show(user);
    }
}

// Brings one user's ride into line with vehicles_ and may be called at any time, as often as
// needed. A ride with the same vehicle and seat is left alone; any other is ended before a new one
// is made. Whatever is still lacking makes it return without a record in rides_, so a later call
// tries again.
void Vehicles::Show(const std::string& user) {
    const Vehicle* vehicle = Of(user);
    int seat = vehicle ? SeatOf(*vehicle, user) : -1;
    auto known = rides_.find(user);
    bool isShown = vehicle && known != rides_.end() && known->second.vehicleId == vehicle->id &&
                   known->second.seat == seat;
    if (isShown) return;
    EndRide(user);
    PlayerInfo* player = WorldPlayerRegistry::Get(user);
    // Each of these can come later: OnPlayer calls again for a player, and the loaded tables call
    // ShowAll for the settings.
    if (!player || !player->object || !vehicle || !settings_.Get(vehicle->name)) return;
    // Who rides along waits for the vehicle.
    if (seat != driversSeat && !vehicle->object) return;
    auto& ride = engine::SceneObject::Create("Ride of " + user, Object());
    // The ride is recorded before Drive starts, because SeatDriver looks it up in rides_ once the
    // model is there.
    rides_[user] = {vehicle->id, seat, ride};
    seat == driversSeat ? Drive(*player, *vehicle, ride) : RideAlong(*player, *vehicle, ride);
}

// Places the vehicle but doesn't seat the driver yet: that is done by SeatDriver after loading.
// The setting can't be null, as Show has checked it.
void Vehicles::Drive(PlayerInfo& player, const Vehicle& vehicle, engine::SceneObject& ride) {
    auto setting = settings_.Get(vehicle.name);
    if (auto* stand = player.IsLocal() ? WorldVehicleObjectArea::current() : nullptr) {
        // The user is moved to a free enter point before the effect below, which is shown at the
        // player's position and so appears where the vehicle will stand.
        CharacterSeat::StandAtFree(player, stand->enterPoints);
        WorldVehicleObjectArea::Forget();
    }
    CharacterMovementBase::ShowEffect("Vehicle/FX_VE_CarSpawn_IN", player.object->Position(),
                                      player.object->Rotation());
    auto& driven = player.object->Add<DrivenVehicle>([&](DrivenVehicle& added) {
        added.setting = setting;
        added.tilts = setting->isSlope || IsUsersOwnMap();
        added.attaches = ThingsOf(*setting);
        // The id is captured by value and looked up again in OnLoaded, since the vehicle may be
        // gone from vehicles_ by the time its model has loaded.
        added.loaded.Add(
            *this, [this, id = vehicle.id](VehicleStateController& model) { OnLoaded(id, model); });
    });
    if (!player.IsLocal()) return;
    VELNAR::Breadcrumb("[VehicleCreate] (" + vehicle.name + "," + vehicle.id + ")");
    ride.Add<UserOnBoard>([&](UserOnBoard& user) {
        user.setting = setting;
        user.vehicle = driven;
        user.getOff = [this] { OnClickCloseVehicle(); };
    });
}

std::vector<engine::Shared<WorldVehicleAttachObjectSetting>> Vehicles::ThingsOf(
    const WorldVehicleObjectSetting& setting) const {
    std::vector<engine::Shared<WorldVehicleAttachObjectSetting>> things;
    // Names that the table doesn't have are left out, so the list may be shorter than
    // setting.attaches.
    for (const std::string& name : setting.attaches) {
        if (auto thing = attaches_.Get(name)) things.push_back(thing);
    }
    return things;
}

void Vehicles::OnLoaded(const std::string& vehicleId, VehicleStateController& model) {
    auto found = vehicles_.find(vehicleId);
    if (found == vehicles_.end()) return;
    auto setting = settings_.Get(found->second.name);
    if (!setting) return;
    model.Init(vehicleId, setting->hornAssetKey);
    model.SetHeadLight(found->second.headlight);
    // The object must be set before ShowAll, because Show turns passengers away as long as it is
    // empty. The driver's ride is on record already, so ShowAll passes over it.
    found->second.object = model.Object();
    SeatDriver(found->second);
    ShowAll(found->second);
}

/// Once there is something to sit on.
void Vehicles::SeatDriver(const Vehicle& vehicle) {
    const std::string& driver = vehicle.passengers.front();
    PlayerInfo* player = WorldPlayerRegistry::Get(driver);
    auto ride = rides_.find(driver);
    if (!player || ride == rides_.end() || !ride->second.object) return;
    // Whoever has the mode is seated already, so a second call doesn't board the driver twice.
    if (ride->second.object->Get<AvatarMode>()) return;
    Board(*player, *settings_.Get(vehicle.name), *ride->second.object, "Vehicle_Idle");
}

// Show lets passengers through only when vehicle.object is set, and OnLoaded sets it from the
// controller's own object, so the model is used without a test.
void Vehicles::RideAlong(const PlayerInfo& player, const Vehicle& vehicle,
                         engine::SceneObject& ride) {
    auto setting = settings_.Get(vehicle.name);
    auto* model = vehicle.object->Get<VehicleStateController>();
    auto* area = model->GetArea(SeatOf(vehicle, player.userId));
    Board(player, *setting, ride, "Passenger");
    ride.Add<TakenPlace>([&](TakenPlace& seat) {
        seat.user = player.userId;
        // A seat without an area of its own falls back to the vehicle's object as a whole.
        seat.place = area ? area->Object() : model->Object();
        seat.exits = model->exitPoints;
        seat.ignoreShoesHeight = true;
        seat.area = area;
    });
    if (!player.IsLocal()) return;
    LeaveTrace("VehicleOn", vehicle.id, SeatOf(vehicle, player.userId));
    ride.Add<UserOnBoard>([&](UserOnBoard& user) {
        user.setting = setting;
        user.driver = vehicle.passengers.front();
        user.getOff = [this] { OnClickCloseVehicle(); };
    });
}

// Takes a user's ride off the screen but leaves the seat in vehicles_, so Show can bring it back.
// Extracting the entry first means that a second or nested call for the same user finds nothing
// and returns.
void Vehicles::EndRide(const std::string& user) {
    auto found = rides_.extract(user);
    if (!found) return;
    const Ride& ride = found.mapped();
    if (ride.seat == driversSeat) {
        // Nobody stays on what is gone.
        for (const auto& [other, theirs] : std::map(rides_)) {
            if (theirs.vehicleId == ride.vehicleId) EndRide(other);
        }
        auto vehicle = vehicles_.find(ride.vehicleId);
        // With the object reset, passengers who are still listed wait until OnLoaded has a new
        // model for them.
        if (vehicle != vehicles_.end()) vehicle->second.object = nullptr;
    } else if (Account::IsMe(user)) {
        LeaveTrace("VehicleOff", ride.vehicleId, ride.seat);
    }
    // This comes before the look at the player, who may have left the room while the ride object
    // is still there.
    if (ride.object) DestroyNow(*ride.object);
    PlayerInfo* player = WorldPlayerRegistry::Get(user);
    if (!player || !player->object) return;
    EndGesture(*player);
    auto* driven = player->Get<DrivenVehicle>();
    if (!driven) return;
    // The exit points belong to the model, so the driver has to be moved before DrivenVehicle is
    // destroyed. The effect then appears at the exit. Passengers have no DrivenVehicle and have
    // returned above.
    if (auto* model = driven->controller()) CharacterSeat::StandAtFree(*player, model->exitPoints);
    CharacterMovementBase::ShowEffect("Vehicle/FX_VE_CarSpawn_OUT", player->object->Position(),
                                      player->object->Rotation());
    DestroyNow(*driven);
}

// --- What drivers do -------------------------------------------------------------------------------

void Vehicles::OnHeadlight(const std::string& user, const qwpb::VehicleHeadlight& light) {
    auto found = vehicles_.find(light.vehicleid());
    if (found == vehicles_.end()) return;
    // The state is kept even if no model is there to show it, and OnLoaded applies it later.
    found->second.headlight = light.headlight();
    auto* driven = WorldPlayerRegistry::Get<DrivenVehicle>(user);
    bool isTheirs = driven && SeatOf(found->second, user) == driversSeat;
    // The user's own was switched at once.
    if (!isTheirs || Account::IsMe(user) || !driven->controller()) return;
    driven->controller()->SetHeadLight(light.headlight());
}

void Vehicles::ToggleHeadlight() {
    auto* driven = WorldPlayerRegistry::Local<DrivenVehicle>();
    const Vehicle* vehicle = Of(Account::id());
    if (!driven || !vehicle || !driven->controller()) return;
    bool& isOn = vehicles_[vehicle->id].headlight;
    isOn = !isOn;
    driven->controller()->SetHeadLight(isOn);
    World::HeadlightEvent::Send(isOn);
}

// Plays the action at once and then sends it. The handler in Listen skips the user's own actions,
// so they don't play twice. The horn has no limit here.
void Vehicles::Act(const std::string& action) {
    constexpr float rest = 2;
    auto* driven = WorldPlayerRegistry::Local<DrivenVehicle>();
    if (!driven) return;
    if (action == "boost") {
        if (!driven->TryBoost()) return;
        if (vehicleBoostCooldown) {
            vehicleBoostCooldown->ForceValue(driven->setting->boostDuration);
        }
    } else if (action == "action") {
        double now = engine::Time::Real();
        // An action at 10.0 blocks one at 11.5, since 11.5 < 12.0, while one at 12.0 goes through.
        // A press that is turned away doesn't prolong the wait.
        if (now < actedAt_ + double(rest)) return;
        actedAt_ = now;
        if (vehicleActionCooldown) vehicleActionCooldown->ForceValue(rest);
    }
    OnAction(Account::id(), action);
    World::VehicleActionEvent::Send(action);
}

void Vehicles::OnAction(const std::string& user, std::string_view action) {
    PlayerInfo* player = WorldPlayerRegistry::Get(user);
    auto* driven = player ? player->Get<DrivenVehicle>() : nullptr;
    auto* model = driven ? driven->controller() : nullptr;
    if (!model) return;
    if (action == "horn") {
        Play(*player, "Vehicle_Horn");
        // The gesture has been played by now, so a horn that is switched off or has no sound is
        // still seen.
        if (!World::WorldSetting::BgmListenEnabled() || model->hornAssetKey().empty()) return;
        VezeZurozu::Audio::SoundManager::instance().Play(model->hornAssetKey(),
                                                         player->object->Position());
    } else if (action == "boost") {
        Play(*player, "Boost");
        model->OnBoost();
    } else if (action == "action") {
        Play(*player, "Vehicle_Action");
        model->OnAction();
    }
}

// --- The user gets on and off ----------------------------------------------------------------------

void Vehicles::TryVehicle(const std::string& itemKey) {
    if (WorldFlags::Is(isOneToOne)) {
        return WorldToast::Show(TOAST_PRESET::NORMAL, "QW_Toast_Disable_UseItem_1on1Mode");
    }
    auto* pictures = Find<PictureMode>();
    if (pictures && pictures->IsOn() && pictures->View() == PictureMode::VIEW::SELF) {
        auto* film = engine::Scenes::First<VideoRecorderButton>();
        if (film && film->IsRecording()) {
            return WorldToast::Show(TOAST_PRESET::NORMAL, "QW_Toast_Unavailable");
        }
        pictures->Leave();
    }
    auto item = MasterData::Item::Get(itemKey);
    auto setting = item ? settings_.Get(item->resource) : nullptr;
    // FitsPlace comes before the user is made to get up: it reads the place from the seat, and a
    // refusal leaves the user sitting. It also shows the reason itself.
    if (!setting || !FitsPlace(*setting)) return;
    // Who sits gets up first.
    if (CharacterSeat::Of(Account::id())) World::SetActionObjectEvent::Send("");
    OnClickVehicleObject(setting->name);
}

// For somebody seated, the surroundings of the seat's exits count first, as that is where the user
// will stand.
MOVE_AREA Vehicles::PlaceOfUser() {
    auto* seat = CharacterSeat::Of(Account::id());
    auto area = seat ? AnimationOverrideArea::GetAreaByExitPoints(seat->exits, seat->exitToGround)
                     : std::nullopt;
    // The area is a mask with one bit per kind and is compared as a whole. A mask with both the
    // water and the snow bit matches neither line, and the movement component decides, as it does
    // when there is no mask.
    if (area == 1 << int(MOVE_AREA::WATER)) return MOVE_AREA::WATER;
    if (area == 1 << int(MOVE_AREA::SNOW)) return MOVE_AREA::SNOW;
    auto* user = WorldPlayerRegistry::Local<CharacterMovementBase>();
    return user ? user->MoveArea() : MOVE_AREA::GROUND;
}

bool Vehicles::FitsPlace(const WorldVehicleObjectSetting& setting) const {
    constexpr const char* notHere = "QW_Inventory_Exception_UnuseableMap";
    const char* refusal = nullptr;
    auto* decorations = Find<Decorations>();
    bool isGround = setting.category == CATEGORY::Ground;
    switch (PlaceOfUser()) {
        case MOVE_AREA::GROUND:
            if (!isGround) refusal = "QW_Toast_Water_Vehicle_Exception";
            break;
        case MOVE_AREA::WATER:
            if (setting.category != CATEGORY::Water) refusal = "QW_Toast_Ground_Vehicle_Exception";
            break;
        case MOVE_AREA::SNOW: refusal = notHere; break;
    }
    // Skates and the like are worn on the feet already.
    if (isGround && decorations && decorations->TriesShoes(Account::id())) refusal = notHere;
    if (refusal) WorldToast::Show(TOAST_PRESET::NORMAL, refusal, setting.LocalName());
    return !refusal;
}

void Vehicles::OnClickVehicleObject(const std::string& name) {
    // A click while the former request is still running is dropped, not queued.
    if (insisting_.Done()) insisting_ = Start(Insist(name));
}

/// It may have been paid for. That the room tells of it counts, not the answer. Each call waits for the end of the one
/// before, or two vehicles come.
engine::Routine Vehicles::Insist(std::string name) {
    // The name is taken by value because the routine goes on after the caller has returned. Only
    // lost calls are repeated; any other error ends the loop and is reported.
    constexpr int tries = 3;
    constexpr double patience = 2;
    engine::RpcStatus failure;
    auto isThere = [this, &name] {
        const Vehicle* vehicle = Of(Account::id());
        return vehicle && vehicle->name == name;
    };
    for (int i = 0; i < tries; ++i) {
        auto created = Static<World::RpcManager>::Instance()->CreateVehicle(name);
        // The wait ends with the answer or with the room's news of the vehicle, whichever is
        // first.
        co_await engine::While([&] { return created.Waiting() && !isThere(); });
        if (isThere()) co_return;
        auto answer = created.Take();
        if (answer) co_return;
        failure = VezeZurozu::Net::CallFailure(answer.Error());
        if (!VezeZurozu::Net::IsLost(failure)) break;
        // Say the first call is lost: the routine waits for the connection, then up to 2 seconds
        // for the vehicle. If the room tells of it in that time, no second request is sent.
        // Otherwise the next try begins, up to three in all.
        co_await engine::Until(VezeZurozu::Net::IsRoomConnected);
        // The room may tell of it only now.
        co_await engine::While([&, until = engine::Time::Real() + patience] {
            return !isThere() && engine::Time::Real() < until;
        });
        if (isThere()) co_return;
    }
    // The next one comes where the user is then.
    WorldVehicleObjectArea::Forget();
    OnRpcException()(failure, "CreateVehicle");
}

void Vehicles::OnClickVehicleGetOnObject(const std::string& vehicleId, int seat) {
    // Success needs no handler, since the seat is taken in OnGotOn when the room's event comes.
    World::GetOnVehicleEvent::Send(vehicleId, std::to_string(seat))
        .Then(*this, {}, [](const engine::RpcStatus& status, const std::string& rpc) {
            // The table of errors has no words for it.
            if (status.detail != ServerCodes::seatTaken) return OnRpcException()(status, rpc);
            WorldToast::Show(TOAST_PRESET::NORMAL, "QW_Toast_ActionObject_Using");
        });
}

void Vehicles::OnClickCloseVehicle() {
    const Vehicle* vehicle = Of(Account::id());
    auto setting = vehicle ? settings_.Get(vehicle->name) : nullptr;
    Start(AskToGetOff(setting ? setting->LocalName() : ""));
}

engine::Routine Vehicles::AskToGetOff(std::string name) {
    WorldSystemPopup::Content question{
        .title = "QW_ALERT_WAIT",
        .text = WorldLocalization::Get("QW_Popup_Vehicle_Exit", name),
        .confirm = "QW_COMMON_CONFIRM_OK",
        .cancel = "QW_COMMON_CONFIRM_CANCLE",
        .isCurrent = [this] { return Of(Account::id()) != nullptr; }};
    auto answer = WorldSystemPopup::Ask(question);
    co_await answer;
    if (!answer.isCanceled()) GetOff();
}

void Vehicles::GetOff() {
    // On success nothing is done here, because OnGotOff removes the user when the event arrives.
    World::GetOffVehicleEvent::Send().Then(
        *this, {}, [this](const engine::RpcStatus& status, const std::string& rpc) {
            // The server has ended the ride already.
            if (status.detail == ServerCodes::ridesNothing) return Remove(Account::id());
            // Only the answer was lost: the room has told of it.
            if (VezeZurozu::Net::IsLost(status) && !Of(Account::id())) return;
            OnRpcException()(status, rpc);
        });
}

}  // namespace QuveloWorld
