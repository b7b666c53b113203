/*
 * Keeps the party's players in one global list and raises an event when somebody is added or about
 * to be removed. Lookups scan that list, and pointers to entries hold until the player is removed,
 * since each entry has its own allocation. A newcomer gets a place on arrival; later changes of
 * place wait for `TakePlaces`.
 */
#include "module/app/party/hub/PartyGamePlayerRegistry.h"

#include <algorithm>
#include <memory>
#include <set>

#include "engine/base/Text.h"
#include "module/QUVELO.Common/base/Debug.h"
#include "module/app/party/game/PartyGameBase.h"
#include "module/app/world-network/connection/Account.h"

namespace QuveloParty {

using VezeZurozu::Net::Debug;

namespace {

struct State {
    /// Their places stay while others come and go.
    std::vector<std::unique_ptr<PlayerInfo>> players;
    // Grows until `Clear`: a player who leaves does not take the mark away.
    std::set<int> takenSlots;
    engine::Event<PlayerInfo&> added;
    engine::Event<PlayerInfo&> bound;
    engine::Event<PlayerInfo&> removed;
};
engine::Global<State> state;

template <typename Test>
PlayerInfo* First(Test test) {
    auto found =
        std::ranges::find_if(state->players, [&](const auto& player) { return test(*player); });
    return found == state->players.end() ? nullptr : found->get();
}

// Leaves `slotNo` alone when the room's slot is out of range or taken by another. The user is the
// exception: if ann holds place 1 and the user is given 1, the user gets it and ann drops to
// `NoPlace`.
void TakePlace(PlayerInfo& player) {
    const int place = player.member.slot;
    if (place < 0 || place >= PartyGameBase::MAX_USER_COUNT) return;
    PlayerInfo* other = PartyGamePlayerRegistry::Find(place);
    if (other && !player.IsLocal()) return;
    if (other) other->slotNo = PlayerInfo::NoPlace;
    player.slotNo = place;
    state->takenSlots.insert(place);
}

}  // namespace

bool PlayerInfo::IsLocal() const { return VezeZurozu::Net::Account::IsMe(userId); }

engine::Event<PlayerInfo&>& PartyGamePlayerRegistry::OnAddPlayer() { return state->added; }
engine::Event<PlayerInfo&>& PartyGamePlayerRegistry::OnBindQuvelo() { return state->bound; }
engine::Event<PlayerInfo&>& PartyGamePlayerRegistry::OnRemovePlayer() { return state->removed; }

PlayerInfo& PartyGamePlayerRegistry::Add(const VezeZurozu::Net::RoomMember& member,
                                         QuveloLoadingContainer& container) {
    Debug::Log("PartyGamePlayerRegistry.Add UserID " + member.id);
    PlayerInfo* player = Get(member.id);
    const bool isNew = !player;
    if (isNew) {
        player = state->players.emplace_back(std::make_unique<PlayerInfo>()).get();
        player->userId = member.id;
    }
    // Who is listed again gets the new data, but keeps the place and the first spelling of the
    // account. The event below is raised for them too.
    player->member = member;
    player->container = container;
    if (isNew) TakePlace(*player);
    state->added.Raise(*player);
    return *player;
}

void PartyGamePlayerRegistry::Remove(const std::string& userId) {
    PlayerInfo* player = Get(userId);
    if (!player) return;
    Debug::Log("PartyGamePlayerRegistry.Remove UserID " + player->userId);
    // Before the erase, which destroys the entry; listeners must not keep the reference.
    state->removed.Raise(*player);
    std::erase_if(state->players, [player](const auto& each) { return each.get() == player; });
}

void PartyGamePlayerRegistry::Clear() {
    Debug::Log("PartyGamePlayerRegistry.Clear");
    std::vector<PlayerInfo*> players = All();
    std::ranges::stable_partition(players, [](const auto* player) { return !player->IsLocal(); });
    // `All` gave a list of its own, so removing entries doesn't disturb this loop. The id is
    // copied because its owner dies inside `Remove`.
    for (const PlayerInfo* player : players) Remove(std::string(player->userId));
    state->takenSlots.clear();
}

void PartyGamePlayerRegistry::TakePlaces() {
    for (const auto& player : state->players) {
        // All outdated places are freed before any is taken. Two players who swap 1 and 2 would
        // otherwise find each other's place still occupied.
        if (player->slotNo != player->member.slot) player->slotNo = PlayerInfo::NoPlace;
    }
    for (const auto& player : state->players) {
        if (player->slotNo == PlayerInfo::NoPlace) TakePlace(*player);
    }
}

PlayerInfo* PartyGamePlayerRegistry::Get(std::string_view userId) {
    return First([userId](const PlayerInfo& player) {
        return engine::Text::Equal(player.userId, userId, engine::LetterCase::Any);
    });
}

PlayerInfo* PartyGamePlayerRegistry::Find(int slotNo) {
    // `NoPlace` finds the first player without a place, so callers check the range first if they
    // mean a real one.
    return First([slotNo](const PlayerInfo& player) { return player.slotNo == slotNo; });
}

PlayerInfo* PartyGamePlayerRegistry::Local() {
    return First([](const PlayerInfo& player) { return player.IsLocal(); });
}

bool PartyGamePlayerRegistry::WasTaken(int slotNo) { return state->takenSlots.contains(slotNo); }

std::vector<PlayerInfo*> PartyGamePlayerRegistry::All() {
    std::vector<PlayerInfo*> all;
    for (const auto& player : state->players) all.push_back(player.get());
    // Players without a place come first, as -1 is the lowest; equals stay in order of arrival.
    std::ranges::stable_sort(all, {}, &PlayerInfo::slotNo);
    return all;
}

}  // namespace QuveloParty
