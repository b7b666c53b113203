/*
 * Declares the account's requests: sign-up and verification, policies, push and message settings,
 * user properties and counters. Most are constants that pair a typed signature with the names its
 * arguments are sent under; plain names take the arguments in order, while Value{n} picks one by
 * position, counted from 1. Requests that must choose a parameter name at run time are functions
 * instead. User properties come back as loose JSON, and QuveloUserProperty turns them into the
 * type the caller asks for.
 */
#pragma once

#include "module/QUVELO.API/CatalogueRequest.h"
#include "module/QUVELO.API/QuveloServiceManager.h"

// The request constants merely name these types, so declarations are enough here. Code that reads
// an answer's fields needs the full definitions.
class QuveloUserInfo;
struct QuveloAuthModel;
struct QuveloPushAllowedModel;

namespace Quvelo::Services {

// Contact stands for a mobile number: SendIdentity sends the id as "mobile" for it and as "email"
// for Email.
enum class QuveloAuthType : uint8_t { Contact, Email, Social };

/// One property of the signed-in user, as the service keeps it: a text, a bool or a number.
template <typename T>
class QuveloUserProperty {
public:
    // Wraps a request that was already made, normally by GetUserProperty; the constructor sends
    // nothing itself.
    explicit QuveloUserProperty(QuveloServiceRequest<> request) : request_(std::move(request)) {}

    bool Waiting() { return request_.Waiting(); }
    QuveloUserProperty Take() const { return *this; }
    bool isSuccess() const { return request_.isSuccess(); }
    /// Zero or "" when there is none.
    T Value() const {
        // Leaves before the JSON is touched, so a request that failed gives an empty T: "", false
        // or 0.
        if (!isSuccess()) return {};
        const engine::Json& value = request_.Json()["value"];
        // The order of these branches matters. bool also satisfies std::integral, so it has to be
        // tested first or it would be read as a number.
        if constexpr (std::same_as<T, std::string>) {
            return value.AsText();
        } else if constexpr (std::same_as<T, bool>) {
            return value.AsBool();
        } else if constexpr (std::integral<T>) {
            // The cast narrows without complaint, so T must be wide enough for the property: 300
            // read as a uint8_t would give 44.
            return T(value.AsInt());
        } else {
            return T(value.AsDouble());
        }
    }

private:
    QuveloServiceRequest<> request_;
};

}  // namespace Quvelo::Services

