/*
 * Turns registered handlers into what an `engine::RpcServer` runs for its calls. `On` wraps an
 * answer that works on messages into one that works on bytes and stores it by path. `Begin` looks
 * the path up and lets the entry hook itself onto the call, so that a request arriving later is
 * decoded, answered, encoded and finished there.
 */
#include "module/app/world-protocol/ServiceServer.h"

#include "module/app/world-protocol/qw.pb.h"

using engine::RpcStatus;
using engine::ServerCall;

namespace {

RpcStatus StatusOf(const engine::Error& error) {
    if (error.text.empty() && error.code == 0) return {};
    // An error with a text but code 0 or less becomes Unknown and keeps its text.
    return {error.code > 0 ? error.code : RpcStatus::Unknown, error.text, {}};
}

}  // namespace

void ServiceServer::On(const std::string& path, const Wire::Message& request,
                       const Wire::Message& response, Answer answer) {
    // The two prototypes are held by reference, so they must outlive the table, as default
    // instances do.
    auto reply = [&request, &response, answer = std::move(answer)](const std::string& bytes,
                                                                   ServerCall& call) -> RpcStatus {
        std::unique_ptr<Wire::Message> asked(request.New());
        std::unique_ptr<Wire::Message> answered(response.New());
        if (!Wire::Decode(bytes, *asked)) {
            return {RpcStatus::Internal, "the request can't be read", {}};
        }
        RpcStatus status = StatusOf(answer(*asked, *answered, call.Headers()));
        // After an error only the status goes out, even if the response was partly filled.
        if (status.Success()) call.Send(Wire::Encode(*answered));
        return status;
    };
    handlers_[path] = [reply = std::move(reply)](const std::shared_ptr<ServerCall>& call) {
        std::weak_ptr<ServerCall> weak = call;
        // The call itself holds this closure; a shared pointer in it would keep the call alive for
        // good.
        call->received = [weak, reply](const std::string& bytes) {
            if (auto served = weak.lock()) served->Finish(reply(bytes, *served));
        };
        // Only the first end counts: this one when no request came.
        call->closed = [weak] {
            if (auto served = weak.lock()) served->Finish({RpcStatus::Internal, "no request", {}});
        };
    };
}

engine::RpcServer::Begin ServiceServer::Begin() const {
    return [this](const std::shared_ptr<ServerCall>& call) {
        auto handler = handlers_.find(call->Method());
        if (handler == handlers_.end()) return call->Finish({RpcStatus::Unimplemented, "", {}});
        handler->second(call);
    };
}
