#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace VezeZurozu::Net {

/// The client of the log-collection service: a bounded trail of time-stamped breadcrumbs, and error
/// records posted together with it.
class VELNAR {
public:
    struct JsonData {
        std::string projectName;
        std::string projectVersion;
        std::string body;
        std::string logSource;
        std::string logType;
        std::string platform;
        std::string country;
        std::string region;
        std::string stage;
        std::string lang;
        std::string userId;
        std::vector<std::string> breadcrumbs;
        std::string extra;
    };

    /// Keeps one entry less than the world properties' bound.
    static void Breadcrumb(std::string_view message);
    /// Posts a record with the trail; nothing when there is no trail.
    static void Send(std::string_view message, std::string_view extra = "none");
    /// The same, in debug mode only.
    static void SendDebug(std::string_view message, std::string_view extra = "none");
    /// Empties the trail; the next breadcrumb reads its bound anew.
    static void Reset();

    /// Region, mode and country are those of the first record, for the life of the process.
    static JsonData MakeData(std::string_view message, std::string_view extra);
    static void SendJson(const JsonData& data);
};

}  // namespace VezeZurozu::Net
