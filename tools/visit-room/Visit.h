#pragma once

#include <functional>
#include <set>
#include <string>
#include <vector>

#include "module/app/world-network/dispatch/WorldStreamDispatcher.h"
#include "module/app/world-protocol/Requests.h"

/// A stay on a game server that is told what to do line by line, and tells what happens.
class Visit {
public:
    using Tell = std::function<void(const std::string& line)>;

    Visit(const std::string& address, const std::string& account, Tell tell);
    ~Visit() { dispatcher_->Dispose(); }
    Visit(const Visit&) = delete;
    Visit& operator=(const Visit&) = delete;

    /// Before it enters, "wear AVATAR" and "badge ADDRESS"; then "enter ROOM", "move X Z", "say TEXT" or "leave".
    void Do(const std::string& line);

private:
    void Enter(const std::string& room);
    void DoWhatWaited();
    void Listen();
    void OnFrame();

    Tell tell_;
    std::string account_;
    RoomVisitor visitor_;
    engine::Shared<VezeZurozu::Net::World::StreamDispatcher> dispatcher_;
    std::set<std::string> others_;
    engine::Scope scope_;
    /// What is to be done in a room waits until the visitor is in.
    bool isEntering_ = false;
    std::vector<std::string> waiting_;
};
