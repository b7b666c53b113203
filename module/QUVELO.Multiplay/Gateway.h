#pragma once

#include <memory>
#include <set>
#include <string>

#include "engine/scene/Routine.h"
#include "module/QUVELO.Multiplay/Room.h"

namespace QUVELO::Multiplay {

/// The way to rooms over a web socket, one line for each room (docs/scripts.md tells what goes over it). Whoever comes
/// back with a session gets the same room, renewed.
class Gateway : public IGateway {
public:
    /// Why a room can't be had though it is there.
    static constexpr std::string_view roomIsFull = "the room is full";

    /// "ws://host:port" or "wss://host:port".
    explicit Gateway(std::string address) : address_(std::move(address)) {}

    engine::Answer<engine::Shared<Room>> CreateMatchMakeRequest(const std::string& method,
                                                                const std::string& roomName,
                                                                const engine::Json& options,
                                                                const Headers& headers) override;

private:
    std::string address_;
    /// Lines that have no room yet.
    std::set<std::shared_ptr<void>> joining_;
    /// By their sessions.
    std::map<std::string, engine::Ref<Room>> rooms_;
    engine::Scope scope_;
};

/// A player's stay in a room: when the line breaks, it goes back, into the same seat or another one. The room stays the
/// same object, and the server hears again what was sent.
class QuveloMultiplay {
public:
    QuveloMultiplay(std::unique_ptr<IGateway> gateway, std::string applicationId, Headers headers);

    /// What the server may know of the user; an error when the room can't be had.
    engine::Answer<engine::Shared<Room>> Join(const std::string& roomId, engine::Json who);
    /// Null before.
    engine::Shared<Room> room;

    engine::Event<> lineLost;
    engine::Event<> roomReconnected;
    /// It can't be had any more: the server's reason, or the line's.
    engine::Event<const std::string&> roomError;

private:
    void Keep(engine::Shared<Room> joined);
    engine::Routine TryReconnect();

    std::unique_ptr<IGateway> gateway_;
    RoomSyncClientBase client_;
    const std::string applicationId_;
    const Headers headers_;
    /// As told when they came.
    engine::Json who_;
    engine::Scope scope_;
};

}  // namespace QUVELO::Multiplay
