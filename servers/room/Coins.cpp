/*
 * Moves a room's coins to another group every minute and pays members for what they pick up. The
 * first one to come starts the round, and each Begin plans the next until the room is empty or
 * replaced. The spawn's number tells old timers and old counts from present ones.
 */
#include "servers/room/Purse.h"

using RoomEvents::Event;

namespace {

/// Coins lie about in each room, now here and now there.
constexpr const char* groups[] = {"coins_1", "coins_2"};
constexpr double seconds = 60;

struct Spawn {
    // 0 until the first spawn, which gets 1.
    int number = 0;
};
/// What a member has collected of the present ones.
struct Collected {
    static constexpr int most = 20;
    int spawn = 0;
    int count = 0;
};

void Begin(Rooms& rooms, Rooms::Room& room) {
    int number = ++room.Note<Spawn>().number;
    // Number 1 gives coins_2, number 2 gives coins_1, and so on in turn.
    room.info.set_coinspawngroup(groups[size_t(number) % std::size(groups)]);
    // Keeps the id and not the room, which may be gone in a minute.
    rooms.After(seconds, [&rooms, id = room.info.id(), number] {
        std::vector<Rooms::Member*> here = rooms.In(id);
        // The room may be another one of that name.
        if (here.empty() || rooms.Of(*here.front()).Note<Spawn>().number != number) return;
        Rooms::Room& same = rooms.Of(*here.front());
        Begin(rooms, same);
        qwpb::DivisionEvent event = Event(qwpb::ET_RefreshCoinSpawn);
        event.mutable_coinspawngroup()->set_coinspawngroup(same.info.coinspawngroup());
        rooms.TellRoom(id, event);
    });
}

const ServerFeature coins([](Rooms& rooms) {
    rooms.OnComing([&rooms](const Rooms::Member& member) {
        Rooms::Room& room = rooms.Of(member);
        if (room.Note<Spawn>().number == 0) Begin(rooms, room);
    });
    rooms.On(QWorld::PickUpCoin, [&rooms](Rooms::Member& member, const auto& request) {
        int spawn = rooms.Of(member).Note<Spawn>().number;
        auto& collected = member.Note<Collected>();
        // The limit of 20 holds for one spawn, so a new number starts a new count.
        if (collected.spawn != spawn) collected = {.spawn = spawn};
        qwpb::ResPickUpCoin response;
        bool isThere = !request.pickupgroupid().empty() && collected.count < Collected::most;
        if (!isThere) return response;
        ++collected.count;
        *response.mutable_cash() = Pay(member, "coin", 1);
        return response;
    });
});

}  // namespace
