/*
 * Tests which bundles a visit to a minigame fetches, given the stored version, the files on the
 * device and what the content server offers. `PublishGame` sets the server's answers, `Visit`
 * checks and downloads once and returns the names of the bundles asked for, and `Text` reads what
 * lies in the game's folder afterwards. The tests of updates chain several visits over the same
 * folder, so what one visit leaves behind decides what the next one has to fetch.
 */
#include <gtest/gtest.h>

#include "engine/assets/Bundle.h"
#include "engine/base/Files.h"
#include "engine/base/Format.h"
#include "engine/testing/TestWorld.h"
#include "module/QUVELO.API/QuveloService.h"
#include "module/app/minigame/flow/MiniGameDownLoad.h"

using namespace MiniGame;

namespace {

using Lines = std::vector<std::string>;

// Turns the question's outcome into a plain yes or no. The answer is shared, so it still exists
// for this routine if `Wait` has given up before.
template <typename T>
engine::Routine Store(engine::RoutineOf<T> question, std::shared_ptr<std::optional<bool>> answer) {
    *answer = bool(co_await std::move(question));
}

/// A content server with a game of some bundles.
class MiniGameDownLoadTest : public testing::Test {
protected:
    MiniGameDownLoadTest() { QuveloService::hosts().CDN = "https://cdn.test"; }

    void Publish(const std::string& file, const std::string& text) {
        world.http.Answer("https://cdn.test/assets/common/minigame/game4/android/" + file + "?",
                          text);
    }
    /// Of the bundles that `files` holds: name, version and text.
    void PublishGame(const std::string& version, const std::vector<Lines>& files) {
        std::string entries;
        // The size in the list comes from the text given here. A test that wants a broken download
        // calls `Publish` for the same file afterwards, with a text of another length.
        for (const Lines& file : files) {
            Publish(file[0], file[2]);
            entries += engine::Format(
                R"({0}{{"fileName":"{1}","bundleName":"{1}","version":"{2}","size":{3}}})",
                entries.empty() ? "" : ",", file[0], file[1], file[2].size());
        }
        Publish("AssetVersion.json", R"({"data":[)" + entries + "]}");
        Publish("Version.json", version);
    }
    template <typename T>
    bool Wait(engine::RoutineOf<T> question) {
        // Empty until the question is answered, so a failure can be told from an answer that is
        // still missing. Both end as false, but the missing one fails the test as well.
        auto answer = std::make_shared<std::optional<bool>>();
        engine::Dispatcher::Start(Store(std::move(question), answer));
        EXPECT_TRUE(world.RunUntil([&] { return answer->has_value(); }));
        return answer->value_or(false);
    }
    /// One visit with that stored version. Tells which files were asked for.
    Lines Visit(const std::string& stored, bool succeeds = true) {
        // Requests of earlier visits stay in the world's list; only those from here on belong to
        // this visit.
        size_t before = world.http.Requests().size();
        MiniGameDownLoad download("game4");
        EXPECT_TRUE(Wait(download.CheckIfNeedUpdate(stored)));
        // When nothing needs an update, no download is tried and `succeeds` isn't looked at.
        if (download.IfNeedUpdate()) EXPECT_EQ(Wait(download.DownloadAllAsset()), succeeds);
        Lines asked;
        for (size_t i = before; i < world.http.Requests().size(); ++i) {
            std::string url = world.http.Requests()[i].url;
            // Without its query, "…/android/hats?x" ends in "hats".
            url = url.substr(0, url.find('?'));
            asked.push_back(url.substr(url.rfind('/') + 1));
        }
        // What there is was asked first, each time.
        EXPECT_EQ(asked[0] + asked[1], "Version.jsonAssetVersion.json");
        return {asked.begin() + 2, asked.end()};
    }
    static std::string Text(const std::string& file) {
        return engine::Files::ReadText(GameFolder("game4") / file).ValueOr("");
    }

    engine::TestWorld world;
};

}  // namespace

