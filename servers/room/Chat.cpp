/*
 * Sends a chat line to the room, or only to the sender and their partner if one is noted, and
 * relays broadcasts.
 */
#include "servers/room/Partner.h"
#include "servers/room/Rooms.h"

namespace {

const ServerFeature chat([](Rooms& rooms) {
    rooms.On(QCommon::Chat, [&rooms](Rooms::Member& member, const auto& request) {
        qwpb::DivisionEvent event = RoomEvents::Event(qwpb::ET_Chat, member.account);
        event.set_chat(request.msg());
        // An empty account stands for having no partner.
        const std::string& partner = member.Note<Partner>();
        if (partner.empty()) {
            rooms.Tell(event);
        } else {
            // The sender gets the line as well, not only the partner.
            for (const auto& one : {member.account, partner}) rooms.TellOnly(one, event);
        }
        return qwpb::ResChat();
    });
    rooms.Relay(QCommon::Broadcast, qwpb::ET_Broadcast,
                [](auto&, auto& q, auto& e) { *e.mutable_broadcastdata() = q; });
    rooms.Accept(QCommon::CheckProhibited);
    rooms.Accept(QCommon::Report);
});

}  // namespace
