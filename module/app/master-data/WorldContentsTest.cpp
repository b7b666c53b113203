/*
 * Checks loading and lookups against prepared answers, and the reading of season cards. A test
 * sets the service's answer with Say, drives a loading routine to its end with Run, and then looks
 * at what WorldContents tells and which requests went out. The second test depends on the order of
 * its steps, as the kept text and the load time carry over from one Load to the next.
 */
#include "module/app/master-data/WorldContents.h"

#include "module/QUVELO.API/RecordingService.h"
#include "module/QUVELO/wardrobe/AssetPrepareRequests.h"
#include "module/app/master-data/KondriSeason.h"

namespace VezeZurozu::Net {
namespace {

using Texts = std::vector<std::string>;

class WorldContentsTest : public RecordingService {
protected:
    void Say(const std::string& body, const std::string& etag = "\"1\"") {
        engine::HttpResponse response{.status = 200, .body = body};
        response.headers.Set("Etag", etag);
        answers[target] = response;
    }
    void Run(engine::Routine routine) {
        auto handle = engine::Dispatcher::Start(std::move(routine));
        // Bounded, so that a routine that doesn't end fails the check instead of hanging. The
        // assertion leaves Run alone, not the test that called it.
        ASSERT_TRUE(world.RunUntil(
            [&handle] {
                std::this_thread::sleep_for(std::chrono::microseconds(200));
                return handle.Done();
            },
            1000));
    }
    static std::string Codes() {
        std::string codes;
        // A space follows each code, also the last, so expected texts end in one and a map without
        // a code would show as a stray space.
        for (const auto& map : WorldContents::GetValidMaps()) codes += map->mapName() + " ";
        return codes;
    }

    // Has to match what ContentsURL builds, or the prepared answer belongs to another request.
    std::string target = "/service/world/contents?platform=" + QuveloService::Platform() +
                         "&version=" + QuveloService::Version() + "&language=English&link=true";
};

// Mixes good entries with ones that must not be listed: hidden maps, the code All_Space, a map
// without a code and a plain string. Graded settings repeat one value six times, so the result is
// the same for whichever of these places the device's grade picks.
constexpr const char* document = R"({
    "background": [
        {"resourceIDs": ["map/Park"], "displayName": "Park", "dates": ["2024.01.02"], "flag": "new",
         "media": ["wide", "a", "b"]},
        {"resourceIDs": ["map/Old"], "disable": true, "id": "feed"},
        {"resourceIDs": ["map/Older"], "disable": true, "id": "own", "feedMapId": "map/Beach"}, {"resourceIDs": ["All_Space"]}, {"displayName": "no code"}, "unreadable",
        {"resourceIDs": ["map/Beach"], "flag": "EVENT", "id": "beach"}],
    "settings": [
        {"displayName": "roomCapacityOptions", "resourceIDs": ["5", "10", "x"]},
        {"displayName": "customRoomCapacityOptions: map/Park , map/Beach", "resourceIDs": ["4", "8"]},
        {"displayName": "defaultRoomCapacity", "resourceIDs": ["9", "9", "9", "9", "9", "9"]},
        {"displayName": "customWarningRoomCapacity:map/Old", "resourceIDs": ["7", "7", "7", "7", "7", "7"]},
        {"displayName": "quveloQuality", "resourceIDs": ["veryfast", "veryfast", "veryfast", "veryfast", "veryfast", "veryfast"]},
        {"displayName": "recommendList", "resourceIDs": ["first", "gone"]},
        {"displayName": "first", "resourceIDs": ["map/Beach"]},
        {"displayName": "opCreatorMap", "dates": ["own1", "map/Park", "own2"], "description": "Made by you"}]})";

