/*
 * Moves the local user within a map when he taps or touches things placed there. The areas choose
 * a place, by chance or by a spawn point's key, and hand it to TakeUserTo, or they call
 * RespawnUser. Both go through OnceUp, which first gets a sitting user off his seat, so the move
 * may happen after the call has returned.
 */
#include "module/app/world/area/travel/TravelAreas.h"

#include "engine/base/Random.h"
#include "engine/base/Record.h"
#include "engine/scene/Scenes.h"
#include "engine/scene/Waits.h"
#include "module/app/room-common/RoomController.h"
#include "module/app/world-network/connection/Account.h"
#include "module/app/world/area/WorldObjectRegistry.h"
#include "module/app/world/area/seat/ActionObjects.h"
#include "module/app/world/area/travel/ISavePoints.h"
#include "module/app/world/camera/FrozenView.h"
#include "module/app/world/movement/CharacterMovementController.h"
#include "module/app/world/screen/WorldSystemPopup.h"

using namespace QuveloWorld;

ENGINE_COMPONENT(WorldLocalSpawnPoint, "QuveloWorld.WorldLocalSpawnPoint", key)
ENGINE_COMPONENT(WorldLocalSpawnedPortalArea, "QuveloWorld.WorldLocalSpawnedPortalArea",
                 localSpawnPointKey, popupLocalKey)
ENGINE_COMPONENT(WorldTeleportObjectArea, "QuveloWorld.WorldTeleportObjectArea", points,
                 teleportCustomLocalizeKey)
ENGINE_COMPONENT(WorldForceTeleportArea, "QuveloWorld.WorldForceTeleportArea", points, effectKey)
ENGINE_COMPONENT(WorldRespawnedArea, "QuveloWorld.WorldRespawnedArea", showEffect)

namespace QuveloWorld {

namespace {

/// The seat holds the user until the room says that he has got up.
void OnceUp(std::function<void(CharacterMovementController&)> go) {
    auto* user = WorldPlayerRegistry::Local<CharacterMovementController>();
    if (!user) return;
    auto* seats = VezeZurozu::Net::RoomController::Find<ActionObjects>();
    // Held by a Ref, since the watch below may outlast the seats; without them nobody sits.
    auto sits = [seats = engine::Ref<ActionObjects>(seats)] {
        return seats && !seats->PlaceOf(VezeZurozu::Net::Account::id()).empty();
    };
    if (!sits()) return go(*user);
    seats->Use("");
    // Runs OnceUp again rather than the move itself: the user is looked up afresh, and if he has
    // sat down anew he gets up first.
    engine::WatchOnce(*user, sits, std::logical_not(), [go = std::move(go)](bool) { OnceUp(go); });
}

}  // namespace

void TakeUserTo(engine::SceneObject* place, std::string_view effectOut, std::string_view effectIn) {
    if (!place) return;
    // The place is held by a Ref and the names are copied, because the caller's own may be gone by
    // the time a sitting user is up.
    OnceUp([place = engine::Ref(*place), out = std::string(effectOut),
            in = std::string(effectIn)](CharacterMovementController& user) {
        if (place) user.Teleport(place->Position(), place->Angles(), out, in);
    });
}

void RespawnUser(std::function<void(CharacterMovementController&)> arrived) {
    OnceUp([arrived = std::move(arrived)](CharacterMovementController& user) {
        user.Respawn(arrived);
    });
}

engine::SceneObject* AnyOf(const Places& places) {
    // Places whose object is gone take no part: of three with one gone, one of two is drawn.
    Places present;
    std::ranges::copy_if(places, std::back_inserter(present),
                         [](const auto& place) { return bool(place); });
    if (present.empty()) return nullptr;
    return present[size_t(engine::Random::Range(0, int(present.size())))].Get();
}

engine::SceneObject* WorldLocalSpawnPoint::Find(std::string_view key) {
    Places fitting;
    for (WorldLocalSpawnPoint* point : engine::Scenes::All<WorldLocalSpawnPoint>()) {
        if (point->key == key) fitting.emplace_back(point->Object());
    }
    // With the keys "here", "" and "", an empty key draws one of the last two, while "here" gives
    // the first point.
    return key.empty() || fitting.empty() ? AnyOf(fitting) : fitting.back().Get();
}

void WorldLocalSpawnedPortalArea::OnClick() {
    // Further taps are ignored while the question is open.
    if (travel_.Done()) travel_ = Start(Travel());
}
engine::Routine WorldLocalSpawnedPortalArea::Travel() {
    WorldSystemPopup::Content question{
        .text = popupLocalKey, .confirm = "COMMON_CONFIRM_OK", .cancel = "COMMON_CONFIRM_CANCLE"};
    bool agrees = co_await WorldSystemPopup::Ask(question);
    // Looked up after the answer, as points may have come or gone while the question was open.
    engine::SceneObject* place = WorldLocalSpawnPoint::Find(localSpawnPointKey);
    if (!agrees || !place) co_return;
    // The portal shows both.
    auto show = [this](const char* effect) {
        CharacterMovementBase::ShowEffect(effect, Object().Position(), Object().Rotation());
    };
    show("FX_Spawn_Ride_Out");
    // Without effects of its own, or they would be seen at the user as well as at the portal.
    TakeUserTo(place, "", "");
    show("FX_Spawn_Ride_In");
}

void WorldTeleportObjectArea::OnCreate() {
    WorldObjectArea::OnCreate();
    WorldObjectRegistry<WorldTeleportObjectArea>::Add(Object().Path(), *this);
}

void WorldTeleportObjectArea::OnClick() {
    // Goes by the length of the list: if points are listed but all their objects are gone, AnyOf
    // gives null and nothing happens.
    if (!IsSavePoint()) return TakeUserTo(AnyOf(points));
    if (auto* saved = VezeZurozu::Net::RoomController::Find<ISavePoints>()) {
        saved->OnTeleportToSavePoint(teleportCustomLocalizeKey);
    }
}

void WorldForceTeleportArea::OnTriggerAreaEnter(engine::Collider& /*other*/, PlayerInfo* player) {
    // Another player who touches it is not moved here.
    if (player && player->IsLocal()) TakeUserTo(AnyOf(points), effectKey, effectKey);
}

void WorldRespawnedArea::OnTriggerAreaEnter(engine::Collider& other, PlayerInfo* player) {
    if (!player) return;
    if (showEffect) {
        CharacterMovementBase::ShowEffect("FX_GC_Hit_C", other.Object().Position(),
                                          other.Object().Rotation());
    }
    // The effect is for any player, the rest for the local user alone. The controller is tested
    // before the view freezes, since without it no respawn would follow.
    if (!player->IsLocal() || !player->Get<CharacterMovementController>()) return;
    FrozenView::Show();
    RespawnUser();
}

}  // namespace QuveloWorld
