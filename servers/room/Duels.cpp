/*
 * Runs tapping duels between two members at the same game object and decides them on the server.
 * The GamePlayer in the player record holds the present duel, whose state goes from ready over
 * start and play to the end; the Duellist note keeps what outlasts it. GetReady brings two
 * together, Count limits what they claim, and End waits for both or for a timer before Decide
 * settles it. The opponent is looked up anew each time by the object's id, so no pointer is kept
 * between requests.
 */
#include <algorithm>

#include "module/app/world-protocol/ServerCodes.h"
#include "servers/room/Rooms.h"

using engine::Error;
using engine::RpcStatus;
using qwpb::GamePlayer;
using RoomEvents::Event;

namespace {

/// Nobody taps more often in a second.
constexpr double quickest = 25;
/// Seconds that the slower of the two has to say how often he has tapped.
constexpr double patience = 20;

// Kept apart from the player record, which is cleared after each duel.
struct Duellist {
    /// In a row.
    int wins = 0;
    int allWins = 0;
    /// By the server's clock.
    double began = 0;
    // The first to end sets it and waits; the second finds it set and brings the decision.
    bool hasEnded = false;
    /// Grows with each duel.
    int number = 0;
};

bool IsDueling(const Rooms::Member& member) { return member.player.player().ge() != qwpb::GE_None; }

/// At the same place; null while there is none.
Rooms::Member* Opponent(Rooms& rooms, const Rooms::Member& member) {
    for (Rooms::Member* other : rooms.In(member.room)) {
        bool isHere =
            other->player.player().gameobjectid() == member.player.player().gameobjectid();
        if (other != &member && IsDueling(*other) && isHere) return other;
    }
    return nullptr;
}

/// All of them in one message, whose sender is the first.
void Tell(Rooms& rooms, std::initializer_list<const Rooms::Member*> players) {
    // The list must not be empty, since its first player is the sender.
    qwpb::DivisionEvent event = Event(qwpb::ET_PlayGame, (*players.begin())->account);
    for (const Rooms::Member* player : players)
        *event.mutable_playgame()->add_player() = player->player.player();
    rooms.Tell(event);
}

Rooms::Result<qwpb::ResReadyGame> GetReady(Rooms& rooms, Rooms::Member& member,
                                           const qwpb::ReqReadyGame& request) {
    constexpr size_t longest = 200;
    size_t length = request.gameobjectid().size();
    if (member.watches || IsDueling(member) || length == 0 || length > longest)
        return Error{"can't duel", RpcStatus::FailedPrecondition};
    GamePlayer& player = *member.player.mutable_player();
    player.Clear();
    player.set_playerid(member.account);
    player.set_gameid(request.gameid());
    player.set_gameobjectid(request.gameobjectid());
    player.set_winingcnt(member.Note<Duellist>().wins);
    player.set_wincnt(member.Note<Duellist>().allWins);
    // The member's own state is still none here, so somebody who is found was there before.
    Rooms::Member* first = Opponent(rooms, member);
    if (!first) {
        player.set_firstplayer(true);
        player.set_ge(qwpb::GE_Ready);
        Tell(rooms, {&member});
        return qwpb::ResReadyGame();
    }
    // Two are already playing at this object, so what has just been filled in is taken back.
    if (first->player.player().ge() != qwpb::GE_Ready) {
        player.Clear();
        // The place is taken.
        return Error{ServerCodes::duelTaken, RpcStatus::Unknown};
    }
    // The second never waits as ready: both start together. The new number makes a timer from an
    // earlier duel do nothing.
    for (Rooms::Member* each : {&member, first}) {
        each->player.mutable_player()->set_ge(qwpb::GE_Start);
        auto& duellist = each->Note<Duellist>();
        duellist.began = Rooms::Now();
        duellist.hasEnded = false;
        ++duellist.number;
    }
    Tell(rooms, {&member, first});
    return qwpb::ResReadyGame();
}

/// Nobody has won.
void Cancel(Rooms& rooms, Rooms::Member& member) {
    if (!IsDueling(member)) return;
    // Looked up before the loop, because clearing the record removes the object's id by which
    // Opponent searches.
    Rooms::Member* other = Opponent(rooms, member);
    for (Rooms::Member* each : {&member, other}) {
        if (!each) continue;
        // The end is told while the record still names the duel, and only then is it cleared.
        each->player.mutable_player()->set_ge(qwpb::GE_None);
        Tell(rooms, {each});
        each->player.clear_player();
    }
}

/// As many as one can have tapped by now; never fewer than before.
void Count(Rooms::Member& member, const qwpb::Variant& told) {
    GamePlayer& player = *member.player.mutable_player();
    // Two seconds after the start at most 2 * 25 = 50 taps count: a claim of 80 becomes 50, and a
    // later one of 30 leaves it at 50.
    double most = (Rooms::Now() - member.Note<Duellist>().began) * quickest;
    int before = player.gameplaydata().nvalue();
    player.mutable_gameplaydata()->set_key("totalTouch");
    player.mutable_gameplaydata()->set_nvalue(
        std::max(before, std::min(told.nvalue(), int(std::max(0.0, most)))));
}

void Decide(Rooms& rooms, Rooms::Member& member, Rooms::Member& other) {
    // With 40 taps against 35 the lead is 5, so the member ends with 5 and the other with -5.
    int lead = member.player.player().gameplaydata().nvalue() -
               other.player.player().gameplaydata().nvalue();
    auto end = [lead](Rooms::Member& each, int ahead) {
        auto& duellist = each.Note<Duellist>();
        GamePlayer& player = *each.player.mutable_player();
        // A win lengthens the row, a tie keeps it and a defeat sets it to 0.
        duellist.wins = ahead > 0 ? duellist.wins + 1 : lead == 0 ? duellist.wins : 0;
        duellist.allWins += ahead > 0 ? 1 : 0;
        player.set_ge(qwpb::GE_End);
        player.set_rt(ahead > 0 ? qwpb::GR_WIN : ahead == 0 ? qwpb::GR_TIE : qwpb::GR_LOSE);
        player.set_winingcnt(duellist.wins);
        player.set_wincnt(duellist.allWins);
    };
    end(member, lead);
    end(other, -lead);
    // Sent before the records are cleared, as it copies the results from them.
    Tell(rooms, {&member, &other});
    member.player.clear_player();
    other.player.clear_player();
}

void End(Rooms& rooms, Rooms::Member& member) {
    auto& duellist = member.Note<Duellist>();
    Rooms::Member* other = Opponent(rooms, member);
    // Does nothing without an opponent or if this member has ended before, so only one timer is
    // started in a duel.
    if (!other || std::exchange(duellist.hasEnded, true)) return;
    if (other->Note<Duellist>().hasEnded) return Decide(rooms, member, *other);
    // Twenty seconds later the member may have left or be in another duel, so the account and the
    // duel's number are kept and checked again.
    rooms.After(patience, [&rooms, account = member.account, number = duellist.number] {
        Rooms::Member* waiting = rooms.Find(account);
        if (!waiting || !IsDueling(*waiting) || waiting->Note<Duellist>().number != number) return;
        // The silent one is judged by the count last told.
        if (Rooms::Member* silent = Opponent(rooms, *waiting)) Decide(rooms, *waiting, *silent);
    });
}

const ServerFeature duels([](Rooms& rooms) {
    rooms.On(QWorld::ReadyGame, [&rooms](Rooms::Member& member, const auto& request) {
        return GetReady(rooms, member, request);
    });
    rooms.On(QWorld::CancelGame, [&rooms](Rooms::Member& member, const auto&) {
        Cancel(rooms, member);
        return qwpb::ResCancelGame();
    });
    rooms.On(QWorld::PlayGame, [&rooms](Rooms::Member& member, const auto& request) {
        qwpb::GameEvent state = member.player.player().ge();
        // Taps count only after the start; the first report turns the state into play.
        if (state != qwpb::GE_Start && state != qwpb::GE_Play) return qwpb::ResPlayGame();
        Count(member, request.gameplaydata());
        member.player.mutable_player()->set_ge(qwpb::GE_Play);
        Tell(rooms, {&member});
        return qwpb::ResPlayGame();
    });
    rooms.On(QWorld::EndGame, [&rooms](Rooms::Member& member, const auto& request) {
        // Ending needs at least one report of taps before it.
        if (member.player.player().ge() != qwpb::GE_Play) return qwpb::ResEndGame();
        Count(member, request.gameplaydata());
        End(rooms, member);
        return qwpb::ResEndGame();
    });
    // Whoever drops out ends the duel for the other one too, who would otherwise keep waiting.
    rooms.OnReset([&rooms](Rooms::Member& member) { Cancel(rooms, member); });
});

}  // namespace
