#pragma once

// Preferences that several features of worlds and parties share.

namespace VezeZurozu::Net::World {

struct StringKey {
    static constexpr auto LAST_ORIENTATION = "QuveloWorld.LastOrientation";
    static constexpr auto MIC_PERMISSION = "NativePermission.Microphone";
    static constexpr auto CDN_VERSION = "QUVELOWORLD_CDN_VERSION";
    static constexpr auto SERVER_SETTING = "WORLD.SERVER.SETTING.BACKUP";
    static constexpr auto CURRENT_ROOM_ID = "WORLD_CURRENT_ROOM_ID";
    static constexpr auto CURRENT_REGION = "LOBBY_SELECTED_REGION";
    static constexpr auto SELECTED_MAP = "LOBBY_SELECTED_MAP_ID";
    static constexpr auto MAP_INFO = "LOBBY_MAP_INFO";
    static constexpr auto REFERER = "WORLD_REFERER_INFO";
    static constexpr auto INVITES = "WORLD_INVITES";
    static constexpr auto INVITATION = "Invited";
    static constexpr auto REGISTRATION_SHOWN = "QuveloWorld.Connector.REGISTRATION_SHOWN";
    static constexpr auto ENTER_START_TIME = "WORLD_ENTER_START_TIME";
    static constexpr auto DOWNLOAD_START_TIME = "WORLD_DOWNLOAD_START_TIME";
    static constexpr auto DOWNLOAD_END_TIME = "WORLD_DOWNLOAD_END_TIME";
};

}  // namespace VezeZurozu::Net::World

namespace VezeZurozu::Net::Party {

struct StringKey {
    static constexpr auto MIC_PERMISSION = "NativePermission.Microphone";
    static constexpr auto CDN_VERSION = "QuveloParty.GameLoadController.CDN_VERSION";
    static constexpr auto CURRENT_REGION = "QuveloParty.Connector.REGION";
    static constexpr auto MAP_INFO = "QuveloParty.Connector.MAP_INFO";
    static constexpr auto INVITATION = "QuveloParty.Connector.INVITED";
    static constexpr auto CURRENT_ROOM_ID = "QuveloParty.CURRENT_ROOM_ID";
    static constexpr auto REGISTRATION_SHOWN = "QuveloParty.Connector.REGISTRATION_SHOWN";
};

}  // namespace VezeZurozu::Net::Party
