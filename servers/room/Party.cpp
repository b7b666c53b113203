/*
 * Leads the players of a party room through games: search, countdown, loading, playing, results,
 * and at the end a choice to replay. The state is a `Party` note of the room; a `Course` is a
 * short-lived handle on it, made anew for a request or a timer. Requests record what a player did,
 * then `GoOn` moves the party on once nobody is waited for, while `Later` sets a time limit for
 * the same step. A phase is entered through `Begin`, whose new number makes the timers of earlier
 * phases do nothing.
 */
#include "servers/room/Party.h"

#include <algorithm>
#include <array>
#include <charconv>
#include <functional>
#include <random>
#include <set>

#include "servers/room/Purse.h"

using Info = qwpb::PlayerPartyGameInfo;
using RoomEvents::Event;

namespace {

// `Finish` has a base score for each of these places.
constexpr size_t mostPlayers = 4;
constexpr int roundCount = 3;
/// In turn, unless the room's name ends with one: "party-3".
constexpr std::array games{qwpb::PGT_CrushMineral,  qwpb::PGT_Spotlight,     qwpb::PGT_UFOPicture,
                           qwpb::PGT_AvoidObstacle, qwpb::PGT_AlienCounting, qwpb::PGT_Stopwatch,
                           qwpb::PGT_SenseGame};

/// What the players of a room do together.
struct Party {
    // The order matters: `Players` and `OpenParty` compare phases with `<` and `<=`.
    enum class Phase : uint8_t { Search, CountDown, Loading, Playing, Results, Replay };

    Phase phase = Phase::Search;
    // 0 while searching; `Announce` counts it up before telling it, so players see 1 to 3.
    int round = 0;
    /// Who was there when the game was announced, and still is. Others wait for the next one.
    std::set<std::string> inGame;
    /// Those who are ready, or want to go on.
    std::set<std::string> ready;
    /// Of this game, by account, and of its own round.
    std::map<std::string, Info> results;
    std::map<std::string, Info> roundResults;
    // The sum over the rounds. `Search` clears it, `Announce` doesn't, so it lasts from one round
    // to the next.
    std::map<std::string, int> points;
    /// No other phase has it, in this party or another one, so that what was planned in a former one does nothing.
    int change = 0;
    /// The same for the rounds inside a game.
    int roundsTold = 0;
};

/// Of all parties: the next one in an emptied room has the same name.
struct Changes {
    // Kept in the notes of `Rooms` rather than of a room, so it goes on counting when a room's own
    // notes start afresh.
    int count = 0;
};

bool IsParty(const std::string& room) { return room.starts_with("party"); }

class Course {
public:
    // `party_` is looked up with `room_`, as the parameter has been moved from by then. This
    // relies on `room_` being declared before `party_`.
    Course(Rooms& rooms, std::string room)
        : rooms_(rooms), room_(std::move(room)), party_(rooms.Named(room_).Note<Party>()) {}

    /// After somebody came, left or did something: goes on if nobody is waited for any more.
    void GoOn() {
        if (!IsParty(room_)) return;
        // During a game these are only the players who are in it, otherwise everybody in the room.
        size_t count = Players().size();
        switch (party_.phase) {
            case Party::Phase::Search:
                if (count > 1) CountDown();
                break;
            case Party::Phase::CountDown:
                if (count < 2) Search(qwpb::ET_PartyGameStopCountdown);
                break;
            case Party::Phase::Loading:
                if (HaveAll(party_.ready)) Play();
                break;
            case Party::Phase::Playing:
                if (HaveAll(party_.roundResults)) TellRound();
                // One player left ends the game at once, without any result. `TellRound` comes
                // first, so that a finished inner round is told before the ranking.
                if (count < 2 || HaveAll(party_.results)) Finish();
                break;
            case Party::Phase::Replay:
                // They see who else has chosen it.
                if (HaveAll(party_.ready)) Later(2, &Course::SearchAgain);
                break;
            default: break;
        }
    }

    // Starts over, with the event that says why. `GoOn` at the end begins a new countdown right
    // away if two or more are still there.
    void Search(qwpb::EventType told) {
        Begin(Party::Phase::Search);
        party_.round = 0;
        party_.points.clear();
        Tell(Event(told));
        GoOn();
    }

