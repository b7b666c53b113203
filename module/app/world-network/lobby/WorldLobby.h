#pragma once

#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "engine/base/Event.h"
#include "engine/device/Screen.h"
#include "module/app/world-network/errors/WorldNetworkErrors.h"
#include "module/app/world-network/lobby/WorldConnector.h"

/// Keeps the user in the world's lobby while the shell's own screens are open: the shell shows who is online and takes
/// invitations, and enters rooms from there. After a failure it tries again, at most five times. Whom another device has
/// replaced stays out until they want a room here. Ends with the user. Main thread.
class WorldLobby final : private VezeZurozu::Net::World::Connector::ILobbyHandlers,
                         private VezeZurozu::Net::NetworkErrorsBase::IHandlers,
                         public engine::Tracked {
public:
    using Connector = VezeZurozu::Net::World::Connector;
    using ReferrerType = VezeZurozu::Net::ReferrerType;

    static constexpr int RECONNECT_MAX = 5;
    static constexpr float RECONNECT_TIME = 5;

    static WorldLobby& Instance();
    ~WorldLobby() override;
    /// Throws when the content has none.
    static Connector& TheConnector();
    /// The start-up step.
    static engine::Routine InitializeWorldLobby();

    struct Flags {
        bool disconnect = false;
        bool clearConfig = false;
        bool resetAccount = false;
    };
    /// The last caller hears the outcome. Nobody does without a user with an avatar, or without a host for worlds.
    void ConnectWorld(std::function<void(Connector::Status)> callback);
    void ConnectWorld(Flags flags);
    /// What waited for a user with an avatar; comes by itself with one.
    void ResumeWorld();
    /// Out of the lobby and into it again.
    void Reconnect() { ConnectWorld(Flags{.disconnect = true}); }
    /// Once more in a few seconds.
    void TryReconnect();
    /// No further try by itself.
    void EndReconnect();
    void DisconnectWorld(bool reset);
    /// Before a room is entered: what is left of the lobby ends at once. Else it would take back the room's connection,
    /// or its headers.
    void GiveWay();
    /// A guest has signed in as somebody else: his friends see and invite that one.
    void FollowUser();
    void ChangeRegion(bool isGlobal, std::function<void(bool)> callback);

    void QuickEnter(int mapType, const std::string& mapCode, const std::string& mapId,
                    ReferrerType referrer, std::function<void(bool)> callback);
    void EnterRoom(const std::string& region, const std::string& address,
                   const std::string& division, int playType, ReferrerType referrer,
                   const std::string& mapAppVersion);
    /// How the next world's scene is held.
    static void SetLastOrientation(bool isPortrait);
    static engine::Orientation LastOrientation();

private:
    engine::Routine Run(Flags flags);
    engine::Routine Connect(bool resetAccount);
    void Answer(Connector::Status status);
    void CreateErrors();
    using IHandlers::TryReconnect;

    // --- What the lobby tells

    void OnConnected(Connector::Status status, const std::string& error) override;
    void OnDisconnected(qwcommonpb::BanishReason reason) override;
    void OnDisconnect() override { EndReconnect(); }
    void OnInvited(const Invited& invitation) override;
    void OnException(const engine::RpcStatus& status, const std::string& userId) override;
    void OnJoinFailed(const engine::RpcStatus& status, const std::string& userId) override;
    void SendErrorLog(const std::string& errorCode) override;

    // --- What its errors ask for

    void OnReconnect() override { Reconnect(); }
    void OnSystemPopup(Popup popup) override;

    std::optional<VezeZurozu::Net::World::NetworkErrors> errors_;
    bool firstLogin_ = true;
    std::optional<Flags> delayConnect_;
    engine::Connection resume_;
    int reconnectCount_ = 0;
    engine::Connection reconnect_;
    bool isWaiting_ = false;
    std::function<void(Connector::Status)> nativeCallback_;
};
