#pragma once

#include "engine/base/Time.h"
#include "engine/scene/Waits.h"
#include "module/app/world-network/connection/StreamDispatcherBase.h"
#include "module/app/world-protocol/ServiceClient.h"

namespace VezeZurozu::Net {

/// A stream of requests beside a room's own, for movement or voice. When it ends and the room goes on, it is
/// opened anew, at most once a second. Main thread.
template <typename Request>
class SideStream {
public:
    /// Gives a new stream that tells its end.
    using Source = std::function<RequestStream<Request>(StreamEnded ended)>;

    /// Keeps the present stream while it is alive and of the same room. After one that was opened anew comes
    /// `onReopened`: what was written last may be lost. True for the first call in a room.
    bool Open(Source source, std::function<void()> onReopened = {}) {
        bool newRoom = std::exchange(room_, StreamDispatcherBase::streamCount()) !=
                       StreamDispatcherBase::streamCount();
        if (!newRoom && alive_) return false;
        Close();
        source_ = std::move(source);
        onReopened_ = std::move(onReopened);
        Begin();
        return newRoom;
    }
    void Close() {
        life_.Restart();
        stream_.CloseWrites();
        stream_ = {};
        source_ = nullptr;
        alive_ = false;
    }
    /// Never waits. Nothing is sent while it is closed.
    void Write(const Request& request) {
        if (alive_) stream_.Write(request);
    }
    /// On a slow connection the oldest of these are dropped.
    void WriteFleeting(const Request& request) {
        if (alive_) stream_.WriteFleeting(request);
    }
    /// Open, also while the next stream is waited for.
    explicit operator bool() const { return source_ != nullptr; }

private:
    void Begin() {
        began_ = engine::Time::Real();
        stream_ = source_(
            [this, life = engine::Ref<const engine::Tracked>(life_)](const engine::RpcStatus&) {
                if (life) OnEnded();
            });
        alive_ = bool(stream_);
    }
    void OnEnded() {
        alive_ = false;
        engine::After(life_, std::max(0.0, began_ + 1 - engine::Time::Real()), [this] {
            Begin();
            if (alive_ && onReopened_) onReopened_();
        });
    }

    Source source_;
    std::function<void()> onReopened_;
    RequestStream<Request> stream_;
    /// Of the stream, and of the wait for the next one.
    engine::Scope life_;
    double began_ = 0;
    bool alive_ = false;
    int room_ = -1;
};

}  // namespace VezeZurozu::Net
