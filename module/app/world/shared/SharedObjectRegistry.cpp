/*
 * Remembers the last state of each object that the room shares and passes changes to its one
 * handler. Single changes and the room's full list both go through Take; the full list also makes
 * the registry forget what it doesn't contain. An entry can hold a handler without a state or a
 * state without a handler, so it doesn't matter which comes first.
 */
#include "module/app/world/shared/SharedObjectRegistry.h"

#include <algorithm>
#include <cmath>
#include <set>

#include "engine/base/Record.h"
#include "module/app/state/StringParams.h"
#include "module/app/world-network/connection/Account.h"
#include "module/app/world-network/dispatch/WorldStreamDispatcher.h"
#include "module/app/world-network/events/ObjectEvents.h"
#include "module/app/world/room/QuestCheck.h"

ENGINE_COMPONENT(QuveloWorld::SharedObjectRegistry, "QuveloWorld.SharedObjectRegistry")

namespace QuveloWorld {

namespace {

/// Quests ask what the user has switched and opened.
void CheckSwitch(std::string_view id, const std::string& state) {
    // "WorldSwitchObjectArea:/Map/Lamp" in state "off" is checked as "Lamp|off": the type ends at
    // the colon, the name is what follows the last slash or colon.
    std::string_view type = id.substr(0, id.find(':'));
    if (type != "WorldSwitchObjectArea" && type != "WorldDoorObjectArea") return;
    std::string name(id.substr(id.find_last_of(":/") + 1));
    CheckQuests("checkobjectcondition", StringParams::Create('|', name, state));
}

}  // namespace

std::string SharedObjectRegistry::CreateId(std::string_view type, std::string_view id) {
    return StringParams::Create(':', std::string(type), std::string(id));
}

float SharedObjectRegistry::SecondsLeft(const SharedState& state) {
    auto* registry = RoomController::Find<SharedObjectRegistry>();
    if (state.until <= 0 || !registry || !registry->Dispatcher()) return 0;
    // With until at 100 and the clock at 97.5 this is 2.5; once the time has passed it stays 0.
    return float(std::max(0.0, state.until - registry->Dispatcher()->serverTime().Now()));
}

void SharedObjectRegistry::SetHandler(const engine::Tracked& owner, const std::string& objectId,
                                      Handler handler) {
    Entry& entry = objects_[objectId];
    entry.owner = owner;
    entry.handler = handler;
    SharedState now = entry.now;
    now.isOld = true;
    // Calls the parameter and not the entry's copy: a handler that sets another one here would
    // otherwise be replaced while it runs.
    if (entry.isKnown) handler(now);
}

void SharedObjectRegistry::Init() {
    if (!Dispatcher()) return;
    Channel<World::SetSharedObjectEvent>()->handler.Add(
        *this, [this](const std::string& sender, const qwcommonpb::SharedObject* object) {
            if (object) Take(*object, sender, false);
        });
    Channel<World::RoomInfoEvent>()->handler.Add(*this, [this](const qwcommonpb::RoomInfo* room) {
        if (room) TakeAll(*room);
    });
}

void SharedObjectRegistry::TakeAll(const qwcommonpb::RoomInfo& room) {
    double now = Dispatcher()->serverTime().Now();
    // A copy, because a timed object whose time is over is changed first: "on" with "off" to
    // follow is taken as "off", without a time.
    for (qwcommonpb::SharedObject object : room.sharedobject()) {
        bool isTimed = object.type() == qwcommonpb::WO_TimeLimitObject;
        if (isTimed && object.expiretime() < now) {
            object.set_objectstate(object.nextobjectstate());
            object.set_expiretime(0);
        }
        Take(object, object.userid(), true);
    }
    std::set<std::string_view> listed;
    for (const auto& object : room.sharedobject()) listed.insert(object.objectid());
    // Entries are emptied and not erased, so their handlers stay for a later state. Handlers may
    // add entries meanwhile, which a map's iterators survive.
    for (auto& [id, entry] : objects_) {
        if (entry.isKnown && !listed.contains(id)) Forget(entry);
    }
}

void SharedObjectRegistry::Forget(Entry& entry) {
    // Emptied before the handler runs, as it may answer at once by sending its value again.
    entry.now = {};
    entry.isKnown = false;
    auto handler = entry.owner ? entry.handler : nullptr;
    if (handler) handler({.isOld = true, .isForgotten = true});
}

void SharedObjectRegistry::Take(const qwcommonpb::SharedObject& object, const std::string& sender,
                                bool isOld) {
    const std::string& id = object.objectid();
    // Ids are a type and a name with one colon between; "T" and "T:b:c" are dropped.
    if (std::ranges::count(id, ':') != 1) return;
    bool isTimed = object.type() == qwcommonpb::WO_TimeLimitObject;
    // As many as the room keeps: anybody there may invent names.
    constexpr size_t mostObjects = 10'000;
    // Entries made by SetHandler count too, but an id that is already in the map gets through even
    // when it is full.
    if (objects_.size() >= mostObjects && !objects_.contains(id)) return;
    Entry& entry = objects_[id];
    SharedState state{object.objectstate(), sender, isTimed ? object.expiretime() : 0, isOld};
    // After a broken connection the room tells everything again.
    bool isSame = entry.isKnown && entry.now.state == state.state && entry.now.until == state.until;
    entry.now = state;
    entry.isKnown = true;
    // Only a repeat from the full list is silent; a live event is passed on even if the state is
    // the same.
    if (isOld && isSame) return;
    auto handler = entry.owner ? entry.handler : nullptr;  // it may set another one
    if (handler) handler(state);
    // Only what the user does now counts for quests, not what a list tells again.
    if (!isOld && Account::IsMe(sender)) CheckSwitch(id, state.state);
}

}  // namespace QuveloWorld
