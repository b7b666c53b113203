#include "module/app/world-network/lobby/NativeProxyWorld.h"

#include "engine/base/OfUser.h"
#include "engine/base/Record.h"
#include "engine/base/Text.h"
#include "module/QUVELO.Common/base/Debug.h"
#include "module/app/application/Links.h"
#include "module/app/world-network/lobby/WorldLobby.h"
#include "module/app/world-protocol/qw.pb.h"
#include "module/host-bridge/NativeProxy.h"

using VezeZurozu::Net::Debug;
using VezeZurozu::Net::World::Connector;
using Callback = std::shared_ptr<engine::ShellTarget>;

namespace {

/// Trouble in the lobby never reaches the shell: the call then answers that it failed.
void Guard(const std::function<void()>& call, const std::function<void()>& failed = {}) {
    try {
        call();
    } catch (const std::exception& error) {
        if (failed) failed();
        Debug::LogError(error.what());
    }
}

void Connection(Callback callback) {
    auto answer = [callback](Connector::Status status) {
        engine::Shell::Tell(callback, "onConnectionCallback", int32_t(status));
    };
    Guard([&] { WorldLobby::Instance().ConnectWorld(answer); },
          [&] { answer(Connector::Status::NetworkError); });
}

void QuickEnter(int32_t mapType, std::string mapCode, std::string mapId, int32_t referrer,
                Callback callback) {
    auto answer = [callback](bool isFound) {
        engine::Shell::Tell(callback, "onQuickEnterCallback", isFound);
    };
    Guard(
        [&] {
            WorldLobby::Instance().QuickEnter(mapType, mapCode, mapId,
                                              VezeZurozu::Net::ReferrerType(referrer), answer);
        },
        [&] { answer(false); });
}

void CreateRoom(bool isPublic, int32_t maxUserCount, bool enableSpectator, bool isRecently,
                std::string subject, std::vector<std::string> keywords, int32_t mapType,
                std::string mapCode, std::string customMapId, std::string mapAppVersion,
                std::string invitedUserJson) {
    Guard([&] {
        Connector::NewRoom room;
        room.isPublic = isPublic;
        room.isRecently = isRecently;
        room.room.maxUserCount = maxUserCount;
        room.room.enableSpectator = enableSpectator;
        room.room.title = subject;
        room.room.tags = engine::Text::Join(keywords, " ");
        room.room.mapType = qwcommonpb::MapType_Enum(mapType);
        room.room.mapCode = mapCode;
        room.room.customMapId = customMapId;
        room.minVersion = mapAppVersion;
        if (auto json = engine::Json::Parse(invitedUserJson)) {
            room.invited = engine::FromJson<QuveloFollow>(*json).users;
        }
        WorldLobby::TheConnector().CreateRoom(room);
    });
}

void EnterRoom(std::string region, std::string address, std::string division, int32_t type,
               int32_t referrer, std::string mapAppVersion) {
    Guard([&] {
        WorldLobby::Instance().EnterRoom(region, address, division, type,
                                         VezeZurozu::Net::ReferrerType(referrer), mapAppVersion);
    });
}

std::string GetOnlineStatus() {
    std::string status;
    Guard([&status] { status = WorldLobby::TheConnector().GetOnlineState(); });
    return status;
}

void ChangeRegion(bool isGlobal, Callback callback) {
    WorldLobby::Instance().ChangeRegion(isGlobal, [callback](bool isChanged) {
        auto answer = [&callback](bool value) {
            engine::Shell::Tell(callback, "onChangeRegion", value);
        };
        // Who can't take the answer hears that it failed.
        Guard([&] { answer(isChanged); }, [&] { answer(false); });
    });
}

const Plugins::NativeRenderer::NativeProxy bridge(
    "world.NativeProxyWorld", [](engine::ShellHandler& handler) {
        handler.On("connection", Connection);
        handler.On("disconnect",
                   [] { Guard([] { WorldLobby::Instance().DisconnectWorld(true); }); });
        handler.On("connectorStatus", [] { return int32_t(WorldLobby::TheConnector().status()); });
        handler.On("quickEnter", QuickEnter);
        handler.On("createRoom", CreateRoom);
        handler.On("enterRoom", EnterRoom);
        handler.On("setOnlineStatus", [](std::string status) {
            Guard([&status] { WorldLobby::TheConnector().SetOnlineState(status); });
        });
        handler.On("getOnlineStatus", GetOnlineStatus);
        handler.On("openWorldUrlScheme", [](std::string url) { Links::OpenWithUrl(url, true); });
        handler.On("changeRegion", ChangeRegion);
        handler.On("setLastOrientation", WorldLobby::SetLastOrientation);
    });

}  // namespace

void NativeProxyWorld::Invite(const Connector::ILobbyHandlers::Invited& invitation) {
    // Two friends may ask at once: each answer counts for its own question.
    auto answer = bridge.Answer(
        "onInviteAcceptCallback",
        [reply = invitation.reply](int32_t accept) { reply(qwcommonpb::AcceptType(accept)); });
    bridge.Call("onInvite", invitation.host, invitation.hostName, int32_t(invitation.roomType),
                int32_t(invitation.playType), answer, invitation.mapCode, invitation.maxUserCount);
}

void NativeProxyWorld::OpenSystemPopup(const SystemPopup& popup) {
    // Several may lie on the screen: each answer counts for its own question, and for who was asked.
    auto answer = [confirm = popup.confirmAction, cancel = popup.cancelAction,
                   user = engine::TheUser().Id()](bool isConfirm) {
        const auto& action = isConfirm ? confirm : cancel;
        if (action && user == engine::TheUser().Id()) action();
    };
    bridge.Call("onSystemPopup", popup.title, popup.text, popup.confirm, popup.cancel,
                bridge.Answer("onSystemPopupConfirmCallback", answer));
}

void NativeProxyWorld::ReturnFromWorld(bool showRegistration) {
    bridge.Call("onReturnFromWorld", showRegistration);
}
void NativeProxyWorld::SceneLoaded() { bridge.Call("onSceneLoaded"); }
void NativeProxyWorld::CancelWorldJoin() { bridge.Call("onWorldJoinCanceled"); }
void NativeProxyWorld::HideKeyboard() { bridge.Call("onHideKeyboard"); }
void NativeProxyWorld::FeedUploaded() { bridge.Call("onFeedUploaded"); }
