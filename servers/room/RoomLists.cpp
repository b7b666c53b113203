/*
 * Answers questions about the rooms there are: searching them, picking one to enter quickly, and
 * changing a room's notice. The handlers are hooked in through the static `roomLists`, so nothing
 * here calls them by name. Search and quick entry just describe rooms to the client and let nobody
 * in; the notice is kept in the room and told to its members as an event.
 */
#include "servers/room/Rooms.h"

#include <algorithm>

namespace {

// An id in the wish outweighs the rest: the room with that id matches whatever its type, title or
// map. Without an id the room must be Normal, and an empty title fits, since any string contains
// the empty one.
bool Matches(const qwcommonpb::RoomInfo& room, const qwpb::ReqSearchRoom& wish) {
    if (!wish.roomid().empty()) return room.id() == wish.roomid();
    if (room.type() != qwcommonpb::Normal || !room.title().contains(wish.title())) return false;
    auto codes = wish.mapcodes();
    // Who searches in all maps sends one empty code.
    return codes.empty() || std::ranges::count(codes, room.mapcode()) > 0 ||
           std::ranges::count(codes, "") > 0;
}

/// Where anybody may come, other than where the user is; null without one.
const qwcommonpb::RoomInfo* AnyRoom(Rooms& rooms, const std::string& account) {
    const Rooms::Member* member = rooms.Find(account);
    for (const auto& [id, room] : rooms.All()) {
        const qwcommonpb::RoomInfo& info = room.info;
        // A user who is in no room has no member, so no room is ruled out for him.
        bool isHere = member && member->room == id;
        bool isOpen = info.type() == qwcommonpb::Normal && info.usercnt() < info.maxusercount();
        if (!isHere && isOpen) return &info;
    }
    return nullptr;
}

const ServerFeature roomLists([](Rooms& rooms) {
    rooms.OnUser(QWorld::SearchRoom, [&rooms](const auto&, const qwpb::ReqSearchRoom& request) {
        qwpb::ResSearchRoom response;
        for (const auto& [id, room] : rooms.All()) {
            if (!Matches(room.info, request)) continue;
            qwcommonpb::RoomInfo& listed = *response.add_rooms();
            listed = room.info;
            // Only who is there needs them, and there may be many.
            listed.clear_sharedobject();
            listed.clear_vehicles();
            listed.clear_portalincoming();
            listed.clear_divisionnotice();
        }
        return response;
    });
    rooms.OnUser(QWorld::QuickEnterRoom, [&rooms](const std::string& account, const auto& request) {
        // Without a map any will do; who gets no room makes one.
        const qwcommonpb::RoomInfo* room = request.option().mapcode().empty()
                                               ? AnyRoom(rooms, account)
                                               : &rooms.Wished(request.option(), account).info;
        qwpb::ResQuickEnterRoom response;
        // An empty divisionid tells the client that there is no room; it isn't an error.
        if (!room) return response;
        response.set_serveraddress(room->address());
        response.set_divisionid(room->id());
        response.set_mapcode(room->mapcode());
        return response;
    });
    rooms.Accept(QWorld::GetPopularityTags);
    rooms.On(QWorld::SetNotice, [&rooms](Rooms::Member& member, const auto& request) {
        using Answer = Rooms::Result<qwpb::ResSetDivisionNotice>;
        qwcommonpb::RoomInfo& room = rooms.Of(member).info;
        if (room.owner() != member.account)
            return Answer(engine::Error{"not the owner", engine::RpcStatus::PermissionDenied});
        qwpb::DivisionEvent event = RoomEvents::Event(qwpb::ET_ChangeNotice, member.account);
        qwcommonpb::DivisionNotice& notice = *event.mutable_changenotice();
        // Id and name come from the member, not from the request, so nobody signs as another.
        notice.set_id(member.account);
        notice.set_name(member.name);
        notice.set_message(request.message());
        *room.mutable_divisionnotice() = notice;
        rooms.Tell(event);
        return Answer(qwpb::ResSetDivisionNotice());
    });
});

}  // namespace
