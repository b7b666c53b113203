/*
 * Shows the running season in a popup: the best, the user's own place, the time left and what each
 * place earns. ShowWorldRanking fills the open popup or a new one from a single ResRanking, and
 * Lines and RemainTime work out the texts without needing a popup.
 */
#include "module/app/world/ranking/WorldRankingController.h"

#include <cmath>

#include "engine/base/Record.h"
#include "module/QUVELO.Common/text/WorldLocalization.h"
#include "module/app/room-common/Misc.h"
#include "module/app/room-common/TimeText.h"

ENGINE_COMPONENT(QuveloWorld::WorldRankingRewardInfoCellView,
                 "QuveloWorld.WorldRankingRewardInfoCellView", ranking, medal, count)
ENGINE_COMPONENT(QuveloWorld::WorldRankingController, "QuveloWorld.WorldRankingController", rows,
                 mine, remainTimeText, rewards, tabs)

namespace QuveloWorld {

using VezeZurozu::Net::Misc;
using VezeZurozu::Net::TimeText;

void WorldRankingRewardInfoCellView::RefreshCellView() {
    // Only a place that stands alone gets a medal: "3" does, but "1~3" has the same last place and
    // does not.
    bool isOneOfTheFirst = Data().last <= 3 && Data().places == std::to_string(Data().last);
    ranking->text = isOneOfTheFirst ? RankingText::Rank(Data().last) : Data().places;
    ShowMedal(*medal, isOneOfTheFirst ? Data().last : 0);
    count->text = engine::Format("{0:N0}", Data().count);
}

void WorldRankingController::ShowWorldRanking(const WorldRankingObjectArea::ResRanking& ranking,
                                              SCORE_TYPE type) {
    // Of a second tap.
    if (auto* open = FindActive<WorldRankingController>()) return open->Fill(ranking, type);
    // Create may give nothing, and then the ranking is dropped.
    auto* popup = Create<WorldRankingController>(LAYER::MENU);
    if (!popup) return;
    popup->Fill(ranking, type);
    popup->Open();
}

void WorldRankingController::Fill(const WorldRankingObjectArea::ResRanking& ranking,
                                  SCORE_TYPE type) {
    // Has to come before ShowMine, which compares the user's rank with the number of rows.
    rows->Show(type, ranking.ranking);
    ShowMine(ranking, type);
    std::string left = RemainTime(ranking.seasonEndTime);
    remainTimeText->Object().SetActive(!left.empty());
    remainTimeText->text = MasterData::WorldLocalization::Get("QW_Ranking_Ends", left);
    rewards->Show(Lines(ranking.rewards));
    tabs->SetActive(!ranking.rewards.empty());
}

void WorldRankingController::ShowMine(const WorldRankingObjectArea::ResRanking& ranking,
                                      SCORE_TYPE type) {
    // Else the user stands above.
    bool isFarther = ranking.myRank < 0 || ranking.myRank > rows->count;
    // A rank below 0 also gets this row, so that who has no place is told so.
    mine->Object().SetActive(isFarther);
    if (isFarther) mine->SetToUser(ranking.myRank, ranking.myScore, type);
}

std::vector<RankingRewardLine> WorldRankingController::Lines(
    const std::vector<WorldRankingObjectArea::Tier>& tiers) {
    std::vector<RankingRewardLine> lines;
    int32_t before = 0;
    for (const auto& tier : tiers) {
        std::string places = std::to_string(tier.ranking);
        // After place 3 a tier that ends at 10 becomes "4~10", while one that ends at 4 is just
        // "4".
        if (tier.ranking - before > 1) places = std::to_string(before + 1) + "~" + places;
        lines.push_back({tier.ranking, places, tier.cnt});
        before = tier.ranking;
    }
    return lines;
}

std::string WorldRankingController::RemainTime(double seasonEndTime) {
    if (seasonEndTime <= 0 || !std::isfinite(seasonEndTime)) return {};
    // A season that is already over has 0 seconds left and gives "00:00", not an empty text.
    double left = std::max(seasonEndTime - Misc::ServerTime(), 0.0);
    constexpr double day = 86400;
    std::string time = TimeText::HoursOfDay(left);
    if (left < day) return time;
    // 200000 seconds are 2 whole days and 27200 seconds, so the days say 2 and the time 07:33.
    return Localization::Get("QW_Sc_SkiJump_RankingBoard_Time_Day", int64_t(left / day)) + " " +
           time;
}

}  // namespace QuveloWorld
