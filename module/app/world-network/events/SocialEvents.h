#pragma once

#include "module/app/world-network/events/Channel.h"

// What members of a room ask of each other, and the room's chat.

namespace VezeZurozu::Net {

/// An invitation to another room.
class InviteEventBase : public StreamEventHandler<const qwpb::InviteInfo&> {
    CHANNEL;
};
/// What an invited user answered.
class AcceptInviteEventBase : public StreamEventHandler<const qwpb::InviteReplyInfo&> {
    CHANNEL;
};
/// An account and its line.
class ChatEventBase : public StreamEventHandler<const std::string&, const std::string&> {
    CHANNEL;
};
/// The account that takes a photo of itself.
class TakePictureEvent : public StreamEventHandler<const std::string&> {
    CHANNEL;
};

}  // namespace VezeZurozu::Net

namespace VezeZurozu::Net::World {

class InviteEvent : public InviteEventBase {
public:
    /// To play.
    static Sent<qwpb::ResInvite> Send(const std::string& invited);
    static Sent<qwpb::ResInvite> Send(const std::string& invited,
                                      qwcommonpb::RoomPlayType_Enum playType);
};
class AcceptInviteEvent : public AcceptInviteEventBase {
public:
    static Sent<qwpb::ResAcceptInvite> Send(qwcommonpb::AcceptType acceptType,
                                            qwcommonpb::RoomPlayType_Enum playType);
};
class ChatEvent : public ChatEventBase {
public:
    static void Send(const std::string& message);
};

/// The account that asks for a private chat.
class AskOneToOneEvent : public StreamEventHandler<const std::string&> {
public:
    static Sent<qwpb::ResAskOneToOne> Send(const std::string& target);

    CHANNEL;
};
/// The account that was asked, and its answer.
class AnswerOneToOneEvent
    : public StreamEventHandler<const std::string&, qwpb::DEAnswerOneToOne_EOneToOneAccept> {
public:
    static Sent<qwpb::ResAnswerOneToOne> Send(bool accept);

    CHANNEL;
};
/// The account that ended the private chat.
class QuitOneToOneEvent : public StreamEventHandler<const std::string&> {
public:
    static Sent<qwpb::ResQuitOneToOne> Send();

    CHANNEL;
};
/// The account that doesn't ask any more, and why.
class CancelOneToOneEvent : public StreamEventHandler<const std::string&, qwpb::CancelReason> {
public:
    static Sent<qwpb::ResCancelOneToOne> Send(qwpb::CancelReason cancelReason);

    CHANNEL;
};

/// An account, and the nickname that it proposes to the user.
class MakeNickNameEvent : public StreamEventHandler<const std::string&, const std::string&> {
public:
    static Sent<qwpb::ResMakeNickName> Send(const std::string& receiver,
                                            const std::string& nickname);

    CHANNEL;
};
/// The account that takes its proposal back, and why.
class CancelMakeNickNameEvent : public StreamEventHandler<const std::string&, qwpb::CancelReason> {
public:
    static Sent<qwpb::ResCancelMakeNickName> Send(const std::string& receiver,
                                                  qwpb::CancelReason cancelReason);

    CHANNEL;
};
/// The account that was asked, its answer, and the nickname.
class AnswerMakeNickNameEvent
    : public StreamEventHandler<const std::string&, qwpb::DEAnswerMakeNickName_EMakeNickNameAccept,
                                const std::string&> {
public:
    static Sent<qwpb::ResAnswerMakeNickName> Send(bool accept);

    CHANNEL;
};
/// The account whose nickname is gone.
class DeleteNickNameEvent : public StreamEventHandler<const std::string&> {
public:
    static Sent<qwpb::ResDeleteNickName> Send();

    CHANNEL;
};

struct PlayTypeChange {
    qwcommonpb::RoomPlayType_Enum type{};
    /// Where the member is from now on, and the degrees about the three axes.
    engine::Vector3 position;
    engine::Vector3 angles;
    /// The account that changed it.
    std::string sender;
};
/// The account that plays or watches from now on. Only `handler` is told.
class ChangePlayTypeEvent : public StreamEventHandler<const std::string&, const PlayTypeChange&> {
public:
    static Sent<qwpb::ResChangeRoomPlayType> Send(qwcommonpb::RoomPlayType_Enum type);

    CHANNEL;
};

}  // namespace VezeZurozu::Net::World

namespace VezeZurozu::Net::Party {

class InviteEvent : public InviteEventBase {};
class AcceptInviteEvent : public AcceptInviteEventBase {};
class ChatEvent : public ChatEventBase {
public:
    static void Send(const std::string& message);
};

}  // namespace VezeZurozu::Net::Party
