#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/base/Event.h"

/// Friends for a server on which a user would be alone: they come into the room that somebody has entered, go about
/// where people have walked, greet who comes and who speaks, play in parties, and leave with the last user. They are
/// ordinary visitors of the server. Main thread.
class Company {
public:
    /// With their avatars as the service describes them, by the accounts.
    explicit Company(std::string server);
    ~Company();
    Company(const Company&) = delete;
    Company& operator=(const Company&) = delete;

    /// Somebody has come into that room.
    void Join(const std::string& account, const std::string& room);

private:
    class Friend;
    void Advance(float seconds);

    engine::Scope scope_;
    std::vector<std::unique_ptr<Friend>> friends_;
};
