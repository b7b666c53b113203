#pragma once

#include <map>
#include <memory>
#include <string>

#include "engine/net/WebSocket.h"
#include "module/QUVELO.Multiplay/RoomBook.h"

/// Rooms of worlds with scripts, for any world: made by whoever comes first, gone with the last one. It trusts no client,
/// and keeps the seat of somebody whose line has broken for half a minute. A line has one seat at most. Main thread.
class GatewayServer {
public:
    static constexpr double patience = 30;

    static constexpr size_t usualRooms = 1000;

    explicit GatewayServer(int port = 0, size_t mostRooms = usualRooms);
    ~GatewayServer();

    /// "ws://127.0.0.1:50070".
    std::string Address() const;
    /// Cuts all lines, as a bad network does.
    void CutLines();

private:
    struct Client;
    struct Room;

    void Welcome(std::unique_ptr<engine::WebSocket> socket);
    void Hear(Client& client, const engine::Json& message);
    void Reserve(Client& client, const engine::Json& message);
    void Enter(Client& client, const std::string& session);
    /// Makes way for another one. False when somebody sits in each.
    bool ForgetEmptyRoom();
    /// Who wants another seat leaves the one before.
    void GiveBack(Client& client);
    /// Its line has ended, or counts as ended: nothing more is heard of it.
    void Lose(Client& client);
    /// When its patience is over, unless somebody sits there by then.
    void LeaveLater(const std::string& session);
    void Leave(const std::string& session);
    void TellAll(Room& room);

    using Rooms = std::map<std::string, std::unique_ptr<Room>>;
    /// With that seat.
    Rooms::iterator RoomOf(const std::string& session);

    const size_t mostRooms_;
    engine::Scope scope_;
    std::map<uint32_t, std::unique_ptr<Client>> clients_;
    Rooms rooms_;
    uint32_t lastClient_ = 0;
    std::unique_ptr<engine::WebSocketListener> listener_;
};
