/*
 * Brings an invitation from the server to the lobby's screen and the user's answer back. Each one
 * joins invitations_ before it is checked, so the order of arrival decides which is the latest;
 * the checks then offer it or refuse it. A refusal is sent only for the latest, while an
 * acceptance goes on through Join, which stores the room for the world's scene and leaves the
 * lobby. The user's visibility and online state are handled here as well.
 */
#include "engine/scene/Waits.h"
#include "module/QUVELO.Common/settings/NativePreference.h"
#include "module/QUVELO.Common/text/WorldLocalization.h"
#include "module/QUVELO.GUI/screen/Toast.h"
#include "module/app/world-network/connection/BlockUserRegistry.h"
#include "module/app/world-network/connection/ServiceLayer.h"
#include "module/app/world-network/connection/StringKey.h"
#include "module/app/world-network/events/SocialEvents.h"
#include "module/app/world-network/lobby/NativeProxyWorld.h"
#include "module/app/world-network/lobby/WorldConnector.h"
#include "module/app/world-protocol/qw.pb.h"

namespace VezeZurozu::Net::World {

using engine::RpcStatus;
using MasterData::WorldLocalization;
using qwcommonpb::AcceptType;

namespace {

/// Everybody, for a choice that is unknown here.
int KnownChoice(int value) {
    // Numbers from the server and from callers both pass through here, so neither side gets one
    // that the other doesn't know.
    return value == qwpb::POpenFollow || value == qwpb::PClose ? value : qwpb::POpenAll;
}

}  // namespace

// --- Being invited ---------------------------------------------------------------------------------

void Connector::OnInvited(const qwpb::InviteInfo& info) {
    // Shared, since the list, the reply and the running routines hold the same invitation and tell
    // it from others by its pointer. Two from one sender to one room stay distinct.
    auto pending = std::make_shared<const Invitation>(Invitation{
        info.sender(), {info.toregion(), info.toserveraddr(), info.toroomid(), info.playtype()}});
    ILobbyHandlers::Invited invited{.host = info.sender(),
                                    .hostName = info.quveloname(),
                                    .roomType = info.type(),
                                    .playType = info.playtype(),
                                    .mapCode = info.tomapcode(),
                                    .maxUserCount = info.maxusercount(),
                                    .reply = {}};
    // A screen may keep this longer than the connector lives, so it holds a Ref that is tested
    // when the posted call runs.
    invited.reply = [self = engine::Ref(*this), pending](AcceptType accept) {
        engine::Post([=] {
            if (self) self->Reply(pending, accept);
        });
    };
    engine::Dispatcher::Start(OfferIfWelcome(std::move(invited), pending), lobby_);
}

engine::Routine Connector::OfferIfWelcome(ILobbyHandlers::Invited invited, Pending pending) {
    // The server takes each answer for one to the latest, also to one that the user doesn't see yet.
    invitations_.push_back(pending);
    auto block = [this, &pending] {
        // Must be asked before the erasure. With [ann, eve] a refused eve is removed and refused
        // at the server; with [ann, eve, bob] she is only removed, because the server would take
        // the refusal for bob's.
        const bool isLatest = IsLatest(pending);
        // The one on the screen is the latest again, however many came after it.
        std::erase(invitations_, pending);
        if (!isLatest) return;
        AcceptInviteEvent::Send(qwcommonpb::BlockOption, qwcommonpb::RoomPlayType_Enum_NoneType)
            .Then(engine::Always(), {}, {});
    };
    const InviteMode mode = LobbyFeatures::Now().inviteMode();
    if (mode == InviteMode::NO) co_return block();
    if (mode == InviteMode::FOLLOWING && !following_) {
        auto users = co_await ServiceLayer::Now().getFollowingList();
        // Asked again the next time when it failed.
        if (users) following_ = *users;
    }
    const bool follows = following_ && std::ranges::count(*following_, invited.host) > 0;
    if (mode == InviteMode::FOLLOWING && !follows) co_return block();
    if (!BlockUserRegistry::Initialized()) {
        // The friend waits for ten seconds only.
        constexpr double patience = 3;
        auto users = ServiceLayer::Now().findMyBlockingList();
        // Whichever comes first, the list or the three seconds. Running out of time doesn't refuse
        // the sender by itself; BlockUserRegistry decides below.
        co_await engine::Until([&users, until = engine::Time::Real() + patience] {
            return users.Ready() || engine::Time::Real() > until;
        });
        if (users.Ready() && users.Get()) BlockUserRegistry::Set(*users.Get());
        // The shell's own screens block people, too: the next one who asks is looked up anew.
        BlockUserRegistry::Reset();
    }
    if (BlockUserRegistry::IsBlocked(invited.host)) co_return block();
    // It takes the place of those before it, unless a later one has taken its own.
    const auto own = std::ranges::find(invitations_, pending);
    // While this one waited, a later one may have been offered and have removed it. Then it ends
    // without a screen and without an answer to the server.
    if (own == invitations_.end()) co_return;
    invitations_.erase(invitations_.begin(), own);
    if (handlers_) handlers_->OnInvited(invited);
}

// --- Answering -------------------------------------------------------------------------------------

void Connector::ReplyInvitation(AcceptType accept) {
    // The copy keeps the invitation alive, because Reply takes a reference and empties
    // invitations_ before it uses it for the last time.
    if (!invitations_.empty()) Reply(Pending(invitations_.back()), accept);
}

// Reply comes here while a later invitation is undecided. Once that is settled, Reply runs again
// and either sends the answer or drops it.
engine::Routine Connector::ReplyOnceKnown(Pending pending, AcceptType accept) {
    co_await engine::While([this, &pending] { return MayBeLatest(pending); });
    Reply(pending, accept);
}

void Connector::Reply(const Pending& pending, AcceptType accept) {
    // A second acceptance of the same invitation, or one during the exit, is ignored below instead
    // of starting the join anew.
    const bool isJoining = leaving_ || (pending == accepted_ && !joining_.Done());
    if (accept == qwcommonpb::Accept) {
        if (isJoining) return;
        // The former one ends first.
        joining_.Stop();
        accepted_ = pending;
        joining_ = engine::Dispatcher::Start(Join(pending), *this);
        return;
    }
    if (MayBeLatest(pending)) {
        engine::Dispatcher::Start(ReplyOnceKnown(pending, accept), lobby_);
        return;
    }
    // The server would take it for an answer to the later one.
    if (!IsLatest(pending)) return;
    // A refusal also takes back an acceptance of the same invitation that is still under way.
    if (isJoining) joining_.Stop();
    invitations_.clear();
    AcceptInviteEvent::Send(accept, qwcommonpb::RoomPlayType_Enum_NoneType)
        .Then(
            lobby_,
            [this](const auto&) {
                // On the way to another one its record is still needed.
                if (!leaving_) SetInvitationData({});
            },
            [this, pending](const RpcStatus& status, const auto&) {
                if (handlers_) handlers_->OnException(status, pending->host);
            });
}

namespace {

void Warn(const char* key) { Toast::Show(Toast::Type::Warning, WorldLocalization::Get(key)); }

engine::RoutineOf<bool> AskForRole(std::string question, std::shared_ptr<Joining> joining) {
    engine::Promise<bool> agreed;
    LobbyFeatures::Ask(Question::Of(question, [agreed](bool yes) { agreed.Give(yes); }));
    auto answer = co_await agreed.Answer();
    // Comes before the answer is given back, so that isWanted already reflects it when Agree goes
    // on. No answer at all counts as no.
    joining->WantAgain();
    co_return answer && *answer;
}

}  // namespace

engine::Routine Connector::Join(Pending pending) {
    auto joining = std::make_shared<Joining>();
    // Also when the line breaks meanwhile, the user learns that it's over.
    co_await engine::While([this, &pending] { return MayBeLatest(pending); });
    if (!joining->IsWanted()) co_return;
    // Agree gets its view of the connector and its ways to speak to the user as callbacks. The
    // role it returns can differ from the invited one: a player who finds the room full may come
    // as a spectator. Without a role nothing is stored and the scene doesn't change.
    auto role = co_await Agree(
        {.role = pending->room.playType,
         .isLatest = [this, pending] { return IsLatest(pending); },
         .isWanted = [joining] { return joining->IsWanted(); },
         .hasLine = [this] { return status_ == Status::Connected; },
         .ask = [joining](std::string question) { return AskForRole(question, joining); },
         .isOver = [] { Warn("QW_Popup_ServerError_Acess"); },
         .isFull =
             [] {
                 Question notice =
                     Question::Of(WorldLocalization::Get("QW_Popup_NotEnoughSpace"), [](bool) {});
                 notice.cancel.clear();
                 LobbyFeatures::Ask(notice);
             },
         .failed =
             [this, pending](const RpcStatus& status) {
                 if (handlers_) return handlers_->OnJoinFailed(status, pending->host);
                 Warn("QW_Popup_ServerError_Acess");
             }});
    if (!role) co_return;
    RoomInvitation room = pending->room;
    room.playType = *role;
    // These records must be written before MoveScene, since the world's scene reads them. The
    // empty list drops the guests of an earlier room.
    SetInvitationData(room);
    SetInvites({});
    SetReferrerInfo({.region = room.toRegion,
                     .fromLobby = true,
                     .type = ReferrerType::INVITE,
                     .isPortrait = true});
    MoveScene(joining);
}

void Connector::SetInvitationData(const RoomInvitation& invitation) {
    // An invitation without a division names no room, so passing {} deletes the record.
    if (invitation.division.empty()) return NativePreference::DeleteKey(StringKey::INVITATION);
    NativePreference::SetString(StringKey::INVITATION, invitation.Text());
}

std::optional<RoomInvitation> Connector::GetInvitationData(bool forget) {
    auto invitation = RoomInvitation::Parse(NativePreference::GetString(StringKey::INVITATION));
    // With forget it can be read only once; a text that doesn't parse is left where it is.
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
    // The callback says that the request is over, not that it succeeded: it runs alike without a
    // dispatcher, after success and after an error.
    if (!streamDispatcher) return callback();
    streamDispatcher->rpcManager()
        .SetPublic(static_cast<qwpb::Public>(KnownChoice(value)))
        .Then(
            *this, [callback](const auto&) { callback(); },
            [callback](const auto&, const auto&) { callback(); });
}

void Connector::SetOnlineState(const std::string& state, std::function<void()> callback) {
    // Comes first, to end an earlier send that may still wait for the lobby.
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
