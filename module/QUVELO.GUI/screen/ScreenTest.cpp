/*
 * Checks the screen's sizes and the components that follow them, each test in a world of its own.
 * A test changes the screen or a rectangle, lets frames run so that watches and layouts catch up,
 * and compares with sizes worked out by hand. Most numbers are chosen so that a wrong order of
 * edges or a missed scale gives another result.
 */
#include <gtest/gtest.h>

#include "engine/scene/SceneObject.h"
#include "engine/testing/TestWorld.h"
#include "engine/ui/Canvas.h"
#include "module/QUVELO.GUI/screen/AutoSizeFlowLayout.h"
#include "module/QUVELO.GUI/screen/QuveloContentSizeFitter.h"
#include "module/QUVELO.GUI/screen/QuveloScreen.h"
#include "module/QUVELO.GUI/screen/QuveloText.h"
#include "module/QUVELO.GUI/screen/RectTransformExtender.h"
#include "module/QUVELO.GUI/screen/RectTransformExtensions.h"
#include "module/QUVELO.GUI/screen/SafeAreaFitter.h"
#include "module/QUVELO.GUI/screen/UIFitWidth.h"
#include "module/QUVELO.GUI/screen/UprightLook.h"

namespace {

using engine::Orientation;
using engine::Rect;
using engine::Screen;
using engine::UiRect;
using engine::Vector2;

TEST(QuveloScreen, TheSafeAreaFollowsTheSize) {
    engine::TestWorld world;
    Screen::SetSize(1080, 2340);
    // The four differ above and below: by 750 / 1080 the lower 63 becomes 43.75 and the upper 72
    // becomes 50.
    Screen::SetMargins({0, 63, 0, 72});
    world.Step();
    auto& canvas = world.Create();
    canvas.Add<engine::Canvas>();
    auto& fitted = engine::SceneObject::Create("Fitted", canvas);
    auto& fitter = fitted.Add<SafeAreaFitter>();
    int told = 0;
    QuveloScreen::OnSafeAreaChanged().Add(fitter, [&told] { ++told; });
    QuveloScreen::SetSize({750, 1625});
    world.Run(0.1);
    // One change of size tells of the safe area once.
    EXPECT_EQ(told, 1);
    EXPECT_EQ(QuveloScreen::CanvasSize(), Vector2(750, 1625));
    EXPECT_EQ(Screen::Width(), 750);
    EXPECT_EQ(QuveloScreen::SafeArea(), (Rect{0, 43.75F, 750, 1531.25F}));
    EXPECT_EQ(QuveloScreen::SafeAreaTopPadding(), 50);
    EXPECT_EQ(RectTransformExtensions::Margins(UiRect::Of(fitted)),
              engine::Vector4(0, 43.75F, 0, 50));
    // The lower edge is no longer chosen, so it goes back to the parent's at once, without a frame
    // between.
    fitter.SetFitMode(SafeAreaFitter::Top);
    EXPECT_EQ(RectTransformExtensions::GetBottom(UiRect::Of(fitted)), 0);

    std::vector<Orientation> heard;
    QuveloScreen::OnOrientationChanged().Add(fitter,
                                             [&heard](Orientation to) { heard.push_back(to); });
    Screen::AllowTurning(true, true, true, true);
    // The screen is upright already, so this isn't heard; the list below begins with Auto.
    QuveloScreen::SetOrientation(Orientation::Portrait);
    QuveloScreen::SetOrientation(Orientation::Auto);
    world.Step();
    Screen::Turn(Orientation::LandscapeLeft);
    // Longer than the half second between two looks at the orientation.
    world.Run(0.7);
    EXPECT_EQ(heard, (std::vector{Orientation::Auto, Orientation::LandscapeLeft}));

    // As it is held now, whatever the hand does.
    QuveloScreen::SetOrientation(Orientation::LandscapeLeft);
    Screen::Turn(Orientation::Portrait);
    world.Run(0.7);
    EXPECT_EQ(Screen::Orientation(), Orientation::LandscapeLeft);
    // Neither call adds to the list: the first asked for what was there, and the turn came after
    // the watch had ended.
    EXPECT_EQ(heard.size(), 2U);
}

// The panel's own form is for landscape and `place` is for portrait. Going back to landscape at
// the end shows that the first form was kept and not overwritten.
TEST(UprightLook, TurnsWithItsCanvas) {
    engine::TestWorld world;
    Screen::SetOrientation(Orientation::LandscapeLeft);
    world.Step();
    auto& canvas = world.Create();
    canvas.Add<engine::Canvas>();
    auto& panel = engine::SceneObject::Create("Panel", canvas);
    UiRect::Of(panel).SetSize({620, 300});
    panel.Add<UprightLook>([&](UprightLook& look) {
        look.place = UiRect::Of(panel).Form();
        look.place->size = {750, 900};
    });
    auto& hint = engine::SceneObject::Create("Hint", canvas);
    // Shown only upright.
    hint.Add<UprightLook>().isSeenWide = false;
    world.Step();
    EXPECT_EQ(UiRect::Of(panel).Size(), Vector2(620, 300));
    Screen::SetOrientation(Orientation::Portrait);
    world.Run(0.1);
    EXPECT_EQ(UiRect::Of(panel).Size(), Vector2(750, 900));
    EXPECT_TRUE(hint.Active());
    Screen::SetOrientation(Orientation::LandscapeLeft);
    world.Run(0.1);
    EXPECT_EQ(UiRect::Of(panel).Size(), Vector2(620, 300));
    EXPECT_FALSE(hint.Active());
}

// The layout decides the place here, so the form in `place` must not move the picture in either
// orientation.
TEST(UprightLook, LeavesWhatALayoutPlacesWhereItIs) {
    engine::TestWorld world;
    Screen::SetOrientation(Orientation::Portrait);
    world.Step();
    auto& canvas = world.Create();
    canvas.Add<engine::Canvas>();
    auto& column = engine::SceneObject::Create("Column", canvas);
    column.Add<engine::LineLayout>([](auto& line) { line.vertical = line.expandsWidth = true; });
    UiRect::Of(column).SetSize({400, 600});
    auto& picture = engine::SceneObject::Create("Picture", column);
    picture.Add<engine::LayoutElement>([](auto& element) { element.preferred = {-1, 240}; });
    picture.Add<UprightLook>([&](UprightLook& look) {
        look.place = UiRect::Of(picture).Form();
        look.place->size = {400, 240};
    });
    world.Run(0.1);
    const engine::Rect before = UiRect::Of(picture).InParent();
    // The column is 400 by 600 around its middle, so its top is at 300, and a picture 240 high
    // reaches down to 60.
    EXPECT_EQ(before, (engine::Rect{-200, 60, 400, 240}));
    for (auto orientation : {Orientation::LandscapeLeft, Orientation::Portrait}) {
        Screen::SetOrientation(orientation);
        world.Run(0.1);
        EXPECT_EQ(UiRect::Of(picture).InParent(), before);
    }
}

// In a width of 300, two items of 100 with a gap of 10 take 210 and a third would need 320, so
// there are two to a row. Rows are 40 + 5 apart, and three of them need 3 * 40 + 2 * 5 = 130.
TEST(Rectangles, FlowAndFollow) {
    engine::TestWorld world;
    auto& canvas = world.Create();
    canvas.Add<engine::Canvas>();
    auto& flow = engine::SceneObject::Create("Flow", canvas);
    auto& layout = flow.Add<AutoSizeFlowLayout>();
    layout.spacing = {10, 5};
    UiRect::Of(flow).SetSize({300, 200});
    std::vector<UiRect*> items;
    for (int i = 0; i < 5; ++i) {
        items.push_back(&UiRect::Of(engine::SceneObject::Create("Item", flow)));
        items.back()->SetForm({{}, {}, {0, 1}, {}, {100, 40}});
    }
    world.Step();
    EXPECT_EQ(items[1]->Position(), Vector2(110, 0));
    EXPECT_EQ(items[2]->Position(), Vector2(0, -45));
    EXPECT_EQ(items[4]->Position(), Vector2(0, -90));
    EXPECT_EQ(layout.HeightWish().preferred, 130);

    auto& frame = engine::SceneObject::Create("Frame", canvas);
    frame.Add<RectTransformExtender>([&](RectTransformExtender& made) {
        made.target = UiRect::Of(flow);
        made.margin = {1, 2, 3, 4};
    });
    // No frame has run yet: the frame takes its size as soon as it is made. The width grows by 1 +
    // 3, the height by 2 + 4.
    EXPECT_EQ(UiRect::Of(frame).Size(), Vector2(304, 206));
    UiRect::Of(flow).SetSize({100, 100});
    world.Step();
    EXPECT_EQ(UiRect::Of(frame).Size(), Vector2(104, 106));
    RectTransformExtensions::SetRight(UiRect::Of(frame), 5);
    EXPECT_EQ(RectTransformExtensions::GetRight(UiRect::Of(frame)), 5);
}

TEST(Rectangles, FitTheirContentOrTheirText) {
    engine::TestWorld world;
    auto& canvas = world.Create();
    canvas.Add<engine::Canvas>();
    auto& box = engine::SceneObject::Create("Box", canvas);
    box.Add<engine::LayoutElement>([](auto& made) {
        made.least = {120, 30};
        made.preferred = {800, 70};
    });
    auto& fitter = box.Add<QuveloContentSizeFitter>();
    using enum QuveloContentSizeFitter::FitMode;
    fitter.horizontalFit = PreferredSize;
    // Set by hand, as the box stays under the canvas where it was made.
    fitter.canvasScaleFactor = 2;
    world.Step();
    // The wish of 800 is halved; the height has no mode yet and stays at 100.
    EXPECT_EQ(UiRect::Of(box).Size(), Vector2(400, 100));
    fitter.maxWidth = 300;
    fitter.verticalFit = MinSize;
    world.Step();
    // 400 is cut to the limit, and the least height of 30 is halved.
    EXPECT_EQ(UiRect::Of(box).Size(), Vector2(300, 15));

    auto& text = engine::SceneObject::Create("Text", canvas).Add<QuveloText>();
    text.text = "abc";
    text.padding = {8, 4};
    text.horizontalFit = text.verticalFit = true;
    world.Step();
    Vector2 own = text.PreferredSize();
    // The padding counts on both sides: twice 8 and twice 4.
    EXPECT_EQ(text.Rect().Size(), own + Vector2(16, 8));
    // The letters stand in the middle, whatever the alignment.
    engine::Vector3 first = text.Mesh(1).parts[0].vertices[0].position;
    EXPECT_GE(first.x, text.Rect().Local().x + 8);
    auto& line = engine::SceneObject::Create("Line", canvas);
    line.Add<UIFitWidth>([&text](auto& made) { made.parentText = text; });
    // The line takes 0.52 of the text's width with its padding.
    EXPECT_EQ(UiRect::Of(line).Width(), (own.x + 16) * 0.52F);

    struct Case {
        const char* language;
        std::set<std::string, std::less<>> installed;
        const char* font;
    };
    // In turn: a language known by its beginning; one without a row, which takes the English
    // order, where "SF pro" comes before "Heiti SC"; two fonts of which the row's first wins; and
    // a name that differs from the table's "Noto sans" by one capital, so nothing is found.
    for (const auto& [language, installed, font] :
         {Case{"ChineseTraditional", {"PingFang SC"}, "PingFang SC"},
          {"French", {"Heiti SC", "SF pro"}, "SF pro"},
          {"Korean", {"Noto Sans CJK", "Hiragino Sans"}, "Noto Sans CJK"},
          {"English", {"Noto Sans"}, ""}}) {
        EXPECT_EQ(QuveloText::ChooseFont(language, installed), font) << language;
    }
}

}  // namespace
