/*
 * Tells of portals in a world's room from both sides, and sends the user's requests about them.
 * One block takes five event types and sorts them: leaving goes to the listeners of each user
 * named, vehicles that come in, arrive or break go to two handlers of their own, and the portal
 * itself goes through Tell.
 */
#include "module/app/world-network/events/PortalEvent.h"

#include "module/QUVELO.Common/base/Debug.h"
#include "module/app/world-network/events/ChannelRow.h"

using namespace VezeZurozu::Net;
using namespace VezeZurozu::Net::World;

WORLD_CHANNEL(PortalEvent, qwpb::ET_Portal, qwpb::ET_PortalLeave, qwpb::ET_PortalIncoming,
              qwpb::ET_PortalArrived, qwpb::ET_PortalIncomingBroken) {
    // All three can be bound before the type is known, because protobuf returns a default message
    // for a part that isn't set.
    const auto& created = event.vehiclecreate();
    const auto& broken = event.portalincoming();
    const auto& portal = event.portal();
    switch (event.eventtype()) {
        case qwpb::ET_PortalLeave:
            for (const std::string& user : event.portalleaved().userids()) {
                // Looked up with find, so that users without listeners leave no entry behind. If
                // ann and bob leave and only bob has an entry, only his is raised.
                auto found = portalingOut_.find(user);
                if (found != portalingOut_.end()) found->second.Raise();
            }
            return;
        case qwpb::ET_PortalIncoming:
            return portalingInHandler.Raise(created.vehicleid(), Vehicle(created));
        case qwpb::ET_PortalArrived:
            return portaledHandler.Raise(true, created.vehicleid(), Vehicle(created));
        // Shares a handler with the arrival, told apart by the false, but its vehicle comes from
        // another part of the event.
        case qwpb::ET_PortalIncomingBroken:
            return portaledHandler.Raise(false, broken.vehicleid(), Vehicle(broken));
        // Only ET_Portal gets here, since the other four types have returned.
        default:
            Tell(event.sender(), event.sender(),
                 {.serverAddress = portal.serveraddress(),
                  .roomId = portal.divisionid(),
                  .mapCode = portal.mapcode(),
                  .screenMode = portal.screenmode()});
    }
}

void PortalEvent::Close() {
    StreamEventHandler::Close();
    // These listeners stand apart from the channel's usual handler and have to be dropped here, or
    // they would outlast the room.
    portalingOut_.clear();
    portalingInHandler.Clear();
    portaledHandler.Clear();
}

Sent<qwpb::ResPortal> PortalEvent::Send(const qwcommonpb::RoomOption& searchOption,
                                        const std::string& portalId,
                                        qwcommonpb::ScreenMode orientation) {
    Debug::Log("PortalEvent:Send()");
    return Ask(&RpcManager::EnterPortal, searchOption, portalId, orientation);
}
Sent<qwpb::ResPortalReady> PortalEvent::SendEnterArea(bool inArea) {
    Debug::Log("PortalEvent:SendEnterArea()");
    return Ask(&RpcManager::EnterPortalArea, inArea);
}
Sent<qwpb::ResPortalArrive> PortalEvent::SendReady() {
    Debug::Log("PortalEvent:SendReady()");
    return Ask(&RpcManager::PortalReady);
}
