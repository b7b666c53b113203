#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "module/QUVELO.API/session/UserModels.h"
#include "module/QUVELO.Common/base/Singleton.h"
#include "module/app/world-network/connection/LobbyFeatures.h"
#include "module/app/world-network/dispatch/WorldStreamDispatcher.h"
#include "module/app/world-network/lobby/Joining.h"
#include "module/app/world-network/lobby/LiveConfig.h"
#include "module/app/world-network/lobby/WorldEntry.h"
#include "module/app/world-protocol/OnlineStatus.h"

namespace VezeZurozu::Net::World {

/// Keeps the user in the world's lobby, where invitations and notices reach them while no room is open, and leads
/// from there into rooms. Main thread.
class Connector : public SingletonAsset<Connector> {
public:
    /// The shell knows the numbers.
    enum class Status : int32_t {
        None,
        Connecting,
        Connected,
        NeedLogin,
        UnderMaintenance,
        NeedAppUpdate,
        NeedLocalization,
        GrpcError,
        NetworkError,
    };

    /// The one that hears of the lobby. It is forgotten with it; a reconnection brings the last one back.
    class ILobbyHandlers {
    public:
        struct Invited {
            std::string host;
            std::string hostName;
            qwcommonpb::RoomType roomType{};
            qwcommonpb::RoomPlayType_Enum playType{};
            std::string mapCode;
            int32_t maxUserCount = 0;
            /// Answers this invitation and no later one. Any thread.
            std::function<void(qwcommonpb::AcceptType)> reply;
        };

        virtual ~ILobbyHandlers() = default;
        /// The outcome of each connect sequence.
        virtual void OnConnected(Status status, const std::string& error) = 0;
        /// The server has removed the user.
        virtual void OnDisconnected(qwcommonpb::BanishReason reason) = 0;
        /// The lobby is about to be left.
        virtual void OnDisconnect() = 0;
        virtual void OnInvited(const Invited& invitation) = 0;
        /// With the inviting user for a failed answer, else "".
        virtual void OnException(const engine::RpcStatus& status, const std::string& userId) = 0;
        /// The user has agreed to that one's invitation, and has to know why he isn't there.
        virtual void OnJoinFailed(const engine::RpcStatus& status, const std::string& userId) = 0;
        virtual void SendErrorLog(const std::string& errorCode) = 0;
    };

    // --- Set with the asset

    /// Without it there is no lobby.
    engine::Shared<StreamDispatcher> streamDispatcher;
    /// Where the worlds are; its region is the one of the whole application.
    engine::Shared<ServerSetting> serverSetting;
    /// A single-player map runs in this process.
    bool isSingleMode = false;
    /// For the world's scene.
    bool isEnterTutorial = false;

    // --- State

    Status status() const { return status_; }
    const std::string& lastError() const { return lastError_; }
    /// The user is in worlds on another device, and stays there until they want something of them here.
    bool IsReplaced() const;
    /// Real time of the last connection.
    float lastConnectTime() const { return lastConnectTime_; }
    const Net::LiveConfig& LiveConfig() const { return liveConfig_; }
    std::string prevMapCode;
    /// Set by the world's scene while it is there.
    std::function<bool()> NeedRegistration;

    /// As the user chose; else the server's own.
    bool isGlobal() const;
    /// Also for who comes into a room by a link, without having been in the lobby.
    std::vector<std::string> subjects() const;
    std::string defaultSubject() const;
    std::vector<std::string> keywords() const;
    const std::string& requestKeywordUrl() const { return liveConfig_.requestKeywordUrl; }

    // --- What the world's scene reads

