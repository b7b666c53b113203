/*
 * Checks how a wait for written text ends. A component asks for at most five letters and keeps the
 * outcome, which the first test compares after each way of closing the keyboard. The second
 * destroys the asking object and expects the keyboard to go with it.
 */
#include "module/app/world/chat/AskText.h"

#include <gtest/gtest.h>

#include "engine/device/Keyboard.h"
#include "engine/scene/Waits.h"
#include "engine/testing/TestWorld.h"
#include "module/QUVELO.GUI/screen/QuveloScreen.h"

using engine::Keyboard;

namespace QuveloWorld {

namespace {

class Writer : public engine::Component {
public:
    std::string heard = "nothing yet";

    engine::Routine Write(float autoClose) {
        auto text = co_await AskText({.limit = 5, .autoClose = autoClose});
        // An empty result becomes "cancelled", so "nothing yet" still marks a wait that has not
        // ended.
        heard = text.value_or("cancelled");
    }
};

TEST(AskText, GivesWhatWasWrittenAndNothingWhenTheKeyboardGoesAnotherWay) {
    struct Case {
        std::string expected;
        std::function<void(engine::TestWorld&)> act;
        float autoClose = 0;
    } cases[] = {
        {"hello", [](auto&) { Keyboard::End(Keyboard::State::Done); }},
        {"cancelled", [](auto&) { Keyboard::End(Keyboard::State::Cancelled); }},
        {"cancelled",
         [](auto&) { QuveloScreen::SetPreferOrientation(engine::Orientation::LandscapeLeft); }},
        {"cancelled", [](auto& world) { world.Run(2.1); }, 2},
    };
    for (const Case& one : cases) {
        engine::TestWorld world;
        auto& writer = world.Create("Writer").Add<Writer>();
        auto& late = world.Create("Late").Add<Writer>();
        writer.Start(writer.Write(one.autoClose));
        // Both ask in the same step; the first has the keyboard, so this one gets nothing.
        late.Start(late.Write(0));
        world.Step();
        EXPECT_EQ(late.heard, "cancelled") << "there is one keyboard";
        // Eleven letters against the limit of 5: "hello" is left.
        Keyboard::Type("hello world");
        // In the last case 2.1 seconds pass, which is beyond its limit of 2.
        one.act(world);
        world.Step();
        world.Step();
        EXPECT_EQ(writer.heard, one.expected);
        EXPECT_NE(Keyboard::Now(), Keyboard::State::Visible);
    }
}

TEST(AskText, TheKeyboardClosesWithWhoWaits) {
    engine::TestWorld world;
    auto& object = world.Create("Writer");
    auto& writer = object.Add<Writer>();
    writer.Start(writer.Write(0));
    world.Step();
    EXPECT_EQ(Keyboard::Now(), Keyboard::State::Visible);
    DestroyNow(object);
    world.Step();
    EXPECT_NE(Keyboard::Now(), Keyboard::State::Visible);
}

}  // namespace

}  // namespace QuveloWorld
