#pragma once

#include <optional>
#include <string>
#include <vector>

#include "module/app/minigame/net/GameServices.h"
#include "module/app/minigame/net/IGameServer.h"
#include "module/app/world-protocol/ServiceServer.h"
#include "servers/zombie/ZombieServer.h"

namespace MiniGame {

/// One game of the stand-in server, with its rules and those who play. Under the server's lock.
class ZombieRoom {
public:
    template <typename Message>
    using Ear = std::optional<ResponseStream<Message>>;
    struct Player {
        std::string user;
        /// Plays without one when it is false.
        bool hasDevice = false;
        /// Its device has asked for the game's settings, which is the first that it does.
        bool hasAsked = false;
        bool hasLeft = false;
        MoveInfo move;
        /// Whether it has moved since the last step.
        bool moves = false;
        double hp = 0;
        bool isZombie = false;
        int kills = 0;
        RoleState role;
        /// When doors work again.
        double doorsOpen = 0;

        Ear<Game4Pb::GameStart> start;
        Ear<Game4CommonPb::SyncMoveInfo> moved;
        Ear<Game4Pb::RoleHpInfo> hitPoints;
        Ear<Game4Pb::GameOverResponse> result;
        Ear<Game4CommonPb::GameEvent> events;
        Ear<Game4CommonPb::GameEvent> emoji;
        Ear<Game4Pb::RoleInfo> roles;
        Ear<Game4CommonPb::MapInfo> map;

        bool Hears() const {
            return start && moved && hitPoints && result && events && emoji && roles && map;
        }
    };

    ZombieRoom(const ZombieRules& rules, std::vector<Player> players);

    /// Null for strangers.
    Player* Find(const std::string& user);
    const std::vector<Player>& players() const { return players_; }
    bool IsEmpty() const;
    bool HasEnded() const { return hasEnded_; }

    Game4Pb::GameConfig Config() const;
    /// Where everybody is, and how.
    Game4Pb::RoleInfo Standing() const;
    Game4Pb::RoleHpInfo HitPoints() const;
    Game4Pb::RoleInfo Roles() const;
    Game4CommonPb::MapInfo Map() const;

    void Move(Player& player, const Game4CommonPb::MoveInfo& move);
    void Walk(Player& player, engine::Vector3 place);
    void Leave(Player& player);
    /// False for what the player doesn't hold.
    bool UseItem(Player& player, const std::string& uuid);
    void Advance(double seconds);

    void Say(const GameStart& start);
    void Say(const MapInfo& map);
    void Say(const std::vector<RoleState>& roles);
    template <typename Message>
    void Tell(Ear<Message> Player::* ear, const Message& message) const {
        for (const Player& player : players_) {
            if (player.*ear) (player.*ear)->Send(message);
        }
    }

private:
    bool IsComplete() const;
    void WaitFor(double seconds);
    void Start();
    void Bite(double seconds);
    void TakeCoins();
    void PassDoors();
    void TellTime();
    void End();

    // --- ZombieItems.cpp

    void LayItem();
    void TakeItems();
    void EndEffects();
    void Affect(Player& player, int effect) const;
    static bool IsSafe(const Player& player);
    void SetBarrier(const Player& player);
    void WearBarriers(double seconds);

    ZombieRules rules_;
    std::vector<Player> players_;
    MapInfo map_;
    int version_ = 0;
    double waited_ = 0;
    double time_ = 0;
    double nextItem_ = 0;
    /// Those that have lain there.
    int itemCount_ = 0;
    /// What zombies have taken of barriers, but not yet a whole point.
    double wear_ = 0;
    bool hasWarned_ = false;
    bool hasStarted_ = false;
    bool hasEnded_ = false;
};

}  // namespace MiniGame
