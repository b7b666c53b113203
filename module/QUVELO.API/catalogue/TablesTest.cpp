/*
 * Checks the catalogue's tables against bodies that each test puts into a simulated world. A test
 * first serves its JSON, then loads the table, which runs the Initialize routine to its end, and
 * only then looks things up. Some tests also hand data over directly or let a simulated shell
 * answer, to show how those sources combine with the catalogue or replace it. The booth tests
 * build on the same fixture.
 */
#include <gtest/gtest.h>

#include "engine/base/Record.h"
#include "engine/device/Device.h"
#include "engine/testing/TestWorld.h"
#include "module/QUVELO.API/QuveloService.h"
#include "module/QUVELO.API/catalogue/QuveloBanners.h"
#include "module/QUVELO.API/catalogue/QuveloBoothContents.h"
#include "module/QUVELO.API/catalogue/QuveloContents.h"
#include "module/QUVELO.API/catalogue/QuveloKeywords.h"
#include "module/QUVELO.API/catalogue/QuveloNotices.h"
#include "module/QUVELO.API/catalogue/QuveloOfficialAccounts.h"

namespace {

using Lines = std::vector<std::string>;

class TablesTest : public testing::Test {
protected:
    TablesTest() {
        // Serve and the answers below spell out the same root, so a change here has to be made
        // there too.
        QuveloService::hosts().API = "https://api.test/oapi";
        world.http.Answer("https://api.test/oapi/", engine::HttpResponse{.status = 404});
        world.http.Answer("https://api.test/oapi/v2/contents/version", "{}");
    }
    void Serve(const std::string& path, const std::string& body) {
        world.http.Answer("https://api.test/oapi/" + path, body);
    }
    void Load(engine::Routine routine) {
        engine::RoutineHandle loading = engine::Dispatcher::Start(std::move(routine));
        // The world moves on in at most 20 rounds, so a routine that never finishes fails at the
        // assert instead of hanging the run.
        for (int i = 0; i < 20 && !loading.Done(); ++i) world.Settle();
        ASSERT_TRUE(loading.Done());
    }
    engine::TestWorld world;
};

TEST_F(TablesTest, KeywordsShowTheirWords) {
    // Before anything is loaded, a keyword is its own word, with its letter case kept.
    EXPECT_EQ(QuveloKeywords::Get("Hat"), "Hat");
    Serve("properties/CONTENTS_KEYWORD", R"({"json":{"hat":"모자","odd":3}})");
    Load(QuveloKeywords::Initialize());
    // Keys match in any letter case: "HAT" finds "hat". The value of "odd" is a number and not a
    // text, so that key falls back to itself.
    EXPECT_EQ(QuveloKeywords::Get("HAT"), "모자");
    EXPECT_EQ(QuveloKeywords::Get("odd"), "odd");
}

TEST_F(TablesTest, OfficialAccountsComeFromTheCatalogueOrTheShell) {
    Serve("officialAccounts", R"({"results":[{"type":"NEWS","userId":"catalogue"}]})");
    // Too early: there is nothing yet, and the catalogue's must still come.
    QuveloOfficialAccounts::SetOfficialAccounts(
        R"({"accounts":{"OFFICIAL_QUVELO":{"userId":"keyed"}}})");
    EXPECT_FALSE(QuveloOfficialAccounts::IsInitialized());
    // An account that isn't found still yields a default one, and that one can receive gifts.
    EXPECT_TRUE(QuveloOfficialAccounts::Find("news").canReceiveGift);

    Load(QuveloOfficialAccounts::Initialize());
    // Loading adds the catalogue's "NEWS" without dropping the "keyed" account that was set before
    // it. The two shapes differ: "results" is a list whose entries name their type, "accounts" is
    // an object with the type as key.
    EXPECT_EQ(QuveloOfficialAccounts::Find("news").userId, "catalogue");
    EXPECT_EQ(
        QuveloOfficialAccounts::GetAccount(QuveloOfficialAccountType::OFFICIAL_QUVELO)->userId,
        "keyed");

    // The shell's entry wins over the catalogue's of the same type, even when the letter case
    // differs. An empty object then takes the shell's entry away, and the catalogue's shows again.
    QuveloOfficialAccounts::SetOfficialAccounts(
        R"({"results":[{"type":"news","userId":"shell"}]})");
    EXPECT_EQ(QuveloOfficialAccounts::Find("NEWS").userId, "shell");
    QuveloOfficialAccounts::SetOfficialAccounts("{}");
    EXPECT_EQ(QuveloOfficialAccounts::Find("NEWS").userId, "catalogue");
}

TEST_F(TablesTest, NoticesAreFoundByTheThingsThatNameThem) {
    Serve("notices", R"({"popups":[{"id":"a","title":"old"},{"id":"a","title":"new"}],
                         "Camera":[{"title":"smile"}]})");
    Load(QuveloNotices::Initialize());
    EXPECT_EQ(QuveloNotices::Instance().Camera[0].title, "smile");
    // Two popups share the id "a"; the later one in the list wins.
    EXPECT_EQ(QuveloContents::popupMap()["a"]->title, "new");
    // Text that can't be parsed throws and leaves the loaded notices in place, so Camera still has
    // its one entry.
    EXPECT_THROW(QuveloNotices::SetNotices("{"), std::invalid_argument);
    EXPECT_EQ(QuveloNotices::Instance().Camera.size(), 1U);
}

