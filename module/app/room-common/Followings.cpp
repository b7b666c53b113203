/*
 * Keeps a map of the people the user follows, filled once from the service and then changed by
 * SetFollowing. Ids are put in small letters on every way in and out, so callers may write them as
 * they like. Both ways of adding raise the event after the map has changed, so a listener that
 * asks back gets the new state.
 */
#include "module/app/room-common/Followings.h"

#include "engine/base/Record.h"
#include "engine/base/Text.h"
#include "module/QUVELO.API/AskUntilAnswered.h"
#include "module/QUVELO.API/session/FollowRequests.h"
#include "module/app/state/WorldFlags.h"

ENGINE_COMPONENT(VezeZurozu::Net::Followings, "VezeZurozu.Net.Followings")

namespace VezeZurozu::Net {

using engine::Text;

void Followings::Begin() {
    if (!QuveloWorld::WorldFlags::Is(QuveloWorld::isSingleMode)) Start(Load());
}

engine::Routine Followings::Load() {
    // Without it, friends' invitations may be refused for as long as the user stays.
    auto answer = co_await AskUntilAnswered(
        [] { return Quvelo::Services::QuveloServiceManager::GetFollowingList(); });
    auto follow = answer.isSuccess() ? answer.Value() : nullptr;
    if (!follow) co_return;
    for (const QuveloFollowUser& user : follow->followingUsers) {
        // False when SetFollowing was quicker than the answer: the entry gets its name, but no
        // second event.
        if (!users_.insert_or_assign(Text::Lower(user.userId), user.name).second) continue;
        onFollowingChanged.Raise(user.userId, true);
    }
}

bool Followings::IsFollowing(std::string_view user) const {
    return users_.contains(Text::Lower(user));
}

std::string Followings::NameOf(std::string_view user) const {
    auto found = users_.find(Text::Lower(user));
    return found == users_.end() ? std::string() : found->second;
}

void Followings::SetFollowing(const std::string& user, bool follows) {
    if (IsFollowing(user) == follows) return;
    if (follows) {
        // Creates the entry with an empty name, so NameOf tells nothing for it yet.
        users_[Text::Lower(user)];
    } else {
        users_.erase(Text::Lower(user));
    }
    onFollowingChanged.Raise(user, follows);
}

}  // namespace VezeZurozu::Net
