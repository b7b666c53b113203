#pragma once

#include "module/app/world/area/WorldObjectArea.h"
#include "module/app/world/item/Reward.h"
#include "module/app/world/ranking/IRankings.h"

namespace QuveloWorld {

struct RankingCalls;

/// Shows the season's ranking of a game to whoever taps it. This one is for ski jumps; each game has its own class.
class WorldRankingObjectArea : public WorldObjectArea {
public:
    /// The picture beside the map's world board.
    std::string guideTextureKey;
    /// What the reward is called in the statistics; "" for not at all.
    std::string rewardFerrowArea;
    /// The text below the reward, which takes the place.
    std::string myRankingLocalKey;
    SCORE_TYPE scoreType = SCORE_TYPE::SCORE;

    /// The first `ranking` places, from behind those of the tier before, get so many.
    struct Tier {
        int32_t ranking = 0;
        std::string reward;
        int32_t cnt = 0;
        bool operator==(const Tier&) const = default;
    };
    struct ResRanking {
        /// The user's; below 0 for none.
        int64_t myRank = -1;
        double myScore = 0;
        /// Seconds since 1970; 0 or less for a season without end.
        double seasonEndTime = 0;
        Ranks ranking;
        std::vector<Tier> rewards;
    };
    struct ResReward {
        int32_t myRank = 0;
        Reward reward;
        std::string ferrowArea;
        std::string localKey;
    };

    ICON_TYPE Icon() const override { return ICON_TYPE::RANKING; }
    void OnClick() override;
    /// What the last season has brought, if it has brought anything.
    void RequestReward(const engine::Tracked& owner,
                       std::function<void(const ResReward& reward)> show) const;
    /// How the last season ended.
    void UpdatePrevRanking(IRankings::Show show) const;

protected:
    virtual const RankingCalls& Calls() const;
};

class WorldMermaidRankingObjectArea : public WorldRankingObjectArea {
protected:
    const RankingCalls& Calls() const override;
};

class WorldShootingRankingObjectArea : public WorldRankingObjectArea {
protected:
    const RankingCalls& Calls() const override;
};

namespace Game {

class JumpGameRankingObjectArea : public WorldRankingObjectArea {
public:
    JumpGameRankingObjectArea() { guideTextureKey = "Jump/jumpmap_RankingBoardBG"; }

protected:
    const RankingCalls& Calls() const override;
};

}  // namespace Game

}  // namespace QuveloWorld
