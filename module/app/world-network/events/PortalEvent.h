#pragma once

#include <map>

#include "module/app/world-network/events/VehicleEvents.h"

namespace VezeZurozu::Net::World {

/// Where a portal leads.
struct PortalTarget {
    std::string serverAddress;
    std::string roomId;
    std::string mapCode;
    /// How the screen is held there.
    qwcommonpb::ScreenMode screenMode{};
};

/// Portals lead users, and the vehicles that they drive, to another room. Tells the account, and where to.
class PortalEvent : public StreamEventHandler<const std::string&, const PortalTarget&> {
public:
    /// A vehicle is about to come in: its id and itself.
    engine::Event<const std::string&, const Vehicle&> portalingInHandler;
    /// Whether it arrived, its id and itself.
    engine::Event<bool, const std::string&, const Vehicle&> portaledHandler;
    /// That user has left through a portal.
    engine::Event<>& PortalingOut(const std::string& userId) { return portalingOut_[userId]; }

    /// Into the portal.
    static Sent<qwpb::ResPortal> Send(const qwcommonpb::RoomOption& searchOption,
                                      const std::string& portalId,
                                      qwcommonpb::ScreenMode orientation);
    /// The user has come near a portal, or has left it.
    static Sent<qwpb::ResPortalReady> SendEnterArea(bool inArea);
    /// The map of the new room is there; for who came with a vehicle.
    static Sent<qwpb::ResPortalArrive> SendReady();

    void Close() override;

    CHANNEL;

private:
    std::map<std::string, engine::Event<>> portalingOut_;
};

}  // namespace VezeZurozu::Net::World
