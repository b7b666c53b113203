/*
 * Raises the HUD buttons' events in place of real presses and checks what the rest of the app sees
 * afterwards: screen size, the isPortraitMode flag, the SetScreen calls to the server, the loading
 * screen and the tooltip. Tests that depend on the way the phone is held at first set size and
 * orientation before the feature is added and Begin runs. Each press is followed by a Run, whose
 * length decides which moment the checks look at.
 */
#include "module/app/world/room/PortraitMode.h"

#include "module/app/state/WorldFlags.h"
#include "module/app/world-network/lobby/WorldLobby.h"
#include "module/app/world/screen/WorldButtonBind.h"
#include "module/app/world/testing/WorldTest.h"

namespace QuveloWorld {
namespace {

TEST_F(WorldTest, TheWorldIsTurnedByButtonsAndEverybodyKnowsHowItIsHeld) {
    engine::Screen::SetSize(750, 1624);
    engine::Screen::SetOrientation(engine::Orientation::LandscapeLeft);
    world.Step();
    auto& mode = scene.Add<PortraitMode>();
    Begin();
    Come("me");
    // Counts over all calls recorded so far, so the expected numbers add up: 1 after entering, 2
    // after the first turn.
    auto told = [&] {
        return std::ranges::count_if(
            server.calls, [](const auto& call) { return call.path.contains("SetScreen"); });
    };
    EXPECT_EQ(told(), 1);
    EXPECT_FALSE(WorldFlags::Is(isPortraitMode));
    EXPECT_FALSE(mode.CheckPortrait());

    WorldButtonBind::Pressed("Portrait").Raise();
    world.Run(0.1);
    EXPECT_EQ(engine::Screen::Width(), 750);
    EXPECT_TRUE(WorldFlags::Is(isPortraitMode));
    EXPECT_TRUE(mode.CheckPortrait());
    EXPECT_EQ(told(), 2);
    // The next world begins as this one was left.
    EXPECT_EQ(WorldLobby::LastOrientation(), engine::Orientation::Portrait);

    WorldButtonBind::Pressed("Landscape").Raise();
    world.Run(0.1);
    EXPECT_EQ(engine::Screen::Width(), 1624);
    EXPECT_FALSE(WorldFlags::Is(isPortraitMode));
}

TEST_F(WorldTest, ASecondTurnHasItsOwnTime) {
    scene.Add<PortraitMode>();
    Begin();
    // The phone lies already as the buttons want it: nothing turns.
    const char* button =
        engine::Screen::Width() < engine::Screen::Height() ? "Portrait" : "Landscape";
    WorldButtonBind::Pressed(button).Raise();
    world.Run(0.5);
    // The second press comes at 0.5 s. At 0.9 s its own wait is only 0.4 s old, so loading must
    // still show, even if the first wait would be over by now. At 1.4 s it is 0.9 s old and must
    // have ended.
    WorldButtonBind::Pressed(button).Raise();
    world.Run(0.4);
    EXPECT_TRUE(Loading::HasLoading());
    world.Run(0.5);
    EXPECT_FALSE(Loading::HasLoading());
}

TEST_F(WorldTest, WhoTurnsThePhoneIsToldWhatTheOtherWayIsGoodForUntilHeKnows) {
    engine::Screen::SetSize(750, 1624);
    engine::Screen::SetOrientation(engine::Orientation::LandscapeLeft);
    scene.Add<PortraitMode>();
    Begin();
    auto& tooltip = world.Create("Tooltip");
    world.Create("Button").Add<TurnHint>([&](TurnHint& hint) {
        hint.tooltip = tooltip;
        hint.counter = "PlayModeTooltipShowCount";
    });
    // Even numbers press Portrait, odd ones Landscape. The tooltip is hidden first, so true means
    // that this very turn showed it.
    auto turn = [&](int turns) {
        tooltip.SetActive(false);
        WorldButtonBind::Pressed(turns % 2 ? "Landscape" : "Portrait").Raise();
        world.Run(0.1);
        return tooltip.Active();
    };
    WorldFlags::Set(isSingleMode, true);
    for (int alone : {0, 1}) EXPECT_FALSE(turn(alone));
    WorldFlags::Set(isSingleMode, false);
    // Turns 0, 1 and 2 show the hint, turn 3 no longer does. The two turns alone before must not
    // have counted, or it would stop sooner.
    for (int turns = 0; turns < 4; ++turns) EXPECT_EQ(turn(turns), turns < 3) << turns;
}

}  // namespace
}  // namespace QuveloWorld
