/*
 * Translates between the servers' messages and the game's records, in both directions. The `Read`
 * functions hold each message against the number of users in the match: a faulty entry is left
 * out, while a message that must have something for every user is refused whole. Places travel as
 * whole hundredths, and FromVector3 and FromVec3 convert them. The `Write` functions check
 * nothing, but they fill in what `Read` insists on, so a written record can be read again.
 */
#include "module/app/minigame/net/GameRecords.h"

#include <algorithm>
#include <limits>

#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"

namespace MiniGame {

using engine::Vector3;

namespace {

// How many hundredths make one: multiplied by when writing, divided by when reading.
constexpr float hundredth = 100;
constexpr int bigCoin = 2;
constexpr int zombieCamp = 1;

void Drop(std::string_view what) {
    engine::Log::Warning(engine::Format("The zombie game's server sent {0}", what));
}

// With two users 0 and 1 are valid; without users nothing is.
bool IsUser(int index, size_t users) { return index >= 0 && size_t(index) < users; }

// The user is given separately, because some lists name it in the entry and others by the entry's
// position.
std::optional<MoveInfo> Read(const Game4CommonPb::MoveInfo& move, int user, size_t users) {
    if (!IsUser(user, users) || !move.has_pos()) {
        Drop("a move of nobody or to nowhere");
        return {};
    }
    return MoveInfo{user, FromVec3(move.pos()), move.angle(), move.action()};
}

std::vector<CoinOnMap> Read(
    const google::protobuf::RepeatedPtrField<Game4CommonPb::CoinInfo>& coins) {
    std::vector<CoinOnMap> read;
    for (const auto& coin : coins) {
        if (!coin.has_pos()) {
            Drop("a coin without a place");
            // Only this coin is lost; the others are still read.
            continue;
        }
        // Any flag other than bigCoin reads as a small coin.
        read.push_back({coin.index(), coin.count(), FromVec3(coin.pos()), coin.flag() == bigCoin});
    }
    return read;
}

ItemInfo Read(const Game4CommonPb::ItemInfo& item) {
    return {item.uuid(), item.modelid(), item.posid()};
}

void Write(const std::vector<CoinOnMap>& coins,
           google::protobuf::RepeatedPtrField<Game4CommonPb::CoinInfo>& to) {
    for (const CoinOnMap& coin : coins) {
        auto& written = *to.Add();
        *written.mutable_pos() = FromVector3(coin.pos);
        written.set_count(coin.count);
        written.set_index(coin.index);
        written.set_flag(coin.isBig ? bigCoin : 0);
    }
}

void Write(const ItemInfo& item, Game4CommonPb::ItemInfo& to) {
    to.set_uuid(item.uuid);
    to.set_modelid(item.modelId);
    to.set_posid(item.posId);
}

/// Cut toward zero; a number beyond the type's is its last one.
int32_t Cut(float number) {
    // The largest int32_t, 2147483647, has no exact float and becomes 2147483648. That is already
    // too large to convert, so the comparison below has to include equality.
    constexpr auto most = float(std::numeric_limits<int32_t>::max());
    // Comes first, as NaN fails both comparisons below and converting it is undefined.
    if (std::isnan(number)) return 0;
    if (number >= most) return std::numeric_limits<int32_t>::max();
    if (number <= -most) return std::numeric_limits<int32_t>::min();
    return static_cast<int32_t>(number);
}

}  // namespace

Game4CommonPb::Vec3 FromVector3(const Vector3& place) {
    Game4CommonPb::Vec3 vec;
    // What is finer than a hundredth is lost: 1.239 is sent as 123 and comes back as 1.23.
    vec.set_x(Cut(place.x * hundredth));
    vec.set_y(Cut(place.y * hundredth));
    vec.set_z(Cut(place.z * hundredth));
    return vec;
}

Vector3 FromVec3(const Game4CommonPb::Vec3& place) {
    return Vector3(place.x(), place.y(), place.z()) / hundredth;
}

GameConfig Read(const Game4Pb::GameConfig& config) {
    // Like `hundredth` this is a divisor, so a facetime of 1500 becomes 1.5, while `tenth` below
    // is a factor: a mapminx of -250 becomes -25.
    constexpr float thousandth = 1000;
    constexpr float tenth = 0.1F;
    // Stands in for the map's upper height, so the message limits the height only from below.
    constexpr float open = 999999;
    GameConfig read{.humanSpeedInit = config.huamnspeedinit(),
                    .humanSpeedMax = config.humanspeedmax(),
                    .zombieSpeedInit = config.zombiespeedinit(),
                    .zombieSpeedMax = config.zombiespeedmax(),
                    .speedTime = float(config.humanspeedtime()),
                    .reach = float(config.zombiedamagescope()) / hundredth,
                    .faceTime = float(config.facetime()) / thousandth,
                    .faceCdTime = float(config.facecdtime()) / thousandth,
                    .humanInitHp = config.humaninithp(),
                    .gameTime = config.gametime()};
    for (const auto& place : config.initposition()) read.initPosition.push_back(FromVec3(place));
    // Without a size in the message the record keeps its default.
    if (config.has_mapsize()) {
        const auto& size = config.mapsize();
        read.mapSize = {
            Vector3(size.mapminx(), size.mapminy(), size.mapminz()) * tenth,
            Vector3(float(size.mapmaxx()) * tenth, open, float(size.mapmaxz()) * tenth)};
    }
    return read;
}

std::vector<MoveInfo> Read(const Game4CommonPb::SyncMoveInfo& moves, size_t users) {
    std::vector<MoveInfo> read;
    for (const auto& move : moves.movedatas()) {
        // Dropped moves leave no gap, so the result can be shorter than the user list. Callers
        // must go by userIndex, not by position.
        if (auto one = Read(move, move.userindex(), users)) read.push_back(*one);
    }
    return read;
}

std::vector<MoveInfo> ReadInOrder(const Game4CommonPb::SyncMoveInfo& moves, size_t users) {
    std::vector<MoveInfo> read;
    for (int i = 0; i < moves.movedatas_size(); ++i) {
        // The position in the message is the user. A dropped entry doesn't shift the later ones,
        // since each keeps its own `i`; entries beyond the last user are dropped.
        if (auto one = Read(moves.movedatas(i), i, users)) read.push_back(*one);
    }
    return read;
}

std::vector<int> Read(const Game4Pb::RoleHpInfo& hitPoints, size_t users) {
    const auto& list = hitPoints.hplist();
    // A longer list is cut to the users, but a shorter one stays short, so there may be fewer
    // values than users.
    return std::vector<int>(list.begin(), list.begin() + std::min(list.size(), int(users)));
}

std::optional<std::vector<RoleState>> Read(const Game4Pb::RoleInfo& roles, size_t users) {
    // The shortest of the three lists decides: with two users, two entries of buffs and items but
    // one of coins, nothing is read. This makes each index in the loop below valid.
    if (size_t(std::min({roles.buffinfo_size(), roles.items_size(), roles.coins_size()})) < users) {
        Drop("what too few players have");
        return {};
    }
    // One state for each user from the start; entries beyond them are ignored.
    std::vector<RoleState> read(users);
    for (int i = 0; i < int(users); ++i) {
        RoleState& role = read[i];
        for (const auto& buff : roles.buffinfo(i).buffs())
            role.buffs.push_back({buff.buffid(), buff.expiretime()});
        for (const auto& item : roles.items(i).items()) role.items.push_back(Read(item));
        role.coins = roles.coins(i).coinnum();
    }
    return read;
}

MapInfo Read(const Game4CommonPb::MapInfo& map) {
    MapInfo read{.coins = Read(map.coininfo())};
    // Items name their place by an id, so there is no position to check as with coins and
    // obstacles.
    for (const auto& item : map.iteminfo()) read.items.push_back(Read(item));
    for (const auto& obstacle : map.oinfo()) {
        if (!obstacle.has_pos()) {
            Drop("an obstacle without a place");
            continue;
        }
        read.obstacles.push_back({obstacle.obstacleid(), obstacle.modelid(), obstacle.obstaclehp(),
                                  obstacle.angle(), FromVec3(obstacle.pos())});
    }
    return read;
}

std::optional<GameStart> Read(const Game4Pb::GameStart& start, size_t users) {
    // A warning is passed on without zombie or coins, whatever the message holds.
    if (start.state() == GameStart::Warning) return GameStart{.state = GameStart::Warning};
    // Other states are passed over without a log line, while a start with an impossible zombie is
    // logged.
    if (start.state() != GameStart::Start) return {};
    if (IsUser(start.zombieindex(), users)) {
        return GameStart{GameStart::Start, start.zombieindex(), Read(start.coininfo())};
    }
    Drop("a start without a zombie");
    return {};
}

std::optional<GameEvent> Read(const Game4CommonPb::GameEvent& event, size_t users) {
    // Unknown types are left out quietly, and only a listed one reaches the conversion to
    // GameEvent::Type below.
    switch (event.eventtype()) {
        case GameEvent::Transfer:
        case GameEvent::Coin:
        case GameEvent::Abort:
        case GameEvent::TimeCheck:
        case GameEvent::Emoji: break;
        default: return {};
    }
    auto type = GameEvent::Type(event.eventtype());
    bool isUser = IsUser(event.userindex(), users);
    bool needsUser = type == GameEvent::Transfer || type == GameEvent::Emoji;
    auto param = engine::Text::Read<int32_t>(event.param());
    // With two users, an Emoji of user 5 is dropped, but a Coin of user -1 with "3" passes and has
    // no user. A param such as "abc" is refused except for Abort, which then carries no number. An
    // empty param is fine for every type.
    if ((needsUser && !isUser) || (!param && !event.param().empty() && type != GameEvent::Abort)) {
        Drop(engine::Format("an event {0} that means nothing", event.eventtype()));
        return {};
    }
    return GameEvent{type, isUser ? event.userindex() : -1, param, event.operation() == 1};
}

std::optional<std::vector<BattleResult>> Read(const Game4Pb::GameOverResponse& over, size_t users) {
    // Too many results are refused as well as too few, so callers can use a user's index on the
    // list.
    if (size_t(over.result_size()) != users) return {};
    std::vector<BattleResult> read;
    for (const auto& result : over.result()) {
        std::vector<uint8_t> follows(result.followinfo().begin(), result.followinfo().end());
        // One flag for each user: missing ones become 0 and surplus ones are cut off.
        follows.resize(users);
        read.push_back({result.result(), result.campid() == zombieCamp, result.coinlimit(),
                        result.killnum(), result.wincoin(), result.killcoin(), std::move(follows)});
    }
    return read;
}

// --- The other way -------------------------------------------------------------------------------

Game4CommonPb::MoveInfo Write(const MoveInfo& move) {
    // The place is always set, which matters because `Read` drops a move without one.
    Game4CommonPb::MoveInfo written;
    written.set_userindex(move.userIndex);
    *written.mutable_pos() = FromVector3(move.pos);
    written.set_angle(move.angle);
    written.set_action(move.action);
    return written;
}

Game4CommonPb::MapInfo Write(const MapInfo& map) {
    Game4CommonPb::MapInfo written;
    // Order is kept within each of the lists, and an empty list is simply left empty.
    for (const ItemInfo& item : map.items) Write(item, *written.add_iteminfo());
    Write(map.coins, *written.mutable_coininfo());
    for (const ObstacleInfo& obstacle : map.obstacles) {
        auto& to = *written.add_oinfo();
        to.set_obstacleid(obstacle.obstacleId);
        to.set_modelid(obstacle.modelId);
        to.set_obstaclehp(obstacle.obstacleHp);
        *to.mutable_pos() = FromVector3(obstacle.pos);
        to.set_angle(obstacle.angle);
    }
    return written;
}

Game4Pb::GameStart Write(const GameStart& start) {
    Game4Pb::GameStart written;
    // A warning is written with its zombie index and coins too; the reader doesn't look at them.
    written.set_state(start.state);
    written.set_zombieindex(start.zombieIndex);
    Write(start.coins, *written.mutable_coininfo());
    return written;
}

Game4CommonPb::GameEvent Write(const GameEvent& event) {
    Game4CommonPb::GameEvent written;
    written.set_eventtype(event.type);
    written.set_userindex(event.userIndex);
    written.set_operation(event.shows ? 1 : 0);
    // Without a number the param stays empty, which reads back as no number; a 3 is sent as "3".
    if (event.param) written.set_param(std::to_string(*event.param));
    return written;
}

Game4Pb::RoleInfo Write(const std::vector<RoleState>& roles) {
    Game4Pb::RoleInfo written;
    for (const RoleState& role : roles) {
        // Each role adds one entry to all three lists, even with no buffs or items. Leaving out an
        // empty one would shift the later users and make the list too short for `Read`.
        auto& buffs = *written.add_buffinfo();
        for (const BuffInfo& buff : role.buffs) {
            auto& to = *buffs.add_buffs();
            to.set_buffid(buff.buffId);
            to.set_expiretime(buff.expireTime);
        }
        auto& items = *written.add_items();
        for (const ItemInfo& item : role.items) Write(item, *items.add_items());
        written.add_coins()->set_coinnum(role.coins);
    }
    return written;
}

}  // namespace MiniGame
