#pragma once

#include "module/app/world/ranking/WorldRankingObjectArea.h"
#include "module/app/world/ranking/WorldRankingRankerView.h"
#include "module/app/world/screen/WorldBasePopup.h"
#include "module/app/world/screen/WorldList.h"

namespace QuveloWorld {

/// What some places of a ranking get.
struct RankingRewardLine {
    int32_t last = 0;
    /// "4~10".
    std::string places;
    int32_t count = 0;
    bool operator==(const RankingRewardLine&) const = default;
};

class WorldRankingRewardInfoCellView : public Quvelo::UI::CollectionViewCellOf<RankingRewardLine> {
public:
    engine::Ref<engine::Label> ranking;
    engine::Ref<engine::Graphic> medal;
    engine::Ref<engine::Label> count;

    void RefreshCellView() override;
};

/// A season's ranking: the first five, the user's own place, and what the places get.
class WorldRankingController : public WorldBasePopup {
public:
    engine::Ref<RankingRows> rows;
    engine::Ref<WorldRankingRankerView> mine;
    /// How long the season still lasts.
    engine::Ref<engine::Label> remainTimeText;
    engine::Ref<WorldList> rewards;
    /// What leads to them.
    engine::Ref<engine::SceneObject> tabs;

    static void ShowWorldRanking(const WorldRankingObjectArea::ResRanking& ranking,
                                 SCORE_TYPE type);
    /// "1~3", and so on: each tier begins behind the one before.
    static std::vector<RankingRewardLine> Lines(
        const std::vector<WorldRankingObjectArea::Tier>& tiers);
    /// "" for a season without end.
    static std::string RemainTime(double seasonEndTime);

private:
    void Fill(const WorldRankingObjectArea::ResRanking& ranking, SCORE_TYPE type);
    void ShowMine(const WorldRankingObjectArea::ResRanking& ranking, SCORE_TYPE type);
};

}  // namespace QuveloWorld