    /// The user, as rooms are told.
    static RoomVisitor Visitor();
    static std::string selectedMapKey();
    static void SetSelectedMapKey(const std::string& key);
    static std::optional<WorldMapInfo> selectedMapInfo();
    /// `isWish`: the user has chosen it, and wants no other one any more.
    static void SetSelectedMapInfo(const std::optional<WorldMapInfo>& info, bool isWish = true);
    static std::optional<WorldReferrerInfo> referrerInfo();
    /// For statistics; "" when the user has come from nowhere.
    static std::string ReferrerRegion();
    /// The entry begins now.
    static void SetReferrerInfo(const WorldReferrerInfo& info);
    /// Who is to be invited into a new room.
    static std::vector<QuveloFollowUser> invites();
    static void SetInvites(const std::vector<QuveloFollowUser>& users);
    static float EnterStartTime();
    // Real times of the content's download.
    static float DownloadStartTime();
    static void SetDownloadStartTime(float time);
    static float DownloadEndTime();
    static void SetDownloadEndTime(float time);

    // --- Connecting

    struct Steps {
        /// Asks for the live configuration even when there is one.
        bool updateLiveConfig = false;
        bool updateFollowings = false;
        bool updateMaps = false;
        /// Enters the lobby; else only prepares for it.
        bool connect = true;
        bool forceUpdateConnectedTime = false;
    };
    /// Always ends, within a minute from the entry on, and tells the listener how. A newer one, and whatever leaves the
    /// lobby, ends it silently.
    engine::Routine ConnectCoroutine(Steps steps);

    void Create() { SetInstance(engine::Shared<Connector>(*this)); }
    void SetLobbyHandlers(ILobbyHandlers* handlers);
    /// A room ended with an error while there was no other trouble.
    void SetNetworkError(const std::string& error);
    /// Leaves at once, without a word to the server.
    void Close();

    using OnFailed = std::function<void(const engine::RpcStatus&)>;
    /// Tells the server and waits until it lets the user go, a few seconds at most. One of the two is called, once.
    void Disconnect(std::function<void()> onDisconnected = {}, OnFailed onFailed = {});
    /// The user has logged out.
    void DisconnectAndReset();
    /// Whether the lobby is usable; tells the user why not unless it only checks.
    bool CheckConnection(bool checkOnly);
    /// Into the lobby of the other region; true when it was reached.
    engine::Routine SwitchRegion(bool global, std::function<void(bool)> onResult);

    /// False for a map that needs a newer application, which the user is asked to get; `onNext` hears whether they
    /// refused.
    static bool CheckMapVersion(const std::string& minVersion,
                                std::function<void(bool cancelled)> onNext = {});
    /// Where the worlds' content comes from.
    static void SetupAssetAddressing(const Net::LiveConfig& config);
    static void ClearCache();
    /// The prompt to sign up may show again.
    static void ReserveRegistration();
    /// Once, and never to a signed-in user.
    static bool NeedShowRegistrationPopup();

    // --- Rooms

    static constexpr auto ALL_MAPS = "All_Space";
    static constexpr auto ALL_CUSTOM_MAPS = "All_Custom_Space";
    static bool IsAllMaps(std::string_view key) { return key.empty() || key == ALL_MAPS; }
    static bool IsAllCustomMap(std::string_view key) {
        return key.empty() || key == ALL_CUSTOM_MAPS;
    }

    /// Silent when it fails.
    void GetRooms(const std::string& subject, const std::string& mapKey,
                  std::function<void(const std::vector<qwcommonpb::RoomInfo>&)> completed);
    struct NewRoom {
        bool isPublic = true;
        bool isRecently = false;
        StreamDispatcher::NewRoom room;
        std::string minVersion;
        std::vector<QuveloFollowUser> invited;
    };
    // These leave the lobby for the world's scene, which enters the room.
    void CreateRoom(const NewRoom& room);
    void EnterRoom(const std::string& address, const std::string& division,
                   qwcommonpb::RoomPlayType_Enum playType, const std::string& minVersion,
                   std::shared_ptr<Joining> joining = std::make_shared<Joining>());
    void QuickEnterRoom(const qwcommonpb::RoomOption& option, ReferrerType referrer,
                        std::function<void(bool)> onResult);
    void QuickEnterTutorialRoom(std::function<void(bool)> onResult);
    void MoveScene(std::shared_ptr<Joining> joining = std::make_shared<Joining>());

