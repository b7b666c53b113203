#pragma once

#include <string>

#include "engine/base/Json.h"

namespace QuveloHesparo {

/// Tells the regional edition's collector what users do; nobody waits for it, and nothing is told twice.
class DDAnalyticsManager {
public:
    /// Of the application "vlog" or "facecode". Without arguments it goes with the user of the first event.
    static void SendAnalytics(const std::string& appid, const std::string& event,
                              engine::Json arguments = {});
};

enum class VlogAnalyticsType : int32_t {
    Start,
    TabSelect,
    TemplateSelect,
    TemplateUse,
    ResourceSelect,
    Create,
    Edit,
    Save,
    Share,
    Done,
    Follow
};
/// The same for films alone, counted apart. Code outside of the module calls it.
class VlogAnalyticsManager {
public:
    static void SendAnalytics(VlogAnalyticsType type, engine::Json arguments = {});
};

}  // namespace QuveloHesparo
