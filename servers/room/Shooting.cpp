/*
 * Runs the shooting booths of a room, where a member plays games of ten or eleven shots for
 * points. Entering a booth or trying again sets up a fresh game, shots then count against it, and
 * leaving weighs the best game against the booth's record. The booth id in the player info says
 * whether somebody is shooting at all, while the counting is done in notes, one on the user and
 * one on the room. A reset goes the same way as an exit, so both free the booth.
 */
#include <algorithm>

#include "servers/room/Purse.h"
#include "servers/room/Rankings.h"

using engine::Error;
using engine::RpcStatus;
using RoomEvents::Event;

namespace {

/// Shots of a game, as the range of the playground has them.
constexpr int shots = 10;
/// So many points are a perfect shot, which costs none; a full chain of them brings this.
constexpr int perfect = 80;
constexpr int chain = 2000;
/// In a single shot, and free ones in a game.
constexpr int most = 2000;
constexpr int mostFree = 200;

/// What points of all games together bring.
struct Step {
    int64_t points;
    const char* item;
    int count;
};
constexpr Step steps[] = {
    {500, "item_bubbles", 2}, {2000, "item_rocket", 2}, {5000, "item_balloon", 1}};

/// Stays when the user comes back.
struct Shooter {
    int left = 0;
    int free = 0;
    // Of the latest game: leaving the booth doesn't clear it, so the next Begin can still take it
    // into best.
    int64_t score = 0;
    /// Of all games before this one.
    int64_t best = 0;
    /// Since he came to the booth.
    int64_t bestHere = 0;
    int64_t total = 0;

