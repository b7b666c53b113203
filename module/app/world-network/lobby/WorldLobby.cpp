/*
 * Holds the user's connection to the lobby and decides when a request may touch it. ConnectWorld
 * starts Run, which may wait for an avatar or disconnect first, and then Connect, which opens
 * nothing in a room or after a replacement. The connector reports back through OnConnected,
 * OnDisconnected and OnException, and these share one counter and one timer for further tries. The
 * shell's callback lies in a single field, and the first outcome that reaches Answer uses it up.
 */
#include "module/app/world-network/lobby/WorldLobby.h"

#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "engine/base/OfUser.h"
#include "engine/base/Preferences.h"
#include "engine/base/SureCallback.h"
#include "engine/device/Device.h"
#include "engine/scene/Scenes.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.API/QuveloRuntimeSettings.h"
#include "module/QUVELO.API/catalogue/QuveloContentVersions.h"
#include "module/QUVELO.API/session/QuveloUserInfo.h"
#include "module/QUVELO.Common/text/WorldLocalization.h"
#include "module/QUVELO.GUI/screen/Loading.h"
#include "module/QUVELO.GUI/screen/Toast.h"
#include "module/app/application/SceneChange.h"
#include "module/app/avatar/QuveloDeformHelper.h"
#include "module/app/world-network/connection/Account.h"
#include "module/app/world-network/connection/KnownServers.h"
#include "module/app/world-network/connection/StringKey.h"
#include "module/app/world-network/lobby/NativeProxyWorld.h"
#include "module/app/world-protocol/qw.pb.h"

using engine::Format;
using engine::Log;
using MasterData::WorldLocalization;
using VezeZurozu::Net::NetworkErrorsBase;
using Status = WorldLobby::Connector::Status;

namespace {

engine::OfUser<WorldLobby> instance;

const engine::HeldKey& orientationKey = VezeZurozu::Net::World::StringKey::LAST_ORIENTATION;

const std::string& ConfigName() { return QuveloRuntimeSettings::Active().worldAPIHost; }

bool CanConnect() {
    return QuveloUserInfo::IsActived() && QuveloUserInfo::Instance().HasCharacter();
}

/// A world's room has the lobby's connection, and a party's calls would go on with the lobby's token.
bool IsInRoom() {
    // A world is known by what SceneChange has open, a party only by the name of the active scene.
    return SceneChange::WhatIsOpen() == SceneChange::Open::World ||
           engine::Scenes::Active().Name() == "game";
}

// What the lobby tries again without a word.
constexpr std::string_view silentCodes[] = {"90001", "90005", "90006", "90007", "90008", "90009",
                                            "90010", "90201", "90202", "90300", "10001", "10004",
                                            "10005", "10110", "10033", "10105", "10127"};

/// The others are for the log.
constexpr std::pair<std::string_view, const char*> joinFailures[] = {
    {"10002", "QW_Popup_ServerError_Move"},
    {"10009", "QW_Popup_ServerError_Move"},
    {"10115", "QW_Popup_NotEnoughSpace"}};

}  // namespace

WorldLobby& WorldLobby::Instance() { return *instance; }

// Asks for the connector by instance(), because TheConnector() throws and a destructor must not.
// The handlers are taken off so that the connector doesn't point to a lobby that has ended.
WorldLobby::~WorldLobby() {
    Connector* connector = Connector::instance();
    if (!connector) return;
    connector->Close();
    connector->SetLobbyHandlers(nullptr);
}

WorldLobby::Connector& WorldLobby::TheConnector() {
    Connector* connector = Connector::instance();
    if (!connector) throw std::logic_error("the content has no connector for worlds");
    return *connector;
}

// --- Connecting ------------------------------------------------------------------------------------

void WorldLobby::ConnectWorld(std::function<void(Status)> callback) {
    // Stored before the start, since Connect may answer without any call to the server, for
    // example in a room.
    nativeCallback_ = std::move(callback);
    ConnectWorld(Flags());
}

void WorldLobby::ConnectWorld(Flags flags) { engine::Dispatcher::Start(Run(flags), *this); }

void WorldLobby::ResumeWorld() {
    resume_.End();
    // The flags are taken out before the call, because Run stores them again when the user still
    // can't connect. With nothing waiting, this does nothing.
    if (auto flags = std::exchange(delayConnect_, std::nullopt)) ConnectWorld(*flags);
}

