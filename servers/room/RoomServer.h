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

    // --- What may go wrong. Any thread.

    /// The account's line breaks. It may come back at once.
    void Cut(const std::string& account);
    /// What doors, lamps and bridges are like, as after a restart: all lines break, too.
    void ForgetThings();
    struct Place {
        float x = 0;
        float y = 0;
        float z = 0;
        float angle = 0;
    };
    /// The account stands there, and begins there whenever it comes.
    void Put(const std::string& account, const Place& place);
    /// One of these, or what gets lost, as a line of text: docs/rooms.md has them. False for what can't be read.
    bool Obey(std::string_view order);

    // --- What is owned elsewhere

    struct Balance {
        int64_t coins = 0;
        int64_t vokk = 0;
    };
    /// The account wins or spends so much elsewhere; tells what it has now. Any thread.
    Balance Earn(const std::string& account, Balance change);
    /// It has bought that elsewhere. Any thread.
    void Give(const std::string& account, const std::string& item, int32_t count);
    /// How many of which items. Any thread.
    std::map<std::string, int32_t> Owned(const std::string& account) const;
    /// Any thread.
    size_t TokensGiven() const;

private:
    struct State;
    std::unique_ptr<State> state_;
};
