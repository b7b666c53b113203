#pragma once

#include <cstdint>
#include <string>

/// When the user last saw something, by key: it decides what counts as new. In milliseconds since 1970, UTC.
class DateTimeUtils {
public:
    static int64_t Now();
    static void RecordDate(const std::string& key);
    /// 0 when it never was.
    static int64_t GetRecordDate(const std::string& key);
    static bool IsNew(const std::string& key, int64_t ms) { return GetRecordDate(key) < ms; }
    static bool IsPassedDays(const std::string& key, int days);
};
