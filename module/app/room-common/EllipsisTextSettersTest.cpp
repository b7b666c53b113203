/*
 * Runs the variable-width setter on a label in a test world and checks the text it leaves after
 * each change of width, then asks the cutting function directly about a text of two lines.
 */
#include "module/app/room-common/EllipsisTextSetters.h"

#include <gtest/gtest.h>

#include "engine/testing/TestWorld.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Label.h"
#include "module/QUVELO.Common/text/Localization.h"
#include "module/QUVELO.Common/text/Strings.h"

namespace {

using namespace VezeZurozu::Net;

TEST(EllipsisTextSetters, FitTheLabel) {
    engine::TestWorld world;
    auto english = engine::Make<Localization::LocalizationSet>();
    english->Language = SystemLanguage::English;
    english->Messages = {{"TITLE", "A rather long title 👩‍👩‍👧 of a room"}};
    Localization::Initialize(SystemLanguage::English, {&english, 1});
    auto& canvas = world.Create();
    canvas.Add<engine::Canvas>();
    auto& object = engine::SceneObject::Create("Label", canvas);
    auto& label = object.Add<engine::Label>();
    auto& rect = engine::UiRect::Of(object);
    float whole = label.PreferredSize().x;
    label.text = "A rather long title 👩‍👩‍👧 of a room";
    whole = label.PreferredSize().x;
    // Less the space of 20, one unit more than the text needs is left, so it isn't cut.
    rect.SetWidth(whole + 21);
    auto& setter = object.Add<VariableWidthEllipsisLocalizedTextSetter>();
    setter.localizedKey = "TITLE";
    setter.space = 20;
    world.Step();
    EXPECT_EQ(label.text, "A rather long title 👩‍👩‍👧 of a room");

    // Now 10 units are missing: whole + 10 - 20. Stepping the world has to be enough for a new
    // cut.
    rect.SetWidth(whole + 10);
    world.Step();
    EXPECT_TRUE(label.text.starts_with("A rather long title 👩‍👩‍👧 of a r"))
        << label.text;
    EXPECT_TRUE(label.text.ends_with("...")) << label.text;
    EXPECT_LE(label.PreferredSize().x, whole - 10 + 0.5F);

    // 20 less 20 leaves no width at all, and still the dots stay.
    rect.SetWidth(20);
    world.Step();
    EXPECT_EQ(label.text, "...");

    // The width of one line has to do for two: lines are measured singly, not summed.
    float line = Strings::EllipsisString(label, 10'000, "Two lines").size;
    EXPECT_EQ(Strings::EllipsisString(label, line, "Two lines\nTwo lines").text,
              "Two lines\nTwo lines");
}

}  // namespace
