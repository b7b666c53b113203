#pragma once

#include "module/app/world-network/connection/StreamListener.h"
#include "module/app/world-network/events/ActionEvents.h"
#include "module/app/world-network/events/MemberEvents.h"
#include "module/app/world-network/events/MoveEvent.h"
#include "module/app/world-network/events/SocialEvents.h"

namespace QuveloWorld {

// What another player's avatar does that the room tells of.

/// Gestures and poses. Who has just come asks everybody what they are in the middle of.
class ActionListener : public VezeZurozu::Net::StreamListener<VezeZurozu::Net::World::ActionEvent> {
public:
    void Init(VezeZurozu::Net::StreamDispatcherBase* dispatcher) override;
};

/// Of somebody who only watches: no character goes through what the room has told of him.
class WatcherListener : public VezeZurozu::Net::StreamListener<VezeZurozu::Net::World::MoveEvent> {
public:
    void OnFrame() override;
};

/// What somebody is busy with; who takes a picture of itself holds up the camera.
class ChangeStatusListener
    : public VezeZurozu::Net::StreamListener<VezeZurozu::Net::World::ChangeStatusEvent> {
public:
    qwpb::RoomPlayer_Busy currStatus() const { return currStatus_; }

    void Init(VezeZurozu::Net::StreamDispatcherBase* dispatcher) override;
    /// As the room told of the player; for one who was there before, and after a broken connection.
    void ShowAsListed();
    void OnStart() override { ShowAsListed(); }

private:
    void Show(qwpb::RoomPlayer_Busy status);

    qwpb::RoomPlayer_Busy currStatus_{};
};

/// The flash of somebody's camera.
class TakePictureListener
    : public VezeZurozu::Net::StreamListener<VezeZurozu::Net::TakePictureEvent> {
public:
    void Init(VezeZurozu::Net::StreamDispatcherBase* dispatcher) override;
};

}  // namespace QuveloWorld
