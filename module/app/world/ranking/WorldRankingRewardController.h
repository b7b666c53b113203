#pragma once

#include "engine/ui/Label.h"
#include "module/app/world/item/RewardPicture.h"
#include "module/app/world/ranking/WorldRankingObjectArea.h"
#include "module/app/world/screen/WorldBasePopup.h"

namespace QuveloWorld {

/// What a ranking, or a course with rankings, has brought the user.
class WorldRankingRewardController : public WorldBasePopup {
public:
    engine::Ref<RewardPicture> picture;
    /// What it is, and what for.
    engine::Ref<engine::Label> textReward;
    engine::Ref<engine::Label> descReward;
    /// The place that the user has reached.
    engine::Ref<engine::Label> textRank;

    /// Of the last season. It is the user's also when nobody knows what it is, and nothing is shown.
    static void ShowSeason(const WorldRankingObjectArea::ResReward& reward);

    // --- Of the tower; each returns null when there is nothing to show

    /// For a place among those who were first at the top in this round.
    static WorldRankingRewardController* Show(int rank, int rewardCoin);
    /// What the map's event gives.
    static WorldRankingRewardController* Show(int rewardCrown);
    /// Of the last season.
    static WorldRankingRewardController* Show(const qwpb::RankingReward& ranking);
    static WorldRankingRewardController* Show(const qwpb::CashItem& promotion);

private:
    struct Content {
        /// Of the content.
        std::string picture;
        std::string text;
        std::string description;
        std::string rank;
        std::string_view sound;
    };
    static WorldRankingRewardController* ShowContent(const Content& content);
    void SetTexts(const std::string& text, const std::string& description,
                  const std::string& rank) const;
};

}  // namespace QuveloWorld
