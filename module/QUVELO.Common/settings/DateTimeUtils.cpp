#include "module/QUVELO.Common/settings/DateTimeUtils.h"

#include "engine/base/Format.h"
#include "engine/base/Text.h"
#include "engine/base/Time.h"
#include "module/QUVELO.Common/settings/NativePreference.h"

namespace {
constexpr int64_t DayMillisec = 86'400'000;
std::string KeyOf(const std::string& key) { return "DateTimeUtils" + key; }
}  // namespace

int64_t DateTimeUtils::Now() { return engine::Time::UtcMs(); }

void DateTimeUtils::RecordDate(const std::string& key) {
    NativePreference::SetString(KeyOf(key), engine::Format("{0:D16}", Now()));
}

int64_t DateTimeUtils::GetRecordDate(const std::string& key) {
    return engine::Text::Read<int64_t>(NativePreference::GetString(KeyOf(key))).value_or(0);
}

bool DateTimeUtils::IsPassedDays(const std::string& key, int days) {
    return Now() - GetRecordDate(key) > days * DayMillisec;
}
