/*
 * Runs the map registry, its maps, the saved room settings and two labels against recorded answers
 * instead of a real service. The fixture loads settings with two official maps; a test then writes
 * answers down with Say or Fail, calls the registry and drives the world with Until, as answers
 * arrive while its frames run. What is sent piles up in `requests`; Asked() turns it into text and
 * empties it, so an expectation covers just what came since the last call. An answer must be
 * written down before the call that needs it.
 */
#include "module/app/master-data/MapInfo.h"

#include "engine/ui/Layout.h"
#include "module/QUVELO.API/RecordingService.h"
#include "module/app/master-data/MapInfoRegistry.h"
#include "module/app/master-data/MapWidgets.h"
#include "module/app/master-data/RoomSetting.h"

namespace VezeZurozu::Net::World {
namespace {

using DATA = MapInfoRegistry::DATA;
using Codes = std::vector<std::string>;
using enum MapLike::LikeTypes;

/// The catalogue against a service that answers what the test has written down.
class MapInfoTest : public RecordingService {
protected:
    MapInfoTest() {
        // The answer is keyed by the whole target, query included. Platform and version come from
        // QuveloService, so the key follows them when they change.
        std::string contents = "/service/world/contents?platform=" + QuveloService::Platform() +
                               "&version=" + QuveloService::Version() +
                               "&language=English&link=true";
        // The room tests count on these numbers: index 1 of 5, 8 and 20 is the default 8, while
        // map/Beach has a list of its own with 8 at index 0.
        answers[contents].body = R"({"background": [
            {"resourceIDs": ["map/Park"], "displayName": "Park", "keywords": ["sun"], "dates": ["2023.01.01", "2024.02.03"]},
            {"resourceIDs": ["map/Beach"], "displayName": "Beach", "keywords": ["Sun"], "flag": "EVENT"}],
            "settings": [{"displayName": "roomCapacityOptions", "resourceIDs": ["5", "8", "20"]},
                         {"displayName": "customRoomCapacityOptions:map/Beach", "resourceIDs": ["8", "9"]},
                         {"displayName": "defaultRoomCapacity", "resourceIDs": ["8", "8", "8", "8", "8", "8"]}]})";
        answers[contents].status = 200;
        Until(WorldContents::Load());
        // Loading the settings has left a request of its own, which would otherwise turn up in the
        // first expectation of a test.
        requests.clear();
    }
    void Say(const std::string& route, const std::string& answer) {
        answers["/world/b/" + route] = {.status = 200,
                                        .body = R"({"isSuccess":true,)" + answer + "}"};
    }
    // The status stays 200: the call itself gets through, and it is the body that refuses.
    void Fail(const std::string& route) {
        answers["/world/b/" + route] = {.status = 200,
                                        .body = R"({"isSuccess":false,"errorCode":"10204"})"};
    }
    // `info` is JSON text inside JSON, hence the escaping by Json(info).Write(). `fields` follows
    // the code inside "fields" and `more` stands beside it; both are bare members without a comma
    // at either end.
    static std::string Record(const std::string& code,
                              const std::string& more = R"("publishedAt":"x")",
                              const std::string& fields = R"("name":"Own")") {
        std::string info =
            R"({"fields":{"code":")" + code + R"(",)" + fields +
            R"(,"createTime":"2024-01-02T00:00:00Z","modifiedTime":"2024-01-02T00:00:00Z",)"
            R"("publishedTime":"2024-05-06T00:00:00Z"},"contentfulId":"id","quveloVersion":20300,)" +
            more + "}";
        return R"({"profile":"face","info":)" + engine::Json(info).Write() + "}";
    }
    void Until(engine::Routine routine) {
        auto handle = engine::Dispatcher::Start(std::move(routine));
        Until([&handle] { return handle.Done(); });
    }
    template <typename T>
    engine::Result<T> Until(const engine::Answer<T>& answer) {
        Until([&answer] { return answer.Ready(); });
        return answer.Get();
    }
    // The limit of 1000 makes a missing answer fail the test instead of hanging it. ASSERT_TRUE
    // leaves only this function, so the caller goes on after a failure.
    void Until(const std::function<bool()>& test) {
        ASSERT_TRUE(world.RunUntil(
            [&test] {
                std::this_thread::sleep_for(std::chrono::microseconds(200));
                return test();
            },
            1000));
    }
    static std::string CodesOf(const Maps& maps) {
        std::string text;
        // A blank follows the last code too, so expected texts end with one.
        for (const Map& map : maps) text += map->MapCode + " ";
        return text;
    }
    /// The routes that were asked, with what they were given.
    std::string Asked() {
        std::string text;
        for (const auto& request : std::exchange(requests, {})) {
            // The prefix "/world/b/" has nine characters, which are cut off: a request for the hot
            // list reads "maps/hot/get{}".
            text += request.target.substr(9) + request.body + "\n";
        }
        return text;
    }

    // Member initializers run before the constructor's body, so Instance() is called before the
    // settings are loaded.
    MapInfoRegistry& maps = MapInfoRegistry::Instance();
};

