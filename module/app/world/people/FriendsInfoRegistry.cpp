/*
 * Holds the user's follow lists, what the service last said about people's presence, and the times
 * of recent invitations, and works out from them whether somebody can be invited now. LoadFriends
 * should come before LoadOnlineFriends, since the ids of the followers go into the presence
 * request. Presence answers are merged into one map, which the questions about a person read
 * without asking the service. `changed` is raised for presence and invitations, not for new lists.
 */
#include "module/app/world/people/FriendsInfoRegistry.h"

#include "engine/base/OfUser.h"
#include "engine/base/Record.h"
#include "engine/base/Text.h"
#include "engine/base/Time.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.API/WorldRoutes.h"
#include "module/QUVELO.API/session/FollowRequests.h"
#include "module/app/world/screen/WorldToast.h"

namespace QuveloWorld {

/// The service's answer about some of them.
struct OnlineFriends {
    std::vector<OnlineFriend> infos;
};

}  // namespace QuveloWorld

ENGINE_RECORD(QuveloWorld::OnlineFriend, userId, pos, division, onlineStatus, isValidVersion)
ENGINE_RECORD(QuveloWorld::OnlineFriends, infos)

namespace QuveloWorld {

namespace Service = Quvelo::Services::QuveloServiceManager;

namespace {
engine::OfUser<FriendsInfoRegistry> registry;
constexpr double inviteLimit = 14;
}  // namespace

FriendsInfoRegistry& FriendsInfoRegistry::Instance() { return *registry; }

// --- Lists -----------------------------------------------------------------------------------------

void FriendsInfoRegistry::LoadFriends(std::function<void(bool)> done) {
    // Both requests are under way before either answer is handled. The followers are dealt with
    // inside the callback of the followings, so `done` runs after both, also when one of them has
    // failed.
    auto followers = Service::GetFollowerList();
    Service::GetFollowingList().Then(
        *this, [this, followers, done = std::move(done)](const auto& answer) {
            auto followings = answer.isSuccess() ? answer.Value() : nullptr;
            if (followings) SetFollow(*followings);
            followers.Then(*this, [this, done, hasCome = bool(followings)](const auto& other) {
                auto follow = other.isSuccess() ? other.Value() : nullptr;
                if (follow) {
                    followers_ = follow->followerUsers;
                    followerIds_.clear();
                    for (const auto& user : followers_) followerIds_.insert(user.userId);
                }
                if (done) done(hasCome && follow);
            });
        });
}

void FriendsInfoRegistry::SetFollow(const QuveloFollow& follow) {
    // Cleanup changes the lists, so it works on a copy. Bookmarked people are put first, the
    // others after them.
    QuveloFollow lists = follow;
    lists.Cleanup();
    followings_ = std::move(lists.followingBookmarkUsers);
    followings_.insert(followings_.end(), lists.followingUsers.begin(), lists.followingUsers.end());
}

// --- Who is there ----------------------------------------------------------------------------------

void FriendsInfoRegistry::LoadOnlineFriends(std::span<const QuveloFollowUser> users,
                                            std::function<void()> done) {
    std::vector<Quvelo::Services::RequestParameters> asked;
    // Only the first 200 are asked about: of 450 users the last 250 are left out, so longer lists
    // have to be handed over in parts. The `min` is needed because `first` must not take more than
    // the span has.
    for (const QuveloFollowUser& user : users.first(std::min(users.size(), ONLINE_CHECK_PAGE))) {
        asked.push_back(
            {{"accountId", user.userId}, {"follow", followerIds_.contains(user.userId)}});
    }
    Service::GetOnlineFriends<OnlineFriends>(asked, "ST_World")
        .Then(*this, [this, done = std::move(done)](const auto& answer) {
            auto online = answer.isSuccess() ? answer.Value() : nullptr;
            bool isNews = false;
            for (const OnlineFriend& info : online ? online->infos : std::vector<OnlineFriend>()) {
                OnlineFriend& known = presence_[info.userId];
                // An entry that `[]` has just made, or that SetOffline made, has no userId and
                // counts as news. A change of division or isValidVersion alone is stored without
                // raising `changed`. People whom the answer leaves out keep what was known.
                isNews |= known.userId.empty() || known.onlineStatus != info.onlineStatus ||
                          known.pos != info.pos;
                known = info;
            }
            if (isNews) changed.Raise();
            if (done) done();
        });
}

FriendsInfoRegistry::OnlineState FriendsInfoRegistry::State(const std::string& user) const {
    auto invited = invitedAt_.find(user);
    // An invitation hides the presence for its 14 seconds: somebody invited at 100 is Invited
    // until just before 114, and shows their presence from 114 on.
    bool isInvited =
        invited != invitedAt_.end() && engine::Time::Real() < invited->second + inviteLimit;
    return isInvited ? OnlineState::Invited : Presence(user);
}

FriendsInfoRegistry::OnlineState FriendsInfoRegistry::Presence(const std::string& user) const {
    auto found = presence_.find(user);
    // Whoever has blocked the user isn't seen.
    if (found == presence_.end() || IsBlocker(user)) return OnlineState::Offline;
    // The exact lower-case spelling counts here; a status other than these two, an empty one too,
    // is Offline.
    if (found->second.onlineStatus == "busy") return OnlineState::Busy;
    return found->second.onlineStatus == "on" ? OnlineState::Online : OnlineState::Offline;
}

bool FriendsInfoRegistry::IsBlocker(const std::string& user) const {
    constexpr int32_t blocked = 4;
    auto found = presence_.find(user);
    return found != presence_.end() && found->second.pos == blocked;
}

bool FriendsInfoRegistry::CheckVersion(const std::string& user) {
    auto found = presence_.find(user);
    if (found == presence_.end() || found->second.isValidVersion) return true;
    // Nobody is warned about a person who is offline. This also covers an entry made by
    // SetOffline, whose isValidVersion is still false.
    if (engine::Text::Equal(found->second.onlineStatus, "off", engine::LetterCase::Any))
        return true;
    constexpr double pause = 2;
    double now = engine::Time::Real();
    // An earlier time stays as it is here, so the pause is measured from the last toast. After a
    // warning at 10 there is none at 11.5 and another at 12.5; the result is false each time.
    auto [warned, isFirst] = warnedAt_.try_emplace(user, now);
    if (isFirst || now - warned->second > pause) {
        warned->second = now;
        WorldToast::Show(TOAST_PRESET::NORMAL, "QW_Alert_InviteVersion");
    }
    return false;
}

void FriendsInfoRegistry::SetOffline(const std::string& user) {
    presence_[user].onlineStatus = "off";
    changed.Raise();
}

void FriendsInfoRegistry::AddInviteTime(const std::string& user) {
    invitedAt_[user] = engine::Time::Real();
    changed.Raise();
    // State falls back by time alone, so listeners have to be told once more. The extra 0.1 puts
    // that after the moment at which State stops answering Invited.
    engine::After(*this, inviteLimit + 0.1, [this] { changed.Raise(); });
}

}  // namespace QuveloWorld
