#pragma once

#include <chrono>
#include <cstdint>
#include <string>
#include <string_view>

#include "module/app/world-protocol/Forward.h"

// What features ask of received records, beside their fields. Any thread.

bool IsJumpGameMap(const qwcommonpb::RoomInfo& room);
bool IsJumpGamePracticeMap(const qwcommonpb::RoomInfo& room);
bool IsAnimalRescueMap(const qwcommonpb::RoomInfo& room);
/// Whether the room can be watched: the jump maps can't, whatever the room allows.
bool IsEnableObservation(const qwcommonpb::RoomInfo& room);

/// "public" or "private": for maps and statistics.
const char* AccessName(const qwcommonpb::RoomInfo& room);

/// Whether the event's rewards can be collected at that server time, in seconds since 1970.
bool IsValid(const qwcommonpb::Event& event, double serverTime);

bool IsCoin(const qwpb::CashItem& cash);
bool IsVokk(const qwpb::CashItem& cash);
bool IsRescueCoin(const qwpb::CashItem& cash);
/// In the user's language; an unknown currency is called coins.
std::string CashName(const qwpb::CashItem& cash);

struct RewardGiven {
    /// "item", "asset", "event" or "unknown".
    std::string_view type = "unknown";
    std::string id;
    int64_t count = -1;
};
/// The one reward that counts of those that the answer may hold.
RewardGiven GetTypeAndId(const qwpb::ResGetReward& answer);

std::chrono::milliseconds ClearTimeSpan(const qwpb::JumpPracticeUserInfo& info);
std::chrono::milliseconds BestClearTimeSpan(const qwpb::JumpPracticeUserInfo& info);

bool IsSavePointOn(const qwpb::DETowerOfHell& round);
