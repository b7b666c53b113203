#include "module/QUVELO.API/WorldRoutes.h"

#include "engine/base/Preferences.h"
#include "engine/base/Record.h"
#include "module/QUVELO.API/RecordingService.h"

namespace {

using namespace Quvelo::Services;
using namespace Quvelo::Services::QuveloServiceManager;

struct Maps {
    bool isSuccess = false;
};

class WorldRoutes : public RecordingService {};

TEST_F(WorldRoutes, AskAsTheServiceExpectsIt) {
    engine::Preferences::SetText("WORLD_REGION", "ASIA");
    QuveloService::SetVersion("1.2");
    QuveloService::SetLanguage("Korean");
    Expect({
        {[] { return GetCustomMapByCode<Maps>({"a"}); },
         R"(POST /world/b/maps/custom/code/get {"locale":"en","mapCodes":["a"]})"},
        {[] { return GetCustomMapByID<Maps>({"1"}); },
         R"(POST /world/b/maps/custom/id/get {"locale":"en","mapIds":["1"]})"},
        {[] { return GetPopularCustomMap<Maps>(2); },
         R"(POST /world/b/maps/custom/popular/get {"clientVersion":"1.2","page":2,"region":"ASIA"})"},
        {[] { return GetPopularOfficialMap<Maps>(); },
         R"(POST /world/b/maps/official/popular/get {"clientVersion":"1.2","region":"ASIA"})"},
        {[] { return GetHotMaps<Maps>(); }, "POST /world/b/maps/hot/get {}"},
        {[] { return GetHallOfFameMaps<Maps>(); }, "POST /world/b/maps/hall-of-fame/get {}"},
        {[] { return GetRecentFamousMaps<Maps>(); }, "POST /world/b/maps/recent-famous/get {}"},
        {[] { return GetRecentVisitedMaps<Maps>(); }, "POST /world/b/maps/recent-visited/get {}"},
        {[] { return GetMapSubInfo<Maps>({"a", "b"}); },
         R"(POST /world/b/maps/sub-infos/get {"mapCodes":["a","b"]})"},
        {[] { return KondriRewardMaps<Maps>(3); },
         R"(POST /world/b/maps/kondri-reward/get {"lang":"ko","version":"1.2","season":3})"},
        {[] { return GetFavoriteMap<Maps>(); }, "POST /world/b/maps/favorite/get {}"},
        {[] { return RegisterFavoriteMap("a"); },
         R"(POST /world/b/maps/favorite/register {"code":"a"})"},
        {[] { return UnregisterFavoriteMap("a"); },
         R"(POST /world/b/maps/favorite/unregister {"code":"a"})"},
        {[] { return GetMapLike<Maps>("a"); }, R"(POST /world/b/maps/like/get {"mapCode":"a"})"},
        {[] { return VoteMapLike("a", 1); },
         R"(POST /world/b/maps/like/vote {"mapCode":"a","region":"ASIA","type":1})"},
        {[] { return GetFriendMapLike<Maps>("a", Texts{"u1"}); },
         R"(POST /world/b/maps/friend-like-info/get {"friendList":["u1"],"mapCode":"a"})"},
        {[] { return SearchMap<Maps>(1, 2, "sea", 3, 4); },
         R"(POST /world/b/maps/search {"sortType":1,"searchType":2,"searchWord":"sea","page":3,"limit":4})"},
        {[] { return SearchMap<Maps>(1, Texts{"sea"}, 3, 4); },
         R"(POST /world/b/maps/search {"sortType":1,"searchType":6,"keywords":["sea"],"page":3,"limit":4})"},
        {[] { return MapSearchRequest<Maps>("sea", 1); },
         R"(POST /world/b/maps/search/integrated {"lang":"ko","version":"1.2","word":"sea","page":1,"limit":20})"},
        {[] { return RecommendMapRequest<Maps>(1); },
         R"(POST /world/b/maps/search/default {"lang":"ko","version":"1.2","page":1,"limit":20})"},
        {[] { return CreatorMapRequest<Maps>("u1"); },
         R"(POST /world/b/maps/search/by-creator {"lang":"ko","version":"1.2","word":"u1","page":1,"limit":99999})"},
        {[] { return GetRoomInfo<Maps>("r"); }, R"(POST /world/b/rooms/get {"roomId":"r"})"},
        {[] { return GetRecentVisitedRooms<Maps>(); }, "POST /world/b/rooms/recent-visited/get {}"},
        {[] { return SearchRoom<Maps>("r"); },
         R"(POST /world/b/rooms/search {"roomId":"r","region":"ASIA","clientVersion":"1.2"})"},
        {[] { return SearchRoom<Maps>("r", 8, 1, 2, Texts{"a"}, Texts{"fun"}, "Home"); },
         R"(POST /world/b/rooms/search {"ignoreRoomId":"r","mapCodes":["a"],"mapType":1,"maxUserCount":8,)"
         R"("playType":2,"region":"ASIA","clientVersion":"1.2","tags":["fun"],"title":"Home"})"},
        {[] { return GetServer<Maps>(); },
         R"(POST /world/b/server/get {"region":"ASIA","clientVersion":"1.2","serverType":"ST_World"})"},
        {[] { return GetServer<Maps>("EU", "ST_Party"); },
         R"(POST /world/b/server/get {"region":"EU","clientVersion":"1.2","serverType":"ST_Party"})"},
        {[] {
             return GetOnlineFriends<Maps>(
                 std::vector<RequestParameters>{{{"accountId", "u1"}, {"follow", true}}});
         },
         R"(POST /world/b/users/online/get {"friends":[{"accountId":"u1","follow":true}],)"
         R"("clientVersion":"1.2","serverType":"ST_World"})"},
        {[] { return Report(2, "r1", "u1", "Ann", "spam"); },
         R"(POST /world/b/report/post {"reason":"spam","region":"ASIA","reportId":"r1","reportType":2,)"
         R"("targetId":"u1","targetName":"Ann"})"},
    });
}

}  // namespace

ENGINE_RECORD(Maps, isSuccess)
