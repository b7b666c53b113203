/*
 * Keeps where members are and which items work on them, and lets them change between playing and
 * watching. A move on the stream is first written into the player data of the member or of the
 * item's target and then told as an event, so those who are there follow the events and those who
 * come later start from the stored data. Changing the play type also keeps the room's two counters
 * in step.
 */
#include "servers/room/Rooms.h"

#include <algorithm>

using RoomEvents::Event;

namespace {

/// Those who come later see the member there.
void KeepPlace(Rooms::Member& member, const qwpb::Move& move) {
    *member.player.mutable_pos() = move.global();
    member.player.set_angle(move.angle());
    member.player.set_ground(move.ground());
}

/// What works on a member is known to those who come later.
void KeepItem(Rooms& rooms, const Rooms::Member& sender, const qwpb::ReqMove& request) {
    constexpr int mostItems = 20;
    Rooms::Member* target = rooms.Find(request.item().target());
    // An item can work on somebody other than the sender, but the target must be in the same room.
    if (!target || target->room != sender.room) return;
    auto& items = *target->player.mutable_itemactivated();
    auto known = std::ranges::find(items, request.item().item());
    // A request of another type than MRT_ActivateItem turns the item off. An item is listed once,
    // and beyond 20 a new one isn't stored, though the event is still told.
    bool isOn = request.type() == qwpb::MRT_ActivateItem;
    if (!isOn && known != items.end()) items.erase(known);
    if (isOn && known == items.end() && items.size() < mostItems)
        *items.Add() = request.item().item();
}

/// Side by side: nobody knows the map here.
qwpb::ResGetSpawnPoint SpawnPoint(const Rooms::Member& member) {
    constexpr uint32_t inARow = 5;
    constexpr float apart = 1.5F;
    // Places repeat after 25: voiceid 7 gives row 1 and column 2, so x is 3.0 and z is 1.5, and
    // voiceid 32 gives the same.
    uint32_t place = member.player.voiceid() % (inARow * inARow);
    uint32_t row = place / inARow;
    qwpb::ResGetSpawnPoint response;
    response.mutable_spawnpos()->set_x(apart * static_cast<float>(place % inARow));
    response.mutable_spawnpos()->set_z(apart * static_cast<float>(row));
    // Marks the angle as present, with its default values.
    response.mutable_spawnangle();
    return response;
}

const ServerFeature movement([](Rooms& rooms) {
    rooms.OnStream(QCommon::Move, [&rooms](Rooms::Member& member, const qwpb::ReqMove& request) {
        if (request.has_movedata()) KeepPlace(member, request.movedata());
        if (request.has_item()) KeepItem(rooms, member, request);
        const qwpb::DivisionEvent event = RoomEvents::Moved(member.account, request);
        // Who uses an item on somebody else sees it only by this.
        request.has_item() ? rooms.Tell(event) : rooms.TellOthers(event);
    });
    rooms.OnComing([](Rooms::Member& member) {
        if (!member.player.has_pos()) *member.player.mutable_pos() = SpawnPoint(member).spawnpos();
    });
    rooms.On(QWorld::GetSpawnPoint,
             [](const Rooms::Member& member, const auto&) { return SpawnPoint(member); });
    rooms.OnReset([](Rooms::Member& member) { member.player.clear_itemactivated(); });
    rooms.Accept(QWorld::QuveloView);
    rooms.Accept(QWorld::SetScreen);
});

const ServerFeature playType([](Rooms& rooms) {
    rooms.On(QWorld::ChangeRoomPlayType,
             [&rooms](Rooms::Member& member, const qwpb::ReqChangeRoomPlayType& request) {
                 bool watches = request.changeplaytype() == qwcommonpb::RoomPlayType_Enum_Spectator;
                 using Answer = Rooms::Result<qwpb::ResChangeRoomPlayType>;
                 qwcommonpb::RoomInfo& info = rooms.Of(member).info;
                 if (watches == member.watches) return Answer(qwpb::ResChangeRoomPlayType());
                 // Asked before anything is changed, so a refusal leaves the member and the
                 // counters as they were.
                 if (std::string refusal = Rooms::Refusal(info, watches); !refusal.empty())
                     return Answer(engine::Error{refusal, engine::RpcStatus::Unknown});
                 rooms.Reset(member);
                 member.watches = watches;
                 // One counter rises as the other falls: with 3 users and 1 spectator, a user who
                 // starts to watch leaves 2 and 2.
                 int change = watches ? 1 : -1;
                 info.set_spectatorcount(info.spectatorcount() + change);
                 info.set_usercnt(info.usercnt() - change);
                 qwpb::DivisionEvent event = Event(qwpb::ET_ChangePlayType, member.account);
                 auto& told = *event.mutable_changeplaytype();
                 told.set_accountid(member.account);
                 told.set_playtype(request.changeplaytype());
                 *told.mutable_spawnpos() = member.player.pos();
                 told.mutable_spawnangle()->set_y(member.player.angle());
                 rooms.Tell(event);
                 return Answer(qwpb::ResChangeRoomPlayType());
             });
});

}  // namespace
