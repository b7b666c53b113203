#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/base/Event.h"
#include "engine/scene/SceneObject.h"
#include "module/app/world-protocol/Forward.h"

namespace VezeZurozu::Net {

/// Somebody in the room, as a person.
struct RoomUser {
    std::string userId;
    std::string userName;
    /// As it is shown.
    std::string displayUserName;
    std::string nickName;
    std::string thumbnail;
    std::string profile;
    std::string quveloCode;
    std::string badge;
    bool isOwner = false;
    bool isOfficialAccount = false;
    /// Plays or watches.
    qwcommonpb::RoomPlayType_Enum mode{};

    bool operator==(const RoomUser&) const = default;
};

/// The feature that has the room's users as people, not as avatars.
class IRoomUsers {
public:
    using PlayType = qwcommonpb::RoomPlayType_Enum;

    virtual ~IRoomUsers() = default;
    /// Also one who has left; null for an unknown one.
    virtual const RoomUser* GetRoomUser(std::string_view user) const = 0;
    /// In order of arrival, without the user.
    virtual const std::vector<std::string>& Users(PlayType mode) const = 0;
    virtual int Count(PlayType mode) const = 0;
    /// How many can be in it; 0 until the room has told.
    virtual int Most(PlayType mode) const = 0;
    bool IsMax(PlayType mode) const { return Count(mode) >= Most(mode); }
    /// The player's object; null for one who isn't here.
    virtual engine::SceneObject* Figure(const std::string& user) const = 0;
    virtual engine::Event<>& Changed() = 0;
    engine::Event<const std::string&> onLeft;
};

/// The feature that shows who somebody is.
class IProfiles {
public:
    virtual ~IProfiles() = default;
    virtual void OpenUser(const std::string& user) = 0;
    /// A figure of the map, which has an account of its own.
    virtual void OpenNPC(const std::string& /*user*/, const std::string& /*npcKey*/,
                         const std::string& /*description*/,
                         const std::string& /*disabledButtonMessage*/) {}
};

}  // namespace VezeZurozu::Net

namespace QuveloWorld {
using VezeZurozu::Net::IProfiles;
using VezeZurozu::Net::IRoomUsers;
using WorldRoomUser = VezeZurozu::Net::RoomUser;
}  // namespace QuveloWorld
namespace QuveloParty {
using GameRoomUser = VezeZurozu::Net::RoomUser;
}
