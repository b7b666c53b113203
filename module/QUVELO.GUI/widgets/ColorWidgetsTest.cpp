/*
 * Tests the colour picker and the smaller widgets beside it: step bar, badge, timed object and
 * scratch card. The fixture offers a canvas measured in pixels and helpers that build boxes and a
 * complete picker. Most checks drive the widgets with simulated fingers and passing time, then
 * compare counts, event stories or a stored picture. `told` counts the colours a picker announces,
 * so that double or lost events show up.
 */
#include <gtest/gtest.h>

#include "engine/base/Date.h"
#include "engine/base/Hsv.h"
#include "engine/device/Input.h"
#include "engine/device/Screen.h"
#include "engine/testing/Pictures.h"
#include "engine/testing/TestWorld.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Picture.h"
#include "module/QUVELO.Common/settings/NativePreference.h"
#include "module/QUVELO.GUI/widgets/ColorPicker.h"
#include "module/QUVELO.GUI/widgets/ObjNotification.h"
#include "module/QUVELO.GUI/widgets/PeriodicShow.h"
#include "module/QUVELO.GUI/widgets/ScratchCard.h"
#include "module/QUVELO.GUI/widgets/StepProgressBar.h"

namespace {

using engine::Color;
using engine::SceneObject;
using engine::UiRect;
using engine::Vector2;
using Quvelo::UI::ScratchCard;

class ColorWidgetsTest : public testing::Test {
protected:
    ColorWidgetsTest() { canvas.Add<engine::Canvas>().design = {0, 0}; }
    static SceneObject& Box(SceneObject& parent, engine::Rect rect) {
        auto& box = SceneObject::Create("Box", parent);
        UiRect::Of(box).SetForm(
            {{0, 0}, {0, 0}, {0, 0}, {rect.x, rect.y}, {rect.width, rect.height}});
        return box;
    }
    template <typename T>
    T& Strip(engine::Rect rect) {
        SceneObject& box = Box(canvas, rect);
        T& made = box.template Add<T>();
        auto& handle = Box(made.Object(), {0, 0, 24, 24});
        // With the pivot in its middle, the handle's centre marks the value rather than its
        // corner.
        UiRect::Of(handle).SetPivot({0.5F, 0.5F});
        made.picker = handle.template Add<RoundedRectangle>();
        made.picker->isCircle = true;
        made.picker->borderWidth = 4;
        made.picker->borderColor = {1, 1, 1, 1};
        made.picker->color = {0, 0, 0, 0};
        // Otherwise the handle would take the touches meant for the strip beneath it.
        made.picker->touchable = false;
        return made;
    }
    ColorPicker& Picker() {
        auto& picker = world.Create("Picker").Add<ColorPicker>();
        picker.HPicker = Strip<ColorPickerHue>({20, 20, 200, 24});
        // The strip's values have a height of 0, so the anchor has to bring the handle to half its
        // height.
        picker.HPicker->picker->Rect().SetAnchors({0, 0.5F}, {0, 0.5F});
        picker.SBPicker = Strip<ColorPickerSaturationBrightness>({20, 60, 200, 120});
        picker.colorText = Box(canvas, {240, 20, 150, 24}).Add<engine::Label>();
        picker.colorText->color = {0.2F, 0.2F, 0.3F, 1};
        picker.selectedColorChanged.Add(picker, [this](const Color&) { ++told; });
        return picker;
    }
    engine::TestWorld world;
    SceneObject& canvas = world.Create("Canvas");
    int told = 0;
};

TEST_F(ColorWidgetsTest, ColoursHaveAHue) {
    // Each colour stands with its hue and saturation. In the last one green is the smallest part
    // and blue lies halfway: (0.5 - 0.75) / 0.5 / 6 is -1/12, which wraps to 11/12. Grey has no
    // hue and gets 0.
    const std::pair<Color, Vector2> cases[] = {
        {{1, 0, 0, 1}, {0, 1}},
        {{0, 0.5F, 0, 1}, {1.0F / 3, 1}},
        {{0, 0, 1, 1}, {2.0F / 3, 1}},
        {{0.4F, 0.4F, 0.4F, 1}, {0, 0}},
        {{1, 0.5F, 0.75F, 1}, {11.0F / 12, 0.5F}},
    };
    for (const auto& [color, wanted] : cases) {
        engine::Hsv hsv = engine::Hsv::Of(color);
        EXPECT_NEAR(hsv.h, wanted.x, 1e-5);
        EXPECT_NEAR(hsv.s, wanted.y, 1e-5);
        Color back = hsv.ToColor();
        EXPECT_NEAR(back.r, color.r, 1e-5);
        EXPECT_NEAR(back.g, color.g, 1e-5);
        EXPECT_NEAR(back.b, color.b, 1e-5);
    }
}

TEST_F(ColorWidgetsTest, PicksAColour) {
    ColorPicker& picker = Picker();
    world.Step();
    EXPECT_EQ(told, 1);
    picker.SetColor({1, 0, 0, 1});
    // One from the start, one from the square's handler as its handle moves from white to full
    // saturation, and one from `SetColor` itself. The hue stays 0, so the strip adds none.
    EXPECT_EQ(told, 3);
    EXPECT_EQ(picker.colorText->text, "FF0000");
    // Full saturation and brightness are the far corner of the square of 200 by 120.
    EXPECT_EQ(picker.SBPicker->picker->Rect().Position(), Vector2(200, 120));
    world.Run(0.1);
    told = 0;
    // The strip begins at 20 and is 200 wide, so 120 is a hue of 0.5, which is cyan.
    world.Touch({20 + 100, 30});
    EXPECT_EQ(picker.colorText->text, "00FFFF");
    // The strip's handler tells nobody; the next frame does it, once.
    EXPECT_EQ(told, 1);
    world.Drag({120, 30}, {600, 30});
    // The drag ends far beyond the strip, is held at 1 and then moved just short of it.
    EXPECT_FLOAT_EQ(picker.HPicker->Value().x, 0.999F);
    // Ends left of the square, so the saturation is held at 0 and the colour is a grey.
    world.Drag({100, 100}, {0, 120});
    EXPECT_EQ(picker.Color().r, picker.Color().g);
    EXPECT_EQ(picker.Color().a, 1);
}

TEST_F(ColorWidgetsTest, StepsFill) {
    auto& bar = Box(canvas, {0, 0, 500, 10}).Add<StepProgressBar>();
    // Black, so that a red part of 255 marks a filled segment below.
    bar.BackgroundColor = {0, 0, 0, 1};
    struct Case {
        int step, maxStep, value;
        size_t segments;
        int filled;
    };
    // Values count from 0, so 2 fills three segments and -1 none. A `MaxStep` of -1 sets no limit;
    // with 10 steps in 5 segments, value 4 lies in the one with index 4 * 5 / 10 = 2, again three
    // filled.
    for (Case each :
         {Case{5, -1, 2, 5, 3}, {10, 5, 4, 5, 3}, {5, -1, 0, 5, 1}, {3, -1, -1, 3, 0}}) {
        bar.Step = each.step;
        bar.MaxStep = each.maxStep;
        bar.Value = each.value;
        const auto& vertices = bar.Mesh(1).parts[0].vertices;
        EXPECT_EQ(vertices.size(), each.segments * 4);
        int filled = 0;
        // Looks at the first of the four corners of each segment.
        for (size_t i = 0; i < vertices.size(); i += 4) filled += vertices[i].color.r == 255;
        EXPECT_EQ(filled, each.filled);
    }
    bar.Step = 0;
    EXPECT_TRUE(bar.Mesh(1).parts.empty());
}

TEST_F(ColorWidgetsTest, ABadgeIsSeenUntilClosed) {
    auto& icon = world.Create("Icon");
    // Both badges get the same key, so the second one finds what closing the first has left
    // behind.
    auto make = [&]() -> ObjNotification& {
        auto& object = Box(canvas, {0, 0, 100, 30});
        auto& made = object.Add<ObjNotification>([&](ObjNotification& badge) {
            badge.label = object.Add<engine::Label>();
            badge.rect = UiRect::Of(object);
            badge.newIcon = icon;
            badge.key = "seen";
        });
        world.Step();
        return made;
    };
    ObjNotification& first = make();
    EXPECT_EQ(first.Object().ChildCount(), 1U);
    first.Close();
    world.Step();
    EXPECT_EQ(first.Object().ChildCount(), 0U);
    // A new badge with a key already closed shows no icon from the start.
    EXPECT_EQ(make().Object().ChildCount(), 0U);

    auto& season = world.Create("Season");
    // Starts 30 seconds from now: still hidden after 2, shown after 63 in all.
    engine::Date soon = engine::Date::UtcNow() + engine::TimeSpan::OfSeconds(30);
    season.Add<PeriodicShow>([&soon](PeriodicShow& made) {
        made.from = soon.Text("yyyy-MM-dd HH:mm:ss");
        made.to = "2999-01-01";
    });
    world.Run(2);
    EXPECT_FALSE(season.Active());
    world.Run(61);
    EXPECT_TRUE(season.Active());
}

TEST_F(ColorWidgetsTest, ACoverIsRubbedOff) {
    engine::Screen::SetSize(420, 200);
    world.Step();
    // The picker is here for the picture below, which shows it next to the half rubbed card.
    Picker().SetColor({0.2F, 0.7F, 0.6F, 1});
    auto& object = Box(canvas, {240, 60, 160, 120});
    auto& cover = object.Add<engine::Picture>();
    cover.color = {1, 0.45F, 0.6F, 1};
    engine::Image round(40, 40);
    for (int y = 0; y < 40; ++y) {
        for (int x = 0; x < 40; ++x) {
            // The middle of pixels 0 to 39 is 19.5, so this is a white disc that nearly touches
            // the edges; outside it only the alpha is 0.
            bool inside = glm::distance(Vector2(float(x), float(y)), Vector2(19.5F)) < 19;
            for (size_t part : {0, 1, 2}) round.pixels[size_t(y * 40 + x) * 4 + part] = 255;
            round.pixels[size_t(y * 40 + x) * 4 + 3] = inside ? 255 : 0;
        }
    }
    auto& card = object.Add<ScratchCard>([&](ScratchCard& made) {
        made.scratcher = cover;
        made.scratcherBrush = engine::Make<engine::Texture>(round);
        made.completeThreshold = 0.6F;
    });
    std::string story;
    card.OnScratchStart.Add(card, [&story] { story += "start "; });
    card.OnScratchComplete.Add(card, [&story] { story += "complete "; });
    world.Step();
    world.Drag({260, 80}, {380, 90}, 0.3);
    // The first stroke has to stay below the threshold of 0.6, so the card has begun but is not
    // complete.
    EXPECT_EQ(story, "start ");
    EXPECT_GT(card.ProgressPercent(), 0.2F);
    engine::ExpectPicture(world.Picture(), "module/QUVELO.GUI/widgets/pictures/Widgets.png");
    world.Drag({260, 120}, {380, 160}, 0.3);
    EXPECT_EQ(story, "start complete ");
    // Completing counts as everything rubbed off, though the strokes have left parts untouched.
    EXPECT_EQ(card.ProgressPercent(), 1);
}

TEST_F(ColorWidgetsTest, TwoFingersRubNothingBetweenThem) {
    engine::Screen::SetSize(420, 200);
    world.Step();
    auto& object = Box(canvas, {0, 0, 400, 100});
    auto& cover = object.Add<engine::Picture>();
    auto& card = object.Add<ScratchCard>([&](ScratchCard& made) {
        made.scratcher = cover;
        made.scratcherBrush = engine::Make<engine::Texture>(engine::Image(20, 20));
    });
    world.Step();
    for (float way : {0.0F, 15.0F, 20.0F, 25.0F}) {
        for (int finger : {0, 1}) {
            // The fingers start at 20 and 380 and move 25 towards each other, so a wide gap stays
            // between them.
            Vector2 place(finger == 0 ? 20 + way : 380 - way, 50);
            way == 0 ? engine::Input::Press(finger, place) : engine::Input::Move(finger, place);
        }
        // Both fingers have moved before the frame runs, so the card has to tell their paths apart
        // within one frame.
        world.Step();
    }
    for (int finger : {0, 1}) engine::Input::Release(finger);
    world.Step();
    EXPECT_GT(card.ProgressPercent(), 0);
    // Two short strokes cover about a twentieth of the card with a brush 20 wide. A line joining
    // the fingers would cover nearly a fifth and fail here.
    EXPECT_LT(card.ProgressPercent(), 0.1F);
}

}  // namespace
