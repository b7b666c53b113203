/*
 * Loads the user's follow lists with two requests, one after the other, and answers from that copy
 * whether somebody is followed.
 */
#include "module/app/regional-vlog/service/DDFollowManager.h"

#include <algorithm>
#include <utility>

#include "engine/base/OfUser.h"
#include "module/QUVELO.API/session/FollowRequests.h"
#include "module/QUVELO.GUI/screen/Loading.h"

namespace QuveloHesparo {

using namespace Quvelo::Services;

namespace {
engine::OfUser<DDFollowManager> instance;
}

DDFollowManager& DDFollowManager::Instance() { return *instance; }

void DDFollowManager::Dispose() {
    // A load that is still running compares its own number with this one and then throws its lists
    // away.
    ++question_;
    isInitialized_ = false;
    data_ = {};
}

engine::Routine DDFollowManager::InitFollowData() {
    isInitialized_ = false;
    uint32_t question = ++question_;
    auto loading = Loading::Create();
    auto following = co_await QuveloServiceManager::GetFollowingList();
    if (!following.isSuccess() || !following.Value()) co_return;
    auto followers = co_await QuveloServiceManager::GetFollowerList();
    // If a second load began meanwhile, question is 1 and question_ is 2, so only the later one
    // may store. On each early return the lists count as not loaded.
    if (!followers.isSuccess() || !followers.Value() || question != question_) co_return;
    data_ = *following.Value();
    // The first answer gives all but the followers, which come from the second.
    data_.followerUsers = followers.Value()->followerUsers;
    isInitialized_ = true;
}

bool DDFollowManager::CheckIsFollowing(std::string_view userId) const {
    // Ids must match exactly: "Mia" isn't "mia".
    auto has = [&](const std::vector<QuveloFollowUser>& users) {
        return std::ranges::find(users, userId, &QuveloFollowUser::userId) != users.end();
    };
    return isInitialized_ && (has(data_.followingUsers) || has(data_.followingBookmarkUsers));
}

engine::RoutineOf<bool> DDFollowManager::Following(std::string userId) {
    auto request = co_await QuveloServiceManager::AddFollow(std::move(userId), false);
    co_return request.isSuccess() && request.error().empty();
}

}  // namespace QuveloHesparo