TEST_F(WorldContentsTest, TellsOfMapsAndSettings) {
    EXPECT_EQ(WorldContents::GetDefaultRoomCapacity(), 0);
    EXPECT_EQ(WorldContents::textureQuality(), Quvelo::TextureQuality::Fast);
    Say(document);
    Run(WorldContents::Load());
    EXPECT_EQ(Codes(), "map/Park map/Beach ");
    auto park = WorldContents::Find("map/Park");
    EXPECT_EQ(park->screenshotImages(), (Texts{"a", "b"}));
    EXPECT_EQ(park->creationDate() + "|" + park->updateDate(), "2024.01.02|");
    // The flag is written "new" in lower case, and the comparison is exact.
    EXPECT_FALSE(park->Is(WorldContent::Flag::NEW));
    EXPECT_TRUE(WorldContents::Find("map/Beach")->Is(WorldContent::Flag::EVENT));
    EXPECT_FALSE(WorldContents::Find("map/Old"));
    EXPECT_TRUE(WorldContents::FindAny("map/Old"));
    EXPECT_EQ(WorldContents::GetFeedMapCode("map/Old"), "feed");
    // The map's own id, "own", is passed over for that of map/Beach, which its feedMapId names.
    EXPECT_EQ(WorldContents::GetFeedMapCode("map/Older"), "beach");

    EXPECT_EQ(WorldContents::GetRoomCapacityOptions(), (std::vector{5, 10, 0}));
    EXPECT_EQ(WorldContents::GetRoomCapacityOptions("map/Beach"), (std::vector{4, 8}));
    EXPECT_EQ(WorldContents::GetRoomCapacityOptionIndex(8, "map/Park"), 1);
    // The options for all maps are 5, 10 and 0, so 8 isn't among them.
    EXPECT_EQ(WorldContents::GetRoomCapacityOptionIndex(8), -1);
    EXPECT_EQ(WorldContents::GetRoomCapacityOptionAt(3), 0);
    // Its own warning doesn't take the other values away.
    EXPECT_EQ(WorldContents::GetWarningRoomCapacity("map/Old"), 7);
    EXPECT_EQ(WorldContents::GetDefaultRoomCapacity("map/Old"), 9);
    // The document has a warning for map/Old but none for all maps.
    EXPECT_EQ(WorldContents::GetWarningRoomCapacity(), 0);

    EXPECT_EQ(WorldContents::textureQuality(), Quvelo::TextureQuality::VeryFast);
    EXPECT_EQ(WorldContents::recommendedMaps(), Texts{"map/Beach"});
    // map/Park drops out because it is a visible official map.
    EXPECT_EQ(WorldContents::operatorCreatorMapList(), (Texts{"own1", "own2"}));
}

TEST_F(WorldContentsTest, WhatIsKeptComesFirstAndABadAnswerChangesNothing) {
    Say(R"({"background": [{"resourceIDs": ["map/One"]}]})");
    Run(WorldContents::Load());
    // Comes within a minute of the first, so it sends no second request.
    Run(WorldContents::Load());
    EXPECT_EQ(requests.size(), 1U);

    // Forgets the document and the load time but not the device's text, which then serves Load
    // without a request.
    WorldContents::Dispose();
    Run(WorldContents::Load());
    EXPECT_EQ(Codes(), "map/One ");
    EXPECT_EQ(requests.size(), 1U);

    // Kept for long, so the service is asked.
    for (const char* bad : {"<html>", R"({"error": "closed"})"}) {
        // The first text isn't JSON; the second is, but has neither list. A failure doesn't renew
        // the load time, so each Load asks again.
        Say(bad, "\"2\"");
        Run(WorldContents::Load());
        EXPECT_EQ(Codes(), "map/One ");
    }
    // Nor does the service hear that the bad text is here.
    Say(R"({"background": [{"resourceIDs": ["map/Two"]}]})");
    Run(WorldContents::Load());
    // An empty header shows that the tag was cleared along with the kept text.
    EXPECT_EQ(requests.back().headers.Get("If-None-Match"), "");
    EXPECT_EQ(Codes(), "map/Two ");
}

TEST_F(WorldContentsTest, SeasonsOfBuildingAreReadFromTheHomesCards) {
    auto card = [](const std::string& id, const std::string& start) {
        QuveloCardModel made;
        made.id = id;
        made.options = R"({"start":")" + start +
                       R"(","end":"2024.02.01 00:00:00","award":"2024.02.03 12:00:00"})";
        made.images = {"on", "off"};
        return made;
    };
    // "4" drops out for the dashes in its start and "x" for not being a number. 12 and 3 remain,
    // the higher one first.
    auto seasons = KondriSeasonData::List(
        {card("3", "2024.01.01 00:00:00"), card("4", "2024-01-01 00:00:00"),
         card("x", "2024.01.01 00:00:00"), card("12", "2024.01.01 00:00:00")});
    ASSERT_EQ(seasons.size(), 2U);
    EXPECT_EQ(seasons[0].Season, 12);
    EXPECT_TRUE(seasons[1].IsStarted(seasons[1].EndDate));
    // The pictures are those of the card in any case.
    EXPECT_EQ(KondriSeasonData(card("x", "")).SeasonOffTexture, "off");
}

}  // namespace
}  // namespace VezeZurozu::Net