TEST_F(MapInfoTest, OfficialMapsAreDescribedByTheSettingsAndOthersByTheirRecord) {
    Map park = maps.GetMapInfo("map/Park");
    EXPECT_EQ(park->Name() + "|" + park->About().updateDate, "Park|2024.02.03");
    EXPECT_TRUE(park->IsValid());
    EXPECT_FALSE(maps.GetMapInfo("map/Gone"));
    EXPECT_FALSE(maps.GetMapInfo("own"));

    struct Case {
        std::string record;
        std::string fields;
        bool isValid;
        bool isBlocked;
    };
    for (const Case& each :
         {Case{R"("publishedAt":"x")", R"("name":"Own")", true, false},
          {R"("publishedAt":"x","blockedAt":"x")", R"("name":"Own")", false, true},
          {R"("contentStatus":"DRAFT")", R"("name":"Own")", false, false}}) {
        // Each case needs an empty registry; otherwise `own` would still be described by the
        // record of the case before.
        MapInfoRegistry::Dispose();
        // The broken entry stands before the good one: an unreadable record must not cost those
        // that follow it.
        Say("maps/custom/code/get",
            R"("infos":[{"info":"broken"},)" + Record("own", each.record, each.fields) + "]");
        auto& fresh = MapInfoRegistry::Instance();
        Map own;
        auto find = [](MapInfoRegistry& registry, Map& found) -> engine::Routine {
            found = co_await registry.FindMapInfo("own");
        };
        Until(find(fresh, own));
        ASSERT_TRUE(own);
        EXPECT_EQ(own->IsValid(), each.isValid) << each.record;
        EXPECT_EQ(own->About().isBlocked, each.isBlocked);
        // Two values run together: quveloVersion 20300 gives "2.3.0", and publishedTime rather
        // than modifiedTime gives "2024.05.06".
        EXPECT_EQ(own->About().minVersion + own->About().updateDate, "2.3.02024.05.06");
    }
}

TEST_F(MapInfoTest, BuiltMapsAreDatedByTheUsersCalendar) {
    Tremlow::InspectorMapInfo record;
    record.fields.createTime = "2024-05-06T20:00:00Z";
    world.Expect("meta error");
    MapInfo map("own");
    // Seoul is nine hours ahead, so 20:00 UTC on the 6th is 05:00 on the 7th. The zone goes back
    // to UTC before the check, so that later tests don't inherit it.
    engine::Date::SetZone("Asia/Seoul");
    map.Describe(record, "");
    engine::Date::SetZone("UTC");
    EXPECT_EQ(map.About().createDate + "|" + map.About().updateDate, "2024.05.07|");
}

