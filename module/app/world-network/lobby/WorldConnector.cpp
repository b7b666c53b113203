/*
 * Brings the user into the world's lobby, keeps them there frame by frame and lets them out again,
 * with status_ and lastError_ telling how things stand. ConnectCoroutine loads the catalogue and
 * live configuration, checks the application's version and enters the lobby through
 * streamDispatcher, which is done once room information arrives. sequence_ numbers the attempts: a
 * coroutine that wakes up and finds another number there gives up without touching the state. From
 * then on OnFrame pumps the stream, and a lost stream, an exit event or a finished Disconnect
 * leads to ReleaseLobby, which drops the listeners bound to lobby_. Reconnecting and switching the
 * region are built from these same parts.
 */
#include "module/app/world-network/lobby/WorldConnector.h"

#include "engine/assets/BundleCache.h"
#include "engine/base/Files.h"
#include "engine/base/Preferences.h"
#include "engine/base/Record.h"
#include "engine/base/Time.h"
#include "engine/scene/Component.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.API/QuveloRuntimeSettings.h"
#include "module/QUVELO.API/QuveloService.h"
#include "module/QUVELO.API/session/QuveloUserInfo.h"
#include "module/QUVELO.Common/base/ComponentEventsProxy.h"
#include "module/QUVELO.Common/content/AssetAddressing.h"
#include "module/QUVELO.Common/settings/NativePreference.h"
#include "module/QUVELO.Common/text/Extensions.h"
#include "module/QUVELO.Common/text/WorldLocalization.h"
#include "module/QUVELO.GUI/screen/Loading.h"
#include "module/QUVELO.GUI/screen/Toast.h"
#include "module/QUVELO/context/QuveloContext.h"
#include "module/app/application/MainAvatar.h"
#include "module/app/avatar/StarterLook.h"
#include "module/app/world-network/connection/Account.h"
#include "module/app/world-network/connection/KnownServers.h"
#include "module/app/world-network/connection/LocalRoom.h"
#include "module/app/world-network/connection/ServiceLayer.h"
#include "module/app/world-network/connection/StringKey.h"
#include "module/app/world-network/connection/WorldProperties.h"
#include "module/app/world-network/dispatch/Entries.h"
#include "module/app/world-network/events/MemberEvents.h"
#include "module/app/world-network/events/SocialEvents.h"
#include "module/app/world-network/lobby/WorldLobby.h"
#include "module/app/world-protocol/qw.pb.h"

using VezeZurozu::Net::World::Connector;

// The names follow Connector::Status in the header, from None = 0 to NetworkError = 8. A new
// status belongs at the same place in both.
ENGINE_ENUM(Connector::Status, None, Connecting, Connected, NeedLogin, UnderMaintenance,
            NeedAppUpdate, NeedLocalization, GrpcError, NetworkError)
ENGINE_COMPONENT(Connector, "VezeZurozu.Net.World.Connector", streamDispatcher, serverSetting,
                 isSingleMode, isEnterTutorial)

