/*
 * Serves the party game: it hands out the room named "party", gathers who is ready and passes game
 * state on as events. Readiness lies in a note on each member, and BeReady checks the whole room
 * again with every report.
 */
#include "module/app/world-protocol/room/Rooms.h"

using RoomEvents::Event;

namespace {

struct Ready {
    bool isReady = false;
};

/// The party begins once all are ready.
void BeReady(Rooms& rooms, Rooms::Member& member) {
    member.Note<Ready>().isReady = true;
    std::vector<Rooms::Member*> players = rooms.In(member.room);
    // One member who hasn't reported is enough to stop here, with the reports so far kept.
    for (Rooms::Member* player : players) {
        if (!player->Note<Ready>().isReady) return;
    }
    // Cleared before the start is told, so the next round needs a new report from everybody.
    // Otherwise the first report after this one would start a game alone.
    for (Rooms::Member* player : players) player->Note<Ready>().isReady = false;
    // The countdown is told before the start, and both events carry the account of the member who
    // reported last.
    rooms.Tell(Event(qwpb::ET_PartyGameStartCountdown, member.account));
    rooms.Tell(Event(qwpb::ET_StartPartyGame, member.account));
}

const RoomFeature party([](Rooms& rooms) {
    rooms.OnUser(QParty::SearchGameRoom, [&rooms](const auto&, const auto&) {
        qwpb::ResSearchGameRoom response;
        *response.mutable_gameroom() = rooms.Named("party").info;
        return response;
    });
    rooms.On(QParty::PartyGameResourceReady, [&rooms](Rooms::Member& member, const auto&) {
        BeReady(rooms, member);
        return qwpb::ResPartyGameResourceReady();
    });
    rooms.Relay(QParty::SyncPartyGame, qwpb::ET_SyncPartyGameInfo,
                [](auto&, auto& q, auto& e) { *e.mutable_playerpartygameinfo() = q.gameinfo(); });
    rooms.Relay(QParty::EndPartyGame, qwpb::ET_PartyGameEndPlayer,
                [](auto&, auto& q, auto& e) { *e.mutable_playerpartygameinfo() = q.gameresult(); });
    rooms.Relay(QParty::ReplayPartyGame, qwpb::ET_ReplayPartyGamePlayer);
});

}  // namespace