TEST_F(MapInfoTest, CountersOfAFrameAreAskedTogetherAndAgainLaterAfterAFailure) {
    Map park = maps.GetMapInfo("map/Park");
    Map beach = maps.GetMapInfo("map/Beach");
    Fail("maps/sub-infos/get");
    // Reading a counter is what reserves the map for the next request. Until the answer comes the
    // counters read as 0; three reads of two maps make one request that names each map once.
    EXPECT_EQ(park->LikeRatio() + beach->Visitors() + park->Like(), 0);
    Until([this] { return !requests.empty(); });
    world.Run(5);
    EXPECT_FALSE(park->SubInfo());
    EXPECT_EQ(Asked(), "maps/sub-infos/get{\"mapCodes\":[\"map/Park\",\"map/Beach\"]}\n");

    Say("maps/sub-infos/get",
        R"("maps":[{"mapCode":"map/Park","like":1,"hate":7,"visitors":12345}])");
    world.Run(10);
    Until([&] { return park->SubInfo() != nullptr; });
    // One like among eight votes is 12.5 percent, and the fraction is dropped.
    EXPECT_EQ(park->LikeRatio(), 12);
    EXPECT_EQ(MapInfo::Formatted(park->Visitors()), "12.3K");
    // The service counts nothing for this one: it is asked once.
    beach->SubInfo();
    // Asked() has emptied the record above, so these two are requests sent since then.
    Until([this] { return requests.size() == 2; });
    world.Run(100);
    EXPECT_TRUE(beach->SubInfo());
    // Reserved maps are asked for at the end of a frame, so one more frame shows whether the read
    // above has caused a third request.
    world.Run(1);
    EXPECT_EQ(requests.size(), 2U);
}

TEST_F(MapInfoTest, AListIsSettledWhenItHasComeOrFailed) {
    Say("maps/hot/get",
        R"("maps":[{"mapCode":"own"},{"mapCode":"map/Park","visitors":3},{"mapCode":"gone"}])");
    Say("maps/custom/code/get", R"("infos":[)" + Record("own") + "]");
    Fail("maps/favorite/get");
    // The answer is a success although the favourites fail; only IsDataLoaded tells the two lists
    // apart.
    ASSERT_TRUE(Until(maps.LoadDatas({DATA::HOT, DATA::FAVORITE})));
    // No record comes for `gone`, so it is left out, while the others keep the service's order.
    EXPECT_EQ(CodesOf(maps.GetData(DATA::HOT)), "own map/Park ");
    EXPECT_EQ(maps.GetMapInfo("map/Park")->Visitors(), 3);
    EXPECT_TRUE(maps.IsDataLoaded(DATA::HOT));
    EXPECT_FALSE(maps.IsDataLoaded(DATA::FAVORITE));
    // map/Park isn't among the codes of the last request, because the settings have described it
    // already.
    EXPECT_EQ(Asked(),
              "maps/hot/get{}\nmaps/favorite/get{}\nmaps/custom/code/"
              "get{\"locale\":\"en\",\"mapCodes\":[\"own\",\"gone\"]}\n");

    // Only what failed is asked for again.
    Say("maps/favorite/get", R"("maps":[{"mapCode":"own"}])");
    // `own` is known from the hot list by now, so its record isn't fetched a second time.
    ASSERT_TRUE(Until(maps.LoadDatas({DATA::HOT, DATA::FAVORITE})));
    EXPECT_TRUE(maps.IsFavorite("own"));
    EXPECT_EQ(Asked(), "maps/favorite/get{}\n");

    // Out of date while it comes: that isn't forgotten.
    maps.MakeDirty(DATA::HOT);
    // The second MakeDirty falls between request and answer. The load still succeeds, but the list
    // must stay out of date, as the change may be newer than what the answer holds.
    auto loading = maps.LoadDatas({DATA::HOT});
    maps.MakeDirty(DATA::HOT);
    EXPECT_TRUE(Until(loading));
    EXPECT_FALSE(maps.IsDataLoaded(DATA::HOT));
}

