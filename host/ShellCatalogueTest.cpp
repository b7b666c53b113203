#include "host/ShellCatalogue.h"

#include <gtest/gtest.h>

#include "engine/testing/TestWorld.h"
#include "module/QUVELO.API/catalogue/QuveloBoothContents.h"
#include "module/QUVELO.API/catalogue/QuveloContents.h"

namespace {

TEST(ShellCatalogue, AnswersTheModulesLookups) {
    engine::TestWorld world;
    ShellCatalogue catalogue(world.shell, "host/catalogue.json");
    auto hair = QuveloContentsExtention::SearchContentsAsync("hair", true);
    auto two = QuveloContentsExtention::FindContentAsync({"TOP_00", "LIP_00", "nothing"});
    auto booths = QuveloBoothsExtension::FindContentsAsync();
    for (int i = 0; i < 10'000 && !(hair.Ready() && two.Ready() && booths.Ready()); ++i) {
        world.Settle();
    }
    EXPECT_EQ(hair.Get()->size(), 5U);
    EXPECT_EQ(hair.Get()->at(0).property, QuveloPropertyFlag::Hair);
    EXPECT_EQ(two.Get()->size(), 2U);
    EXPECT_TRUE(booths.Get()->empty());
}

}  // namespace
