/*
 * Joins the room's social messages to the protocol in both directions. Each row ties one event
 * type to a class, unpacks that part of the incoming event and hands it on with Tell, or with
 * handler.Raise for a change of play type. The Send methods go the other way: they pass a member
 * of RpcManager and its arguments to Ask, and most return its result so that the caller can wait
 * for the server's answer. Invitations, replies and chat have shared base classes, because worlds
 * and parties both have them.
 */
#include "module/app/world-network/events/SocialEvents.h"

#include "module/QUVELO.Common/base/Debug.h"
#include "module/app/world-network/events/ChannelRow.h"

using namespace VezeZurozu::Net;
using namespace VezeZurozu::Net::World;

ENGINE_COMPONENT(TakePictureEvent, "VezeZurozu.Net.TakePictureEvent")
CHANNEL_OF_BOTH(InviteEvent)
CHANNEL_OF_BOTH(AcceptInviteEvent)
CHANNEL_OF_BOTH(ChatEvent)

CHANNEL_ROW(InviteEventBase, qwpb::ET_Invited) { Tell(event.sender(), event.inviteinfo()); }
// Tell gets the event's sender first, and after it the values that the class declares for its
// listeners. Here that is just the reply, so a listener isn't given the account.
CHANNEL_ROW(AcceptInviteEventBase, qwpb::ET_InviteReply) {
    Tell(event.sender(), event.invitereply());
}
// The sender stands here twice: once for Tell itself, and once as the first of the two values that
// listeners get.
CHANNEL_ROW(ChatEventBase, qwpb::ET_Chat) { Tell(event.sender(), event.sender(), event.chat()); }
CHANNEL_ROW(TakePictureEvent, qwpb::ET_SelfieFlash) { Tell(event.sender(), event.sender()); }

// In a member of a Party class the name RpcManager is looked up in Party first, so this line goes
// to the party, although the World namespace is in use above.
void Party::ChatEvent::Send(const std::string& message) { Ask(&RpcManager::Chat, message); }

// --- Invitations and chat

Sent<qwpb::ResInvite> InviteEvent::Send(const std::string& invited) {
    // The short form is the long one with the role of a player, so both make the same request.
    return Send(invited, qwcommonpb::RoomPlayType_Enum_Player);
}
Sent<qwpb::ResInvite> InviteEvent::Send(const std::string& invited,
                                        qwcommonpb::RoomPlayType_Enum playType) {
    // The parameter types are spelled out here, while the other requests leave them to be deduced
    // from the member pointer.
    return Ask<RpcManager, qwpb::ResInvite, RpcManager::Text, RpcManager::PlayType>(
        &RpcManager::Invite, invited, playType);
}
Sent<qwpb::ResAcceptInvite> AcceptInviteEvent::Send(qwcommonpb::AcceptType acceptType,
                                                    qwcommonpb::RoomPlayType_Enum playType) {
    return Ask(&RpcManager::AcceptInvite, acceptType, playType);
}
void ChatEvent::Send(const std::string& message) { Ask(&RpcManager::Chat, message); }

// --- Private chats

WORLD_CHANNEL(AskOneToOneEvent, qwpb::ET_OneToOne) {
    // Who asks is read from the message's own part, not from the event's sender as for quitting
    // and cancelling.
    Tell(event.sender(), event.onetoone().sender());
}
Sent<qwpb::ResAskOneToOne> AskOneToOneEvent::Send(const std::string& target) {
    return Ask(&RpcManager::AskOneToOne, target);
}

WORLD_CHANNEL(AnswerOneToOneEvent, qwpb::ET_AnswerOneToOne) {
    Tell(event.sender(), event.answeronetoone().sender(), event.answeronetoone().accept());
}
Sent<qwpb::ResAnswerOneToOne> AnswerOneToOneEvent::Send(bool accept) {
    // A plain yes or no goes out, while the event for the other side brings an enum; listeners
    // must compare with its values.
    return Ask(&RpcManager::AnswerOneToOne, accept);
}

WORLD_CHANNEL(QuitOneToOneEvent, qwpb::ET_QuitOneToOne) { Tell(event.sender(), event.sender()); }
Sent<qwpb::ResQuitOneToOne> QuitOneToOneEvent::Send() { return Ask(&RpcManager::QuitOneToOne); }

WORLD_CHANNEL(CancelOneToOneEvent, qwpb::ET_CancelOneToOne) {
    // The reason is a field of the event itself, so there is no part to unpack.
    Tell(event.sender(), event.sender(), event.reasoncancelonetoone());
}
Sent<qwpb::ResCancelOneToOne> CancelOneToOneEvent::Send(qwpb::CancelReason cancelReason) {
    return Ask(&RpcManager::CancelOneToOne, cancelReason);
}

// --- Nicknames

WORLD_CHANNEL(MakeNickNameEvent, qwpb::ET_MakeNickName) {
    Tell(event.sender(), event.makenickname().sender(), event.makenickname().nickname());
}
Sent<qwpb::ResMakeNickName> MakeNickNameEvent::Send(const std::string& receiver,
                                                    const std::string& nickname) {
    return Ask(&RpcManager::MakeNickname, receiver, nickname);
}

WORLD_CHANNEL(CancelMakeNickNameEvent, qwpb::ET_CancelMakeNickName) {
    Tell(event.sender(), event.sender(), event.reasoncancelmakenickname());
}
Sent<qwpb::ResCancelMakeNickName> CancelMakeNickNameEvent::Send(const std::string& receiver,
                                                                qwpb::CancelReason cancelReason) {
    return Ask(&RpcManager::CancelMakeNickName, receiver, cancelReason);
}

WORLD_CHANNEL(AnswerMakeNickNameEvent, qwpb::ET_AnswerMakeNickName) {
    // Listeners get the nickname along with the answer, so they needn't remember what was
    // proposed.
    const auto& answer = event.answermakenickname();
    Tell(event.sender(), answer.sender(), answer.accept(), answer.nickname());
}
Sent<qwpb::ResAnswerMakeNickName> AnswerMakeNickNameEvent::Send(bool accept) {
    return Ask(&RpcManager::AnswerMakeNickName, accept);
}

WORLD_CHANNEL(DeleteNickNameEvent, qwpb::ET_DeleteNickName) {
    Tell(event.sender(), event.sender());
}
Sent<qwpb::ResDeleteNickName> DeleteNickNameEvent::Send() {
    return Ask(&RpcManager::DeleteNickName);
}

// --- Playing and watching

WORLD_CHANNEL(ChangePlayTypeEvent, qwpb::ET_ChangePlayType) {
    const auto& change = event.changeplaytype();
    // The account whose role changes may be another than the sender, so it goes in front and the
    // sender travels inside the change. The change is a temporary: a listener that needs it after
    // the call must copy it.
    handler.Raise(change.accountid(), {.type = change.playtype(),
                                       .position = ToVector3(change.spawnpos()),
                                       .angles = ToVector3(change.spawnangle()),
                                       .sender = event.sender()});
}
Sent<qwpb::ResChangeRoomPlayType> ChangePlayTypeEvent::Send(qwcommonpb::RoomPlayType_Enum type) {
    Debug::Log("ChangeRoomPlayType:" + qwcommonpb::RoomPlayType_Enum_Name(type));
    return Ask(&RpcManager::ChangeRoomPlayType, type);
}
