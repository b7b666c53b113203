/*
 * Builds the account requests whose parameters depend on a run-time choice: the kind of identity,
 * or the push provider for the region.
 */
#include "module/QUVELO.API/session/AccountRequests.h"

#include "module/QUVELO.API/QuveloRuntimeSettings.h"
#include "module/QUVELO.API/session/UserModels.h"

namespace Quvelo::Services::QuveloServiceManager {

namespace {
// Sends the id as "email" or "mobile", whichever fits the type. The service tells the two apart by
// that parameter name.
QuveloServiceRequest<Auth> SendIdentity(const char* request, const std::string& id,
                                        QuveloAuthType type) {
    QuveloRequestInfo info{.request = request};
    if (type == QuveloAuthType::Email) info.parameters.emplace_back("email", id);
    if (type == QuveloAuthType::Contact) info.parameters.emplace_back("mobile", id);
    return Send<Auth>(info);
}
}  // namespace

QuveloServiceRequest<Auth> ChangeUserDetailsRequest(const std::string& changeId,
                                                    QuveloAuthType type) {
    return SendIdentity("ChangeUserDetailsRequest_v2", changeId, type);
}
QuveloServiceRequest<Auth> ForgetPasswordRequest(const std::string& changeId, QuveloAuthType type) {
    return SendIdentity("ForgetPasswordRequest_v2", changeId, type);
}

RequestValue PushProvider() {
    // FCM relies on Google's services, which phones in mainland China commonly lack.
    return QuveloRuntimeSettings::Active().IsChina() ? PUSH_PROVIDER_GETUI : PUSH_PROVIDER_FCM;
}

}  // namespace Quvelo::Services::QuveloServiceManager
