/*
 * Stores the time of an event per key as text in the user's own settings, and compares it with the
 * clock or a given time.
 */
#include "module/QUVELO.Common/settings/DateTimeUtils.h"

#include "engine/base/Format.h"
#include "engine/base/Text.h"
#include "engine/base/Time.h"
#include "module/QUVELO.Common/settings/NativePreference.h"

namespace {
constexpr int64_t DayMillisec = 86'400'000;
const engine::HeldKey lastSeen("DateTimeUtils{0}");
}  // namespace

int64_t DateTimeUtils::Now() { return engine::Time::UtcMs(); }

void DateTimeUtils::RecordDate(const std::string& key) {
    NativePreference::SetString(lastSeen.Of(key), engine::Format("{0:D16}", Now()));
}

int64_t DateTimeUtils::GetRecordDate(const std::string& key) {
    return engine::Text::Read<int64_t>(NativePreference::GetString(lastSeen.Of(key))).value_or(0);
}

bool DateTimeUtils::IsPassedDays(const std::string& key, int days) {
    // Exactly `days` days is not yet passed. A key never recorded reads as 0, so it counts as long
    // ago.
    return Now() - GetRecordDate(key) > days * DayMillisec;
}
