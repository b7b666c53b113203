#include "module/app/world-protocol/ServerCodes.h"
#include "servers/room/Questions.h"

using qwpb::DivisionEvent;
using PlayType = qwcommonpb::RoomPlayType_Enum;
using RoomEvents::Event;

namespace {

/// Those of a user that aren't refused. One holds as long as its host is there, also when nobody waits for the answer any
/// more. Each answer is for the latest: phones refuse some unseen, while an earlier one stands on the screen.
struct Invited {
    struct To {
        std::string host;
        std::string room;
        PlayType role;
    };
    std::vector<To> rooms;

    void Add(const Rooms::Member& host, PlayType role) {
        constexpr size_t most = 20;
        std::erase_if(rooms, [&](const To& other) { return other.host == host.account; });
        if (rooms.size() == most) rooms.erase(rooms.begin());
        rooms.push_back({host.account, host.room, role});
    }
    void Refuse() {
        if (!rooms.empty()) rooms.pop_back();
    }
    bool Holds(Rooms& all) const {
        if (rooms.empty()) return true;
        const Rooms::Member* there = all.Find(rooms.back().host);
        return there && there->room == rooms.back().room;
    }
    /// Why there is no place, while it holds; "" when there is one. `named` is the role that the guest takes in place of the
    /// one in the invitation.
    std::string Refusal(Rooms& all, PlayType named) const {
        if (rooms.empty()) return "";
        const qwcommonpb::RoomInfo& room = all.Named(rooms.back().room).info;
        const PlayType role = named ? named : rooms.back().role;
        const bool watches = role == qwcommonpb::RoomPlayType_Enum_Spectator;
        if (Rooms::Refusal(room, watches).empty()) return "";
        if (!Rooms::Refusal(room, !watches).empty()) return ServerCodes::noSpaceForGuest;
        return watches ? ServerCodes::fullForWatchers : ServerCodes::fullForPlayers;
    }
};

struct Nothing {};
using Invitations = Questions<Nothing>;

void Tell(Rooms& rooms, const Invitations::Question& invitation, qwcommonpb::AcceptType accept) {
    DivisionEvent event = Event(qwpb::ET_InviteReply, invitation.to);
    auto& reply = *event.mutable_invitereply();
    reply.set_guest(invitation.to);
    if (const Rooms::Member* guest = rooms.Find(invitation.to)) reply.set_quveloname(guest->name);
    reply.set_accept(accept);
    rooms.TellOnly(invitation.from, event);
}

/// Into the room of who invites, from any other one.
const ServerFeature invitations([](Rooms& rooms) {
    auto open = std::make_shared<Invitations>(
        rooms, [&rooms](const auto& late) { Tell(rooms, late, qwcommonpb::Timeout); });
    // Friends are chosen together for a new room.
    open->asksSeveral = true;
    rooms.On(QWorld::Invite, [&rooms, open](Rooms::Member& member, const auto& request) {
        using Answer = Rooms::Result<qwpb::ResInvite>;
        Rooms::Member* guest = rooms.Find(request.invited());
        if (!guest) {
            return Answer(engine::Error{ServerCodes::guestAway, engine::RpcStatus::Unknown});
        }
        if (!open->Ask(member.account, guest->account, {})) {
            return Answer(engine::Error{ServerCodes::cantBeAsked, engine::RpcStatus::Unknown});
        }
        guest->user->Note<Invited>().Add(member, request.playtype());
        const qwcommonpb::RoomInfo& room = rooms.Of(member).info;
        DivisionEvent event = Event(qwpb::ET_Invited, member.account);
        auto& info = *event.mutable_inviteinfo();
        info.set_sender(member.account);
        info.set_quveloname(member.name);
        info.set_toserveraddr(room.address());
        info.set_toroomid(room.id());
        info.set_tomapcode(room.mapcode());
        info.set_type(room.type());
        info.set_toservertype(qwcommonpb::ST_World);
        info.set_maxusercount(room.maxusercount());
        info.set_playtype(request.playtype());
        guest->stream.Send(event);
        return Answer(qwpb::ResInvite());
    });
    rooms.On(QWorld::AcceptInvite, [&rooms, open](Rooms::Member& member, const auto& request) {
        using Answer = Rooms::Result<qwpb::ResAcceptInvite>;
        const auto question = open->TakeAsked(member.account);
        auto& invited = member.user->Note<Invited>();
        if (request.accept() != qwcommonpb::Accept) {
            invited.Refuse();
        } else if (!invited.Holds(rooms)) {
            return Answer(engine::Error{ServerCodes::talkTakenBack, engine::RpcStatus::Unknown});
        } else if (auto refusal = invited.Refusal(rooms, request.playtype()); !refusal.empty()) {
            if (question) Tell(rooms, *question, qwcommonpb::RoomIsFull);
            return Answer(engine::Error{refusal, engine::RpcStatus::Unknown});
        }
        if (question) Tell(rooms, *question, request.accept());
        return Answer(qwpb::ResAcceptInvite());
    });
});

}  // namespace