// The height of a world banner is weighed against the device's memory in MB. With 3000 and a home
// banner of 4096 both worlds go, though QUVELO PARK needs just 2048. Without a home banner its own
// 2048 decides: 3000 keeps it, 1000 doesn't. News stays in each case despite its 9999, because it
// is no world.
TEST_F(TablesTest, SmallDevicesSeeNoBannersOfWorlds) {
    struct Case {
        int memory;
        int homeNeeds;
        std::string expected;
    };
    const Case cases[] = {{3000, 4096, "News "},
                          {8192, 4096, "QUVELO WORLD! News QUVELO PARK! "},
                          {3000, 0, "News QUVELO PARK! "},
                          {1000, 0, "News "}};
    for (const Case& test : cases) {
        engine::Device::Now().memoryMb = test.memory;
        QuveloBanners banners;
        auto add = [](std::vector<QuveloBanner>& list, const char* title, int height) {
            list.emplace_back().title = title;
            list.back().height = height;
        };
        // Zero stands for a Home list without a world banner.
        if (test.homeNeeds) add(banners.Home, "QUVELO WORLD", test.homeNeeds);
        add(banners.Home, "News", 9999);
        add(banners.Discover, "QUVELO PARK", 2048);
        banners.CheckWorldBannerCondition();
        std::string left;
        for (const auto* list : {&banners.Home, &banners.Discover}) {
            for (const QuveloBanner& banner : *list) {
                // The "!" marks banners that need a login: the check sets this on the worlds it
                // keeps and leaves News alone.
                left += banner.title + (banner.needLogin ? "! " : " ");
            }
        }
        EXPECT_EQ(left, test.expected) << test.memory << " " << test.homeNeeds;
    }
}

// --- Booths ----------------------------------------------------------------------------------------

class BoothsTest : public TablesTest {
protected:
    using Booths = QuveloBoothContents;
    using Places = QuveloBoothContentVisibility;
    // Keeps the order of the booths, so the comparisons check the order as well.
    static Lines IdsOf(const std::vector<Booths::Booth>& booths) {
        Lines ids;
        for (const auto& booth : booths) ids.push_back(booth->id);
        return ids;
    }
};

