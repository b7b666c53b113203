/*
 * Checks the state that belongs to a connection: the user's identity and headers, the parsed
 * server address, and the properties of the stage. Each test creates its own TestWorld first, then
 * changes what the service layer answers or what is stored, and reads the result through the
 * public calls.
 */
#include "module/app/world-network/connection/Account.h"

#include <gtest/gtest.h>

#include "engine/testing/TestWorld.h"
#include "module/QUVELO.Common/settings/NativePreference.h"
#include "module/app/world-network/connection/ServerSetting.h"
#include "module/app/world-network/connection/ServiceLayer.h"
#include "module/app/world-network/connection/WorldProperties.h"

namespace VezeZurozu::Net {
namespace {

TEST(Account, AsksTheSessionAgainAfterAReset) {
    engine::TestWorld world;
    EXPECT_EQ(Account::id(), "defaultId");
    std::string user = "Ann";
    ServiceLayer::Now().userId = [&] { return user; };
    // The first call has stored the fallback, so the new session isn't asked yet.
    EXPECT_EQ(Account::id(), "defaultId");
    Account::Reset();
    EXPECT_EQ(Account::id(), "Ann");
    EXPECT_TRUE(Account::IsMe("aNN"));
    user = "Bob";
    // "Ann" is kept in the same way until the next reset.
    EXPECT_EQ(Account::id(), "Ann");
}

TEST(Account, KeepsOneSetOfHeadersForEachKindOfServer) {
    engine::TestWorld world;
    Account::CreateMetadata("world", "w", "kr");
    Account::CreateMetadata("party", "p", "us");
    // The set made last is the one in use.
    EXPECT_EQ(Account::metadata()[0], (std::pair<std::string, std::string>("token", "p")));
    Account::SetCurrentMetadata("world");
    EXPECT_EQ(Account::metadata()[0].second, "w");
    EXPECT_EQ(Account::metadata()[1], (std::pair<std::string, std::string>("region", "kr")));
    EXPECT_EQ(Account::metadata()[3].first, "platform");
    Account::Reset("world");
    // Only the set named "world" is forgotten, but the headers in use are emptied too.
    EXPECT_TRUE(Account::metadata().empty());
    EXPECT_TRUE(Account::HasMetadata("party"));
    EXPECT_THROW(Account::SetCurrentMetadata("world"), std::out_of_range);
}

TEST(ServerSetting, ReadsAllOrNothing) {
    engine::TestWorld world;
    auto server = engine::Make<ServerSetting>();
    EXPECT_TRUE(server->Parse("game.example:10101,kr"));
    EXPECT_FALSE(NativePreference::HasKey("WORLD_DEV_WEB_API_PORT"));
    // In turn: nothing at all, no port, no region, a port that isn't a number, and one colon too
    // many. After each the server read before must still be there.
    for (const char* broken : {"", "game.example", "other:1", "other:x,us", "a:b:1,us"}) {
        EXPECT_FALSE(server->Parse(broken)) << broken;
        EXPECT_EQ(server->Text(), "game.example:10101,kr");
    }
    EXPECT_TRUE(server->Parse("dev.example:10100,kr"));
    EXPECT_EQ(NativePreference::GetString("WORLD_DEV_WEB_API_PORT"), "10100");
    server->IsGlobal = true;
    EXPECT_EQ(server->Region(), "global");
}

TEST(WorldProperties, AreThoseOfTheStageInUse) {
    engine::TestWorld world;
    EXPECT_FALSE(WorldProperties::Instance().UseReconnect());
    ServiceLayer& service = ServiceLayer::Now();
    service.worldCatalogue = [] {
        return *engine::Json::Parse(
            R"({"json":{"useReconnectAndroid":{"real":false,"rc":true},
                "grpcMinReconnectBackoff":{"real":100,"rc":-2147483648,"inhouse":5}}})");
    };
    // The same catalogue serves both stages; only the end of this address changes between the
    // checks.
    service.worldAPIHost = [] { return "https://web.example/rc"; };
    EXPECT_TRUE(WorldProperties::Instance().UseReconnect());
    // The entry for "rc" is -2147483648, the lowest int, and the value of "real" is expected in
    // its place.
    EXPECT_EQ(WorldProperties::Instance().grpcMinReconnectBackoff, 100);
    service.worldAPIHost = [] { return "https://web.example/inhouse"; };
    // "inhouse" has no entry for this one, and false is what "real" says; for the backoff it has
    // its own 5.
    EXPECT_FALSE(WorldProperties::Instance().UseReconnect());
    EXPECT_EQ(WorldProperties::Instance().grpcMinReconnectBackoff, 5);
}

}  // namespace
}  // namespace VezeZurozu::Net
