/*
 * Carries one game from the wait for devices through the warning and the start to its end. Advance
 * drives it all: it moves the time on and then applies the rules one after the other, each of
 * which changes the players or the map and tells those who listen. Calls from outside, such as
 * Move, Walk, UseItem and Leave, come between the steps. Players are known by their place in
 * players_, which also orders the lists in the messages, so nobody is taken out of it, not even
 * who leaves.
 */
#include "servers/zombie/ZombieRoom.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "module/app/minigame/net/GameRecords.h"

namespace MiniGame {

using engine::Vector3;

namespace {

/// A place on a circle about the middle of the map.
Vector3 Around(size_t index, size_t count, float radius) {
    // Index 0 lies along z; of four on a radius of 7, the next one stands at x = 7.
    float turn = 2 * std::numbers::pi_v<float> * float(index) / float(count);
    return {radius * std::sin(turn), 0, radius * std::cos(turn)};
}

// Height is left out: whoever is above a place counts as being there.
float Distance(const ZombieRoom::Player& a, const Vector3& place) {
    return std::hypot(a.move.pos.x - place.x, a.move.pos.z - place.z);
}

}  // namespace

ZombieRoom::ZombieRoom(const ZombieRules& rules, std::vector<Player> players)
    : rules_(rules), players_(std::move(players)) {
    // From here the fountain in the middle doesn't fill the picture.
    constexpr float radius = 7;
    for (size_t i = 0; i < players_.size(); ++i) {
        // The index given here is the one that messages and zombieIndex use.
        players_[i].move = {int(i), Around(i, players_.size(), radius)};
        players_[i].hp = rules_.hp;
    }
}

// The pointer goes into players_, which doesn't grow or shrink after the constructor, so it holds
// as long as the room does.
ZombieRoom::Player* ZombieRoom::Find(const std::string& user) {
    auto found = std::ranges::find(players_, user, &Player::user);
    return found == players_.end() ? nullptr : &*found;
}

// Players without a device don't keep a room alive.
bool ZombieRoom::IsEmpty() const {
    return std::ranges::all_of(
        players_, [](const Player& player) { return !player.hasDevice || player.hasLeft; });
}

// --- What is told --------------------------------------------------------------------------------

Game4Pb::GameConfig ZombieRoom::Config() const {
    constexpr float slow = 0.5F;
    constexpr int hundredth = 100;
    constexpr int speedSeconds = 2;
    constexpr int faceMs = 3000;
    constexpr int edge = 195;
    Game4Pb::GameConfig config;
    config.set_huamnspeedinit(rules_.humanSpeed * slow);
    config.set_humanspeedmax(rules_.humanSpeed);
    config.set_humanspeedtime(speedSeconds);
    config.set_zombiespeedinit(rules_.zombieSpeed * slow);
    config.set_zombiespeedmax(rules_.zombieSpeed);
    config.set_zombiespeedtime(speedSeconds);
    // In whole hundredths: a reach of 1.5 becomes 150. Rounded, since cutting off could lose one
    // to the inexact float.
    config.set_zombiedamagescope(int(std::lround(rules_.reach * hundredth)));
    config.set_humaninithp(rules_.hp);
    // Where they stand at this moment, so these are the places of the start only until somebody
    // moves.
    for (const Player& player : players_) *config.add_initposition() = FromVector3(player.move.pos);
    config.set_gametime(int(rules_.length));
    config.set_facetime(faceMs);
    config.set_facecdtime(faceMs);
    auto& size = *config.mutable_mapsize();
    size.set_mapminx(-edge);
    size.set_mapmaxx(edge);
    size.set_mapminz(-edge);
    size.set_mapmaxz(edge);
    return config;
}

Game4Pb::RoleInfo ZombieRoom::Standing() const {
    Game4Pb::RoleInfo standing;
    for (const Player& player : players_) {
        *standing.mutable_positions()->add_movedatas() = Write(player.move);
    }
    *standing.mutable_hpinfo() = HitPoints();
    return standing;
}

Game4Pb::RoleHpInfo ZombieRoom::HitPoints() const {
    Game4Pb::RoleHpInfo message;
    // Rounded up, so that a human with 0.2 left is shown with 1 and not as bitten.
    for (const Player& player : players_) message.add_hplist(int(std::ceil(player.hp)));
    return message;
}

Game4Pb::RoleInfo ZombieRoom::Roles() const {
    std::vector<RoleState> roles;
    for (const Player& player : players_) roles.push_back(player.role);
    Game4Pb::RoleInfo message = Write(roles);
    // Map and roles share one version, which either kind of Say raises.
    message.set_curversion(version_);
    return message;
}

Game4CommonPb::MapInfo ZombieRoom::Map() const {
    Game4CommonPb::MapInfo message = Write(map_);
    message.set_curversion(version_);
    return message;
}

// A warning is only passed on, but Start changes the room, whoever says it: waiting and warning
// are over at once. The zombie's index must be that of a player, or at() throws.
void ZombieRoom::Say(const GameStart& start) {
    Tell(&Player::start, Write(start));
    if (start.state != GameStart::Start) return;
    hasWarned_ = hasStarted_ = true;
    // Set back to the exact start, which the step may have passed by a little, so that the game
    // has its full length.
    time_ = rules_.start;
    players_.at(size_t(start.zombieIndex)).isZombie = true;
    players_.at(size_t(start.zombieIndex)).hp = 0;
    Tell(&Player::hitPoints, HitPoints());
}

void ZombieRoom::Say(const MapInfo& map) {
    map_ = map;
    ++version_;
    Tell(&Player::map, Map());
}

void ZombieRoom::Say(const std::vector<RoleState>& roles) {
    // A list that is too short leaves the other players as they are, and what is too much is
    // ignored.
    for (size_t i = 0; i < players_.size() && i < roles.size(); ++i) players_[i].role = roles[i];
    ++version_;
    Tell(&Player::roles, Roles());
}

// --- What players do -----------------------------------------------------------------------------

void ZombieRoom::Move(Player& player, const Game4CommonPb::MoveInfo& move) {
    // The index stays the room's own, whatever the message says, so that nobody moves in another's
    // name.
    player.move = {player.move.userIndex, FromVec3(move.pos()), move.angle(), move.action()};
    Game4CommonPb::SyncMoveInfo message;
    *message.add_movedatas() = Write(player.move);
    // The one who moves hears it too: devices stop when nobody confirms their way.
    Tell(&Player::moved, message);
}

// For players whom the server itself moves. The angle follows from the way: going towards negative
// x gives -90, which becomes 270. Without a way there is no direction, and the old angle stays.
void ZombieRoom::Walk(Player& player, Vector3 place) {
    constexpr int runs = 200;
    constexpr int circle = 360;
    Vector3 way = place - player.move.pos;
    MoveInfo move{player.move.userIndex, place, player.move.angle, runs};
    if (way.x != 0 || way.z != 0) {
        move.angle = (int(glm::degrees(std::atan2(way.x, way.z))) + circle) % circle;
    }
    // Tells the next Advance that this player is still on its way.
    player.moves = true;
    Move(player, Write(move));
}

// Ends every stream and empties the ears, so that Tell passes this player by from now on. A second
// call finds nothing left to finish.
void ZombieRoom::Leave(Player& player) {
    player.hasLeft = true;
    auto end = [](auto& ear) {
        if (ear) ear->Finish();
        ear.reset();
    };
    end(player.start);
    end(player.moved);
    end(player.hitPoints);
    end(player.result);
    end(player.events);
    end(player.emoji);
    end(player.roles);
    end(player.map);
}

// --- The rules -----------------------------------------------------------------------------------

bool ZombieRoom::IsComplete() const {
    return std::ranges::all_of(players_, [](const Player& player) {
        return !player.hasDevice || player.hasLeft || player.Hears();
    });
}

// Drops only devices that haven't asked for anything. One that has asked but doesn't hear
// everything yet still holds up the game.
void ZombieRoom::WaitFor(double seconds) {
    waited_ += seconds;
    if (waited_ < rules_.patience) return;
    for (Player& player : players_) {
        if (player.hasDevice && !player.hasAsked && !player.hasLeft) Leave(player);
    }
}

void ZombieRoom::Advance(double seconds) {
    // Comes before the check below, because sending somebody away may be just what completes the
    // room.
    if (!hasWarned_) WaitFor(seconds);
    // Time stands still until all are there, so warning and start are counted from then on. After
    // the warning nobody is waited for any more.
    if (hasEnded_ || (!hasWarned_ && !IsComplete())) return;
    for (Player& player : players_) {
        // A player without a device who hasn't walked since the last step is shown standing. The
        // exchange clears the mark for the next step, and the check of the action has this told
        // once and not at every step.
        bool stops = !player.hasDevice && !std::exchange(player.moves, false) && player.move.action;
        if (!stops) continue;
        player.move.action = 0;
        Move(player, Write(player.move));
    }
    double before = time_;
    time_ += seconds;
    if (!hasWarned_ && time_ >= rules_.warning) {
        hasWarned_ = true;
        Say(GameStart{.state = GameStart::Warning});
    }
    // Not an "else" of the warning: one long step may pass both.
    if (!hasStarted_ && time_ >= rules_.start) Start();
    if (!hasStarted_) return;
    // The order matters. Whoever is bitten in this step can't pick up a thing any more, and a
    // protection that runs out in this step still holds against its bites.
    Bite(seconds);
    TakeCoins();
    PassDoors();
    LayItem();
    TakeItems();
    EndEffects();
    WearBarriers(seconds);
    constexpr double timeCheck = 10;
    // True when a full ten seconds lie between the two: from 19.97 to 20.03 it goes from 1 to 2.
    if (int(before / timeCheck) != int(time_ / timeCheck)) TellTime();
    bool allBitten = std::ranges::all_of(players_, &Player::isZombie);
    if (allBitten || time_ >= rules_.start + rules_.length) End();
}

void ZombieRoom::Start() {
    constexpr int coins = 12;
    constexpr int bigOnes = 4;
    constexpr float radius = 5;
    for (int i = 0; i < coins; ++i) {
        // Coins 0, 4 and 8 are big, so 24 are to be had: three times 5 and nine times 1.
        bool isBig = i % bigOnes == 0;
        map_.coins.push_back({i + 1, isBig ? 5 : 1, Around(size_t(i), coins, radius), isBig});
    }
    // With fewer players than the rules count on, the last one is the zombie: index 3 becomes 1
    // when there are two.
    Say(GameStart{GameStart::Start, int(std::min(rules_.zombie, players_.size() - 1)), map_.coins});
    Say(MapInfo(map_));
}

void ZombieRoom::Bite(double seconds) {
    // Gathered before anybody is bitten, so that a new zombie doesn't bite until the next step.
    std::vector<Player*> zombies;
    for (Player& player : players_) {
        if (player.isZombie) zombies.push_back(&player);
    }
    bool hurt = false;
    for (Player& player : players_) {
        for (Player* zombie : zombies) {
            // Asked again for each zombie, since the one before may just have turned this player.
            // So a bite counts as a kill for one zombie only, while the damage of several near
            // ones adds up until then.
            if (player.isZombie || IsSafe(player) ||
                Distance(*zombie, player.move.pos) > rules_.reach)
                continue;
            hurt = true;
            player.hp = std::max(0.0, player.hp - rules_.damage * seconds);
            if (player.hp > 0) continue;
            player.isZombie = true;
            ++zombie->kills;
        }
    }
    if (hurt) Tell(&Player::hitPoints, HitPoints());
}

// Zombies may take coins too.
void ZombieRoom::TakeCoins() {
    constexpr float reach = 0.5F;
    bool taken = false;
    for (Player& player : players_) {
        std::erase_if(map_.coins, [&](const CoinOnMap& coin) {
            if (Distance(player, coin.pos) > reach) return false;
            player.role.coins += coin.count;
            taken = true;
            Tell(&Player::events,
                 Write(GameEvent{GameEvent::Coin, player.move.userIndex, coin.index}));
            return true;
        });
    }
    if (!taken) return;
    // Only after the loop: Say puts a new map in place of map_, whose coins are still being gone
    // through above.
    Say(MapInfo(map_));
    Tell(&Player::roles, Roles());
}

// Doors form a ring, and the last one leads to the first.
void ZombieRoom::PassDoors() {
    constexpr float reach = 0.6F;
    constexpr double rest = 5;
    const auto& doors = rules_.doors;
    for (Player& player : players_) {
        if (time_ < player.doorsOpen) continue;
        auto door = std::ranges::find_if(doors, [&](const ZombieRules::Place& place) {
            return Distance(player, place.at) < reach;
        });
        if (door == doors.end()) continue;
        const ZombieRules::Place& next = doors[size_t(door - doors.begin() + 1) % doors.size()];
        // The way out is a door itself, so without a rest the player would go on to the next one
        // at each step.
        player.doorsOpen = time_ + rest;
        const int user = player.move.userIndex;
        Tell(&Player::events, Write(GameEvent{GameEvent::Transfer, user, next.posId}));
        // Players with a device get the event alone; their position isn't changed here.
        if (!player.hasDevice) Walk(player, next.at);
    }
}

void ZombieRoom::TellTime() {
    // Rounded up: 103.97 seconds left are told as 104. A step that goes past the end would give
    // less than nothing, hence the limit below.
    int left = int(std::ceil(rules_.start + rules_.length - time_));
    Tell(&Player::events, Write(GameEvent{GameEvent::TimeCheck, 0, std::max(left, 0)}));
}

// From here on Advance does nothing. One human left is enough for all humans to win, and then
// everybody who was bitten loses.
void ZombieRoom::End() {
    constexpr int winCoins = 10;
    constexpr int killCoins = 2;
    hasEnded_ = true;
    bool humansWin = !std::ranges::all_of(players_, &Player::isZombie);
    Game4Pb::GameOverResponse message;
    for (const Player& player : players_) {
        auto& result = *message.add_result();
        // Humans win when humansWin is true, zombies when it is false: the two differ exactly for
        // the winners.
        bool wins = player.isZombie != humansWin;
        result.set_result(wins);
        result.set_campid(player.isZombie ? 1 : 2);
        result.set_killnum(player.kills);
        result.set_wincoin(wins ? winCoins : 0);
        // Paid to losers as well: three kills bring 6.
        result.set_killcoin(player.kills * killCoins);
        // One entry for each player, in every player's result.
        for (size_t i = 0; i < players_.size(); ++i) result.add_followinfo(false);
    }
    Tell(&Player::result, message);
}

}  // namespace MiniGame
