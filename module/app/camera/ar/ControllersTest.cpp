/*
 * Checks that colours survive the way into an id and back, and that the framework lives exactly
 * from the first hold to the last. Controllers are null without a session until fakes are
 * installed.
 */
#include "module/app/camera/ar/Controllers.h"

#include <gtest/gtest.h>

#include "engine/testing/TestWorld.h"
#include "module/KIVRA/session/ACApp.h"
#include "module/app/camera/testing/FakeControllers.h"

namespace {

TEST(ColorId, IsReadAsItWasWritten) {
    // 0.5 times 255 is 127.5, which is cut to 127, hence 7f and not 80.
    EXPECT_EQ(ColorId::ConvertToBgId({1, 0.5F, 0, 1}), "COLOR_ff7f00ff");
    EXPECT_EQ(ColorId::ConvertToBgId({1, 1, 1, 0}), "COLOR_ffffff00");
    for (const char* digits : {"00000000", "fefdfcfb", "01020304", "5b44ffff"}) {
        auto color = ColorId::ParseToColor(digits);
        ASSERT_TRUE(color);
        EXPECT_EQ(ColorId::ConvertToBgId(*color), std::string("COLOR_") + digits);
    }
    EXPECT_EQ(ColorId::ParseToColor("FF0000"), (engine::Color{1, 0, 0, 1}));
    // The length alone doesn't decide: "CAMERA" has six letters like a colour, but M and R are no
    // hexadecimal digits.
    for (const char* digits : {"", "fff", "ff00000", "gg0000", "CAMERA"}) {
        EXPECT_FALSE(ColorId::ParseToColor(digits)) << digits;
    }
}

TEST(KivraAdapter, TheFrameworkLivesAsLongAsAScreenHoldsIt) {
    engine::TestWorld world;
    std::optional<KivraAdapter::Hold> first(std::in_place);
    std::optional<KivraAdapter::Hold> second(std::in_place);
    EXPECT_TRUE(KIVRA::ACApp::Instance());
    first.reset();
    EXPECT_TRUE(KIVRA::ACApp::Instance());
    EXPECT_FALSE(KivraAdapter::Get<IBgController>());
    second.reset();
    EXPECT_FALSE(KIVRA::ACApp::Instance());

    FakeControllers fakes;
    EXPECT_EQ(KivraAdapter::Get<IBgController>(), &fakes.bg);
    EXPECT_TRUE(KivraAdapter::Get<IRenderController>()->ArCamera().Active());
}

}  // namespace
