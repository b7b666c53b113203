#include "module/app/world-network/connection/StreamDispatcherBase.h"

#include <cmath>
#include <deque>

#include "engine/base/Time.h"
#include "engine/scene/Waits.h"
#include "module/app/world-network/connection/Account.h"
#include "module/app/world-network/connection/BlockUserRegistry.h"
#include "module/app/world-network/connection/KnownServers.h"
#include "module/app/world-network/connection/NetworkErrorCodes.h"
#include "module/app/world-network/connection/RoomElapsed.h"
#include "module/app/world-protocol/EventKinds.h"
#include "module/app/world-protocol/ForeignMessage.h"
#include "module/app/world-protocol/Requests.h"
#include "module/app/world-protocol/ServiceClient.h"
#include "module/app/world-protocol/VoicePacket.h"
#include "module/app/world-protocol/qw.pb.h"

namespace VezeZurozu::Net {

using engine::RpcStatus;
using qwpb::DivisionEvent;

namespace {

constexpr double mostEntrySeconds = 60;
constexpr double noRoom = std::numeric_limits<double>::quiet_NaN();
struct Rooms {
    double elapsed = noRoom;
    int streams = 0;
    engine::RoutineHandle leaving;
};
engine::Global<Rooms> rooms;

/// Who belongs to the voice chat is told once. Whoever misses that never hears them.
bool IsAboutSpeakers(const DivisionEvent& event) {
    auto type = VoiceReader(event.voice()).Type();
    return type && type != VoicePacketType::Voice;
}

/// What somebody says or asks whom the user blocks. Their voice comes through as long as the server sends it: whoever
/// plays it tells the server that nobody listens.
bool IsUnwelcome(const DivisionEvent& event) {
    switch (event.eventtype()) {
        case qwpb::ET_Chat: return BlockUserRegistry::IsBlocked(event.sender());
        // In the lobby the list is asked for anew each time: it may be an old one.
        case qwpb::ET_Invited:
            return BlockUserRegistry::Initialized() &&
                   BlockUserRegistry::IsBlocked(event.inviteinfo().sender());
        case qwpb::ET_OneToOne: return BlockUserRegistry::IsBlocked(event.onetoone().sender());
        case qwpb::ET_MakeNickName:
            return BlockUserRegistry::IsBlocked(event.makenickname().sender());
        default: return false;
    }
}

void TellCancelled(StreamDispatcherBase::OnStatus outdated) {
    if (!outdated) return;
    engine::Post([outdated = std::move(outdated)] { outdated({RpcStatus::Cancelled, "", {}}); });
}

}  // namespace

/// One stream and all that belongs to it: whatever an old stream still does touches only its own.
struct StreamDispatcherBase::Session {
    Session(const HeartBeat::Times& times, HeartBeat::Log log) : heartBeat(times, std::move(log)) {}

    /// On the reading thread.
    void Receive(DivisionEvent event, Classify classify, ReadAhead readAhead,
                 ServerTime& serverTime) {
        CutForeign(event);
        // No clock is that wrong, and what reckons with such a time breaks.
        constexpr double century = 100 * 365.25 * 86400;
        bool isTime = std::abs(event.ts() - ServerTime::LocalNow()) < century;
        isTime ? serverTime.SetCurrentTime(event.ts()) : event.set_ts(serverTime.Now());
        EventType type = classify(event);
        if (type == EventType::IgnoreOnPause && paused) return;
        if (type == EventType::HeartBeat) heartBeat.Receive(event, serverTime);
        if (type == EventType::SelfExit) {
            letGo = true;
            isRemoved = event.banishreason() != qwcommonpb::BR_PingTimeout;
        }
        if (readAhead) readAhead(event);
        std::lock_guard guard(lock);
        received.push_back(std::move(event));
    }
    /// Puts what was received behind what still waits.
    void Collect() {
        std::lock_guard guard(lock);
        std::ranges::move(received, std::back_inserter(waiting));
        received.clear();
    }
    void Drop() {
        Collect();
        waiting.clear();
        statuses.clear();
    }

