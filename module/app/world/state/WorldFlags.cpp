/*
 * Finds the shared variable behind each world flag and answers questions about several flags at
 * once. Variables are loaded on first use and kept for later calls.
 */
#include "module/app/world/state/WorldFlags.h"

#include "engine/assets/Resources.h"
#include "engine/base/Enum.h"

// These names are also asset names: isVehicle is loaded from world/flags/isVehicle, so renaming
// one means renaming its asset.
ENGINE_ENUM(QuveloWorld::WorldFlag, isPortraitMode, isCameraOff, isQuickSlotEditMode,
            isMannequinMode, isOneToOne, isViverAve, isGameMode, isDueling, isSkiJumpMode,
            isShooting, hasShootingArea, isFishingMode, isFishingReady, isFishingPulling,
            isFishingResult, isVehicle, isVehicleJump, isVehicleHorn, isVehicleHeadlight,
            isVehicleBoost, isVehicleAction, isObservationNone, isObservationPlayer,
            isObservationDrone, isSingleMode, isInventoryEnabled, isJumpEnabled, isJumpGame,
            isJumpGameRunning, isJumpGamePractice, hasJumpGamePracticeQuest, isAnimalRescue,
            hasEventReward)

namespace QuveloWorld {

using VezeZurozu::Net::BoolVariable;

namespace {
engine::Global<std::map<WorldFlag, engine::Shared<BoolVariable>>> variables;
}  // namespace

BoolVariable& WorldFlags::Variable(WorldFlag flag) {
    // Adds an empty entry for a new flag. If loading fails the entry stays empty, so the next call
    // tries again and throws again.
    engine::Shared<BoolVariable>& variable = (*variables)[flag];
    if (!variable) {
        std::string path = "world/flags/" + engine::EnumName(flag);
        variable = engine::Resources::Load<BoolVariable>(path);
        if (!variable) throw std::logic_error("the content has no " + path);
    }
    return *variable;
}

WorldFlagSet WorldFlags::Now() {
    WorldFlagSet now;
    for (WorldFlag flag : engine::EnumValues<WorldFlag>()) {
        if (Is(flag)) now = now | flag;
    }
    return now;
}

bool WorldFlags::IsBusy() {
    constexpr WorldFlagSet takesTheScreen =
        isOneToOne | isViverAve | isGameMode | isShooting | isFishingPulling | isFishingResult;
    // A cleared isCameraOff is enough on its own; the other flags matter only while it is set.
    return !Is(isCameraOff) || Now().HasAny(takesTheScreen);
}

}  // namespace QuveloWorld
