/*
 * Checks the flags against the loaded content: which are on at first, and which changes make the
 * world busy.
 */
#include "module/app/state/WorldFlags.h"

#include <gtest/gtest.h>

#include "engine/base/Enum.h"
#include "engine/testing/TestWorld.h"

namespace QuveloWorld {

TEST(WorldFlags, EachHasItsVariableAndNothingIsGoingOnAtFirst) {
    engine::TestWorld world;
    // Now asks for each flag in turn, so one without its variable would throw here.
    EXPECT_EQ(WorldFlags::Now(),
              isCameraOff | isObservationNone | isInventoryEnabled | isJumpEnabled);
    EXPECT_FALSE(WorldFlags::IsBusy());
}

TEST(WorldFlags, AnythingThatTakesTheWholeScreenIsBusy) {
    engine::TestWorld world;
    for (WorldFlag flag : {isOneToOne, isGameMode, isFishingResult}) {
        WorldFlags::Set(flag, true);
        EXPECT_TRUE(WorldFlags::IsBusy()) << int(flag);
        // Cleared again, so that the next flag is tested alone.
        WorldFlags::Set(flag, false);
    }
    WorldFlags::Set(isVehicle, true);
    EXPECT_FALSE(WorldFlags::IsBusy());
    WorldFlags::Set(isCameraOff, false);
    EXPECT_TRUE(WorldFlags::IsBusy());
}

}  // namespace QuveloWorld
