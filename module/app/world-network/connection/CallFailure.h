#pragma once

#include "engine/rpc/Rpc.h"
#include "module/QUVELO.API/QuveloServiceRequest.h"

namespace VezeZurozu::Net {

// What has failed elsewhere, told as a call of a game server tells it: one table of errors reads them all.

inline engine::RpcStatus CallFailure(const engine::Error& error) {
    if (error.IsCancelled()) return {engine::RpcStatus::Cancelled, "", {}};
    return {error.code > 0 ? error.code : engine::RpcStatus::Unknown, error.text, {}};
}
inline engine::RpcStatus CallFailure(const QuveloServiceRequestBase& request) {
    return {engine::RpcStatus::Unknown, request.ErrorCode(), {}};
}

/// Nobody knows whether the server has heard the call. Else it has refused.
inline bool IsLost(const engine::RpcStatus& status) {
    return status.code != engine::RpcStatus::Unknown &&
           status.code != engine::RpcStatus::FailedPrecondition;
}

}  // namespace VezeZurozu::Net
