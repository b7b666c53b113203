/*
 * Holds fixed text codes for user actions, in four groups told apart by their prefix: A_ for
 * avatar changes, F_ for features, SF_ for social ones and S_ for special ones. Each group counts
 * from 0001 with four digits. The constants are C strings, so compare their text; == compares
 * addresses.
 */
#pragma once

/// Codes of what users do: a change of the avatar, a feature, a feature among users, or something special.
namespace QuveloAction {
// Codes run from A_0001 to A_0023 without a gap, so a further avatar change would be A_0024.
inline constexpr const char* META_CHANGE_SKIN = "A_0001";
inline constexpr const char* META_CHANGE_SKIN_TONE = "A_0002";
inline constexpr const char* META_CHANGE_SKIN_DETAIL = "A_0003";
inline constexpr const char* META_CHANGE_FACE = "A_0004";
inline constexpr const char* META_CHANGE_EYE = "A_0005";
inline constexpr const char* META_CHANGE_BROW = "A_0006";
inline constexpr const char* META_CHANGE_BEARD = "A_0007";
inline constexpr const char* META_CHANGE_MUSTACHE = "A_0008";
inline constexpr const char* META_CHANGE_EYE_SHADOW = "A_0009";
inline constexpr const char* META_CHANGE_EYE_LINER = "A_0010";
inline constexpr const char* META_CHANGE_EYE_LASH = "A_0011";
inline constexpr const char* META_CHANGE_EYE_BLUSHER = "A_0012";
inline constexpr const char* META_CHANGE_NOSE = "A_0013";
inline constexpr const char* META_CHANGE_MOUTH = "A_0014";
inline constexpr const char* META_CHANGE_LIPS = "A_0015";
inline constexpr const char* META_CHANGE_GLASSES = "A_0016";
inline constexpr const char* META_CHANGE_HAIR = "A_0017";
inline constexpr const char* META_CHANGE_TOP = "A_0018";
inline constexpr const char* META_CHANGE_BOTTOM = "A_0019";
inline constexpr const char* META_CHANGE_SHOES = "A_0020";
inline constexpr const char* META_CHANGE_DRESS = "A_0021";
// For clothes that have no code of their own; tops, bottoms, shoes and dresses do.
inline constexpr const char* META_CHANGE_CLOTH_OTHER = "A_0022";
inline constexpr const char* META_CHANGE_BACKGROUND = "A_0023";

// Numbers start again in each group: F_0001 is a photo taken, A_0001 a change of skin. The number
// alone therefore doesn't identify an action.
inline constexpr const char* FEATURE_TAKE_PHOTO = "F_0001";
inline constexpr const char* FEATURE_SOCIAL_SHARE = "F_0002";
inline constexpr const char* FEATURE_EMOJI_SHARE = "F_0003";
inline constexpr const char* FEATURE_FACE_EDIT_SCREEN = "F_0004";
inline constexpr const char* FEATURE_POWDER_ROOM_SCREEN = "F_0005";
inline constexpr const char* FEATURE_DRESS_RROM_SCREEN = "F_0006";
inline constexpr const char* FEATURE_CHANGE_NAME = "F_0007";
inline constexpr const char* FEATURE_SETTING_SCREEN = "F_0008";
// Saving has a code for each kind of edit, facial, closet and makeup, apart from the codes for
// opening the screens.
inline constexpr const char* FEATURE_EDIT_FACIAL_SAVE = "F_0009";
inline constexpr const char* FEATURE_EDIT_CLOSET_SAVE = "F_0010";
inline constexpr const char* FEATURE_EDIT_MAKEUP_SAVE = "F_0011";
inline constexpr const char* FEATURE_VIDEO_SHARE = "F_0012";

// These share their first letter with the special codes, so sorting codes by group must look at
// the whole prefix up to the underscore.
inline constexpr const char* SOCIAL_FEATURE_RANDOM_VISIT = "SF_0001";
inline constexpr const char* SOCIAL_FEATURE_FOLLOW_VISIT = "SF_0002";
inline constexpr const char* SOCIAL_FEATURE_FOLLOW_LIKE = "SF_0003";
// Not the same as FEATURE_TAKE_PHOTO: a photo has one code as a feature and another among users.
inline constexpr const char* SOCIAL_FEATURE_PHOTO_TAKE = "SF_0004";
inline constexpr const char* SOCIAL_FEATURE_PHOTO_FOLLOW_SHARE = "SF_0005";
inline constexpr const char* SOCIAL_FEATURE_FOLLOW = "SF_0006";
inline constexpr const char* SOCIAL_FEATURE_EMOJI_SAVE = "SF_0007";

// The last group runs from S_0001 to S_0006.
inline constexpr const char* SPECIAL_BANNER = "S_0001";
inline constexpr const char* SPECIAL_RATING = "S_0002";
inline constexpr const char* SPECIAL_LINK_APP = "S_0003";
inline constexpr const char* SPECIAL_NEW_VERSION = "S_0004";
inline constexpr const char* SPECIAL_LINK_TERMS = "S_0005";
inline constexpr const char* SPECIAL_LOGOUT = "S_0006";
}  // namespace QuveloAction
