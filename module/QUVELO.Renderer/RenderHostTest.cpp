#include "module/QUVELO.Renderer/RenderHost.h"

#include <gtest/gtest.h>

#include <chrono>
#include <thread>

#include "engine/graphics/Image.h"
#include "engine/testing/TestWorld.h"

namespace Quvelo {
namespace {

// The beginning alone doesn't decide: "booths/PHOTOBOOTH_01" passes, yet "booths/../world/screen"
// doesn't, as ".." leads out of "booths" again. Likewise "@BOOTH_1" passes and "$BOOTH_PLAYER"
// doesn't.
TEST(RenderHost, NamesOnlyThingsOfTheContentAndItsServers) {
    struct {
        const char* path;
        bool isSafe;
    } const cases[] = {{"booths/PHOTOBOOTH_01", true},
                       {"@BOOTH_1", true},
                       {"booths/../world/screen", false},
                       {"world/screen", false},
                       {"/etc/passwd", false},
                       {"https://evil.test/a#b", false},
                       {"#stored", false},
                       {"bundle?broken#", false},
                       {"$BOOTH_PLAYER", false}};
    for (const auto& each : cases) {
        engine::Json path = engine::Json::Object();
        path.Set("path", each.path);
        engine::Json booth = engine::Json::Object();
        booth.Set("content", path);
        EXPECT_EQ(QuveloPlatformHTTPRenderer::IsSafe(booth), each.isSafe) << each.path;
        // A list at the top this time: a check that looked into objects alone would miss the path.
        EXPECT_EQ(QuveloPlatformHTTPRenderer::IsSafe(engine::Json::List().Add(path)), each.isSafe);
    }
}

class RenderHostTest : public testing::Test {
protected:
    RenderHostTest() {
        world.http.UseNetwork();
        // Port and token are set before the world's first step, which comes ahead of the test
        // bodies, so that each test finds the host with these values.
        world.Create("Host").Add<QuveloPlatformHTTPRenderer>([](auto& added) {
            added.port = port;
            added.token = "secret";
        });
        world.Step();
    }
    static engine::Answer<engine::HttpResponse> Ask(std::string method, std::string body = {},
                                                    std::string token = "secret") {
        return engine::Http::Send({.url = "http://127.0.0.1:" + std::to_string(port) + "/any",
                                   .method = std::move(method),
                                   .headers = {{"Authorization", "Bearer " + token}},
                                   .body = std::move(body)});
    }
    engine::HttpResponse Wait(const engine::Answer<engine::HttpResponse>& answer) {
        EXPECT_TRUE(world.RunUntil([&answer] { return answer.Ready(); }, 300));
        return *answer.Get();
    }

    static constexpr int port = 18733;
    engine::TestWorld world;
};

TEST_F(RenderHostTest, WhoeverPostsAMessageGetsThePicture) {
    auto first = Ask("POST", R"({"type":"raw","width":32,"height":48,"characterMetadatas":[{}]})");
    // Posted before the test waits for the first, so that a message that can't be drawn is under
    // way together with a good one and must not spoil its picture.
    auto second = Ask("POST", R"({"type":"nothing","characterMetadatas":[{}]})");
    engine::HttpResponse picture = Wait(first);
    ASSERT_EQ(picture.status, 200) << picture.body;
    auto image = engine::DecodeImage(
        {reinterpret_cast<const uint8_t*>(picture.body.data()), picture.body.size()});
    ASSERT_TRUE(image);
    EXPECT_EQ(image->height, 48);
    EXPECT_EQ(picture.headers.Get("QUVELO-Message-Id").size(), 32U);
    auto number = [&](const char* name) { return std::stoll(picture.headers.Get(name)); };
    // Compared exactly: the time has to be the difference of the same two stamps, not a
    // measurement of its own.
    EXPECT_EQ(number("QUVELO-Renderer-End") - number("QUVELO-Renderer-Start"),
              number("QUVELO-Renderer-Time"));
    world.Expect("Invalid Render Message");
    engine::HttpResponse unknown = Wait(second);
    EXPECT_EQ(unknown.status, 400);
    EXPECT_EQ(unknown.body, "Invalid Operations");
}

TEST_F(RenderHostTest, WhatTakesTooLongIsToldSo) {
    // The host has already started, so the limit must also hold when it is changed later. With 0
    // seconds no drawing is in time.
    engine::Scenes::Find("Host")->Get<QuveloPlatformHTTPRenderer>()->timeout = 0;
    world.Expect("QuveloRenderer Timeout");
    engine::HttpResponse late = Wait(Ask("POST", R"({"type":"raw","characterMetadatas":[{}]})"));
    EXPECT_EQ(late.status, 400);
    EXPECT_TRUE(late.body.starts_with("QuveloRenderer Timeout : ")) << late.body;
}

TEST(RenderBatch, AlsoABrokenMessageEndsTheProgram) {
    engine::TestWorld world;
    world.Expect("");
    // "{" is an object that never closes, so no message can be read from it. The program must quit
    // all the same instead of waiting for a picture.
    world.Create("Batch").Add<QuveloPlatformTextAssetRenderer>(
        [](auto& added) { added.message = "{"; });
    world.Run(0.1);
    EXPECT_TRUE(engine::World::Quitting());
}

TEST_F(RenderHostTest, WhoeverStillWaitsHearsThatTheHostEnds) {
    auto asked = Ask("POST", R"({"type":"raw","characterMetadatas":[{}]})");
    // It is being drawn.
    ASSERT_TRUE(world.RunUntil([] { return bool(engine::Scenes::Find("QUVELO_RENDERER")); }, 300));
    // Just the host goes. The world lives on, so Wait can still run it until the reply arrives.
    engine::Destroy(*engine::Scenes::Find("Host"));
    EXPECT_EQ(Wait(asked).status, 503);
}

TEST_F(RenderHostTest, OthersAreToldWhyNot) {
    engine::HttpResponse preflight = Wait(Ask("OPTIONS"));
    EXPECT_EQ(preflight.status, 200);
    EXPECT_EQ(preflight.headers.Get("Access-Control-Allow-Origin"), "*");
    EXPECT_EQ(Wait(Ask("GET")).status, 404);
    EXPECT_EQ(Wait(Ask("POST", "{")).status, 400);
    // "{}" can be parsed, unlike the body before it, so the 401 is owed to the token.
    EXPECT_EQ(Wait(Ask("POST", "{}", "wrong")).status, 401);
    EXPECT_EQ(
        Wait(Ask("POST", R"({"type":"photobooth","renderData":{"content":{"path":"/etc/a"}}})"))
            .body,
        "invalid path");
}

}  // namespace
}  // namespace Quvelo
