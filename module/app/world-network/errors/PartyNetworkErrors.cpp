/*
 * Fills the table of the party game and sends its failures as analytics events that carry the
 * current round. SetDefaultHandling passes the rows to the base, which picks one for a failure and
 * calls back into SendErrorFerrow. The round is shared state that the owner sets and Dispose
 * clears.
 */
#include "module/app/world-network/errors/PartyNetworkErrors.h"

namespace VezeZurozu::Net::Party {

using engine::RpcStatus;

void NetworkErrors::Dispose() {
    // The base ends first; then the round returns to "none", so no later event carries an old
    // number.
    NetworkErrorsBase::Dispose();
    currRound = "none";
}

void NetworkErrors::SendErrorFerrow(std::string_view errorCode, std::string_view /*rpc*/) {
    SendBeacon("quveloparty.error", {{"errorcode", std::string(errorCode)}, {"round", currRound}});
}

void NetworkErrors::SetDefaultHandling() {
    constexpr Exit reenter = &NetworkErrorsBase::ReenterRoom;
    // A pointer to a virtual method still calls the override, so this one ends in ExitToHome here.
    constexpr Exit leave = &NetworkErrorsBase::ExitRoom;
    constexpr Exit home = &NetworkErrorsBase::ExitToHome;
    // The ending "_ServerError_Reconnect" is what IsOfTheLine looks for, so a renamed key would no
    // longer count as a lost connection.
    constexpr std::string_view reconnect = "QG_Popup_ServerError_Reconnect";
    constexpr std::string_view access = "QG_Popup_ServerError_Acess";
    constexpr std::string_view maintenance = "QG_Popup_ServerMsg_CheckServer";

    constexpr StatusRow statuses[] = {
        {RpcStatus::DeadlineExceeded, {"", UI::OKCancel, reconnect, reenter, leave}},
        {RpcStatus::ResourceExhausted, {"", UI::OKCancel, reconnect, reenter, leave}},
        {RpcStatus::Unavailable, {"", UI::OKCancel, reconnect, reenter, leave}},
    };
    // Each code stands in a single row; keep it so when adding one.
    constexpr Row codes[] = {
        {"90009 90201 90202 10127 90010 90101 90300", UI::OKCancel, reconnect, reenter, leave},
        {"10002 10003 10004 10005", UI::OKCancel, "QG_Popup_ServerError_Move", reenter, leave},
        {"10017", UI::ToastWithUserName, "QG_Toast_Already_Inroom"},
        {"10100", UI::OK, maintenance, leave},
        {"10101 11001", UI::OK, maintenance, home},
        {"10104 10105 10107 10108 10110 10111 10116", UI::OK, access, home},
        {.codes = "10031", .mode = UI::OK, .text = access, .onOK = home, .resetsAccount = true},
        {"10109 10062 10063", UI::OK, "QG_Popup_NotEnoughSpace", leave},
        {"10117", UI::Toast, "QG_Toast_SeverError_UserActionFailed"},
        {"10016", UI::Log, "서버간 통신에 사용하는 서버 IP 주소 불일치"},
        {"10030", UI::Log, "메타데이터가 없습니다"},
        {"10106", UI::Log, "방장 변경 가능한 후보가 없습니다"},
        {"10043", UI::ToastWithUserName, "QG_Toast_Banned_Info"},
    };
    SetHandling(statuses, codes);
}

}  // namespace VezeZurozu::Net::Party
