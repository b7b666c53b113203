/*
 * Checks the regional services against a simulated network: the addresses and bodies that go out,
 * and what becomes of the answers. The fixture's service answers the template calls and can be
 * told to refuse or cut one of them, while other tests put a fixed answer behind an address. Wait
 * runs the simulated world until a call has its result. Settings, user and region are shared state
 * that the tests change directly before they call.
 */
#include <gtest/gtest.h>

#include "engine/base/Date.h"
#include "engine/base/Hash.h"
#include "engine/base/Record.h"
#include "engine/base/Text.h"
#include "engine/device/Device.h"
#include "engine/net/Url.h"
#include "module/QUVELO.API/QuveloService.h"
#include "module/QUVELO.GUI/screen/Loading.h"
#include "module/app/regional-vlog/service/DDAnalyticsManager.h"
#include "module/app/regional-vlog/service/DDFollowManager.h"
#include "module/app/regional-vlog/service/RegionalService.h"
#include "module/app/regional-vlog/service/VLogServer.h"
#include "module/app/regional-vlog/testing/RegionalTest.h"

namespace QuveloHesparo {

namespace {

using Settings = QuveloRuntimeSettings;

class ServiceTest : public RegionalTest {
protected:
    std::string LastAddress() const { return world.http.Requests().back().url; }
    /// "PLLP" for templates that are upright, wide, wide, upright; as the service lists them.
    std::string Ordered(const std::string& shapes) {
        // This replaces the fixture's templates. They differ only in shape, so the string that
        // comes back shows the order of shapes, not which template went where.
        service.templates = engine::Json::List();
        for (char shape : shapes) {
            engine::Json each = engine::Json::Object();
            service.templates.Add(each.Set("tags", "T").Set("portrait", shape == 'P'));
        }
        std::string order;
        for (const VLogContent& each : *Wait(VLogServer::LoadTemplateList("T")))
            order += each.portrait ? 'P' : 'L';
        return order;
    }
};

TEST_F(ServiceTest, EachRegionHasItsOwnAddresses) {
    Settings& global = Settings::Active();
    global.regionalHost = "https://api";
    global.regionalUserHost = "https://users";
    global.regionalStoreHost = "https://store";
    EXPECT_EQ(VLogServer::ServerAPI(), "https://api/quvelo/global/video/api/template/");
    EXPECT_EQ(VLogServer::UGCServerAPI(), "https://users/quvelo/global/video/api/ugc/");
    // The store's path says "activity" although the region is global; only the API paths change
    // with the region.
    EXPECT_EQ(VLogServer::ResourcesPath(), "https://store/quvelo/activity/one_video/");
    engine::Device::Now().language = "Korean";
    EXPECT_EQ(VLogServer::GetLanguageCode(), "KR");
    // A language without a code of its own falls back to English.
    engine::Device::Now().language = "German";
    EXPECT_EQ(VLogServer::GetLanguageCode(), "EN");
    // The region outweighs the device, which is still set to German here.
    Settings::serviceRegion() = Settings::ServiceRegion::China;
    EXPECT_EQ(VLogServer::GetLanguageCode(), "CN");
    EXPECT_TRUE(VLogServer::ServerAPI().ends_with("/quvelo/activity/video/api/template/"));
}

TEST_F(ServiceTest, UprightTemplatesMoveTogether) {
    // In the first four cases one wide template changes places with the upright one behind it.
    // "PLLP" and "LPP" stay as they are, so this is no plain sort with the upright ones in front.
    const std::pair<const char*, const char*> cases[] = {{"PLP", "PPL"},   {"LLP", "LPL"},
                                                         {"PPLP", "PPPL"}, {"LPLP", "LPPL"},
                                                         {"PLLP", "PLLP"}, {"LPP", "LPP"}};
    for (const auto& [told, shown] : cases) EXPECT_EQ(Ordered(told), shown) << told;
}

TEST_F(ServiceTest, ATemplateComesWithAllThatLiesInIt) {
    auto templates = Wait(VLogServer::LoadTemplateList("HOT"));
    // The lines below read the first and second element, so the test has to stop here if the list
    // is shorter.
    ASSERT_EQ(templates->size(), 3);
    const VLogContent& stage = templates->front();
    EXPECT_EQ(stage.baseName, "On stage");
    EXPECT_EQ(stage.baseTag, "HOT");
    EXPECT_EQ((*templates)[1].baseThumbnailRatio, 0.5625F);
    // Counted after the list has loaded, so that only the requests for the details make the
    // difference.
    size_t before = world.http.Requests().size();
    auto detail = Wait(VLogServer::LoadContentData(stage));
    ASSERT_EQ(detail->videoInfo.size(), 2);
    EXPECT_EQ(detail->videoInfo[1].postLUTScale, 150);
    EXPECT_EQ(detail->videoInfo[1].timeOn, 2000);
    EXPECT_EQ(detail->textInfo.size(), 1);
    // What a template doesn't have isn't asked for; lists of ids stay lists.
    EXPECT_EQ(world.http.Requests().size(), before + 2);
    EXPECT_TRUE(world.http.Requests()[before].url.ends_with("getVideoInfo?videoIds=v1,v2&lang=EN"));
    // One part that fails makes the whole detail fail, even though the videos could be had.
    service.Refuse("getTextInfo");
    EXPECT_FALSE(Wait(VLogServer::LoadContentData(stage)));
}

TEST_F(ServiceTest, AFailedListIsAnErrorAndNoEmptyOne) {
    // A refusal arrives as HTTP status 500 and a cut connection as code 0.
    // RegionalService::IsUnanswered holds for both, so a caller can tell them from a list that is
    // really empty.
    service.Refuse("getTags");
    EXPECT_EQ(Wait(VLogServer::LoadTagList()).Error().code, 500);
    service.Allow("getTags");
    service.Cut("getTags");
    EXPECT_EQ(Wait(VLogServer::LoadTagList()).Error().code, 0);
    service.Allow("getTags");
    EXPECT_EQ(Wait(VLogServer::LoadTagList())->size(), 4);
    // Banners are China's.
    size_t before = world.http.Requests().size();
    EXPECT_TRUE(Wait(VLogServer::LoadBannerList())->empty());
    EXPECT_EQ(world.http.Requests().size(), before);
}

TEST_F(ServiceTest, OnlyAYesIsAYes) {
    EXPECT_TRUE(Wait(VLogServer::CheckIsUGC()));
    // Another account's code, for which the service doesn't confirm a creator.
    QuveloUserInfo::Instance().hashCode = "somebody";
    EXPECT_FALSE(Wait(VLogServer::CheckIsUGC()));
    // The request succeeds here, but its result is a text; only a real true may count.
    world.http.Answer(VLogServer::UGCServerAPI() + "isCreator", R"({"result": "server error"})");
    EXPECT_FALSE(Wait(VLogServer::CheckIsUGC()));
    // TextCheck has two levels: the outer one says whether there was an answer, the inner one
    // whether the text may be used. The "&" would separate two form fields if it weren't escaped.
    EXPECT_TRUE(*Wait(VLogServer::TextCheck("hello, you & me")));
    EXPECT_FALSE(*Wait(VLogServer::TextCheck("forbidden")));
    service.Cut("textCheck");
    // Without the star: a cut connection is an error and not a verdict on the text.
    EXPECT_FALSE(Wait(VLogServer::TextCheck("hello")));
    // No call may leave the overlay open, not even the one that was cut.
    EXPECT_FALSE(Loading::HasLoading());
}

TEST_F(ServiceTest, TheLoginTravelsOnlyWhereNobodyReadsAlong) {
    Settings::SetAuthToken("secret");
    // Only the request matters here. With the fixture's own host the token is missing from the
    // body, although one is set.
    std::ignore = Wait(VLogServer::TextCheck("hello"));
    EXPECT_EQ(world.http.Requests().back().body, "ddId=me-code&content=hello");
    Settings::Active().regionalUserHost = "https://users.test";
    world.http.Answer("https://users.test", R"({"result": true})");
    EXPECT_TRUE(*Wait(VLogServer::TextCheck("hello")));
    // Now that the host begins with https, the token stands between the other two fields.
    EXPECT_EQ(world.http.Requests().back().body, "ddId=me-code&token=secret&content=hello");
}

TEST_F(ServiceTest, DraftsComeAsTextOrAsObject) {
    const std::string draft =
        R"({"portrait": true, "boothList": [{"boothId": "Dance", "timeOn": 2500}]})";
    // The second answer holds the same draft as a JSON string, with its quotes escaped, so it has
    // to be parsed twice.
    const std::string answers[] = {R"({"result": )" + draft + "}",
                                   R"({"result": )" + engine::Json(draft).Write() + "}"};
    for (const std::string& answer : answers) {
        world.http.Answer(VLogServer::UGCServerAPI() + "getDraft", answer);
        auto stored = Wait(VLogServer::LoadUGCDraftData("7"));
        ASSERT_TRUE(stored) << answer;
        EXPECT_EQ(stored->data.boothList.at(0).timeOn, 2500);
    }
    world.http.Answer(VLogServer::UGCServerAPI() + "getDraft", R"({"result": null})");
    // A null result is a failure and not a draft without content.
    EXPECT_FALSE(Wait(VLogServer::LoadUGCDraftData("7")));
}

TEST_F(ServiceTest, TemplatesAreSentInTheirOrder) {
    UGCData data{.uperDdid = "me-code", .portrait = true, .thumbnailRatio = 0.75F};
    // The inner braces fill the VLogElementInfo base, then come width 1 and height 2.
    data.pipList.push_back({{.position = "3,4", .timeOff = 9}, 1, 2});
    // The text is compared as a whole, so a field that moves, is renamed or is left out when empty
    // breaks the test. The order is that of the ENGINE_RECORD lists, where a photo's width and
    // height come before the fields of its base.
    EXPECT_EQ(
        engine::ToJson(data).Write(),
        R"({"uperDdid":"me-code","uperCode":"","templateName":"","uperName":"","tag":"","portrait":true,)"
        R"("thumbnailRatio":0.75,"topic":"","creatorLang":"","boothList":[],"textList":[],"stickerList":[],)"
        R"("pipList":[{"width":1,"height":2,"position":"3,4","angle":0,"timeOn":0,"timeOff":9,"isCut":false}]})");
}

TEST_F(ServiceTest, OnlyTheOwnerDeletesATemplate) {
    EXPECT_FALSE(Wait(VLogServer::DeleteUGCTemplate("1")));
    EXPECT_TRUE(Wait(VLogServer::DeleteUGCTemplate("3")));
    // The refused call left the service's list alone; only the second one took a template out.
    EXPECT_EQ(service.templates.Size(), 2);
}

TEST_F(ServiceTest, PelksNewestTemplatesComeFirst) {
    auto templates = Wait(VLogServer::LoadTemplateListPelk());
    ASSERT_EQ(templates->size(), 3);
    EXPECT_EQ(templates->at(0).baseId, "9");
    EXPECT_EQ(templates->at(2).baseId, "5");
    // The service tells only "sea.jpg"; PelkContent::SetContent puts the folder of id 9 in front.
    EXPECT_EQ(templates->at(0).baseThumbnailPath, VLogServer::CdnPrefix() + "template/9/sea.jpg");
}

TEST_F(ServiceTest, StatisticsGoOutOneByOneAndSigned) {
    QuveloService::SetDUID("device");
    // Answers are held back, so the first post stays on its way and the second has to wait.
    world.http.Hold();
    DDAnalyticsManager::SendAnalytics("vlog", "vlog.start");
    // The user changes between the two events: the first must still carry "me", the second
    // "other".
    QuveloUserInfo::Instance().userId = "other";
    DDAnalyticsManager::SendAnalytics("vlog", "vlog.tab.select",
                                      engine::Json::Object().Set("place", "HOT"));
    world.Run(1);
    // Two events but one request: the second goes out only after the first is released.
    ASSERT_EQ(world.http.Requests().size(), 1);
    engine::HttpRequest first = world.http.Requests()[0];
    EXPECT_EQ(first.headers.Get("t"), engine::Hash::Sha1Hex("1deviceinhouse"));
    // The record is escaped within the form: %7B is an opening brace and %22 a quote. The
    // application is "Template" because the region isn't China, although "vlog" was passed.
    EXPECT_TRUE(first.body.starts_with("seq=1&d=%7B%22appid%22%3A%22Template%22%2C%22duid%22"));
    EXPECT_TRUE(
        engine::Url::Unescape(first.body).ends_with(R"("e":"vlog.start","args":{"userid":"me"}})"));
    world.http.Release(0);
    world.Run(0.1);
    ASSERT_EQ(world.http.Requests().size(), 2);
    EXPECT_TRUE(engine::Url::Unescape(world.http.Requests()[1].body)
                    .ends_with(R"("args":{"place":"HOT","userid":"other"}})"));
    // Otherwise the queue, which outlives this test, would still wait for its second post.
    world.http.Release(1);
    world.Run(0.1);
}

TEST_F(ServiceTest, TimeStampsAreWhatTheClockShows) {
    engine::Date::SetZone("Asia/Seoul");
    EXPECT_EQ(RegionalService::Seconds(), 1704067200 + 9 * 3600);
    // The zone is set for the whole process, so it has to be put back for the tests that follow.
    engine::Date::SetZone("UTC");
}

TEST_F(ServiceTest, NobodyIsFollowedBeforeTheListsAreThere) {
    Settings::Active().APIHost = "https://gate.test";
    auto& follows = DDFollowManager::Instance();
    auto load = [&] {
        auto loading = engine::Dispatcher::Start(follows.InitFollowData());
        world.RunUntil([&] { return loading.Done(); });
    };
    // The answer belongs to the host, so both list requests and AddFollow get the same one.
    world.http.Answer("https://gate.test", R"({"isSuccess": false})");
    load();
    EXPECT_FALSE(follows.Initialized());
    world.http.Answer("https://gate.test",
                      R"({"isSuccess":true, "followingBookmarkUsers": [{"userId": "mia"}]})");
    load();
    // A bookmarked user counts as followed, even with no ordinary list in the answer.
    EXPECT_TRUE(follows.CheckIsFollowing("mia"));
    EXPECT_FALSE(follows.CheckIsFollowing("Mia"));
    EXPECT_TRUE(Wait(follows.Following("leo")));
    // The request went well, but the lists are a copy from before and change only with the next
    // load.
    EXPECT_FALSE(follows.CheckIsFollowing("leo"));
}

}  // namespace

}  // namespace QuveloHesparo
