/*
 * Plays the part of one player in a party game and makes up plausible results. `Begin` takes over
 * the announced game; for the game with rings, `Choice` and `Count` then alternate once a round
 * while `Chooses` holds, and `Count` collects points. `Result` gives the outcome of any game,
 * drawn at random except for the ring game's score.
 */
#include "servers/room/PartyMate.h"

#include <algorithm>
#include <cmath>

#include "engine/assets/Resources.h"
#include "engine/base/Files.h"
#include "engine/base/Json.h"
#include "engine/base/Random.h"
#include "module/app/party/game/CourseRandom.h"

using engine::Random;

void PartyMate::Begin(const qwpb::DEPartyGameInfo& game) {
    game_ = game;
    round_ = 1;
    points_ = 0;
    if (game.gametype() != qwpb::PGT_SenseGame) return;
    // An unreadable or malformed file gives an empty table instead of an error.
    auto table =
        engine::Json::Parse(
            engine::Files::ReadText(engine::Resources::File("PartyGame/ThrowRing/ScoreTable.data"))
                .ValueOr("{}"))
            .ValueOr({});
    // Seeded by the game, so the same seed picks the same sets. One draw is made per round, in
    // order; another draw in between would shift all later rounds.
    QuveloParty::CourseRandom random(game.randomseed());
    for (int round = 0; round < rounds; ++round) {
        const engine::Json& sets = table["round_" + std::to_string(round + 1)];
        const engine::Json& set = sets[size_t(random.Range(0, int(sets.Size())))];
        for (int stick = 0; stick < sticks; ++stick)
            worth_[size_t(round)][size_t(stick)] =
                int(set["score_" + std::to_string(stick)].AsInt());
    }
}

qwpb::PlayerPartyGameInfo PartyMate::Choice() {
    qwpb::PlayerPartyGameInfo choice;
    choice.set_isplay(true);
    choice.mutable_sensegameinfo()->set_round(round_);
    choice.mutable_sensegameinfo()->set_selectedstick(Random::Range(0, sticks));
    return choice;
}

qwpb::PlayerPartyGameInfo PartyMate::Count(const qwpb::DEPartyGameInGameRoundInfo& told) {
    // -1 stands for no choice, both for a result without ring data and for an account that isn't
    // in the results.
    auto stick = [](const qwpb::PlayerPartyGameInfo& of) {
        return of.has_sensegameinfo() ? of.sensegameinfo().selectedstick() : -1;
    };
    auto own = told.gameresults().find(account_);
    int chosen = own == told.gameresults().end() ? -1 : stick(own->second);
    bool isAlone = std::ranges::count_if(told.gameresults(), [&](const auto& each) {
                       return stick(each.second) == chosen;
                   }) == 1;
    // A stick scores only if nobody else chose it. `Chooses` also keeps `round_` within the table,
    // and the range check keeps out -1, which may be "alone" too.
    if (Chooses() && isAlone && chosen >= 0 && chosen < sticks)
        points_ += worth_[size_t(round_ - 1)][size_t(chosen)];
    // Moves on even if nothing was won; after the fifth round `Chooses` turns false.
    ++round_;
    return Result();
}

qwpb::PlayerPartyGameInfo PartyMate::Result() const {
    qwpb::PlayerPartyGameInfo result;
    result.set_isplay(true);
    result.set_bonusscore(Random::Range(0, 50));
    switch (game_.gametype()) {
        case qwpb::PGT_UFOPicture: {
            // How many centimetres the flying object is beside the picture's middle.
            float at = Random::Range(0.38F, 0.62F);
            result.mutable_ufoinfo()->set_location(at);
            // Minus the distance, so nearer is better: 0.45 is 5 off the middle and scores -5.
            result.set_score(-std::nearbyint(std::abs(0.5F - at) * 10000) / 100);
            break;
        }
        case qwpb::PGT_Stopwatch: {
            constexpr int shortest = 6;
            constexpr int longest = 9;
            QuveloParty::CourseRandom random(game_.randomseed());
            // The target comes from the seed and only the error is free chance. A draw of 3 gives
            // 7.5; being off by 0.7 then scores 9.3.
            double target = shortest + 0.5 * random.Range(0, 2 * (longest - shortest));
            double off = Random::Range(-12, 13) / 10.0;
            result.mutable_stopwatchinfo()->set_timer(target + off);
            result.set_score(10 - std::abs(off));
            break;
        }
        case qwpb::PGT_AlienCounting: {
            // What is told is the error itself, not a number of aliens: -4 scores 96.
            int off = Random::Range(-6, 7);
            result.mutable_aliencountinginfo()->set_count(off);
            result.set_score(100 - std::abs(off));
            break;
        }
        case qwpb::PGT_SenseGame:
            result.set_score(points_);
            // Replaces the value set above: without points the mate counts as not having played.
            result.set_isplay(points_ > 0);
            break;
        case qwpb::PGT_CrushMineral: result.set_score(Random::Range(20, 50)); break;
        case qwpb::PGT_Spotlight: result.set_score(Random::Range(10, 28)); break;
        default: result.set_score(Random::Range(3, 13)); break;
    }
    return result;
}
