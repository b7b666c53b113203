/*
 * Turns a raw reply into a typed message, or into the error that stopped it.
 */
#include "module/app/world-protocol/ServiceClient.h"

#include "module/app/world-protocol/ForeignMessage.h"

engine::Error ReadReply(const engine::Result<engine::RpcReply>& reply, Wire::Message& response) {
    if (!reply) return reply.Error();
    if (!reply->status.Success()) return {reply->status.detail, reply->status.code};
    if (!Wire::Decode(reply->message, response))
        return {"the answer can't be read", engine::RpcStatus::Internal};
    // Works on the decoded message, so it has to come last.
    CutForeign(response);
    return {};
}
