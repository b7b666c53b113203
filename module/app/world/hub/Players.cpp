#include "module/app/world/hub/Players.h"

#include "engine/base/Record.h"
#include "module/app/world-network/connection/Account.h"
#include "module/app/world-network/events/MemberEvents.h"

ENGINE_COMPONENT(QuveloWorld::Players, "QuveloWorld.Players", detailUpdater)

namespace QuveloWorld {

void Players::Init() {
    detailUpdater->built.Add(*this, [this](engine::SceneObject& object) { OnBuilt(object); });
    if (!Dispatcher()) return;
    Channel<World::PlayerEvent>()->handler.Add(
        *this, [this](const std::string&, const RoomMember* member, double, bool isLast) {
            if (member) OnListed(*member);
            if (isLast) OnListEnd();
        });
    Channel<World::EnterEvent>()->handler.Add(
        *this, [this](const RoomMember& member, double) { Come(member); });
    Channel<World::ExitEvent>()->handler.Add(
        *this, [this](const std::string& userId, int) { Leave(userId); });
}

void Players::OnMapLoaded() {
    hasMap_ = true;
    detailUpdater->Refresh();
}

void Players::Come(const RoomMember& member) {
    PlayerInfo* player = WorldPlayerRegistry::Get(member.id);
    if (player && player->object) {
        Reset(*player);
        player->member = member;
        Room().Tell(&PlayerFeature::OnPlayer, *player);
        return OnBuilt(*player->object);
    }
    DetailUpdaterBase::Player wanted{member.id, member.metadata.value_or(Quvelo::QuveloMetadata()),
                                     member.position, member.rotation};
    auto* object = detailUpdater->CreateContainer(wanted, Room().streamDispatcher.Get());
    if (!object) return;
    Room().Tell(&PlayerFeature::OnPlayer, WorldPlayerRegistry::Add(member, *object));
    if (hasMap_) detailUpdater->Refresh();
}

void Players::OnBuilt(engine::SceneObject& object) const {
    PlayerInfo* player = WorldPlayerRegistry::Get(object.name);
    if (player) Room().Tell(&PlayerFeature::OnAvatar, *player);
}

void Players::Reset(PlayerInfo& player) const {
    Room().Tell(&PlayerFeature::OnPlayerReset, player);
}

void Players::Leave(const std::string& userId) {
    PlayerInfo* player = WorldPlayerRegistry::Get(userId);
    if (!player) return;
    Reset(*player);
    WorldPlayerRegistry::Remove(userId);
    detailUpdater->Unregister(userId);
}

// --- The list of a room that was entered -----------------------------------------------------------

void Players::OnListed(const RoomMember& member) {
    listed_.insert(member.id);
    Come(member);
}

void Players::OnListEnd() {
    std::set<std::string> listed = std::exchange(listed_, {});
    if (!std::exchange(hadList_, true)) return;
    for (const std::string& userId : WorldPlayerRegistry::Ids()) {
        if (!listed.contains(userId) && !Account::IsMe(userId)) Leave(userId);
    }
    Room().Tell(&WorldFeature::OnRoomReentered);
}

void Players::Term() {
    for (const std::string& userId : WorldPlayerRegistry::Ids()) {
        if (!Account::IsMe(userId)) Leave(userId);
    }
    Leave(Account::id());
    detailUpdater->Clear();
}

}  // namespace QuveloWorld
