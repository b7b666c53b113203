#include "host/KeyboardLine.h"

#include <gtest/gtest.h>

#include "engine/device/Keyboard.h"
#include "engine/scene/Scenes.h"
#include "engine/ui/Label.h"
#include "engine/world/World.h"

namespace {

TEST(KeyboardLine, ShowsWhatIsWrittenAndGoesWithTheKeyboard) {
    engine::World world{{.draws = false}};
    KeyboardLine line;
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
}

}  // namespace
