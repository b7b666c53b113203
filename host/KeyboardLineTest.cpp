/*
 * Tests the line together with the real keyboard and input, in a world that draws nothing. The
 * tests step the world themselves, because input and scene changes are seen from one step to the
 * next.
 */
#include "host/KeyboardLine.h"

#include <gtest/gtest.h>

#include "engine/device/Input.h"
#include "engine/device/Keyboard.h"
#include "engine/device/Screen.h"
#include "engine/scene/Scenes.h"
#include "engine/ui/Label.h"
#include "engine/world/World.h"

namespace {

TEST(KeyboardLine, ShowsWhatIsWrittenAndGoesWithTheKeyboard) {
    engine::World world{{.draws = false}};
    KeyboardLine line;
    // Does one frame and gives the text of the first label found, which has to be the line's text
    // and not "OK"; "nothing" means that the line is gone.
    auto shown = [&] {
        line.Update();
        world.Step();
        auto* label = engine::Scenes::First<engine::Label>();
        return label ? label->text : "nothing";
    };
    EXPECT_EQ(shown(), "nothing");
    engine::Keyboard::Open({.text = "Hello"});
    engine::Keyboard::Type(" Bob");
    EXPECT_EQ(shown(), "Hello Bob|");
    engine::Keyboard::Close();
    EXPECT_EQ(shown(), "nothing");

    engine::Keyboard::Open({.text = "Hello"});
    // Without `severalLines` the line break is not added to the text but closes the keyboard.
    engine::Keyboard::Type(" Ann\n");
    EXPECT_EQ(engine::Keyboard::Text(), "Hello Ann") << "Enter ends the line that it follows";
    EXPECT_EQ(shown(), "nothing");
}

TEST(KeyboardLine, ATouchTakesTheTextOrPutsTheKeyboardAway) {
    using State = engine::Keyboard::State;
    engine::World world{{.draws = false}};
    KeyboardLine line;
    auto width = float(engine::Screen::Width());
    struct Case {
        engine::Vector2 place;
        State end;
    };
    // The line is 96 high and "OK" takes the right 140 of it: the first place is on "OK", the
    // second on the text, the third above the line.
    for (const Case& each : {Case{{width - 40, 40}, State::Done}, Case{{40, 40}, State::Visible},
                             Case{{40, 400}, State::LostFocus}}) {
        engine::Keyboard::Open({.text = "Two\nlines", .severalLines = true});
        line.Update();
        world.Step();
        engine::Input::Press(0, each.place);
        // This step turns the press into a touch that has just begun, which `Update` then finds.
        world.Step();
        line.Update();
        EXPECT_EQ(engine::Keyboard::Now(), each.end) << each.place.x << " " << each.place.y;
        // The finger must be up again, or the next case's press would not be a new touch.
        engine::Input::Release(0);
        world.Step();
    }
    // The back key closes it, and nobody else hears of that.
    engine::Keyboard::Open({});
    engine::Input::PressBack();
    world.Step();
    EXPECT_EQ(engine::Keyboard::Now(), State::Cancelled);
    EXPECT_FALSE(engine::Input::BackKey());
}

}  // namespace
