#pragma once

#include <map>
#include <set>
#include <string>
#include <vector>

#include "servers/zombie/ZombieServer.h"

/// Players without a device: they go about the map, run from zombies and after humans. They see walls.
class Runners {
public:
    /// So many of them play in each game.
    Runners(MiniGame::ZombieServer& server, std::vector<std::string> names, size_t perGame);

    /// Enough of those who are in no game wait in the hall.
    void Advance(double seconds);

private:
    using Standing = MiniGame::ZombieServer::Standing;
    struct Runner {
        engine::Vector2 heading{0, 1};
        /// Where it wants to go when nobody is near, and until when.
        engine::Vector2 fancy{0, 1};
        double until = 0;
    };
    void Run(const Standing& me, const std::vector<Standing>& all, float way);
    engine::Vector2 Wish(Runner& runner, const Standing& me, const std::vector<Standing>& all);

    MiniGame::ZombieServer& server_;
    std::map<std::string, Runner> runners_;
    std::set<std::string> hall_;
    size_t perGame_;
    double time_ = 0;
};
