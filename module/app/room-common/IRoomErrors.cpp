/*
 * Passes failed calls and requests to the room's error feature and finds the names shown for
 * users.
 */
#include "module/app/room-common/IRoomErrors.h"

#include "module/QUVELO.Common/text/WorldLocalization.h"
#include "module/app/room-common/RoomController.h"
#include "module/app/world-network/connection/CallFailure.h"
#include "module/app/world-network/errors/NetworkErrorsBase.h"

namespace VezeZurozu::Net {

OnCallFailed OnRpcException(std::string user) {
    // The feature is looked up when the call fails, not when the handler is made, since the room
    // may have changed or closed meanwhile. If none is found, the failure is dropped.
    return [user = std::move(user)](const engine::RpcStatus& status, const std::string& rpc) {
        if (auto* errors = RoomController::Find<IRoomErrors>()) {
            errors->OnRpcException(status, rpc, user);
        }
    };
}

void OnRequestFailed(const QuveloServiceRequestBase& request, const std::string& user) {
    OnRpcException(user)(CallFailure(request), "");
}

std::string GetUserName(const std::string& userId) {
    auto* names = RoomController::Find<NetworkErrorsBase::IHandlers>();
    if (!names) return MasterData::WorldLocalization::Get("QW_DefaultName");
    return names->GetUserName(userId, true, 14);
}

}  // namespace VezeZurozu::Net
