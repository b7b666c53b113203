#pragma once

#include <deque>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "module/app/world-network/connection/SideStream.h"
#include "module/app/world-protocol/ActionEffect.h"
#include "module/app/world-protocol/Requests.h"

namespace VezeZurozu::Net {

/// How the players move, and what they do meanwhile. It is kept for each player and handed out when their avatar
/// asks for the next step, so that it moves at its own pace. Tells the account, a move or a teleport, the
/// movement, and when the server sent it.
class MoveEventBase
    : public StreamEventHandler<const std::string&, qwpb::EventType, const MoveSample&, double> {
public:
    /// Take what is handed out and is no movement.
    std::vector<engine::Shared<StreamEvent>> moveStreamEvents;

    void Open() override;
    void Close() override;
    bool Raise(const qwpb::DivisionEvent& event) override;
    /// Hands out what waits for the player up to the next movement.
    void RaiseNextEvent(const std::string& player);

    void Send(const MoveSample& sample);
    void SendTeleport(const MoveSample& sample);
    void Send(const std::string& key, float playtime);
    void ActivateItem(const std::string& key, const std::string& target, bool active);

protected:
    virtual RequestStream<qwpb::ReqMove> GetMoveStream(StreamEnded ended) = 0;
    void Take(const qwpb::DivisionEvent& event) override;

private:
    void Push(const std::string& player, const qwpb::DivisionEvent& event);
    void SendPlace(qwpb::ReqMove request);

    SideStream<qwpb::ReqMove> stream_;
    /// The latest movement of the user in this room.
    std::shared_ptr<const qwpb::ReqMove> place_;
    std::map<std::string, std::deque<qwpb::DivisionEvent>> received_;
};

namespace World {

class MoveEvent : public MoveEventBase {
public:
    std::span<const qwpb::EventType> Types() const override;
    /// On somebody's avatar, in order with the movement.
    void SendEffect(const ActionEffect& effect) { Send(effect.Key(), 0); }

protected:
    RequestStream<qwpb::ReqMove> GetMoveStream(StreamEnded ended) override;
};

}  // namespace World

namespace Party {

/// Without teleports.
class MoveEvent : public MoveEventBase {
public:
    std::span<const qwpb::EventType> Types() const override;

protected:
    RequestStream<qwpb::ReqMove> GetMoveStream(StreamEnded ended) override;
};

}  // namespace Party

}  // namespace VezeZurozu::Net