TEST_F(MiniGameDownLoadTest, BringsWhatIsNewChangedMissingOrBroken) {
    // The bundle "hats" is listed twice, as for two assets that share it, but is asked for once.
    PublishGame("1", {{"hats", "a", "hat"}, {"maps", "a", "map"}, {"hats", "a", "hat"}});
    EXPECT_EQ(Visit(""), Lines({"hats", "maps"}));
    EXPECT_EQ(Visit("1"), Lines());
    PublishGame("2", {{"hats", "b", "cap"}, {"maps", "a", "map"}});
    // Only "hats" has another version in the new list; "maps" is still "a" and stays as it is.
    EXPECT_EQ(Visit("1"), Lines({"hats"}));
    EXPECT_EQ(Text("hats"), "cap");
    engine::Files::Delete(GameFolder("game4") / "maps");
    // The stored version is the newest, and still the missing file is noticed and fetched alone.
    EXPECT_EQ(Visit("2"), Lines({"maps"}));
    ASSERT_TRUE(
        engine::Files::Write(GameFolder("game4") / "AssetVersion.json", R"({"data":[{"bundleNa)"));
    // With its own list cut off in the middle, the device can't tell which versions its files
    // have, so both are brought again.
    EXPECT_EQ(Visit("2"), Lines({"hats", "maps"}));
}

TEST_F(MiniGameDownLoadTest, WhatWasCutShortLeavesTheOldGameAndTheNextVisitGoesOn) {
    PublishGame("1", {{"hats", "a", "hat"}, {"maps", "a", "map"}});
    Visit("");
    PublishGame("2", {{"hats", "b", "cap"}, {"maps", "b", "sea"}});
    // This has to follow `PublishGame`, which would set the whole text again. The list promises
    // three bytes and two arrive.
    Publish("maps", "se");
    Visit("1", false);
    // "hats" did arrive, but the old files stay until all new ones are there; otherwise the game
    // would be a mix of both versions.
    EXPECT_EQ(Text("hats") + Text("maps"), "hatmap");
    Publish("maps", "sea");
    // The "cap" that arrived in the failed visit was kept, so only "maps" is still asked for.
    EXPECT_EQ(Visit("1"), Lines({"maps"}));
    EXPECT_EQ(Text("hats") + Text("maps"), "capsea");
}

TEST_F(MiniGameDownLoadTest, WhatFoundNoPlaceIsBroughtAgain) {
    PublishGame("1", {{"hats", "a", "hat"}, {"maps", "a", "map"}});
    Visit("");
    PublishGame("2", {{"hats", "b", "cap"}, {"maps", "b", "sea"}});
    const auto place = GameFolder("game4") / "maps";
    engine::Files::Delete(place);
    // Writing a file below it makes a folder of the bundle's own name, so the new "maps" can't be
    // put there.
    ASSERT_TRUE(engine::Files::Write(place / "in the way", "x"));
    Visit("1", false);
    engine::Files::Delete(place);
    // Of the old version, and as long as the new one.
    ASSERT_TRUE(engine::Files::Write(place, "map"));
    Visit("1");
    // The "map" put back by hand has three bytes, just like "sea". Its size can't give it away, so
    // the visit must not take it for the new one.
    EXPECT_EQ(Text("hats") + Text("maps"), "capsea");
}

TEST_F(MiniGameDownLoadTest, WithoutAWholeListNothingIsKnown) {
    for (const char* list :
         {"", R"({"data":[{"bundleName":"ha)", R"({"data":[{"bundleName":"../a"}]})"}) {
        Publish("Version.json", "1");
        Publish("AssetVersion.json", list);
        world.Expect("AssetVersion.json");
        // The download is a temporary, but it lives until the whole expression ends, so it is
        // still there while `Wait` runs its routine.
        EXPECT_FALSE(Wait(MiniGameDownLoad("game4").CheckIfNeedUpdate(""))) << list;
    }
    // A list that can't be used must not leave even an empty folder behind.
    EXPECT_FALSE(engine::Files::Exists(GameFolder("game4")));
}
