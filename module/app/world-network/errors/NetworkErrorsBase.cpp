/*
 * Turns a failed call or stream into a popup, a toast, a log line or a try to reconnect. Tables
 * say what to do, keyed by status or, for the status Unknown, by the code in its detail;
 * `SetHandling` fills them and `HandleErrors` looks up the entry, drops quick repeats and acts.
 * `HandleRefusal`, `AskAboutLine` and `HandleEntryFailure` also deal with errors that have no
 * entry. The last part stores the room in the preferences so that it can be entered again, and
 * offers the ways out. `Dispose` clears `handlers_`, and a null there means that nothing more is
 * shown.
 */
#include "module/app/world-network/errors/NetworkErrorsBase.h"

#include <algorithm>

#include "engine/base/Enum.h"
#include "engine/base/Text.h"
#include "engine/base/Time.h"
#include "module/QUVELO.Common/base/Debug.h"
#include "module/QUVELO.Common/content/Velnar.h"
#include "module/QUVELO.Common/settings/NativePreference.h"
#include "module/QUVELO.Common/text/Localization.h"
#include "module/QUVELO.GUI/screen/Loading.h"
#include "module/app/application/Links.h"
#include "module/app/application/QuveloURLSchemes.h"
#include "module/app/application/SceneChange.h"
#include "module/app/state/StringParams.h"
#include "module/app/world-network/connection/Account.h"
#include "module/app/world-network/connection/LobbyFeatures.h"
#include "module/app/world-network/connection/WorldProperties.h"

using VezeZurozu::Net::NetworkErrorsBase;

ENGINE_ENUM(NetworkErrorsBase::UI, None, Log, OK, OKCancel, OKWIthCustomTitle, OKCancelCustomTitle,
            Toast, ToastWithUserName, ErrorToast, ErrorToastWithUserName, OKWithNoTitle,
            TryReconnectElseOK, TryReconnectElseOKCancel)

