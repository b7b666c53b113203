#pragma once

#include <optional>
#include <string>
#include <vector>

#include "module/app/world/area/travel/Portals.h"
#include "module/app/world/script/ActionSystemCommon.h"

namespace QuveloWorld {

/// Where a portal of the map may lead, and how it goes about it. Of several maps one is chosen by chance.
class PortalOffer {
public:
    enum class RunMode : int32_t { SILENT, POPUP };
    enum class Orientation : int32_t { KEEP_CURRENT, FORCE_LANDSCAPE, FORCE_PORTRAIT };

    std::vector<StringValue> officialMapCodes;
    /// Only without official ones.
    std::vector<StringValue> customMapCodes;
    /// `POPUP`: asks first.
    RunMode runMode = RunMode::POPUP;
    Orientation orientation = Orientation::KEEP_CURRENT;
    /// Rather the room that this portal has led to before.
    bool linkedRoomPreferentially = false;
    // Of a room that is made for it.
    bool isPublic = true;
    bool enableSpectator = true;
    /// What it is about, by the lobby's lists; -1 and none: anything.
    int32_t subjectIndex = -1;
    std::vector<int32_t> keywordsIndexes;

    bool HasMaps() const { return !officialMapCodes.empty() || !customMapCodes.empty(); }
    /// Asks where needed, and goes there; true when the user is on the way. `tellsTurn`: the question says how the phone
    /// is to be held. Ends with whoever runs it.
    engine::RoutineOf<bool> Enter(std::string portal, bool tellsTurn);

private:
    struct Destination {
        qwcommonpb::RoomOption room;
        /// For the question; "" unless it is the only one.
        std::string name;
    };
    /// Nothing when there is none, which the user has been told.
    engine::RoutineOf<std::optional<Destination>> Choose();
    engine::RoutineOf<bool> Confirm(std::string name, bool tellsTurn) const;
    std::string Subject();
    std::string Keywords() const;

    /// Chosen once.
    std::string subject_;
};

}  // namespace QuveloWorld
