/*
 * Steers the players that have no device. Each step asks the server where everybody in its games
 * stands, moves the runners among them, and has enough of the idle ones join again. A runner first
 * wishes for a direction, away from a zombie or towards a human, and then takes the free direction
 * that comes nearest to the wish.
 */
#include "servers/zombie/Runners.h"

#include <cmath>
#include <numbers>

#include "engine/base/Random.h"
#include "engine/physics/Collider.h"

using engine::Vector2;
using engine::Vector3;

namespace {

constexpr float humanSpeed = 2.6F;
constexpr float zombieSpeed = 3.2F;

// Zero looks along z and a quarter turn along x, as the angles of the room do.
Vector2 Direction(float turn) { return {std::sin(turn), std::cos(turn)}; }

// Feels ahead at knee height with a ball, not a thin ray, so that a runner doesn't try gaps
// narrower than itself.
bool IsFree(Vector3 place, Vector2 way) {
    constexpr float wide = 0.25F;
    constexpr float ahead = 0.7F;
    constexpr float knee = 0.4F;
    engine::Ray ray{place + Vector3(0, knee, 0), {way.x, 0, way.y}};
    return engine::Physics::Sphere(ray, wide, ahead).empty();
}

}  // namespace

Runners::Runners(MiniGame::ZombieServer& server, std::vector<std::string> names, size_t perGame)
    : server_(server), perGame_(perGame) {
    for (std::string& name : names) runners_[std::move(name)];
}

void Runners::Advance(double seconds) {
    time_ += seconds;
    std::set<std::string> playing;
    for (const auto& game : server_.Playing()) {
        for (const Standing& each : game) {
            playing.insert(each.user);
            float speed = each.isZombie ? zombieSpeed : humanSpeed;
            if (runners_.contains(each.user)) Run(each, game, speed * float(seconds));
        }
    }
    // First out of the hall with those whose game has begun, or they would take up the room of the
    // ones who should wait next.
    std::erase_if(hall_, [&](const std::string& name) { return playing.contains(name); });
    for (const auto& [name, runner] : runners_) {
        if (hall_.size() < perGame_ && !playing.contains(name)) hall_.insert(name);
    }
    // Said again at each step, for as long as the name waits in the hall.
    for (const std::string& name : hall_) server_.Join(name);
}

void Runners::Run(const Standing& me, const std::vector<Standing>& all, float way) {
    Runner& runner = runners_.at(me.user);
    Vector2 wish = Wish(runner, me, all);
    constexpr int directions = 16;
    // Who goes on as before doesn't tremble between two ways.
    constexpr float habit = 0.4F;
    // Below any worth there can be: both parts point exactly backwards at -1 - 0.4 = -1.4. So even
    // the worst free direction is taken before none.
    float best = -2;
    Vector2 chosen;
    for (int i = 0; i < directions; ++i) {
        Vector2 direction = Direction(2 * std::numbers::pi_v<float> * float(i) / directions);
        float worth = glm::dot(direction, wish) + habit * glm::dot(direction, runner.heading);
        if (worth <= best || !IsFree(me.place, direction)) continue;
        best = worth;
        chosen = direction;
    }
    // Walls on all sides: it stays where it is and keeps its heading.
    if (chosen == Vector2()) return;
    runner.heading = chosen;
    server_.Move(me.user, me.place + Vector3(chosen.x, 0, chosen.y) * way);
}

Vector2 Runners::Wish(Runner& runner, const Standing& me, const std::vector<Standing>& all) {
    // Zombies smell everybody.
    constexpr float sight = 7;
    // Shrinks to the distance of the closest opponent so far, so that the last one to pass the
    // check is the nearest.
    float nearest = me.isZombie ? 10 * sight : sight;
    Vector2 toNearest;
    for (const Standing& other : all) {
        if (other.isZombie == me.isZombie) continue;
        Vector2 way(other.place.x - me.place.x, other.place.z - me.place.z);
        float distance = glm::length(way);
        // Two on the same spot have no direction between them, and dividing by zero would spoil
        // the wish.
        if (distance >= nearest || distance == 0) continue;
        nearest = distance;
        toNearest = way / distance;
    }
    if (toNearest != Vector2()) return me.isZombie ? toNearest : -toNearest;
    // Nobody is near: it strolls one way for 1.5 to 4 seconds, then draws another.
    if (time_ >= runner.until) {
        runner.until = time_ + engine::Random::Range(1.5F, 4.F);
        runner.fancy = Direction(engine::Random::Range(0.F, 2 * std::numbers::pi_v<float>));
    }
    return runner.fancy;
}
