#pragma once

#include <map>
#include <span>
#include <string>

#include "engine/base/Event.h"
#include "engine/base/Math.h"
#include "engine/scene/DataAsset.h"
#include "module/app/world-protocol/Forward.h"

namespace VezeZurozu::Net {

/// A channel of room events: it knows its kinds, reads what they carry and tells its listeners. A
/// dispatcher lists its channels; features subscribe to them and never read the stream. Main thread.
class StreamEvent : public engine::DataAsset {
public:
    /// The kinds that it takes, always the same ones.
    virtual std::span<const qwpb::EventType> Types() const = 0;
    /// A room has told about itself. May come again without a `Close` between.
    virtual void Open() {}
    /// Forgets its listeners and all it holds of the room.
    virtual void Close() = 0;

    /// Whether it takes the event. One that came without its message is taken, and nobody is told.
    virtual bool Raise(const qwpb::DivisionEvent& event);

    static engine::Vector3 ToVector3(const qwpb::Vector& vector);
    /// Facing so, in degrees about the vertical axis.
    static engine::Vector3 ToVector3(float angle) { return {0, angle, 0}; }
    static qwpb::Vector FromVector3(const engine::Vector3& vector);

protected:
    /// Reads an event of one of its kinds and tells who listens.
    virtual void Take(const qwpb::DivisionEvent& event) = 0;
    /// For channels that read a missing message as an empty one.
    virtual bool TakesEmpty() const { return false; }
};

/// A channel with listeners for everybody's events and for those of one user. `Args` are what it tells;
/// larger ones as const references.
template <typename... Args>
class StreamEventHandler : public StreamEvent {
public:
    /// Hears of everybody.
    engine::Event<Args...> handler;
    /// Hears of that user only: `chat[account].Add(owner, …)`.
    engine::Event<Args...>& operator[](const std::string& sender) { return senders_[sender]; }

    void Close() override {
        handler.Clear();
        senders_.clear();
    }

protected:
    /// Everybody's listeners first, then the sender's.
    void Tell(const std::string& sender, Args... args) const {
        handler.Raise(args...);
        TellOnly(sender, args...);
    }
    void TellOnly(const std::string& sender, Args... args) const {
        auto found = senders_.find(sender);
        if (found != senders_.end()) found->second.Raise(args...);
    }

private:
    std::map<std::string, engine::Event<Args...>> senders_;
};

}  // namespace VezeZurozu::Net
