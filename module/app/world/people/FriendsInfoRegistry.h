#pragma once

#include <functional>
#include <map>
#include <optional>
#include <set>
#include <span>
#include <string>
#include <vector>

#include "engine/base/Event.h"
#include "module/QUVELO.API/session/UserModels.h"

namespace QuveloWorld {

/// How somebody is to be reached.
struct OnlineFriend {
    std::string userId;
    /// 4: has blocked the user.
    int32_t pos = 0;
    std::string division;
    /// "on", "busy" or "off".
    std::string onlineStatus;
    /// Has an application that can follow the user's invitations.
    bool isValidVersion = false;
};

/// Whom the user follows, who follows the user, and which of them can be invited now.
class FriendsInfoRegistry : public engine::Tracked {
public:
    enum class OnlineState : uint8_t { Offline, Online, Invited, Busy };
    using Users = std::vector<QuveloFollowUser>;
    /// At most so many are asked about in one request.
    static constexpr size_t ONLINE_CHECK_PAGE = 200;

    static FriendsInfoRegistry& Instance();

    /// Asks for both lists anew; a list that doesn't come stays as it was. `done` with whether both have come.
    void LoadFriends(std::function<void(bool)> done);
    /// Blocked ones too; bookmarked ones are marked, and come in the user's own order.
    const Users& Followings() const { return followings_; }
    const Users& Followers() const { return followers_; }

    /// Until it has come they count as offline.
    void LoadOnlineFriends(std::span<const QuveloFollowUser> users,
                           std::function<void()> done = {});
    OnlineState State(const std::string& user) const;
    /// The same without invitations.
    OnlineState Presence(const std::string& user) const;
    bool IsBlocker(const std::string& user) const;
    /// Tells the user, at most every two seconds, when somebody's application is too old.
    bool CheckVersion(const std::string& user);
    void SetOffline(const std::string& user);
    /// For a while nobody asks the same person again.
    void AddInviteTime(const std::string& user);

    /// Somebody's state.
    engine::Event<> changed;

private:
    void SetFollow(const QuveloFollow& follow);

    Users followings_, followers_;
    std::set<std::string> followerIds_;
    std::map<std::string, OnlineFriend> presence_;
    /// By `Time::Real()`.
    std::map<std::string, double> invitedAt_, warnedAt_;
};

}  // namespace QuveloWorld
