#include "engine/net/WebSocket.h"

#include <gtest/gtest.h>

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
    ASSERT_TRUE(world.RunUntil([&isOpen] { return isOpen; }, 100));
    Post([line = std::move(line)] {});
}

}  // namespace
}  // namespace engine
