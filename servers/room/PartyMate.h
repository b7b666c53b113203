#pragma once

#include <array>
#include <string>

#include "module/app/world-protocol/qw.pb.h"

/// Plays a party's games as somebody who is neither good nor bad at them. What it tells fits to what phones work out
/// for themselves from the game's seed.
class PartyMate {
public:
    explicit PartyMate(std::string account) : account_(std::move(account)) {}

    void Begin(const qwpb::DEPartyGameInfo& game);
    /// Of the game with rings, which has rounds in which each player chooses a stick.
    bool Chooses() const { return game_.gametype() == qwpb::PGT_SenseGame && round_ <= rounds; }
    qwpb::PlayerPartyGameInfo Choice();
    /// What all have chosen; the next round follows. Returns what there is to tell of it.
    qwpb::PlayerPartyGameInfo Count(const qwpb::DEPartyGameInGameRoundInfo& told);
    qwpb::PlayerPartyGameInfo Result() const;

private:
    static constexpr int rounds = 5;
    static constexpr int sticks = 4;

    std::string account_;
    qwpb::DEPartyGameInfo game_;
    int round_ = 1;
    int points_ = 0;
    /// By round.
    std::array<std::array<int, sticks>, rounds> worth_{};
};
