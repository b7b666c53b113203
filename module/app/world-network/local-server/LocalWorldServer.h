#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/base/Math.h"
#include "module/app/world-network/connection/LocalRoom.h"

namespace VezeZurozu::Net::World {

/// The room of a single-player map: a server inside this process, reached like any other one. It knows one
/// player and echoes what they do; other calls are unimplemented. Main thread.
class LocalWorldServer {
public:
    LocalWorldServer();
    ~LocalWorldServer();
    LocalWorldServer(const LocalWorldServer&) = delete;
    LocalWorldServer& operator=(const LocalWorldServer&) = delete;

    /// For the signed-in user, on this device only: others don't know the word in `LocalRoom`. False when another
    /// program has the port.
    bool StartServer(int port = LocalRoom::usualPort);
    void Dispose();
    bool IsRunning() const;
    /// Where the player may begin; ends with the server.
    void SetSpawnPoints(std::vector<engine::Vector3> points);

private:
    struct Room;
    std::unique_ptr<Room> room_;
};

}  // namespace VezeZurozu::Net::World