    static Shooter& Of(const Rooms::Member& member) { return member.user->Note<Shooter>(); }
};
struct Booths {
    std::map<std::string, qwpb::ShootingRangeInfo> records;
};

bool IsShooting(const Rooms::Member& member) {
    return !member.player.shootingplayer().objectid().empty();
}

// Serves a first game and a repeat. The old score goes into best before it is zeroed, or a
// finished game would never be one to beat. As best changes nowhere else, it holds still during a
// game. bestHere and total stay, since they span several games.
void Begin(Shooter& shooter, int costumes) {
    // As the table of the costumes has it.
    constexpr int forOneMore = 3;
    shooter.left = shots + (costumes >= forOneMore ? 1 : 0);
    shooter.free = 0;
    shooter.best = std::max(shooter.best, shooter.score);
    shooter.score = 0;
}

Rooms::Result<qwpb::ResSetShootingRange> Enter(Rooms& rooms, Rooms::Member& member,
                                               const qwpb::ReqSetShootingRange& request) {
    bool isTaken = std::ranges::any_of(rooms.In(member.room), [&](const Rooms::Member* other) {
        return other->player.shootingplayer().objectid() == request.objectid();
    });
    constexpr size_t longest = 200;
    bool isBooth = !request.objectid().empty() && request.objectid().size() <= longest;
    if (isTaken || member.watches || IsShooting(member) || !isBooth)
        return Error{"no booth to shoot at", RpcStatus::FailedPrecondition};
    Shooter& shooter = Shooter::Of(member);
    Begin(shooter, request.itemlist_size());
    // From here on IsShooting holds, which Shoot, Leave and the repeat call ask for.
    member.player.mutable_shootingplayer()->set_objectid(request.objectid());
    qwpb::DivisionEvent event = Event(qwpb::ET_SetShootingRange, member.account);
    event.mutable_setshootingrange()->set_objectid(request.objectid());
    event.mutable_setshootingrange()->set_nickname(member.name);
    rooms.Tell(event);
    qwpb::ResSetShootingRange response;
    response.set_remain_shooting_coin(shooter.left);
    return response;
}

/// Rewards for the steps that the points go over.
void Reward(const Rooms::Member& member, int64_t before, qwpb::ResShooting& response) {
    for (const Step& step : steps) {
        // A step pays when the old total is below it and the new one reaches it: from 400 a shot
        // of 2000 leads to 2400 and brings the steps of 500 and 2000 at once. The total never
        // shrinks, so a step isn't paid twice.
        if (before >= step.points || response.total_score() < step.points) continue;
        *response.add_item() = Give(member, step.item, step.count);
    }
}

Rooms::Result<qwpb::ResShooting> Shoot(Rooms& rooms, Rooms::Member& member, int64_t points) {
    Shooter& shooter = Shooter::Of(member);
    if (!IsShooting(member) || shooter.left <= 0 || points < 0 || points > most)
        return Error{"no such shot", RpcStatus::FailedPrecondition};
    // The order of the conditions matters: free goes up only for shots that could be free. 80
    // points cost nothing, 79 cost a shot, and so do the 2000 of a full chain. From the 201st on
    // perfect shots cost one too, so a game ends after 211 shots at the latest.
    bool isFree = points >= perfect && points != chain && ++shooter.free <= mostFree;
    if (!isFree) --shooter.left;
    int64_t before = shooter.total;
    shooter.score += points;
    shooter.bestHere = std::max(shooter.bestHere, shooter.score);
    shooter.total += points;
    member.player.mutable_shootingplayer()->set_score(shooter.score);

    qwpb::ResShooting response;
    response.set_remain_shooting_coin(shooter.left);
    response.set_score(shooter.score);
    response.set_total_score(shooter.total);
    // Also when the last shot of such a game misses: its answer decides what the result says.
    response.set_rankupworld(shooter.score > shooter.best);
    // Reads the new total out of the response, so that has to be set by now.
    Reward(member, before, response);
    // The running score goes out after every accepted shot, so a game broken off midway is ranked
    // too.
    Rankings::Report(rooms, member, Rankings::Game::Shooting, double(shooter.score));
    qwpb::DivisionEvent event = Event(qwpb::ET_Shot, member.account);
    event.mutable_shooting()->set_objectid(member.player.shootingplayer().objectid());
    event.mutable_shooting()->set_score(shooter.score);
    event.mutable_shooting()->set_total_score(shooter.total);
    rooms.Tell(event);
    return response;
}

// Does nothing for who isn't shooting, so a reset may call it for anybody. What counts is the best
// single game since he came, and bestHere starts from 0 again for the next booth.
void Leave(Rooms& rooms, Rooms::Member& member) {
    if (!IsShooting(member)) return;
    // A copy, since clearing the player info below destroys the id.
    const std::string booth = member.player.shootingplayer().objectid();
    int64_t score = std::exchange(Shooter::Of(member).bestHere, 0);
    member.player.clear_shootingplayer();
    auto& records = rooms.Of(member).Note<Booths>().records;
    constexpr size_t most = 100;
    // A room keeps records of a hundred booths; when it is full, those already listed can still be
    // beaten.
    bool isKept = records.size() < most || records.contains(booth);
    // A booth without a record reads as 0, so a visit without points writes none. The lookup
    // leaves an empty entry then, which the list of records skips.
    if (isKept && score > records[booth].score()) {
        qwpb::ShootingRangeInfo& record = records[booth];
        record.set_objectid(booth);
        record.set_nickname(member.name);
        record.set_score(score);
    }
    qwpb::DivisionEvent event = Event(qwpb::ET_ExitShootingRange, member.account);
    event.mutable_exitshooting()->set_objectid(booth);
    event.mutable_exitshooting()->set_nickname(member.name);
    event.mutable_exitshooting()->set_score(score);
    rooms.Tell(event);
}

const ServerFeature shooting([](Rooms& rooms) {
    rooms.On(QWorld::SetShootingRange, [&rooms](Rooms::Member& member, const auto& request) {
        return Enter(rooms, member, request);
    });
    rooms.On(QWorld::Shooting, [&rooms](Rooms::Member& member, const auto& request) {
        return Shoot(rooms, member, request.shotscore());
    });
    rooms.On(
        QWorld::ReTryShooting,
        [](Rooms::Member& member, const auto& request) -> Rooms::Result<qwpb::ResReTryShooting> {
            if (!IsShooting(member))
                return Error{"no game to repeat", RpcStatus::FailedPrecondition};
            Shooter& shooter = Shooter::Of(member);
            Begin(shooter, request.itemlist_size());
            // Begin touches only the note, so the score in the player info is zeroed here. Enter
            // needs no such line, as Leave has cleared that info.
            member.player.mutable_shootingplayer()->set_score(0);
            qwpb::ResReTryShooting response;
            response.set_remain_shooting_coin(shooter.left);
            return response;
        });
    rooms.On(QWorld::ExitShootingRange, [&rooms](Rooms::Member& member, const auto&) {
        Leave(rooms, member);
        return qwpb::ResExitShootingRange();
    });
    rooms.On(QWorld::GetShootingRangeInfo, [&rooms](const Rooms::Member& member, const auto&) {
        qwpb::ResGetShootingRangeInfo response;
        for (const auto& [booth, record] : rooms.Of(member).Note<Booths>().records) {
            if (record.score() > 0) *response.add_info() = record;
        }
        return response;
    });
    rooms.On(QWorld::GetShootingTotalScore, [](const Rooms::Member& member, const auto&) {
        qwpb::ResGetShootingTotalScore response;
        response.set_total_score(Shooter::Of(member).total);
        return response;
    });
    rooms.OnReset([&rooms](Rooms::Member& member) { Leave(rooms, member); });
});

}  // namespace
