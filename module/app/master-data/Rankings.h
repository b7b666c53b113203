/*
 * Declares tables of ranking places, scores and effects as plain rows with empty classes over
 * them. Lookup, indexing and loading come from Table, and since each class passes itself as
 * `Self`, each has its own loaded instance.
 */
#pragma once

#include "module/app/master-data/Table.h"

namespace MasterData {

/// What a place in a ranking brings.
struct RankingRewardRow {
    int32_t ranking = 0;
    std::string reward;
    int32_t cnt = 0;
};
class SkiJumpRankingReward : public Table<SkiJumpRankingReward, RankingRewardRow> {};
class ShootingRankingReward : public Table<ShootingRankingReward, RankingRewardRow> {};
class MermaidRankingReward : public Table<MermaidRankingReward, RankingRewardRow> {};

struct SkiRow {
    // A member of this name gives the table Get and the check for duplicates.
    std::string key;
    float rate = 0;
    float bonus = 0;
};
class Ski : public Table<Ski, SkiRow> {};

struct ShootingItemEffectRow {
    int32_t item_count = 0;
    std::string effect;
    float increase = 0;
};
class ShootingItemEffect : public Table<ShootingItemEffect, ShootingItemEffectRow> {};

struct ShootingScoreRewardRow {
    int32_t score = 0;
    std::string reward;
    int32_t cnt = 0;
};
class ShootingScoreReward : public Table<ShootingScoreReward, ShootingScoreRewardRow> {};

}  // namespace MasterData
