/*
 * Keeps the blocked users twice for each user of the app: as a list in display order and as a set
 * of ids for quick lookups. Set, Add and Remove change both before they raise the event, so a
 * listener that asks the registry gets the new state.
 */
#include "module/app/world-network/connection/BlockUserRegistry.h"

#include <algorithm>
#include <iterator>
#include <set>

#include "engine/base/OfUser.h"
#include "engine/base/Text.h"

namespace VezeZurozu::Net {

namespace {

struct Blocked {
    bool initialized = false;
    std::vector<BlockedUser> users;
    std::set<std::string, std::less<>> userIds;
    engine::Event<const std::string&, bool> changed;
};
engine::OfUser<Blocked> blocked;

}  // namespace

bool BlockUserRegistry::Initialized() { return blocked->initialized; }
void BlockUserRegistry::Reset() { blocked->initialized = false; }

void BlockUserRegistry::Set(std::vector<BlockedUser> users) {
    std::set<std::string, std::less<>> now;
    for (const BlockedUser& user : users) now.insert(user.userId);
    std::vector<std::string> changed;
    // Both sets are sorted, as this algorithm requires. From {a, b} to {b, c} it gives a and c: a
    // is then told as false, c as true, and b not at all.
    std::ranges::set_symmetric_difference(blocked->userIds, now, std::back_inserter(changed));
    blocked->initialized = true;
    blocked->users = std::move(users);
    blocked->userIds = std::move(now);
    for (const std::string& id : changed) blocked->changed.Raise(id, IsBlocked(id));
}

const std::vector<BlockedUser>& BlockUserRegistry::GetBlockUsers() { return blocked->users; }

void BlockUserRegistry::Add(BlockedUser user) {
    // The id is copied because the user is moved into the list before the event needs it.
    std::string id = user.userId;
    // Somebody already blocked neither moves to the front nor raises the event.
    if (!blocked->userIds.insert(id).second) return;
    blocked->users.insert(blocked->users.begin(), std::move(user));
    blocked->changed.Raise(id, true);
}

void BlockUserRegistry::Remove(const std::string& userId) {
    auto found = std::ranges::find_if(blocked->users, [&](const BlockedUser& user) {
        return engine::Text::Equal(user.userId, userId, engine::LetterCase::Any);
    });
    if (found == blocked->users.end()) return;
    // Copied before the entry is erased; listeners get the id as it was stored, not as the caller
    // spelled it.
    std::string id = found->userId;
    blocked->userIds.erase(id);
    blocked->users.erase(found);
    blocked->changed.Raise(id, false);
}

bool BlockUserRegistry::IsBlocked(const std::string& userId) {
    return blocked->userIds.contains(userId);
}
bool BlockUserRegistry::IsFull() { return blocked->users.size() >= MaxBlockCount; }
engine::Event<const std::string&, bool>& BlockUserRegistry::Changed() { return blocked->changed; }

}  // namespace VezeZurozu::Net
