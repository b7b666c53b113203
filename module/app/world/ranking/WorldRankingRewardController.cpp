/*
 * Opens the popup that tells the user of a reward, in one of two ways. ShowSeason takes the reward
 * and reports it, then waits for its description and opens the popup once that is there. The Show
 * overloads have their numbers at hand: they choose texts, picture and sound, and pass them to
 * ShowContent, which opens the popup at once and returns it. Both ways write the labels through
 * SetTexts, where an empty text hides its label.
 */
#include "module/app/world/ranking/WorldRankingRewardController.h"

#include "engine/base/Record.h"
#include "module/QUVELO.API/QuveloAnalytics.h"
#include "module/QUVELO.Common/sound/MusicManager.h"
#include "module/QUVELO.Common/text/WorldLocalization.h"
#include "module/app/master-data/Backgrounds.h"
#include "module/app/world-network/lobby/WorldConnector.h"
#include "module/app/world/ranking/WorldRankingRankerView.h"
#include "module/app/world/room/IWorldRoom.h"
#include "module/app/world/room/WorldFeature.h"

ENGINE_COMPONENT(QuveloWorld::WorldRankingRewardController,
                 "QuveloWorld.WorldRankingRewardController", picture, textReward, descReward,
                 textRank)

namespace QuveloWorld {

namespace {

using MasterData::WorldLocalization;
using RewardPopup = WorldRankingRewardController;

// Coins and vokk share one text, items and content the other.
constexpr Reward::Texts seasonTexts{.coin = "QW_SkiJump_System_SeasonEnd_GetReward_Coin",
                                    .vokk = "QW_SkiJump_System_SeasonEnd_GetReward_Coin",
                                    .item = "QW_SkiJump_System_SeasonEnd_GetReward_Item",
                                    .content = "QW_SkiJump_System_SeasonEnd_GetReward_Item"};
// The first goes with rewards for a place, the second with those of an event or a promotion.
constexpr std::string_view completeSound = "Jump/game_jumpmaster_complete";
constexpr std::string_view rewardSound = "Jump/game_jumpmaster_reward";
constexpr const char* towerCoin = "Item/jump_coin";

// Switched on again for a text that isn't empty, so it works whatever state the template's label
// is in.
void SetText(engine::Label& label, const std::string& text) {
    label.text = text;
    label.Object().SetActive(!text.empty());
}

// Other currencies don't count, nor does a change of 0 or less; the callers then return null.
bool HasTowerCoins(const qwpb::CashItem& cash) {
    return cash.cashid() == "jump_coin" && cash.changedcash() > 0;
}

}  // namespace

void RewardPopup::SetTexts(const std::string& text, const std::string& description,
                           const std::string& rank) const {
    SetText(*textReward, text);
    SetText(*descReward, description);
    SetText(*textRank, rank);
}

void RewardPopup::ShowSeason(const WorldRankingObjectArea::ResReward& reward) {
    // Comes before all that can end the method early: without a room or a description there is no
    // popup, but the reward has been taken.
    reward.reward.Take();
    if (!reward.ferrowArea.empty()) {
        QuveloAnalytics::CustomEvent(reward.ferrowArea,
                                     engine::Json::Object()
                                         .Set("region", World::Connector::ReferrerRegion())
                                         .Set("type", reward.reward.isCash ? "coin" : "item")
                                         .Set("quantity", reward.reward.won),
                                     AnalyticsType::Ferrow);
    }
    // It goes with the room's features.
    auto* room = RoomController::Find<RoomFeature>();
    if (!room) return;
    // The answer may come after the caller's reward is gone, so the lambda holds a copy.
    reward.reward.Describe(seasonTexts)
        .Then(*room, [reward](const engine::Result<Reward::View>& view) {
            // Created after the description has arrived, so a failed one leaves no empty popup
            // behind.
            RewardPopup* popup = view ? Create<RewardPopup>() : nullptr;
            if (!popup) return;
            popup->picture->Show(*view);
            popup->SetTexts(view->message, WorldLocalization::Get(reward.localKey, reward.myRank),
                            "");
            popup->Open();
        });
}

RewardPopup* RewardPopup::ShowContent(const Content& content) {
    auto* popup = Create<RewardPopup>();
    // Leaves before the sound, which is thus heard only with a popup.
    if (!popup) return nullptr;
    popup->picture->ShowPicture(content.picture);
    popup->SetTexts(content.text, content.description, content.rank);
    VezeZurozu::Audio::SoundManager::instance().Play(content.sound);
    popup->Open();
    return popup;
}

RewardPopup* RewardPopup::Show(int rank, int rewardCoin) {
    // Places 1 to 3 have their own texts: 2 looks up "JumpGame_ClearRanking_2", while 8 looks up
    // the one ending in "th" and has the 8 filled in.
    std::string key = rank >= 1 && rank <= 3 ? std::to_string(rank) : "th";
    return ShowContent(
        {.picture = towerCoin,
         .description = WorldLocalization::Get("JumpGame_PopUp_GetReward", rewardCoin),
         .rank = WorldLocalization::Get("JumpGame_ClearRanking_" + key, rank),
         .sound = completeSound});
}

// Picture and text come from the event of the room's map code, so there is nothing to show before
// the room is known or on a map without an event.
RewardPopup* RewardPopup::Show(int rewardCrown) {
    auto* room = RoomController::Find<IWorldRoom>();
    auto event = room && room->roomInfo()
                     ? MasterData::BackgroundEvent::Get(room->roomInfo()->mapcode())
                     : nullptr;
    if (!event) return nullptr;
    return ShowContent({.picture = "Item/" + event->thumbnail,
                        .description = WorldLocalization::Get(event->localize_get, rewardCrown),
                        .sound = rewardSound});
}

// Place and amount stand together in the description, so the label for the rank stays hidden.
RewardPopup* RewardPopup::Show(const qwpb::RankingReward& ranking) {
    if (!HasTowerCoins(ranking.cash())) return nullptr;
    return ShowContent(
        {.picture = towerCoin,
         .description = WorldLocalization::Get("JumpGame_RankingBoard_GetReward",
                                               ranking.prevrank(), ranking.cash().changedcash()),
         .sound = completeSound});
}

RewardPopup* RewardPopup::Show(const qwpb::CashItem& promotion) {
    if (!HasTowerCoins(promotion)) return nullptr;
    return ShowContent(
        {.picture = towerCoin,
         .description = WorldLocalization::Get("JumpGame_Event_GetReward", promotion.changedcash()),
         .sound = rewardSound});
}

}  // namespace QuveloWorld
