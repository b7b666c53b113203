/*
 * Finds the variable behind a world flag by the flag's name, keeps it for later calls and can read
 * the flags together as one set. Variable fills a flag's slot the first time it is asked for; Is,
 * Set, Now and IsBusy go through it, so they share the same variables.
 */
#include "module/app/state/WorldFlags.h"

#include <array>

#include "engine/assets/Resources.h"
#include "engine/base/Enum.h"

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
// hasEventReward has to stay last in the enum: its value 32 makes 33 slots, and the loop in Now
// ends there too.
constexpr size_t count = hasEventReward + 1;
/// Asked many times a frame.
engine::Global<std::array<engine::Shared<BoolVariable>, count>> variables;
}  // namespace

BoolVariable& WorldFlags::Variable(WorldFlag flag) {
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
    for (size_t i = 0; i < count; ++i) {
        if (Is(WorldFlag(i))) now = now | WorldFlag(i);
    }
    return now;
}

bool WorldFlags::IsBusy() {
    constexpr WorldFlagSet takesTheScreen =
        isOneToOne | isViverAve | isGameMode | isShooting | isFishingPulling | isFishingResult;
    // isCameraOff is on at rest, so clearing it alone makes the world busy, whatever the other
    // flags say.
    return !Is(isCameraOff) || Now().HasAny(takesTheScreen);
}

}  // namespace QuveloWorld
