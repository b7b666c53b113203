/*
 * Holds the steps that come before an entry: completing the visitor, checking an address and
 * renewing the login's token.
 */
#include "module/app/world-network/dispatch/Entries.h"

#include "module/QUVELO.API/QuveloService.h"
#include "module/app/world-network/connection/Account.h"
#include "module/app/world-network/connection/ServiceLayer.h"

namespace VezeZurozu::Net {

RoomVisitor WithAgent(RoomVisitor visitor) {
    visitor.userAgent = QuveloService::UserAgent();
    return visitor;
}

engine::RoutineOf<bool> MayGoTo(std::string address, std::string serverType) {
    if (KnownServers::Knows(address)) co_return true;
    // The service's answer may name a different server. The address is then still unknown and the
    // result is false, as it is when the lookup fails.
    auto server = co_await ServiceLayer::Now().getServer("", serverType);
    if (server) KnownServers::Learn(*server);
    co_return KnownServers::Knows(address);
}

engine::RoutineOf<engine::Result<>> TakeToken(RpcManagerBase* manager) {
    // A guest who has signed up may have another id, and the shell renews the login at any time.
    const std::string user = ServiceLayer::Now().userId();
    // Comes before the new tokens are set, so that nothing of the former user is mixed with them.
    if (!user.empty() && !Account::IsMe(user)) Account::Reset();
    Account::SetQuveloToken(ServiceLayer::Now().authToken());
    engine::Result<> token = co_await manager->UpdateServerToken();
    // Only a timeout is tried again, and only once; the second result stands.
    if (!token && token.Error().code == engine::RpcStatus::DeadlineExceeded)
        token = co_await manager->UpdateServerToken();
    co_return token;
}

}  // namespace VezeZurozu::Net
