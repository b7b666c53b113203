#pragma once

#include <functional>
#include <memory>
#include <string>

#include "engine/rpc/Rpc.h"

namespace engine {

/// One call as the server sees it. Its functions may be called from any thread.
class ServerCall {
public:
    virtual ~ServerCall() = default;
    virtual const std::string& Method() const = 0;
    virtual const RpcHeaders& Headers() const = 0;
    /// Ends the call of a client that leaves 64 MB unread.
    virtual void Send(std::string message) = 0;
    /// After what was sent.
    virtual void Finish(RpcStatus status = {}) = 0;

    /// All on the server's threads: each message, the end of the client's messages, and the end of the call.
    std::function<void(std::string message)> received;
    std::function<void()> closed;
    std::function<void()> ended;
};

/// A server for tests and worlds of one player. Its headers go out at once, so that a client's stream is
/// open before the first message.
class RpcServer {
public:
    /// `begin` runs on a thread of the server for each call and sets the call's functions.
    using Begin = std::function<void(std::shared_ptr<ServerCall> call)>;

    /// Port 0 takes a free one. Throws std::runtime_error for a taken one.
    explicit RpcServer(Begin begin, int port = 0);
    ~RpcServer();

    int Port() const;
    std::string Address() const { return "127.0.0.1:" + std::to_string(Port()); }

private:
    struct State;
    std::unique_ptr<State> state_;
};

}  // namespace engine
