/*
 * Reads the texts of scratch cards, fortune cards and bonus time into enums, and prepares a
 * scratch game's queues of outcomes. Each queue is filled from the service's list at its first use
 * and afterwards handed out by reference, so entries a player takes are gone for good. A card's
 * type may also be set locally, and that value then outranks the text.
 */
#include "module/QUVELO.API/economy/RewardGameRequests.h"

#include "engine/base/Record.h"

using namespace Quvelo::Services;
using BadgeType = QuveloScratchModel::BadgeType;

ENGINE_ENUM(ScratchType, Unknown, Normal, Horizontal4X3, Zigzag4X3, DailyBonus)
ENGINE_ENUM(ScratchResultCase, Unknown, Winner, Loser, Bonus)
ENGINE_ENUM(BonusTimeType, Unknown, Card, Box)
ENGINE_ENUM(BadgeType, Unknown, ProbabilityUp, Event)
ENGINE_RECORD(ScratchReward, id, type, rewardType, rewardCount)
ENGINE_RECORD(ScratchGame::RewardItem, thumbnail, code)
ENGINE_RECORD(ScratchGame, scratchImage, backgroundImage, winnerImages, loserImages, rewardType,
              rewardCount, rewardItems, resultCase, rewardCase)
ENGINE_DERIVED(QuveloScratchModel, FilterableContent, badgeType, id, code, type, description,
               isPlayable, nextPlayDateTime, price, hasAdvertisement, advertisementLimit,
               advertisementTry, winnerLimit, isWinner, probabilityUp, link, headerImage,
               safeAreaColor, backgroundImage, coverImage, title, autoOpenCoin, onceMoreCoin,
               mainGame, bonusGame, onceMoreChange)
ENGINE_RECORD(ScratchRequestResponse, balance, scratch, isSuccess)
ENGINE_RECORD(QuveloScratchListResponse, balance, scratches)
ENGINE_RECORD(QuveloFortuneModel, rewardType, count, itemCode, isOpened)
ENGINE_RECORD(QuveloFortuneResponseModel, fortuneReward, falsedReward)
ENGINE_RECORD(QuveloBonusTimeModel, type, titleImage, title, description, bottomDescription,
              thumbnails, bonusTimeReward, falsedReward)
ENGINE_RECORD(QuveloAdvertisementBonusModel, adsToken, step)

ScratchResultCase ScratchReward::ResultType() const {
    return ReadOrUnknown<ScratchResultCase>(type);
}

ScratchGame::Results& ScratchGame::ResultCase() {
    // An emptied queue still counts as filled, so it isn't filled again. From {"Winner", "loser"}
    // comes {Winner, Loser}; once the first is popped, the next call returns {Loser}. Later
    // changes to resultCase go unseen.
    if (!results_) {
        results_.emplace();
        for (const std::string& text : resultCase) {
            results_->push_back(ReadOrUnknown<ScratchResultCase>(text));
        }
    }
    return *results_;
}
ScratchGame::Rewards& ScratchGame::RewardCase() {
    // Copies the rewards, so taking one from the queue leaves rewardCase whole.
    if (!rewards_) rewards_.emplace(rewardCase.begin(), rewardCase.end());
    return *rewards_;
}

BadgeType QuveloScratchModel::Badge() const { return ReadOrUnknown<BadgeType>(badgeType); }
ScratchType QuveloScratchModel::ScratchType() const {
    // A value set earlier wins, even if the text has changed since.
    return scratchType_.value_or(ReadOrUnknown<Quvelo::Services::ScratchType>(type));
}
void QuveloScratchModel::SetScratchType(Quvelo::Services::ScratchType value) {
    using enum Quvelo::Services::ScratchType;
    scratchType_ = value;
    // DailyBonus leaves the text empty, so scratchType_ alone remembers it.
    type = value == Unknown || value == DailyBonus ? "" : engine::EnumName(value);
}

BonusTimeType QuveloBonusTimeModel::Type() const { return ReadOrUnknown<BonusTimeType>(type); }
