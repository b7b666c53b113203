/*
 * Gives the party's calls their bodies. PartyCalls.inc is read twice: within the class it yields
 * declarations, and here, under another PLAIN, the definitions. The two streams are opened by
 * hand.
 */
#include "module/app/world-network/rpc/PartyRpcManager.h"

#include "engine/base/Key.h"
#include "engine/base/Type.h"
#include "module/QUVELO.Common/base/Debug.h"
#include "module/app/world-protocol/qw.pb.h"

ENGINE_TYPE(VezeZurozu::Net::Party::RpcManager, "VezeZurozu.Net.Party.RpcManager")

namespace VezeZurozu::Net::Party {

namespace {
const engine::HeldKey settings("VezeZurozu.Net.Party.RpcManager.settings");
}  // namespace

RpcManager::RpcManager() : RpcManagerBase("party", settings.Text()) {}

RequestStream<qwpb::ReqMove> RpcManager::Move(StreamEnded ended) {
    return Open(QCommon::Move, std::move(ended));
}
RequestStream<qwpb::ReqVoice> RpcManager::Voice(StreamEnded ended) {
    return Open(QCommon::Voice, std::move(ended));
}

// The last arguments are pasted as statements that fill q, so an entry may use its own parameter
// names there, and commas within them do no harm. Request and response types come from the call
// itself.
#define PLAIN(name, service, call, arguments, ...)                                \
    UnaryResult<decltype(::service::call)::Response> RpcManager::name arguments { \
        decltype(::service::call)::Request q;                                     \
        __VA_ARGS__;                                                              \
        return Call(::service::call, q);                                          \
    }
#include "module/app/world-network/rpc/PartyCalls.inc"

}  // namespace VezeZurozu::Net::Party
