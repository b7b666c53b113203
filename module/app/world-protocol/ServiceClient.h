#pragma once

#include <type_traits>

#include "engine/rpc/Channel.h"
#include "module/app/world-protocol/Services.h"
#include "module/app/world-protocol/Wire.h"

/// Reads the message of a successful reply; otherwise the error's code is not 0.
engine::Error ReadReply(const engine::Result<engine::RpcReply>& reply, Wire::Message& response);

/// Our end of an open stream. Any thread may write.
template <typename Request>
class RequestStream {
public:
    RequestStream() = default;
    explicit RequestStream(std::shared_ptr<engine::RpcStream> stream)
        : stream_(std::move(stream)) {}

    /// False without a stream or once it has ended.
    bool Write(const Request& request) { return stream_ && stream_->Write(Wire::Encode(request)); }
    /// The same, and on a slow connection the oldest of these may be dropped.
    bool WriteFleeting(const Request& request) {
        return stream_ && stream_->WriteFleeting(Wire::Encode(request));
    }
    void CloseWrites() {
        if (stream_) stream_->CloseWrites();
    }
    void Cancel() {
        if (stream_) stream_->Cancel();
    }
    explicit operator bool() const { return stream_ != nullptr; }

private:
    std::shared_ptr<engine::RpcStream> stream_;
};

/// Hears on the main thread that a stream has ended, unless it was cancelled here.
using StreamEnded = std::function<void(const engine::RpcStatus&)>;

template <typename Response>
struct ResponseListener {
    /// On the reading thread.
    std::function<void(Response)> received;
    /// On the main thread.
    std::function<void()> opened;
    StreamEnded ended;
};

/// The answer to a call, as an `engine::Answer`: a message, or an error with the status's code and its
/// detail, which is the server's own error code. It is read when it is asked for, which keeps a file with
/// a hundred calls quick to compile.
template <typename Response>
class ServiceAnswer {
public:
    explicit ServiceAnswer(engine::Answer<engine::RpcReply> reply) : reply_(std::move(reply)) {}

    void Then(const engine::Tracked& owner,
              std::function<void(const engine::Result<Response>&)> callback) const {
        reply_.Then(
            owner, [callback = std::move(callback)](const engine::Result<engine::RpcReply>& reply) {
                callback(Read(reply));
            });
    }
    void Cancel() const { reply_.Cancel(); }
    bool Ready() const { return reply_.Ready(); }
    /// Only once it is ready.
    engine::Result<Response> Get() const { return Read(reply_.Get()); }

    /// What `co_await` uses.
    bool Waiting() const { return reply_.Waiting(); }
    engine::Result<Response> Take() const { return Get(); }

private:
    static engine::Result<Response> Read(const engine::Result<engine::RpcReply>& reply) {
        Response response;
        engine::Error error = ReadReply(reply, response);
        if (error.code != 0) return error;
        return response;
    }

    engine::Answer<engine::RpcReply> reply_;
};

/// Calls the services over a channel: `client.Call(QWorld::Invite, request, headers)`.
class ServiceClient {
public:
    explicit ServiceClient(engine::Channel& channel) : channel_(channel) {}

    template <typename Request, typename Response>
    ServiceAnswer<Response> Call(const ServiceCall<Request, Response>& call,
                                 const std::type_identity_t<Request>& request,
                                 const engine::RpcHeaders& headers = {}, double deadline = 20) {
        return ServiceAnswer<Response>(
            channel_.Call(call.path, Wire::Encode(request), headers, deadline));
    }

    /// A message that can't be read is left out; the stream goes on.
    template <typename Request, typename Response>
    RequestStream<Request> Open(const ServiceStream<Request, Response>& stream,
                                ResponseListener<Response> listener,
                                const engine::RpcHeaders& headers = {}) {
        auto received = [heard = std::move(listener.received)](const std::string& bytes) {
            auto message = Wire::Decode<Response>(bytes);
            if (message && heard) heard(std::move(*message));
        };
        return RequestStream<Request>(channel_.Open(
            stream.path, {received, std::move(listener.opened), std::move(listener.ended)},
            headers));
    }

private:
    engine::Channel& channel_;
};