/// The account: signing up, codes, settings, properties and counters.
namespace Quvelo::Services::QuveloServiceManager {

// --- Sign-up and verification

using Auth = QuveloAuthModel;
constexpr Request<Auth()> SmsCountryCodeRequest{"SmsCountryCodeRequest"};
// Both arguments are texts, so swapping them still compiles. The country code goes first here, but
// the confirmation below starts with the mobile number.
constexpr Request<Auth(Text, Text)> SmsVerificationRequest{"SmsVerificationRequest",
                                                           {"countryCode", "mobile"}};
constexpr Request<Auth(Text, Text)> SmsConfirmationRequest{"SmsConfirmationRequest",
                                                           {"mobile", "verifyCode"}};
constexpr Request<Auth()> TmpSmsDeleteRequest{"TmpSmsDeleteRequest"};
constexpr Request<Auth()> TmpEmailDeleteRequest{"TmpEmailDeleteRequest"};
// Two arguments fill three parameters: ("555", "pw") sends "555" as both displayName and mobile,
// and "pw" as password.
constexpr Request<Auth(Text, Text)> UserMobileRegisterRequest{
    "UserMobileRegisterRequest",
    {{"displayName", Value{1}}, {"mobile", Value{1}}, {"password", Value{2}}}};
// Works like the mobile sign-up, with the first argument sent as userName and displayName.
constexpr Request<Auth(Text, Text)> UserRegisterRequest{
    "UserRegisterRequest_v2",
    {{"userName", Value{1}}, {"displayName", Value{1}}, {"password", Value{2}}}};
constexpr Request<Auth(Text)> EmailVerificationRequest{"EmailVerificationRequest", {"email"}};
constexpr Request<Auth(Text, Text)> EmailConfirmationRequest{"EmailConfirmationRequest",
                                                             {"email", "verifyCode"}};
constexpr Request<Auth(Text)> PasswordVerificationRequest{"PasswordVerificationRequest",
                                                          {"password"}};
/// By the kind, the id is a mobile number or an e-mail address.
QuveloServiceRequest<Auth> ChangeUserDetailsRequest(const std::string& changeId,
                                                    QuveloAuthType type);
QuveloServiceRequest<Auth> ForgetPasswordRequest(const std::string& changeId, QuveloAuthType type);
constexpr Request<void(Text)> RegisterEmail{"EmailAuthenticationRequest", {"params"}};
constexpr Request<void(Text)> ConfirmEmail{"EmailAuthenticationConfirmRequest", {"activationCode"}};

// --- The account's life

constexpr Request<void(Text, Text, Text, Text, bool)> SaveUserDataPolicyRequest{
    "SaveUserDataPolicyRequest",
    {{"birth", IfGiven{}},
     {"sex", IfGiven{}},
     {"country", IfGiven{}},
     {"parentPhoneNumber", IfGiven{}},
     "childAgreed"}};
constexpr Request<void()> SaveUserPaymentAgreement{"SaveUserPaymentAgreement"};
// The service knows this request by another name than the constant's, so look for the text when
// tracing it.
constexpr Request<void(Text)> KrMinorPaymentSmsRequest{"KrMinorPaymentAgreement", {"mobile"}};
constexpr Request<void()> DropOutMembershipRequest{"DropOutMembershipRequest"};
constexpr Request<void()> LogoutRequest{"LogoutRequest"};
// Takes no argument from the caller; Tell::UserId marks the id as something the request fills in
// itself.
constexpr Request<void()> DeleteDeviceUserRequest{"internal/qa/DeleteDeviceUser",
                                                  {{"userId", Tell::UserId}}};

// --- Push, messages and who sees what

inline constexpr const char* PUSH_PROVIDER_GETUI = "GETUI";
inline constexpr const char* PUSH_PROVIDER_FCM = "FCM";
RequestValue PushProvider();
// Three parameters go out for two arguments. The provider is given as a function, since the
// constant is fixed at compile time while the region is known only at run time.
constexpr Request<void(Text, Text)> PushRegistrationRequest{
    "PushRegistrationRequest", {"platform", {"provider", PushProvider}, "pushId"}};
// Drops the answer, so a caller who must know whether registration worked should use
// PushRegistrationRequest itself.
inline void PushRegistrationRequestAsync(const std::string& platform, const std::string& pushId) {
    SendAsync(PushRegistrationRequest(platform, pushId));
}
using Push = QuveloPushAllowedModel;
// Six bools in a row: the compiler can't notice a swap, so keep to the order of the names listed
// here.
constexpr Request<Push(bool, bool, bool, bool, bool, bool)> SaveMyPushAllowedStatusRequest{
    "SaveMyPushAllowedStatusRequest",
    {"pushAllowed", "gift", "message", "news", "follower", "silentMode"}};
constexpr Request<Push()> FindMyPushAllowedStatusRequest{"FindMyPushAllowedStatusRequest"};
constexpr Request<Push(Text, Text)> SaveSilentModeTimeRequest{
    "SaveSilentModeTimeRequest", {"silentModeStartTime", "silentModeEndTime"}};
// A void answer fills no model; what the service says has to be read from the request's JSON, as
// QuveloUserProperty does.
constexpr Request<void()> FindMyMessageAllowedStatusRequest{"FindMyMessageAllowedStatusRequest"};
/// Whether anybody may write, or who: the name of a `QuveloAllowedStatus`.
constexpr OneOf SaveMyMessageAllowedStatusRequest{
    Request<void(bool)>{"SaveMyMessageAllowedStatusRequest", {"messageAllowed"}},
    Request<void(Text)>{"SaveMyMessageAllowedStatusRequest", {"messageAllowedTarget"}}};
constexpr Request<void()> FindMyOpenFollowInfoScope{"FindMyOpenFollowInfoScope"};
constexpr Request<void(Text)> FindUserOpenFollowInfoScope{"FindUserOpenFollowInfoScope",
                                                          {"userId"}};
constexpr Request<void(Text)> SaveMyOpenFollowInfoScope{"SaveMyOpenFollowInfoScope", {"scope"}};

// --- Properties, counters and checks

constexpr Request<void(Text, Text)> PutUserAppProperty{"PutUserAppProperty", {"key", "value"}};
/// The answer's "value" is null when there is none.
constexpr Request<void(Text)> GetUserAppProperty{"GetUserAppProperty", {"key"}};
// T can't be deduced from the key, so the caller names it, as in GetUserProperty<bool>(key), and
// must pick the type the property was stored as.
template <typename T>
QuveloUserProperty<T> GetUserProperty(const std::string& key) {
    return QuveloUserProperty<T>(GetUserAppProperty(key));
}
constexpr Request<void(Text)> DelUserAppProperty{"DelUserAppProperty", {"key"}};
/// Counter, target if any, count.
constexpr OneOf AccumUserCounterRequest{
    Request<void(Text, Maybe<int64_t>)>{"AccumUserCounterRequest",
                                        {{"count", Value{2}, Or{"1"}}, {"counterCode", Value{1}}}},
    Request<void(Text, Text, Maybe<int64_t>)>{"AccumUserCounterRequest",
                                              {{"count", Value{3}, Or{"1"}},
                                               {"counterCode", Value{1}},
                                               {"optionalTargetOid", Value{2}}}}};
constexpr Request<void(Text)> CheckProhibitedRequest{"CheckProhibitedRequest", {"keyword"}};

// --- Outside messaging services

constexpr Request<QuveloUserInfo()> NeteaseFindTokenRequest{"NeteaseFindTokenRequest"};
constexpr Request<QuveloUserInfo(Text)> SendBirdRegistrationRequest{"SendBirdRegistrationRequest",
                                                                    {"name"}};

}  // namespace Quvelo::Services::QuveloServiceManager
