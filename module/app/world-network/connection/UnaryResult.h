#pragma once

#include <functional>
#include <string>

#include "module/app/world-network/connection/CallFailure.h"
#include "module/app/world-protocol/ServiceClient.h"

namespace VezeZurozu::Net {

/// Hears why a call failed, and the call's label for reports.
using OnCallFailed = std::function<void(const engine::RpcStatus& status, const std::string& label)>;

/// A call under way to a game server. The reply may be ignored.
template <typename Response>
class UnaryResult {
public:
    explicit UnaryResult(engine::Answer<engine::RpcReply> reply, std::string label = {})
        : answer_(std::move(reply)), label_(std::move(label)) {}

    /// One of the two is called, in a later frame; neither once the owner is gone. Both may be empty.
    void Then(const engine::Tracked& owner, std::function<void(const Response&)> onResponse,
              OnCallFailed onError = {}) const {
        answer_.Then(owner, [onResponse = std::move(onResponse), onError = std::move(onError),
                             label = label_](const engine::Result<Response>& response) {
            if (response && onResponse) onResponse(*response);
            if (!response && onError) {
                onError(CallFailure(response.Error()), label);
            }
        });
    }

    /// What `co_await` uses; gives an `engine::Result` whose error has the status's code and detail.
    bool Waiting() const { return answer_.Waiting(); }
    engine::Result<Response> Take() const { return answer_.Take(); }

private:
    ServiceAnswer<Response> answer_;
    std::string label_;
};

}  // namespace VezeZurozu::Net
