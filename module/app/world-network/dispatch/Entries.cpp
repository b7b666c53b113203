#include "module/app/world-network/dispatch/Entries.h"

#include "module/QUVELO.API/QuveloService.h"
#include "module/app/world-network/connection/ServiceLayer.h"

namespace VezeZurozu::Net {

RoomVisitor WithAgent(RoomVisitor visitor) {
    visitor.userAgent = QuveloService::UserAgent();
    return visitor;
}

engine::RoutineOf<engine::Result<>> GoTo(RpcManagerBase& manager, std::string address,
                                         std::string serverType) {
    engine::Ref<const engine::Tracked> alive(manager.Lifetime());
    if (ServerAddress::Parse(address) && !KnownServers::Knows(address) &&
        address != manager.address()) {
        auto server = co_await ServiceLayer::Now().getServer("", serverType);
        if (server) KnownServers::Learn(*server);
        if (!KnownServers::Knows(address)) {
            co_return engine::Error{"unknown server", engine::RpcStatus::Unknown};
        }
        if (!alive) co_return engine::Error{"", engine::RpcStatus::Cancelled};
    }
    auto moved = manager.ChangeAddress(address);
    if (!moved) co_return moved.Error();
    manager.ShutdownOutdated();
    co_return engine::Nothing();
}

}  // namespace VezeZurozu::Net
