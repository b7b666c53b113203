#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "engine/base/Math.h"
#include "module/app/world-protocol/Forward.h"

/// The user as every entry into a room describes them.
struct RoomVisitor {
    /// The avatar's description as JSON, and its name.
    std::string avatar;
    std::string name;
    /// "@" and the public id.
    std::string code;
    std::string picture;
    bool official = false;
    /// Of the official account; "" is the badge that all of them share.
    std::string badge;
    std::string userAgent;
};

/// One sample of an avatar's movement.
struct MoveSample {
    engine::Vector3 world;
    /// In the object named by `ground`, a scene path; "" when it stands on none.
    engine::Vector3 local;
    std::string ground;
    /// A second.
    engine::Vector3 velocity;
    /// Degrees about the vertical axis.
    float angle = 0;
    /// The selfie camera's turn; 0 in every other view.
    float cameraAngle = 0;
    int jumpState = 0;
    /// Seconds since the sample before.
    float period = 0;
};

/// Builds the requests of a room session that have a rule to keep. The others are just filled. Any thread.
class Requests {
public:
    static qwpb::ReqEnter Enter(const RoomVisitor& visitor, std::string_view room,
                                qwcommonpb::RoomPlayType_Enum play);
    static qwpb::ReqEnter EnterInvited(const RoomVisitor& visitor, std::string_view room,
                                       qwcommonpb::RoomPlayType_Enum play);
    /// Into a room that the server picks or makes.
    static qwpb::ReqEnter EnterRandom(const RoomVisitor& visitor,
                                      const qwcommonpb::RoomOption& option);
    static qwpb::ReqEnter Ping();

    static qwcommonpb::RoomOption Lobby();
    /// Cut at every blank and "#", empty pieces included: the servers know them so.
    static void AddTags(qwcommonpb::RoomOption& option, std::string_view text);

    static qwpb::ReqMove Move(const MoveSample& sample);
    /// A jump to a new place, without the way there.
    static qwpb::ReqMove Teleport(const MoveSample& sample);
    static qwpb::ReqMove Act(std::string_view key);
    static qwpb::ReqMove SwitchItem(std::string_view item, std::string_view target, bool on);

    /// To the partner of a private chat, or to everybody but the user when there is none.
    static qwpb::ReqVoice Voice(std::string_view packet, bool control, std::string_view partner,
                                std::string_view user);
    /// Nothing when only blanks were typed.
    static std::optional<qwpb::ReqChat> Chat(std::string_view typed);
};