    /// Who is away doesn't keep the others waiting.
    void EndRound(const std::string& account, const Info& result) {
        if (party_.phase != Party::Phase::Playing) return;
        // The first result of an inner round gives the others 12 seconds. The phase number stays
        // the same between inner rounds, so `roundsTold` tells whether this one is already over:
        // planned at 0 and told after 5 seconds, the timer finds 1 and does nothing.
        if (party_.roundResults.empty()) {
            After(12, [told = party_.roundsTold](Course& course) {
                if (course.party_.roundsTold == told) course.TellRound();
            });
        }
        party_.roundResults[account] = result;
        GoOn();
    }
    void EndGame(const std::string& account, const Info& result) {
        if (party_.phase != Party::Phase::Playing) return;
        // The first to finish leaves the others 45 seconds, within the limit set by `Play`. `GoOn`
        // isn't called here; the handler plans it for after the relayed event.
        if (party_.results.empty()) Later(45, &Course::Finish);
        party_.results[account] = result;
    }

    Party& State() { return party_; }

private:
    using Next = void (Course::*)();

    void CountDown() {
        Begin(Party::Phase::CountDown);
        Tell(Event(qwpb::ET_PartyGameStartCountdown));
        Later(5, &Course::Announce);
    }

    void Announce() {
        Begin(Party::Phase::Loading);
        party_.inGame.clear();
        // Taken from the room and not from `Players`, which in this phase lets through only those
        // in `inGame` and would return nobody.
        for (const Rooms::Member* player : rooms_.In(room_)) party_.inGame.insert(player->account);
        party_.ready.clear();
        party_.results.clear();
        party_.roundResults.clear();
        qwpb::DivisionEvent event = Event(qwpb::ET_WaitingForPartyGameStart);
        qwpb::DEPartyGameInfo& info = *event.mutable_partygameinfo();
        // Counted up before `Game` is called, which takes round 1 as the first entry of `games`.
        info.set_currentround(++party_.round);
        info.set_totalround(roundCount);
        info.set_gametype(Game());
        // One seed for the whole room, so everybody can work out the same course from it.
        info.set_randomseed(int64_t(std::random_device()()));
        Tell(event);
        // Whoever isn't ready after 30 seconds no longer holds up the start.
        Later(30, &Course::Play);
    }

    qwpb::PartyGameType Game() const {
        // Stays -1 if no number follows the mark or it is too big, and the games then come in
        // turn. With "party-3" each round has the game whose enum value is 3, which is not the
        // same as `games[3]`.
        int wished = -1;
        size_t mark = room_.rfind('-');
        if (mark != std::string::npos) {
            std::from_chars(room_.data() + mark + 1, room_.data() + room_.size(), wished);
        }
        if (wished >= 0 && wished < qwpb::PartyGameType_ARRAYSIZE)
            return qwpb::PartyGameType(wished);
        return games[size_t(party_.round - 1) % games.size()];
    }

    void Play() {
        Begin(Party::Phase::Playing);
        Tell(Event(qwpb::ET_StartPartyGame));
        Later(180, &Course::Finish);
        // Players may have left while loading. If fewer than two remain, this finishes the game
        // immediately.
        GoOn();
    }

    /// Some games have rounds of their own.
    void TellRound() {
        // Lets callers come here without checking, as when `HaveAll` is true because no player is
        // left.
        if (party_.roundResults.empty()) return;
        ++party_.roundsTold;
        qwpb::DivisionEvent event = Event(qwpb::ET_PartyGameEndOfInGameRound);
        auto& info = *event.mutable_partygameingameroundinfo();
        // Emptied before the event goes out, so the next result counts as the first of a new inner
        // round.
        for (const auto& [account, result] : std::exchange(party_.roundResults, {})) {
            info.set_round(std::max(info.round(), result.sensegameinfo().round()));
            (*info.mutable_gameresults())[account] = result;
        }
        Tell(event);
    }

