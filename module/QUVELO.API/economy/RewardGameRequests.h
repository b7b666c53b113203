#pragma once

#include <deque>

#include "module/QUVELO.API/FilterableContent.h"
#include "module/QUVELO.API/economy/QuestRequests.h"

namespace Quvelo::Services {

/// How the cells lie.
enum class ScratchType : uint8_t { Unknown, Normal, Horizontal4X3, Zigzag4X3, DailyBonus };
enum class ScratchResultCase : uint8_t { Unknown, Winner, Loser, Bonus };
enum class BonusTimeType : uint8_t { Unknown, Card, Box };

}  // namespace Quvelo::Services

struct ScratchReward {
    std::string id;
    std::string type;
    std::string rewardType;
    int32_t rewardCount = 0;

    Quvelo::Services::ScratchResultCase ResultType() const;
    Quvelo::Services::RewardType RewardType() const {
        return ReadOrUnknown<Quvelo::Services::RewardType>(rewardType);
    }
};

/// One of the two games on a card. The service has decided how it ends: who plays it takes the queues' first entries.
class ScratchGame {
public:
    struct RewardItem {
        std::string thumbnail;
        std::string code;
    };
    using Results = std::deque<Quvelo::Services::ScratchResultCase>;
    using Rewards = std::deque<ScratchReward>;

    std::string scratchImage;
    std::string backgroundImage;
    std::vector<std::string> winnerImages;
    std::vector<std::string> loserImages;
    std::string rewardType;
    int32_t rewardCount = 0;
    std::vector<RewardItem> rewardItems;
    std::vector<std::string> resultCase;
    std::vector<ScratchReward> rewardCase;

    Quvelo::Services::RewardType RewardType() const {
        return ReadOrUnknown<Quvelo::Services::RewardType>(rewardType);
    }
    /// Of each cell.
    Results& ResultCase();
    Rewards& RewardCase();

private:
    std::optional<Results> results_;
    std::optional<Rewards> rewards_;
};

class QuveloScratchModel : public FilterableContent {
public:
    enum class BadgeType : uint8_t { Unknown, ProbabilityUp, Event };

    std::string badgeType;
    std::string id;
    std::string code;
    std::string type;
    std::string description;
    bool isPlayable = false;
    /// Milliseconds since 1970 UTC.
    int64_t nextPlayDateTime = 0;
    /// Below 1 it costs nothing but perhaps an advertisement.
    int64_t price = 0;
    bool hasAdvertisement = false;
    int32_t advertisementLimit = 0;
    int32_t advertisementTry = 0;
    int32_t winnerLimit = 0;
    bool isWinner = false;
    bool probabilityUp = false;
    std::string link;
    std::string headerImage;
    std::string safeAreaColor;
    std::string backgroundImage;
    std::string coverImage;
    std::string title;
    /// What it costs to open all cells at once, and to try once more.
    int32_t autoOpenCoin = 0;
    int32_t onceMoreCoin = 0;
    ScratchGame mainGame;
    ScratchGame bonusGame;
    ScratchReward onceMoreChange;

    BadgeType Badge() const;
    Quvelo::Services::ScratchType ScratchType() const;
    /// The text has no word for the daily bonus; the card knows it all the same.
    void SetScratchType(Quvelo::Services::ScratchType value);

private:
    std::optional<Quvelo::Services::ScratchType> scratchType_;
};

struct ScratchRequestResponse {
    /// Coins after the game.
    int32_t balance = 0;
    QuveloScratchModel scratch;
    bool isSuccess = false;
};
struct QuveloScratchListResponse {
    int64_t balance = 0;
    std::vector<QuveloScratchModel> scratches;
};

struct QuveloFortuneModel {
    std::string rewardType;
    int32_t count = 0;
    std::string itemCode;
    bool isOpened = false;

    Quvelo::Services::RewardType RewardType() const {
        return ReadOrUnknown<Quvelo::Services::RewardType>(rewardType);
    }
};
struct QuveloFortuneResponseModel {
    QuveloFortuneModel fortuneReward;
    /// On the cards that weren't chosen.
    std::vector<QuveloFortuneModel> falsedReward;
};

struct QuveloBonusTimeModel {
    std::string type;
    std::string titleImage;
    std::string title;
    std::string description;
    std::string bottomDescription;
    std::vector<std::string> thumbnails;
    QuveloFortuneModel bonusTimeReward;
    std::vector<QuveloFortuneModel> falsedReward;

    Quvelo::Services::BonusTimeType Type() const;
};

/// A place in a chain of advertisements.
struct QuveloAdvertisementBonusModel {
    std::string adsToken;
    int32_t step = 0;
};

/// Scratch cards, fortune cards, bonus time, and what watching advertisements brings.
namespace Quvelo::Services::QuveloServiceManager {

/// Several cards by their codes, or one.
constexpr OneOf GetScratchCard{
    Request<QuveloScratchListResponse(Texts)>{"ScratchListRequest_v3", {"scratchCodes"}},
    Request<ScratchRequestResponse(Text)>{"ScratchRequest_v2", {"scratchCode"}}};
/// The card's code, and whether all cells are opened at once.
constexpr Request<ScratchRequestResponse(Text, Maybe<bool>)> ScratchOff{
    "ScratchOffRequest_v2", {{"isAutoOpen", Value{2}, Or{"false"}}, {"scratchCode", Value{1}}}};
constexpr Request<ScratchRequestResponse(Text)> ScratchOnceMoreOffRequest{
    "ScratchOnceMoreOffRequest_v2", {"scratchCode"}};
constexpr Request<ScratchRequestResponse(Text)> RefreshScratchPeriodRequest{
    "RefreshScratchPeriodRequest_v2", {"scratchCode"}};
constexpr Request<ScratchReward(Text)> ScratchOnceMoreRequest{"ScratchOnceMoreRequest_v2",
                                                              {"scratchCode"}};

constexpr Request<QuveloFortuneResponseModel()> ReceiveFortuneRewardRequest{
    "ReceiveFortuneRewardRequest"};
constexpr Request<QuveloBonusTimeModel()> BonusTimeRequest{"BonusTimeRequest"};
constexpr Request<QuveloBonusTimeModel()> InitBonusTimeRequest{"InitBonusTimeRequest"};

constexpr Request<QuveloAdvertisementBonusModel()> AdsTokenIssueRequest{"AdsTokenIssueRequest"};
constexpr Request<QuveloAdvertisementBonusModel(Text)> AdsTokenGetNextRequest{
    "AdsTokenGetNextRequest", {"adsToken"}};
constexpr Request<QuveloAdvertisementBonusModel(Text)> AdsTokenRewardRequest{
    "AdsTokenRewardRequest_v2", {"adsToken"}};

}  // namespace Quvelo::Services::QuveloServiceManager
