/*
 * Decides which save point counts and which dead zone catches a fall. Both kinds of area enter a
 * registry when they are created. Touching a save point activates it if it outranks the present
 * one, and switches on the dead zone of the touched point's priority. That zone hands the local
 * user to the respawn of `JumpGame`. Whether save points are on at all is asked of the tower at
 * each touch.
 */
#include "module/app/world/activity/jump-tower/JumpGameSavePoints.h"

#include <algorithm>

#include "engine/base/Record.h"
#include "module/app/world/activity/jump-tower/JumpGame.h"
#include "module/app/world/activity/jump-tower/JumpTower.h"
#include "module/app/world/area/WorldObjectRegistry.h"

ENGINE_COMPONENT(QuveloWorld::Game::JumpGameDeadZoneArea, "QuveloWorld.Game.JumpGameDeadZoneArea",
                 priority)
ENGINE_COMPONENT(QuveloWorld::Game::JumpGameSaveObjectArea,
                 "QuveloWorld.Game.JumpGameSaveObjectArea", point, activeEffect, priority)

namespace QuveloWorld::Game {

namespace {

using DeadZones = WorldObjectRegistry<JumpGameDeadZoneArea>;
using SavePoints = WorldObjectRegistry<JumpGameSaveObjectArea>;

// Made from the reference's id, since zones of different levels share their priorities.
std::string KeyOf(const engine::Component& area) { return std::to_string(engine::Ref(area).Id()); }

bool HasSavePoints() {
    auto* tower = RoomController::Find<JumpTower>();
    return tower && tower->IsSavePointOn();
}

}  // namespace

// --- Dead zones ------------------------------------------------------------------------------------

void JumpGameDeadZoneArea::OnCreate() { DeadZones::Add(KeyOf(*this), *this); }
void JumpGameDeadZoneArea::OnStart() {
    // The registry may have switched this zone on before its start, which mustn't undo that.
    if (!isDecided_) SetActive(false);
}

void JumpGameDeadZoneArea::SetActive(bool active) {
    isDecided_ = true;
    Object().SetActive(active);
}

void JumpGameDeadZoneArea::OnContactBegin(engine::Collider& other) {
    PlayerInfo* user = WorldPlayerRegistry::Local();
    // Another player, or another kind of collider on the user's own object, causes no respawn.
    bool isUser = user && user->object.Get() == &other.Object() &&
                  other.kind == engine::Collider::Kind::Capsule;
    auto* game = RoomController::Find<JumpGame>();
    if (isUser && game) game->JumpGameLocalRespawn(user->userId);
}

void JumpGameDeadZoneAreaRegistry::SetActive(int32_t priority) {
    // All zones go off first, so without a match none stays on.
    Init();
    // Each level has its own of the same priorities, and only one level is there.
    auto isMeant = [priority](const JumpGameDeadZoneArea* zone) {
        const engine::SceneObject* level = zone->Object().Parent();
        // The parent is asked because the zone itself has just been switched off. A zone without a
        // parent counts as being there.
        return zone->priority == priority && (!level || level->InScene());
    };
    auto all = DeadZones::All();
    auto found = std::ranges::find_if(all, isMeant);
    if (found != all.end()) (*found)->SetActive(true);
}

void JumpGameDeadZoneAreaRegistry::Init() {
    for (JumpGameDeadZoneArea* zone : DeadZones::All()) zone->SetActive(false);
}

// --- Save points -----------------------------------------------------------------------------------

void JumpGameSaveObjectArea::OnCreate() {
    WorldTriggerArea::OnCreate();
    SavePoints::Add(KeyOf(*this), *this);
}

void JumpGameSaveObjectArea::OnStart() {
    SetActive(false);
    // Without save points the whole object goes, not only its effect.
    SetEnabled(HasSavePoints());
}

void JumpGameSaveObjectArea::SetActive(bool active) {
    isActivated_ = active;
    if (activeEffect) activeEffect->SetActive(active);
}

void JumpGameSaveObjectArea::SetEnabled(bool enabled) {
    // Otherwise `GetActivated` would still find a point that is switched off, and it would keep
    // outranking lower ones.
    if (!enabled) SetActive(false);
    Object().SetActive(enabled);
}

void JumpGameSaveObjectArea::OnTriggerAreaEnter(engine::Collider& /*other*/, PlayerInfo* player) {
    if (!player || !player->IsLocal() || !HasSavePoints()) return;
    JumpGameSaveObjectArea* now = JumpGameSaveObjectAreaRegistry::GetActivated();
    // Going back loses nothing: with 3 activated, touching 2 leaves 3 as the save point, while
    // touching 4 puts out 3 and activates 4. An equal priority changes nothing either.
    if (!now || priority > now->priority) {
        if (now) now->SetActive(false);
        SetActive(true);
    }
    // Who goes back to an earlier one falls onto what lies below that.
    JumpGameDeadZoneAreaRegistry::SetActive(priority);
}

void JumpGameSaveObjectAreaRegistry::SetEnable(bool enabled) {
    for (JumpGameSaveObjectArea* point : SavePoints::All()) point->SetEnabled(enabled);
}

JumpGameSaveObjectArea* JumpGameSaveObjectAreaRegistry::GetActivated() {
    auto all = SavePoints::All();
    // Takes the first that it finds; a touch puts out the old point before it activates the new
    // one, so that there aren't two.
    auto found = std::ranges::find_if(all, &JumpGameSaveObjectArea::IsActivated);
    return found == all.end() ? nullptr : *found;
}

void JumpGameSaveObjectAreaRegistry::Init() {
    // Only forgets the progress. Unlike `SetEnable(false)` it leaves the objects as they are, so
    // an enabled point can be activated again.
    for (JumpGameSaveObjectArea* point : SavePoints::All()) point->SetActive(false);
}

}  // namespace QuveloWorld::Game