    RequestStream<qwpb::ReqEnter> stream;
    qwpb::ReqEnter request;
    HeartBeat heartBeat;
    /// When the last frame looked for silence.
    double watched = std::numeric_limits<double>::infinity();
    OnStatus onStatus;
    bool open = false;
    bool ended = false;
    /// It was silent for too long, and its owner knows.
    bool isLost = false;
    /// Events were left out: only another entry tells how things are.
    bool hasGap = false;
    const engine::Channel* channel = nullptr;
    /// The server has said that the user is out.
    std::atomic<bool> letGo = false;
    /// Not for silence: then nobody may come back by himself.
    std::atomic<bool> isRemoved = false;
    std::atomic<bool> paused = false;
    std::deque<RpcStatus> statuses;
    std::deque<DivisionEvent> waiting;
    std::mutex lock;
    /// Under the lock.
    std::vector<DivisionEvent> received;
};

StreamDispatcherBase::StreamDispatcherBase(const HeartBeat::Times& times, Classify classify,
                                           ReadAhead readAhead)
    : times_(times), classify_(classify), readAhead_(readAhead) {}

StreamDispatcherBase::EventType StreamDispatcherBase::GetEventType(const DivisionEvent& event) {
    switch (event.eventtype()) {
        case qwpb::ET_HeartBeat: return EventType::HeartBeat;
        case qwpb::ET_RoomInfo: return EventType::RoomInfo;
        case qwpb::ET_Self_Exit: return EventType::SelfExit;
        default:
            return EventKinds::IsTransient(event.eventtype()) && !IsAboutSpeakers(event)
                       ? EventType::IgnoreOnPause
                       : EventType::Etc;
    }
}

double RoomElapsed() { return rooms->elapsed; }
float StreamDispatcherBase::roomElapsed() { return float(rooms->elapsed); }
void StreamDispatcherBase::SetRoomElapsed(float seconds) { rooms->elapsed = seconds; }
int StreamDispatcherBase::streamCount() { return rooms->streams; }

// --- The stream ------------------------------------------------------------------------------------

void StreamDispatcherBase::BeginEntry(OnStatus onStatus) {
    EndEntry();
    if (session_ && !session_->open) EndStream();
    onEntry_ = std::move(onStatus);
    engine::After(entry_, mostEntrySeconds, [this] { GiveUpEntry(); });
}

/// Some servers take a connection and never say a word.
void StreamDispatcherBase::GiveUpEntry() {
    entry_.Restart();
    RpcStatus late{RpcStatus::DeadlineExceeded, "", {}};
    if (onEntry_) return FailEntry(late);
    if (!session_ || session_->open || session_->ended) return;
    auto failed = std::exchange(session_->onStatus, nullptr);
    EndStream();
    if (failed) failed(late);
}

void StreamDispatcherBase::EndEntry() {
    entry_.Restart();
    TellCancelled(std::exchange(onEntry_, nullptr));
}

void StreamDispatcherBase::FailEntry(const RpcStatus& status) {
    auto failed = std::exchange(onEntry_, nullptr);
    if (failed) failed(status);
}

void StreamDispatcherBase::EnterStream(const qwpb::ReqEnter& request) {
    EndStream();
    ++rooms->streams;
    engine::Ref<StreamDispatcherBase> self(this);
    auto session = std::make_shared<Session>(times_, [self](const std::string& id, int value) {
        if (self) self->SendLog(id, value);
    });
    session->onStatus = std::exchange(onEntry_, nullptr);
    session->request = request;
    session->paused = paused_;
    session_ = session;

    // The stream keeps its listener until it ends, and the session keeps the stream.
    std::weak_ptr<Session> weak = session;
    ResponseListener<DivisionEvent> listener;
    listener.received = [weak, classify = classify_, readAhead = readAhead_,
                         serverTime = serverTime_](DivisionEvent event) {
        if (auto current = weak.lock()) {
            current->Receive(std::move(event), classify, readAhead, *serverTime);
        }
    };
    listener.opened = [self, weak] {
        auto current = weak.lock();
        if (self && current && self->session_ == current) self->Opened(*current);
    };
    listener.ended = [self, weak](const RpcStatus& status) {
        auto current = weak.lock();
        if (self && current && self->session_ == current) self->Ended(*current, status);
    };
    try {
        session->channel = &RoomChannel();
        session->stream = ServiceClient(RoomChannel())
                              .Open(QCommon::Enter, std::move(listener), Account::metadata());
    } catch (const std::invalid_argument& error) {
        // A token or region that can't be sent as a header.
        engine::Post([ended = listener.ended, text = std::string(error.what())] {
            ended({RpcStatus::InvalidArgument, text, {}});
        });
    }
}

void StreamDispatcherBase::Opened(Session& session) {
    session.open = true;
    session.heartBeat.ResetPong();
    session.stream.Write(session.request);
    if (session.onStatus) session.onStatus({});
}

void StreamDispatcherBase::Ended(Session& session, const RpcStatus& status) {
    session.ended = true;
    session.heartBeat.StopPing();
    session.heartBeat.StopPong();
    // The connection is dying, and whoever enters again right now would still meet it. After a silence there may be
    // a new one already.
    if (status.code == RpcStatus::Unavailable && !session.isLost) RoomChannel().Close();
    if (session.open) {
        // Who was let go hears why, and who has lost the line may be on the way back: a second reason would end that.
        if (session.letGo || session.isLost) return;
        // Without a word the user would stand in a room where nothing happens any more.
        RpcStatus hungUp{RpcStatus::Unknown, "EOF", {}};
        session.statuses.push_back(status.Success() ? hungUp : status);
        return;
    }
    // Nobody may wait without end for an entry, so a server that just hangs up has failed it.
    RpcStatus refusal = status;
    if (status.Success()) refusal = {RpcStatus::Unavailable, "the server ended the entry", {}};
    if (session.onStatus) session.onStatus(refusal);
}

bool StreamDispatcherBase::IsStreamOpen() const {
    return session_ && session_->open && !session_->ended && !session_->isLost;
}

bool StreamDispatcherBase::IsInRoom() const { return IsStreamOpen() && !session_->letGo; }
bool StreamDispatcherBase::IsLeaving() { return !rooms->leaving.Done(); }
void StreamDispatcherBase::SetLeaving(engine::RoutineHandle leaving) {
    rooms->leaving = std::move(leaving);
}

void StreamDispatcherBase::EndStream() {
    auto session = std::exchange(session_, nullptr);
    if (!session) return;
    session->stream.CloseWrites();
    session->stream.Cancel();
    if (!session->open && !session->ended) TellCancelled(session->onStatus);
    // It may be running right now, and must not end on the reading thread.
    engine::Post([session] { session->onStatus = nullptr; });
}

void StreamDispatcherBase::Dispose() {
    EndEntry();
    EndStream();
    // Nobody who told of a pause tells of its end any more.
    paused_ = false;
    roomCreated_ = std::numeric_limits<double>::quiet_NaN();
    rooms->elapsed = noRoom;
    for (const auto& event : events) event->Close();
}

void StreamDispatcherBase::OnDestroy() {
    Dispose();
    events.clear();
    channels_.clear();
    channelsOf_.clear();
}

// --- The frame -------------------------------------------------------------------------------------

void StreamDispatcherBase::DispatchFrame() {
    auto session = session_;
    double began = engine::Time::Real();
    if (session && session->open) Drain(*session);
    UpdateElapsed();
    if (!session || session != session_) return;
    // In a frame that takes so long nothing is asked, so nothing can be answered.
    constexpr double longFrame = 2;
    double unwatched = began - std::exchange(session->watched, began);
    if (unwatched > longFrame) session->heartBeat.ExtendTimeout();
    if (session->heartBeat.CheckOnPlay(engine::Time::Real() - began) && session->onStatus) {
        session->isLost = true;
        session->onStatus(NetworkErrorCodes::StatusStreamExpiredPlay());
    }
    // From the beginning on: some servers say nothing, not even that they listen, before they have something to
    // answer.
    if (session == session_ && !session->ended && session->heartBeat.TakePing()) {
        session->stream.Write(Requests::Ping());
    }
}

void StreamDispatcherBase::Drain(Session& session) {
    while (session_.get() == &session && !session.statuses.empty()) {
        RpcStatus status = std::move(session.statuses.front());
        session.statuses.pop_front();
        if (session.onStatus) session.onStatus(status);
    }
    session.Collect();
    if (session.waiting.empty()) return;
    FindChannels();
    // A listener may leave the room or enter another one.
    while (session_.get() == &session && !session.waiting.empty()) {
        DivisionEvent event = std::move(session.waiting.front());
        session.waiting.pop_front();
        Dispatch(session, event);
    }
}

void StreamDispatcherBase::Dispatch(Session& session, const DivisionEvent& event) {
    // Whoever speaks again is there after all, unless the user is on the way back by another line.
    bool isOnWayBack = onEntry_ || session.channel != &RoomChannel();
    if (session.isLost && !session.hasGap && !isOnWayBack) {
        session.isLost = false;
        session.heartBeat.ResetPong();
    }
    EventType type = classify_(event);
    if (type == EventType::HeartBeat) return session.heartBeat.Process(event);
    session.heartBeat.ExtendTimeout();
    if (IsUnwelcome(event)) return Refuse(event);
    if (type == EventType::RoomInfo) {
        for (const auto& channel : events) channel->Open();
        if (event.has_room()) roomCreated_ = event.room().createdt();
        KnownServers::Learn(event.room().address());
    }
    if (event.has_portal()) KnownServers::Learn(event.portal().serveraddress());
    if (event.has_inviteinfo()) KnownServers::Learn(event.inviteinfo().toserveraddr());
    Offer(event);
    if (type == EventType::SelfExit) session.heartBeat.StopPong();
}

void StreamDispatcherBase::Offer(const DivisionEvent& event) {
    auto kind = static_cast<size_t>(event.eventtype());
    if (kind >= channels_.size()) return;
    for (const auto& channel : channels_[kind]) {
        if (channel->Raise(event)) return;
    }
}

void StreamDispatcherBase::FindChannels() {
    if (channelsOf_ == events) return;
    channelsOf_ = events;
    channels_.assign(qwpb::EventType_ARRAYSIZE, {});
    for (const auto& channel : events) {
        for (qwpb::EventType kind : channel->Types()) channels_.at(kind).push_back(channel.ToRef());
    }
}

void StreamDispatcherBase::UpdateElapsed() const {
    if (std::isnan(roomCreated_)) return;
    rooms->elapsed = serverTime_->Now() - roomCreated_;
}

void StreamDispatcherBase::SetApplicationPause(bool paused) {
    paused_ = paused;
    if (!session_) return;
    session_->paused = paused;
    if (paused || session_->isRemoved || !session_->heartBeat.CheckOnPause()) return;
    session_->heartBeat.StopPong();
    session_->Drop();
    session_->isLost = session_->hasGap = true;
    session_->statuses.push_back(NetworkErrorCodes::StatusStreamExpiredPause());
}

}  // namespace VezeZurozu::Net
