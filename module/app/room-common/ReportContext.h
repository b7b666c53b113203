#pragma once

#include <functional>
#include <optional>
#include <vector>

#include "module/app/room-common/People.h"

namespace VezeZurozu::Net {

/// What was said around the line that is reported: ten before it and ten after it, the oldest first. `chat` gives nothing
/// for lines that nobody has said.
std::vector<UserReportData::Chat> ReportContext(
    size_t place, size_t count,
    const std::function<std::optional<UserReportData::Chat>(size_t)>& chat);

}  // namespace VezeZurozu::Net