engine::Routine WorldLobby::Run(Flags flags) {
    Connector& connector = TheConnector();
    Log::Info(Format("QuveloApplication:ConnectWorld() {0}, {1}, {2} - {3}", flags.disconnect,
                     flags.clearConfig, flags.resetAccount, int(connector.status())));
    // A request from outside begins a new series. A timer left running would connect a second
    // time.
    EndReconnect();
    if (QuveloRuntimeSettings::Active().worldWebHost.empty()) co_return;
    if (!CanConnect()) {
        // Later flags replace earlier ones, and the old watch ends first, so that only one waits.
        delayConnect_ = flags;
        resume_.End();
        resume_ = engine::WatchOnce(
            *this, CanConnect, [](bool can) { return can; }, [this](bool) { ResumeWorld(); });
        co_return;
    }
    if (flags.clearConfig) VezeZurozu::Net::LiveConfig::Clear(ConfigName());
    if (flags.disconnect && connector.status() == Status::Connected) {
        // Connect has to wait for the end of the disconnection: as long as the status is Connected
        // it would merely answer. The flag is copied into the callback because this routine is
        // over by the time it runs.
        connector.Disconnect([this, reset = flags.resetAccount] {
            engine::Dispatcher::Start(Connect(reset), *this);
        });
        co_return;
    }
    co_await Connect(flags.resetAccount);
}

engine::Routine WorldLobby::Connect(bool resetAccount) {
    Connector& connector = TheConnector();
    // The way out of it leads here again.
    if (IsInRoom()) co_return Answer(connector.status());
    // Two devices that both come back by themselves would throw each other out for ever.
    if (connector.IsReplaced()) co_return Answer(connector.status());
    // Has to exist before the handlers are set: OnException and SendErrorLog use it without a
    // check.
    if (!errors_) CreateErrors();
    if (resetAccount) VezeZurozu::Net::Account::Reset();
    connector.SetLobbyHandlers(this);
    // The first four statuses mean that no connection stands or is on its way. Any other one is
    // answered as it is, so a caller who comes during Connecting hears Connecting and not the
    // later outcome.
    switch (connector.status()) {
        case Status::None:
        case Status::NeedLocalization:
        case Status::GrpcError:
        case Status::NetworkError:
            // The outcome arrives in `OnConnected`.
            co_await connector.ConnectCoroutine({.updateLiveConfig = firstLogin_,
                                                 .updateFollowings = true,
                                                 .updateMaps = firstLogin_});
            break;
        default:
            if (connector.status() == Status::Connected) reconnectCount_ = 0;
            Answer(connector.status());
    }
}

void WorldLobby::Answer(Status status) {
    // The field is emptied before the call, so the callback may itself ask for a connection with a
    // new callback, and no outcome is told twice.
    if (auto callback = std::exchange(nativeCallback_, nullptr)) callback(status);
}

void WorldLobby::DisconnectWorld(bool reset) {
    // `OnDisconnect` doesn't come after the server has removed the user.
    EndReconnect();
    Connector& connector = TheConnector();
    // A reset goes through in any status. Without it only a finished connection is left, and one
    // that is still being made stays; GiveWay ends that one too.
    if (reset) {
        connector.DisconnectAndReset();
    } else if (connector.status() == Status::Connected) {
        connector.Disconnect();
    }
}

void WorldLobby::GiveWay() {
    EndReconnect();
    Connector& connector = TheConnector();
    // Close cuts the stream at once, while Disconnect leaves it open until the server has let the
    // user go.
    if (connector.status() != Status::None) connector.Close();
}

void WorldLobby::FollowUser() {
    Connector* connector = Connector::instance();
    Status status = connector ? connector->status() : Status::None;
    // Signing in alone brings nobody into the lobby. It is made anew for those who were in it or
    // on their way, and for those whom another device has replaced.
    bool wasThere = status == Status::Connected || status == Status::Connecting;
    if (!wasThere && !(connector && connector->IsReplaced())) return;
    // The old connection has to go first, or Connect would find it Connected and keep the former
    // user's login.
    GiveWay();
    ConnectWorld(Flags());
}

