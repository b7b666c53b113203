#pragma once

#include "module/app/room-common/IRoomErrors.h"

namespace VezeZurozu::Net {

/// Nobody knows whether the server has heard it. Else it has refused.
inline bool IsLost(const engine::RpcStatus& status) {
    return status.code != engine::RpcStatus::Unknown &&
           status.code != engine::RpcStatus::FailedPrecondition;
}

/// For what has to arrive and counts once, however often it comes: a lost call is made once more. `send` makes the
/// request, a `UnaryResult`.
template <typename Send, typename Answered = std::nullptr_t>
void AskSurely(const engine::Tracked& owner, Send send, Answered answered = {},
               OnCallFailed failed = OnRpcException()) {
    send().Then(owner, answered,
                [&owner, send, answered, failed = std::move(failed)](
                    const engine::RpcStatus& status, const std::string& label) {
                    if (IsLost(status)) return send().Then(owner, answered, failed);
                    if (failed) failed(status, label);
                });
}

}  // namespace VezeZurozu::Net
