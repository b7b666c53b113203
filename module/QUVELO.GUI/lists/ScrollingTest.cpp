/*
 * Drives the lists in a small world with simulated fingers and checks where they come to rest. The
 * fixture gives each test a canvas and places boxes at its top left, so a window 400 high begins
 * at the canvas's height less 400. Tests that use fingers step the world once first, so that what
 * they built has had a frame, and run on where a fling, a snap or a tween has to end. Expected
 * positions follow from what a list can scroll, which is its content less its window.
 */
#include <gtest/gtest.h>

#include "engine/device/Input.h"
#include "engine/testing/TestWorld.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Layout.h"
#include "engine/ui/Picture.h"
#include "module/QUVELO.GUI/lists/MultiCollectionView.h"
#include "module/QUVELO.GUI/lists/ScrollTopButton.h"
#include "module/QUVELO.GUI/lists/ScrollViews.h"
#include "module/QUVELO.GUI/lists/StockCells.h"
#include "module/QUVELO.GUI/lists/UIButtonList.h"
#include "module/QUVELO.GUI/lists/VerticalListReorderHandler.h"

namespace {

using engine::SceneObject;
using engine::ScrollView;
using engine::UiRect;
using Quvelo::UI::CollectionView;
using Quvelo::UI::CollectionViewBase;

class ScrollingTest : public testing::Test {
protected:
    ScrollingTest() { canvas.Add<engine::Canvas>().design = {0, 0}; }
    static SceneObject& Box(SceneObject& parent, engine::Vector2 size) {
        auto& box = SceneObject::Create("Box", parent);
        UiRect::Of(box).SetForm({{0, 1}, {0, 1}, {0, 1}, {0, 0}, size});
        return box;
    }
    /// A window with content of that height.
    template <typename T>
    static T& List(SceneObject& parent, engine::Vector2 size, float contentHeight) {
        auto& box = Box(parent, size);
        box.Add<engine::Picture>();
        auto& list = box.Add<T>();
        list.content = UiRect::Of(Box(box, {size.x, contentHeight}));
        return list;
    }
    // Stands before canvas, which is made from it: members are initialised in this order.
    engine::TestWorld world;
    SceneObject& canvas = world.Create("Canvas");
};

TEST_F(ScrollingTest, TwoListsScrollAsOne) {
    auto& outer = List<ScrollView>(canvas, {300, 400}, 800);
    outer.movement = ScrollView::Movement::Clamped;
    auto& inner = List<PriorityScrollView>(outer.content->Object(), {300, 400}, 900);
    inner.movement = ScrollView::Movement::Clamped;
    UiRect::Of(inner.Object()).SetPosition({0, -400});
    world.Step();
    float bottom = 0;  // of the screen's canvas, where the outer list's window begins
    bottom = canvas.Get<engine::Canvas>()->Size().y - 400;
    // The outer list can move 800 - 400 = 400 and has 200 left. Of the finger's 360 the inner one
    // thus gets about 160 of its 500 and ends near 0.68.
    outer.SetPosition({0, 0.5F});
    // Up: first the outer list goes to its end, then the inner one moves.
    world.Drag({100, bottom + 20}, {100, bottom + 380}, 1);
    EXPECT_NEAR(outer.Position().y, 0, 0.01);
    EXPECT_LT(inner.Position().y, 0.8F);
    // Lets leftover velocity die out before the next drag.
    world.Run(2);
    // Down: the inner one goes back to its top first.
    inner.SetPosition({0, 0.8F});
    // The inner list is 0.2 * 500 = 100 from its top; the other 260 or so go to the outer one,
    // about 0.65 of its 400.
    world.Drag({100, bottom + 380}, {100, bottom + 20}, 1);
    EXPECT_NEAR(inner.Position().y, 1, 0.01);
    EXPECT_GT(outer.Position().y, 0.2F);
}

// The outer content is just as high as its window, so HasMoreBelow is false and the upward drag
// goes to the inner list although parentUpFirst is set: 200 of 500 leads to about 0.6.
TEST_F(ScrollingTest, AListInOneThatFitsStillScrolls) {
    auto& outer = List<ScrollView>(canvas, {300, 400}, 400);
    auto& inner = List<PriorityScrollView>(outer.content->Object(), {300, 400}, 900);
    float bottom = canvas.Get<engine::Canvas>()->Size().y - 400;
    world.Step();
    world.Drag({100, bottom + 20}, {100, bottom + 220}, 0.5);
    EXPECT_LT(inner.Position().y, 0.8F);
}

TEST_F(ScrollingTest, TwoFingersLeaveTheListsFree) {
    auto& outer = List<ScrollView>(canvas, {300, 400}, 800);
    auto& inner = List<DirectionScrollView>(outer.content->Object(), {300, 300}, 300);
    inner.horizontal = true;
    inner.vertical = false;
    inner.content->SetSize({900, 300});
    float bottom = canvas.Get<engine::Canvas>()->Size().y - 400;
    world.Step();
    for (int finger : {0, 1}) engine::Input::Press(finger, {200, bottom + 200});
    world.Step();
    // Finger 0 goes along the column and finger 1 along the row, while the row has a single
    // isYieldDragging_ for both. After the release neither list may still count as dragged.
    engine::Input::Move(0, {200, bottom + 300});
    world.Step();
    engine::Input::Move(1, {100, bottom + 200});
    world.Step();
    for (int finger : {0, 1}) engine::Input::Release(finger);
    world.Run(1);
    EXPECT_FALSE(outer.Dragging());
    EXPECT_FALSE(inner.Dragging());
}

TEST_F(ScrollingTest, AFlingGoesOnInTheOtherList) {
    auto& outer = List<ScrollView>(canvas, {300, 400}, 800);
    auto& inner = List<PriorityScrollView>(outer.content->Object(), {300, 400}, 900);
    world.Step();
    outer.SetPosition({0, 0});
    // At its end and still moving towards it, the outer list is in the case where PassMomentum
    // hands the velocity inwards. The 500 expected below leaves room for slowing within the frame.
    outer.velocity = {0, 1000};
    world.Step();
    EXPECT_EQ(outer.velocity.y, 0);
    EXPECT_GT(inner.velocity.y, 500);
    world.Run(1);
    // Below 0.5 means that it went more than 250 of the 500 it can move.
    EXPECT_LT(inner.Position().y, 0.5F);
}

TEST_F(ScrollingTest, ASheetGrowsBeforeItsListMoves) {
    auto& sheet = Box(canvas, {300, 200});
    auto& list = List<ResizableScrollView>(canvas, {300, 400}, 900);
    list.resizeTarget = UiRect::Of(sheet);
    float bottom = canvas.Get<engine::Canvas>()->Size().y - 400;
    // OnStart takes the sheet's 200 as its lowest height, so it has to run before the drag.
    world.Step();
    world.Drag({100, bottom + 100}, {100, bottom + 180}, 0.5);
    EXPECT_EQ(list.Position().y, 1);
    // A drag of 80 leaves the sheet short of 300; the release snaps it there within 0.2 s.
    world.Run(0.3);
    EXPECT_EQ(UiRect::Of(sheet).Height(), 300);
    // The sheet can't grow any more, so it passes the drag on to the list.
    world.Drag({100, bottom + 100}, {100, bottom + 180}, 0.5);
    EXPECT_LT(list.Position().y, 1);
    // While it is hidden, nothing waits for its way to end.
    list.Object().SetActive(false);
    list.Snap(200);
    EXPECT_EQ(UiRect::Of(sheet).Height(), 200);
}

TEST_F(ScrollingTest, TheWayToTheTopIsOfferedOnTheWayUp) {
    auto& list = List<ScrollView>(canvas, {300, 400}, 4000);
    auto& object = Box(canvas, {50, 50});
    auto& button = object.Add<ScrollTopButton>();
    button.scrollView = list;
    world.Step();
    // A positive step goes further down the list. After 500 the distance is 0; the first -8
    // doesn't reach the -10 that shows the button, the second makes it -16, and 5 starts over.
    auto scroll = [&](float by) {
        list.content->SetPosition({0, list.content->Position().y + by});
        world.Step();
        return object.Active();
    };
    EXPECT_FALSE(scroll(500));
    EXPECT_FALSE(scroll(-8));
    EXPECT_TRUE(scroll(-8));
    EXPECT_FALSE(scroll(5));
    scroll(-50);
    button.ScrollToTop();
    // The tween takes 0.25 s and, with no list around this one, starts without delay. Arriving at
    // the top hides the button.
    world.Run(0.3);
    EXPECT_EQ(list.Position().y, 1);
    EXPECT_FALSE(object.Active());
}

TEST_F(ScrollingTest, AHeldRowMovesToAnotherPlace) {
    auto& list = List<ScrollView>(canvas, {300, 400}, 300);
    SceneObject& rows = list.content->Object();
    rows.Add<engine::LineLayout>([](engine::LineLayout& made) {
        made.vertical = true;
        made.controlsHeight = false;
    });
    int told = 0;
    for (std::string name : {"a", "b", "c"}) {
        auto& row = Box(rows, {300, 100});
        row.name = name;
        auto& handle = Box(row, {100, 100});
        handle.Add<engine::Picture>();
        auto& reorder = handle.Add<VerticalListReorderHandler>();
        reorder.scrollView = list;
        reorder.OnReordered.Add(reorder, [&told] { ++told; });
    }
    float top = canvas.Get<engine::Canvas>()->Size().y;
    auto order = [&rows] {
        std::string names;
        for (const auto& row : rows.Children()) names += row->name;
        return names;
    };
    world.Step();
    // Too quick to lift the row: 0.2 s in all, against 0.4 s of holding still further down.
    world.Drag({50, top - 250}, {50, top - 20}, 0.2);
    EXPECT_EQ(order(), "abc");
    EXPECT_EQ(told, 1);
    world.Run(1);
    engine::Input::Press(0, {50, top - 250});
    world.Run(0.4);
    // Above the first row, so c lands before a.
    engine::Input::Move(0, {50, top + 10});
    world.Run(0.1);
    EXPECT_EQ(order(), "cab");
    engine::Input::Release(0);
    world.Run(0.1);
    EXPECT_EQ(rows.Child(0).LocalScale().y, 1);
    // The list alone is left; the copy of the lifted row is gone.
    EXPECT_EQ(canvas.ChildCount(), 1U);
    EXPECT_EQ(told, 3);

    // Whoever stops the list with a finger on a handle goes on with it.
    world.Run(1);
    list.velocity = {0, 500};
    engine::Input::Press(0, {50, top - 250});
    world.Step();
    engine::Input::Move(0, {50, top - 220});
    world.Step();
    EXPECT_TRUE(list.Dragging());
    engine::Input::Release(0);
    world.Step();
    EXPECT_FALSE(list.Dragging());

    // A second finger lifts nothing: neither another row nor the lifted one's copy.
    world.Run(1);
    for (int finger : {0, 1, 2}) {
        // Fingers 0 and 2 press the third row, finger 1 the first.
        engine::Input::Press(finger, {50, finger == 1 ? top - 50 : top - 250});
        world.Run(0.4);
    }
    // The list and a single copy.
    EXPECT_EQ(canvas.ChildCount(), 2U);
    for (int finger : {0, 1, 2}) engine::Input::Release(finger);
    world.Run(0.1);
    EXPECT_EQ(list.movement, ScrollView::Movement::Elastic);
}

class Heights : public Quvelo::UI::ICollectionViewDelegate,
                public Quvelo::UI::ICollectionViewCellViewSizeDelegate {
public:
    explicit Heights(TextCollectionViewCell& pattern) : pattern(pattern) {}
    int GetNumberOfCells(CollectionViewBase&) override { return 4; }
    Quvelo::UI::CollectionViewCell* GetCellView(CollectionViewBase& view, int item, int) override {
        auto* cell = view.GetCellView(pattern);
        cell->SetData(std::to_string(item));
        return cell;
    }
    float GetCellViewSize(CollectionViewBase&, int item) override {
        constexpr float heights[] = {100, 50, 80, 60};
        return heights[item];
    }
    TextCollectionViewCell& pattern;
};

// Item 0 (100) goes to column 0, items 1 (50) and 2 (80) to column 1, since 50 is less than 100.
// Item 3 (60) goes to column 0, since 100 is less than 130.
TEST_F(ScrollingTest, ItemsGoToTheShortestColumn) {
    auto& pattern = Box(canvas, {100, 100}).Add<TextCollectionViewCell>();
    pattern.cellIdentifier = "item";
    auto& space = Box(canvas, {100, 100}).Add<EmptyCollectionViewCell>();
    Heights heights(pattern);
    auto& grid = Box(canvas, {200, 100}).Add<Quvelo::UI::MultiCollectionView>();
    grid.space = space;
    for (int i = 0; i < 2; ++i) {
        auto& column = Box(grid.Object(), {100, 120});
        column.Add<engine::Picture>();
        // No spacing, so that the heights add up without gaps.
        grid.collectionViews.emplace_back(
            column.Add<CollectionView>([](CollectionView& made) { made.spacing = {0, 0}; }));
    }
    grid.SetDelegate(&heights);
    world.Step();
    auto items = [&grid](size_t column) {
        std::string texts;
        for (auto* cell : grid.collectionViews[column]->ActiveCells()) {
            // A cell without text, such as the space, becomes a dash.
            auto* shown = dynamic_cast<TextCollectionViewCell*>(cell);
            texts += shown ? shown->Data() : "-";
        }
        return texts;
    };
    EXPECT_EQ(items(0), "03");
    EXPECT_EQ(items(1), "12");
    // The columns hold 160 and 130 in windows of 120. The second could scroll by only 10, so it
    // needs 30 of space to reach 40 as well; that lies below the window, which is why no dash
    // turned up above.
    for (const auto& column : grid.collectionViews) EXPECT_EQ(column->ScrollSize(), 40);
    float top = canvas.Get<engine::Canvas>()->Size().y;
    world.Drag({50, top - 90}, {50, top - 40}, 0.3);
    EXPECT_GT(grid.collectionViews[0]->ScrollPosition(), 20);
    EXPECT_EQ(grid.collectionViews[1]->ScrollPosition(), grid.collectionViews[0]->ScrollPosition());
}

TEST_F(ScrollingTest, AStripOfButtonsFitsTheScreen) {
    UIButtonList strip;
    auto& view = Box(canvas, {750, 100});
    strip.collectionView = view.Add<CollectionView>([](CollectionView& made) {
        made.scrollDirection = CollectionViewBase::ScrollDirectionEnum::Horizontal;
        made.spacing = {10, 0};
    });
    strip.marginForWidth = 20;
    for (std::string name : {"Empty1", "One", "Two"}) {
        auto& cell = Box(canvas, {50, 50});
        cell.name = name;
        cell.Add<engine::Toggle>();
        auto& button = cell.Add<ButtonCellView>();
        button.cellIdentifier = name;
        button.label = cell.Add<engine::Label>();
        button.label->text = name;
        button.label->size = 14;
        strip.cells.emplace_back(button);
    }
    strip.Initialize();
    EXPECT_LT(strip.collectionView->cellSize.x, 750.0F / 7);
    // Taken after Initialize, as the cells start out on the canvas and not below the view.
    std::vector<engine::Toggle*> toggles = view.GetAllBelow<engine::Toggle>();
    auto on = [&toggles] {
        std::string names;
        for (auto* toggle : toggles) names += toggle->isOn ? toggle->Object().name + " " : "";
        return names;
    };
    // Index 1 is Two, the third in cells, so Empty1 isn't counted.
    strip.Select(1);
    EXPECT_EQ(on(), "Two ");
    // Clicking one has to turn the other off.
    for (auto* toggle : toggles) {
        if (toggle->Object().name.starts_with("One")) toggle->OnClick({});
    }
    EXPECT_EQ(on(), "One ");
}

}  // namespace