TEST_F(MapInfoTest, PopularOfficialMapsAreSortedByTheirLikes) {
    Say("maps/official/popular/get", R"("maps":[{"mapCode":"map/Park","userCount":7,"like":90}])");
    Say("maps/sub-infos/get",
        R"("maps":[{"mapCode":"map/Park","like":1,"hate":1},{"mapCode":"map/Beach","like":3,"hate":1}])");
    EXPECT_TRUE(Until(maps.LoadDatas({DATA::OFFICIAL})));
    // The likes of the counters decide, 3 against 1, and not the 90 that came with the popular
    // list. The user count of 7 remains, since the counters bring none.
    EXPECT_EQ(CodesOf(maps.GetData(DATA::OFFICIAL)), "map/Beach map/Park ");
    EXPECT_EQ(CodesOf(maps.OfficialMaps()), "map/Park map/Beach ");
    EXPECT_EQ(maps.GetMapInfo("map/Park")->UserCount(), 7);
}

TEST_F(MapInfoTest, ANewOfficialMapBringsNewSettingsButSeldom) {
    Say("maps/hot/get", R"("maps":[{"mapCode":"map/New"}])");
    // `requests` isn't emptied between the rounds, so the second 1 means that the second round has
    // added no request for the settings.
    for (int expected : {1, 1}) {
        EXPECT_TRUE(Until(maps.LoadDatas({DATA::HOT})));
        world.Run(1);
        // Nothing in this test asks for the official list itself: that it is loaded shows that the
        // renewal has run.
        Until([this] { return maps.IsDataLoaded(DATA::OFFICIAL); });
        auto isContents = [](const auto& request) { return request.target.contains("/contents"); };
        EXPECT_EQ(std::ranges::count_if(requests, isContents), expected);
        // Without this the second round would find the list settled and never meet the unknown map
        // again.
        maps.MakeDirty(DATA::HOT);
    }
}

TEST_F(MapInfoTest, SearchesGoOnPageByPage) {
    auto page = [](int from, int count) {
        std::string text;
        for (int i = 0; i < count; ++i) {
            text += (i ? "," : "") + std::string(R"({"mapCode":"map/Park)") +
                    std::to_string(from + i) + R"("})";
        }
        return "\"maps\":[" + text + "]";
    };
    MapSearch search{.sort = MapSortType::Like, .text = "cafe"};
    EXPECT_EQ(search.Key(), "Like:MapName:cafe");
    Say("maps/search", page(0, 50));
    EXPECT_TRUE(Until(maps.Search(search)));
    // A full page holds 50 maps; 49 are fewer, which marks the last page. The search for page 2 is
    // therefore ready at once, without a frame being run.
    Say("maps/search", page(50, 49));
    EXPECT_TRUE(Until(maps.Search(search, 1)));
    EXPECT_TRUE(maps.Search(search, 2).Ready());
    std::string asked = Asked();
    EXPECT_TRUE(asked.starts_with(
        R"(maps/search{"sortType":2,"searchType":1,"searchWord":"cafe","page":0,"limit":0})"))
        << asked;
    EXPECT_TRUE(asked.contains(R"("page":1,"limit":50})"));

    Say("maps/search", R"("maps":[{"mapCode":"map/Beach"}])");
    MapSearch keywords{.type = MapSearch::Type::Keyword, .keywords = {"sun", "x"}};
    EXPECT_TRUE(Until(maps.Search(keywords)));
    // map/Beach comes from the service and stands first; map/Park is added for its keyword "sun".
    // map/Beach isn't listed twice.
    EXPECT_EQ(CodesOf(maps.GetSearchResult(keywords)), "map/Beach map/Park ");
    EXPECT_TRUE(maps.Search({.type = MapSearch::Type::Keyword}).Ready());
}

TEST_F(MapInfoTest, ASearchWhoseMapsWereLostIsAskedAgain) {
    MapSearch search{.type = MapSearch::Type::CreatorUserId, .text = "ann"};
    Say("maps/search", R"("maps":[{"mapCode":"own"}])");
    Fail("maps/custom/code/get");
    // The search itself was answered, but the record of its only map wasn't. It must not count as
    // settled, or the same search would stay empty.
    EXPECT_FALSE(Until(maps.Search(search)));
    Say("maps/custom/code/get", R"("infos":[)" + Record("own") + "]");
    EXPECT_TRUE(Until(maps.Search(search)));
    EXPECT_EQ(CodesOf(maps.GetSearchResult(search)), "own ");
}