    // --- Invitations

    /// Answers the latest invitation.
    void ReplyInvitation(qwcommonpb::AcceptType accept);
    /// An empty room forgets the pending one.
    static void SetInvitationData(const RoomInvitation& invitation);
    static std::optional<RoomInvitation> GetInvitationData(bool forget);

    // --- Who sees the user, and doing what

    /// 0 everybody, 1 those who are followed, 2 nobody.
    void GetPublic(std::function<void(bool success, int value)> callback);
    void SetPublic(int value, std::function<void()> callback);
    /// "" goes back to the state before.
    void SetOnlineState(const std::string& state, std::function<void()> callback = {});
    const std::string& GetOnlineState() const { return onlineStates_.Current(); }

    void OnDestroy() override;

private:
    const Net::LiveConfig& Config() const;
    struct Invitation {
        std::string host;
        RoomInvitation room;
    };
    using Pending = std::shared_ptr<const Invitation>;

    void SetLastError(Status status, const std::string& error);
    /// Whether the sequence with that number goes on.
    bool GoesOn(int sequence) const;
    engine::Routine UpdateLiveConfig(bool force, int sequence);
    void ReadServer();
    void CheckAppVersion();
    engine::Routine EnterLobby(int sequence);
    engine::Routine WaitForRoom(int sequence);
    void ListenToLobby();
    void OnLobbyStatus(const engine::RpcStatus& status);
    /// The error is what the reason says, unless it is named.
    void Fail(Status status, const engine::RpcStatus& reason, const std::string& error = {});
    void ReleaseLobby();
    void OnFrame();
    void OnExitLobby(int reason);
    void FinishDisconnect();
    static void ResetAccount();
    static void WarnOfExit(const engine::RpcStatus& status);
    engine::Routine ConnectServerOnly();
    engine::RoutineOf<bool> CheckAndConnect();
    engine::Routine AfterConnecting(std::function<void()> next);

    engine::Routine FindRoom(qwcommonpb::RoomOption option, ReferrerType referrer,
                             std::function<void(bool)> onResult, bool checks);
    void Refer(ReferrerType type, bool isRecently = false);

    void OnInvited(const qwpb::InviteInfo& invitation);
    engine::Routine OfferIfWelcome(ILobbyHandlers::Invited invited, Pending pending);
    bool IsLatest(const Pending& pending) const {
        return !invitations_.empty() && invitations_.back() == pending;
    }
    /// While newer ones are looked up that the user may never see.
    bool MayBeLatest(const Pending& pending) const {
        return invitations_.size() > 1 && invitations_.front() == pending;
    }
    void Reply(const Pending& pending, qwcommonpb::AcceptType accept);
    engine::Routine ReplyOnceKnown(Pending pending, qwcommonpb::AcceptType accept);
    engine::Routine Join(Pending pending);
    engine::Routine SendOnlineState(std::function<void()> callback);

    Status status_ = Status::None;
    std::string lastError_;
    float lastConnectTime_ = 0;
    Net::LiveConfig liveConfig_;
    ILobbyHandlers* handlers_ = nullptr;
    ILobbyHandlers* lastHandlers_ = nullptr;
    int sequence_ = 0;
    /// The connect sequence waits for the lobby's room.
    bool waitRoomInfo_ = false;
    /// All that listens to the lobby ends with it.
    engine::Scope lobby_;
    bool leaving_ = false;
    std::function<void()> onDisconnected_;
    /// The latest is the last one. Those before it count again when nobody may see it.
    std::vector<Pending> invitations_;
    /// The one that the user has agreed to last, while it is told.
    Pending accepted_;
    engine::RoutineHandle joining_;
    /// Into the world, as soon as the lobby lets the user go.
    std::shared_ptr<Joining> going_;
    std::optional<std::vector<std::string>> following_;
    OnlineStatus onlineStates_;
    engine::Scope onlineRequest_;
};

}  // namespace VezeZurozu::Net::World
