/*
 * Runs rounds of a climb in the tower map and a shop where the coins earned there are spent. The
 * first member to enter starts a round, and a timer starts the next while members are left. The
 * round is a note of the room, while coins, items and rewards are in JumpUser, a note of the user.
 * Clearing a step pays into JumpUser, which Buy and LevelUp draw on, and the top step also reports
 * to the rankings.
 */
#include <algorithm>

#include "servers/room/JumpUser.h"
#include "servers/room/Purse.h"
#include "servers/room/Rankings.h"

using engine::Error;
using engine::RpcStatus;
using RoomEvents::Event;

namespace {

constexpr const char* tower = "map/Game_Jump";
// Seconds before a climb, of the climb, and until the next round begins.
constexpr double wait = 20;
constexpr double climb = 240;
constexpr double pause = 10;
constexpr int levels = 2;
/// For each step of the tower; the last one is the top.
constexpr int coins[] = {10, 20, 50};
/// For so many crowns.
constexpr std::pair<int, const char*> prizes[] = {{1, "SHO_00"}, {3, "HAT_00"}, {5, "GLS_00"}};

struct Round {
    // 0 means that no round has begun in this room, which is how the first to enter is known.
    int number = 0;
    double start = 0;
    /// By account and step. Who asks again hasn't heard the answer.
    std::map<std::string, std::map<int, qwpb::ResClearTowerOfHell>> cleared;
    int arrived = 0;
};

qwpb::DivisionEvent Describe(const Round& round) {
    qwpb::DivisionEvent event = Event(qwpb::ET_TowerOfHell);
    qwpb::DETowerOfHell& told = *event.mutable_towerofhell();
    told.set_starttime(round.start);
    told.set_playtime(int(climb));
    told.set_savepointopen(1);
    // The levels alternate: round 1 has level 1, round 2 has level 0, round 3 has level 1 again.
    told.set_level(round.number % levels);
    for (const auto& [account, steps] : round.cleared) {
        qwpb::TowerOfHellClear& clear = *told.add_clearinfo();
        clear.set_userid(account);
        for (const auto& [step, reward] : steps) clear.add_clearlist(std::to_string(step));
    }
    return event;
}

/// The next one follows as long as somebody is there.
void Begin(Rooms& rooms, const std::string& room) {
    std::vector<Rooms::Member*> here = rooms.In(room);
    if (here.empty()) return;
    Round& round = rooms.Of(*here.front()).Note<Round>();
    // The number is read before the old round is overwritten; cleared is emptied, and arrived, not
    // named here, falls back to 0.
    round = {.number = round.number + 1, .start = Rooms::Now() + wait, .cleared = {}};
    rooms.TellRoom(room, Describe(round));
    // The timer fires after 20 + 240 + 10 = 270 seconds. It takes the room's name and the round's
    // number by value, because the room and the Round in it may be gone by then.
    rooms.After(wait + climb + pause, [&rooms, room, number = round.number] {
        std::vector<Rooms::Member*> left = rooms.In(room);
        // The room may be another one of that name.
        if (left.empty() || rooms.Of(*left.front()).Note<Round>().number != number) return;
        Begin(rooms, room);
    });
}

bool IsOn(const Round& round) {
    double now = Rooms::Now();
    return now >= round.start && now <= round.start + climb;
}

Rooms::Result<qwpb::ResClearTowerOfHell> Clear(Rooms& rooms, const Rooms::Member& member,
                                               int step) {
    Round& round = rooms.Of(member).Note<Round>();
    constexpr int top = std::size(coins);
    // The range is checked before coins is indexed with step - 1. A repeated call is also refused
    // once the climb is over, since the stored answer is looked up later.
    if (step < 1 || step > top || !IsOn(round)) {
        return Error{"no step to clear", RpcStatus::FailedPrecondition};
    }
    // try_emplace stores an empty answer at the first call and finds the old one at a repeat,
    // which then returns without paying again. The response is a reference into the map, so what
    // is filled in below is kept for a repeat, the rank included.
    auto [known, isNew] = round.cleared[member.account].try_emplace(step);
    qwpb::ResClearTowerOfHell& response = known->second;
    if (!isNew) return response;
    JumpUser& user = JumpUser::Of(member);
    // Step 3 pays coins[2], which is 50; the three steps together bring 80 coins and 3 event
    // coins.
    response.set_rewardcoin(coins[step - 1]);
    response.set_eventcoin(1);
    user.coins += response.rewardcoin();
    user.eventCoins += response.eventcoin();
    if (step != top) return response;
    response.set_roomrank(++round.arrived);
    Rankings::Report(rooms, member, Rankings::Game::Tower, ++user.towerClears);
    qwpb::DivisionEvent event = Event(qwpb::ET_TowerOfHellRank, member.account);
    event.set_towerofhellclearrank(round.arrived);
    rooms.Tell(event);
    return response;
}

// --- The shop --------------------------------------------------------------------------------------

/// What the built-in content sells.
struct Item {
    std::string_view id;
    int cost;
    /// From its first level to the second; 0 when there is none.
    int levelUp;
};
constexpr Item items[] = {{"tower_umbrella", 100, 300}, {"tower_shoes", 250, 0}};

std::string AtLevel(const Item& item, int level) {
    return std::string(item.id) + "_" + std::to_string(level);
}

// The item goes to three places: JumpUser keeps it for the next room, the player field holds it in
// this one, and the event tells the room. An empty item means that nothing is worn.
void Equip(Rooms& rooms, Rooms::Member& member, const std::string& item) {
    JumpUser::Of(member).equipped = item;
    member.player.set_towerofhellitem(item);
    qwpb::DivisionEvent event = Event(qwpb::ET_TowerOFHellChangeItem, member.account);
    event.set_towerofhellchangeitem(item);
    rooms.Tell(event);
}

// Adds what the user has after the deal to the response, so items and coins must be changed before
// the call.
template <typename Response>
Rooms::Result<Response> Sold(const JumpUser& user, Response response) {
    *response.mutable_itemlist() = {user.items.begin(), user.items.end()};
    response.set_coin(user.coins);
    return response;
}

Rooms::Result<qwpb::ResBuyTowerOfHellItem> Buy(JumpUser& user, const std::string& product) {
    const Item* item = std::ranges::find(items, product, &Item::id);
    // The product comes without a level, the owned items with one: tower_umbrella_2 starts with
    // tower_umbrella, so a product owned at either level isn't sold again. The test against the
    // end comes first because the cost is read through the pointer.
    bool canBuy = item != std::end(items) && user.coins >= item->cost &&
                  std::ranges::none_of(
                      user.items, [&](const auto& owned) { return owned.starts_with(product); });
    if (!canBuy) return Error{"can't be bought", RpcStatus::FailedPrecondition};
    user.coins -= item->cost;
    user.items.push_back(AtLevel(*item, 1));
    return Sold(user, qwpb::ResBuyTowerOfHellItem());
}

Rooms::Result<qwpb::ResLevelUpTowerOfHellItem> LevelUp(Rooms& rooms, Rooms::Member& member,
                                                       const std::string& owned) {
    JumpUser& user = JumpUser::Of(member);
    auto place = std::ranges::find(user.items, owned);
    // The owned name must be that of a first level: tower_umbrella_1 is found and costs 300,
    // tower_umbrella_2 matches nothing and is refused, and tower_shoes_1 is refused for its
    // levelUp of 0.
    const Item* item =
        std::ranges::find_if(items, [&](const Item& each) { return AtLevel(each, 1) == owned; });
    bool canRise = place != user.items.end() && item != std::end(items) && item->levelUp > 0 &&
                   user.coins >= item->levelUp;
    if (!canRise) return Error{"can't get better", RpcStatus::FailedPrecondition};
    user.coins -= item->levelUp;
    *place = AtLevel(*item, 2);
    if (user.equipped == owned) Equip(rooms, member, *place);
    qwpb::ResLevelUpTowerOfHellItem response;
    response.set_equipitemid(user.equipped);
    return Sold(user, response);
}

const ServerFeature shop([](Rooms& rooms) {
    // There is more than one jump map.
    rooms.OnComing([](Rooms::Member& member) {
        member.player.set_towerofhellitem(JumpUser::Of(member).equipped);
    });
    rooms.On(QWorld::BuyTowerOfHellItem, [](const auto& member, const auto& request) {
        return Buy(JumpUser::Of(member), request.productid());
    });
    rooms.On(QWorld::LevelUpTowerOfHellItem, [&rooms](auto& member, const auto& request) {
        return LevelUp(rooms, member, request.itemid());
    });
    // The same call puts an item on and takes it off.
    rooms.On(QWorld::EquipTowerOfHellItem,
             [&rooms](Rooms::Member& member,
                      const auto& request) -> Rooms::Result<qwpb::ResEquipTowerOfHellItem> {
                 const JumpUser& user = JumpUser::Of(member);
                 if (std::ranges::count(user.items, request.itemid()) == 0) {
                     return Error{"isn't owned", RpcStatus::FailedPrecondition};
                 }
                 Equip(rooms, member, user.equipped == request.itemid() ? "" : request.itemid());
                 qwpb::ResEquipTowerOfHellItem response;
                 response.set_itemid(user.equipped);
                 return response;
             });
});

// --- The climb -------------------------------------------------------------------------------------

qwpb::ResGetTowerOfHell Profile(const JumpUser& user) {
    qwpb::ResGetTowerOfHell response;
    *response.mutable_itemlist() = {user.items.begin(), user.items.end()};
    response.set_equipitem(user.equipped);
    response.set_coin(user.coins);
    response.set_eventcoin(user.eventCoins);
    response.set_clearcount(user.towerClears);
    *response.mutable_clearstep() = {user.eventRewards.begin(), user.eventRewards.end()};
    return response;
}

const ServerFeature rounds([](Rooms& rooms) {
    rooms.OnEntered([&rooms](Rooms::Member& member) {
        Rooms::Room& room = rooms.Of(member);
        if (room.info.mapcode() != tower) return;
        // Begin tells the whole room, the newcomer with it, so the round is sent separately just
        // to those who come later.
        if (room.Note<Round>().number == 0) return Begin(rooms, member.room);
        member.stream.Send(Describe(room.Note<Round>()));
    });
    rooms.On(QWorld::GetTowerOfHellInfo, [](const Rooms::Member& member, const auto&) {
        return Profile(JumpUser::Of(member));
    });
    rooms.On(QWorld::ClearTowerOfHell, [&rooms](const Rooms::Member& member, const auto& request) {
        return Clear(rooms, member, request.clearstep());
    });
    rooms.On(QWorld::GetTowerOfHellRank, [&rooms](const Rooms::Member& member, const auto&) {
        qwpb::ResGetTowerOfHellRank response;
        auto mine =
            Rankings::World(rooms, member, Rankings::Game::Tower, *response.mutable_worldrank());
        response.set_myrank(mine.rank);
        response.set_myclearcount(int(mine.score));
        return response;
    });
    rooms.On(
        QWorld::GetTowerOfHellEventReward, [](const Rooms::Member& member, const auto& request) {
            JumpUser& user = JumpUser::Of(member);
            int step = request.step();
            qwpb::ResGetTowerOfHellEventReward response;
            // The step asked for must be exactly one of the prizes' numbers and not above the
            // event coins, which are not spent. With 4 of them, step 3 gives HAT_00 once and step
            // 5 gives nothing. A request that brings nothing is no error: the answer just has no
            // item.
            for (const auto& [crowns, item] : prizes) {
                bool isIt = crowns == step && step <= user.eventCoins;
                if (isIt && user.eventRewards.insert(step).second)
                    *response.mutable_item() = Give(member, item, 1);
            }
            *response.mutable_clearstep() = {user.eventRewards.begin(), user.eventRewards.end()};
            return response;
        });
});

}  // namespace