    void Finish() {
        // Also stops the 45 and 180 second timers from finishing the same game twice. `Players`
        // still leaves out those who came during the game.
        Begin(Party::Phase::Results);
        std::vector<qwpb::PartyGameResult> ranking;
        // A player without a result gets an empty record here, which counts as not having played.
        for (const Rooms::Member* player : Players()) {
            qwpb::PartyGameResult& item = ranking.emplace_back();
            item.set_accountid(player->account);
            *item.mutable_playergamerecord() = party_.results[player->account];
        }
        auto score = [](const qwpb::PartyGameResult& item) {
            const Info& record = item.playergamerecord();
            return std::pair(record.isplay(), record.score());
        };
        // Having played comes before the score, so somebody with -12 is still ahead of somebody
        // who didn't play and has 0.
        std::ranges::stable_sort(ranking, std::greater(), score);
        bool isLast = !HasNextRound();
        constexpr int base[] = {100, 70, 50, 30};
        for (size_t i = 0; i < ranking.size(); ++i) {
            qwpb::PartyGameResult& item = ranking[i];
            // No place and no new points for them, but they keep the total of earlier rounds.
            if (!item.playergamerecord().isplay()) {
                item.set_gamepoint(party_.points[item.accountid()]);
                continue;
            }
            // Who did equally well has the same place.
            bool isEqual = i > 0 && score(ranking[i - 1]) == score(item);
            // Scores of 9, 9 and 5 give the places 1, 1 and 3, and so 100, 100 and 50 base points.
            item.set_gamerank(isEqual ? ranking[i - 1].gamerank() : int(i) + 1);
            item.set_gainbasepoint(base[std::min<size_t>(size_t(item.gamerank()), 4) - 1]);
            item.set_gainbonuspoint(std::clamp(item.playergamerecord().bonusscore(), 0, 50));
            // A reference, so that the sum two lines below is also kept for the next round.
            int& points = party_.points[item.accountid()];
            item.set_gamepoint(points += item.gainbasepoint() + item.gainbonuspoint());
        }
        qwpb::DivisionEvent event = Event(qwpb::ET_PartyGameResult);
        // Needs a pass of its own: the overall rank compares totals, which are complete only now.
        for (qwpb::PartyGameResult& item : ranking) {
            auto isBetter = [&item](const auto& other) {
                return other.gamepoint() > item.gamepoint();
            };
            // Without points the rank stays 0, which also keeps it out of the division below.
            if (item.gamepoint() > 0)
                item.set_rank(1 + int(std::ranges::count_if(ranking, isBetter)));
            if (isLast && item.rank() > 0) {
                // 12, 6, 4 and 3 coins for ranks 1 to 4.
                item.set_rewardcoin(12 / item.rank());
                Pay(*rooms_.Find(item.accountid()), "coin", item.rewardcoin());
            }
            *event.mutable_partygameresult()->add_items() = item;
        }
        Tell(event);
        // The game shows how it ended, then the party does.
        isLast ? Later(22, &Course::AskForMore) : Later(17, &Course::Announce);
    }

    /// Whoever comes during a round has been promised the next one.
    bool HasNextRound() const { return party_.round < roundCount && rooms_.In(room_).size() > 1; }

    void AskForMore() {
        // Somebody may have come back to the only one left.
        if (HasNextRound()) return Announce();
        Begin(Party::Phase::Replay);
        // It still holds those who were ready for the last game, who would otherwise count as
        // wanting to go on.
        party_.ready.clear();
        Tell(Event(qwpb::ET_WaitingForReplayPartyGame));
        // Who says nothing in ten seconds looks for others first.
        Later(13, &Course::SearchAgain);
    }
    void SearchAgain() { Search(qwpb::ET_WaitingForPartyGamePlayer); }

    void Begin(Party::Phase phase) {
        party_.phase = phase;
        // The number is taken from all parties' common count, so a timer from an emptied room
        // can't match a later party of the same name.
        party_.change = ++rooms_.notes.Note<Changes>().count;
    }
    void Later(double seconds, Next next) {
        After(seconds, [next](Course& course) { (course.*next)(); });
    }
    /// Unless the phase ends before.
    void After(double seconds, std::function<void(Course&)> next) {
        // Read when the wait is planned; a later change of the factor doesn't touch waits already
        // running.
        double pace = rooms_.notes.Note<PartyPace>().factor;
        // The room's name is copied, since this `Course` is usually gone when the timer fires.
        rooms_.After(seconds * pace,
                     [&rooms = rooms_, room = room_, now = party_.change, next = std::move(next)] {
                         // Checked before a `Course` is made, as making one looks the room up by
                         // name and takes its note.
                         if (rooms.In(room).empty()) return;
                         Course course(rooms, room);
                         if (course.party_.change == now) next(course);
                     });
    }

    /// Whom the party waits for.
    std::vector<Rooms::Member*> Players() const {
        std::vector<Rooms::Member*> players = rooms_.In(room_);
        // True for Loading, Playing and Results. Somebody who enters while the others play is
        // neither waited for nor ranked.
        bool hasGame = party_.phase >= Party::Phase::Loading && party_.phase < Party::Phase::Replay;
        std::erase_if(players, [&](const auto* player) {
            return hasGame && !party_.inGame.contains(player->account);
        });
        return players;
    }
    bool HaveAll(const auto& done) const {
        // Also true when there are no players at all, so an abandoned game doesn't get stuck.
        return std::ranges::all_of(
            Players(), [&](const auto* player) { return done.contains(player->account); });
    }
    void Tell(const qwpb::DivisionEvent& event) const { rooms_.TellRoom(room_, event); }

