#include "engine/net/WebSocket.h"

#include <gtest/gtest.h>

#include <chrono>
#include <thread>

#include "engine/base/Answer.h"
#include "engine/testing/TestWorld.h"

namespace engine {
namespace {

/// Whoever has just come into a room as the application ends has such answers.
TEST(WebSocket, MayBeHeldByWhatWasPostedAsTheWorldEnds) {
    TestWorld world;
    const WebSocketListener server([](auto) {});
    auto line = std::make_shared<WebSocket>("ws://127.0.0.1:" + std::to_string(server.Port()));
    bool isOpen = false;
    line->opened = [&isOpen] { isOpen = true; };
    line->Send("hello");
    auto waitsForOthers = [&isOpen] {
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
        return isOpen;
    };
    ASSERT_TRUE(world.RunUntil(waitsForOthers, 100));
    Post([line = std::move(line)] {});
}

}  // namespace
}  // namespace engine