TEST_F(BoothsTest, AreFoundByWhatTheyAreFor) {
    Serve("v3/booths", R"({"keywords":["party"],"contents":[
        {"id":"one","title":"X","maxUserCount":1,"cameraType":["FULL","closeup"],
         "content":{"id":"i","keywords":["party","beach"]}},
        {"id":"many","title":"X","maxUserCount":7,"visibility":["AR"],
         "content":{"id":"i","keywords":["party"]}},
        {"id":"none","maxUserCount":0,"visibility":["moon"],"content":{"id":"i","keywords":["party"]}},
        {"id":"bare","title":"Y","content":{"id":"i"}},
        {"id":"over","endDate":1,"content":{"id":"i","keywords":["party"]}},
        {"id":"empty"}]})");
    Load(Booths::Initialize());
    EXPECT_EQ(Booths::Keywords(), Lines{"party"});
    EXPECT_EQ(Booths::Find("bare")->title, "Y");
    EXPECT_FALSE(Booths::Find("nowhere"));
    // "one" and "many" share the title X, and the later of them is found.
    EXPECT_EQ(Booths::FindWithCode("X")->id, "many");
    // "over" ended long ago and "empty" has no content, so both are left out, as is "none" with
    // its unknown place and zero users. A booth without a visibility, like "one", shows in every
    // place asked for here, while "many" with AR shows for Camera but not for Booth.
    EXPECT_EQ(IdsOf(Booths::AllContetns(Places::All)), (Lines{"one", "many", "bare"}));
    EXPECT_EQ(IdsOf(Booths::AllContetns(Places::Booth)), (Lines{"one", "bare"}));
    EXPECT_EQ(IdsOf(Booths::Search("party", Places::Camera)), (Lines{"one", "many"}));
    // Unlike the keys of the keyword table, a booth's keywords match only in their exact letter
    // case.
    EXPECT_TRUE(Booths::Search("Party", Places::All).empty());

    using enum QuveloBoothConstants::CameraType;
    // The first slot of userCount takes the booth for 1 user and the fifth the one for 7; slots
    // left out count as false. One matching keyword is enough, so "beach" finds "one" although
    // "moon" finds nothing. "bare" has no keywords and appears in none of the results, not even
    // for the empty filter.
    const std::pair<Booths::Filter, Lines> filters[] = {
        {{}, {"one", "many"}},
        {{.userCount = {true, false, false, false, false}}, {"one"}},
        {{.userCount = {false, false, false, false, true}}, {"many"}},
        {{.userCount = {true, false}}, {"one"}},
        {{.cameraTypes = Full}, {"many"}},
        {{.keywords = {"beach", "moon"}}, {"one"}},
        {{.places = Places::Booth}, {"one"}},
    };
    for (const auto& [filter, expected] : filters) {
        EXPECT_EQ(IdsOf(Booths::Search(filter)), expected) << &filter - &filters[0].first;
    }
}

TEST_F(BoothsTest, OutliveTheirCatalogue) {
    QuveloBoothContents booths;
    booths.contents.emplace_back().id = "kept";
    Booths::Set(booths);
    // The handle shares ownership of its booth, so it stays readable after Set has replaced the
    // catalogue, while a new lookup no longer finds it.
    Booths::Booth kept = Booths::Find("kept");
    Booths::Set({});
    EXPECT_EQ(kept->id, "kept");
    EXPECT_FALSE(Booths::Find("kept"));
}

TEST_F(BoothsTest, ComeFromTheShellToo) {
    world.shell.Answer("onFindBoothContentsJson", [](std::span<const engine::ShellValue> values) {
        auto listener = values.back().To<std::shared_ptr<engine::ShellHandler>>();
        // A single value means that only the listener was passed, as in the call without a
        // keyword. That call gets "", which has to come out as an empty list and not as an error.
        listener->FromShell("onFindBoothContentsJson",
                            {values.size() == 1 ? "" : R"({"contents":[{"id":"a"}]})"});
        return engine::ShellValue();
    });
    auto found = QuveloBoothsExtension::FindContentsAsync("party", Places::Booth);
    auto none = QuveloBoothsExtension::FindContentsAsync();
    ASSERT_TRUE(world.RunUntil([&] { return found.Ready() && none.Ready(); }));
    EXPECT_EQ(found.Get()->at(0).id, "a");
    EXPECT_TRUE(none.Get()->empty());
    // The place travels as its number, 1 for Booth. Only the start is compared, because the
    // listener follows as the last value.
    EXPECT_TRUE(world.shell.Calls()[0].starts_with(
        "booths.NativeProxyBooths.onFindBoothContentsJson(\"party\",1,"));
}

}  // namespace
