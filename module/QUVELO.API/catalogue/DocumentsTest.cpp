/*
 * Runs the versioned world document against a fake HTTP service and checks what each start of the
 * application asks for. The service answers from the fixture's members, so a test changes
 * `versions`, `body`, `status`, `application` or `isOffline` and calls Restart to begin again
 * under the new values. ReadWorld drives the request to its end and gives the text, and Asked
 * gives the requests since it was last looked at. Together they tell a document that was loaded
 * again from one that was kept.
 */
#include <gtest/gtest.h>

#include "engine/base/Preferences.h"
#include "engine/testing/TestWorld.h"
#include "module/QUVELO.API/QuveloService.h"
#include "module/QUVELO.API/catalogue/QuveloContentVersions.h"
#include "module/QUVELO.Assets/QuveloAssetRequest.h"
#include "module/QUVELO.Common/settings/PhoneUser.h"

namespace {

using Versions = QuveloContentVersions;
using engine::HttpResponse;

constexpr const char* versionsRoute = "GET https://api.test/oapi/v2/contents/version";
constexpr const char* worldRoute = "GET https://api.test/oapi/properties/WORLD";

/// A service whose documents say which version they are.
class DocumentsTest : public testing::Test {
protected:
    DocumentsTest() { Begin(); }

    // Runs for each start, so a changed `application` reaches QuveloService only through Restart.
    void Begin() {
        QuveloService::hosts().API = "https://api.test/oapi";
        QuveloService::hosts().Contents = "https://api.test/capi";
        QuveloService::SetVersion(application);
        QuveloService::SetLanguage("English");
        // The handler reads the members when a request comes, so a changed `body` or `status`
        // counts from the next request on without a new Answer.
        world.http.Answer("https://api.test/", [this](const engine::HttpRequest& request) {
            if (isOffline)
                return HttpResponse{.failure = Failure::Connection, .error = "no network"};
            // Answered before `status` and `body` are looked at: a test with status 500 spoils the
            // document but still gets its versions.
            if (request.url.contains("contents/version")) {
                return HttpResponse{.status = 200, .body = versions};
            }
            HttpResponse answer{.status = status, .body = body};
            if (status >= 400) answer.failure = Failure::Status;
            return answer;
        });
    }
    /// As after a kill: nothing was told to save itself.
    void Restart() {
        world.Restart();
        Begin();
        // Skips what earlier starts have asked, so that Asked lists only the requests of this one.
        asked = world.http.Requests().size();
    }
    std::string ReadWorld() {
        auto& request = Versions::WorldRequest();
        // Bounded, so a request that never completes fails the expectation below instead of
        // hanging the test.
        for (int i = 0; i < 10 && !request.isCompleted(); ++i) world.Settle();
        EXPECT_TRUE(request.isCompleted());
        return std::string(request.Document()["json"]["text"].Text());
    }
    std::vector<std::string> Asked() {
        std::vector<std::string> lines;
        const auto& requests = world.http.Requests();
        for (; asked < requests.size(); ++asked) {
            const std::string& url = requests[asked].url;
            // Cuts the query off to match the route constants; without a '?' find gives npos and
            // the whole address stays.
            lines.push_back(requests[asked].method + " " + url.substr(0, url.find('?')));
        }
        return lines;
    }

