/*
 * Turns a time span into text; a format that can't be applied is returned unchanged instead of
 * letting the error reach the caller.
 */
#include "module/app/home/cards/TimeLeft.h"

#include "engine/base/Format.h"
#include "module/QUVELO.Common/text/DateTimeExtension.h"

std::string TimeLeftText(const std::string& format, engine::TimeSpan left) {
    if (format.empty()) return DateTimeExtension::ToExpireDateString(left);
    try {
        return engine::Format(format, left);
    } catch (const engine::FormatError&) {
        return format;
    }
}
