/*
 * Keeps the set of players whose bodies are inside a zone, and tells of changes through one event
 * shared by all zones and through virtual calls to the derived area. Physics overlaps fill and
 * empty the set. A player added to or removed from the registry, or the zone being switched off,
 * takes users out without an exit. The set is changed before anybody is told, so listeners read
 * the new state.
 */
#include "module/app/world/area/WorldTriggerArea.h"

#include "engine/base/Record.h"
#include "engine/scene/Layer.h"
#include "engine/scene/Scenes.h"
#include "module/app/world-protocol/qw.pb.h"

ENGINE_ENUM(QuveloWorld::WorldTriggerArea::TARGET, CHARACTERS_ONLY, ALL)
ENGINE_COMPONENT(QuveloWorld::WorldTriggerArea, "QuveloWorld.WorldTriggerArea", acceptableTarget)

namespace QuveloWorld {

namespace {

engine::Global<engine::Event<WorldTriggerArea&>> usersChange;

/// Whose body the shape is; null for things and for those who watch.
PlayerInfo* PlayerOf(const engine::Collider& shape) {
    using enum engine::Collider::Kind;
    if (shape.kind != Capsule && shape.kind != Box) return nullptr;
    PlayerInfo* player = WorldPlayerRegistry::Get(shape.Object().name);
    // The name only finds a candidate: a thing that happens to bear an account's name isn't the
    // registered body.
    bool isBody = player && player->object.Get() == &shape.Object();
    // In a zone for `ALL`, the shape of a spectator therefore goes on like a thing, with a null
    // player.
    return isBody && player->mode != qwcommonpb::RoomPlayType_Enum_Spectator ? player : nullptr;
}

}  // namespace

engine::Event<WorldTriggerArea&>& WorldTriggerArea::OnUsersChange() { return *usersChange; }

WorldTriggerArea* WorldTriggerArea::Find(std::string_view name) {
    for (WorldTriggerArea* area : engine::Scenes::All<WorldTriggerArea>()) {
        if (area->Object().name == name) return area;
    }
    return nullptr;
}

void WorldTriggerArea::OnCreate() {
    Object().SetLayer(engine::Layer::Number("IgnoreRaycast"));
    if (Shape()) Shape()->trigger = true;
    // Whoever gets another body, to watch or to play, comes with it anew.
    for (auto* event :
         {&WorldPlayerRegistry::OnRemovePlayer(), &WorldPlayerRegistry::OnAddPlayer()}) {
        event->Add(*this, [this](PlayerInfo& player) { Forget(player.userId); });
    }
}

void WorldTriggerArea::Forget(const std::string& user) {
    if (users_.erase(user) == 0) return;
    OnUsersForgotten();
    usersChange->Raise(*this);
}

void WorldTriggerArea::OnDisable() {
    if (users_.empty()) return;
    users_.clear();
    OnUsersForgotten();
    usersChange->Raise(*this);
}

void WorldTriggerArea::OnOverlapBegin(engine::Collider& other) {
    // A script that goes by who is here may switch the zone off as it hears of somebody.
    auto isOff = [this] { return !Object().InScene(); };
    if (isOff()) return;
    PlayerInfo* player = PlayerOf(other);
    if (player) {
        // Who is in the set already isn't told again, for instance when a second shape of the same
        // body touches the zone.
        if (!users_.insert(player->userId).second) return;
        usersChange->Raise(*this);
        if (isOff()) return;
    }
    if (player || acceptableTarget == TARGET::ALL) OnTriggerAreaEnter(other, player);
}

void WorldTriggerArea::OnOverlapEnd(engine::Collider& other) {
    PlayerInfo* player = PlayerOf(other);
    if (player) {
        // Who was forgotten before, for instance because the body was replaced, gets no late exit.
        if (users_.erase(player->userId) == 0) return;
        usersChange->Raise(*this);
    }
    if (player || acceptableTarget == TARGET::ALL) OnTriggerAreaExit(other, player);
}

}  // namespace QuveloWorld