    using Failure = HttpResponse::Failure;
    using Lines = std::vector<std::string>;
    std::string application = "1.0";
    std::string versions = R"({"world":"1"})";
    std::string body = R"({"json":{"text":"first"}})";
    int status = 200;
    bool isOffline = false;
    size_t asked = 0;
    // Declared last and so destroyed first, while the members that its handler reads still exist.
    engine::TestWorld world;
};

TEST_F(DocumentsTest, AllReadersShareOneDownload) {
    EXPECT_EQ(&Versions::WorldRequest(), &Versions::WorldRequest());
    EXPECT_EQ(ReadWorld(), "first");
    EXPECT_EQ(ReadWorld(), "first");
    EXPECT_EQ(Asked(), (Lines{versionsRoute, worldRoute}));
    EXPECT_TRUE(world.http.Requests()[1].url.ends_with(
        "/WORLD?platform=Android&version=1.0&language=English"));
}

TEST_F(DocumentsTest, IsLoadedAgainOnlyWhenSomethingHasChanged) {
    ReadWorld();
    body = R"({"json":{"text":"second"}})";
    Restart();
    EXPECT_EQ(ReadWorld(), "first");
    // The service already has "second", but the version is still "1", so only the versions are
    // asked for and the kept text stays.
    EXPECT_EQ(Asked(), Lines{versionsRoute});

    versions = R"({"world":"2"})";
    Restart();
    EXPECT_EQ(ReadWorld(), "second");

    body = R"({"json":{"text":"third"}})";
    // `versions` stays at "2" here, so the application's own version alone is enough to load the
    // document again.
    application = "1.1";
    Restart();
    EXPECT_EQ(ReadWorld(), "third");
    EXPECT_EQ(Asked(), (Lines{versionsRoute, worldRoute}));
}

TEST_F(DocumentsTest, AreThePhonesWhoeverUsesIt) {
    PhoneUser::SignIn("ann");
    ReadWorld();
    PhoneUser::SignIn("dora");
    // Saved by hand, because the restart that follows saves nothing by itself.
    engine::Preferences::Save();
    Restart();
    ReadWorld();
    EXPECT_EQ(Asked(), Lines{versionsRoute});
}

TEST_F(DocumentsTest, NothingButAWholeNewDocumentReplacesTheKeptOne) {
    ReadWorld();
    const std::pair<int, const char*> answers[] = {{500, "{}"},
                                                   {200, ""},
                                                   {200, "<html>Log in</html>"},
                                                   {200, R"({"json":{"text":"cut)"},
                                                   {200, R"({"isSuccess":false})"}};
    // Set once for all five rounds: each must ask for the document again, which shows that a bad
    // answer was not noted as version "2".
    versions = R"({"world":"2"})";
    for (const auto& [code, text] : answers) {
        status = code;
        body = text;
        Restart();
        EXPECT_EQ(ReadWorld(), "first") << text;
        EXPECT_EQ(Asked(), (Lines{versionsRoute, worldRoute})) << text;
    }
    status = 200;
    body = R"({"json":{"text":"second"}})";
    Restart();
    EXPECT_EQ(ReadWorld(), "second");
}

TEST_F(DocumentsTest, AnOfflineStartHasWhatIsKept) {
    ReadWorld();
    isOffline = true;
    // Would call for a new document if the service could be reached; offline, the start stops
    // after the versions and uses the kept text.
    application = "1.1";
    world.Expect("[CONTENT VERSION ERROR] - no network");
    Restart();
    EXPECT_EQ(ReadWorld(), "first");
    EXPECT_EQ(Asked(), Lines{versionsRoute});

    isOffline = false;
    // `versions` is still "1", so the new text comes from the application's change to 1.1.
    body = R"({"json":{"text":"second"}})";
    Restart();
    EXPECT_EQ(ReadWorld(), "second");
}

TEST_F(DocumentsTest, WhatAnOfflineStartMissedIsRenewedOnceTheServiceIsBack) {
    ReadWorld();
    isOffline = true;
    versions = R"({"world":"2"})";
    world.Expect("[CONTENT VERSION ERROR] - no network");
    Restart();
    EXPECT_EQ(ReadWorld(), "first");
    // The result is dropped on purpose: the call moves `asked` past the offline start, so the next
    // Asked shows only what follows.
    Asked();

    isOffline = false;
    body = R"({"json":{"text":"second"}})";
    // No Restart here: the versions and then the document have to be asked for again within the
    // same start.
    world.Run(6);
    for (int i = 0; i < 10; ++i) world.Settle();
    EXPECT_EQ(Asked(), (Lines{versionsRoute, worldRoute}));
    // Offline once more, so "second" can only come from what was kept, not from a new download.
    isOffline = true;
    world.Expect("[CONTENT VERSION ERROR] - no network");
    Restart();
    EXPECT_EQ(ReadWorld(), "second");
}

TEST_F(DocumentsTest, AStartKilledBetweenVersionAndDocumentLoadsItNextTime) {
    ReadWorld();
    application = "1.1";
    Restart();
    Versions::WorldRequest();
    // Restart has set `asked` to the count so far, so two more are the versions and the document.
    // Stopping there leaves a start that knows the version but not the text; had it noted the
    // version already, the next start would stay with "first".
    world.RunUntil([&] { return world.http.Requests().size() == asked + 2; });
    body = R"({"json":{"text":"second"}})";
    Restart();
    EXPECT_EQ(ReadWorld(), "second");
}

TEST_F(DocumentsTest, LoadsAheadWhatHasChanged) {
    versions = R"({"world":"1","contentsv2":"old"})";
    // One body answers each document route, whichever is asked for.
    body = R"({"jobId":"7"})";
    engine::RoutineHandle loading = engine::Dispatcher::Start(Versions::Initialize());
    for (int i = 0; i < 50 && !loading.Done(); ++i) world.Settle();
    EXPECT_TRUE(loading.Done());
    Lines all = Asked();
    EXPECT_EQ(all.size(), 17U) << "the versions and all but the banners";
    EXPECT_EQ(all[1], "POST https://api.test/oapi/v3/booths");
    EXPECT_EQ(all[2], "GET https://api.test/capi/v1/contents/official");
    std::string kept = engine::Preferences::Text("QuveloContentVersions::CacheVersions");
    // The contents are kept under the body's jobId "7", not the listed "old", while the world
    // keeps its listed "1".
    EXPECT_TRUE(kept.contains(R"("contents":"7")")) << kept;
    EXPECT_TRUE(kept.contains(R"("world":"1")")) << kept;
}

TEST(Versions, BeginWithTheirTime) {
    // The first eight hex digits are the number, here 1600000000. An id one character shorter, or
    // with a z among those eight, gives 0.
    EXPECT_EQ(Versions::GetVersionTimestamp("5f5e1000aaaaaaaaaaaaaaaa"), 0x5f5e1000);
    EXPECT_EQ(Versions::GetVersionTimestamp("5f5e1000aaaaaaaaaaaaaaa"), 0);
    EXPECT_EQ(Versions::GetVersionTimestamp("5f5e100zaaaaaaaaaaaaaaaa"), 0);
}

}  // namespace
