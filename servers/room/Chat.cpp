#include "servers/room/Rooms.h"

namespace {

const ServerFeature chat([](Rooms& rooms) {
    rooms.Relay(QCommon::Chat, qwpb::ET_Chat, [](auto&, auto& q, auto& e) { e.set_chat(q.msg()); });
    rooms.Relay(QCommon::Broadcast, qwpb::ET_Broadcast,
                [](auto&, auto& q, auto& e) { *e.mutable_broadcastdata() = q; });
    rooms.Accept(QCommon::CheckProhibited);
    rooms.Accept(QCommon::Report);
});

}  // namespace
