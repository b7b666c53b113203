/*
 * Describes the service's calls for following, finding, blocking and reporting users as constexpr
 * Request objects, which are called like functions. A Request's type names the record the answer
 * is read into, then the arguments the caller passes. Plain parameter names take those arguments
 * in order. Value{n} picks the nth argument, counted from one, so DiscoverSnsFriendsRequest takes
 * the network first though "snsIds" is listed first. Always and Or hold JSON text: Or{"30"} is a
 * number, Or{"\"\""} an empty string.
 */
#pragma once

#include "module/QUVELO.API/CatalogueRequest.h"
#include "module/QUVELO.API/session/UserModels.h"

// A declaration is enough to name the record in a request's type. Whoever reads the answer needs
// the full definition.
struct UserSearchModel;

struct QuveloDiscoverSection : FilterableContent {
    std::string id;
    std::string title;
    std::vector<QuveloFollowUser> users;
};
struct QuveloDiscoverModel {
    std::vector<QuveloDiscoverSection> discoverSections;
    std::vector<QuveloFollowUser> recommendUsers;
};

/// Who follows, finds, blocks and reports whom.
namespace Quvelo::Services::QuveloServiceManager {

// --- Following

constexpr Request<void(Text, Maybe<bool>)> AddFollow{
    "FollowRequest_v2", {"followUserId", {"ignoreBlock", Or{"false"}}}};
// The id goes out as "followerUserId" here, while AddFollow and the bookmark calls name it
// "followUserId".
constexpr Request<void(Text)> UnFollow{"UnFollowRequest_v3", {"followerUserId"}};
constexpr Request<void(Text)> FollowingBookmarkRequest{"FollowingBookmarkRequest",
                                                       {"followUserId"}};
constexpr Request<void(Text)> CancelFollowingBookmarkRequest{"CancelFollowingBookmarkRequest",
                                                             {"followUserId"}};
/// In the order wished.
constexpr Request<void(Texts)> FollowingBookmarkSortableRequest{"FollowingBookmarkSortableRequest",
                                                                {"sortable"}};

// --- Lists, always from their start

inline constexpr RequestKey FromStart{"lastOffset", Always{R"({"seq":0})"}};
// Has no FromStart, so unlike the following list it sends no "lastOffset".
constexpr Request<QuveloFollow()> GetFollowerList{"FollowerListRequest"};
constexpr Request<QuveloFollow()> GetFollowingList{"FollowingListRequest_v2", {FromStart}};
constexpr Request<QuveloFollow()> GetFollowingListWithSettings{"FollowingListWithSettingsRequest",
                                                               {FromStart}};
// FromStart is fixed and uses up no argument, so the caller's one text goes to "userId".
constexpr Request<QuveloFollow(Text)> SomeonesFollowingListRequest{"SomeonesFollowingListRequest",
                                                                   {FromStart, "userId"}};
constexpr Request<QuveloFollow(Text)> SomeonesFollowerListRequest{"SomeonesFollowerListRequest",
                                                                  {FromStart, "userId"}};
constexpr Request<QuveloFollow()> FollowingBookmarkListRequest{"FollowingBookmarkListRequest"};

// --- Finding

constexpr Request<UserSearchModel(Text, Maybe<Text>, Maybe<int32_t>)> GetFriendSearch{
    "FriendNicknameSearch4FeedRequest", {"keyword", {"cursor", Or{"\"\""}}, {"size", Or{"30"}}}};
constexpr Request<QuveloShortUserInfo(Text)> FriendSearchRequest{"FriendSearchRequest",
                                                                 {"hashCode"}};
constexpr Request<QuveloDiscoverModel()> FriendSearchPageRequest{"FriendSearchPageRequest"};
constexpr Request<QuveloDiscoverModel()> DiscoverPageRequest{"DiscoverPageRequest_v2"};
/// By the network's name and the ids there.
constexpr Request<QuveloSocialFriends(Text, Texts)> DiscoverSnsFriendsRequest{
    "DiscoverSnsFriendsRequest", {{"snsIds", Value{2}}, {"snsType", Value{1}}}};

// --- Blocks and reports

constexpr Request<void(Text)> BlockUserRequest{"BlockUser", {"userId"}};
constexpr Request<void(Text)> UnBlockUserRequest{"UnblockUser", {"userId"}};
constexpr Request<QuveloBlockUsers()> FindMyBlockingList{"FindMyBlockingList"};
// The caller builds the whole parameter list, and it is moved into the request without a look at
// its names or values.
inline QuveloServiceRequest<> UserReport(RequestParameters userReport) {
    return Send({.request = "UserReportRequest_v2", .parameters = std::move(userReport)});
}

}  // namespace Quvelo::Services::QuveloServiceManager
