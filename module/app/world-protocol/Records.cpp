/*
 * Small questions about received records, each answered from the record alone: which map a room
 * has, whether it can be watched, what a currency is called and which reward an answer brings.
 * Maps and currencies are told apart by exact, case-sensitive comparison. CashName also needs the
 * localized texts.
 */
#include "module/app/world-protocol/Records.h"

#include "engine/base/Text.h"
#include "module/QUVELO.Common/text/WorldLocalization.h"
#include "module/app/world-protocol/qw.pb.h"

bool IsJumpGameMap(const qwcommonpb::RoomInfo& room) { return room.mapcode() == "map/Game_Jump"; }
bool IsJumpGamePracticeMap(const qwcommonpb::RoomInfo& room) {
    return room.mapcode() == "map/Game_JumpTraining";
}
bool IsAnimalRescueMap(const qwcommonpb::RoomInfo& room) {
    return room.mapcode() == "map/AnimalRescue_001";
}
bool IsEnableObservation(const qwcommonpb::RoomInfo& room) {
    return room.enablespectator() && !IsJumpGameMap(room) && !IsJumpGamePracticeMap(room);
}

const char* AccessName(const qwcommonpb::RoomInfo& room) {
    // Any type but Normal counts as private, so a new kind of room would too.
    return room.type() == qwcommonpb::Normal ? "public" : "private";
}

bool IsValid(const qwcommonpb::Event& event, double serverTime) {
    // Both ends belong to the span. A NaN on either side makes a comparison false, so the event is
    // not valid.
    return serverTime >= event.rewardgetstart() && serverTime <= event.rewardgetend();
}

bool IsCoin(const qwpb::CashItem& cash) { return cash.cashid() == "coin"; }
bool IsVokk(const qwpb::CashItem& cash) { return cash.cashid() == "vokk"; }
bool IsRescueCoin(const qwpb::CashItem& cash) { return cash.cashid() == "rescue_coin"; }

std::string CashName(const qwpb::CashItem& cash) {
    using MasterData::WorldLocalization;
    if (IsVokk(cash)) return WorldLocalization::Get("COMMON_VOKK");
    return WorldLocalization::Get(IsRescueCoin(cash) ? "Rescue_coin" : "COMMON_COIN");
}

RewardGiven GetTypeAndId(const qwpb::ResGetReward& answer) {
    // Parts that the answer lacks read as empty defaults, so an empty name is enough to pass on to
    // the next kind. The order decides: item, then cash, then event coins.
    const auto& item = answer.item().changed();
    if (!item.item().empty()) return {"item", item.item(), item.count()};
    const auto& cash = answer.cash();
    if (!cash.cashid().empty()) {
        return {"asset", engine::Text::Lower(cash.cashid()), cash.changedcash()};
    }
    const auto& coin = answer.coin().coin();
    // Reports the coin record's own number, not the change that stands beside it in the answer.
    if (!coin.eventid().empty()) return {"event", coin.eventid(), coin.coin()};
    return {};
}

std::chrono::milliseconds ClearTimeSpan(const qwpb::JumpPracticeUserInfo& info) {
    return std::chrono::milliseconds(info.cleartime());
}
std::chrono::milliseconds BestClearTimeSpan(const qwpb::JumpPracticeUserInfo& info) {
    return std::chrono::milliseconds(info.clearhighscore());
}

bool IsSavePointOn(const qwpb::DETowerOfHell& round) { return round.savepointopen() == 1; }
