#include "module/app/world-network/lobby/LiveConfig.h"

#include "engine/device/Device.h"
#include "engine/testing/TestWorld.h"
#include "module/QUVELO.API/QuveloService.h"
#include "module/app/world-network/connection/ServiceLayer.h"

using VezeZurozu::Net::LiveConfig;
using VezeZurozu::Net::ServiceLayer;

namespace {

struct Requested {
    bool done = false;
    std::string error;
};

/// Asks for "real" and waits.
Requested Request(engine::TestWorld& world) {
    QuveloService::hosts().API = "https://api";
    Requested result;
    engine::Scope owner;
    LiveConfig::Request("real").Then(
        owner, [&](const engine::Result<>& answer) { result = {true, answer.Error().text}; });
    world.Run(0.2);
    return result;
}

engine::HttpResponse NotFound() {
    engine::HttpResponse response;
    response.status = 404;
    response.failure = engine::HttpResponse::Failure::Status;
    response.error = "404";
    return response;
}

TEST(LiveConfig, OneForThisVersionComesFirstThenTheOneForAll) {
    engine::TestWorld world;
    world.http.Answer("https://api/world/config/real100?", NotFound());
    world.http.Answer("https://api/world/config/real?", R"({"name":"all"})");
    Requested result = Request(world);
    EXPECT_TRUE(result.done);
    EXPECT_EQ(result.error, "");
    EXPECT_EQ(world.http.Requests()[1].url,
              "https://api/world/config/real?platform=Android&version=1.0.0&language=English");
    EXPECT_EQ(LiveConfig::current("real").name, "all");

    world.http.Answer("https://api/world/config/real100?", R"({"name":"mine"})");
    Request(world);
    EXPECT_EQ(LiveConfig::current("real").name, "mine");
    EXPECT_EQ(LiveConfig::current("real").cdnVersion, "1.0.0");
    LiveConfig::Clear("real");
    EXPECT_FALSE(LiveConfig::current("real").IsValid());
}

TEST(LiveConfig, OnlyAConfigurationTakesTheStoredOnesPlace) {
    engine::TestWorld world;
    LiveConfig stored;
    stored.name = "old";
    stored.Save("real");
    for (const char* page : {"<html>Welcome</html>", "{}", "[1]", ""}) {
        world.http.Answer("https://api/", page);
        Requested result = Request(world);
        EXPECT_TRUE(result.done && !result.error.empty()) << page;
        EXPECT_EQ(LiveConfig::current("real").name, "old") << page;
    }
}

TEST(LiveConfig, TheServerIsTheOneOfTheCountry) {
    engine::TestWorld world;
    struct {
        const char* country;
        std::vector<std::string> servers;
        const char* expected;
    } const cases[] = {
        {"us", {"a@KR,JP", "b@us"}, "b"},
        {"JP", {"a@KR,JP", "b@US"}, "a"},
        // The last one counts when none fits.
        {"FR", {"a@KR,JP", "b@US", "c", "d@"}, "b"},
        {"", {"a@NULL", "b@US"}, "a"},
        {"FR", {"c", "@FR", "d@"}, "default"},
        {"FR", {}, "default"},
    };
    for (const auto& [country, servers, expected] : cases) {
        engine::Device::Now().country = country;
        LiveConfig config;
        config.gameServer = "default";
        config.gameServerCountry.en = servers;
        EXPECT_EQ(config.gameServerByCountry(), expected) << country << servers.size();
        engine::Device::Now().country = "KR";
        EXPECT_EQ(config.gameServerByCountry(), expected);
    }
}

TEST(LiveConfig, ListedUsersAreKnownInAnyLetterCase) {
    engine::TestWorld world;
    LiveConfig config;
    config.Load("real", R"({"name":"n","maintenance":true,"wl":["Eve",""],"pwu":["bob"]})");
    EXPECT_TRUE(config.IsUnderMaintenance());
    ServiceLayer::Now().userId = [] { return std::string("eve"); };
    EXPECT_FALSE(config.IsUnderMaintenance());
    EXPECT_FALSE(config.IsPowerUser());
    ServiceLayer::Now().userId = [] { return std::string("BOB"); };
    EXPECT_TRUE(config.IsPowerUser());
    EXPECT_FALSE(config.IsReviewer());

    config.Load("real", "{broken");
    EXPECT_EQ(config.name, "n");
}

}  // namespace
