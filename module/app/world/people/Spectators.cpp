/*
 * Decides what a user sees who is in the room but doesn't play: another player, or a flight with
 * the drone. Both ways end in SetObservation, which keeps observation_ and the world flags in
 * step, while the id of the one watched is kept in the local player's info. Watching begins once
 * the map is loaded and the user is known not to play, whichever comes last. When the one watched
 * is lost, another is drawn at random, and the drone is what remains if there is none.
 * ObservationSwitch only reads the flags and the target, and sets the buttons by them.
 */
#include "module/app/world/people/Spectators.h"

#include <algorithm>

#include "engine/base/Enum.h"
#include "engine/base/Random.h"
#include "engine/base/Record.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.Common/text/Strings.h"
#include "module/QUVELO.Common/text/WorldLocalization.h"
#include "module/app/room-common/Extensions.h"
#include "module/app/room-common/IRoomUsers.h"
#include "module/app/state/WorldFlags.h"
#include "module/app/world-protocol/common.pb.h"
#include "module/app/world/camera/ThirdPersonCamera.h"
#include "module/app/world/camera/WorldCamera.h"
#include "module/app/world/people/ObserverController.h"
#include "module/app/world/people/WorldObservationDescriptionPopup.h"
#include "module/app/world/people/WorldUserProfilePopup.h"
#include "module/app/world/room/IMapLoader.h"
#include "module/app/world/screen/WorldButtonBind.h"
#include "module/app/world/screen/WorldPopupUIController.h"

ENGINE_ENUM(QuveloWorld::Spectators::OBSERVATION, UNSET, NONE, PLAYER, DRONE)
ENGINE_COMPONENT(QuveloWorld::Spectators, "QuveloWorld.Spectators")
ENGINE_COMPONENT(QuveloWorld::ObservationSwitch, "QuveloWorld.ObservationSwitch", targetMovement,
                 thumbQuvelo, freeMovement, toggle, drone, player)

