/*
 * Checks that installers run once in each new World, and that the clocks are no longer in hand
 * after a TestWorld ends.
 */
#include "engine/world/World.h"

#include <gtest/gtest.h>

#include "engine/base/Ref.h"
#include "engine/base/Time.h"
#include "engine/testing/TestWorld.h"

namespace {

engine::Global<int> installed;
const engine::AtStart install([] { ++*installed; });

TEST(World, EachOneBeginsWithWhatFeaturesInstall) {
    for (int i = 0; i < 2; ++i) {
        engine::TestWorld world;
        // A global that outlived its World would be 2 in the second round.
        EXPECT_EQ(*installed, 1);
    }
}

TEST(World, AfterOneOfATestTimeRunsByItselfAgain) {
    {
        engine::TestWorld world;
    }
    EXPECT_FALSE(engine::detail::Clocks::InHand());
}

}  // namespace
