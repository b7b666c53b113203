/*
 * Carries invitations both ways: from the user to others, and from other hosts to the user. An
 * outgoing one passes the checks and the role question of AskHow, or comes from the list kept in
 * Connector; both end in Invite, whose result sets the guest's state in FriendsInfoRegistry. An
 * incoming one is refused by the user's setting or put to the user, then checked for map, crowd
 * and role before GoTo stores the destination and leaves the room. The steps wait for answers, so
 * conditions are tested again afterwards, and `latest_` tells whether a newer invitation has come.
 */
#include "module/app/world/people/Invitations.h"

#include "engine/base/Record.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.API/QuveloAnalyticsExtensions.h"
#include "module/QUVELO.API/session/ProfileRequests.h"
#include "module/QUVELO.Common/text/Strings.h"
#include "module/QUVELO.Common/text/WorldLocalization.h"
#include "module/app/master-data/MapInfoRegistry.h"
#include "module/app/master-data/WorldSetting.h"
#include "module/app/room-common/FailedCall.h"
#include "module/app/room-common/People.h"
#include "module/app/room-common/RoomLeaving.h"
#include "module/app/state/WorldFlags.h"
#include "module/app/world-network/dispatch/WorldStreamDispatcher.h"
#include "module/app/world-network/events/SocialEvents.h"
#include "module/app/world-network/lobby/Joining.h"
#include "module/app/world-network/lobby/WorldConnector.h"
#include "module/app/world-protocol/Records.h"
#include "module/app/world-protocol/qw.pb.h"
#include "module/app/world/lobby/Lobby.h"
#include "module/app/world/people/FriendsInfoRegistry.h"
#include "module/app/world/people/WorldFollowsPopup.h"
#include "module/app/world/room/IWorldRoom.h"
#include "module/app/world/screen/WorldButtonBind.h"
#include "module/app/world/screen/WorldSystemPopup.h"
#include "module/app/world/screen/WorldToast.h"

ENGINE_COMPONENT(QuveloWorld::Invitations, "QuveloWorld.Invitations")
ENGINE_COMPONENT(QuveloWorld::WorldInviteConfirmPopup, "QuveloWorld.WorldInviteConfirmPopup",
                 textDescription, buttonObserver)
ENGINE_CALLS(QuveloWorld::WorldInviteConfirmPopup, OnClickInviteUser, OnClickInviteObserver)