namespace QuveloWorld {

using engine::Vector3;
constexpr auto players = qwcommonpb::RoomPlayType_Enum_Player;

void Spectators::Init() {
    WorldButtonBind::Pressed("ObserveNext").Add(*this, [this] { OnClickObserveNext(); });
    WorldButtonBind::Pressed("ObservePrev").Add(*this, [this] { OnClickObservePrev(); });
    WorldButtonBind::Pressed("ObserveToggle").Add(*this, [this] { OnClickObserveToggle(); });
    WorldButtonBind::Pressed("DroneShow").Add(*this, [] {
        ObserverController::SetShowDrone(!ObserverController::IsShowDrone());
    });
    // If the user himself is removed, all watching ends. For others OnLost is called without
    // telling the view mode.
    WorldPlayerRegistry::OnRemovePlayer().Add(*this, [this](PlayerInfo& player) {
        if (player.IsLocal()) return SetObservation(OBSERVATION::NONE);
        OnLost(player.userId, false);
    });
}

ObserverController* Spectators::Observer() {
    return WorldPlayerRegistry::Local<ObserverController>();
}

std::string Spectators::Target() {
    PlayerInfo* user = WorldPlayerRegistry::Local();
    return user ? user->ObservingUserId : "";
}

// --- The room --------------------------------------------------------------------------------------

void Spectators::OnMapLoaded() {
    // Kept for OnPlayer: if the user turns out to be a spectator only after the map is there,
    // watching starts from that call instead.
    hasMap_ = true;
    PlayerInfo* user = WorldPlayerRegistry::Local();
    if (user && !user->Plays()) BeginWatching();
}

void Spectators::OnPlayer(PlayerInfo& player) {
    if (player.IsLocal()) {
        if (player.Plays()) {
            // The target is emptied first, so nobody is still named as watched when the flags
            // change to NONE.
            player.SetObservingTarget("");
            SetObservation(OBSERVATION::NONE);
        } else if (hasMap_) {
            BeginWatching();
        }
    } else if (observation_ == OBSERVATION::PLAYER && player.userId == Target()) {
        // Told of anew, or watches from now on, too.
        if (!TryObservePlayer(player.userId)) OnLost(player.userId, true);
    }
}

// Tries the one watched last, then the room's owner, then anybody, and stops at the first that
// works. Only when all fail does the drone fly. UNSET means that no observation was ever set, so
// such a user starts from the spawn point, others from where the camera is.
void Spectators::BeginWatching() {
    PlayerInfo* user = WorldPlayerRegistry::Local();
    if (TryObservePlayer(user->LastObservedId) || TryObserveOwner() || TryObserveRandomPlayer())
        return;
    // Who has played sees what he saw.
    if (observation_ != OBSERVATION::UNSET) {
        PlayDrone();
    } else {
        FlyFromSpawnPoint();
    }
    TellView(qwcommonpb::DroneAuto);
}

// The drone flies from the camera's place at once and is moved when the spawn point is found.
void Spectators::FlyFromSpawnPoint() {
    auto* map = Find<IWorldMap>();
    PlayDrone();
    if (!map || !map->mapLoader()) return;
    map->mapLoader()->FindSpawnPoint().Then(*this, [this](const auto& point) {
        constexpr float eyes = 1.4F;
        // The answer may come after the user has turned to a player or begun to play, and must not
        // pull him back to the drone then. The height of the eyes is added to the point: one at
        // height 2 gives a flight from 3.4.
        if (point && observation_ == OBSERVATION::DRONE)
            FlyFrom(point->position + Vector3(0, eyes, 0), point->angles);
    });
}

// Does nothing unless this very user is being watched. He is passed on as the one to leave out, so
// the random choice can't fall on him again.
void Spectators::OnLost(const std::string& user, bool tells) {
    if (observation_ != OBSERVATION::PLAYER || user != Target()) return;
    if (TryObserveRandomPlayer(user)) return;
    PlayDrone();
    if (tells) TellView(qwcommonpb::DroneAuto);
}

void Spectators::TellView(int32_t view) const {
    if (auto* camera = Find<WorldCamera>()) camera->SendChangeViewMode(view);
}

// --- Watching somebody -----------------------------------------------------------------------------

bool Spectators::TryObservePlayer(const std::string& user) {
    // All conditions are checked before anything changes, so a false leaves the present view as it
    // was. Callers rely on that when they try one after another.
    PlayerInfo* player = WorldPlayerRegistry::Get(user);
    ObserverController* observer = Observer();
    if (!player || !player->object || !player->Plays() || player->IsLocal() || !observer)
        return false;
    observer->Follow(*player->object);
    WorldPlayerRegistry::Local()->SetObservingTarget(user);
    Describe("QW_Alert_Observate_Player", GetUserName(user));
    // Read before SetObservation overwrites it. Only a change from the drone is told as
    // Participant, not a step from one player to the next.
    bool hasFlown = observation_ == OBSERVATION::DRONE;
    SetObservation(OBSERVATION::PLAYER);
    if (hasFlown) TellView(qwcommonpb::Participant);
    return true;
}

bool Spectators::TryObserveOwner() {
    auto* users = Find<IRoomUsers>();
    if (!users) return false;
    // The test itself starts the watching: any_of stops at the first owner who could be followed,
    // and goes on if that failed.
    return std::ranges::any_of(users->Users(players), [&](const std::string& id) {
        const WorldRoomUser* user = users->GetRoomUser(id);
        return user && user->isOwner && TryObservePlayer(id);
    });
}

bool Spectators::TryObserveRandomPlayer(const std::string& besides) {
    std::vector<std::string> others = WorldPlayerRegistry::Ids();
    // Leaves only others who play. There is one draw, and its result is that of TryObservePlayer
    // for the one drawn.
    std::erase_if(others, [&besides](const std::string& id) {
        PlayerInfo* player = WorldPlayerRegistry::Get(id);
        return id == besides || player->IsLocal() || !player->Plays();
    });
    return !others.empty() &&
           TryObservePlayer(others[size_t(engine::Random::Range(0, int(others.size())))]);
}

/// To the next one who can be watched, in the order of the room's list.
void Spectators::Step(int way) {
    auto* users = Find<IRoomUsers>();
    if (!users || WorldFlags::Is(isObservationNone)) return;
    const std::vector<std::string>& ids = users->Users(players);
    auto count = int(ids.size());
    auto now = std::ranges::find(ids, Target());
    // If the target isn't in the list, as while the drone flies, the start lies just outside it.
    // With three ids, forward goes from -1 to 0, and backward from 3 to 2.
    int place = now != ids.end() ? int(now - ids.begin()) : way > 0 ? -1 : count;
    for (int i = 0; i < count; ++i) {
        // Adding count keeps the sum from going below zero: from place 0 of three, one back is (0
        // - 1 + 3) % 3 = 2. The loop tries each place once at most.
        place = (place + way + count) % count;
        const std::string& id = ids[size_t(place)];
        // Coming round to the present target means that no one else could be watched, so he stays.
        if (id == Target() || TryObservePlayer(id)) return;
    }
}

// Works only between player and drone; while the user plays, or before anything is set, a press
// does nothing. The flight is told as manual here, as the user chose it, where the fallbacks tell
// DroneAuto.
void Spectators::OnClickObserveToggle() {
    if (observation_ == OBSERVATION::PLAYER) {
        PlayDrone();
        TellView(qwcommonpb::DroneManual);
    } else if (observation_ == OBSERVATION::DRONE) {
        // The flight has emptied the target, so the way back goes by the id watched last, and to a
        // random player if that one can't be followed.
        if (!TryObservePlayer(WorldPlayerRegistry::Local()->LastObservedId))
            TryObserveRandomPlayer();
    }
}

// --- The drone -------------------------------------------------------------------------------------

void Spectators::PlayDrone() {
    // Starts from the third person camera, or from the observer's own object if there is no such
    // camera. With neither, nothing changes.
    auto* camera = ThirdPersonCamera::instance();
    ObserverController* observer = Observer();
    const engine::SceneObject* from = camera     ? &camera->Object()
                                      : observer ? &observer->Object()
                                                 : nullptr;
    if (from) FlyFrom(from->Position(), from->Angles());
}

// May be called again in mid-flight to move the drone; SetObservation then finds nothing new and
// leaves the open panels alone.
void Spectators::FlyFrom(Vector3 position, Vector3 angles) {
    ObserverController* observer = Observer();
    if (!observer) return;
    observer->PlayDrone(position, angles);
    WorldPlayerRegistry::Local()->SetObservingTarget("");
    Describe("QW_Alert_Observate_Drone");
    SetObservation(OBSERVATION::DRONE);
}

// --- What is seen of it ----------------------------------------------------------------------------

void Spectators::SetObservation(OBSERVATION observation) {
    // Everything below runs only on a real change. Going from one player to another stays PLAYER,
    // so it closes no panels; the first NONE after UNSET does count as a change and sets the
    // flags.
    if (std::exchange(observation_, observation) == observation) return;
    WorldFlags::Set(isObservationNone, observation == OBSERVATION::NONE);
    WorldFlags::Set(isObservationPlayer, observation == OBSERVATION::PLAYER);
    WorldFlags::Set(isObservationDrone, observation == OBSERVATION::DRONE);
    WorldBasePopup::CloseActive<WorldUserProfilePopup>();
    WorldPopupUIController::ClosePanels();
    if (observation == OBSERVATION::NONE)
        WorldBasePopup::CloseActive<WorldObservationDescriptionPopup>();
}

// Uses the popup that is already open, if any, so that quick changes replace the text and don't
// pile up popups.
void Spectators::Describe(std::string_view key, const std::string& name) {
    auto* popup = WorldBasePopup::FindActive<WorldObservationDescriptionPopup>();
    if (!popup) {
        popup = WorldBasePopup::Create<WorldObservationDescriptionPopup>(
            WorldBasePopup::LAYER::CONTENTS);
    }
    if (!popup) return;
    popup->SetDescription(MasterData::WorldLocalization::Get(key, name));
    popup->Open();
}

void ObservationSwitch::OnCreate() {
    // The toggle shows where a press leads, not what is on: the drone while a player is watched, a
    // player otherwise.
    engine::Watch(
        *this, [] { return WorldFlags::Is(isObservationPlayer); },
        [this](bool isWatching) {
            for (const auto& each : targetMovement) each->SetActive(isWatching);
            freeMovement->SetActive(!isWatching);
            toggle->texture = isWatching ? drone : player;
        });
    // Watched apart from the flag, because a step from one player to the next changes the target
    // while the flag stays true.
    engine::Watch(*this, &Spectators::Target, [this](const std::string&) { ShowFace(); });
}

void ObservationSwitch::ShowFace() const {
    auto* users = VezeZurozu::Net::RoomController::Find<IRoomUsers>();
    const WorldRoomUser* watched = users ? users->GetRoomUser(Spectators::Target()) : nullptr;
    VezeZurozu::Net::Extensions::ShowPictureOf(*thumbQuvelo, watched ? watched->thumbnail : "");
}

}  // namespace QuveloWorld
