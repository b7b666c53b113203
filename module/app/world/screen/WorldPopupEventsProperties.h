#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace QuveloWorld {

/// Which event of the statistics belongs to a popup, as the service has set it.
class WorldPopupEventsProperties {
public:
    struct Event {
        std::string popupName;
        std::string eventCode;
    };
    struct Properity {
        std::vector<Event> events;
    };
    Properity real;
    Properity rc;
    Properity inhouse;

    /// Null until the service's document is there.
    static const WorldPopupEventsProperties* Instance();
    /// Those for the servers that the application talks to.
    const Properity& values() const;
    /// Empty for a popup that none belongs to.
    std::string GetEventCode(std::string_view popupName) const;
};

}  // namespace QuveloWorld
