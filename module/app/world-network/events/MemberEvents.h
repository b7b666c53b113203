#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "module/QUVELO/description/QuveloMetadata.h"
#include "module/app/world-network/events/Channel.h"

// Who is in the room, and how the room changes. These channels send nothing.

namespace VezeZurozu::Net {

/// A member of a room, as it was listed or as it came in.
struct RoomMember {
    /// The account.
    std::string id;
    /// None when it can't be read.
    std::optional<Quvelo::QuveloMetadata> metadata;
    std::string thumbnail;
    std::string profile;
    std::string quveloCode;
    bool isOfficialAccount = false;
    std::string badge;

    // --- In worlds

    /// Plays or watches.
    qwcommonpb::RoomPlayType_Enum mode{};
    engine::Vector3 position;
    /// Degrees about the three axes.
    engine::Vector3 rotation;
    std::string attachObjectId;
    struct Item {
        std::string id;
        /// By the server's clock; only for one who came in.
        double till = 0;
    };
    std::vector<Item> itemActivated;
    std::string jumpGameItem;
    /// "" without one.
    std::string animalRescueId;
    int32_t animalRescueLevel = 0;
    /// All else about a listed one: nickname, ground, objects, games, decorations. Null for one who came in.
    std::shared_ptr<const qwpb::RoomPlayer> state;

    // --- In party rooms

    int32_t slot = 0;
    qwpb::RoomPlayer_Busy status{};

    /// Reads the avatars of a list of members, since a hundred would hold up the frame. Any thread.
    static void ReadAhead(const qwpb::DivisionEvent& event);
};

/// Somebody has come in: the member, and when the server said so.
class EnterEventBase : public StreamEventHandler<const RoomMember&, double> {
public:
    /// The user's own entry.
    static qwpb::DivisionEvent CreateEvent(const Quvelo::QuveloMetadata& metadata,
                                           const std::string& thumbnail);
};

/// Somebody has left, the user included: the account and the reason.
class ExitEventBase : public StreamEventHandler<const std::string&, int> {
public:
    static constexpr int SELF_EXIT = 0;
    static constexpr int DUPLICATED = 10;
    static constexpr int KICK_ALL = 20;
    static constexpr int PING_TIMEOUT = 30;
    static constexpr int KICK = 40;
    /// In party rooms.
    static constexpr int GAME_TIMEOUT = 50;

    CHANNEL;
};

/// The voice id that the server gave to the user.
class LocalPlayerEventBase : public StreamEventHandler<uint16_t> {
public:
    static constexpr uint16_t NoVoice = 65535;
    uint16_t voiceId = NoVoice;

    void Close() override;

    CHANNEL;
};

/// The room. An event without one tells the former again, null when there was none.
class RoomInfoEventBase : public StreamEventHandler<const qwcommonpb::RoomInfo*> {
public:
    std::shared_ptr<const qwcommonpb::RoomInfo> room;

    void Close() override;

    CHANNEL;
    bool TakesEmpty() const override { return true; }
};

/// The account that owns the room from now on.
class ChangeOwnerEventBase : public StreamEventHandler<const std::string&> {
    CHANNEL;
};
/// An account, and what it is busy with.
class ChangeStatusEventBase : public StreamEventHandler<const std::string&, qwpb::RoomPlayer_Busy> {
    CHANNEL;
};
/// The server's message about its pause.
class PauseEventBase : public StreamEventHandler<const std::string&> {
    CHANNEL;
};
/// An account and its new profile message.
class ChangeProfileEvent : public StreamEventHandler<const std::string&, const std::string&> {
    CHANNEL;
};
struct GivenNickName {
    /// The account that gave it.
    std::string maker;
    std::string name;
};
/// An account and its new nickname.
class ChangeNickNameEvent : public StreamEventHandler<const std::string&, const GivenNickName&> {
    CHANNEL;
};
struct RoomNotice {
    std::string writerId;
    std::string writerName;
    std::string text;
};
/// An account, and the room's new notice.
class ChangeNoticeEvent : public StreamEventHandler<const std::string&, const RoomNotice&> {
    CHANNEL;
};

}  // namespace VezeZurozu::Net

namespace VezeZurozu::Net::World {

/// Everybody in the room, one by one: the account, the member, when the server said so, and false. At the
/// end the event's sender, null and true.
class PlayerEvent : public StreamEventHandler<const std::string&, const RoomMember*, double, bool> {
public:
    /// Of the last list.
    int playerCount = 0;
    int observerCount = 0;

    CHANNEL;
    bool TakesEmpty() const override { return true; }
};

class EnterEvent : public EnterEventBase {
public:
    static RoomMember CreatePlayer(const std::string& id, qwcommonpb::RoomPlayType_Enum mode,
                                   const qwpb::NewRoomPlayer& player);

    CHANNEL;
};

class RoomInfoEvent : public RoomInfoEventBase {
    /// Also keeps the room's id for the search screens.
    void Take(const qwpb::DivisionEvent& event) override;
};

class ExitEvent : public ExitEventBase {};
class LocalPlayerEvent : public LocalPlayerEventBase {};
class ChangeOwnerEvent : public ChangeOwnerEventBase {};
class ChangeStatusEvent : public ChangeStatusEventBase {};
class PauseEvent : public PauseEventBase {};

}  // namespace VezeZurozu::Net::World

namespace VezeZurozu::Net::Party {

/// Everybody who plays, one by one, and when the server said so.
class PlayerEvent : public StreamEventHandler<const RoomMember&, double> {
    CHANNEL;
};
class EnterEvent : public EnterEventBase {
    CHANNEL;
};
class ExitEvent : public ExitEventBase {};
class LocalPlayerEvent : public LocalPlayerEventBase {};
class RoomInfoEvent : public RoomInfoEventBase {
    /// Also keeps the room's id: a link to it leads nowhere else.
    void Take(const qwpb::DivisionEvent& event) override;
};
class ChangeOwnerEvent : public ChangeOwnerEventBase {};
class ChangeStatusEvent : public ChangeStatusEventBase {};
class PauseEvent : public PauseEventBase {};

}  // namespace VezeZurozu::Net::Party
