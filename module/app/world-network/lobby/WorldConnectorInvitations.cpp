#include "engine/scene/Waits.h"
#include "module/QUVELO.Common/settings/NativePreference.h"
#include "module/QUVELO.Common/text/WorldLocalization.h"
#include "module/QUVELO.GUI/screen/Toast.h"
#include "module/app/world-network/connection/ServiceLayer.h"
#include "module/app/world-network/connection/StringKey.h"
#include "module/app/world-network/events/SocialEvents.h"
#include "module/app/world-network/lobby/NativeProxyWorld.h"
#include "module/app/world-network/lobby/WorldConnector.h"
#include "module/app/world-protocol/ServerCodes.h"
#include "module/app/world-protocol/qw.pb.h"

namespace VezeZurozu::Net::World {

using engine::RpcStatus;
using MasterData::WorldLocalization;
using qwcommonpb::AcceptType;

namespace {

/// Everybody, for a choice that is unknown here.
int KnownChoice(int value) {
    return value == qwpb::POpenFollow || value == qwpb::PClose ? value : qwpb::POpenAll;
}

/// An invitation that the user doesn't see: the one on the screen stays the latest.
void Block() {
    AcceptInviteEvent::Send(qwcommonpb::BlockOption, qwcommonpb::RoomPlayType_Enum_NoneType)
        .Then(engine::Always(), {}, {});
}

}  // namespace

// --- Being invited ---------------------------------------------------------------------------------

void Connector::OnInvited(const qwpb::InviteInfo& info) {
    auto pending = std::make_shared<const Invitation>(Invitation{
        info.sender(), {info.toregion(), info.toserveraddr(), info.toroomid(), info.playtype()}});
    ILobbyHandlers::Invited invited{.host = info.sender(),
                                    .hostName = info.quveloname(),
                                    .roomType = info.type(),
                                    .playType = info.playtype(),
                                    .mapCode = info.tomapcode(),
                                    .maxUserCount = info.maxusercount(),
                                    .reply = {}};
    invited.reply = [self = engine::Ref(*this), pending](AcceptType accept) {
        engine::Post([=] {
            if (self) self->Reply(pending, accept, qwcommonpb::RoomPlayType_Enum_NoneType, false);
        });
    };
    switch (LobbyFeatures::Now().inviteMode()) {
        case InviteMode::NO: return Block();
        case InviteMode::ALL:
            invitation_ = pending;
            if (handlers_) handlers_->OnInvited(invited);
            return;
        case InviteMode::FOLLOWING:
            engine::Dispatcher::Start(OfferIfFollowed(std::move(invited), pending), lobby_);
    }
}

engine::Routine Connector::OfferIfFollowed(ILobbyHandlers::Invited invited, Pending pending) {
    if (!following_) {
        auto users = co_await ServiceLayer::Now().getFollowingList();
        // Asked again the next time when it failed.
        if (users) following_ = *users;
    }
    bool follows = following_ && std::ranges::count(*following_, invited.host) > 0;
    if (!follows) co_return Block();
    invitation_ = pending;
    if (handlers_) handlers_->OnInvited(invited);
}

// --- Answering -------------------------------------------------------------------------------------

void Connector::ReplyInvitation(AcceptType accept) {
    if (invitation_) Reply(invitation_, accept, qwcommonpb::RoomPlayType_Enum_NoneType, false);
}

void Connector::Reply(const Pending& pending, AcceptType accept,
                      qwcommonpb::RoomPlayType_Enum playType, bool changedRole) {
    if (pending != invitation_) {
        // The server would take it for an answer to the later one.
        if (accept != qwcommonpb::Accept) return;
        if (LobbyFeatures::IsAtHome()) NativeProxyWorld::CancelWorldJoin();
        Toast::Show(Toast::Type::Warning, WorldLocalization::Get("QW_Popup_ServerError_Acess"));
        return;
    }
    Pending answered = std::exchange(invitation_, nullptr);
    AcceptInviteEvent::Send(accept, playType)
        .Then(
            lobby_,
            [this, answered, accept](const auto&) {
                if (accept != qwcommonpb::Accept) return SetInvitationData({});
                EnterRoomFromInvitation(answered->room);
            },
            [this, answered, changedRole](const RpcStatus& status, const auto&) {
                OnReplyFailed(*answered, status, changedRole);
            });
}

void Connector::OnReplyFailed(const Invitation& invitation, const RpcStatus& status,
                              bool changedRole) {
    if (status.detail != ServerCodes::fullForPlayers &&
        status.detail != ServerCodes::fullForWatchers) {
        if (handlers_) handlers_->OnException(status, invitation.host);
        return;
    }
    if (!changedRole) {
        return OfferOtherRole(invitation, status.detail == ServerCodes::fullForPlayers
                                              ? qwcommonpb::RoomPlayType_Enum_Spectator
                                              : qwcommonpb::RoomPlayType_Enum_Player);
    }
    Question notice = Question::Of(WorldLocalization::Get("QW_Popup_NotEnoughSpace"), [](bool) {});
    notice.cancel.clear();
    LobbyFeatures::Ask(notice);
}

void Connector::OfferOtherRole(const Invitation& invitation, qwcommonpb::RoomPlayType_Enum role) {
    std::string participant = WorldLocalization::Get("QW_Button_Participant");
    std::string observer = WorldLocalization::Get("QW_Button_Observer");
    bool watches = role == qwcommonpb::RoomPlayType_Enum_Spectator;
    std::string text =
        WorldLocalization::Get("QW_Popup_Requested_Invite_Another_Qualification",
                               watches ? participant : observer, watches ? observer : participant);
    Invitation other = invitation;
    other.room.playType = role;
    bool shellWaits = LobbyFeatures::IsAtHome();
    auto answered = [self = engine::Ref(*this), other, shellWaits](bool confirmed) {
        engine::Post([=] {
            if (!self) return;
            if (!confirmed && shellWaits) NativeProxyWorld::CancelWorldJoin();
            if (!confirmed) return;
            self->invitation_ = std::make_shared<const Invitation>(other);
            self->Reply(self->invitation_, qwcommonpb::Accept, other.room.playType, true);
        });
    };
    LobbyFeatures::Ask(Question::Of(text, answered));
}

void Connector::EnterRoomFromInvitation(const RoomInvitation& invitation) {
    SetInvitationData(invitation);
    SetInvites({});
    SetReferrerInfo({.region = invitation.toRegion,
                     .fromLobby = true,
                     .type = ReferrerType::INVITE,
                     .isPortrait = true});
    MoveScene();
}

void Connector::SetInvitationData(const RoomInvitation& invitation) {
    if (invitation.division.empty()) return NativePreference::DeleteKey(StringKey::INVITATION);
    NativePreference::SetString(StringKey::INVITATION, invitation.Text());
}

std::optional<RoomInvitation> Connector::GetInvitationData(bool forget) {
    auto invitation = RoomInvitation::Parse(NativePreference::GetString(StringKey::INVITATION));
    if (invitation && forget) NativePreference::DeleteKey(StringKey::INVITATION);
    return invitation;
}

// --- Who sees the user -----------------------------------------------------------------------------

void Connector::GetPublic(std::function<void(bool success, int value)> callback) {
    if (!streamDispatcher) return callback(false, 0);
    streamDispatcher->rpcManager().GetPublic().Then(
        *this,
        [callback](const qwpb::ResGetPublic& answer) {
            callback(true, KnownChoice(answer.public_()));
        },
        [callback](const auto&, const auto&) { callback(false, 0); });
}

void Connector::SetPublic(int value, std::function<void()> callback) {
    if (!streamDispatcher) return callback();
    streamDispatcher->rpcManager()
        .SetPublic(static_cast<qwpb::Public>(KnownChoice(value)))
        .Then(
            *this, [callback](const auto&) { callback(); },
            [callback](const auto&, const auto&) { callback(); });
}

void Connector::SetOnlineState(const std::string& state, std::function<void()> callback) {
    onlineRequest_.Restart();
    onlineStates_.Set(state);
    engine::Dispatcher::Start(SendOnlineState(std::move(callback)), onlineRequest_);
}

/// As soon as there is a lobby; what the user does by then counts.
engine::Routine Connector::SendOnlineState(std::function<void()> callback) {
    while (status_ != Status::Connected || !streamDispatcher) co_await engine::NextFrame();
    [[maybe_unused]] auto sent =
        co_await streamDispatcher->rpcManager().SetOnlineStatus(onlineStates_.Current());
    if (callback) callback();
}

}  // namespace VezeZurozu::Net::World
