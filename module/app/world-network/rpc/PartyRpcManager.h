#pragma once

#include <string>

#include "module/app/world-network/connection/RpcManagerBase.h"

namespace VezeZurozu::Net::Party {

/// Calls the party's server. The one in use is `Static<RpcManager>::Instance()`; null outside of parties.
class RpcManager : public RpcManagerBase {
public:
    RpcManager();

    /// Ends with the connection.
    RequestStream<qwpb::ReqMove> Move(StreamEnded ended = {});
    RequestStream<qwpb::ReqVoice> Voice(StreamEnded ended = {});

    using Text = const std::string&;
#define PLAIN(name, service, call, arguments, ...) \
    UnaryResult<decltype(::service::call)::Response> name arguments;
#include "module/app/world-network/rpc/PartyCalls.inc"
#undef PLAIN
};

}  // namespace VezeZurozu::Net::Party
