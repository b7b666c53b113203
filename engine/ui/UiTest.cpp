/*
 * Checks the interface from rectangles and layouts to text, drawing, touches and widgets, in a
 * world that the tests step themselves. The fixture gives each test a canvas with two screen
 * pixels to a unit, so boxes are given in units while touches are given in pixels: a touch at 300
 * lies at 150 on the canvas. Input and layout take effect in the world's steps, which is why a
 * test steps or runs the world between an act and its expectation. Tests that set another screen
 * size have a scale of their own.
 */
#include <gtest/gtest.h>

#include <ctime>
#include <map>

#include "engine/base/Text.h"
#include "engine/device/Input.h"
#include "engine/device/Keyboard.h"
#include "engine/device/Screen.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Model.h"
#include "engine/scene/Waits.h"
#include "engine/testing/TestWorld.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Gesture.h"
#include "engine/ui/Label.h"
#include "engine/ui/Layout.h"
#include "engine/ui/Mask.h"
#include "engine/ui/Picture.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/TextField.h"
#include "engine/ui/Walk.h"

namespace engine {
namespace {

/// A canvas of 750 x 1624 on a screen twice as large.
class UiTest : public testing::Test {
protected:
    UiTest() {
        // The size comes before the canvas, so that the tests can count on two pixels to a unit
        // from the start.
        Screen::SetSize(1500, 3248);
        world.Step();
        canvas.Add<Canvas>();
    }
    /// From the canvas's bottom left.
    SceneObject& Box(SceneObject& parent, Rect rect) {
        auto& box = SceneObject::Create("Box", parent);
        box.Add<Picture>();
        // Find gives null for an object without a rectangle, so this relies on the Picture having
        // brought one. Anchors and pivot at 0 make x and y the distances from the parent's lower
        // left corner.
        UiRect::Find(box)->SetForm(
            {{0, 0}, {0, 0}, {0, 0}, {rect.x, rect.y}, {rect.width, rect.height}});
        return box;
    }

