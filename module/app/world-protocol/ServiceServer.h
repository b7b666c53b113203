#pragma once

#include <functional>
#include <map>
#include <string>

#include "engine/base/Answer.h"
#include "engine/rpc/Server.h"
#include "module/app/world-protocol/Services.h"
#include "module/app/world-protocol/Wire.h"

/// The server's end of a stream. Any thread may send.
template <typename Response>
class ResponseStream {
public:
    explicit ResponseStream(std::shared_ptr<engine::ServerCall> call) : call_(std::move(call)) {}

    void Send(const Response& response) const { call_->Send(Wire::Encode(response)); }
    void Finish(engine::RpcStatus status = {}) const { call_->Finish(std::move(status)); }
    const engine::RpcHeaders& Headers() const { return call_->Headers(); }
    friend bool operator==(const ResponseStream&, const ResponseStream&) = default;

private:
    std::shared_ptr<engine::ServerCall> call_;
};

/// All on the server's threads.
template <typename Request>
struct RequestListener {
    std::function<void(Request)> received;
    /// The client has sent its last request.
    std::function<void()> closed;
    std::function<void()> ended;
};

/// Answers calls of the services, for worlds of one player and for tests. What has no handler is answered
/// with "unimplemented" before a request is read. Handlers run on the server's threads.
class ServiceServer {
public:
    template <typename Request, typename Response>
    using Handler =
        std::function<engine::Result<Response>(const Request&, const engine::RpcHeaders&)>;
    /// The error's text and code are what the client gets as detail and status.
    template <typename Request, typename Response>
    void On(const ServiceCall<Request, Response>& call,
            std::type_identity_t<Handler<Request, Response>> handler) {
        auto answer = [handler = std::move(handler)](const Wire::Message& request,
                                                     Wire::Message& response,
                                                     const engine::RpcHeaders& headers) {
            auto result = handler(static_cast<const Request&>(request), headers);
            if (result) static_cast<Response&>(response) = *std::move(result);
            return result.Error();
        };
        On(call.path, Request::default_instance(), Response::default_instance(), std::move(answer));
    }
    template <typename Request, typename Response>
    void On(const ServiceStream<Request, Response>& stream,
            std::type_identity_t<std::function<RequestListener<Request>(ResponseStream<Response>)>>
                begin) {
        handlers_[stream.path] = [begin =
                                      std::move(begin)](std::shared_ptr<engine::ServerCall> call) {
            RequestListener<Request> listener = begin(ResponseStream<Response>(call));
            call->closed = std::move(listener.closed);
            call->ended = std::move(listener.ended);
            call->received = [received = std::move(listener.received)](const std::string& bytes) {
                auto request = Wire::Decode<Request>(bytes);
                if (request && received) received(std::move(*request));
            };
        };
    }

    /// Any call by its path; the messages tell the types. An empty error text and code mean success.
    using Answer = std::function<engine::Error(
        const Wire::Message& request, Wire::Message& response, const engine::RpcHeaders& headers)>;
    void On(const std::string& path, const Wire::Message& request, const Wire::Message& response,
            Answer answer);

    /// For an `engine::RpcServer`. All handlers are set before, and this outlives the server.
    engine::RpcServer::Begin Begin() const;

private:
    std::map<std::string, std::function<void(std::shared_ptr<engine::ServerCall>)>> handlers_;
};
