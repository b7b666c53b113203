#pragma once

// Preferences that several features of worlds and parties share.

namespace VezeZurozu::Net::World {

struct StringKey {
    static constexpr auto BAIT_FAVORITE_ITEM = "FAVORITE_BAIT_KEY";
    static constexpr auto BAIT_SELECTED_ITEM = "SELECTED_BAIT_KEY";
    static constexpr auto BAIT_DEFAULT_ITEM = "QW_ITEM_PASTEBAIT";
    static constexpr auto ROD_FAVORITE_ITEM = "FAVORITE_ROD_KEY";
    static constexpr auto ROD_SELECTED_ITEM = "SELECTED_ROD_KEY";
    static constexpr auto ROD_DEFAULT_ITEM = "QW_ITEM_BAMBOOROD";
    static constexpr auto FAVORITE_GESTURES = "FAVORITE_GESTURES_KEY";
    static constexpr auto FAVORITE_POSE = "FAVORITE_POSE_KEY";
    static constexpr auto FAVORITE_SELFIEPOSE = "FAVORITE_SELFIEPOSE_KEY";
    static constexpr auto FAVORITE_ITEM = "FAVORITE_ITEM_KEY";
    static constexpr auto TOOLTIP_PORTRAIT_SHOWCOUNT = "ChatModeTooltipShowCount";
    static constexpr auto TOOLTIP_LANDSCAPE_SHOWCOUNT = "PlayModeTooltipShowCount";
    static constexpr auto TOOLTIP_ACHIEVEMENTPOPUP_REWARD = "AchievementPopupTooltipReward";
    static constexpr auto TOOLTIP_ACHIEVEMENTPOPUP_QUEST = "AchievementPopupTooltipQuest";
    static constexpr auto CHAT_LOG_OPEN = "WORLD_CHAT_LOG_OPEN";
    static constexpr auto CAPTURE_MODE = "WORLD_CAPTURE_MODE";
    static constexpr auto TOGGLE_BACKGROUND = "TOGGLE_BACKGROUND_IN_CAPTURE";
    static constexpr auto DRONE_VISIBLE = "world.drone.show";
    static constexpr auto REPEAT_ACTION = "RepeatAction";
    static constexpr auto FOLLOW_MODE = "WorldFollowMode";
    static constexpr auto QUICKSLOT_PORTRAIT = "WorldQuickSlot_Portrait";
    static constexpr auto QUICKSLOT_LANDSCAPE = "WorldQuickSlot_Landscape";
    static constexpr auto SHOP_VERSION = "WORLD.SHOP.VERSION.";
    static constexpr auto ACHIEVESTAMP_CONFIRMED = "confirmAchieveStamp";
    static constexpr auto QUESTSTAMP_CONFIRMED = "confirmedQuestStamp";
    static constexpr auto QUESTSTAMP_LOADED = "loadedQuestStamp";
    static constexpr auto LAST_ORIENTATION = "QuveloWorld.LastOrientation";
    static constexpr auto MIC_PERMISSION = "NativePermission.Microphone";
    static constexpr auto CDN_VERSION = "QUVELOWORLD_CDN_VERSION";
    static constexpr auto SERVER_SETTING = "WORLD.SERVER.SETTING.BACKUP";
    static constexpr auto ENTERROOM_OPTION = "EnterRoomOption";
    static constexpr auto CURRENT_ROOM_ID = "WORLD_CURRENT_ROOM_ID";
    static constexpr auto CURRENT_REGION = "LOBBY_SELECTED_REGION";
    static constexpr auto SELECTED_MAP = "LOBBY_SELECTED_MAP_ID";
    static constexpr auto MAP_INFO = "LOBBY_MAP_INFO";
    static constexpr auto REFERER = "WORLD_REFERER_INFO";
    static constexpr auto INVITES = "WORLD_INVITES";
    static constexpr auto INVITATION = "Invited";
    static constexpr auto WORLD_LOCALIZATION = "WorldLocalization";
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