TEST_F(MapInfoTest, VotesAndFavouritesChangeWhenTheServiceAgrees) {
    Map park = maps.GetMapInfo("map/Park");
    // Known counters give the votes below something to be added to and taken from.
    park->SetSubInfo({.mapCode = "map/Park", .like = 10, .hate = 2});
    Say("maps/like/get", R"("Type":1)");
    EXPECT_FALSE(park->LikeType());
    Until([&] { return park->LikeType() == LikeMap; });
    EXPECT_TRUE(Until(maps.SetLike(park, HateMap)));
    // Changing sides moves one vote: 10 likes become 9, and 2 dislikes become 3.
    EXPECT_EQ(std::pair(park->Like(), park->Hate()), std::pair(int64_t(9), int64_t(3)));
    Fail("maps/like/vote");
    EXPECT_FALSE(Until(maps.SetLike(park, NoneType)));
    EXPECT_EQ(park->LikeType(), HateMap);

    EXPECT_TRUE(Until(maps.SetFavorite("map/Park", true)));
    EXPECT_TRUE(maps.IsFavorite("map/Park"));
    // It is a favourite already, so there is nothing to send and the answer is ready at once.
    EXPECT_TRUE(maps.SetFavorite("map/Park", true).Ready());
    // Starts at 1 because map/Park is the first favourite: 29 more make 30.
    for (size_t i = 1; i < MapInfoRegistry::MAX_FAVORITE; ++i) {
        EXPECT_TRUE(Until(maps.SetFavorite("map/" + std::to_string(i), true)));
    }
    bool isTold = false;
    auto refused = maps.SetFavorite("one more", true, [&isTold] { isTold = true; });
    // Read without waiting: with the list loaded, the limit is checked before anything is sent.
    EXPECT_EQ(refused.Get().Error().text, MapInfoRegistry::TooManyFavorites);
    EXPECT_TRUE(isTold);
}

