#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/base/Event.h"
#include "module/app/world/hub/WorldPlayerRegistry.h"

namespace QuveloWorld {

/// Somebody in the room, as a person.
struct WorldRoomUser {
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
    PlayerInfo::PlayType mode{};

    bool operator==(const WorldRoomUser&) const = default;
};

/// The feature that has the room's users as people, not as avatars.
class IRoomUsers {
public:
    virtual ~IRoomUsers() = default;
    /// Also one who has left; null for an unknown one.
    virtual const WorldRoomUser* GetRoomUser(std::string_view user) const = 0;
    /// In order of arrival, without the user.
    virtual const std::vector<std::string>& Users(PlayerInfo::PlayType mode) const = 0;
    virtual int Count(PlayerInfo::PlayType mode) const = 0;
    virtual bool IsMax(PlayerInfo::PlayType mode) const = 0;
    virtual engine::Event<>& Changed() = 0;
};

/// The feature that shows who somebody is.
class IProfiles {
public:
    virtual ~IProfiles() = default;
    virtual void OpenUser(const std::string& user) = 0;
    virtual void OpenNPC(const std::string& user, const std::string& npcKey,
                         const std::string& description,
                         const std::string& disabledButtonMessage) = 0;
};

}  // namespace QuveloWorld
