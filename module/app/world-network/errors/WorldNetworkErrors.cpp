/*
 * Fills the table of the world's screens and sends its failures as analytics events with the
 * scene, language, stage, version and failed call. SetDefaultHandling maps gRPC statuses and the
 * server's codes to a way of showing, a text and the exits behind the buttons, and hands both
 * lists to the base. From then on the base finds the entry for a failure and calls SendErrorFerrow
 * when there is something to report.
 */
#include "module/app/world-network/errors/WorldNetworkErrors.h"

#include "engine/base/Enum.h"
#include "engine/scene/Scenes.h"
#include "module/QUVELO.API/QuveloRuntimeSettings.h"
#include "module/QUVELO.API/QuveloService.h"

namespace VezeZurozu::Net::World {

using engine::RpcStatus;

// Language, stage and version are read once and kept for the table's life, so a language changed
// later appears only in the events of a new table. The stage is the name of the runtime mode, such
// as INHOUSE.
NetworkErrors::NetworkErrors(IHandlers& handlers, AnalyticsSender sendFerrow, bool deleteRoomCache)
    : NetworkErrorsBase(handlers, std::move(sendFerrow), deleteRoomCache),
      language_(QuveloService::LanguageCode()),
      stage_(engine::EnumName(QuveloRuntimeSettings::Active().runtimeMode)),
      version_(QuveloService::Version()) {}

void NetworkErrors::SendErrorFerrow(std::string_view errorCode, std::string_view rpc) {
    // The scene is asked for at each event, unlike the kept values, since it can change while the
    // table lives. The tests compare these pairs in this order.
    SendBeacon("quveloworld.error", {{"errorcode", std::string(errorCode)},
                                     {"place", engine::Scenes::Active().Name()},
                                     {"language", language_},
                                     {"stage", stage_},
                                     {"version", version_},
                                     {"rpc", std::string(rpc)}});
}

// Has to run before the first failure, as a new table has no entries.
void NetworkErrors::SetDefaultHandling() {
    // The exits are pointers to virtual methods of the base, so a class that overrides one gets
    // its own version called without a change to the rows.
    constexpr Exit reenter = &NetworkErrorsBase::ReenterRoom;
    constexpr Exit leave = &NetworkErrorsBase::ExitRoom;
    constexpr Exit home = &NetworkErrorsBase::ExitToHome;
    // IsOfTheLine recognizes a lost connection by the ending "_ServerError_Reconnect". Another key
    // here would change how these entries are judged, not just what they say.
    constexpr std::string_view reconnect = "QW_Popup_ServerError_Reconnect";
    constexpr std::string_view access = "QW_Popup_ServerError_Acess";
    constexpr std::string_view maintenance = "QW_Popup_ServerMsg_CheckingServer";
    constexpr std::string_view objectInUse = "QW_Toast_ActionObject_Using";
    constexpr std::string_view objectFailed = "QW_Toast_ActionObject_Exception";

    // Keyed by status, so the codes stay empty. DeadlineExceeded and Unavailable first try to
    // reconnect silently and ask only if that doesn't begin; ResourceExhausted and Internal ask at
    // once. In the popup, OK enters again and Cancel leaves.
    constexpr StatusRow statuses[] = {
        {RpcStatus::DeadlineExceeded,
         {"", UI::TryReconnectElseOKCancel, reconnect, reenter, leave}},
        {RpcStatus::ResourceExhausted, {"", UI::OKCancel, reconnect, reenter, leave}},
        {RpcStatus::Internal, {"", UI::OKCancel, reconnect, reenter, leave}},
        {RpcStatus::Unavailable, {"", UI::TryReconnectElseOKCancel, reconnect, reenter, leave}},
    };
    // Reads as codes, mode, text, OK, Cancel. For example, 90202 first tries a silent
    // reconnection; if the world's properties forbid it or the screen starts none, a popup offers
    // reenter on OK and leave on Cancel. Each code stands in one row only, so a code that is to be
    // handled differently must be taken out of its old row. Rows that skip the exits to set a
    // title or resetsAccount name their fields, since those come last in Row. A mode with a user
    // name shows no toast when the caller gives no user.
    constexpr Row codes[] = {
        // The connection
        {"90009 90101 90300", UI::OKCancel, reconnect, reenter, leave},
        {"90201 90202 10127 90010", UI::TryReconnectElseOKCancel, reconnect, reenter, leave},
        // Access and the server's state
        {"10001", UI::OK, access, leave},
        {"10104 10105 10107 10108 10110 10111", UI::OK, access, home},
        {.codes = "10031", .mode = UI::OK, .text = access, .onOK = home, .resetsAccount = true},
        {"10116", UI::TryReconnectElseOK, access, home},
        {"10002 10003 10004 10005", UI::OK, "QW_Popup_ServerError_Move", leave},
        {"10100", UI::OK, maintenance, leave},
        {"10101 11001", UI::OK, maintenance, home},
        {"10109 10062 10063", UI::OK, "QW_Popup_NotEnoughSpace", leave},
        {"10207", UI::OK, "QW_Lobby_CreateRoom_Blocked", leave},
        {"10206", UI::OK, "QW_Lobby_CreateRoom_Missing", leave},
        {"10215", UI::Toast, "QW_Alert_InvitePausedServer"},
        {"10016", UI::Log, "서버간 통신에 사용하는 서버 IP 주소 불일치"},
        {"10030", UI::Log, "메타데이터가 없습니다"},
        {"10106", UI::Log, "방장 변경 가능한 후보가 없습니다"},
        // Other members
        {"10007 10010 10012 10013 10300", UI::ToastWithUserName, "QW_Toast_Unable_Request"},
        {"10011 10014", UI::Toast, "QW_Toast_Cancle_1on1Mode"},
        {"10015", UI::ToastWithUserName, "QW_Toast_OfflineUser_1on1Mode"},
        {"10017", UI::ToastWithUserName, "QW_Toast_Already_Inroom"},
        {"10102", UI::ToastWithUserName, "QW_Popup_Requesting_1on1Mode"},
        {"10043", UI::ToastWithUserName, "QW_Toast_Banned_Info"},
        {"10045 10046", UI::Toast, "QW_Toast_Cancle_Nickname"},
        {"10117", UI::Toast, "QW_Toast_SeverError_UserActionFailed"},
        {.codes = "10119",
         .mode = UI::OKWIthCustomTitle,
         .text = "QW_Popup_Lobby_BannedWord",
         .title = "QW_ALERT_WAIT"},
        {"10120", UI::OK, "QW_Popup_PhotoBoast_ServerError"},
        {"10121", UI::ToastWithUserName, "QW_Toast_PhotoBoast_ServerError"},
        // Objects and items
        {"10040 10149 10321 10323", UI::Toast, objectFailed},
        {"10041 10126 10150 10302", UI::Toast, objectInUse},
        {"10130 10131", UI::Toast, "QW_Toast_Same_ItemEffect"},
        {"10133 10135 10136", UI::Toast, "QW_Toast_Unavailable"},
        {"10134", UI::Toast, "QW_Toast_Disable_ItemGet_Exceed"},
        {"30000", UI::Toast, "QW_Popup_ServerError_DataLode"},
        {"33204", UI::OK, "PAYMENT_INSUFFICIENT"},
        {"33205", UI::Toast, "QW_Toast_DisablePurchase_CanHave_Exceed"},
        {"33206 33101 33208", UI::OK, "QW_Popup_SalesExpiration"},
        {"33209 33210 33211 33212", UI::OK, "COMMON_ERROR_TEMPORAL"},
        {"10310", UI::Toast, "QW_Toast_Collection_Reward_Disable"},
        {"10311", UI::Toast, "QW_Toast_Collection_Reward_AlreadyReceived"},
        // Games
        {"10047 10050", UI::Toast, "QW_Toast_ArmWrestling_EnterFail"},
        {"10048 10049 10051 10052", UI::OKCancel, reconnect, reenter, leave},
        {"10303", UI::Toast, "QW_Toast_ServerError_Fishing_1"},
        {"10320", UI::Toast, "QW_Toast_SkiJump_EnterFail"},
        {"10210", UI::OKWithNoTitle, "QW_Shooting_System_SeasonEnd_NoReward"},
        {"10326", UI::OKWithNoTitle, "QW_SkiJump_System_SeasonEnd_NoReward"},
        {"10342", UI::OKWithNoTitle, "JumpPractice_AbusingUser"},
        // Without a text of their own: nothing, or what the caller passes
        {"10145 10209 10211 10325 10327", UI::None, ""},
        {"10167 10168", UI::OK, ""},
        {"10169", UI::Log, ""},
    };
    // Both arrays are local and passed as spans, so the base must take what it needs during this
    // call and not keep the spans.
    SetHandling(statuses, codes);
}

}  // namespace VezeZurozu::Net::World