TEST_F(MapInfoTest, AFavouriteWaitsForTheListThatIsUnderWay) {
    std::string all;
    for (size_t i = 0; i < MapInfoRegistry::MAX_FAVORITE; ++i) {
        all += (i ? "," : "") + std::string(R"({"mapCode":"own)") + std::to_string(i) + R"("})";
    }
    Say("maps/favorite/get", "\"maps\":[" + all + "]");
    // The list is still on its way when the favourite is set. Counted now it would be empty and
    // the map accepted; only after the wait do its 30 entries show that it is full.
    auto list = maps.LoadDatas({DATA::FAVORITE});
    bool isTold = false;
    auto answer = Until(maps.SetFavorite("map/Park", true, [&isTold] { isTold = true; }));
    ASSERT_FALSE(answer);
    EXPECT_EQ(answer.Error().text, MapInfoRegistry::TooManyFavorites);
    EXPECT_TRUE(isTold);
}

TEST_F(MapInfoTest, TheLastSearchForARoomKeepsOnlyWhatThereIs) {
    RoomSearchFilter fresh = RoomSearchFilter::Get();
    EXPECT_EQ(fresh.MaxUserIndex, 1);
    Say("maps/favorite/get", R"("maps":[{"mapCode":"own"}])");
    Say("maps/custom/code/get", R"("infos":[)" + Record("own") + "]");
    EXPECT_TRUE(Until(maps.LoadDatas({DATA::FAVORITE})));
    struct Case {
        Codes given;
        Codes left;
        int32_t lastCapacity;
    };
    // The first map that is found decides. After an official one the built maps are dropped; a
    // built one stays alone. map/Beach alone has two capacities, so the last index is 1; the other
    // cases use the general three, so it is 2.
    for (const Case& each : {Case{{"map/Beach", "own", "map/Gone"}, {"map/Beach"}, 1},
                             {{"own", "map/Beach"}, {"own"}, 2},
                             {{"gone", "own"}, {"own"}, 2},
                             {{"map/Beach", "map/Park"}, {"map/Beach", "map/Park"}, 2}}) {
        // These indexes lie beyond their lists. The capacity comes back as the last one there is,
        // the subject as 0 and the observation as 2.
        RoomSearchFilter::Save(
            {.MapCodes = each.given, .SubjectIndex = 4, .MaxUserIndex = 9, .ObservationIndex = 5});
        RoomSearchFilter kept = RoomSearchFilter::Get();
        EXPECT_EQ(kept.MapCodes, each.left);
        EXPECT_EQ(kept.MaxUserIndex, each.lastCapacity);
        EXPECT_EQ(kept.SubjectIndex, 0);
        EXPECT_EQ(kept.ObservationIndex, 2);
    }
    // The user has been on maps that nobody else likes, too.
    Say("maps/recent-visited/get", R"("maps":[{"mapCode":"seen"}])");
    Say("maps/custom/code/get", R"("infos":[)" + Record("seen") + "]");
    EXPECT_TRUE(Until(maps.LoadDatas({DATA::VISITED})));
    // With IsRecently a built map and an official one may stand together; the unknown code is
    // still dropped.
    RoomSearchFilter::Save({.IsRecently = true, .MapCodes = {"seen", "map/Park", "gone"}});
    EXPECT_EQ(RoomSearchFilter::Get().MapCodes, (Codes{"seen", "map/Park"}));
    RoomSearchFilter::Clear();
    EXPECT_FALSE(RoomSearchFilter::HasSaved());
}

TEST_F(MapInfoTest, ANewRoomTakesOverWhatFits) {
    EXPECT_EQ(RoomCreateSetting::Get().ObservationIndex, RoomCreateSetting::DISALLOW_OBSERVER);
    // What is carried over is the capacity, not its index: index 1 means 8 in the general list,
    // and 8 is at index 0 on map/Beach.
    RoomCreateSetting::Save({.MaxUserIndex = 1, .ObservationIndex = 7});
    EXPECT_EQ(RoomCreateSetting::GetNewMaxUserIndex("map/Beach"), 0);
    RoomCreateSetting::Save({.MaxUserIndex = 2, .ObservationIndex = 2});
    // Nobody offers 20 there.
    EXPECT_EQ(RoomCreateSetting::GetNewMaxUserIndex("map/Beach"), 0);
    RoomCreateSetting::Clear();
    // Unlike the search filter, a cleared room setting still counts as saved, and observers are
    // then allowed where a fresh one disallows them.
    EXPECT_TRUE(RoomCreateSetting::HasSaved());
    EXPECT_EQ(RoomCreateSetting::Get().ObservationIndex, RoomCreateSetting::ALLOW_OBSERVER);
    EXPECT_EQ(RoomCreateSetting::Get().MaxUserIndex, 1);
}

TEST_F(MapInfoTest, LabelsFollowTheCounters) {
    auto& ratio = world.Create("Ratio");
    auto& lately = world.Create("Lately");
    ratio.Add<WorldMapLikeRatioUI>(
        [&](auto& widget) { widget.textRataio = ratio.Add<engine::Label>(); });
    lately.Add<WorldMapPlayInfoUI>(
        [&](auto& widget) { widget.text = lately.Add<engine::Label>(); });
    // Wide enough that the ellipsis doesn't cut off the text that is checked below.
    engine::UiRect::Of(lately).SetWidth(1000);
    world.Step();
    EXPECT_EQ(ratio.Get<engine::Label>()->text, "–");
    Say("maps/sub-infos/get",
        R"("maps":[{"mapCode":"map/Park","like":3,"hate":1,"recentVisitors":12345}])");
    ratio.Get<WorldMapLikeRatioUI>()->SetData(maps.GetMapInfo("map/Park"));
    lately.Get<WorldMapPlayInfoUI>()->SetData(maps.GetMapInfo("map/Park"));
    // Three likes of four votes are 75 percent. The step after it lets the other label catch up
    // too.
    Until([&] { return ratio.Get<engine::Label>()->text == "75%"; });
    world.Step();
    EXPECT_TRUE(lately.Get<engine::Label>()->text.contains("QW_Lobby_Main_RecentVisit"));
}

}  // namespace
}  // namespace VezeZurozu::Net::World
