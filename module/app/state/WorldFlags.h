#pragma once

#include <cstdint>

#include "module/app/state/SharedVariable.h"

namespace QuveloWorld {

/// What is going on, as yes or no. Maps know each as `world/flags/<name>`.
enum WorldFlag : uint8_t {
    isPortraitMode,
    isCameraOff,
    isQuickSlotEditMode,
    isMannequinMode,
    isOneToOne,
    isViverAve,
    isGameMode,
    /// Both players of the duel are there: the chat bar makes room.
    isDueling,
    isSkiJumpMode,
    isShooting,
    hasShootingArea,
    isFishingMode,
    isFishingReady,
    isFishingPulling,
    isFishingResult,
    isVehicle,
    isVehicleJump,
    isVehicleHorn,
    isVehicleHeadlight,
    isVehicleBoost,
    isVehicleAction,
    isObservationNone,
    isObservationPlayer,
    isObservationDrone,
    isSingleMode,
    isInventoryEnabled,
    isJumpEnabled,
    isJumpGame,
    isJumpGameRunning,
    isJumpGamePractice,
    hasJumpGamePracticeQuest,
    isAnimalRescue,
    hasEventReward,
};

/// Several flags: `isOneToOne | isShooting`.
class WorldFlagSet {
public:
    constexpr WorldFlagSet() = default;
    constexpr WorldFlagSet(WorldFlag flag) : bits_(uint64_t(1) << flag) {}

    constexpr bool HasAll(WorldFlagSet others) const {
        return (bits_ & others.bits_) == others.bits_;
    }
    constexpr bool HasAny(WorldFlagSet others) const { return (bits_ & others.bits_) != 0; }

    friend constexpr WorldFlagSet operator|(WorldFlagSet a, WorldFlagSet b) {
        a.bits_ |= b.bits_;
        return a;
    }
    friend constexpr bool operator==(WorldFlagSet, WorldFlagSet) = default;

private:
    uint64_t bits_ = 0;
};
constexpr WorldFlagSet operator|(WorldFlag a, WorldFlag b) {
    return WorldFlagSet(a) | WorldFlagSet(b);
}

class WorldFlags {
public:
    static bool Is(WorldFlag flag) { return Variable(flag).value(); }
    /// Only the feature that it belongs to.
    static void Set(WorldFlag flag, bool value) { Variable(flag).SetValue(value); }
    static VezeZurozu::Net::BoolVariable& Variable(WorldFlag flag);
    static WorldFlagSet Now();
    /// Something takes the whole screen: panels close, taps on things do nothing, nothing else begins.
    static bool IsBusy();
    /// All run and jump for points here, on foot.
    static bool HasCourse() { return Is(isJumpGame) || Is(isAnimalRescue); }
};

}  // namespace QuveloWorld
