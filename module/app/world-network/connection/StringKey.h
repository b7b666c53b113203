/*
 * Names the keys under which preferences are stored, in one struct for worlds and one for parties.
 * Both structs have the same name, so the namespace alone decides which is meant. The text is what
 * identifies a stored value: once it is changed, what was saved under the old text is no longer
 * found.
 */
#pragma once

#include "engine/base/Key.h"

// Preferences that several features of worlds and parties share.

namespace VezeZurozu::Net::World {

struct StringKey {
    static inline const engine::HeldKey LAST_ORIENTATION{"QuveloWorld.LastOrientation"};
    static inline const engine::HeldKey MIC_PERMISSION{"NativePermission.Microphone"};
    static inline const engine::HeldKey CDN_VERSION{"QUVELOWORLD_CDN_VERSION"};
    static inline const engine::HeldKey SERVER_SETTING{"WORLD.SERVER.SETTING.BACKUP"};
    static inline const engine::HeldKey CURRENT_ROOM_ID{"WORLD_CURRENT_ROOM_ID"};
    static inline const engine::HeldKey CURRENT_REGION{"LOBBY_SELECTED_REGION"};
    static inline const engine::HeldKey SELECTED_MAP{"LOBBY_SELECTED_MAP_ID"};
    static inline const engine::HeldKey MAP_INFO{"LOBBY_MAP_INFO"};
    static inline const engine::HeldKey REFERER{"WORLD_REFERER_INFO"};
    static inline const engine::HeldKey INVITES{"WORLD_INVITES"};
    // This text has no prefix that ties it to worlds, so the same bare word used as a key
    // elsewhere would mean the same preference.
    static inline const engine::HeldKey INVITATION{"Invited"};
    static inline const engine::HeldKey REGISTRATION_SHOWN{
        "QuveloWorld.Connector.REGISTRATION_SHOWN"};
    static inline const engine::HeldKey ENTER_START_TIME{"WORLD_ENTER_START_TIME"};
    static inline const engine::HeldKey DOWNLOAD_START_TIME{"WORLD_DOWNLOAD_START_TIME"};
    static inline const engine::HeldKey DOWNLOAD_END_TIME{"WORLD_DOWNLOAD_END_TIME"};
};

}  // namespace VezeZurozu::Net::World

namespace VezeZurozu::Net::Party {

struct StringKey {
    static inline const engine::HeldKey CDN_VERSION{"QuveloParty.GameLoadController.CDN_VERSION"};
    // Differs from the world's text for the region, so that a choice made for one does not
    // overwrite the other's.
    static inline const engine::HeldKey CURRENT_REGION{"QuveloParty.Connector.REGION"};
    static inline const engine::HeldKey MAP_INFO{"QuveloParty.Connector.MAP_INFO"};
    static inline const engine::HeldKey INVITATION{"QuveloParty.Connector.INVITED"};
    static inline const engine::HeldKey CURRENT_ROOM_ID{"QuveloParty.CURRENT_ROOM_ID"};
    static inline const engine::HeldKey REGISTRATION_SHOWN{
        "QuveloParty.Connector.REGISTRATION_SHOWN"};
};

}  // namespace VezeZurozu::Net::Party