    // Declared before the canvas, whose initializer already creates an object in it.
    TestWorld world;
    SceneObject& canvas = world.Create("Canvas");
};

TEST_F(UiTest, ARectangleIsRightWheneverItIsRead) {
    auto& box = SceneObject::Create("Box", canvas);
    auto& inner = SceneObject::Create("Inner", box);
    UiRect& rect = UiRect::Of(box);
    UiRect& innerRect = UiRect::Of(inner);
    rect.Fill({50, 100, 100, 24});
    // 750 - 50 - 100 and 1624 - 100 - 24. The middle is then at (350, 850) on the canvas, which
    // makes the pixel (700, 1700) below.
    EXPECT_EQ(rect.Size(), Vector2(600, 1500));
    // A world position is a pixel.
    EXPECT_EQ(Vector2(box.Position()), Vector2(700, 1700));
    innerRect.SetForm({{1, 0}, {1, 0}, {1, 0}, {-10, 20}, {100, 40}});
    // No step in between. The anchor is the lower right corner, (300, -750) from the parent's
    // pivot. Ten to the left of it is the right edge, 290, and 100 further the left one, 190.
    EXPECT_EQ(innerRect.InParent(), (Rect{190, -730, 100, 40}));
    rect.SetSize({300, 1500});
    // The parent's right edge is now at 150 instead of 300, and the inner rectangle went with it
    // by 150.
    EXPECT_EQ(innerRect.InParent(), (Rect{40, -730, 100, 40}));
    innerRect.SetAnchors({0, 0}, {1, 1});
    // Spanned over the whole 300, with the 100 of its form's size on top.
    EXPECT_EQ(innerRect.Width(), 400);
    // A place in the world set from outside has to be turned back into a position in the form.
    box.SetPosition({0, 0, 0});
    EXPECT_EQ(Vector2(box.Position()), Vector2(0, 0));
    EXPECT_TRUE(AboutEqual(Canvas::Above(inner)->FromScreen({{1500, 0}}).at, Vector2(750, 0)));
}

TEST_F(UiTest, ARectangleFollowsEachTurnOfTheScreenAndItsNewParent) {
    auto& whole = SceneObject::Create("Whole", canvas);
    auto& inner = SceneObject::Create("Inner", whole);
    UiRect::Of(whole).Fill();
    UiRect::Of(inner).Fill();
    // Two fillings below each other, so that a change of the canvas has to pass through one
    // rectangle to reach the other.
    for (auto [width, height] : {std::pair{1500, 3248}, {3248, 1500}, {1500, 3248}, {750, 1000}}) {
        Screen::SetSize(width, height);
        world.Step();
        EXPECT_EQ(UiRect::Of(inner).Size(), UiRect::Of(canvas).Size());
    }
    inner.SetParent(&Box(canvas, {0, 0, 50, 20}), Keep::Local);
    EXPECT_EQ(UiRect::Of(inner).Size(), Vector2(50, 20));
    // Also of one that becomes a rectangle later, on no canvas.
    auto& loose = world.Create("Loose");
    inner.SetParent(&loose, Keep::Local);
    // The parent has no rectangle yet, so the anchors span nothing. Reading the size here also
    // makes the inner rectangle remember it, and the next lines show that it is forgotten again.
    EXPECT_EQ(UiRect::Of(inner).Size(), Vector2(0, 0));
    UiRect::Of(loose).SetSize({30, 40});
    EXPECT_EQ(UiRect::Of(inner).Size(), Vector2(30, 40));
}

TEST_F(UiTest, ACopyHasOneRectangle) {
    auto& copy = Instantiate(Box(canvas, {10, 20, 30, 40}), &canvas);
    // The rectangle is copied with the other components, and a Picture that needs one must find it
    // instead of making a second. Two would both claim to place the object.
    EXPECT_EQ(copy.GetAll<UiRect>().size(), 1U);
    EXPECT_EQ(UiRect::Of(copy).Position(), Vector2(10, 20));
}

TEST_F(UiTest, ARowSharesItsRoomByWishes) {
    auto& row = Box(canvas, {0, 0, 500, 100});
    auto& line = row.Add<LineLayout>([](LineLayout& layout) {
        layout.padding = {10, 5, 10, 5};
        layout.spacing = 20;
    });
    std::vector<UiRect*> boxes;
    for (float flexible : {0.0F, 1.0F, 3.0F}) {
        auto& box = Box(row, {0, 0, 1, 1});
        box.Add<LayoutElement>([flexible](LayoutElement& element) {
            element.preferred = {40, 50};
            element.flexible = {flexible, 0};
        });
        boxes.push_back(UiRect::Find(box));
    }
    world.Step();
    // Writes "left+width" for each box. The row's pivot is at 0, so the left edges count from the
    // row's own.
    auto edges = [&] {
        std::string text;
        for (UiRect* box : boxes) {
            Rect rect = box->InParent();
            text += std::to_string(int(rect.x)) + "+" + std::to_string(int(rect.width)) + " ";
        }
        return text;
    };
    // 500 - 20 of padding - 40 of gaps - 120 leaves 320: one to three.
    EXPECT_EQ(edges(), "10+40 70+120 210+280 ");
    // The wished height, though the row is 100 high.
    EXPECT_EQ(boxes[0]->Height(), 50);
    boxes[1]->Object().SetActive(false);
    line.spacing = 0;
    world.Step();
    // The box that is off takes no room but keeps its old rectangle. The last one gets all that is
    // left: 500 - 20 - 80 is 400, and 40 of its own.
    EXPECT_EQ(edges(), "10+40 70+120 50+440 ");
}

TEST_F(UiTest, AGroupPlacesItsChildrenAgainWhenAnythingOfItChanges) {
    auto& column = Box(canvas, {0, 0, 100, 100});
    auto& line = column.Add<LineLayout>([](LineLayout& layout) {
        layout.vertical = true;
        layout.controlsWidth = layout.controlsHeight = false;
    });
    auto& box = Box(column, {0, 0, 20, 20});
    auto& other = Box(column, {0, 0, 20, 20});
    // Gives the upper left corner counted from the column's top, as a vertical line fills it from
    // there, while rectangles count upwards.
    auto place = [&](SceneObject& object) {
        world.Step();
        Rect rect = UiRect::Find(object)->InParent();
        return Vector2(rect.x, 100 - rect.y - rect.height);
    };
    EXPECT_EQ(place(other), Vector2(0, 20));
    // Only the order among the children changes here, and no size or setting.
    other.SetPlace(0);
    EXPECT_EQ(place(other), Vector2(0, 0));
    DestroyNow(other);
    // The new box is second again, after the one that remained.
    EXPECT_EQ(place(Box(column, {0, 0, 20, 20})), Vector2(0, 20));
    line.padding = {35, 0, 0, 0};
    EXPECT_EQ(place(box), Vector2(35, 0));
    // The fourth padding is the one at the top, as the first is the one at the left.
    line.padding = {0, 0, 0, 5};
    EXPECT_EQ(place(box), Vector2(0, 5));
    line.expandsWidth = line.controlsWidth = true;
    place(box);
    EXPECT_EQ(UiRect::Find(box)->Width(), 100);

    // At once, so that the column never has two layouts that place the same children.
    DestroyNow(line);
    auto& grid = column.Add<GridLayout>([](GridLayout& layout) { layout.cell = {30, 30}; });
    SceneObject& last = column.Child(1);
    // The second cell of the first row. The spacing then moves it by 7, and a single column puts
    // it below the first.
    EXPECT_EQ(place(last), Vector2(30, 0));
    grid.spacing = {7, 0};
    EXPECT_EQ(place(last), Vector2(37, 0));
    grid.columns = 1;
    EXPECT_EQ(place(last), Vector2(0, 30));
    box.Add<LayoutElement>().ignored = true;
    // The ignored box gives up its cell, and the other moves into the first.
    EXPECT_EQ(place(last), Vector2(0, 0));
}

TEST_F(UiTest, ALabelBreaksItsLinesAndItsGroupFollows) {
    auto& column = Box(canvas, {0, 0, 300, 10});
    column.Add<LineLayout>([](LineLayout& layout) { layout.vertical = true; });
    column.Add<Fitter>([](Fitter& fitter) { fitter.height = true; });
    auto& label =
        SceneObject::Create("Label", column).Add<Label>([](Label& text) { text.text = "one"; });
    world.Step();
    float oneLine = UiRect::Find(column)->Height();
    EXPECT_GT(oneLine, 28);
    label.text = "one two three four five six seven eight";
    world.Step();
    // The longer text takes two lines at the column's width of 300. The height has to come from
    // the label through the layout to the fitter.
    EXPECT_NEAR(UiRect::Find(column)->Height(), oneLine * 2, 2);
    EXPECT_EQ(label.CountThatFits(0), 0U);
    // One advance for each element, which for plain Latin letters is one for each byte.
    EXPECT_EQ(label.Advances().size(), label.text.size());
    label.text = "👩‍👩‍👧 é";
    // The family of three joined signs is one element, the blank another, and the accented letter
    // the third.
    EXPECT_EQ(label.Advances().size(), 3U);
}

TEST_F(UiTest, ANameBeforeATextHasItsOwnColour) {
    auto& label = SceneObject::Create("Label", canvas).Add<Label>();
    label.text = "Ann: hi";
    label.color = {0, 0, 1, 1};
    // Covers "Ann:", so the first vertex has the name's colour and the last one the text's.
    label.lead = 4;
    label.leadColor = {1, 0, 0, 1};
    label.Rect().SetSize({300, 50});
    const auto& vertices = label.Mesh(1).parts[0].vertices;
    EXPECT_EQ(vertices.front().color, Color32(255, 0, 0));
    EXPECT_EQ(vertices.back().color, Color32(0, 0, 255));
    label.lead = 0;
    // Changing nothing but the lead has to make the mesh anew.
    EXPECT_EQ(label.Mesh(1).parts[0].vertices.front().color, Color32(0, 0, 255));
}

TEST_F(UiTest, AParagraphKeepsItsDirectionInEveryLine) {
    // The second line begins with a Latin word, but belongs to an Arabic paragraph: it stands at the right.
    auto block = TextBlock::LayOut("مرحبا مرحبا abc مرحبا", {.size = 20}, 100);
    ASSERT_EQ(block->lines.size(), 2U);
    const TextBlock::Line& second = block->lines[1];
    float latin = 0;
    float arabic = 0;
    // Elements are counted through the whole text and not from the line's start: 12 is the "a" of
    // "abc", after twice five letters and a blank, and 16 the first letter of the last word. Read
    // from the right, the earlier word stands further right.
    for (size_t i = second.firstGlyph; i < second.endGlyph; ++i) {
        const TextBlock::Glyph& glyph = block->glyphs[i];
        if (glyph.element == 12) latin = glyph.place.x;
        if (glyph.element == 16) arabic = glyph.place.x;
    }
    EXPECT_GT(latin, arabic);
}

TEST_F(UiTest, LongTextsCostAccordingly) {
    std::string text;
    for (int i = 0; i < 40'000; ++i) text += "lorem ";
    // Of this process alone, so that a busy machine fails nothing.
    std::clock_t began = std::clock();
    // 240,000 letters. Far more lines than a screen shows, so the time is spent on the whole text.
    EXPECT_GT(TextBlock::LayOut(text, {.size = 20}, 300)->lines.size(), 5000U);
    auto& label = SceneObject::Create("Name", canvas).Add<Label>([&](Label& each) {
        each.text = text.substr(0, 20'000);
        each.wrap = false;
        each.cut = true;
    });
    UiMesh mesh;
    label.OnFill(mesh);
    // The division gives whole seconds. The bound is wide, meant for work that grows much faster
    // than the text and not for small delays.
    EXPECT_LT((std::clock() - began) / CLOCKS_PER_SEC, 10);
    // Of 20,000 letters in one line, those beyond the cut must not get into the mesh.
    EXPECT_LT(mesh.parts[0].vertices.size(), 50U);
}

TEST_F(UiTest, LettersOfAnySizeCostLittle) {
    auto& label = SceneObject::Create("Name", canvas).Add<Label>();
    label.text = "W";
    std::clock_t began = std::clock();
    // Each size is tried with and without leave to shrink the text down to `smallest`. What is
    // drawn doesn't matter here, only that the time stays bounded.
    for (float size : {30'000.0F, 1e9F}) {
        for (float smallest : {0.0F, 10.0F}) {
            label.size = size;
            label.smallest = smallest;
            UiMesh mesh;
            label.OnFill(mesh);
        }
    }
    EXPECT_LT((std::clock() - began) / CLOCKS_PER_SEC, 2);
}

TEST_F(UiTest, SignsThatNobodyShowsTakeLittleMemoryAndOthersStayAsTheyAre) {
    Screen::SetSize(300, 200);
    world.Create("Camera").Add<Camera>();
    SceneObject::Create("Name", canvas).Add<Label>([](Label& name) {
        name.text = "Kim 김";
        name.size = 60;
    });
    world.Step();
    // Every later picture is compared with this one: the name must keep its letters while other
    // texts fill pages and let them go.
    const std::vector<uint8_t> seen = world.Picture().pixels;
    // By id, so that a page used by several labels counts once. The references become empty when a
    // page goes, and then it adds nothing to the sum.
    std::map<uint32_t, Ref<Texture>> pages;
    auto megabytes = [&pages] {
        size_t bytes = 0;
        for (const auto& [id, page] : pages) {
            if (page)
                bytes += page->Content().pixels.size() + size_t(page->Width() * page->Height()) * 4;
        }
        return bytes >> 20;
    };
    // Eight batches of 500 signs, each in two sizes, so that no batch can use the signs of
    // another.
    for (int sign = 0x4E00; sign < 0x4E00 + 4000; sign += 500) {
        std::u32string talk;
        for (int i = 0; i < 500; ++i) talk += char32_t(sign + i);
        for (float size : {24.0F, 40.0F}) {
            auto& label = SceneObject::Create("Talk", canvas).Add<Label>([&](Label& each) {
                each.font = "Noto Sans CJK KR";
                each.text = Text::From32(talk);
                each.size = size;
                // Filled all the same.
                each.color.a = 0;
            });
            ASSERT_TRUE(world.Picture().pixels == seen) << sign;
            for (const auto& part : label.Mesh(1).parts)
                pages.emplace(part.texture->Id(), *part.texture);
            Destroy(label.Object());
            // Time for the pages that nobody uses any more to go before the next label comes.
            world.Run(1);
        }
    }
    // Shows that the texts did fill many pages, without which the bound on memory would prove
    // nothing.
    EXPECT_GT(pages.size(), 7U);
    EXPECT_LT(megabytes(), 32U);
    EXPECT_TRUE(world.Picture().pixels == seen);
}

TEST_F(UiTest, ATextShrinksBeforeAWordGoesOnInTheNextLine) {
    auto& label = SceneObject::Create("Tab", canvas).Add<Label>();
    label.Rect().SetSize({120, 200});
    for (const char* text : {"Background", "업그레이드하기"}) {
        label.text = text;
        label.smallest = 0;
        // The single word is wider than 120 and may not shrink, so it has to break. From 14 on as
        // the smallest size it shrinks instead.
        EXPECT_TRUE(label.BreaksWord()) << text;
        label.smallest = 14;
        EXPECT_FALSE(label.BreaksWord()) << text;
    }
    // Between its words a text may break, and languages without blanks nearly everywhere.
    label.smallest = 0;
    for (const char* text : {"Back to the ground", "请更换背景图片"}) {
        label.text = text;
        EXPECT_FALSE(label.BreaksWord()) << text;
        // Higher at a width of 120 than without a bound: the text did break there, and still no
        // word counts as broken.
        EXPECT_GT(label.PreferredSize(120).y, label.PreferredSize().y) << text;
    }
}

TEST_F(UiTest, KoreanWordsStayWholeWhereALineHasABlank) {
    TextStyle style;
    // Room for the first two words and half of the third. The third has to go to the next line
    // whole, so the first line ends after the second blank.
    const float width = TextBlock::LayOut("바꾼 내용이 사라", style)->size.x + 1;
    auto block = TextBlock::LayOut("바꾼 내용이 사라져요.", style, width);
    ASSERT_EQ(block->lines.size(), 2);
    EXPECT_EQ(block->lines[0].endByte, std::string("바꾼 내용이 ").size());
}

TEST_F(UiTest, AnotherPivotMovesWhatIsDrawn) {
    SceneObject& box = Box(canvas, {100, 100, 200, 200});
    auto& picture = *box.Get<Picture>();
    auto left = [&] { return picture.Mesh(1).parts[0].vertices[0].position.x; };
    EXPECT_EQ(left(), 0);
    UiRect::Of(box).SetPivot({0.5F, 0});
    // The vertices count from the pivot, so a box 200 wide begins at -100. Neither size nor colour
    // changed, and the mesh has to follow all the same.
    EXPECT_EQ(left(), -100);
}

TEST_F(UiTest, TheTopmostGraphicIsTouchedAndMasksAndFadesCount) {
    int clicks = 0;
    auto& under = Box(canvas, {100, 100, 200, 200});
    under.Add<Button>().clicked.Add(Always(), [&] { ++clicks; });
    auto& mask = Box(canvas, {200, 100, 200, 200});
    // The mask's own picture would otherwise take the touches meant for the button below.
    mask.Get<Picture>()->touchable = false;
    mask.Add<Mask>();
    auto& above = Box(mask, {-100, 0, 200, 50});
    // At (150, 110) on the canvas: within the upper box, but left of the mask, which begins at
    // 200. What is masked away takes no touch, and the button gets it.
    world.Touch({300, 220});
    EXPECT_EQ(clicks, 1);
    // At (250, 110) the upper box is visible and keeps the touch from the button.
    world.Touch({500, 220});
    EXPECT_EQ(clicks, 1);
    // Now it lets touches through, though it is still drawn.
    above.Add<Fade>().touchable = false;
    world.Touch({500, 220});
    EXPECT_EQ(clicks, 2);
    // A fade on the canvas switches off the button far below it.
    canvas.Add<Fade>().interactable = false;
    world.Touch({300, 220});
    EXPECT_EQ(clicks, 2);
}

TEST_F(UiTest, WhatIsOffFadesWithAllBelowIt) {
    auto& button = Box(canvas, {100, 100, 200, 200}).Add<Button>();
    Box(Box(button.Object(), {0, 0, 100, 50}), {0, 0, 10, 10});
    Box(canvas, {400, 100, 200, 200});
    auto alphas = [&] {
        world.Step();
        std::vector<float> seen;
        detail::WalkGraphics(canvas, {}, [&](Graphic& graphic, const detail::Shown& shown) {
            seen.push_back(shown.alpha * graphic.color.a);
        });
        return seen;
    };
    EXPECT_EQ(alphas(), (std::vector<float>{1, 1, 1, 1}));
    button.interactable = false;
    // The button, its child and its grandchild fade together; the box beside them stays. The list
    // has the order in which the graphics are walked.
    EXPECT_EQ(alphas(), (std::vector<float>{0.5F, 0.5F, 0.5F, 1}));
    button.offAlpha = 1;
    EXPECT_EQ(alphas(), (std::vector<float>{1, 1, 1, 1}));
}

TEST_F(UiTest, NoOrderOfContentReachesAboveTheApplication) {
    auto& popup = Box(canvas, {0, 0, 750, 1624});
    canvas.Get<Canvas>()->layer = Canvas::Layer::Application;
    auto& brought = world.Create("Brought");
    // The highest order there is, in a layer below the application's: the layer counts first.
    brought.Add<Canvas>().order = std::numeric_limits<int>::max();
    auto& cover = Box(brought, {0, 0, 750, 1624});
    world.Step();
    auto hits = Pointer::HitAll({{700, 700}});
    ASSERT_EQ(hits.size(), 2U);
    // The hits begin with the topmost.
    EXPECT_EQ(&hits[0]->Object(), &popup);
    EXPECT_EQ(&hits[1]->Object(), &cover);
}

TEST_F(UiTest, AGroupSwitchesTheOthersOffBeforeAnybodyIsTold) {
    auto& group = canvas.Add<ToggleGroup>();
    std::vector<Toggle*> toggles;
    std::string told;
    for (int i = 0; i < 2; ++i) {
        auto& toggle = Box(canvas, {float(i) * 100, 0, 100, 100}).Add<Toggle>([&](Toggle& each) {
            each.group = group;
            each.isOn = i == 0;
        });
        toggle.changed.Add(Always(), [&, i](bool on) {
            // Writes who is told, whether it is on, and how many are on at that moment.
            told += std::to_string(i) + (on ? "+" : "-") +
                    std::to_string(toggles[0]->isOn + toggles[1]->isOn);
        });
        toggles.push_back(&toggle);
    }
    world.Touch({300, 100});
    // "1+1", then "0-1": when the first listener hears of it, the other toggle is off already.
    // Otherwise the first number would be 2.
    EXPECT_EQ(told, "1+10-1");
    // A touch on the one that is on leaves it on and tells nobody.
    world.Touch({300, 100});
    toggles[0]->SetSilently(true);
    EXPECT_EQ(told, "1+10-1");
    // A silent change still switches the others of the group off.
    EXPECT_EQ(group.On(), toggles[0]);
}

TEST_F(UiTest, ASliderTellsOnlyWhatChanges) {
    auto& slider = Box(canvas, {0, 0, 100, 20}).Add<Slider>([](Slider& each) {
        each.most = 10;
        each.wholeNumbers = true;
    });
    std::vector<float> told;
    slider.changed.Add(Always(), [&](float value) { told.push_back(value); });
    // The value is 0 already, so nobody is told.
    slider.SetValue(0);
    // From 10 to 60 of 100 units, which are the values 1 to 6. Each is told once, however many
    // steps the finger takes within it.
    world.Drag({20, 10}, {120, 10}, 0.1);
    // Beyond the end, and told as the 10 that it becomes.
    slider.SetValue(99);
    EXPECT_EQ(told, (std::vector<float>{1, 2, 3, 4, 5, 6, 10}));
}

TEST_F(UiTest, AListFollowsTheFingerGlidesAndComesBack) {
    auto& window = Box(canvas, {0, 0, 300, 400});
    // The upper edges of content and window meet, so the position is 1. There are 600 units to
    // scroll.
    auto& content = Box(window, {0, -600, 300, 1000});
    auto& view =
        window.Add<ScrollView>([&](ScrollView& each) { each.content = *UiRect::Find(content); });
    int clicks = 0;
    auto& cell = Box(content, {0, 0, 300, 1000});
    cell.Add<Button>().clicked.Add(Always(), [&] { ++clicks; });
    int reports = 0;
    view.moved.Add(Always(), [&](Vector2) { ++reports; });
    world.Step();
    EXPECT_EQ(view.Position().y, 1);
    EXPECT_EQ(reports, 1);
    world.Run(1);
    // While nothing moves, nothing is reported.
    EXPECT_EQ(reports, 1);

    // 300 pixels are 150 units, a quarter of the way, so about 0.75 is left. The drag must not
    // press the button that it began on.
    world.Drag({100, 200}, {100, 500}, 0.2);
    EXPECT_EQ(clicks, 0);
    float released = view.Position().y;
    EXPECT_LT(released, 0.8F);
    EXPECT_GT(view.velocity.y, 100);
    world.Run(0.1);
    EXPECT_LT(view.Position().y, released);
    // A finger stops it, and presses nothing that went by.
    world.Touch({100, 200});
    EXPECT_EQ(clicks, 0);
    EXPECT_EQ(view.velocity.y, 0);
    world.Touch({100, 200});
    // The list stands still now, so the same touch counts as a click.
    EXPECT_EQ(std::exchange(clicks, 0), 1);

    world.Drag({100, 200}, {100, 300}, 0.2);
    world.Run(10);
    EXPECT_EQ(view.velocity.y, 0);

    view.SetPosition({0, 1});
    Input::Press(0, {100, 700});
    world.Step();
    // 300 units beyond the upper end would make 1.5 if the content followed fully. Less than 1.4
    // shows that it resists, and more than 1.05 that it gives way.
    Input::Move(0, {100, 100});
    world.Step();
    EXPECT_GT(view.Position().y, 1.05F);
    EXPECT_LT(view.Position().y, 1.4F);
    Input::Release(0);
    world.Run(2);
    // Let go, it comes back to its end by itself.
    EXPECT_NEAR(view.Position().y, 1, 0.001F);
    world.Touch({100, 200});
    EXPECT_EQ(clicks, 1);
}

/// "RRGGBB" of a pixel of the screen.
std::string At(const Image& picture, int x, int y) {
    // Rows count from the bottom, with four bytes to a pixel. The last two digits of the colour,
    // its alpha, are left out.
    const uint8_t* pixel = picture.pixels.data() + (size_t(y) * picture.width + x) * 4;
    return Color(Color32(pixel[0], pixel[1], pixel[2])).Hex().substr(0, 6);
}

/// Fails at everything that it is asked.
struct Broken : Graphic, LayoutSource {
    void OnFill(UiMesh&) override { throw std::runtime_error("no picture"); }
    bool HasChanged(float) override { return false; }
    LayoutSize WidthWish() const override { throw std::runtime_error("no wish"); }
    LayoutSize HeightWish() const override { return {}; }
};

TEST_F(UiTest, WhatFailsLeavesTheOthersAlone) {
    Screen::SetSize(100, 100);
    // Both rows cover the canvas, and one of them holds the graphic that fails.
    for (const char* name : {"second", "first"}) {
        auto& row = SceneObject::Create(name, canvas);
        UiRect::Of(row).SetForm({{0, 0}, {1, 1}, {0, 0}, {0, 0}, {0, 0}});
        row.Add<LineLayout>(
            [](LineLayout& line) { line.expandsWidth = line.expandsHeight = true; });
        auto& box = Box(row, {0, 0, 1, 1});
        if (row.name == "first") box.Add<Broken>();
        if (row.name == "second") box.Get<Picture>()->color = {1, 0, 0, 1};
    }
    // One failure while the rows are laid out and one while meshes are made, both announced so
    // that they don't count against the test.
    world.Expect("no wish");
    world.Expect("no picture");
    world.Step();
    // The red box was laid out and drawn, although its neighbour failed at both.
    EXPECT_EQ(At(world.Picture(), 0, 0), "FF0000");
}

TEST_F(UiTest, CanvasesStandInTheWorldAndBeforeCameras) {
    Screen::SetSize(200, 400);
    auto& eye = world.Create("Eye");
    eye.tag = "MainCamera";
    // Looks along the x axis, so a smaller x means closer to the eye: the wall at 59 stands before
    // the board at 60.
    eye.SetPosition({50, 0, 0});
    eye.SetAngles({0, 90, 0});
    auto& camera = eye.Add<Camera>();
    camera.orthographic = true;
    camera.orthographicSize = 2;  // a pixel is a centimetre
    world.Step();

    // A board of 1 x 1 metres in the middle, a list in it whose mask hides the left half of its content.
    auto& board = world.Create("Board");
    board.Add<Canvas>().mode = Canvas::Mode::World;
    UiRect::Of(board).SetSize({100, 100});
    board.SetPosition({60, 0, 0});
    board.SetAngles({0, 90, 0});
    // 100 units are a metre, and a metre is 100 pixels: on this board a unit is a pixel. It covers
    // 50 to 150 across and 150 to 250 upwards.
    board.SetLocalScale(Vector3(0.01F));
    auto& window = Box(board, {50, 0, 50, 100});
    window.Add<Mask>();
    // As wide as the board, with its left half outside the window, and twice as high, so that
    // there is something to scroll.
    auto& content = Box(window, {-50, -100, 100, 200});
    content.Get<Picture>()->color = {1, 0, 0, 1};
    auto& view =
        window.Add<ScrollView>([&](ScrollView& each) { each.content = UiRect::Of(content); });
    // Something solid hides the board's upper half.
    auto& wall = world.Create("Wall");
    wall.SetPosition({59, 0.25F, 0});
    wall.SetAngles({0, 90, 0});
    wall.Add<Model>([](Model& model) {
        Geometry square;
        square.positions = {{-1, -0.25F, 0}, {-1, 0.25F, 0}, {1, 0.25F, 0}, {1, -0.25F, 0}};
        square.parts = {{0, 1, 2, 0, 2, 3}};
        model.mesh = Make<Mesh>(std::move(square));
        model.materials = {Make<Material>("Unlit")};
        model.materials[0]->SetColor("_Color", {0, 0, 1, 1});
    });
    // Fills the view, at 400 units of height; its box covers 20 x 20 pixels in the corner.
    auto& front = world.Create("Front");
    auto& frontCanvas = front.Add<Canvas>([&](Canvas& each) {
        each.mode = Canvas::Mode::Camera;
        each.camera = camera;
        each.distance = 2;
        each.design = {100, 200};
    });
    int clicks = 0;
    auto& button = Box(front, {0, 0, 10, 10});
    button.Get<Picture>()->color = {0, 1, 0, 1};
    button.Add<Button>().clicked.Add(Always(), [&] { ++clicks; });

    Image picture = world.Picture();
    // In the order of the points: the content in the window, its masked half, the wall before the
    // board, the button, and just beside the button.
    EXPECT_EQ(At(picture, 120, 170), "FF0000");
    EXPECT_EQ(At(picture, 80, 170), "000000");
    EXPECT_EQ(At(picture, 120, 230), "0000FF");
    EXPECT_EQ(At(picture, 10, 10), "00FF00");
    EXPECT_EQ(At(picture, 25, 10), "000000");
    EXPECT_EQ(frontCanvas.Size(), Vector2(100, 200));
    EXPECT_LT(glm::distance(frontCanvas.ToScreen({{10, 10}}).at, Vector2(20, 20)), 0.001F);
    EXPECT_LT(glm::distance(frontCanvas.FromScreen({{20, 20}}).at, Vector2(10, 10)), 0.001F);

    eye.SetPosition({50, 1, 0});  // the board moves down, what stands before the camera stays
    world.Step();
    world.Touch({10, 10});
    EXPECT_EQ(clicks, 1);
    // The eye went up a metre, so the board is 100 pixels lower. This point lies in the masked
    // half, where nothing may be touched.
    EXPECT_EQ(Pointer::HitAll({{80, 70}}).size(), 0U);
    float before = UiRect::Of(content).Position().y;
    Input::Press(0, {120, 60});
    world.Step();
    Input::Move(0, {120, 80});
    world.Step();
    EXPECT_TRUE(view.Dragging());
    // 20 pixels of the finger are 20 units on the board, whatever the scale of the canvas over the
    // screen.
    EXPECT_NEAR(UiRect::Of(content).Position().y - before, 20, 0.01);

    Input::Release(0);
    Destroy(eye);  // without its camera the canvas lies over the screen
    world.Step();
    world.Step();
    world.Touch({10, 10});
    EXPECT_EQ(clicks, 2);
}

TEST_F(UiTest, NothingIsDrawnBelowWhatCoversTheScreen) {
    struct Drawn : Component, CameraListener {
        int pictures = 0;
        // Counts how often the camera really draws, which the colours alone can't tell.
        void OnBeforeDraw(Camera&) override { ++pictures; }
    };
    auto& eye = world.Create("Eye");
    eye.Add<Camera>().background = {1, 0, 0, 1};
    auto& drawn = eye.Add<Drawn>();
    auto& below = Box(canvas, {50, 50, 50, 50});
    below.Get<Picture>()->color = {0, 1, 0, 1};
    // Reaches 10 units beyond each edge of the canvas, so it covers the screen entirely.
    auto& cover = Box(canvas, {-10, -10, 770, 1644});
    auto& above = Box(canvas, {150, 150, 50, 50});
    above.Get<Picture>()->color = {1, 1, 1, 0.5F};
    auto colors = [&] {
        Image picture = world.Picture();
        // A point of the box below, one of the translucent box above, and one where the background
        // shows if nothing covers it.
        return At(picture, 150, 150) + " " + At(picture, 350, 350) + " " + At(picture, 20, 20);
    };
    cover.Get<Picture>()->color = {0, 0, 1, 1};
    colors();  // what is new is drawn once all the same
    int known = drawn.pictures;
    // Half white over blue gives 8080FF. The camera was not asked to draw for this picture.
    EXPECT_EQ(colors(), "0000FF 8080FF 0000FF");
    EXPECT_EQ(drawn.pictures, known);

    auto& form = *UiRect::Find(cover);
    auto& look = *cover.Get<Picture>();
    auto texture = Make<Texture>(2, 2);  // clear
    struct Case {
        const char* what;
        std::function<void()> change;
        const char* colors;
    };
    for (const Case& c :
         {Case{"smaller", [&] { form.SetSize({755, 1644}); }, "0000FF 8080FF 0000FF"},
          Case{"translucent", [&] { look.color = {0, 0, 0, 0}; }, "00FF00 FF8080 FF0000"},
          Case{"a texture", [&] { look.texture = texture; }, "00FF00 FF8080 FF0000"},
          Case{"round", [&] { look.radius = 40; }, "0000FF 8080FF 0000FF"},
          Case{"faded", [&] { cover.Add<Fade>().alpha = 0; }, "00FF00 FF8080 FF0000"}}) {
        form.SetSize({770, 1644});
        look.color = {0, 0, 1, 1};
        look.texture = nullptr;
        look.radius = 0;
        int before = drawn.pictures;
        c.change();
        EXPECT_EQ(colors(), c.colors) << c.what;
        EXPECT_EQ(drawn.pictures, before + 1) << c.what;
    }
}

TEST_F(UiTest, AListFollowsOneFingerAtATime) {
    auto& window = Box(canvas, {0, 0, 300, 400});
    auto& content = Box(window, {0, -600, 300, 1000});
    auto& view =
        window.Add<ScrollView>([&](ScrollView& each) { each.content = *UiRect::Find(content); });
    // Both fingers press within the window and then move up by the same way.
    for (int finger : {0, 1}) Input::Press(finger, {100, 100 + float(finger) * 300});
    for (float moved : {40, 100}) {
        world.Step();
        for (int finger : {0, 1}) Input::Move(finger, {100, 100 + float(finger) * 300 + moved});
    }
    world.Step();
    // 100 pixels are 50 units, from -600 to -550. If both fingers counted, it would be -500.
    EXPECT_EQ(view.content->Position().y, -550);
    Input::Release(1);
    Input::Move(0, {100, 220});
    world.Step();
    EXPECT_TRUE(view.Dragging());
    // The other finger goes on: 20 pixels more, 10 units, without a jump when the first one
    // leaves.
    EXPECT_EQ(view.content->Position().y, -540);
    Input::Release(0);
    world.Step();
    EXPECT_FALSE(view.Dragging());
}

TEST_F(UiTest, TheWheelMovesAListUpToItsEnds) {
    auto& window = Box(canvas, {0, 0, 300, 400});
    auto& content = Box(window, {0, -600, 300, 1000});
    auto& view =
        window.Add<ScrollView>([&](ScrollView& each) { each.content = *UiRect::Find(content); });
    auto turn = [&](Vector2 notches) {
        Input::TurnWheel({100, 100}, notches);
        world.Step();
        return view.Position();
    };
    // Two notches are 120 of the 600 units to scroll, a fifth. Far too many notches stop at the
    // end.
    EXPECT_EQ(turn({0, -2}), Vector2(0, 0.8F));
    EXPECT_EQ(turn({0, -50}), Vector2(0, 0));
    // A list that only goes up and down ignores a turn sideways.
    EXPECT_EQ(turn({5, 0}), Vector2(0, 0));
    UiRect::Of(content).SetForm({{0, 0}, {0, 0}, {0, 0}, {0, 0}, {900, 400}});
    view.horizontal = true;
    view.vertical = false;
    // A list that only goes sideways takes the usual turn of the wheel as well as one sideways,
    // each a tenth of its 600 units.
    EXPECT_EQ(turn({0, -1}), Vector2(0.1F, 1));
    EXPECT_EQ(turn({1, 0}), Vector2(0.2F, 1));
}

TEST_F(UiTest, AnOpenDropdownClosesByATouchOutsideAndByTheBackKey) {
    auto& box = Box(canvas, {0, 0, 100, 50});
    auto& list = Box(canvas, {0, 50, 100, 100});
    Box(list, {0, 50, 100, 50}).Add<Button>();
    auto& down = box.Add<Dropdown>([&](Dropdown& each) {
        each.options = {"one", "two"};
        each.list = list;
    });
    auto open = [&] {
        world.Touch({50, 50});
        ASSERT_TRUE(down.IsOpen());
    };
    open();
    // The pattern and a row for each of the two options.
    EXPECT_EQ(list.ChildCount(), 3U);
    // The press must not close the list before the click, which would then open it again.
    world.Touch({50, 50});
    EXPECT_FALSE(down.IsOpen());
    open();
    world.Touch({1000, 1000});
    EXPECT_FALSE(down.IsOpen());
    open();
    Input::PressBack();
    int heard = 0;
    // Listens beside the dropdown: the key that closes the list must not arrive here as well.
    Watch(canvas, Input::BackKey, [&](bool isDown) { heard += isDown; });
    world.Step();
    EXPECT_FALSE(down.IsOpen());
    EXPECT_EQ(heard, 0);
    open();
    // Switched off while open, it has to close. The three children afterwards show that no old
    // rows were left.
    box.SetActive(false);
    box.SetActive(true);
    world.Step();
    open();
    EXPECT_EQ(list.ChildCount(), 3U);
    // At 125 units, within the rows. Nothing lays them out, so they lie on each other and the last
    // one, "two", is touched.
    world.Touch({50, 250});
    EXPECT_EQ(down.choice, 1);

    open();
    // The list goes while the dropdown still listens for touches, and the next touch has to cope
    // with that.
    Destroy(list);
    world.Step();
    auto& other = Box(canvas, {500, 500, 100, 100});
    ASSERT_EQ(&Pointer::HitAll({{1100, 1100}}).at(0)->Object(), &other);
    world.Touch({1100, 1100});  // logs no error
}

TEST_F(UiTest, GesturesAreToldApart) {
    auto& box = Box(canvas, {0, 0, 300, 300});
    std::string told;
    constexpr Gesture::Kind kinds[] = {Gesture::Kind::Tap,   Gesture::Kind::LongPress,
                                       Gesture::Kind::Swipe, Gesture::Kind::Drag,
                                       Gesture::Kind::Pinch, Gesture::Kind::Rotate};
    std::vector<Gesture*> gestures;
    for (Gesture::Kind kind : kinds) {
        auto& gesture = box.Add<Gesture>([kind](Gesture& each) { each.kind = kind; });
        gesture.changed.Add(Always(), [&told, &gesture] {
            // Indexed by the kind's number, so the names have to keep the order of the
            // enumeration. The signs are indexed by the gesture's state in the same way.
            constexpr const char* names[] = {"tap", "long", "swipe", "drag", "pinch", "rotate"};
            constexpr const char* signs[] = {"", "(", "", ")", ""};
            auto sign = std::string(signs[int(gesture.Now())]);
            // States without a sign write nothing, so a gesture that is given up shows as "("
            // without its ")".
            if (!sign.empty()) told += names[int(gesture.kind)] + sign + " ";
        });
        gestures.push_back(&gesture);
    }
    auto hear = [&](auto act) {
        told.clear();
        act();
        // Lets gestures that end late still report before the text is read.
        world.Run(0.1);
        return told;
    };
    // A long press may begin with any touch, and is given up when the finger leaves early.
    EXPECT_EQ(hear([&] { world.Touch({100, 100}); }), "long( tap) ");
    // The box ends at 600 pixels.
    EXPECT_EQ(hear([&] { world.Touch({700, 700}); }), "");
    EXPECT_EQ(hear([&] {
                  Input::Press(0, {100, 100});
                  world.Run(0.7);
                  Input::Release(0);
              }),
              "long( long) ");
    EXPECT_EQ(hear([&] { world.Drag({100, 100}, {400, 100}, 0.1); }), "long( drag( swipe) drag) ");
    // However long its first step was, the thing stays below the finger.
    EXPECT_NEAR(gestures[3]->Moved().x, 300 - gestures[3]->threshold, 0.01);

    EXPECT_EQ(hear([&] {
                  Input::Press(0, {100, 100});
                  Input::Press(1, {300, 100});
                  world.Step();
                  // The distance grows from 200 to 220, where the pinch begins. It counts from
                  // there: 440 is twice as much.
                  Input::Move(1, {320, 100});
                  world.Step();
                  Input::Move(1, {540, 100});
                  world.Step();
                  EXPECT_FLOAT_EQ(gestures[4]->Scale(), 2);
                  Input::Move(1, {100, 540});
                  world.Step();
                  Input::Move(1, {-340, 100});
                  world.Step();
                  EXPECT_FLOAT_EQ(gestures[4]->Scale(), 2);
                  // The first quarter turn only sets the rotation going; the second is what it
                  // measures. The distance stays 440, and so does the scale.
                  EXPECT_NEAR(gestures[5]->Turned(), 90, 0.01);
                  // Both fingers move, but their distance and direction stay, so nothing is
                  // pinched or turned.
                  Input::Move(0, {540, 540});
                  Input::Move(1, {100, 540});
                  world.Step();
                  Input::Release(0);
                  world.Step();
                  // With one finger gone, pinch and rotation are over, but the drag goes on with
                  // the other until it leaves too.
                  Input::Move(1, {0, 0});
                  world.Step();
                  Input::Release(1);
              }),
              "long( drag( pinch( rotate( pinch) rotate) drag) ");
}

TEST_F(UiTest, AFieldTakesWhatIsTypedUpToItsLimit) {
    auto& box = Box(canvas, {0, 0, 300, 80});
    auto& label = SceneObject::Create("Text", box).Add<Label>();
    auto& field = box.Add<TextField>([&](TextField& each) {
        each.label = label;
        each.limit = 5;
    });
    std::vector<std::string> told;
    field.changed.Add(Always(), [&](const std::string& text) { told.push_back(text); });
    field.ended.Add(Always(), [&](const std::string& text) { told.push_back(text + "."); });
    world.Touch({50, 50});
    ASSERT_TRUE(field.Focused());
    world.Type("abcd");
    // The emoji takes two units, which makes six. It can't be halved, so it is left out, and the
    // "x" after it doesn't move up into the free unit.
    world.Type("😀x");
    world.Type("\n");
    EXPECT_EQ(label.text, "abcd");
    // One change and one end: neither the refused signs nor the line break were told as changes.
    // In a field of one line the break ends the writing.
    EXPECT_EQ(told, (std::vector<std::string>{"abcd", "abcd."}));
    field.Focus();
    world.Type("e");
    // The back key puts the keyboard away, and what was typed until then is kept.
    Input::PressBack();
    world.Step();
    EXPECT_FALSE(field.Focused());
    EXPECT_EQ(field.Text(), "abcde");
}

TEST_F(UiTest, WhatIsPastedIntoAFieldIsTextOfItsLines) {
    auto& field = Box(canvas, {0, 0, 300, 80}).Add<TextField>();
    // A page's lines, half an emoji, a mark that turns the order of all that follows, a bell.
    const std::string pasted = "a\r\nb\xED\xA0\xBD \u202Ec\a 👩‍👧";
    for (bool severalLines : {false, true}) {
        field.severalLines = severalLines;
        field.SetText("");
        field.Focus();
        world.Type(pasted);
        // The break becomes a blank where there is one line. Half the emoji and the turning mark
        // vanish, the bell leaves a blank, and the joined emoji stays whole.
        EXPECT_EQ(field.Text(), severalLines ? "a\nb c  👩‍👧" : "a b c  👩‍👧");
        // Focus does nothing for a field that has the focus, so the field must see its keyboard go
        // before the next round opens one with the other setting.
        Keyboard::End(Keyboard::State::Done);
        world.Step();
    }
}

TEST_F(UiTest, WhatCodeWritesIntoAFieldStaysWhileItIsWrittenIn) {
    auto& field = Box(canvas, {0, 0, 300, 80}).Add<TextField>();
    int told = 0;
    field.changed.Add(Always(), [&](const std::string& text) {
        ++told;
        // Changes the field while it is telling of a change. The keyboard has to get the shorter
        // text too, or the next frame would bring the "/" back.
        if (text.ends_with('/')) field.SetSilently(text.substr(0, text.size() - 1));
    });
    field.Focus();
    world.Type("ab/");
    world.Run(0.1);
    EXPECT_EQ(field.Text(), "ab");
    // The silent change isn't told, and the frames since have found nothing new.
    EXPECT_EQ(told, 1);
    // Empties the keyboard as well; otherwise the next letter would make "abc".
    field.SetText("");
    world.Type("c");
    EXPECT_EQ(field.Text(), "c");
}

}  // namespace
}  // namespace engine
