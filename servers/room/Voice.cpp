/*
 * Passes a voice packet on to those in the sender's room whom it addresses and who haven't muted
 * the sender. Mutes are kept in a note on the listener, so a change by EnableListen counts from
 * the next packet on.
 */
#include "servers/room/Rooms.h"

#include <algorithm>

using RoomEvents::Event;

namespace {

/// Whom a member doesn't want to hear.
struct Unheard : std::set<std::string> {};

// With TT_To an empty list reaches nobody; with other types the exceptions count, and an empty
// list reaches everybody.
bool Reaches(const qwpb::ReqVoice& packet, const std::string& account) {
    if (packet.tt() == qwpb::TT_To) return std::ranges::count(packet.to(), account) > 0;
    return std::ranges::count(packet.except(), account) == 0;
}

const ServerFeature voice([](Rooms& rooms) {
    rooms.OnStream(QCommon::Voice, [&rooms](Rooms::Member& member, const qwpb::ReqVoice& packet) {
        qwpb::DivisionEvent event = Event(qwpb::ET_Voice, member.account);
        event.set_voice(packet.voice());
        for (Rooms::Member* other : rooms.In(member.room)) {
            // Control packets go through in spite of a mute.
            bool hears = packet.control() || !other->Note<Unheard>().contains(member.account);
            if (hears && Reaches(packet, other->account)) other->stream.Send(event);
        }
    });
    rooms.On(QCommon::EnableListen,
             [](Rooms::Member& member, const qwpb::ReqEnableListen& request) {
                 auto& unheard = member.Note<Unheard>();
                 for (const qwpb::ListenTo& state : request.listentolist()) {
                     unheard.erase(state.accountid());
                     if (!state.listen()) unheard.insert(state.accountid());
                 }
                 return qwpb::ResEnableListen();
             });
    rooms.Accept(QCommon::VoiceMode);
});

}  // namespace
