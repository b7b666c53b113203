#pragma once

#include <functional>
#include <memory>
#include <string>

#include "engine/base/Answer.h"
#include "engine/rpc/Rpc.h"

namespace engine {

/// What a call answered: bytes when the status is a success.
struct RpcReply {
    RpcStatus status;
    std::string message;
};

/// Messages both ways. Any thread may write; one ordered queue sends them. A stream ends with `Cancel`,
/// with its channel, or when the server ends it.
class RpcStream {
public:
    struct Listener {
        /// On the reading thread; on the main thread while servers are slow (`Slow`).
        std::function<void(std::string message)> received;
        /// On the main thread: once the server has answered with its headers.
        std::function<void()> opened;
        /// On the main thread, once; never after we cancelled it.
        std::function<void(const RpcStatus&)> ended;
    };

    virtual ~RpcStream() = default;
    /// The bytes are taken in this call. False once the stream has ended.
    virtual bool Write(std::string message) = 0;
    /// For what is worth nothing later, like sound: of more than fifty such messages that wait, the oldest is
    /// dropped.
    virtual bool WriteFleeting(std::string message) { return Write(std::move(message)); }
    /// The server sees the end of our messages after the last one.
    virtual void CloseWrites() = 0;
    virtual void Cancel() = 0;
};

enum class ChannelState : uint8_t { Idle, Connecting, Ready, TransientFailure, Shutdown };

/// One connection to a server, with a pool of its own. Calls go by method name, "/qwpb.QWorld/Enter", with ready bytes.
/// Tests derive one that answers by itself.
class Channel {
public:
    /// The library's whole-number settings by name, "grpc.max_reconnect_backoff_ms" say.
    using Options = std::vector<std::pair<std::string, int>>;
    /// Encrypted: TLS, with a certificate that the device trusts.
    enum class Safety : uint8_t { Plain, Encrypted };
    /// "host:port".
    explicit Channel(std::string address, const Options& options = {},
                     Safety safety = Safety::Plain);
    /// Cancels its calls and streams and never waits.
    virtual ~Channel();

    virtual ChannelState State() const;
    /// Whether it stands within so many seconds.
    virtual Answer<bool> Connect(double deadline);
    /// Always answers with a reply, within so many seconds (infinity: when the server does). Headers with
    /// line breaks or other than ASCII fail the call.
    virtual Answer<RpcReply> Call(std::string method, std::string request,
                                  const RpcHeaders& headers = {}, double deadline = 20);
    virtual std::shared_ptr<RpcStream> Open(std::string method, RpcStream::Listener listener,
                                            const RpcHeaders& headers = {});
    /// Cancels what is under way; later calls and streams end at once with `Cancelled`. Any thread.
    virtual void Close();

protected:
    /// Without a connection.
    Channel() = default;

private:
    struct Line;
    std::shared_ptr<Line> line_;
};

}  // namespace engine
