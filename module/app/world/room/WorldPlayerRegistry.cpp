/*
 * Keeps the players of the room in one global state that the static methods share. Add fills the
 * entry before it raises its event, and Remove raises its event before it erases, so listeners get
 * a filled entry both times. Lookups walk the list and compare accounts. The user's last play type
 * lies beside the list and therefore outlives the user's entry.
 */
#include "module/app/world/room/WorldPlayerRegistry.h"

#include <algorithm>
#include <memory>

#include "engine/base/Text.h"
#include "module/app/world-network/connection/Account.h"

namespace QuveloWorld {

namespace {

struct State {
    /// Their places stay while others come and go.
    std::vector<std::unique_ptr<PlayerInfo>> players;
    engine::Event<PlayerInfo&> added;
    engine::Event<PlayerInfo&> removed;
    PlayerInfo::PlayType lastLocal = qwcommonpb::RoomPlayType_Enum_Player;
};
engine::Global<State> state;

auto Find(std::string_view userId) {
    return std::ranges::find_if(state->players,
                                [&](const auto& player) { return player->userId == userId; });
}

}  // namespace

bool PlayerInfo::IsLocal() const { return VezeZurozu::Net::Account::IsMe(userId); }

bool PlayerInfo::Plays() const { return mode != qwcommonpb::RoomPlayType_Enum_Spectator; }

void PlayerInfo::SetObservingTarget(const std::string& target) {
    ObservingUserId = target;
    // An empty target ends the watching but leaves the last one known: after "a" and then "",
    // ObservingUserId is empty and LastObservedId is still "a".
    if (!target.empty()) LastObservedId = target;
}

bool PlayerInfo::IsObservingTarget(std::string_view target) const {
    // Without the first check an empty target would match while nobody is watched. Letter case is
    // ignored here, unlike in the registry's lookups.
    return !ObservingUserId.empty() &&
           engine::Text::Equal(ObservingUserId, target, engine::LetterCase::Any);
}

engine::Event<PlayerInfo&>& WorldPlayerRegistry::OnAddPlayer() { return state->added; }
engine::Event<PlayerInfo&>& WorldPlayerRegistry::OnRemovePlayer() { return state->removed; }

PlayerInfo& WorldPlayerRegistry::Add(const VezeZurozu::Net::RoomMember& member,
                                     engine::SceneObject& object) {
    // A known account keeps its entry, and with it its place in the order and whom it watches;
    // only the four fields below are overwritten.
    PlayerInfo* player = Get(member.id);
    if (!player) player = state->players.emplace_back(std::make_unique<PlayerInfo>()).get();
    player->userId = member.id;
    player->mode = member.mode;
    player->member = member;
    player->object = object;
    // Set before the event, so that a listener who asks for the last play type already gets the
    // new one.
    if (player->IsLocal()) state->lastLocal = member.mode;
    state->added.Raise(*player);
    return *player;
}

void WorldPlayerRegistry::Remove(const std::string& userId) {
    PlayerInfo* player = Get(userId);
    if (!player) return;
    state->removed.Raise(*player);
    // Searched again after the event, because a listener may have changed the list, and a position
    // found earlier would no longer hold.
    if (auto found = Find(userId); found != state->players.end()) state->players.erase(found);
}

PlayerInfo* WorldPlayerRegistry::Get(std::string_view userId) {
    auto found = Find(userId);
    return found == state->players.end() ? nullptr : found->get();
}

PlayerInfo* WorldPlayerRegistry::Local() { return Get(VezeZurozu::Net::Account::id()); }

std::vector<std::string> WorldPlayerRegistry::Ids() {
    std::vector<std::string> ids;
    for (const auto& player : state->players) ids.push_back(player->userId);
    return ids;
}

PlayerInfo::PlayType WorldPlayerRegistry::LastLocalPlayerPlayType() { return state->lastLocal; }

}  // namespace QuveloWorld
