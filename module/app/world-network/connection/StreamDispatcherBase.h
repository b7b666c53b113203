#pragma once

#include <functional>
#include <limits>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/rpc/Channel.h"
#include "engine/scene/Routine.h"
#include "module/app/world-network/connection/CallFailure.h"
#include "module/app/world-network/connection/HeartBeat.h"
#include "module/app/world-network/connection/ServerSetting.h"
#include "module/app/world-network/connection/ServerTime.h"
#include "module/app/world-network/connection/StreamEvent.h"

namespace VezeZurozu::Net {

/// Keeps the connection to a room: one stream, on which the server pushes all that happens there. A thread
/// reads it; once a frame the events go to the first channel of the list that takes them, but for what somebody says
/// whom the user blocks. Whoever owns the connection calls `DispatchFrame` each frame and `SetApplicationPause`. Main
/// thread.
class StreamDispatcherBase : public engine::DataAsset {
public:
    enum class EventType : uint8_t { HeartBeat, RoomInfo, SelfExit, IgnoreOnPause, Etc };
    /// Any thread.
    using Classify = EventType (*)(const qwpb::DivisionEvent& event);
    /// On the reading thread: does what would take long in the event's turn.
    using ReadAhead = void (*)(const qwpb::DivisionEvent& event);
    using OnStatus = std::function<void(const engine::RpcStatus& status)>;

    StreamDispatcherBase(const HeartBeat::Times& times, Classify classify,
                         ReadAhead readAhead = nullptr);
    /// As most dispatchers see it. Any thread.
    static EventType GetEventType(const qwpb::DivisionEvent& event);

    /// Configured with the dispatcher.
    engine::Shared<ServerSetting> serverSetting;
    std::vector<engine::Shared<StreamEvent>> events;

    /// The first channel of that type; null when there is none.
    template <typename T>
    T* QueryEvent() const {
        for (const auto& event : events) {
            if (auto* found = dynamic_cast<T*>(event.Get())) return found;
        }
        return nullptr;
    }

    static bool IsValidDivisionID(std::string_view division) { return !division.empty(); }
    static bool IsValidAddress(std::string_view host) { return !host.empty(); }

    ServerTime& serverTime() { return *serverTime_; }
    /// Seconds since the current room was made, by the server's clock; NaN outside of rooms.
    static float roomElapsed();
    static void SetRoomElapsed(float seconds);
    /// Counts up with every stream to a room, of any dispatcher.
    static int streamCount();

    /// Tells the stream's statuses, then hands out all events that have come. An exception of a listener
    /// leaves it; what is left is handed out in the next frame.
    void DispatchFrame();
    void SetApplicationPause(bool paused);
    /// Whether the server still listens.
    bool IsStreamOpen() const;
    /// Leaves the connection: every channel forgets its listeners, nothing more is told.
    virtual void Dispose();
    /// The same for a room that still believes the user there: it hears that he goes, before he enters another one.
    virtual void Leave() { Dispose(); }

    void OnDestroy() override;

protected:
    /// Begins an entry, which fails when it has no answer within a minute. An older one that is still under
    /// way hears "cancelled", as it does when the connection is left. What the entry asks for belongs to
    /// `Entry()` and ends with it.
    void BeginEntry(OnStatus onStatus);
    const engine::Scope& Entry() const { return entry_; }
    /// Ends the entry with the reason.
    void FailEntry(const engine::RpcStatus& status);
    void FailEntry(const engine::Error& error) { FailEntry(CallFailure(error)); }
    /// The last step: opens a new stream, ends the old one silently and writes the request once the server
    /// has answered. The callback of the entry hears "ok" then, or why it failed; later all that goes wrong
    /// with this stream.
    void EnterStream(const qwpb::ReqEnter& request);
    /// Silently.
    void EndStream();
    /// The server hasn't let the user go.
    bool IsInRoom() const;
    /// The room that the user has left doesn't know it yet: entries wait for that.
    static bool IsLeaving();
    static void SetLeaving(engine::RoutineHandle leaving);

    /// The connection that the stream goes over.
    virtual engine::Channel& RoomChannel() = 0;
    /// Says no to somebody whom the user blocks, where the server waits for an answer.
    virtual void Refuse(const qwpb::DivisionEvent& /*question*/) {}
    /// Sends a short record to the server, if there is a connection.
    virtual void SendLog(const std::string& id, int value) = 0;

private:
    struct Session;
    void Opened(Session& session);
    void EndEntry();
    void GiveUpEntry();
    void Ended(Session& session, const engine::RpcStatus& status);
    void Drain(Session& session);
    void Dispatch(Session& session, const qwpb::DivisionEvent& event);
    void Offer(const qwpb::DivisionEvent& event);
    void FindChannels();
    void UpdateElapsed() const;

    HeartBeat::Times times_;
    Classify classify_;
    ReadAhead readAhead_;
    /// The reading thread may outlive the dispatcher.
    std::shared_ptr<ServerTime> serverTime_ = std::make_shared<ServerTime>();
    std::shared_ptr<Session> session_;
    engine::Scope entry_;
    /// Of the entry that has no stream yet.
    OnStatus onEntry_;
    double roomCreated_ = std::numeric_limits<double>::quiet_NaN();
    bool paused_ = false;
    /// For each kind of event the channels that may take it, in the list's order; and the list that it was
    /// made of.
    std::vector<std::vector<engine::Ref<StreamEvent>>> channels_;
    std::vector<engine::Shared<StreamEvent>> channelsOf_;
};

}  // namespace VezeZurozu::Net
