#pragma once

#include <functional>
#include <memory>
#include <string>

#include "module/app/world-protocol/ServiceServer.h"

/// Stands in for the servers of world and party: rooms whose members hear each other. It gives every login
/// a token and knows its callers by it. What rooms don't need is unimplemented unless added.
class RoomServer {
public:
    /// `more` adds calls or answers some differently. Port 0 takes a free one.
    explicit RoomServer(const std::function<void(ServiceServer&)>& more = {}, int port = 0);
    ~RoomServer();

    std::string Address() const;
    /// Sends an event to one member, or to everybody. Any thread.
    void Push(const qwpb::DivisionEvent& event, const std::string& account = "");
    /// Ends a member's stay without being asked. Any thread.
    void Remove(const std::string& account, qwcommonpb::BanishReason reason);
    /// Refuses all who come from now on, with the code as their status's detail; "" lets them in again. A full
    /// room refuses by itself. Any thread.
    void Refuse(std::string code);
    struct Balance {
        int64_t coins = 0;
        int64_t vokk = 0;
    };
    /// The account wins or spends so much elsewhere; tells what it has now. Any thread.
    Balance Earn(const std::string& account, Balance change);
    /// It has bought that elsewhere. Any thread.
    void Give(const std::string& account, const std::string& item, int32_t count);
    /// Any thread.
    size_t TokensGiven() const;

private:
    struct State;
    std::unique_ptr<State> state_;
};
