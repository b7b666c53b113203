/*
 * The part of the room that lays things out, hands them to players and turns them into effects or
 * barriers. Advance calls the laying, taking, ending and wearing at each step, while UseItem comes
 * from outside between steps. Everything is measured by the room's time_, which the buffs hold in
 * milliseconds. Changes of the map go out by Say, which raises the version, and changes of the
 * players' roles by Tell.
 */
#include <algorithm>
#include <cmath>

#include "servers/zombie/ZombieRoom.h"

// Things that lie about, and what they do to whom: rows of the game's tables.

namespace MiniGame {

using engine::Vector3;

namespace {

/// An item's model has the number of its effect.
enum Effect : uint8_t { Heal = 1, Invincible = 4, Barrier = 5, Fog = 6, Glue = 7, Count = Glue };
constexpr double effectSeconds = 5;

}  // namespace

// Lays one thing every five seconds at most, and none while six lie about. A place that is taken
// is passed over for the one after it; when none is free, or there are no places, nothing is laid
// until the next pause is over.
void ZombieRoom::LayItem() {
    constexpr double pause = 5;
    constexpr size_t most = 6;
    if (time_ < nextItem_ || map_.items.size() >= most) return;
    nextItem_ = time_ + pause;
    // One after the other, but not side by side.
    constexpr size_t stride = 5;
    const auto& places = rules_.itemPlaces;
    for (size_t i = 0; i < places.size(); ++i) {
        // With twelve places the first things go to 0, 5, 10 and 3.
        int posId = places[(size_t(itemCount_) * stride + i) % places.size()].posId;
        if (std::ranges::count(map_.items, posId, &ItemInfo::posId) > 0) continue;
        // Goes round the effects: the first thing is "item-1" with model 1, the seventh has model
        // 7, the eighth model 1 again.
        int model = itemCount_++ % Count + 1;
        map_.items.push_back({"item-" + std::to_string(itemCount_), model, posId});
        return Say(MapInfo(map_));
    }
}

// Only humans with a device and empty hands pick things up, so nobody holds two. When two reach
// for the same thing, the one earlier in players_ has it.
void ZombieRoom::TakeItems() {
    constexpr float reach = 0.7F;
    bool taken = false;
    for (Player& player : players_) {
        if (!player.hasDevice || player.isZombie || !player.role.items.empty()) continue;
        auto near = std::ranges::find_if(map_.items, [&](const ItemInfo& item) {
            auto place =
                std::ranges::find(rules_.itemPlaces, item.posId, &ZombieRules::Place::posId);
            // The place is read without a check, so what lies on the map must have the posId of
            // one of the rules' item places, as LayItem sees to.
            Vector3 way = place->at - player.move.pos;
            return std::hypot(way.x, way.z) < reach;
        });
        if (near == map_.items.end()) continue;
        player.role.items = {*near};
        map_.items.erase(near);
        taken = true;
    }
    if (!taken) return;
    // The map goes first: Say raises the version, and the roles then carry the new one.
    Say(MapInfo(map_));
    Tell(&Player::roles, Roles());
}

// `player` must be one of players_ itself and not a copy, since the user is told from the others
// by address. A thing is gone once used, so a second call with the same uuid gives false.
bool ZombieRoom::UseItem(Player& player, const std::string& uuid) {
    auto& held = player.role.items;
    auto found = std::ranges::find(held, uuid, &ItemInfo::uuid);
    if (found == held.end()) return false;
    // Kept before the erasing, after which `found` points to nothing.
    const int effect = found->modelId;
    held.erase(found);
    if (effect == Barrier) {
        SetBarrier(player);
    } else {
        bool isAgainstZombies = effect == Fog || effect == Glue;
        for (Player& each : players_) {
            // Fog and glue strike every zombie, the rest only whoever used the thing.
            if (isAgainstZombies ? each.isZombie : &each == &player) Affect(each, effect);
        }
    }
    Tell(&Player::roles, Roles());
    return true;
}

// The same effect again starts anew instead of adding up. Used at 12.5 seconds, it is held until
// 17500. Models 2 and 3, which have no name above, become buffs like the others.
void ZombieRoom::Affect(Player& player, int effect) const {
    constexpr int ms = 1000;
    auto& buffs = player.role.buffs;
    std::erase_if(buffs, [effect](const BuffInfo& buff) { return buff.buffId == effect; });
    buffs.push_back({effect, int64_t((time_ + effectSeconds) * ms)});
    if (effect == Heal) player.hp = rules_.hp;
}

bool ZombieRoom::IsSafe(const Player& player) {
    return std::ranges::count(player.role.buffs, Invincible, &BuffInfo::buffId) > 0;
}

// Roles are told only if something has ended, not at every step.
void ZombieRoom::EndEffects() {
    constexpr double ms = 1000;
    size_t ended = 0;
    for (Player& player : players_) {
        ended += std::erase_if(player.role.buffs, [this](const BuffInfo& buff) {
            return double(buff.expireTime) / ms <= time_;
        });
    }
    if (ended > 0) Tell(&Player::roles, Roles());
}

/// Before whoever runs.
void ZombieRoom::SetBarrier(const Player& player) {
    constexpr float ahead = 1.2F;
    constexpr int strength = 100;
    // The angle is in degrees: at 0 the barrier stands 1.2 further along z, at 90 along x.
    float turn = glm::radians(float(player.move.angle));
    Vector3 place = player.move.pos + ahead * Vector3(std::sin(turn), 0, std::cos(turn));
    map_.obstacles.push_back({itemCount_, Barrier, strength, player.move.angle, place});
    Say(MapInfo(map_));
}

// A barrier with a zombie near loses 50 points a second, so a fresh one lasts two seconds. Several
// zombies wear it no faster than one.
void ZombieRoom::WearBarriers(double seconds) {
    constexpr float reach = 1.2F;
    constexpr int strengthPerSecond = 50;
    wear_ += seconds * strengthPerSecond;
    // Strength is a whole number, so the fraction waits in wear_: steps of 0.01 seconds give half
    // a point each, and every second one takes a point. Whole points are used up even when no
    // zombie is near; otherwise the first to come would take them all at once.
    const int loss = int(wear_);
    wear_ -= loss;
    bool isWorn = false;
    for (ObstacleInfo& barrier : map_.obstacles) {
        bool isNear = std::ranges::any_of(players_, [&](const Player& player) {
            Vector3 way = barrier.pos - player.move.pos;
            return player.isZombie && std::hypot(way.x, way.z) < reach;
        });
        if (isNear) barrier.obstacleHp -= loss;
        // A step that takes no whole point changes nothing, and the map needn't be sent.
        isWorn |= isNear && loss > 0;
    }
    if (!isWorn) return;
    std::erase_if(map_.obstacles,
                  [](const ObstacleInfo& barrier) { return barrier.obstacleHp <= 0; });
    Say(MapInfo(map_));
}

}  // namespace MiniGame
