/*
 * Runs the module's dispatcher against a real room server inside one test. The constructor sets
 * the user and the server's address, enables the dispatcher and lets it work in each frame; a test
 * then calls Enter, waits with Until, and looks at `statuses` or at an event from Channel.
 */
#pragma once

#include "module/app/world-network/connection/Account.h"
#include "module/app/world-network/connection/BlockUserRegistry.h"
#include "module/app/world-network/connection/ServiceLayer.h"
#include "module/app/world-network/dispatch/WorldStreamDispatcher.h"
#include "module/app/world-network/events/MemberEvents.h"
#include "module/app/world-network/events/SocialEvents.h"
#include "servers/room/RoomVisitors.h"

namespace VezeZurozu::Net {

/// A real server, the module's own connection for the user "me", and any number of other visitors.
class RoomTest : public testing::Test {
protected:
    RoomTest() {
        // The account and the block list are static, so both are set anew for each test, before
        // the dispatcher is enabled.
        Account::SetId("me");
        BlockUserRegistry::Set({});
        dispatcher->serverSetting = engine::Make<ServerSetting>();
        dispatcher->serverSetting->Parse(server->Address() + ",kr");
        ServiceLayer::Now().getServer = [this](auto&&...) {
            return engine::Answer<std::string>(server->Address());
        };
        dispatcher->OnEnable();
        onFrame_ =
            engine::Every(engine::Always(), 0, [this](float) { dispatcher->DispatchFrame(); });
    }
    ~RoomTest() override { dispatcher->Dispose(); }

    bool Until(const std::function<bool()>& test) { return ::Until(world, test); }
    /// Every status of the entry is noted in `statuses`.
    void Enter(const std::string& room) {
        dispatcher->EnterRoom("", room, qwcommonpb::RoomPlayType_Enum_Player, {.avatar = "{}"},
                              [this](const engine::RpcStatus& status) {
                                  // Code and detail stand together without a gap: code 5 with
                                  // detail "full" gives "5full".
                                  statuses.push_back(std::to_string(status.code) + status.detail);
                              });
    }
    template <typename T>
    T& Channel() {
        return *dispatcher->QueryEvent<T>();
    }
    using Lines = std::vector<std::string>;

    // Declared first, so it exists before the server and the dispatcher and outlives them both.
    engine::TestWorld world;
    std::unique_ptr<RoomServer> server = std::make_unique<RoomServer>();
    engine::Shared<World::StreamDispatcher> dispatcher = engine::Make<World::StreamDispatcher>();
    Lines statuses;

private:
    engine::Connection onFrame_;
};

}  // namespace VezeZurozu::Net
