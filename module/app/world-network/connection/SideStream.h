#pragma once

#include "module/app/world-network/connection/StreamDispatcherBase.h"
#include "module/app/world-protocol/ServiceClient.h"

namespace VezeZurozu::Net {

/// A stream of requests beside a room's own, for movement or voice. Main thread.
template <typename Request>
class SideStream {
public:
    /// Keeps the present stream while it is alive and of the same room; `open` gives a new one. True for the
    /// first call in a room.
    template <typename Source>
    bool Open(const Source& open) {
        bool newRoom = std::exchange(room_, StreamDispatcherBase::streamCount()) !=
                       StreamDispatcherBase::streamCount();
        if (newRoom || !alive_) {
            Close();
            stream_ = open();
            alive_ = bool(stream_);
        }
        return newRoom;
    }
    void Close() {
        stream_.CloseWrites();
        stream_ = {};
        alive_ = false;
    }
    /// Never waits. Nothing is sent while it is closed.
    void Write(const Request& request) {
        if (alive_) alive_ = stream_.Write(request);
    }
    /// On a slow connection the oldest of these are dropped.
    void WriteFleeting(const Request& request) {
        if (alive_) alive_ = stream_.WriteFleeting(request);
    }
    explicit operator bool() const { return alive_; }

private:
    RequestStream<Request> stream_;
    bool alive_ = false;
    int room_ = -1;
};

}  // namespace VezeZurozu::Net
