#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "module/app/world-protocol/Forward.h"

namespace VezeZurozu::Net {

/// The room that the world's scene shall enter or make. The numbers are those of the protocol.
struct WorldMapInfo {
    enum class ENTER_ROOM_TYPE : int32_t {
        ENTER_EXIST_ROOM,
        CREATE_PUBLIC_ROOM,
        CREATE_SECRET_ROOM,
    };
    ENTER_ROOM_TYPE type = ENTER_ROOM_TYPE::ENTER_EXIST_ROOM;
    int32_t maxUserCount = 0;
    std::string roomTitle;
    /// With a blank between.
    std::string tags;
    int32_t mapType = 0;
    std::string mapCode;
    std::string customMapId;
    /// "" is the present server.
    std::string address;
    std::string division;
    bool enableSpectator = false;
    int32_t playType = 0;
};

enum class ReferrerType : int32_t {
    INVITE,
    INVITE_SHARE,
    CREATE,
    QUICK,
    FILTER,
    ENTRY,
    RECONNECT,
    FRIENDS_SELECT,
    QUICK_WORLD_LOBBY,
    QUICK_MAP_DETAILS,
    QUICK_ROOM_LIST,
    QUICK_INGAME_PORTAL,
    QUICK_INGAME_RANDOM,
    WORLD_LOBBY_ROOM_LIST_CARD,
    WORLD_LOBBY_LETS_PLAY_GAME_CARD,
};
/// Where the user came from into a world.
struct WorldReferrerInfo {
    std::string region;
    bool fromLobby = false;
    ReferrerType type = ReferrerType::INVITE;
    bool isPortrait = false;
    bool isRecently = false;
    bool isPush = false;
    bool checkMapVersion = false;
};

/// A room that somebody invited the user to: "region|host:port|room|Player".
struct RoomInvitation {
    std::string toRegion;
    std::string server;
    std::string division;
    qwcommonpb::RoomPlayType_Enum playType{};

    std::string Text() const;
    /// None for another number of parts. An unknown role is none.
    static std::optional<RoomInvitation> Parse(std::string_view text);
};

}  // namespace VezeZurozu::Net
