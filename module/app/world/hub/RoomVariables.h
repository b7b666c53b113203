#pragma once

#include "module/app/state/LocalEvent.h"
#include "module/app/state/SharedVariable.h"
#include "module/app/world/room/WorldFeature.h"

namespace QuveloWorld {

/// Tells maps which room they stand in.
class RoomVariables : public WorldFeature {
public:
    using Variable = engine::Shared<VezeZurozu::Net::StringVariable>;
    Variable currentMapCode;
    /// "public" or "private".
    Variable currentRoomType;
    Variable currentServerRegion;
    /// A number; "" until the map is there.
    Variable currentRoomLevel;
    /// How many are here, and may be: "3/10".
    Variable roomUserCountString;
    Variable roomObserverCountString;
    /// Whether the user may share the way here.
    engine::Shared<VezeZurozu::Net::BoolVariable> isRoomLinkAvailable;
    /// Whether people may come to watch.
    engine::Shared<VezeZurozu::Net::BoolVariable> isObserverEnabledRoom;
    /// Carries "true".
    engine::Shared<VezeZurozu::Net::LocalEvent> mapLoadedEvent;

    void Init() override;
    void OnMapLoaded() override;

private:
    void OnOwner(const std::string& owner) const;

    bool isSecret_ = false;
};

}  // namespace QuveloWorld
