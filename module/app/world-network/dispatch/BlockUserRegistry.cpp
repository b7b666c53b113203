/*
 * Keeps one shared set of ids and a flag that says whether it is current. Each new list replaces
 * the old one whole, and an empty list still counts as initialized.
 */
#include "module/app/world-network/dispatch/BlockUserRegistry.h"

#include "engine/base/Ref.h"

namespace VezeZurozu::Net {

namespace {

struct Blocked {
    bool initialized = false;
    std::set<std::string> userIds;
};
engine::Global<Blocked> blocked;

}  // namespace

bool BlockUserRegistry::Initialized() { return blocked->initialized; }
void BlockUserRegistry::Set(const std::vector<std::string>& userIds) {
    *blocked = {true, {userIds.begin(), userIds.end()}};
}
void BlockUserRegistry::Reset() { blocked->initialized = false; }
bool BlockUserRegistry::IsBlocked(const std::string& userId) {
    return blocked->userIds.contains(userId);
}

}  // namespace VezeZurozu::Net
