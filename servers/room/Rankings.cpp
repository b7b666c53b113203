#include "servers/room/Rankings.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace {

using Game = Rankings::Game;
using Ranks = std::vector<qwcommonpb::Rank>;

bool IsTimed(Game game) { return game == Game::UnderwaterCave || game == Game::Course; }

/// Of a room, and of the world.
struct Results : std::array<Ranks, 5> {
    Ranks& Of(Game game) { return (*this)[size_t(game)]; }

    bool Report(Game game, const Rooms::Member& member, double score) {
        Ranks& ranks = Of(game);
        auto isBetter = [timed = IsTimed(game)](double a, double b) {
            return timed ? a < b : a > b;
        };
        auto known = std::ranges::find(ranks, member.account, &qwcommonpb::Rank::id);
        if (known != ranks.end()) {
            if (!isBetter(score, known->score())) return false;
            ranks.erase(known);
        }
        qwcommonpb::Rank rank;
        rank.set_id(member.account);
        rank.set_name(member.name);
        rank.set_score(score);
        auto place = std::ranges::find_if(
            ranks, [&](const auto& other) { return isBetter(score, other.score()); });
        ranks.insert(place, rank);
        constexpr size_t most = 1000;
        if (ranks.size() > most) ranks.pop_back();
        return true;
    }
};

/// The world's stand with the server itself: there is one for each.
Results& OfWorld(Rooms& rooms) { return rooms.notes.Note<Results>(); }

void Fill(const Ranks& ranks, google::protobuf::RepeatedPtrField<qwcommonpb::Rank>& into) {
    constexpr size_t shown = 20;
    for (size_t i = 0; i < std::min(ranks.size(), shown); ++i) *into.Add() = ranks[i];
}

template <typename Call>
void AnswerRoom(Rooms& rooms, const Call& call, Game game) {
    rooms.On(call, [&rooms, game](const Rooms::Member& member, const auto&) {
        typename Call::Response response;
        Fill(rooms.Of(member).Note<Results>().Of(game), *response.mutable_roomrank());
        return response;
    });
}

template <typename Call>
void AnswerWorld(Rooms& rooms, const Call& call, Game game) {
    rooms.On(call, [&rooms, game](const Rooms::Member& member, const auto&) {
        typename Call::Response response;
        const Ranks& ranks = OfWorld(rooms).Of(game);
        Fill(ranks, *response.mutable_worldrank());
        auto mine = std::ranges::find(ranks, member.account, &qwcommonpb::Rank::id);
        response.set_myrank(mine == ranks.end() ? -1 : int32_t(mine - ranks.begin()) + 1);
        if (mine != ranks.end()) response.set_myscore(mine->score());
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
    if (!std::isfinite(score) || score <= 0) return {};
    return {.inRoom = rooms.Of(member).Note<Results>().Report(game, member, score),
            .inWorld = OfWorld(rooms).Report(game, member, score)};
}

const std::vector<qwcommonpb::Rank>& Rankings::World(Rooms& rooms, Game game) {
    return OfWorld(rooms).Of(game);
}
