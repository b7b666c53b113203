/*
 * Registers the tables declared in the header, with their columns by name.
 */
#include "module/app/master-data/Rankings.h"

#include "module/app/master-data/TableFields.h"

// Three tables share this row, so it is registered by itself; MASTER_TABLE expects a row named
// after its table.
ENGINE_RECORD(MasterData::RankingRewardRow, ranking, reward, cnt)
ENGINE_COMPONENT(MasterData::SkiJumpRankingReward, "MasterData.SkiJumpRankingReward", rows)
ENGINE_COMPONENT(MasterData::ShootingRankingReward, "MasterData.ShootingRankingReward", rows)
ENGINE_COMPONENT(MasterData::MermaidRankingReward, "MasterData.MermaidRankingReward", rows)
MASTER_TABLE(Ski, key, rate, bonus)
MASTER_TABLE(ShootingItemEffect, item_count, effect, increase)
MASTER_TABLE(ShootingScoreReward, score, reward, cnt)
