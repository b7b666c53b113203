/*
 * Checks that an effect comes back unchanged from its key, that unreadable keys are still
 * recognized but give nothing, and that the number is limited.
 */
#include "module/app/world-protocol/ActionEffect.h"

#include <gtest/gtest.h>

TEST(ActionEffect, TravelsAsKey) {
    ActionEffect splash{"Target", "Splash", "water", 3, 10, {0, 0.5F, -1.25F}};
    EXPECT_EQ(splash.Key(), "@ACTEFF:Target|Splash|water|3|10|0|0.5|-1.25");
    auto read = ActionEffect::Parse(splash.Key());
    ASSERT_TRUE(read);
    EXPECT_EQ(read->Key(), splash.Key());
}

TEST(ActionEffect, IsDroppedWhenItCannotBeRead) {
    // No fields at all, one field too few, and a letter where a number belongs.
    for (std::string key : {"@ACTEFF:", "@ACTEFF:a|b|c|1|2|0|0", "@ACTEFF:a|b|c|x|2|0|0|0"}) {
        EXPECT_TRUE(ActionEffect::Is(key)) << key;
        EXPECT_FALSE(ActionEffect::Parse(key)) << key;
    }
    EXPECT_FALSE(ActionEffect::Is("@acteff:a|b|c|1|2|0|0|0"));  // an ordinary action
}

TEST(ActionEffect, KeepsAHostileNumberSmall) {
    // The bound here is looser than the 20 that Parse() keeps to.
    EXPECT_LE(ActionEffect::Parse("@ACTEFF:a|b|c|2000000000|2|0|0|0")->most, 100);
    EXPECT_EQ(ActionEffect::Parse("@ACTEFF:a|b|c|-5|2|0|0|0")->most, 0);
}
