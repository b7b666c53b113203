/*
 * Gives the entry types' fields and values to the engine's macros, and turns an invitation into
 * one line of text and back. Text joins four parts with '|' and writes the role by its name, so a
 * line reads "kr|host:5|beach7|Player". Parse undoes this.
 */
#include "module/app/world-network/lobby/WorldEntry.h"

#include "engine/base/Record.h"
#include "module/app/state/StringParams.h"
#include "module/app/world-protocol/qw.pb.h"

using namespace VezeZurozu::Net;

ENGINE_ENUM(WorldMapInfo::ENTER_ROOM_TYPE, ENTER_EXIST_ROOM, CREATE_PUBLIC_ROOM, CREATE_SECRET_ROOM)
ENGINE_RECORD(WorldMapInfo, type, maxUserCount, roomTitle, tags, mapType, mapCode, customMapId,
              address, division, enableSpectator, playType)
ENGINE_ENUM(ReferrerType, INVITE, INVITE_SHARE, CREATE, QUICK, FILTER, ENTRY, RECONNECT,
            FRIENDS_SELECT, QUICK_WORLD_LOBBY, QUICK_MAP_DETAILS, QUICK_ROOM_LIST,
            QUICK_INGAME_PORTAL, QUICK_INGAME_RANDOM, WORLD_LOBBY_ROOM_LIST_CARD,
            WORLD_LOBBY_LETS_PLAY_GAME_CARD)
ENGINE_RECORD(WorldReferrerInfo, region, fromLobby, type, isPortrait, isRecently, isPush,
              checkMapVersion)

std::string RoomInvitation::Text() const {
    return StringParams::Create('|', toRegion, server, division,
                                qwcommonpb::RoomPlayType::Enum_Name(playType));
}

std::optional<RoomInvitation> RoomInvitation::Parse(std::string_view text) {
    RoomInvitation invitation;
    std::string role;
    if (!StringParams::Parse(text, '|', invitation.toRegion, invitation.server, invitation.division,
                             role)) {
        return std::nullopt;
    }
    // The role is first read as a name, as Text writes it, then as a number. A number counts only
    // when the protocol has it. Text that is neither is read as 0, so the role stays at its zero
    // value and the invitation is still returned.
    if (!qwcommonpb::RoomPlayType::Enum_Parse(role, &invitation.playType)) {
        int32_t number = engine::Text::Read<int32_t>(role).value_or(0);
        if (qwcommonpb::RoomPlayType::Enum_IsValid(number)) {
            invitation.playType = static_cast<qwcommonpb::RoomPlayType_Enum>(number);
        }
    }
    return invitation;
}
