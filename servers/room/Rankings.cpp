/*
 * Keeps the best result of each user in each game, sorted with the best first, once per room and
 * once for the whole server. `Report` enters a result in both lists, and the handlers read them:
 * `AnswerRoom` the list of the caller's room, `AnswerWorld` the server's list along with the
 * caller's own place. Because the lists are kept in order, a rank is just a position.
 */
#include "servers/room/Rankings.h"

#include <algorithm>
#include <cmath>

namespace {

using Game = Rankings::Game;
using Ranks = std::vector<qwcommonpb::Rank>;

// In these games the score is a time, and less is better.
bool IsTimed(Game game) { return game == Game::UnderwaterCave || game == Game::Course; }

/// Of a room, and of the world.
struct Results : std::map<Game, Ranks> {
    bool Report(Game game, const Rooms::Member& member, double score) {
        Ranks& ranks = (*this)[game];
        auto isBetter = [timed = IsTimed(game)](double a, double b) {
            return timed ? a < b : a > b;
        };
        auto known = std::ranges::find(ranks, member.account, &qwcommonpb::Rank::id);
        if (known != ranks.end()) {
            // An equal result doesn't count as better, so the old entry keeps its place.
            if (!isBetter(score, known->score())) return false;
            ranks.erase(known);
        }
        qwcommonpb::Rank rank;
        rank.set_id(member.account);
        rank.set_name(member.name);
        rank.set_score(score);
        // Goes before the first one that is worse, and so behind equals, who were there earlier.
        // With times of 50 and 60, a 55 lands between them.
        auto place = std::ranges::find_if(
            ranks, [&](const auto& other) { return isBetter(score, other.score()); });
        ranks.insert(place, rank);
        constexpr size_t most = 1000;
        // One entry at most is added per call, so dropping the last, which is the worst, is enough
        // to keep the limit.
        if (ranks.size() > most) ranks.pop_back();
        return true;
    }
};

/// The world's stand with the server itself: there is one for each.
Results& OfWorld(Rooms& rooms) { return rooms.notes.Note<Results>(); }

void Fill(const Ranks& ranks, google::protobuf::RepeatedPtrField<qwcommonpb::Rank>& into,
          size_t shown = 20) {
    for (size_t i = 0; i < std::min(ranks.size(), shown); ++i) *into.Add() = ranks[i];
}

template <typename Call>
void AnswerRoom(Rooms& rooms, const Call& call, Game game) {
    rooms.On(call, [&rooms, game](const Rooms::Member& member, const auto&) {
        typename Call::Response response;
        // A game that nobody has played here yet gets an empty list, and so an empty answer.
        Fill(rooms.Of(member).Note<Results>()[game], *response.mutable_roomrank());
        return response;
    });
}

template <typename Call>
void AnswerWorld(Rooms& rooms, const Call& call, Game game) {
    rooms.On(call, [&rooms, game](const Rooms::Member& member, const auto&) {
        typename Call::Response response;
        auto mine = Rankings::World(rooms, member, game, *response.mutable_worldrank());
        response.set_myrank(mine.rank);
        // Converted to whatever type this response has for the score; a whole number loses the
        // fraction.
        response.set_myscore(decltype(response.myscore())(mine.score));
        return response;
    });
}

const ServerFeature rankings([](Rooms& rooms) {
    AnswerRoom(rooms, QWorld::GetSkiJumpRoomRanking, Game::SkiJump);
    AnswerRoom(rooms, QWorld::GetShootingRangeRoomRank, Game::Shooting);
    AnswerRoom(rooms, QWorld::GetMermaidUnderwaterCaveRoomRanking, Game::UnderwaterCave);
    AnswerRoom(rooms, QWorld::GetJumpingGameRoomRanking, Game::Course);
    AnswerWorld(rooms, QWorld::GetSkiJumpWorldRanking, Game::SkiJump);
    AnswerWorld(rooms, QWorld::GetShootingRangeWorldRank, Game::Shooting);
    AnswerWorld(rooms, QWorld::GetMermaidUnderwaterCaveWorldRanking, Game::UnderwaterCave);
    AnswerWorld(rooms, QWorld::GetRescueAnimalWorldRank, Game::Rescue);
    // It knows a single season, which never ends: there are no former one and no rewards.
    rooms.Accept(QWorld::GetSkiJumpWorldRankingPrev);
    rooms.Accept(QWorld::GetShootingWorldRankingPrev);
    rooms.Accept(QWorld::GetMermaidUnderwaterCaveWorldRankingPrev);
    rooms.Accept(QWorld::GetSkiJumpReward);
    rooms.Accept(QWorld::GetShootingRankingReward);
    rooms.Accept(QWorld::GetMermaidUnderwaterCaveWorldRankingReward);

    rooms.On(QWorld::ClearMermaidUnderwaterCave, [&rooms](const Rooms::Member& member,
                                                          const auto& request) {
        Rankings::Report(rooms, member, Game::UnderwaterCave, request.cleartimeinseconds());
        return qwpb::ResClearMermaidUnderwaterCave();
    });
    rooms.On(QWorld::EndJumpingGame, [&rooms](const Rooms::Member& member, const auto& request) {
        Rankings::Report(rooms, member, Game::Course, request.score());
        return qwpb::ResEndJumpingGame();
    });
});

}  // namespace

Rankings::Records Rankings::Report(Rooms& rooms, const Rooms::Member& member, Game game,
                                   double score) {
    // A time of 0 could not be beaten, nor could infinite points, and NaN compares false with
    // everything, which would upset the order.
    if (!std::isfinite(score) || score <= 0) return {};
    // The two lists are judged apart: somebody with a world's best of 60 seconds who needs 70 in a
    // room new to them has a record in the room, but none in the world.
    return {.inRoom = rooms.Of(member).Note<Results>().Report(game, member, score),
            .inWorld = OfWorld(rooms).Report(game, member, score)};
}

Rankings::Place Rankings::World(Rooms& rooms, const Rooms::Member& member, Game game,
                                google::protobuf::RepeatedPtrField<qwcommonpb::Rank>& best) {
    const Ranks& ranks = OfWorld(rooms)[game];
    Fill(ranks, best, game == Game::Rescue ? 100 : 20);
    auto mine = std::ranges::find(ranks, member.account, &qwcommonpb::Rank::id);
    // Without a result the rank is -1 and the score 0.
    if (mine == ranks.end()) return {};
    // Positions begin at 0, ranks at 1. The whole list is searched, not just the part that is
    // shown: who is 30th learns that, even if only 20 are told.
    return {int32_t(mine - ranks.begin()) + 1, mine->score()};
}
