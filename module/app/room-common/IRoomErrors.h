#pragma once

#include <string>

#include "module/QUVELO.API/QuveloServiceRequest.h"
#include "module/app/world-network/connection/UnaryResult.h"

namespace VezeZurozu::Net {

/// The room's feature that says what went wrong: by the error's code it shows a toast or popup, comes back or leaves.
class IRoomErrors {
public:
    virtual ~IRoomErrors() = default;
    /// The label of the failed call, and the user that it was about.
    virtual void OnRpcException(const engine::RpcStatus& status, const std::string& rpc,
                                const std::string& user) = 0;
    /// In words that fit what the user wanted, where the code has none of its own.
    virtual void OnRefused(const engine::RpcStatus& status, const std::string& rpc,
                           const std::string& /*text*/) {
        OnRpcException(status, rpc, {});
    }
};

/// The end of every request that has nothing better.
OnCallFailed OnRpcException(std::string user = {});
/// The same for a request to the service that has failed: its error code is looked up as a game server's.
void OnRequestFailed(const QuveloServiceRequestBase& request, const std::string& user = {});
/// As it is shown, cut to 14; a stranger and an empty name have the usual one.
std::string GetUserName(const std::string& userId);

}  // namespace VezeZurozu::Net