void WorldLobby::ChangeRegion(bool isGlobal, std::function<void(bool)> callback) {
    if (QuveloRuntimeSettings::Active().IsChina()) {
        Log::Warning("region is not available in china");
        return callback(false);
    }
    // The lambda captures nothing and takes its values as parameters, which live in the routine's
    // own frame after ChangeRegion has returned. The loading screen lives there too and goes when
    // the switch ends.
    auto change = [](bool global, std::function<void(bool)> answer) -> engine::Routine {
        Loading::LoadingScope loading = Loading::Create();
        co_await TheConnector().SwitchRegion(global, std::move(answer));
    };
    // Also one that ends half-way has an answer.
    engine::SureCallback<bool> answer(std::move(callback), false);
    engine::Dispatcher::Start(change(isGlobal, answer), *this);
}

// --- Trying again ----------------------------------------------------------------------------------

void WorldLobby::OnConnected(Status status, const std::string&) {
    if (status == Status::Connected) {
        // From now on a connection no longer asks for the live config and the maps. A failed first
        // login leaves the flag set, so the next try still asks for them.
        firstLogin_ = false;
        reconnectCount_ = 0;
    } else if (reconnectCount_ > 0) {
        // The failure itself may have been told already: it counts once.
        if (!isWaiting_ && reconnectCount_ <= RECONNECT_MAX) TryReconnect();
        return;
    }
    // Reached by a success and by a failure outside a series. Within a series the caller hears
    // nothing until a try succeeds or the tries are used up.
    Answer(status);
}

void WorldLobby::OnDisconnected(qwcommonpb::BanishReason reason) {
    // Other reasons start no new try. BR_Duplicated is one of them, so a replaced user isn't
    // brought back from here.
    if (reason == qwcommonpb::BR_Kick || reason == qwcommonpb::BR_PingTimeout) TryReconnect();
}

void WorldLobby::TryReconnect() {
    // Counted before it is compared: calls one to five give 1 to 5 and set the timer, the sixth
    // gives 6 and answers with the present status. The count then stays above the limit, so
    // further failures start nothing until it is set back to 0.
    if (++reconnectCount_ > RECONNECT_MAX) {
        Log::Info("[Background Lobby] Reconnection reached MAX");
        return Answer(TheConnector().status());
    }
    // There is one timer at most. A second call during the wait starts the five seconds again, and
    // it has been counted as well.
    reconnect_.End();
    isWaiting_ = true;
    reconnect_ = engine::After(*this, RECONNECT_TIME, [this] {
        // Cleared before Connect, so that a failure of this new try is counted by OnConnected
        // again.
        isWaiting_ = false;
        Log::Info(Format("[Background Lobby] Reconnecting: {0}", reconnectCount_));
        engine::Dispatcher::Start(Connect(false), *this);
    });
}

// Timer, mark and count belong together: a mark left true without a timer would make OnConnected
// wait for a try that doesn't come.
void WorldLobby::EndReconnect() {
    reconnect_.End();
    isWaiting_ = false;
    reconnectCount_ = 0;
}

// --- Errors and invitations ------------------------------------------------------------------------

void WorldLobby::CreateErrors() {
    using UI = NetworkErrorsBase::UI;
    errors_.emplace(static_cast<IHandlers&>(*this), nullptr, true);
    // Builds the handling for one code: a line in the log and another try, with nothing on the
    // screen. It keeps `this`, which holds because errors_ is a member of the lobby.
    auto again = [this](std::string_view code) {
        return NetworkErrorsBase::HandlingParam{
            .mode = UI::Log,
            .text = "[Background Lobby] Error: " + std::string(code),
            .onHandling = [this](const std::string&) { TryReconnect(); }};
    };
    for (std::string_view code : silentCodes) errors_->SetUnknownHandling(code, again(code));
    // The same three when the library says so, not the server; and a server that began anew.
    constexpr std::pair<int, std::string_view> statuses[] = {
        {engine::RpcStatus::DeadlineExceeded, NetworkErrorsBase::DEADLINEEXCEED},
        {engine::RpcStatus::ResourceExhausted, NetworkErrorsBase::RESOURCEEXHAUSTED},
        {engine::RpcStatus::Unavailable, NetworkErrorsBase::UNAVAILABLE},
        {engine::RpcStatus::Unauthenticated, NetworkErrorsBase::UNDEFINED_STATUS}};
    for (auto [status, code] : statuses) errors_->SetStatusHandling(status, again(code));
    // These go to the user as a box with one button. Pressing it empties the stored invitation, so
    // the room that refused isn't kept for a later entry.
    for (auto [code, text] : joinFailures) {
        errors_->SetUnknownHandling(
            code, {.mode = UI::OK, .text = text, .onHandling = [](const std::string&) {
                       Connector::SetInvitationData({});
                   }});
    }
}