namespace VezeZurozu::Net {

namespace {

/// By the scene through which the room is left.
const engine::HeldKey cachedRoom("NET_CACHED_ROOM_{0}");

/// Some details are the network library's own texts, not codes.
std::string CodeOf(const engine::RpcStatus& status) {
    // With this status the detail is the code itself: "10002" stays "10002". The two texts of the
    // library get codes of their own, so that the table can have entries for them.
    if (status.code == engine::RpcStatus::Unknown) {
        if (status.detail == "Stream removed") return std::string(NetworkErrorsBase::STREAMREMOVED);
        if (status.detail == "EOF") return std::string(NetworkErrorsBase::EOF_);
        return status.detail;
    }
    constexpr std::pair<int, std::string_view> known[] = {
        {engine::RpcStatus::DeadlineExceeded, NetworkErrorsBase::DEADLINEEXCEED},
        {engine::RpcStatus::ResourceExhausted, NetworkErrorsBase::RESOURCEEXHAUSTED},
        {engine::RpcStatus::Unavailable, NetworkErrorsBase::UNAVAILABLE},
    };
    // Statuses that aren't listed, such as Unauthenticated, share UNDEFINED_STATUS, which `Note`
    // doesn't count as a repeat.
    const auto* found =
        std::ranges::find(known, status.code, [](const auto& each) { return each.first; });
    return std::string(found == std::end(known) ? NetworkErrorsBase::UNDEFINED_STATUS
                                                : found->second);
}

void LeaveBreadcrumb(const std::string& code, const std::string& rpc) {
    // With the call "Enter" and the code "10002" this reads "[Error] (Enter,10002)"; without a
    // call it is "[Error] (10002)".
    VELNAR::Breadcrumb("[Error] (" + (rpc.empty() ? "" : rpc + ",") + code + ")");
}

}  // namespace

// Keeps a pointer to the handlers without owning them, so they must live until `Dispose`. The room
// can be deleted here because `handlers_` is already set, and the key depends on it.
NetworkErrorsBase::NetworkErrorsBase(IHandlers& handlers, AnalyticsSender sendFerrow,
                                     bool deleteRoomCache)
    : handlers_(&handlers), sendFerrow_(std::move(sendFerrow)) {
    if (deleteRoomCache) DeleteRoomCache();
}

void NetworkErrorsBase::Dispose() {
    // Comes before `handlers_` is cleared, since the key of the room is made from the handlers'
    // scene.
    if (deleteRoomCacheOnDispose_) DeleteRoomCache();
    ResetLastError();
    sendFerrow_ = nullptr;
    handlers_ = nullptr;
    statusHandling_.clear();
    unknownHandling_.clear();
    hideLoading_.clear();
}

// --- Entries ---------------------------------------------------------------------------------------

void NetworkErrorsBase::SetStatusHandling(int statusCode, HandlingParam handling) {
    // A later entry for the same status replaces the earlier one, so special tables go in after
    // general ones. The codes below work alike.
    statusHandling_[statusCode] = std::move(handling);
}
void NetworkErrorsBase::SetUnknownHandling(std::string_view code, HandlingParam handling) {
    unknownHandling_[std::string(code)] = std::move(handling);
}
void NetworkErrorsBase::SetHideLoadingOnError(std::string_view code) { hideLoading_.emplace(code); }

void NetworkErrorsBase::SetHandling(std::span<const StatusRow> statuses,
                                    std::span<const Row> codes) {
    for (const auto& [status, row] : statuses) SetStatusHandling(status, ToHandling(row));
    for (const Row& row : codes) {
        // One row may serve several codes: "10001 10002" puts the same handling under both.
        for (const std::string& code : engine::Text::Split(row.codes, ' ')) {
            SetUnknownHandling(code, ToHandling(row));
        }
    }
}

NetworkErrorsBase::HandlingParam NetworkErrorsBase::ToHandling(const Row& row) {
    HandlingParam handling{.mode = row.mode,
                           .title = std::string(row.title),
                           .text = std::string(row.text),
                           .onHandling = {},
                           .onOK = Bind(row.onOK),
                           .onCancel = Bind(row.onCancel)};
    // Runs before the message is shown, so the account is already reset when the user presses a
    // button.
    if (row.resetsAccount) handling.onHandling = [](const std::string&) { Account::Reset(); };
    return handling;
}

/// A popup may outlive the table.
std::function<void()> NetworkErrorsBase::Bind(Exit exit) {
    // A row without an exit gives an empty function, not one that would call through a null member
    // pointer.
    if (!exit) return {};
    return [table = engine::Ref(this), exit] {
        if (NetworkErrorsBase* errors = table.Get()) (errors->*exit)();
    };
}

// --- Handling --------------------------------------------------------------------------------------

const NetworkErrorsBase::HandlingParam* NetworkErrorsBase::Find(const engine::RpcStatus& status,
                                                                const std::string& code) const {
    // Only the status Unknown has a fallback, the entry UNDEFINED_UNKNOWN. Any other status
    // without an entry gives null. The pointer leads into the table and is good just as long as
    // the entry is.
    if (status.code != engine::RpcStatus::Unknown) {
        auto found = statusHandling_.find(status.code);
        return found == statusHandling_.end() ? nullptr : &found->second;
    }
    auto found = unknownHandling_.find(code);
    if (found == unknownHandling_.end()) found = unknownHandling_.find(UNDEFINED_UNKNOWN);
    return found == unknownHandling_.end() ? nullptr : &found->second;
}

void NetworkErrorsBase::HandleErrors(const engine::RpcStatus& status, const Circumstances& at) {
    if (!handlers_) return;
    std::string code = CodeOf(status);
    const HandlingParam* found = Find(status, code);
    // Without an entry nothing happens at all, and the error isn't remembered as the last one.
    if (!found) return;
    // Stands before the check for repeats, so that a repeated error still takes the loading screen
    // away.
    if (status.code == engine::RpcStatus::Unknown && hideLoading_.contains(code) &&
        Loading::HasLoading()) {
        Loading::HideAllLoading();
    }

    // A repeat is logged and no more: no account reset, no message, no analytics and no
    // `OnErrorHandled`.
    if (!Note(code)) {
        Debug::LogWarningFormat(
            "HandleErrors Ignored (Status: {0}, Detail: {1}, userId: {2}, title: {3}, text: {4})",
            status.code, status.detail, at.userId, at.title, at.text);
        return;
    }

    // A copy: whoever is called from here on may dispose the table.
    HandlingParam handling = *found;
    if (handling.onHandling) handling.onHandling(at.userId);
    // The action just run may have disposed the table.
    if (!handlers_) return;
    bool tries =
        handling.mode == UI::TryReconnectElseOK || handling.mode == UI::TryReconnectElseOKCancel;
    // The order matters: `TryReconnect` is called only if the mode wants it and the world's
    // properties allow it. If it takes over, the user sees no message; in every other case the
    // mode shows its popup.
    if (!tries || !WorldProperties::Instance().UseReconnect() || !handlers_->TryReconnect(status)) {
        Show(code, handling, at);
        SendErrorFerrow(code, at.rpc);
        LeaveBreadcrumb(code, at.rpc);
    }
    // Told after a successful take-over too, unless the table was disposed meanwhile.
    if (handlers_) handlers_->OnErrorHandled(code, status);
}

// An error with an entry that isn't about the line goes the usual way. One without an entry, or
// about the line, becomes a plain error toast, with no popup and no try to reconnect.
void NetworkErrorsBase::HandleRefusal(const engine::RpcStatus& status, const Circumstances& at) {
    const HandlingParam* found = Find(status, CodeOf(status));
    if (found && !found->IsOfTheLine()) return HandleErrors(status, at);
    std::string code = CodeOf(status);
    // Noted on this path alone. `HandleErrors` notes for itself, and a code noted twice would pass
    // for a repeat and be dropped.
    if (!handlers_ || !Note(code)) return;
    handlers_->OnToast("error", at.text.empty() ? "COMMON_ERROR_TEMPORAL" : at.text, {});
    SendErrorFerrow(code, at.rpc);
    LeaveBreadcrumb(code, at.rpc);
    if (handlers_) handlers_->OnErrorHandled(code, status);
}

// Shows nothing and notes nothing. No value means that the error has an entry of its own and
// should be handled by that.
std::optional<NetworkErrorsBase::LineQuestion> NetworkErrorsBase::AskAboutLine(
    const engine::RpcStatus& status) const {
    const HandlingParam* found = Find(status, CodeOf(status));
    if (found && !found->IsOfTheLine()) return std::nullopt;
    // The text is that of Unavailable, whatever the status was, and empty if there is no such
    // entry. The code can stay empty, as `Find` uses it just for Unknown.
    const HandlingParam* usual = Find({engine::RpcStatus::Unavailable, "", {}}, {});
    return LineQuestion{CodeOf(status), usual ? usual->text : ""};
}

void NetworkErrorsBase::HandleEntryFailure(const engine::RpcStatus& status,
                                           const std::string& rpc) {
    // A server that began anew knows nobody: the next entry asks for a new token.
    if (status.code == engine::RpcStatus::Unauthenticated) {
        // Both kinds are dropped, whichever entry failed.
        for (std::string_view kind : {"world", "party"}) Account::RemoveMetadata(kind);
    }
    if (Find(status, CodeOf(status))) return HandleErrors(status, {.rpc = rpc});
    // It isn't the failure that was told just before, for which the user comes again.
    ResetLastError();
    // A status without an entry is handled as Unavailable and keeps its detail. Its code is then
    // that of Unavailable, which would count as a repeat without the reset above if that had been
    // told a moment ago. If Unavailable has no entry either, nothing is shown.
    HandleErrors({engine::RpcStatus::Unavailable, status.detail, {}}, {.rpc = rpc});
}

void NetworkErrorsBase::Show(const std::string& code, const HandlingParam& handling,
                             const Circumstances& at) {
    if (!handlers_) return;
    // What the caller gives in the circumstances goes before the table's text, and the same holds
    // for the title.
    const std::string& text = at.text.empty() ? handling.text : at.text;
    const std::string& title = at.title.empty() ? handling.title : at.title;
    auto toastWithName = [&](std::string_view type) {
        // A toast that names a user makes no sense without one, so it is left out.
        if (at.userId.empty()) return;
        handlers_->OnToast(type, text, {handlers_->GetUserName(at.userId, true, 14)});
    };
    switch (handling.mode) {
        case UI::Log: return Debug::Log("[" + code + "] " + text);
        case UI::OK:
        // The modes that try to reconnect arrive here when that didn't take over, and then look
        // like their plain counterparts.
        case UI::TryReconnectElseOK:
            return ShowPopup(ServerErrorTitle(code), text, handling, false);
        case UI::OKCancel:
        case UI::TryReconnectElseOKCancel:
            return ShowPopup(ServerErrorTitle(code), text, handling, true);
        case UI::OKWIthCustomTitle:
            return ShowPopup(Localization::GetRaw(title), text, handling, false);
        case UI::OKCancelCustomTitle:
            return ShowPopup(Localization::GetRaw(title), text, handling, true);
        case UI::OKWithNoTitle: return ShowPopup("", text, handling, false);
        case UI::Toast: return handlers_->OnToast("normal", text, {});
        case UI::ErrorToast: return handlers_->OnToast("error", text, {});
        case UI::ToastWithUserName: return toastWithName("normal");
        case UI::ErrorToastWithUserName: return toastWithName("error");
        case UI::None: return Debug::LogWarningFormat("{0} is not handled", handling.mode);
    }
}

// Expects `handlers_` to be there, which `Show` has checked. Without a cancel button both its
// label and its function stay empty, even if the handling has an `onCancel`.
void NetworkErrorsBase::ShowPopup(const std::string& title, const std::string& text,
                                  const HandlingParam& handling, bool withCancel) {
    handlers_->OnSystemPopup(
        {.title = title,
         .text = text,
         .confirm = "QW_COMMON_CONFIRM_OK",
         .cancel = withCancel ? "QW_COMMON_CONFIRM_CANCLE" : "",
         .onOK = handling.onOK,
         .onCancel = withCancel ? handling.onCancel : std::function<void()>()});
}

bool NetworkErrorsBase::Note(const std::string& code) {
    double now = engine::Time::Real();
    // What has no code of its own may be something else each time.
    bool canRepeat = !code.empty() && code != UNDEFINED_STATUS;
    // A dropped repeat doesn't renew the time. If one code comes every half MIN_TIME, the second
    // and third are dropped and the fourth, at one and a half, gets through. Only the last code is
    // kept, so A, B, A in quick succession all pass.
    if (canRepeat && code == lastErrorCode && float(now - lastErrorTime_) <= MIN_TIME) return false;
    lastErrorCode = code;
    lastErrorTime_ = now;
    return true;
}

void NetworkErrorsBase::ResetLastError() {
    // With no last code the next error can't be a repeat, whenever it comes.
    lastErrorCode.clear();
    lastErrorTime_ = 0;
}

std::string NetworkErrorsBase::ServerErrorTitle(std::string_view errorCode) {
    return Localization::Get("QW_Popup_ServerError_Title", errorCode);
}

void NetworkErrorsBase::SendBeacon(
    const std::string& event,
    const std::vector<std::pair<std::string, std::string>>& parameters) const {
    constexpr int ownLogService = 2;
    // After `Dispose` the sender is empty and the event is dropped.
    if (sendFerrow_) sendFerrow_(event, parameters, ownLogService);
}

// --- The room to come back to ----------------------------------------------------------------------

engine::Key NetworkErrorsBase::CacheKey() const {
    // One key for each scene, so rooms that are left through different scenes don't overwrite each
    // other.
    return cachedRoom.Of(handlers_ ? handlers_->unloadScene() : "");
}

void NetworkErrorsBase::CacheRoom() {
    Debug::Log("NetworkErrors: CacheCurrentRoom()");
    // Stores address and id as one text, which `TakeCachedRoom` splits at "|".
    if (handlers_) NativePreference::SetString(CacheKey(), handlers_->roomAddressAndId());
}

void NetworkErrorsBase::DeleteRoomCache() {
    Debug::Log("NetworkErrors: DeleteCachedRoom()");
    if (handlers_) NativePreference::DeleteKey(CacheKey());
}

// Needs no handlers, as the caller names the scene.
void NetworkErrorsBase::ForgetRoom(std::string_view unloadScene) {
    NativePreference::DeleteKey(cachedRoom.Of(unloadScene));
}

std::optional<NetworkErrorsBase::CachedRoom> NetworkErrorsBase::TakeCachedRoom() {
    // Read before it is deleted, so a room can be taken once. The text
    // "game.quvelo.example:1|room1" gives the host "game.quvelo.example:1" and the id "room1"; a
    // text that doesn't parse gives no room and is deleted all the same.
    std::string text = NativePreference::GetString(CacheKey());
    DeleteRoomCache();
    CachedRoom room;
    if (!StringParams::Parse(text, '|', room.host, room.id)) return std::nullopt;
    return room;
}

// --- Ways out --------------------------------------------------------------------------------------

void NetworkErrorsBase::EnterRoom() {
    // Forgets the stored room before connecting again, in contrast to `ReenterRoom`, which stores
    // the present one.
    DeleteRoomCache();
    Reconnect();
}

void NetworkErrorsBase::ReenterRoom() {
    CacheRoom();
    // Set before `Reconnect`, so that the room just stored outlasts a `Dispose` of this table.
    deleteRoomCacheOnDispose_ = false;
    Reconnect();
}

void NetworkErrorsBase::ExitRoom() {
    // Deleted while the handlers are surely still in place; `OnExit` may dispose the table.
    DeleteRoomCache();
    if (handlers_) handlers_->OnExit();
}

void NetworkErrorsBase::ExitToHome() {
    // The room and the account go first, so neither is left over when the handlers are told.
    DeleteRoomCache();
    Account::Reset();
    if (handlers_) handlers_->OnBeforeExitToHome();
    // At home there is no scene to leave, so a link opens the menu instead.
    if (World::LobbyFeatures::IsAtHome()) {
        Links::OpenWithUrl(std::string(QuveloURLSchemes::Home) + "/menu", true);
    } else if (handlers_) {
        SceneChange::Onward(handlers_->unloadScene());
    }
}

}  // namespace VezeZurozu::Net
