/*
 * Keeps one channel to a game server and the address it should lead to, and treats the two apart.
 * Changing host or port leaves an open channel alone; `ShutdownOutdated` compares the two and
 * closes it, and `channel()` makes the next one when it is first needed. The Change methods also
 * save the address, so the next `Initialize` takes it instead of the one it is given.
 * `UpdateServerToken` chooses the account's current headers, which `Send` then reads for its
 * calls, so it has to be done before them.
 */
#include "module/app/world-network/connection/RpcManagerBase.h"

#include "engine/base/Enum.h"
#include "engine/base/Preferences.h"
#include "engine/base/Text.h"
#include "engine/base/Time.h"
#include "module/QUVELO.API/QuveloService.h"
#include "module/QUVELO.Common/base/Debug.h"
#include "module/app/world-network/connection/Account.h"
#include "module/app/world-network/connection/KnownServers.h"
#include "module/app/world-network/connection/LocalRoom.h"
#include "module/app/world-network/connection/ServerSetting.h"
#include "module/app/world-network/connection/WorldProperties.h"
#include "module/app/world-protocol/qw.pb.h"

ENGINE_ENUM(engine::ChannelState, Idle, Connecting, Ready, TransientFailure, Shutdown)

namespace VezeZurozu::Net {

using engine::ChannelState;
using engine::RpcStatus;

namespace {

constexpr double recoverySeconds = 20;

/// Their usual port may be taken; then the room has another one.
bool IsSinglePlayer(const std::string& host, int32_t port) {
    // Host and port are compared as one text, so the same host with another port is another
    // server.
    std::string address = ServerAddress{host, port}.Text();
    return address == LocalRoom::UsualAddress() || address == LocalRoom::Now().address;
}

// A property of 0 or less leaves its option out, and gRPC's own default holds. The properties are
// read whenever a channel is made, so a change in them doesn't reach one that exists.
engine::Channel::Options Backoff() {
    const WorldProperties& properties = WorldProperties::Instance();
    engine::Channel::Options options;
    auto add = [&](const char* name, int32_t milliseconds) {
        if (milliseconds > 0) options.emplace_back(name, milliseconds);
    };
    add("grpc.initial_reconnect_backoff_ms", properties.grpcInitialReconnectBackoff);
    add("grpc.min_reconnect_backoff_ms", properties.grpcMinReconnectBackoff);
    add("grpc.max_reconnect_backoff_ms", properties.grpcMaxReconnectBackoff);
    return options;
}

struct Maker {
    RpcManagerBase::Connect connect = [](const std::string& address,
                                         const engine::Channel::Options& options) {
        return std::make_unique<engine::Channel>(address, options);
    };
};
engine::Global<Maker> maker;
engine::Global<LocalRoom> localRoom;

}  // namespace

LocalRoom& LocalRoom::Now() { return *localRoom; }

// Hands out a reference to one function that all managers share: whoever assigns to it changes how
// each later channel is made.
RpcManagerBase::Connect& RpcManagerBase::MakeChannel() { return maker->connect; }

RpcManagerBase::RpcManagerBase(std::string kind, std::string settingsKey)
    : kind_(std::move(kind)), settingsKey_(std::move(settingsKey)) {}

RpcManagerBase::~RpcManagerBase() = default;

void RpcManagerBase::Initialize(const ServerSetting& server) {
    // A saved address was known when it was gone to, unless it was a single-player map's.
    if (LoadSettings()) return;
    region = server.Region();
    // Comes before the check below, which reads the new `host` and `port` from the members.
    PointTo(server.Host, server.Port);
    if (!IsSinglePlayer(host, port)) KnownServers::Learn(host);
}

void RpcManagerBase::Dispose() {
    // The next connection leads elsewhere.
    PointTo({}, 0);
    Shutdown();
    // `Shutdown` touches only `channel_`, so the one set aside by `Replace` has to go by itself.
    former_.reset();
}

// --- The connection --------------------------------------------------------------------------------

std::string RpcManagerBase::address() const { return ServerAddress{host, port}.Text(); }

// A channel that isn't shut down is returned even when the address has changed since. Whoever
// needs the new server calls `ShutdownOutdated` first.
engine::Channel& RpcManagerBase::channel() {
    if (!channel_ || channel_->State() == ChannelState::Shutdown) {
        // Remembered as it is now, since `host` and `port` may move on while the channel lives.
        channelAddress_ = address();
        channel_ = MakeChannel()(channelAddress_, Backoff());
        Debug::LogFormat("RpcManager: new Channel({0}:{1})", host, port);
    }
    return *channel_;
}

std::string RpcManagerBase::channelState() const {
    return channel_ ? std::string(engine::EnumName(channel_->State())) : "n/a";
}

void RpcManagerBase::Shutdown() {
    if (!channel_) return;
    Debug::Log("RpcManagerBase: Shutdown");
    channel_->Close();
    channel_.reset();
}

// A change that was taken back costs nothing: with a channel made for port 7001, going to 7002 and
// back to 7001 before this call leaves it open.
bool RpcManagerBase::ShutdownOutdated() {
    if (!channel_ || channelAddress_ == address()) return false;
    Shutdown();
    return true;
}

void RpcManagerBase::Recover(std::function<void(bool)> callback, std::optional<double> errorAt) {
    double now = engine::Time::Real();
    // The 20 seconds count from the error, not from this call. With an error at 100 and a call at
    // 105, 15 are left; at 130 it would be -10, which is raised to 0 below.
    double left = errorAt.value_or(now) + recoverySeconds - now;
    ChannelState state = channel_ ? channel_->State() : ChannelState::Shutdown;
    Debug::LogFormat("RpcManagerBase:Recover {0}", channelState());
    // The callback runs before `Recover` returns here, so callers must be ready for it at once.
    if (state == ChannelState::Ready) return callback(true);
    // These aren't waited for but dropped, and `channel()` below makes a new one for the present
    // address. A channel that is connecting or has failed for the moment is kept and given the
    // time that is left.
    if (state == ChannelState::Idle || state == ChannelState::Shutdown) Shutdown();
    // Empty once the manager is gone. The callback still comes then, but with false, so nobody
    // waits in vain.
    engine::Ref<const engine::Tracked> self(scope_);
    channel()
        .Connect(std::max(left, 0.0))
        .Then(engine::Always(),
              [self, callback = std::move(callback)](const engine::Result<bool>& connected) {
                  callback(self && connected && *connected);
              });
}

// The old channel isn't closed, so calls that wait on it can still end. Only one is kept: a second
// `Replace` destroys the one before it. Without a channel nothing changes.
void RpcManagerBase::Replace() {
    if (channel_) former_ = std::move(channel_);
}

// --- The address -----------------------------------------------------------------------------------

void RpcManagerBase::PointTo(std::string newHost, int32_t newPort) {
    // Has to look before the members are overwritten. Only a step between single-player and other
    // servers removes the headers, so that `UpdateServerToken` gets new ones; between two ordinary
    // servers they stay. That is why every change of address goes through here.
    if (IsSinglePlayer(host, port) != IsSinglePlayer(newHost, newPort)) {
        Account::RemoveMetadata(kind_);
    }
    host = std::move(newHost);
    port = newPort;
}

// Text without exactly one colon is logged and gives false, the same as the present address does.
// A port that can't be read or is out of range, as in "host:70000", gives an error.
engine::Result<bool> RpcManagerBase::ChangeAddress(std::string_view newAddress) {
    auto parts = engine::Text::Split(newAddress, ':');
    if (parts.size() != 2) {
        Debug::LogError("Failed to change address, invalid format(" + std::string(newAddress) +
                        ")");
        return false;
    }
    auto parsed = ServerAddress::Parse(newAddress);
    if (!parsed) {
        return engine::Error{"no port: " + std::string(newAddress), RpcStatus::Unknown};
    }
    // An empty host means the present one: ":7002" changes only the port. Hosts are the same
    // whatever their letter case.
    bool sameHost =
        parsed->host.empty() || engine::Text::Equal(parsed->host, host, engine::LetterCase::Any);
    if (sameHost && parsed->port == port) return false;
    PointTo(parsed->host.empty() ? host : parsed->host, parsed->port);
    SaveSettings();
    Debug::Log("ChangeAddress: " + std::string(newAddress));
    return true;
}

bool RpcManagerBase::ChangeHost(std::string_view newHost) {
    if (newHost.empty() || engine::Text::Equal(newHost, host, engine::LetterCase::Any))
        return false;
    PointTo(std::string(newHost), port);
    SaveSettings();
    return true;
}

bool RpcManagerBase::ChangePort(int32_t newPort) {
    if (newPort == port) return false;
    PointTo(host, newPort);
    SaveSettings();
    return true;
}

// Writes "region,host,port", the order in which `LoadSettings` reads the parts.
void RpcManagerBase::SaveSettings() const {
    engine::Preferences::SetText(engine::Key(settingsKey_),
                                 region + "," + host + "," + std::to_string(port));
    Debug::LogFormat("RpcManagerBase:SaveSettings({0}:{1},{2})", host, port, region);
}

bool RpcManagerBase::LoadSettings() {
    auto parts = engine::Text::Split(engine::Preferences::Text(engine::Key(settingsKey_)), ',');
    // Deleted before it is looked at: a saved address serves for one connection, and text that
    // can't be read isn't met again.
    DeleteSettings();
    // A missing preference has fewer than three parts and ends as false below, before any member
    // was changed.
    auto savedPort = parts.size() < 3 ? std::nullopt : engine::Text::Read<int32_t>(parts[2]);
    if (!savedPort) {
        Debug::Log("RpcManagerBase:LoadSettings(false)");
        return false;
    }
    region = parts[0];
    PointTo(parts[1], *savedPort);
    Debug::LogFormat("RpcManagerBase:LoadSettings({0}:{1},{2})", host, port, region);
    return true;
}

void RpcManagerBase::DeleteSettings() const {
    engine::Preferences::Delete(engine::Key(settingsKey_));
}

// --- Calls -----------------------------------------------------------------------------------------

const engine::RpcHeaders& RpcManagerBase::Headers() { return Account::metadata(); }

// Labelled calls are timed on the way. The caller gets the same answer with or without a label.
engine::Answer<engine::RpcReply> RpcManagerBase::Send(const char* path, std::string request,
                                                      const std::string& label, double seconds) {
    auto reply =
        channel().Call(path, std::move(request), Headers(), seconds > 0 ? seconds : timeout);
    if (label.empty()) return reply;
    // Bound to `scope_`, as it uses `this`: when the manager goes, the timing is dropped.
    reply.Then(scope_, [this, label, began = engine::Time::Real()](
                           const engine::Result<engine::RpcReply>& result) {
        if (!result || !result->status.Success()) return;
        OnReplied(label, static_cast<float>(engine::Time::Real() - began));
    });
    return reply;
}

// Takes the cheapest way that works: headers the account already has, then the single-player
// room's own word, and only then a question to the server.
engine::Answer<> RpcManagerBase::UpdateServerToken() {
    if (Account::HasMetadata(kind_)) {
        Account::SetCurrentMetadata(kind_);
        return engine::Result<>(engine::Nothing());
    }
    // The room on this device has its token at hand, so nothing is sent.
    if (address() == LocalRoom::Now().address) {
        Account::CreateMetadata(kind_, LocalRoom::Now().word, region);
        return engine::Result<>(engine::Nothing());
    }
    qwpb::ReqServerToken request;
    request.set_token(Account::quveloToken());
    request.set_accountid(Account::id());
    request.set_duid(QuveloService::DUID());
    request.set_version(QuveloService::Version());
    engine::Promise<> done;
    // Longer than other calls: the server asks the service about the user. Twice this is less than the way in may take.
    constexpr double mostSeconds = 25;
    // Sent without the account's headers, as the token to be had is what they are made from; the
    // request itself names the user. The listener holds copies of kind and region instead of
    // `this`, so it may outlive the manager and isn't misled by a change of region.
    ServiceClient(channel())
        .Call(QCommon::ServerToken, request, {}, mostSeconds)
        .Then(engine::Always(),
              [done, kind = kind_, region = region, account = Account::ResetCount()](
                  const engine::Result<qwpb::ResServerToken>& response) {
                  // The count was taken when the request was sent. If it differs now, storing this
                  // token would give the next user the headers of the former one.
                  if (account != Account::ResetCount()) {
                      return done.Give(engine::Error{"", RpcStatus::Cancelled});
                  }
                  if (!response) return done.Give(response.Error());
                  if (response->servertoken().empty()) {
                      Debug::LogWarning("The server gave an empty token");
                  }
                  Account::CreateMetadata(kind, response->servertoken(), region);
                  done.Give(engine::Nothing());
              });
    return done.Answer();
}

}  // namespace VezeZurozu::Net
