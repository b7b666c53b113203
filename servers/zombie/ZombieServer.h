#pragma once

#include <limits>
#include <memory>
#include <string>
#include <vector>

#include "module/app/minigame/net/IGameServer.h"

namespace MiniGame {

struct ZombieRules {
    size_t players = 2;
    /// Who becomes the first one.
    size_t zombie = 0;
    int mapId = 1;
    std::string kondriMapId;
    int hp = 100;
    /// In a second within reach of a zombie.
    int damage = 50;
    float humanSpeed = 3;
    float zombieSpeed = 4;
    float reach = 1;
    /// When all are there the game warns, starts, and ends so many seconds after its start.
    double warning = 1;
    double start = 3;
    double length = 120;
    /// Whose device hasn't asked for anything after so many seconds has left: its line broke as the match was made.
    double patience = std::numeric_limits<double>::infinity();
    /// Where things lie that help, as the game's table numbers them.
    struct Place {
        int posId;
        engine::Vector3 at;
    };
    std::vector<Place> itemPlaces;
    /// Whoever steps into one comes out of the next.
    std::vector<Place> doors;
};

/// Stands in for hall and game server, at one address. It plays by simple rules, for tests and games on one machine.
/// Its clock stands still but for `Advance`. Any thread.
class ZombieServer {
public:
    /// Port 0 takes a free one. Throws std::runtime_error for a taken one.
    explicit ZombieServer(ZombieRules rules = {}, int port = 0);
    ~ZombieServer();

    std::string Address() const;

    /// Somebody without a device comes to the hall; among the users these are last.
    void Join(const std::string& user);
    void Move(const std::string& user, engine::Vector3 place);
    /// In the latest game; zero for who is in none.
    engine::Vector3 Position(const std::string& user) const;
    struct Standing {
        std::string user;
        engine::Vector3 place;
        bool isZombie = false;
    };
    /// The players of each game that has begun and isn't over.
    std::vector<std::vector<Standing>> Playing() const;
    void Advance(double seconds);

    /// Besides the rules, to everybody who plays.
    void Say(const GameStart& start);
    void Say(const MapInfo& map);
    void Say(const GameEvent& event);
    void Say(const std::vector<RoleState>& roles);
    /// Ends all that is under way, of one user or of everybody.
    void Cut(const std::string& user = "");
    /// "cut ann", or what gets lost, as a line of text: docs/rooms.md has them. False for what can't be read.
    bool Obey(std::string_view order);
    /// The names of calls since the last time, in the order in which they came.
    std::vector<std::string> Heard();

private:
    struct State;
    std::unique_ptr<State> state_;
};

}  // namespace MiniGame
