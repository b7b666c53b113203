#pragma once

#include "module/QUVELO.API/CatalogueRequest.h"

/// What worlds ask by HTTP. The record of the answer belongs to who asks: `GetHotMaps<MapSubInfos>()`.
namespace Quvelo::Services::QuveloServiceManager {

namespace detail {
inline constexpr ServiceHost World = ServiceHost::World;
inline constexpr RequestKey Region{"region", Tell::Region};
inline constexpr RequestKey ClientVersion{"clientVersion", Tell::Version};
inline constexpr RequestKey Lang{"lang", Tell::LanguageCode};
inline constexpr RequestKey Version{"version", Tell::Version};
inline constexpr RequestKey ServerType{"serverType", Or{"\"ST_World\""}};
inline constexpr RequestKey Twenty{"limit", Always{"20"}};
}  // namespace detail

// --- Maps

template <typename T>
constexpr Request<T(Texts)> GetCustomMapByCode{
    detail::World, "b/maps/custom/code/get", {{"locale", Always{"\"en\""}}, "mapCodes"}};
template <typename T>
constexpr Request<T(Texts)> GetCustomMapByID{
    detail::World, "b/maps/custom/id/get", {{"locale", Always{"\"en\""}}, "mapIds"}};
template <typename T>
constexpr Request<T(int32_t)> GetPopularCustomMap{
    detail::World, "b/maps/custom/popular/get", {detail::ClientVersion, "page", detail::Region}};
template <typename T>
constexpr Request<T()> GetPopularOfficialMap{
    detail::World, "b/maps/official/popular/get", {detail::ClientVersion, detail::Region}};
template <typename T>
constexpr Request<T()> GetHotMaps{detail::World, "b/maps/hot/get"};
template <typename T>
constexpr Request<T()> GetHallOfFameMaps{detail::World, "b/maps/hall-of-fame/get"};
template <typename T>
constexpr Request<T()> GetRecentFamousMaps{detail::World, "b/maps/recent-famous/get"};
template <typename T>
constexpr Request<T()> GetRecentVisitedMaps{detail::World, "b/maps/recent-visited/get"};
template <typename T>
constexpr Request<T(Texts)> GetMapSubInfo{detail::World, "b/maps/sub-infos/get", {"mapCodes"}};
/// Those that a season of world-building rewards.
template <typename T>
constexpr Request<T(int32_t)> KondriRewardMaps{
    detail::World, "b/maps/kondri-reward/get", {detail::Lang, detail::Version, "season"}};

template <typename T>
constexpr Request<T()> GetFavoriteMap{detail::World, "b/maps/favorite/get"};
constexpr Request<void(Text)> RegisterFavoriteMap{
    detail::World, "b/maps/favorite/register", {"code"}};
constexpr Request<void(Text)> UnregisterFavoriteMap{
    detail::World, "b/maps/favorite/unregister", {"code"}};

template <typename T>
constexpr Request<T(Text)> GetMapLike{detail::World, "b/maps/like/get", {"mapCode"}};
constexpr Request<void(Text, int32_t)> VoteMapLike{
    detail::World, "b/maps/like/vote", {"mapCode", detail::Region, "type"}};
/// By the map's code and the friends' ids.
template <typename T>
constexpr Request<T(Text, Texts)> GetFriendMapLike{
    detail::World,
    "b/maps/friend-like-info/get",
    {{"friendList", Value{2}}, {"mapCode", Value{1}}}};

/// By the order, what is searched and the word, or by the order and keywords; then page and limit.
template <typename T>
constexpr OneOf SearchMap{
    Request<T(int32_t, int32_t, Text, int32_t, int32_t)>{
        detail::World, "b/maps/search", {"sortType", "searchType", "searchWord", "page", "limit"}},
    Request<T(int32_t, Texts, int32_t, int32_t)>{
        detail::World,
        "b/maps/search",
        {"sortType", {"searchType", Always{"6"}}, "keywords", "page", "limit"}}};
template <typename T>
constexpr Request<T(Text, int32_t)> MapSearchRequest{
    detail::World,
    "b/maps/search/integrated",
    {detail::Lang, detail::Version, "word", "page", detail::Twenty}};
template <typename T>
constexpr Request<T(int32_t)> RecommendMapRequest{
    detail::World,
    "b/maps/search/default",
    {detail::Lang, detail::Version, "page", detail::Twenty}};
/// All of them at once.
template <typename T>
constexpr Request<T(Text)> CreatorMapRequest{
    detail::World,
    "b/maps/search/by-creator",
    {detail::Lang, detail::Version, "word", {"page", Always{"1"}}, {"limit", Always{"99999"}}}};

// --- Rooms and servers

template <typename T>
constexpr Request<T(Text)> GetRoomInfo{detail::World, "b/rooms/get", {"roomId"}};
template <typename T>
constexpr Request<T()> GetRecentVisitedRooms{detail::World, "b/rooms/recent-visited/get"};
/// By its id, or by the room to leave out, the greatest number of users, the types of map and play, the maps' codes,
/// tags and the title.
template <typename T>
constexpr OneOf SearchRoom{
    Request<T(Text)>{
        detail::World, "b/rooms/search", {"roomId", detail::Region, detail::ClientVersion}},
    Request<T(Text, int32_t, int32_t, int32_t, Texts, Texts, Text)>{detail::World,
                                                                    "b/rooms/search",
                                                                    {"ignoreRoomId",
                                                                     {"mapCodes", Value{5}},
                                                                     {"mapType", Value{3}},
                                                                     {"maxUserCount", Value{2}},
                                                                     {"playType", Value{4}},
                                                                     detail::Region,
                                                                     detail::ClientVersion,
                                                                     {"tags", Value{6}},
                                                                     {"title", Value{7}}}}};
/// By its type, or by region and type.
template <typename T>
constexpr OneOf GetServer{
    Request<T(Maybe<Text>)>{
        detail::World, "b/server/get", {detail::Region, detail::ClientVersion, detail::ServerType}},
    Request<T(Text, Text)>{
        detail::World, "b/server/get", {"region", detail::ClientVersion, "serverType"}}};

// --- People

/// Each friend with "accountId" and "follow", at most 200.
template <typename T>
constexpr Request<T(std::vector<RequestParameters>, Maybe<Text>)> GetOnlineFriends{
    detail::World, "b/users/online/get", {"friends", detail::ClientVersion, detail::ServerType}};
/// The type, the report's id, the id and name of who is reported, and why.
constexpr Request<void(int32_t, Text, Text, Text, Text)> Report{detail::World,
                                                                "b/report/post",
                                                                {{"reason", Value{5}},
                                                                 detail::Region,
                                                                 {"reportId", Value{2}},
                                                                 {"reportType", Value{1}},
                                                                 {"targetId", Value{3}},
                                                                 {"targetName", Value{4}}}};

}  // namespace Quvelo::Services::QuveloServiceManager