namespace QuveloWorld {

using engine::RpcStatus;
using MasterData::WorldLocalization;
using World::Connector;
using World::MapInfoRegistry;
using World::WorldSetting;
using OnlineState = FriendsInfoRegistry::OnlineState;

namespace {

constexpr auto player = qwcommonpb::RoomPlayType_Enum_Player;
constexpr auto spectator = qwcommonpb::RoomPlayType_Enum_Spectator;

std::string Shortened(const std::string& name) {
    constexpr int longest = 14;
    return Strings::GetShortenString(name, longest);
}
std::string RoleText(qwcommonpb::RoomPlayType_Enum role) {
    return WorldLocalization::Get(role == spectator ? "QW_Button_Observer"
                                                    : "QW_Button_Participant");
}
/// For news that are good to have: neither the user nor a host waits long for a service that is silent.
engine::RoutineOf<bool> WaitBriefly(std::function<bool()> isThere) {
    constexpr double longest = 3;
    // The end is fixed when the wait begins: begun at 50, it gives up at 53. Giving up doesn't
    // stop the work that is waited for.
    co_await engine::While([isThere, end = engine::Time::Real() + longest] {
        return !isThere() && engine::Time::Real() < end;
    });
    // Asked once more, so that something which came together with the limit still counts.
    co_return isThere();
}
// Wraps the lookup so that it can be started by itself and polled for its end. The result is
// dropped because CanGoTo reads the map from the registry afterwards.
engine::Routine Know(std::string mapCode) {
    std::ignore = co_await MapInfoRegistry::Instance().FindMapInfo(std::move(mapCode));
}

template <typename... Args>
void Tell(const std::string& key, const Args&... parameters) {
    WorldToast::Show(TOAST_PRESET::NORMAL, key, parameters...);
}

/// Nobody comes into the middle of a game.
bool CanAnybodyCome() {
    // A practice round doesn't count as a game. The toast is shown here, so a caller only has to
    // stop on false.
    bool isGame = WorldFlags::Is(isJumpGameRunning) && !WorldFlags::Is(isJumpGamePractice);
    if (isGame) Tell("JumpGame_Toast_InviteFail_Info");
    return !isGame;
}

}  // namespace

void Invitations::Init() {
    WorldButtonBind::Pressed("Friends").Add(*this, WorldFollowsPopup::Toggle);
    // Without a dispatcher the Friends button still works, but invitations, replies and room
    // events aren't listened to.
    if (!Dispatcher()) return;
    Channel<World::InviteEvent>()->handler.Add(
        *this, [this](const qwpb::InviteInfo& invitation) { Start(AnswerTo(invitation)); });
    Channel<World::AcceptInviteEvent>()->handler.Add(
        *this, [](const qwpb::InviteReplyInfo& reply) { ShowReply(reply); });
    Channel<World::RoomInfoEvent>()->handler.Add(*this, [this](const qwcommonpb::RoomInfo* room) {
        // A null room doesn't use up the flag, as `&&` stops before the exchange. The first real
        // one sets it, and later room events start nothing.
        if (room && !std::exchange(hasInvited_, true)) Start(BulkInvites());
    });
}

// --- To this room ----------------------------------------------------------------------------------

engine::Routine Invitations::AskHow(QuveloFollowUser guest) {
    auto& friends = FriendsInfoRegistry::Instance();
    // State also says Invited for 14 seconds after a refusal or a busy guest, so this quiet exit
    // holds off repeated tries in those cases too.
    if (friends.State(guest.userId) == OnlineState::Invited || friends.IsBlocker(guest.userId))
        co_return;
    if (!CanAnybodyCome()) co_return;
    // Counted before the checks below, so attempts that end with a blocked or busy guest or a
    // closed popup are in the numbers as well.
    Count(guest.userId);
    if (BlockUserRegistry::IsBlocked(guest.userId)) {
        // This routine ends here and doesn't wait for the unblocking. The Ref is tested because
        // the component may be gone by the time the callback runs.
        VezeZurozu::Net::AfterUnblocking(guest.userId, [self = engine::Ref(this), guest] {
            if (self) self->InviteUser(guest);
        });
        co_return;
    }
    if (friends.State(guest.userId) == OnlineState::Busy) {
        // That may be over by now.
        auto isAsked = std::make_shared<bool>();
        // The flag is shared because the answer may come after the wait has been given up.
        // LoadOnlineFriends calls back on failure too, so a failed request doesn't use up the
        // three seconds.
        friends.LoadOnlineFriends({&guest, 1}, [isAsked] { *isAsked = true; });
        co_await WaitBriefly([isAsked] { return *isAsked; });
        if (friends.State(guest.userId) == OnlineState::Busy) {
            // No invitation has gone out, yet the guest is marked as Invited, which holds off the
            // next try for 14 seconds.
            friends.AddInviteTime(guest.userId);
            Tell("QW_Toast_Unable_Request", Shortened(guest.name));
            co_return;
        }
    }
    // For an application that is too old the popup stays null and nothing is asked; CheckVersion
    // itself does the telling.
    auto* popup = friends.CheckVersion(guest.userId)
                      ? WorldBasePopup::Create<WorldInviteConfirmPopup>()
                      : nullptr;
    if (!popup) co_return;
    popup->textDescription->text =
        WorldLocalization::Get("QW_Popup_Friends_Invite", Shortened(guest.name));
    auto* room = Find<IWorldRoom>();
    // Watching can be chosen only when the room's info is known and allows it; without a room the
    // button is off.
    popup->buttonObserver->interactable =
        room && room->roomInfo() && IsEnableObservation(*room->roomInfo());
    std::optional<PlayType> playType = co_await popup->Ask();
    // It may have begun meanwhile.
    if (playType && CanAnybodyCome()) Invite(guest, *playType);
}

void Invitations::Count(const std::string& guest) const {
    // Indexed by the value of OnlineState, so the order has to follow that enum: Busy is 3 and
    // gives "busy".
    static constexpr const char* states[] = {"offline", "online", "invited", "busy"};
    const auto& friends = FriendsInfoRegistry::Instance();
    auto* room = Find<IWorldRoom>();
    // Without a room or its info the access is sent as "public"; likewise, without an open list of
    // friends the guest is sent as "following".
    const char* access = room && room->roomInfo() ? AccessName(*room->roomInfo()) : "public";
    auto* list = WorldBasePopup::FindActive<WorldFollowsPopup>();
    bool isFollower = list && list->followerModeToggle->isOn;
    QuveloAnalyticsExtensions::SendAnalytics(
        "quveloworld.friend.invite",
        {{"status", states[int(friends.State(guest))]},
         {"roomtype", access},
         {"friendtype", isFollower ? "follower" : "following"}},
        AnalyticsType::Ferrow);
}

void Invitations::Invite(const QuveloFollowUser& guest, PlayType playType) {
    // The guest is marked as invited only once the call has succeeded. The callbacks hold copies
    // of the guest, since the caller's own may be gone when the answer comes.
    World::InviteEvent::Send(guest.userId, playType)
        .Then(
            *this,
            [guest](const auto&) {
                FriendsInfoRegistry::Instance().AddInviteTime(guest.userId);
                Tell("QW_Toast_ToRequest_Invite", Shortened(guest.name));
            },
            [this, guest](const RpcStatus& status, const std::string& rpc) {
                OnInviteFailed(guest, status, rpc);
            });
}

void Invitations::OnInviteFailed(const QuveloFollowUser& guest, const RpcStatus& status,
                                 const std::string& rpc) const {
    struct Refusal {
        std::string_view detail;
        const char* toast;
        bool isOffline;
    };
    static constexpr Refusal refusals[] = {{"10013", "QW_Toast_Unable_Request", false},
                                           {"10015", "QW_Toast_OfflineUser_Invite", true},
                                           {"10034", "QW_Toast_Refused_Block", false},
                                           {"10043", "QW_Toast_Banned_Info", false},
                                           {"12001", "QW_Toast_OfflineUser_Invite", true}};
    // The detail is compared as text. "12001" marks the guest as offline, "10034" as Invited for
    // 14 seconds, so that the list shows at once that asking again is no use for now. A detail
    // that isn't in the table goes to the general handler for failed calls.
    const auto* found = std::ranges::find(refusals, status.detail, &Refusal::detail);
    if (found == std::end(refusals)) return OnRpcException(guest.userId)(status, rpc);
    auto& friends = FriendsInfoRegistry::Instance();
    if (found->isOffline) {
        friends.SetOffline(guest.userId);
    } else {
        friends.AddInviteTime(guest.userId);
    }
    constexpr int minutes = 5;
    Tell(found->toast, Shortened(guest.name), minutes);
}

engine::Routine Invitations::BulkInvites() {
    co_await engine::Seconds(1);
    // A copy, taken before the list is emptied; emptying it before sending keeps the same people
    // from being invited again later. They are invited as players, without the checks and the
    // question of AskHow.
    auto guests = Connector::invites();
    Connector::SetInvites({});
    for (const QuveloFollowUser& guest : guests) Invite(guest, player);
}

void Invitations::ShowReply(const qwpb::InviteReplyInfo& reply) {
    std::string name = Shortened(reply.quveloname());
    // An answer without a case here passes without a toast. The text for a timeout gets no name.
    switch (reply.accept()) {
        case qwcommonpb::Decline: return Tell("QW_Toast_Refused_Invite", name);
        case qwcommonpb::Timeout: return Tell("QW_Toast_Requested_Invite_TimeOut");
        case qwcommonpb::BlockOption: return Tell("QW_Toast_Unable_Invite", name);
        case qwcommonpb::RoomIsFull: return Tell("QW_Popup_Requested_Invite_NotEnoughSpace", name);
        default: return;
    }
}

// --- To another one --------------------------------------------------------------------------------

engine::RoutineOf<PeerQuestion::End> Invitations::AskUser(PeerQuestion* question,
                                                          qwpb::InviteInfo invitation,
                                                          PeerQuestion::Call refuse) {
    std::string host = Shortened(invitation.quveloname());
    const char* text = invitation.type() == qwcommonpb::Secret
                           ? "QW_Popup_Requested_Invite_Info_Private"
                           : "QW_Popup_Requested_Invite_Info";
    // The request for the host's picture runs beside the question, which doesn't wait for it. Its
    // callback holds a bare pointer to the question, so it is tied to this local scope, which ends
    // with the routine. An answer with other than exactly one user is ignored.
    engine::Scope waiting;
    Quvelo::Services::QuveloServiceManager::GetUsersInfo(std::vector{invitation.sender()})
        .Then(waiting, [question](const auto& answer) {
            auto users = answer.isSuccess() ? answer.Value() : nullptr;
            if (users && users->users.size() == 1) question->ShowFace(users->users[0]);
        });
    auto end = co_await question->AskUser(
        {.user = invitation.sender(), .refuse = std::move(refuse)},
        {.text = WorldLocalization::Get(text, host, RoleText(invitation.playtype())),
         .confirm = WorldLocalization::OK(),
         .cancel = WorldLocalization::Cancel()});
    // Only running out of time is told here. The end goes back to AnswerTo, which continues for
    // Agreed alone.
    if (end == PeerQuestion::End::TimedOut) Tell("QW_Toast_ToRequest_Invite_TimeOut", host);
    co_return end;
}

engine::Routine Invitations::AnswerTo(qwpb::InviteInfo invitation) {
    using Mode = WorldSetting::InviteMode;
    auto reply = [](qwcommonpb::AcceptType answer) {
        return World::AcceptInviteEvent::Send(answer, qwcommonpb::RoomPlayType_Enum_NoneType);
    };
    const std::string& host = invitation.sender();
    auto* followings = Find<VezeZurozu::Net::IFollowings>();
    bool follows = followings && followings->IsFollowing(host);
    Mode mode = WorldSetting::InviteSetting();
    // Without the feature that knows the followings nobody counts as followed, so FOLLOWING then
    // refuses everyone. A mode other than these two refuses as well.
    bool mayInvite = mode == Mode::ALL || (mode == Mode::FOLLOWING && follows);
    // The one on the screen stays the latest.
    if (!mayInvite) {
        reply(qwcommonpb::BlockOption).Then(*this, {});
        co_return;
    }

    // The pointer is the identity of this invitation. A later one puts another pointer into
    // `latest_`, even if its content is the same, and the comparisons below then fail for this
    // routine.
    const Pending pending = latest_ = std::make_shared<const qwpb::InviteInfo>(invitation);
    PeerQuestion::End end =
        co_await AskUser(&question_, invitation,
                         PeerQuestion::Telling([reply] { return reply(qwcommonpb::Decline); }));
    if (end != PeerQuestion::End::Agreed) co_return;
    if (!co_await CanGoTo(invitation.tomapcode(), invitation.maxusercount())) co_return;
    // Agree gets its steps as callbacks; those that concern this invitation hold `pending`, to
    // compare it with `latest_` or to name the host. GoTo uses the role that comes back, not the
    // one in the invitation, and without a role the user stays.
    auto role = co_await World::Agree(
        {.role = invitation.playtype(),
         .isLatest = [this, pending] { return pending == latest_; },
         .hasLine = VezeZurozu::Net::IsRoomConnected,
         .ask = [this, pending](std::string text) { return OfferOther(pending, std::move(text)); },
         .isOver = [] { Tell("QW_Popup_ServerError_Acess"); },
         .isFull =
             [] {
                 WorldSystemPopup::Ask(
                     {.title = "QW_ALERT_WAIT", .text = "QW_Popup_NotEnoughSpace"});
             },
         .failed =
             [pending](const RpcStatus& status) {
                 OnRpcException(pending->sender())(status, "AcceptInvite");
             }});
    if (role) GoTo(invitation, *role);
}

/// Asks the user where it takes that.
engine::RoutineOf<bool> Invitations::CanGoTo(std::string mapCode, int32_t maxUserCount) {
    // The lookup runs as a routine of its own, so a silent service holds the user up for three
    // seconds at most.
    auto asking = Start(Know(mapCode));
    co_await WaitBriefly([asking] { return asking.Done(); });
    World::Map map = MapInfoRegistry::Instance().GetMapInfo(mapCode);
    // A map that is still unknown after the wait passes without the version test, as an official
    // one does. For other maps a failed test ends the matter before the question about the crowd.
    if (map && !map->IsOfficial() && !Connector::CheckMapVersion(map->About().minVersion))
        co_return false;
    co_return co_await Lobby::AskAboutCrowd(std::move(mapCode), maxUserCount);
}

engine::RoutineOf<bool> Invitations::OfferOther(Pending invitation, std::string question) {
    bool agreed = co_await WorldSystemPopup::Ask(
        {.title = "QW_ALERT_WAIT",
         .text = std::move(question),
         .cancel = "QW_COMMON_CONFIRM_CANCLE",
         .isCurrent = [this, invitation] { return invitation == latest_; }});
    // The host is sent a decline only while this is still the latest invitation; one that has been
    // replaced ends without a reply from here.
    if (!agreed && invitation == latest_) {
        World::AcceptInviteEvent::Send(qwcommonpb::Decline, qwcommonpb::RoomPlayType_Enum_NoneType)
            .Then(*this, {}, OnRpcException(invitation->sender()));
    }
    co_return agreed;
}

void Invitations::GoTo(const qwpb::InviteInfo& invitation, PlayType playType) {
    // The destination has to be stored before ExitRoom below, which leaves with ReloadScene. The
    // role is the agreed one.
    Connector::SetInvitationData({.toRegion = invitation.toregion(),
                                  .server = invitation.toserveraddr(),
                                  .division = invitation.toroomid(),
                                  .playType = playType});
    // Guests still on the list could otherwise be invited by BulkInvites after the move, into a
    // room they weren't chosen for.
    Connector::SetInvites({});
    Connector::SetReferrerInfo(
        {.region = invitation.toregion(), .isPortrait = WorldFlags::Is(isPortraitMode)});
    // Without a room feature nothing is left; the destination just stays stored in Connector.
    if (auto* room = Find<IWorldRoom>()) room->ExitRoom(ReloadScene);
}

}  // namespace QuveloWorld