    Rooms& rooms_;
    std::string room_;
    Party& party_;
};

/// Rooms of another kind than those of worlds: nobody comes there who looks for a world, nor to watch.
void Furnish(qwcommonpb::RoomInfo& room) {
    if (!IsParty(room.id())) return;
    room.set_type(qwcommonpb::PartyGame);
    room.set_maxusercount(int(mostPlayers));
    room.set_enablespectator(false);
    room.set_maxspectatorcount(0);
}

/// One where somebody waits for others, or else an empty one.
Rooms::Room& OpenParty(Rooms& rooms) {
    // Open means that no game is announced yet and the room wouldn't refuse another player.
    auto isOpen = [&rooms](const std::string& id) {
        Rooms::Room& room = rooms.Named(id);
        return room.Note<Party>().phase <= Party::Phase::CountDown &&
               Rooms::Refusal(room.info, false).empty();
    };
    // Rooms with people come first: if somebody waits in "party2", it is chosen although "party1"
    // is empty.
    for (const auto& [id, room] : rooms.All()) {
        // Those with a mark have been chosen for their game.
        const bool isAny = IsParty(id) && !id.contains('-');
        if (isAny && room.info.usercnt() > 0 && isOpen(id)) return rooms.Named(id);
    }
    // Takes the lowest open number, so while "party1" plays, "party2" is next.
    for (int number = 1;; ++number) {
        const std::string id = "party" + std::to_string(number);
        if (isOpen(id)) return rooms.Named(id);
    }
}

void TakeSlot(Rooms& rooms, Rooms::Member& member) {
    if (!IsParty(member.room)) return;
    std::set<int> taken;
    for (const Rooms::Member* player : rooms.In(member.room)) {
        // The member's own old slot doesn't count as taken. With 0 and 2 in use by others, the new
        // one gets 1.
        if (player->account != member.account) taken.insert(player->player.partygameslot());
    }
    int slot = 0;
    while (taken.contains(slot)) ++slot;
    member.player.set_partygameslot(slot);
}

void GoOnSoon(Rooms& rooms, const Rooms::Member& member) {
    if (!IsParty(member.room)) return;
    // Put off until the current handler is done, so its event goes out before whatever `GoOn`
    // tells. The name is copied because the member may be elsewhere by then.
    rooms.After(0, [&rooms, room = member.room] {
        if (!rooms.In(room).empty()) Course(rooms, room).GoOn();
    });
}

const ServerFeature party([](Rooms& rooms) {
    rooms.OnMade(Furnish);
    rooms.OnUser(QParty::SearchGameRoom, [&rooms](const auto&, const auto&) {
        qwpb::ResSearchGameRoom response;
        *response.mutable_gameroom() = OpenParty(rooms).info;
        return response;
    });
    rooms.OnComing([&rooms](Rooms::Member& member) { TakeSlot(rooms, member); });
    rooms.OnEntered([&rooms](Rooms::Member& member) { GoOnSoon(rooms, member); });
    rooms.OnReset([&rooms](Rooms::Member& member) {
        // Somebody who leaves and returns during a game is in the room but no longer in the game,
        // so nobody waits for them.
        if (IsParty(member.room)) Course(rooms, member.room).State().inGame.erase(member.account);
        GoOnSoon(rooms, member);
    });
    rooms.On(QParty::PartyGameResourceReady, [&rooms](Rooms::Member& member, const auto&) {
        Course course(rooms, member.room);
        course.State().ready.insert(member.account);
        course.GoOn();
        return qwpb::ResPartyGameResourceReady();
    });
    rooms.Relay(QParty::SyncPartyGame, qwpb::ET_SyncPartyGameInfo,
                [](auto&, auto& q, auto& e) { *e.mutable_playerpartygameinfo() = q.gameinfo(); });
    rooms.On(QParty::EndPartyGameInGameRound, [&rooms](Rooms::Member& member, const auto& request) {
        Course(rooms, member.room).EndRound(member.account, request.gameresult());
        return qwpb::ResEndPartyGameInGameRound();
    });
    rooms.Relay(QParty::EndPartyGame, qwpb::ET_PartyGameEndPlayer,
                [&rooms](Rooms::Member& member, auto& q, auto& e) {
                    *e.mutable_playerpartygameinfo() = q.gameresult();
                    // The event is still being filled in here; finishing now would tell the
                    // ranking before this player's own end.
                    Course(rooms, member.room).EndGame(member.account, q.gameresult());
                    GoOnSoon(rooms, member);
                });
    rooms.Relay(QParty::ReplayPartyGame, qwpb::ET_ReplayPartyGamePlayer,
                [&rooms](Rooms::Member& member, auto&, auto&) {
                    Course(rooms, member.room).State().ready.insert(member.account);
                    GoOnSoon(rooms, member);
                });
});

}  // namespace
