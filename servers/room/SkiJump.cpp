/*
 * Takes members through a ski jump in fixed steps, start, jump-off and landing, and tells the room
 * of each. The jump lives in the member's player info, where its status decides which step may
 * come next; the time of the last step lies in a note beside it. Points are the caller's word cut
 * to a range, and those of the landing go to the rankings. An end, a new start or a reset removes
 * the jump and frees its spot.
 */
#include <algorithm>
#include <cmath>
#include <random>

#include "module/app/world-protocol/ServerCodes.h"
#include "servers/room/Rankings.h"

using engine::Error;
using engine::RpcStatus;
using RoomEvents::Event;

namespace {

constexpr const char* skis[] = {"ski_wood", "ski_racer"};
/// More than any honest jump brings.
constexpr double mostPoints = 100000;

/// When the present step of a member's jump began.
struct StepTime {
    double value = 0;
};

// Asks has_ first, since mutable_ would create an empty jump and the member would seem to be
// jumping.
qwpb::SkiJumpPlayerInfo* JumpOf(Rooms::Member& member) {
    return member.player.has_skijumpplayer() ? member.player.mutable_skijumpplayer() : nullptr;
}

/// A step follows the one before it, and nothing else.
bool IsAt(Rooms::Member& member, qwpb::SkiJumpPlayerStatus status) {
    auto* jump = JumpOf(member);
    return jump && jump->status() == status;
}

std::string SkiOf(const qwpb::SkiJumpPlayerInfo& jump) {
    return jump.has_startskijump() ? jump.startskijump().ski() : jump.skijumptojump().ski();
}

/// Whoever comes later hears how long ago that was.
void SetStatus(Rooms::Member& member, qwpb::SkiJumpPlayerStatus status) {
    // Needs a jump, as JumpOf gives null without one. Begin creates it just before, and the later
    // steps have passed IsAt.
    JumpOf(member)->set_status(status);
    member.Note<StepTime>().value = Rooms::Now();
}

// NaN and infinity become 0 before clamp sees them; -5 becomes 0 and 250000 becomes 100000.
double Points(double told) { return std::isfinite(told) ? std::clamp(told, 0.0, mostPoints) : 0; }

// May be called without a jump, which is how Begin and the reset can use it for anybody.
void End(Rooms& rooms, Rooms::Member& member) {
    auto* jump = JumpOf(member);
    if (!jump) return;
    qwpb::DivisionEvent event = Event(qwpb::ET_EndSkiJump, member.account);
    // The spot is read before the clearing, which destroys what jump points to.
    event.mutable_endskijump()->set_skijumpspot(jump->skijumpspot());
    member.player.clear_skijumpplayer();
    rooms.Tell(event);
}

Rooms::Result<qwpb::ResStartSkiJump> Begin(Rooms& rooms, Rooms::Member& member,
                                           const std::string& spot) {
    constexpr size_t longest = 200;
    if (member.watches || spot.empty() || spot.size() > longest) {
        return Error{"can't jump", RpcStatus::FailedPrecondition};
    }
    for (Rooms::Member* other : rooms.In(member.room)) {
        const auto* jump = JumpOf(*other);
        if (jump && jump->skijumpspot() == spot)
            return Error{ServerCodes::skiJumpTaken, RpcStatus::Unknown};
    }
    // One whose end was lost.
    End(rooms, member);
    auto& jump = *member.player.mutable_skijumpplayer();
    // Never negative, as random_device gives an unsigned int and this type is wider. The same
    // number picks the ski: even is ski_wood, odd is ski_racer, so 7 gives the racer.
    int64_t seed = std::random_device()();
    jump.set_skijumpspot(spot);
    jump.set_randomseed(seed);
    SetStatus(member, qwpb::StartJump);
    qwpb::DivisionEvent event = Event(qwpb::ET_StartSkiJump, member.account);
    auto& told = *event.mutable_startskijump();
    told.set_skijumpspot(spot);
    told.set_ski(skis[size_t(seed) % std::size(skis)]);
    told.set_randomseed(seed);
    *jump.mutable_startskijump() = told;
    rooms.Tell(event);
    return qwpb::ResStartSkiJump();
}

const ServerFeature skiJump([](Rooms& rooms) {
    rooms.On(QWorld::StartSkiJump, [&rooms](Rooms::Member& member, const auto& request) {
        return Begin(rooms, member, request.skijumpspot());
    });
    rooms.On(QWorld::SkiJumpToJumping,
             [&rooms](Rooms::Member& member,
                      const auto& request) -> Rooms::Result<qwpb::ResSkiJumpToJump> {
                 // A second jump-off is refused too, since the first has moved the status on.
                 if (!IsAt(member, qwpb::StartJump)) {
                     return Error{"no jump", RpcStatus::FailedPrecondition};
                 }
                 auto& jump = *JumpOf(member);
                 qwpb::DivisionEvent event = Event(qwpb::ET_SkiJumpToJump, member.account);
                 event.mutable_skijumptojump()->set_score(Points(request.score()));
                 // Carried over from the start, not taken from the request.
                 event.mutable_skijumptojump()->set_ski(SkiOf(jump));
                 SetStatus(member, qwpb::SkiJumpToJumping);
                 *jump.mutable_skijumptojump() = event.skijumptojump();
                 rooms.Tell(event);
                 return qwpb::ResSkiJumpToJump();
             });
    rooms.On(QWorld::SkiJumpToLanding,
             [&rooms](Rooms::Member& member,
                      const auto& request) -> Rooms::Result<qwpb::ResSkiJumpToLanding> {
                 if (!IsAt(member, qwpb::SkiJumpToJumping)) {
                     return Error{"no jump", RpcStatus::FailedPrecondition};
                 }
                 auto& jump = *JumpOf(member);
                 qwpb::DivisionEvent event = Event(qwpb::ET_SkiJumpToLanding, member.account);
                 auto& told = *event.mutable_skijumptolanding();
                 told.set_landing(request.landing());
                 told.set_score(Points(request.score()));
                 told.set_ski(SkiOf(jump));
                 // The jump stays after the landing, and with it the claim on the spot, until End
                 // clears it.
                 SetStatus(member, qwpb::SkiJumpToLanding);
                 *jump.mutable_skijumptolanding() = told;
                 qwpb::ResSkiJumpToLanding response;
                 // Only the landing is ranked; the points of the jump-off are just told to the
                 // room.
                 auto [inRoom, inWorld] =
                     Rankings::Report(rooms, member, Rankings::Game::SkiJump, told.score());
                 response.set_rankuproom(inRoom);
                 response.set_rankupworld(inWorld);
                 rooms.Tell(event);
                 return response;
             });
    rooms.On(QWorld::EndSkiJump, [&rooms](Rooms::Member& member, const auto&) {
        End(rooms, member);
        return qwpb::ResEndSkiJump();
    });
    rooms.OnComing([&rooms](const Rooms::Member& newcomer) {
        for (Rooms::Member* member : rooms.In(newcomer.room)) {
            if (auto* jump = JumpOf(*member)) {
                // An age instead of a clock time, worked out anew whenever somebody comes: a step
                // begun at 100 reads 3.5 at 103.5. Begin notes the time together with the jump, so
                // a jump found here has one.
                jump->set_statustime(Rooms::Now() - member->Note<StepTime>().value);
            }
        }
    });
    rooms.OnReset([&rooms](Rooms::Member& member) { End(rooms, member); });
});

}  // namespace