void WorldLobby::OnInvited(const Invited& invitation) { NativeProxyWorld::Invite(invitation); }

void WorldLobby::OnException(const engine::RpcStatus& status, const std::string& userId) {
    errors_->HandleErrors(status, {.userId = userId});
}

void WorldLobby::OnJoinFailed(const engine::RpcStatus& status, const std::string& userId) {
    // Codes with a box of their own take the usual way through errors_. The rest mustn't, since
    // the lobby's handling of a silent code such as "10001" would try again without telling the
    // user why the join failed. They are logged and shown as a general toast instead.
    auto hasCode = [&status](const auto& failure) { return failure.first == status.detail; };
    if (std::ranges::any_of(joinFailures, hasCode)) return OnException(status, userId);
    SendErrorLog(status.detail);
    Toast::Show(Toast::Type::Warning, WorldLocalization::Get("QW_Popup_ServerError_Acess"));
}

void WorldLobby::SendErrorLog(const std::string& errorCode) {
    errors_->SendErrorFerrow(errorCode, "");
}

void WorldLobby::OnSystemPopup(Popup popup) {
    // An empty key means that the popup has no such text, so it isn't looked up.
    auto read = [](const std::string& key) {
        return key.empty() ? key : WorldLocalization::Get(key);
    };
    NativeProxyWorld::OpenSystemPopup({.title = read(popup.title),
                                       .text = read(popup.text),
                                       .confirm = read(popup.confirm),
                                       .cancel = read(popup.cancel),
                                       .confirmAction = popup.onOK,
                                       .cancelAction = popup.onCancel});
}

// --- Rooms -----------------------------------------------------------------------------------------

void WorldLobby::QuickEnter(int mapType, const std::string& mapCode, const std::string& mapId,
                            ReferrerType referrer, std::function<void(bool)> callback) {
    // The map's type, code and id are passed on as they came, zero and empty ones too. Only the
    // room's size is worked out here, from the map's code.
    qwcommonpb::RoomOption option;
    option.set_maptype(qwcommonpb::MapType_Enum(mapType));
    option.set_mapcode(mapCode);
    option.set_mapid(mapId);
    option.set_maxusercount(VezeZurozu::Net::World::LobbyFeatures::Now().roomCapacity(mapCode));
    option.set_enablespectator(true);
    TheConnector().QuickEnterRoom(option, referrer, std::move(callback));
}

void WorldLobby::EnterRoom(const std::string& region, const std::string& address,
                           const std::string& division, int playType, ReferrerType referrer,
                           const std::string& mapAppVersion) {
    // The shell has it from the service's list.
    VezeZurozu::Net::KnownServers::Learn(address);
    Connector& connector = TheConnector();
    // An empty region stands for the one that the connector is set to at present.
    Connector::SetReferrerInfo(
        {.region = region.empty() ? connector.serverSetting->Region() : region,
         .fromLobby = true,
         .type = referrer,
         .isPortrait = true});
    connector.EnterRoom(address, division, qwcommonpb::RoomPlayType_Enum(playType), mapAppVersion);
}

void WorldLobby::SetLastOrientation(bool isPortrait) {
    // The enum's number is what is stored, so a change of the numbers would alter the meaning of
    // values already on the device. Whatever isn't portrait is kept as LandscapeLeft.
    engine::Preferences::SetInt(
        orientationKey,
        int32_t(isPortrait ? engine::Orientation::Portrait : engine::Orientation::LandscapeLeft));
}
engine::Orientation WorldLobby::LastOrientation() {
    // Before anything has been stored the answer is LandscapeLeft.
    return engine::Orientation(
        engine::Preferences::Int(orientationKey, int32_t(engine::Orientation::LandscapeLeft)));
}

// --- Start-up --------------------------------------------------------------------------------------

engine::Routine WorldLobby::InitializeWorldLobby() {
    // Left over from a party that was never left.
    VezeZurozu::Net::QuveloDeformHelper::Clear();
    VezeZurozu::Net::LiveConfig::Clear(ConfigName());
    engine::Device::Now().runInBackground = true;
    // The four requests run one after the other, so the step takes as long as all of them
    // together.
    co_await QuveloContentVersions::NoticesRequest();
    co_await QuveloContentVersions::WorldRequest();
    co_await QuveloContentVersions::WorldCameraRequest();
    co_await QuveloContentVersions::WorldPopupEventsRequest();
}
