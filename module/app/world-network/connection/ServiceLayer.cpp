/*
 * Connects the functions of `ServiceLayer` to the service's real requests and to the user's
 * session. The plain ones read their value anew at each call, so they follow a change of user.
 * Those that ask the service go through `AnswerOf`, which turns a finished request into an answer
 * holding just the part that the connection needs.
 */
#include "module/app/world-network/connection/ServiceLayer.h"

#include "engine/base/Record.h"
#include "engine/rpc/Rpc.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.API/QuveloRuntimeSettings.h"
#include "module/QUVELO.API/WorldRoutes.h"
#include "module/QUVELO.API/catalogue/QuveloContentVersions.h"
#include "module/QUVELO.API/session/FollowRequests.h"
#include "module/QUVELO.API/session/QuveloUserInfo.h"

namespace VezeZurozu::Net {

/// The service's answer about a game server.
struct ServerInfo {
    std::string address;
};

}  // namespace VezeZurozu::Net

ENGINE_RECORD(VezeZurozu::Net::ServerInfo, address)

namespace VezeZurozu::Net {

namespace Service = Quvelo::Services::QuveloServiceManager;

namespace {

engine::Global<ServiceLayer> serviceLayer;

/// What `read` makes of the answer's record.
template <typename Record, typename Read>
auto AnswerOf(const QuveloServiceRequest<Record>& request, Read read) {
    using Value = std::invoke_result_t<Read, const Record&>;
    // The promise is captured by the listener, so it can be fulfilled after this function has
    // returned.
    engine::Promise<Value> promise;
    request.Then(engine::Always(), [promise, read](const QuveloServiceRequest<Record>& answered) {
        // A request that succeeded without a record counts as failed too, so `read` always gets a
        // real one.
        auto value = answered.isSuccess() ? answered.Value() : nullptr;
        if (value) return promise.Give(read(*value));
        promise.Give(engine::Error{answered.ErrorCode(), engine::RpcStatus::Unknown});
    });
    return promise.Answer();
}

ServiceLayer::Texts IdsOf(const std::vector<QuveloFollowUser>& users) {
    ServiceLayer::Texts ids;
    for (const QuveloFollowUser& user : users) ids.push_back(user.userId);
    return ids;
}

std::vector<BlockedUser> BlockedOf(const QuveloBlockUsers& answer) {
    std::vector<BlockedUser> users;
    for (const QuveloFollowUser& user : answer.blockingList) {
        // Not everybody has an official account; without one the badge is "".
        auto account = user.OfficialAccountInfo();
        users.push_back({user.userId, user.name, user.profilePic, account ? account->Badge() : ""});
    }
    return users;
}

// Awaits the request whose document `worldCatalogue` reads, so that one is asked after this has
// ended.
engine::Routine LoadWorldCatalogue() { co_await QuveloContentVersions::WorldRequest(); }

}  // namespace

ServiceLayer& ServiceLayer::Now() { return *serviceLayer; }

// Sets every function to its real source. They are plain members, so one can be replaced without
// touching the others.
ServiceLayer::ServiceLayer()
    : userId([] { return QuveloUserInfo::Instance().userId; }),
      authToken(QuveloRuntimeSettings::AuthToken),
      isLoggedIn([] { return QuveloUserInfo::Instance().IsLoggedIn(); }),
      worldCatalogue([] { return QuveloContentVersions::WorldRequest().Document(); }),
      loadWorldCatalogue(LoadWorldCatalogue),
      worldAPIHost([] { return QuveloRuntimeSettings::Active().worldAPIHost; }),
      getServer([](const std::string& region, const std::string& type) {
          // An empty region isn't passed on: the other overload leaves the choice to the service.
          auto request = region.empty() ? Service::GetServer<ServerInfo>(type)
                                        : Service::GetServer<ServerInfo>(region, type);
          return AnswerOf(request, [](const ServerInfo& server) { return server.address; });
      }),
      findMyBlockingList([] { return AnswerOf(Service::FindMyBlockingList(), BlockedOf); }),
      getFollowingList([] {
          return AnswerOf(Service::GetFollowingList(),
                          [](const QuveloFollow& follow) { return IdsOf(follow.followingUsers); });
      }) {}

}  // namespace VezeZurozu::Net
