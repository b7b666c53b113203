#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include "engine/base/Ref.h"
#include "module/app/world-network/connection/UnaryResult.h"

namespace VezeZurozu::Net {

class ServerSetting;

/// Holds the connection to one game server: where it points, its headers and deadlines, and how it is
/// brought back. Main thread; nothing here waits for the network.
class RpcManagerBase {
public:
    /// `kind` names the account's headers, "world" or "party"; `settingsKey` the preference that carries
    /// the address over to the next connection.
    RpcManagerBase(std::string kind, std::string settingsKey);
    virtual ~RpcManagerBase();
    RpcManagerBase(const RpcManagerBase&) = delete;
    RpcManagerBase& operator=(const RpcManagerBase&) = delete;

    std::string region;
    std::string host;
    int32_t port = 0;
    /// Seconds that a call may take.
    double timeout = 20;

    /// Takes the saved address if there is one, else the server's.
    virtual void Initialize(const ServerSetting& server);
    /// Ends the connection and all that runs over it.
    virtual void Dispose();

    std::string address() const;
    /// Made when there is none.
    engine::Channel& channel();
    /// "n/a" without a connection.
    std::string channelState() const;

    /// Points to another server from the next connection on, and tells whether it is another one. Text that
    /// isn't "host:port" changes nothing; an error says that its port is no number.
    engine::Result<bool> ChangeAddress(std::string_view newAddress);
    bool ChangeHost(std::string_view newHost);
    bool ChangePort(int32_t newPort);
    void Shutdown();
    /// Ends the connection if it leads to another server than the address says, and tells whether it did.
    bool ShutdownOutdated();
    /// Brings the connection back and tells whether it stands, at the latest 20 seconds after the error,
    /// a time of `engine::Time::Real`.
    void Recover(std::function<void(bool)> callback, std::optional<double> errorAt = {});
    /// After a silence, as the connection may be dead and still look well: later calls go over a new one. Those that
    /// wait end in their own time.
    void Replace();

    /// For whoever leaves a room for another one: the next `Initialize` stays on this server.
    void SaveRoomServerSetting() const { SaveSettings(); }
    void SaveSettings() const;
    bool LoadSettings();
    void DeleteSettings() const;

    /// Makes the account's headers for this kind of server the current ones, asking the server for them when
    /// there are none. The error has the status's code and detail: "cancelled" when the account was reset
    /// meanwhile, since the answer is the former user's then.
    engine::Answer<> UpdateServerToken();

    /// How connections are made; tests make their own.
    using Connect = std::function<std::unique_ptr<engine::Channel>(
        const std::string& address, const engine::Channel::Options& options)>;
    static Connect& MakeChannel();

protected:
    /// Sends a call with the account's headers. 0 seconds are the usual time.
    template <typename Request, typename Response>
    UnaryResult<Response> Call(const ServiceCall<Request, Response>& call,
                               const std::type_identity_t<Request>& request,
                               const std::string& label = {}, double seconds = 0) {
        return UnaryResult<Response>(Send(call.path, Wire::Encode(request), label, seconds), label);
    }
    /// What a stream of requests is called; it ends with the connection.
    template <typename Request, typename Response>
    RequestStream<Request> Open(const ServiceStream<Request, Response>& stream, StreamEnded ended) {
        return RequestStream<Request>(
            channel().Open(stream.path, {.ended = std::move(ended)}, Headers()));
    }
    /// How long a labelled call took that went well.
    virtual void OnReplied(const std::string& /*label*/, float /*seconds*/) {}

    /// Ends with the manager.
    engine::Scope scope_;

private:
    engine::Answer<engine::RpcReply> Send(const char* path, std::string request,
                                          const std::string& label, double seconds);
    static const engine::RpcHeaders& Headers();
    /// The server of single-player maps gives out tokens that no other one takes.
    void PointTo(std::string newHost, int32_t newPort);

    const std::string kind_;
    const std::string settingsKey_;
    std::unique_ptr<engine::Channel> channel_;
    /// The one that was replaced last.
    std::unique_ptr<engine::Channel> former_;
    std::string channelAddress_;
};

}  // namespace VezeZurozu::Net
