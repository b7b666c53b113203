/*
 * Decides from one table which elements of the HUD are visible and in which corner they stand.
 * FindHudCorner takes the place from an element's first row, then asks IsShown twice: once for the
 * element and once for the corner it stands in. Both must agree, so a rule for a corner hides all
 * that stands there without being repeated in each row. Nothing is remembered between calls; the
 * answer depends on the flags passed in.
 */
#include "module/app/world/hud/HudRows.h"

#include "engine/base/Enum.h"

// These names are compared with the names of corners in the table below, so a corner renamed in
// one place must be renamed in the other, or its rule no longer applies.
ENGINE_ENUM(QuveloWorld::HudCorner, None, TopLeft, TopCenter, TopRight, CenterLeft, CenterRight,
            BottomLeft, BottomCenter, BottomRight)

namespace QuveloWorld {

namespace {

using enum HudCorner;

// Named sets keep the rows short. busy contains all of playing, so a row that excludes busy need
// not name those flags again.
constexpr WorldFlagSet playing = isOneToOne | isViverAve | isGameMode | isShooting,
                       busy = playing | isSkiJumpMode;
// always is the empty set. As "all" it asks for nothing, and as "none" it forbids nothing.
constexpr WorldFlagSet ownGame = isJumpGame | isAnimalRescue,
                       pulling = isFishingPulling | isFishingResult, always;
constexpr WorldFlagSet tower = isJumpGame | isCameraOff,
                       rescue = isAnimalRescue | isObservationNone | isCameraOff;
// Each row gives the element, its corner when wide, its corner when upright, the flags it needs
// and the flags that hide it. A row with an empty name belongs to the nearest named row above, so
// nothing may be put between them, or the alternative passes to another element. Its corners are
// not read. For example, in a vehicle the first row of "Jump" fails because of isVehicle, but the
// row below it holds once isVehicleJump is set.
constexpr HudRow rows[] = {
    {"TopCenter", None, None, isCameraOff, isQuickSlotEditMode | isViverAve | isShooting},
    {"TopRight", None, None, isCameraOff, busy | pulling},
    {"CenterRight", None, None, isCameraOff, busy | isFishingMode},
    {"BottomLeft", None, None, always, isViverAve | isShooting},
    {"BottomCenter", None, None, always, isViverAve | isQuickSlotEditMode | isShooting},
    {"BottomRight", None, None, always, playing},
    {"RoomUsers", TopLeft, TopLeft, always, isOneToOne | isViverAve},
    {"Friends", TopLeft, CenterRight, always, isOneToOne | isViverAve | isSingleMode},
    {"RoomTitle", TopLeft, TopLeft, isCameraOff, isOneToOne | isViverAve | isShooting},
    {"EventReward", TopRight, None, isObservationNone | hasEventReward, always},
    {"Camera", TopRight, CenterRight, always, always},
    {"Settings", TopRight, CenterRight, always, always},
    {"Portrait", TopRight, None, always, ownGame},
    {"Landscape", None, TopRight, always, always},
    {"Menu", TopRight, TopRight, always, always},
    {"Quest", CenterRight, None, isObservationNone, ownGame},
    {"Achievement", CenterRight, None, isObservationNone, ownGame},
    {"Collection", CenterRight, None, isObservationNone, ownGame | hasShootingArea},
    {"ShootingCollection", CenterRight, None, isObservationNone | hasShootingArea, always},
    {"Shop", CenterRight, None, isObservationNone, isFishingMode | isAnimalRescue},
    {"Treasure", TopCenter, BottomCenter, isCameraOff, busy | pulling},
    {"ActivatedItems", TopCenter, BottomCenter, isObservationNone, always},
    {"Joystick", BottomLeft, BottomLeft, always, busy | isFishingMode | isObservationPlayer},
    {"QuickSlot", BottomRight, None, isInventoryEnabled | isObservationNone,
     ownGame | isViverAve | isGameMode | isSkiJumpMode | isShooting | isFishingMode | isVehicle |
         isQuickSlotEditMode},
    {"Gestures", BottomRight, CenterRight, isObservationNone, isFishingMode},
    {"Inventory", BottomRight, CenterRight, isInventoryEnabled | isObservationNone,
     ownGame | busy | isFishingMode | isMannequinMode | isVehicle},
    {"Detach", BottomRight, CenterRight, isObservationNone, busy | isFishingMode | isVehicle},
    {"Jump", BottomRight, BottomRight, isJumpEnabled | isObservationNone,
     busy | isFishingMode | isVehicle},
    {"", None, None, isJumpEnabled | isObservationNone | isVehicleJump, busy | isFishingMode},
    {"Horn", BottomRight, CenterRight, isVehicleHorn, playing},
    {"Headlight", BottomRight, CenterRight, isVehicleHeadlight, playing},
    {"VehicleAction", BottomRight, CenterRight, isVehicleAction, playing},
    {"Boost", BottomRight, CenterRight, isVehicleBoost, playing},
    {"Observation", BottomCenter, BottomCenter, isObservationPlayer, playing},
    {"", None, None, isObservationDrone, playing},
    {"Casting", BottomRight, None, isFishingMode | isFishingReady, always},
    {"ChatLog", CenterLeft, CenterLeft, isCameraOff, playing | isFishingMode},
    {"", None, None, isCameraOff | isFishingReady, playing},
    {"ChatInput", BottomLeft, BottomCenter, always,
     isViverAve | isShooting | isDueling | isSingleMode},
    {"Microphone", BottomLeft, CenterRight, always, isViverAve | isShooting | isSingleMode},
    {"JumpShop", CenterRight, None, isJumpGame, always},
    {"JumpTimer", TopCenter, TopCenter, isJumpGame, always},
    {"JumpRank", TopCenter, None, tower | isJumpGameRunning, busy | pulling | isJumpGamePractice},
    {"JumpProgress", TopCenter, None, tower | isJumpGameRunning, busy | pulling},
    {"", None, None, tower | isJumpGamePractice, busy | pulling},
    {"JumpPractice", TopCenter, None, tower | isJumpGamePractice, busy | pulling},
    {"JumpPracticeQuest", CenterRight, None, tower | isJumpGamePractice | hasJumpGamePracticeQuest,
     busy | pulling},
    {"RescueInfo", TopCenter, TopCenter, isAnimalRescue | isCameraOff, busy | pulling},
    {"RescueManage", CenterRight, None, rescue, busy | pulling},
    {"RescueAchievement", CenterRight, None, rescue, busy | pulling},
};

// True if at least one of the element's rows holds. isIts carries over to rows without a name,
// which is how alternatives are found. A name without any row counts as shown: CenterLeft and
// TopLeft have no rule, so they never hide what stands in them.
bool IsShown(std::string_view element, WorldFlagSet now) {
    bool isIts = false;
    bool hasRow = false;
    for (const HudRow& row : rows) {
        if (!row.element.empty()) isIts = row.element == element;
        if (!isIts) continue;
        hasRow = true;
        if (row.Holds(now)) return true;
    }
    return !hasRow;
}

}  // namespace

std::span<const HudRow> HudRows() { return rows; }

HudCorner FindHudCorner(std::string_view element, bool isUpright, WorldFlagSet now) {
    // An element must have a row of its own to stand anywhere, although IsShown alone would accept
    // an unknown name.
    const HudRow* row = std::ranges::find(rows, element, &HudRow::element);
    if (row == std::end(rows)) return None;
    HudCorner corner = isUpright ? row->upright : row->wide;
    // With isSkiJumpMode set, "Menu" passes its own row, but TopRight excludes busy, so the result
    // is None.
    bool isShown = IsShown(element, now) && IsShown(engine::EnumName(corner), now);
    return isShown ? corner : None;
}

}  // namespace QuveloWorld
