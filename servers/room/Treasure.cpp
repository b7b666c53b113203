/*
 * Puts chests on one map and lets members dig them up. The first to enter such a room starts a
 * timer, and each round of chests then sets the timer for the next, until one finds the room empty
 * or another round in its place. The open chests and their time of expiry are in the room's info,
 * and a dig takes its chest out there, so a chest pays only once.
 */
#include <algorithm>
#include <random>

#include "servers/room/Purse.h"

using RoomEvents::Event;

namespace {

constexpr double firstAfter = 20;
constexpr double staysFor = 60;
constexpr double every = 300;
/// The map that has places for chests, and how many.
constexpr std::string_view map = "map/Playground";
constexpr int places = 5;
constexpr int boxesAtOnce = 3;

struct Content {
    const char* item;
    int count;
};
constexpr Content contents[] = {
    {"coin", 10}, {"item_bubbles", 2}, {"item_giant", 1}, {"item_rocket", 1}, {"coin", 30}};

struct Chests {
    bool hasBegun = false;
    std::mt19937 chance{std::random_device()()};

    // Gives 0 to count - 1, so count must be at least 1.
    int Below(int count) { return std::uniform_int_distribution(0, count - 1)(chance); }
};

/// `former`: when those before were gone. Another room of that name has others.
void Spawn(Rooms& rooms, const std::string& room, double former) {
    std::vector<Rooms::Member*> here = rooms.In(room);
    if (here.empty()) return;
    Rooms::Room& place = rooms.Of(*here.front());
    auto& chests = place.Note<Chests>();
    qwcommonpb::TreasureBoxes& spawn = *place.info.mutable_treasurespawn();
    // The expiry marks the round: chests put out at 100 expire at 160, and the timer that fires at
    // 400 must still find 160 here.
    if (spawn.timeexpire() != former) return;
    spawn.Clear();
    spawn.set_timeexpire(Rooms::Now() + staysFor);
    int first = chests.Below(places);
    // Steps of two never meet, as places is odd: from 3 they give 3, 0 and 2. With four places the
    // first and third box would share one.
    for (int i = 0; i < boxesAtOnce; ++i) spawn.add_boxes()->set_pos((first + i * 2) % places);
    qwpb::DivisionEvent event = Event(qwpb::ET_SpawnTreasure);
    *event.mutable_treasurespawn() = spawn;
    rooms.TellRoom(room, event);
    // The timer holds the name and not the room, which may be gone by then.
    rooms.After(every, [&rooms, room, now = spawn.timeexpire()] { Spawn(rooms, room, now); });
}

Rooms::Result<qwpb::ResDigTreasure> Dig(Rooms& rooms, Rooms::Member& member, int position) {
    Rooms::Room& room = rooms.Of(member);
    auto& spawn = *room.info.mutable_treasurespawn();
    auto box = std::ranges::find(spawn.boxes(), position, &qwcommonpb::BoxPos::pos);
    if (box == spawn.boxes().end() || Rooms::Now() > spawn.timeexpire()) {
        return engine::Error{"somebody was quicker", engine::RpcStatus::FailedPrecondition};
    }
    spawn.mutable_boxes()->erase(box);
    // Each entry has the same chance, so coins, listed twice, come in two digs of five.
    const Content& content = contents[room.Note<Chests>().Below(int(std::size(contents)))];
    qwpb::ResDigTreasure response;
    qwpb::InventoryItem& item = *response.mutable_item();
    if (std::string_view(content.item) == "coin") {
        item.mutable_changed()->set_item("coin");
        item.mutable_changed()->set_count(content.count);
        // The amount won is in changed, while this is the cash that Pay gives back.
        item.set_count(int32_t(Pay(member, "coin", content.count).cash()));
    } else {
        item = Give(member, content.item, content.count);
    }
    qwpb::DivisionEvent event = Event(qwpb::ET_DigTreasure, member.account);
    event.mutable_treasuredig()->set_boxpos(position);
    *event.mutable_treasuredig()->mutable_item() = item.changed();
    rooms.Tell(event);
    return response;
}

const ServerFeature treasure([](Rooms& rooms) {
    rooms.OnEntered([&rooms](const Rooms::Member& member) {
        Rooms::Room& room = rooms.Of(member);
        // The map is asked first, so hasBegun is set only in rooms that get chests.
        if (room.info.mapcode() != map || std::exchange(room.Note<Chests>().hasBegun, true)) return;
        rooms.After(firstAfter, [&rooms, room = member.room] { Spawn(rooms, room, 0); });
    });
    rooms.On(QWorld::DigTreasure, [&rooms](Rooms::Member& member, const auto& request) {
        return Dig(rooms, member, request.pos());
    });
});

}  // namespace
