#pragma once

#include <cstdint>
#include <map>
#include <string>

#include "engine/base/Json.h"

namespace Quvelo {

class QuveloRendererCache;

/// What a render host has drawn so far.
struct RenderStatistics {
    int64_t renderTotal = 0;
    int64_t renderSuccess = 0;
    int64_t renderFail = 0;
    /// How many of each type.
    std::map<std::string, int64_t> messageTypes;

    void AddMessage(const std::string& type, bool isSuccess);
    /// Together with what its cache tells.
    engine::Json ToJSONNode(const QuveloRendererCache& cache) const;
};

}  // namespace Quvelo
