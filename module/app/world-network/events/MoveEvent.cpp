/*
 * Queues what the players do, player by player, and hands it out one step at a time, while the
 * user's own moves, actions and item switches go out over one stream. An incoming event passes
 * Raise, Take and Push into received_ and waits there until RaiseNextEvent is called for its
 * player. Movements are told to this channel's own listeners, and the rest is offered to
 * moveStreamEvents. The last movement sent stays in place_, for a stream that replaces a broken
 * one.
 */
#include "module/app/world-network/events/MoveEvent.h"

#include "engine/base/Record.h"
#include "engine/scene/Component.h"
#include "module/QUVELO.Common/base/Singleton.h"
#include "module/app/world-network/connection/Account.h"
#include "module/app/world-network/rpc/PartyRpcManager.h"
#include "module/app/world-network/rpc/WorldRpcManager.h"
#include "module/app/world-protocol/qw.pb.h"

ENGINE_COMPONENT(VezeZurozu::Net::World::MoveEvent, "VezeZurozu.Net.World.MoveEvent",
                 moveStreamEvents)
ENGINE_COMPONENT(VezeZurozu::Net::Party::MoveEvent, "VezeZurozu.Net.Party.MoveEvent",
                 moveStreamEvents)

namespace VezeZurozu::Net {

using qwpb::DivisionEvent;

namespace {

/// Of a player whose avatar doesn't ask, since it is hidden or the user's own, old moves are left out.
constexpr size_t mostWaiting = 300;
/// No room has so many.
constexpr size_t mostPlayers = 1000;

// The first ones that both know, then the world's own.
constexpr qwpb::EventType types[] = {
    qwpb::ET_Move,  qwpb::ET_Action, qwpb::ET_ActivateItem, qwpb::ET_DeactivateItem,
    qwpb::ET_Enter, qwpb::ET_Exit,   qwpb::ET_Teleport};

bool IsMovement(const DivisionEvent& event) {
    return event.eventtype() == qwpb::ET_Move || event.eventtype() == qwpb::ET_Teleport;
}

template <typename Manager>
RequestStream<qwpb::ReqMove> StreamOf(StreamEnded ended) {
    // Without a manager the result is a default RequestStream, and ended is dropped uncalled.
    auto* manager = Static<Manager>::instance();
    return manager ? manager->Move(std::move(ended)) : RequestStream<qwpb::ReqMove>();
}

}  // namespace

void MoveEventBase::Open() {
    // The others see the user where the last packet left them, so that one comes again first.
    auto repeat = [this] {
        if (place_) stream_.Write(*place_);
    };
    auto source = [this](StreamEnded ended) { return GetMoveStream(std::move(ended)); };
    // While the stream still runs, Open stops here, so that a second call loses neither the
    // waiting events nor place_. Only a new stream starts without both.
    if (!stream_.Open(source, repeat)) return;
    received_.clear();
    place_ = nullptr;
}

void MoveEventBase::Close() {
    StreamEventHandler::Close();
    stream_.Close();
    received_.clear();
    place_ = nullptr;
}

bool MoveEventBase::Raise(const DivisionEvent& event) {
    // What waited for who was here before isn't about who comes.
    if (event.eventtype() == qwpb::ET_Enter || event.eventtype() == qwpb::ET_Exit) {
        received_.erase(event.sender());
        return false;
    }
    // The user's own items are for the channels after this one.
    if (event.has_itemactivated() && Account::IsMe(event.itemactivated().target())) return false;
    return StreamEvent::Raise(event);
}

void MoveEventBase::Take(const DivisionEvent& event) {
    // An item waits with the player it is used on, not with the one who uses it: bob's torch on
    // ann goes into ann's queue, in order with her moves.
    Push(event.has_itemactivated() ? event.itemactivated().target() : event.sender(), event);
}

void MoveEventBase::Push(const std::string& player, const DivisionEvent& event) {
    // A drained queue keeps its entry and still counts here until its player enters or leaves or
    // the channel is reset. At the limit the events of a new player are dropped, while known
    // players go on.
    if (received_.size() >= mostPlayers && !received_.contains(player)) return;
    auto& waiting = received_[player];
    waiting.push_back(event);
    if (waiting.size() <= mostWaiting) return;
    // One push adds one event, so dropping one restores the limit. Actions, items and teleports
    // outlast plain moves; the very oldest event goes only when no move is waiting.
    auto oldest = std::ranges::find(waiting, qwpb::ET_Move, &DivisionEvent::eventtype);
    waiting.erase(oldest == waiting.end() ? waiting.begin() : oldest);
}

void MoveEventBase::RaiseNextEvent(const std::string& player) {
    while (true) {
        // A listener may close the channel.
        auto found = received_.find(player);
        if (found == received_.end() || found->second.empty()) return;
        // Moved out and popped before anybody is told, since a listener that closes the channel
        // destroys the queue in which the event lay.
        DivisionEvent event = std::move(found->second.front());
        found->second.pop_front();
        if (IsMovement(event)) {
            const qwpb::Move& move = event.movedata();
            MoveSample sample{.world = ToVector3(move.global()),
                              .local = ToVector3(move.local()),
                              .ground = move.ground(),
                              .velocity = ToVector3(move.velocity()),
                              .angle = move.angle(),
                              .cameraAngle = move.cameraangle(),
                              .jumpState = move.jumpstate(),
                              .period = move.period()};
            // A movement ends the step, and what is queued behind it waits for the next call. The
            // first sender says whose listeners are told, the second is what they hear.
            return Tell(event.sender(), event.sender(), event.eventtype(), sample, event.ts());
        }
        // The first channel that takes the event ends the search, so the order of the channels
        // matters. Then the loop goes on to the next waiting event.
        for (const auto& channel : moveStreamEvents) {
            if (channel->Raise(event)) break;
        }
    }
}

void MoveEventBase::Send(const MoveSample& sample) { SendPlace(Requests::Move(sample)); }

void MoveEventBase::SendTeleport(const MoveSample& sample) {
    SendPlace(Requests::Teleport(sample));
}

void MoveEventBase::SendPlace(qwpb::ReqMove request) {
    // Written first, because the next line moves the request away. Actions and items don't come
    // through here, so a new stream repeats only a movement.
    stream_.Write(request);
    place_ = std::make_shared<const qwpb::ReqMove>(std::move(request));
}

void MoveEventBase::Send(const std::string& key, float playtime) {
    qwpb::ReqMove request = Requests::Act(key);
    request.mutable_actiondata()->set_time(playtime);
    stream_.Write(request);
}

void MoveEventBase::ActivateItem(const std::string& key, const std::string& target, bool active) {
    stream_.Write(Requests::SwitchItem(key, target, active));
}

std::span<const qwpb::EventType> World::MoveEvent::Types() const { return types; }
RequestStream<qwpb::ReqMove> World::MoveEvent::GetMoveStream(StreamEnded ended) {
    return StreamOf<RpcManager>(std::move(ended));
}

std::span<const qwpb::EventType> Party::MoveEvent::Types() const {
    // Leaves out the seventh entry, the teleport. A type for worlds only must therefore stand
    // behind the first six.
    return std::span(types).first(6);
}
RequestStream<qwpb::ReqMove> Party::MoveEvent::GetMoveStream(StreamEnded ended) {
    return StreamOf<RpcManager>(std::move(ended));
}

}  // namespace VezeZurozu::Net