namespace VezeZurozu::Net::World {

using engine::RpcStatus;
using engine::Time;
using MasterData::WorldLocalization;

namespace {

/// The entry into the lobby with all that belongs to it.
constexpr double mostEntrySeconds = 60;
/// What the server may take to let the user go once it has agreed.
constexpr double mostExitSeconds = 3;

std::string ConfigName() { return QuveloRuntimeSettings::Active().worldAPIHost; }

/// As every server calls them.
std::string CodeName(int code) {
    // The index is the gRPC status code, so the order is fixed: 14 gives "Unavailable". A number
    // outside the table, such as 17 or -1, comes back as its digits.
    static constexpr const char* names[] = {
        "OK",       "Cancelled",      "Unknown",          "InvalidArgument",   "DeadlineExceeded",
        "NotFound", "AlreadyExists",  "PermissionDenied", "ResourceExhausted", "FailedPrecondition",
        "Aborted",  "OutOfRange",     "Unimplemented",    "Internal",          "Unavailable",
        "DataLoss", "Unauthenticated"};
    return code >= 0 && code < int(std::size(names)) ? names[code] : std::to_string(code);
}

// Details that mean the stream itself has ended, not that one call failed. OnLobbyStatus then
// releases the lobby as well.
bool StreamIsGone(const std::string& detail) {
    return detail == "Stream removed" || detail == "EOF" ||
           detail == NetworkErrorsBase::STREAMEXPIREDPAUSE ||
           detail == NetworkErrorsBase::STREAMEXPIREDPLAY;
}

// Falls back to the localized default when nothing is left of the name without its emoji, so a
// visitor isn't sent with an empty name.
std::string UserName() {
    std::string name = QuveloUserInfo::Instance().NameWithoutEmoji();
    return name.empty() ? WorldLocalization::GetRaw("QW_DefaultName") : name;
}

}  // namespace

RoomVisitor Connector::Visitor() {
    const QuveloUserInfo& user = QuveloUserInfo::Instance();
    auto* avatar = MainAvatar::MainContext();
    // The name is set on a clone, so the avatar in use keeps its own metadata. Without a main
    // avatar, a starter look made from the user's id stands in.
    Quvelo::QuveloMetadata description =
        avatar ? avatar->Metadata.Clone() : StarterLook(user.userId);
    description.Name = UserName();
    auto official = user.OfficialAccountInfo();
    return {.avatar = description.ToJSON(),
            .name = description.Name,
            .code = BaseExtensions::GetDisplayQuveloId(user),
            .picture = user.profilePic,
            .official = user.isOfficialAccount,
            .badge = user.isOfficialAccount && official ? official->Badge() : ""};
}

namespace {

// onNext hears the opposite of the answer: it is told whether the user refused, so a confirmed
// update gives false. The store opens before that.
void AskToUpdate(std::function<void(bool)> onNext) {
    auto answered = [onNext = std::move(onNext)](bool confirmed) {
        engine::Post([onNext, confirmed] {
            if (confirmed) LiveConfig::current(ConfigName()).OpenStore();
            if (onNext) onNext(!confirmed);
        });
    };
    LobbyFeatures::Ask(Question::Of(WorldLocalization::Get("QW_Popup_ApkUpdate"), answered));
}

}  // namespace

// --- State -----------------------------------------------------------------------------------------

void Connector::SetLastError(Status status, const std::string& error) {
    // An empty error still overwrites the former one, so a plain change of status also clears the
    // old message. Only real errors are logged.
    status_ = status;
    lastError_ = error;
    if (error.empty()) return;
    Debug::LogErrorFormat("[Connector] Last Error: {0}, {1}", engine::EnumName(status), error);
}

void Connector::SetNetworkError(const std::string& error) {
    // Takes the error only from None or Connected. A running connect sequence, or a more telling
    // status such as NeedAppUpdate, would otherwise be overwritten.
    if (status_ != Status::None && status_ != Status::Connected) return;
    status_ = Status::NetworkError;
    lastError_ = error;
}

bool Connector::IsReplaced() const {
    // Both parts count: ReleaseLobby sets the status to None but leaves lastError_ as it is, so
    // the text alone may be a remnant.
    return status_ == Status::NetworkError && lastError_ == NetworkErrorsBase::DUPLICATED;
}

// lastHandlers_ outlives the lobby: leaving clears handlers_ only, and ConnectServerOnly puts the
// listener back from this copy.
void Connector::SetLobbyHandlers(ILobbyHandlers* handlers) { handlers_ = lastHandlers_ = handlers; }

bool Connector::isGlobal() const {
    // -1 stands for no choice yet, and then the server setting decides. A stored 0 gives false
    // even when that setting is global; SwitchRegion stores its bool as 0 or 1.
    int32_t region = NativePreference::GetInt(StringKey::CURRENT_REGION, -1);
    return region < 0 ? serverSetting && serverSetting->IsGlobal : region == 1;
}

const Net::LiveConfig& Connector::Config() const {
    // Before this connector has loaded a valid configuration of its own, the current one for the
    // same host answers, so subjects and keywords work without a connect sequence.
    return liveConfig_.IsValid() ? liveConfig_ : Net::LiveConfig::current(ConfigName());
}
std::vector<std::string> Connector::subjects() const {
    const auto& config = Config();
    return isGlobal() ? config.globalSubjects : config.subjects;
}
std::string Connector::defaultSubject() const {
    auto all = subjects();
    return all.empty() ? "" : all.front();
}
std::vector<std::string> Connector::keywords() const {
    const auto& config = Config();
    return isGlobal() ? config.globalHashTag : config.hashTag;
}

void Connector::ReserveRegistration() {
    NativePreference::DeleteKey(StringKey::REGISTRATION_SHOWN);
}
// Asking uses up the one showing: the key is written before true is returned, so call it only when
// the prompt really follows. A signed-in user gets false without the key being written.
bool Connector::NeedShowRegistrationPopup() {
    if (NativePreference::HasKey(StringKey::REGISTRATION_SHOWN) ||
        QuveloUserInfo::Instance().IsLoggedIn()) {
        return false;
    }
    NativePreference::SetString(StringKey::REGISTRATION_SHOWN,
                                StringKey::REGISTRATION_SHOWN.Text());
    return true;
}

// --- The connect sequence --------------------------------------------------------------------------

bool Connector::GoesOn(int sequence) const {
    // NeedAppUpdate counts as going on, because such a user still passes through the lobby. Any
    // other status, above all one set by Fail, makes the remaining steps fall through.
    return sequence == sequence_ &&
           (status_ == Status::Connecting || status_ == Status::NeedAppUpdate);
}

// Takes a new number, which silences any older sequence, and checks it again after waiting, since
// the state may have changed meanwhile. A failed step doesn't return at once: the later ones are
// skipped through GoesOn, and the end still reports the outcome to the listener.
engine::Routine Connector::ConnectCoroutine(Steps steps) {
    int sequence = ++sequence_;
    // Kept for a run that only prepares. Such a run must not leave the status at Connecting, which
    // would block SetNetworkError and make ConnectServerOnly wait.
    Status before = status_;
    invitations_.clear();
    SetLastError(Status::Connecting, "");

    co_await ServiceLayer::Now().loadWorldCatalogue();
    if (!GoesOn(sequence)) co_return;
    co_await UpdateLiveConfig(steps.updateLiveConfig, sequence);
    if (GoesOn(sequence) && !isSingleMode) CheckAppVersion();
    // Worlds show it over the avatar.
    auto* avatar = MainAvatar::MainContext();
    if (GoesOn(sequence) && avatar) avatar->Metadata.Name = UserName();
    if (GoesOn(sequence) && steps.updateFollowings) following_.reset();
    if (GoesOn(sequence)) co_await LobbyFeatures::Now().loadWorldContents(steps.updateMaps);
    if (GoesOn(sequence) && steps.connect) co_await EnterLobby(sequence);
    // Only the number is checked here, not the status, so a failed sequence gets past this line
    // and is reported, while a replaced one ends without a word.
    if (sequence != sequence_) co_return;

    if (!steps.connect) SetLastError(before, "");
    if (steps.forceUpdateConnectedTime) lastConnectTime_ = static_cast<float>(Time::Real());
    Debug::LogFormat("Connector:Connected - {0}, {1}", engine::EnumName(status_), lastError_);
    if (handlers_) handlers_->OnConnected(status_, lastError_);
}

// Asks the network only when forced or when nothing valid is stored. After a failed request
// ReadServer still runs, but with the status no longer Connecting it goes on only in single mode.
engine::Routine Connector::UpdateLiveConfig(bool force, int sequence) {
    std::string name = ConfigName();
    liveConfig_.Load(name);
    if (force || !liveConfig_.IsValid()) {
        LiveConfig::Clear(name);
        auto loaded = co_await Net::LiveConfig::Request(name);
        if (sequence != sequence_) co_return;
        if (loaded) {
            liveConfig_.Load(name);
        } else {
            Fail(Status::NetworkError, NetworkErrorsBase::StatusConfigApiFailed());
        }
    }
    ReadServer();
}

void Connector::ReadServer() {
    if (!serverSetting) return;
    // Comes before the status check because the local address needs nothing from the live
    // configuration.
    if (isSingleMode) {
        serverSetting->Parse(LocalRoom::UsualAddress() + ",local");
        return;
    }
    std::string server = liveConfig_.gameServerByCountry();
    // No server for the country isn't an error: the setting keeps the address it had.
    if (status_ != Status::Connecting || server.empty()) return;
    if (!serverSetting->Parse(server)) {
        return Fail(Status::NetworkError, NetworkErrorsBase::StatusConfigApiFailed());
    }
    KnownServers::Learn(serverSetting->Host);
    Debug::Log("Connector:UpdateConfig - server " + serverSetting->Text());
}

void Connector::CheckAppVersion() {
    // Sets the status without ending the sequence. EnterLobby remembers it as the wanted status
    // and restores it after the visit.
    if (QuveloService::IsNewerThanApp(liveConfig_.minVersion)) {
        SetLastError(Status::NeedAppUpdate, "NeedAppUpdate");
    }
}

/// A user with an old application also gets in, for the invitations that came meanwhile, but doesn't stay.
engine::Routine Connector::EnterLobby(int sequence) {
    // Writes the region in effect into the setting before entering, so that a choice stored by
    // SwitchRegion reaches it.
    if (serverSetting) serverSetting->IsGlobal = isGlobal();
    if (!streamDispatcher) {
        co_return Fail(Status::NetworkError, {RpcStatus::Unavailable, "", {}},
                       std::string(NetworkErrorsBase::UNAVAILABLE));
    }
    Debug::Log("Connector:EnterLobby " + (serverSetting ? serverSetting->Region() : ""));
    // Connecting or NeedAppUpdate at this point. Any difference after the wait means that the
    // entry failed or the lobby was released.
    Status wanted = status_;
    // The flag and the listeners must be in place before the request goes out; room information
    // that arrived earlier would be missed, and the wait would run into its time limit.
    waitRoomInfo_ = true;
    ListenToLobby();
    streamDispatcher->EnterLobby(Connector::Visitor(), qwcommonpb::RA_Lobby,
                                 [self = engine::Ref(*this)](const RpcStatus& status) {
                                     if (self) self->OnLobbyStatus(status);
                                 });
    co_await WaitForRoom(sequence);
    if (sequence != sequence_ || status_ != wanted) co_return;
    if (wanted == Status::NeedAppUpdate) {
        // ReleaseLobby resets the status to None, so NeedAppUpdate has to be set again after it.
        ReleaseLobby();
        co_return SetLastError(wanted, "NeedAppUpdate");
    }
    lastConnectTime_ = static_cast<float>(Time::Real());
    SetLastError(Status::Connected, "");
}

// Waits frame by frame until the room event or a failed status clears waitRoomInfo_. It adds two
// failures of its own: 60 seconds without an answer, which ends as GrpcError "DeadlineExceeded",
// and a stream that closed after having been open, which ends as NetworkError "EOF".
engine::Routine Connector::WaitForRoom(int sequence) {
    double latest = Time::Real() + mostEntrySeconds;
    bool entered = false;
    while (waitRoomInfo_ && GoesOn(sequence)) {
        co_await engine::NextFrame();
        if (sequence != sequence_) co_return;
        // A stream that isn't open yet looks just like one that was lost. Only after it has been
        // seen open once does a closed one count as a failure.
        entered = entered || streamDispatcher->IsStreamOpen();
        RpcStatus failure;
        if (Time::Real() > latest) failure = {RpcStatus::DeadlineExceeded, "", {}};
        if (entered && waitRoomInfo_ && !streamDispatcher->IsStreamOpen()) {
            failure = {RpcStatus::Unknown, "EOF", {}};
        }
        if (failure.Success() || !GoesOn(sequence)) continue;
        // Released first, since OnLobbyStatus itself does so only for a lost stream: after a
        // timeout the dispatcher would stay in use. The status must also be set after the release,
        // which resets it.
        ReleaseLobby();
        OnLobbyStatus(failure);
    }
}

void Connector::ListenToLobby() {
    // Drops the listeners of an earlier entry, which would otherwise handle the same event twice.
    lobby_.Restart();
    leaving_ = false;
    if (auto* exits = streamDispatcher->QueryEvent<ExitEvent>()) {
        exits->handler.Add(lobby_, [this](const std::string& user, int reason) {
            if (Account::IsMe(user)) OnExitLobby(reason);
        });
    }
    if (auto* invitations = streamDispatcher->QueryEvent<InviteEvent>()) {
        invitations->handler.Add(
            lobby_, [this](const qwpb::InviteInfo& invitation) { OnInvited(invitation); });
    }
    if (auto* rooms = streamDispatcher->QueryEvent<RoomInfoEvent>()) {
        rooms->handler.Add(lobby_, [this](const auto*) { waitRoomInfo_ = false; });
    }
    auto& application = ComponentEventsProxy::instance();
    application.onUpdate.Add(lobby_, [this] { OnFrame(); });
    application.onApplicationPause.Add(
        lobby_, [this](bool paused) { streamDispatcher->SetApplicationPause(paused); });
    application.onApplicationQuit.Add(lobby_, [this] {
        LiveConfig::Clear(ConfigName());
        SetInvitationData({});
        streamDispatcher->rpcManager().Exit();
    });
}

void Connector::OnFrame() {
    if (status_ == Status::GrpcError || status_ == Status::NetworkError) return;
    // Dispatched before the stream is checked, so an exit event handled here can set its own
    // reason. OnExitLobby then leaves a status other than Connected, and the general "Stream
    // removed" below doesn't replace it.
    streamDispatcher->DispatchFrame();
    if (streamDispatcher->IsStreamOpen()) return;
    // A server that just hangs up has let the user go too.
    if (leaving_) return FinishDisconnect();
    // Nobody else says that friends don't see the user any more.
    if (status_ == Status::Connected) OnLobbyStatus({RpcStatus::Unknown, "Stream removed", {}});
}

void Connector::Fail(Status status, const RpcStatus& reason, const std::string& error) {
    SetLastError(status, error.empty() ? reason.detail : error);
    if (handlers_) handlers_->OnException(reason, "");
}

// OK and Cancelled are no trouble. Codes above Unknown become GrpcError with the code's name, so
// 14 gives "Unavailable"; Unknown itself becomes NetworkError with the detail as its text. While
// leaving, any failure simply completes the exit.
void Connector::OnLobbyStatus(const RpcStatus& status) {
    if (status.code <= RpcStatus::Cancelled) return;
    if (leaving_) return FinishDisconnect();
    waitRoomInfo_ = false;
    // A server that began anew knows nobody: the next entry asks for a new token.
    if (status.code == RpcStatus::Unauthenticated) Account::RemoveMetadata("world");
    if (status.code > RpcStatus::Unknown) {
        return Fail(Status::GrpcError, status, CodeName(status.code));
    }
    if (StreamIsGone(status.detail)) ReleaseLobby();
    Fail(Status::NetworkError, status);
}

// --- Leaving ---------------------------------------------------------------------------------------

void Connector::ReleaseLobby() {
    lobby_.Restart();
    leaving_ = false;
    waitRoomInfo_ = false;
    invitations_.clear();
    status_ = Status::None;
    if (streamDispatcher) streamDispatcher->Dispose();
}

void Connector::Close() {
    Debug::Log("Connector:closed");
    joining_.Stop();
    // Taken out of the member before End is called, so whatever End sets off no longer finds it
    // here.
    if (auto going = std::exchange(going_, nullptr)) going->End();
    // Makes any waiting connect sequence stop at its next check. A pending onDisconnected_ is
    // dropped below without being called.
    ++sequence_;
    ReleaseLobby();
    onDisconnected_ = nullptr;
    handlers_ = nullptr;
    onlineRequest_.Restart();
}

// When not connected there is nobody to tell, so onDisconnected runs before this method returns.
// Otherwise the exit ends by whichever comes first: the exit event, the closed stream seen in
// OnFrame, or the time limit after the server's consent.
void Connector::Disconnect(std::function<void()> onDisconnected, OnFailed onFailed) {
    Debug::Log("Connector:Disconnect");
    if (handlers_) handlers_->OnDisconnect();
    onlineStates_.Clear();
    onDisconnected_ = std::move(onDisconnected);
    if (status_ != Status::Connected || !streamDispatcher) {
        ++sequence_;
        return FinishDisconnect();
    }
    leaving_ = true;
    streamDispatcher->rpcManager().Exit().Then(
        lobby_,
        [this](const auto&) {
            // Bound to lobby_, so an exit completed earlier cancels the timer through
            // ReleaseLobby.
            engine::After(lobby_, mostExitSeconds, [this] { FinishDisconnect(); });
        },
        [this, onFailed = std::move(onFailed)](const RpcStatus& status, const auto&) {
            // Without a connection the user has left, too.
            if (!streamDispatcher->IsStreamOpen()) return FinishDisconnect();
            // The server refused and the stream still stands: the user remains Connected with the
            // same listener, and the stored callback must not fire at some later exit.
            leaving_ = false;
            onDisconnected_ = nullptr;
            if (onFailed) return onFailed(status);
            if (handlers_) handlers_->OnException(status, "");
        });
}

void Connector::FinishDisconnect() {
    ReleaseLobby();
    handlers_ = nullptr;
    // Emptied before the call, so the callback can start a new connection or another Disconnect,
    // and a second finish finds nothing to call.
    auto onDisconnected = std::exchange(onDisconnected_, nullptr);
    if (onDisconnected) onDisconnected();
}

void Connector::OnExitLobby(int reason) {
    if (onDisconnected_) return FinishDisconnect();
    ReleaseLobby();
    // The listener is forgotten before it is told, so one that it sets during the call stays. A
    // reason without a text below ends the lobby with status None and no notice.
    auto* handlers = std::exchange(handlers_, nullptr);
    std::string_view error;
    if (reason == ExitEvent::DUPLICATED) error = NetworkErrorsBase::DUPLICATED;
    if (reason == ExitEvent::KICK_ALL || reason == ExitEvent::KICK) error = NetworkErrorsBase::KICK;
    if (reason == ExitEvent::PING_TIMEOUT) error = NetworkErrorsBase::PINGTIMEOUT;
    if (error.empty()) return;
    SetLastError(Status::NetworkError, std::string(error));
    if (handlers) handlers->OnDisconnected(static_cast<qwcommonpb::BanishReason>(reason));
}

void Connector::ResetAccount() {
    Account::Reset();
    LobbyFeatures::Now().forgetMapLists();
}

void Connector::DisconnectAndReset() {
    if (status_ == Status::Connecting) {
        Debug::LogWarning("Connector:DisconnectAndReset() while connecting");
        ++sequence_;
        // Cleared so that FinishDisconnect calls nobody: the account is reset right here instead.
        onDisconnected_ = nullptr;
        FinishDisconnect();
        return ResetAccount();
    }
    Disconnect(ResetAccount, [this](const RpcStatus&) {
        // The next user must not meet the former one's lobby.
        FinishDisconnect();
        ResetAccount();
    });
}

void Connector::OnDestroy() {
    Close();
    streamDispatcher = nullptr;
    NeedRegistration = nullptr;
}

// --- Coming back -----------------------------------------------------------------------------------

bool Connector::CheckConnection(bool checkOnly) {
    // NeedLogin passes as usable. For the other states the user gets at most one message, and none
    // while another toast is showing.
    if (status_ == Status::Connected || status_ == Status::NeedLogin) return true;
    if (checkOnly) return false;
    if (status_ == Status::NeedAppUpdate) {
        AskToUpdate({});
        return false;
    }
    if (Toast::IsAnyToastShowing()) return false;
    auto warn = [](const std::string& text) { Toast::Show(Toast::Type::Warning, text); };
    if (status_ == Status::UnderMaintenance) {
        warn(WorldLocalization::Get("QW_Popup_ServerMsg_CheckingServer"));
        return false;
    }
    const char* key = "QW_Lobby_Toast_ReconnectFail";
    if (status_ != Status::GrpcError && status_ != Status::NetworkError) {
        warn(WorldLocalization::Get(key));
        return false;
    }
    if (lastError_ == NetworkErrorsBase::DUPLICATED) key = "QW_Popup_ServerMsg_DuplicatedAccess";
    if (lastError_ == NetworkErrorsBase::KICK) key = "QW_Popup_ServerMsg_CheckServer";
    // The raw error follows the localized text: after a lost stream it ends in " (EOF)", for
    // example.
    warn(WorldLocalization::Get(key) + " (" + lastError_ + ")");
    if (handlers_) handlers_->SendErrorLog(lastError_);
    return false;
}

engine::RoutineOf<bool> Connector::CheckAndConnect() {
    // With reconnecting switched off in the world's properties this answers true without looking
    // at the connection.
    if (!WorldProperties::Instance().UseReconnectLobby() || CheckConnection(true)) co_return true;
    co_await ConnectServerOnly();
    co_return CheckConnection(false);
}

engine::Routine Connector::AfterConnecting(std::function<void()> next) {
    if (co_await CheckAndConnect()) next();
}

engine::Routine Connector::ConnectServerOnly() {
    // Trying again can't help an old application. CheckConnection, called next by CheckAndConnect,
    // asks for the update instead.
    if (status_ == Status::NeedAppUpdate) co_return;
    // The user wants it here.
    if (IsReplaced()) SetLastError(Status::None, "");
    // Long enough to be read.
    constexpr double leastSeconds = 3;
    constexpr double mostSeconds = 60;
    const WishCover cover("Server Connecting");
    double began = Time::Real();
    Toast::Show(Toast::Type::Info, WorldLocalization::Get("QW_Lobby_Toast_ReconnectTry"));
    if (status_ == Status::Connecting) {
        // Another sequence is already on its way, so this only waits for its outcome instead of
        // replacing it with a new number.
        while (status_ == Status::Connecting && Time::Real() < began + mostSeconds) {
            co_await engine::NextFrame();
        }
    } else if (streamDispatcher) {
        WorldLobby::Instance().EndReconnect();
        engine::Promise<bool> recovered;
        streamDispatcher->rpcManager().Recover(
            [recovered](bool stands) { recovered.Give(stands); });
        // No answer at all and a negative one are treated alike: both leave it to WorldLobby to
        // try again.
        auto stands = co_await recovered.Answer();
        Debug::LogErrorFormat("Connector: ConnectServerOnly() - {0}", stands && *stands);
        if (stands && *stands) {
            handlers_ = lastHandlers_;
            co_await ConnectCoroutine({});
        } else {
            // The server may be back later, or another one in its place.
            WorldLobby::Instance().TryReconnect();
        }
    }
    // After an attempt of 1.2 seconds this waits another 1.8; after 3 or more it doesn't wait.
    double left = began + leastSeconds - Time::Real();
    if (left > 0) co_await engine::RealSeconds(left);
}

// Stores the new region, leaves the lobby and enters again, putting the old choice back whenever
// that doesn't succeed. It calls EnterLobby directly, so configuration and server address stay as
// they were and only the region changes.
engine::Routine Connector::SwitchRegion(bool global, std::function<void(bool)> onResult) {
    if (!co_await CheckAndConnect()) co_return onResult(false);
    bool before = isGlobal();
    if (global != before) LobbyFeatures::Now().forgetMapSearch();
    auto choose = [](bool region) { NativePreference::SetInt(StringKey::CURRENT_REGION, region); };
    choose(global);

    // FinishDisconnect forgets the listener, so it is kept here and put back for the new entry.
    auto* handlers = handlers_;
    // Also answered when something else ends the lobby: then nobody keeps the promise.
    auto leaving = [this] {
        engine::Promise<bool> left;
        Disconnect([left] { left.Give(true); },
                   [left](const RpcStatus& status) {
                       left.Give(false);
                       WarnOfExit(status);
                   });
        return left.Answer();
    }();
    auto hasLeft = co_await leaving;
    // Empty when the promise was dropped unanswered, as Close does with the callback; false when
    // the server refused.
    if (!hasLeft || !*hasLeft) {
        choose(before);
        co_return onResult(false);
    }
    handlers_ = handlers;
    Account::RemoveMetadata("world");
    int sequence = ++sequence_;
    // WaitForRoom goes on only while the status allows it. With the None left by the exit it would
    // return at once.
    SetLastError(Status::Connecting, "");
    co_await EnterLobby(sequence);
    bool arrived = sequence == sequence_ && status_ == Status::Connected;
    if (!arrived) choose(before);
    // A newer sequence may already rely on the listener, so it is cleared only when this one is
    // still the latest.
    if (!arrived && sequence == sequence_) handlers_ = nullptr;
    onResult(arrived);
}

void Connector::WarnOfExit(const RpcStatus& status) {
    std::string suffix = " (" + CodeName(status.code) + ", " + status.detail + ")";
    Toast::Show(Toast::Type::Warning,
                WorldLocalization::Get("QW_Popup_ServerError_Acess") + suffix);
    Debug::LogWarning("Connector: can't leave the lobby" + suffix);
}

// --- Versions and content --------------------------------------------------------------------------

bool Connector::CheckMapVersion(const std::string& minVersion,
                                std::function<void(bool cancelled)> onNext) {
    if (!QuveloService::IsNewerThanApp(minVersion)) return true;
    AskToUpdate(std::move(onNext));
    return false;
}

void Connector::SetupAssetAddressing(const Net::LiveConfig& config) {
    std::string base = config.cdnUrl;
    // Without a CDN address the content comes from the folder shipped with the application. The
    // version is stored in either case.
    if (base.empty()) {
        base = (engine::Files::In(engine::Folder::Streaming) / "com.quvelo.addressables").string();
    }
    engine::Preferences::SetText(AssetAddressing::RuntimeDataPath, base);
    engine::Preferences::SetText(AssetAddressing::RuntimeDataPathOption, config.cdnVersion);
}

void Connector::ClearCache() {
    AssetAddressing::Terminate();
    WorldLobby::Instance().Reconnect();
    engine::BundleCache::ClearEverything();
}

}  // namespace VezeZurozu::Net::World
