/*
 * Drives a CollectionView in a small test world with steps, touches and drags, and checks its
 * positions, living cells and events. The fixture is itself the delegate and the source of cell
 * sizes, so a test changes the list by setting count and reloading. Make builds the view with the
 * defaults that most expected numbers rest on: cells 100 high with gaps of 10, thus 110 from one
 * cell to the next, in a window of 250.
 */
#include "module/QUVELO.GUI/lists/CollectionView.h"

#include <gtest/gtest.h>

#include "engine/base/Record.h"
#include "engine/device/Input.h"
#include "engine/testing/TestWorld.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Picture.h"

// Counts its drawings and keeps the last mark it was told to show, which can differ from
// isSelected if a notice comes late or with an old value.
class TestCell : public Quvelo::UI::CollectionViewCellOf<int> {
public:
    int drawn = 0;
    bool looksChosen = false;
    void RefreshCellView() override { ++drawn; }
    void OnIsSelectedChanged(bool value) override { looksChosen = value; }
};
ENGINE_COMPONENT(TestCell, "TestCell")

namespace {

using namespace Quvelo::UI;
using enum CollectionViewBase::CellViewPositionEnum;

/// 250 high and 300 wide.
class CollectionViewTest : public testing::Test,
                           public ICollectionViewDelegate,
                           public ICollectionViewCellViewSizeDelegate {
protected:
    CollectionViewTest() {
        screen.Add<engine::Canvas>().design = {0, 0};
        // Anchored at the lower left corner, so a touch at a height of 200 lands in the first
        // cell, which reaches from 150 to 250 while the list is at its start.
        engine::UiRect::Of(list).SetForm({{0, 0}, {0, 0}, {0, 0}, {0, 0}, {300, 250}});
        list.Add<engine::Picture>();
        pattern.Object().Add<engine::Picture>();
    }
    CollectionView& Make(const std::function<void(CollectionView&)>& setup) {
        return list.Add<CollectionView>([&](CollectionView& made) {
            made.cellSize = {90, 100};
            made.spacing = {10, 10};
            // Runs after the defaults, so a test can override them, and before the delegate is
            // set.
            setup(made);
            made.SetDelegate(this);
        });
    }
    int GetNumberOfCells(CollectionViewBase&) override { return count; }
    CollectionViewCell* GetCellView(CollectionViewBase& view, int dataIndex, int) override {
        // Counts requests, not copies: a recycled cell is asked for as well.
        ++asked;
        auto* cell = view.GetCellView(pattern);
        cell->SetData(dataIndex * 10);
        return cell;
    }
    float GetCellViewSize(CollectionViewBase&, int dataIndex) override {
        // Items 0, 3 and 6 are 50 long, the others 120.
        return dataIndex % 3 == 0 ? 50 : 120;
    }
    static std::vector<int> Shown(CollectionView& view) {
        std::vector<int> shown;
        for (CollectionViewCell* cell : view.ActiveCells()) shown.push_back(cell->dataIndex);
        return shown;
    }

    engine::TestWorld world;
    engine::SceneObject& screen = world.Create("Screen");
    engine::SceneObject& list = engine::SceneObject::Create("List", screen);
    TestCell& pattern = world.Create("Pattern").Add<TestCell>();
    int count = 5;
    int asked = 0;
};

TEST_F(CollectionViewTest, OnlyTheWindowsCellsAreAlive) {
    CollectionView& view = Make([](CollectionView& made) { made.padding = {0, 30, 0, 20}; });
    world.Step();
    EXPECT_EQ(Shown(view), (std::vector{0, 1, 2}));
    // The position lies ahead of the gap before the cell: 30 + 100 + 10 + 100 = 240.
    EXPECT_EQ(view.GetScrollPositionForCellViewIndex(2, Before), 240);
    // 30 + 5 * 100 + 4 * 10 + 20 = 590 in all, less the window's 250.
    EXPECT_EQ(view.ScrollSize(), 340);
    // The second cell begins behind the inset, the first cell and a gap.
    EXPECT_EQ(engine::UiRect::Find(view.ActiveCells()[1]->Object())->Position().y, -130);

    count = 10'000;
    view.ReloadData();
    // Reset after the reload, so that only the requests of the jump count.
    asked = 0;
    view.SetScrollPosition(500'000);
    EXPECT_EQ(view.ActiveCells().size(), 3U);
    EXPECT_EQ(asked, 3);
    // Three children mean that the cells of the old place were used again and no fourth was
    // copied.
    EXPECT_EQ(view.ActiveCells()[0]->Object().Parent()->ChildCount(), 3U);
    // One unit further the same three items are in the window, so the delegate isn't asked.
    view.SetScrollPosition(500'001);
    EXPECT_EQ(asked, 3);
}

TEST_F(CollectionViewTest, CellsDifferInLengthAndGridsHaveLines) {
    CollectionView& view =
        Make([this](CollectionView& made) { made.SetCellViewSizeDelegate(this); });
    world.Step();
    // 50, 10 + 120, 10 + 120, 10 + 50, 10 + 120
    EXPECT_EQ(view.GetScrollPositionForCellViewIndex(3, Before), 320);
    EXPECT_EQ(view.GetScrollPositionForCellViewIndex(4, After), 500);
    DestroyNow(view);
    count = 7;
    CollectionView& grid = Make([](CollectionView& made) {
        made.grid = true;
        made.gridConstraint = 3;
    });
    world.Step();
    // Seven items in lines of three make three lines: 3 * 100 + 2 * 10 = 320.
    EXPECT_EQ(grid.ScrollSize(), 320 - 250);
    EXPECT_EQ(Shown(grid).size(), 7U);
    // Item 4 is the second in the second line: 90 + 10 to the right and 100 + 10 down.
    EXPECT_EQ(engine::UiRect::Find(grid.ActiveCells()[4]->Object())->Position(),
              engine::Vector2(100, -110));
}

TEST_F(CollectionViewTest, TheSelectionComesBackWithItsCell) {
    count = 50;
    CollectionView& view = Make([](CollectionView& made) { made.selectable = true; });
    int told = 0;
    view.SelectedIndexChanged.Add(view, [&told] { ++told; });
    world.Step();
    world.Touch({100, 200});
    EXPECT_EQ(view.SelectedIndex(), 0);
    // The second touch on the chosen cell neither unselects it nor raises the event, so told stays
    // at 1.
    world.Touch({100, 200});
    EXPECT_EQ(told, 1);
    // Cells that showed the first items now serve others and must not bring the mark along. Item 0
    // stays chosen in the view, which gives the mark back on return.
    view.SetScrollPosition(2000);
    for (CollectionViewCell* cell : view.ActiveCells()) EXPECT_FALSE(cell->isSelected());
    view.SetScrollPosition(0);
    EXPECT_TRUE(view.ActiveCells()[0]->isSelected());
    view.allowUnselected = true;
    world.Touch({100, 200});
    EXPECT_EQ(view.SelectedIndex(), -1);
}

TEST_F(CollectionViewTest, AChoiceMayTakeItsItemAway) {
    CollectionView& view = Make([](CollectionView& made) { made.selectable = true; });
    view.SelectedIndexChanged.Add(view, [this, &view] {
        // Setting -1 below raises the event once more, inside this call. Without the check that
        // round would take a second item and count would end at 3.
        if (view.SelectedIndex() < 0) return;
        --count;
        view.ReloadData();
        view.SetSelectedIndex(-1);
    });
    world.Step();
    world.Touch({100, 200});
    EXPECT_EQ(count, 4);
    // The click's SetSelected(true) is still running while the listener reloads and clears the
    // choice. It must then pass on the cell's present flag, not the value it was called with.
    for (CollectionViewCell* cell : view.ActiveCells())
        EXPECT_FALSE(dynamic_cast<TestCell&>(*cell).looksChosen);
}

TEST_F(CollectionViewTest, ReadAnewItStandsWhereItIsAskedTo) {
    CollectionView& view = Make([](CollectionView& made) { made.cellSize = {90, 400}; });
    world.Step();
    // The end of the last cell, not its beginning.
    view.ReloadData(1);
    // Five cells of 400 and four gaps make 2040, so the end is at 1790, while the last cell begins
    // at 1640.
    EXPECT_EQ(view.ScrollPosition(), view.ScrollSize());

    // A finger pulls a list that fits its window.
    view.cellSize = {90, 100};
    // Two cells take 210 of the window's 250, so there is nothing to scroll and only the pull
    // moves the position off 0. The reload has to bring it back there.
    count = 2;
    view.ReloadData();
    engine::Input::Press(0, {100, 60});
    world.Step();
    engine::Input::Move(0, {100, 160});
    world.Step();
    EXPECT_GT(view.ScrollPosition(), 0);
    view.ReloadData(view.NormalizedScrollPosition());
    EXPECT_EQ(view.ScrollPosition(), 0);
}

TEST_F(CollectionViewTest, JumpsAndSnaps) {
    count = 50;
    CollectionView& view = Make([](CollectionView&) {});
    world.Step();
    view.JumpToDataIndex(10);
    // Ten cells and the nine gaps between them; the gap before item 10 is not counted.
    EXPECT_EQ(view.ScrollPosition(), 1090);
    int done = 0;
    // Brings the middle of the cell to the middle of the window: 20 * 110 + 50 - 125 = 2125.
    view.JumpToDataIndex(20, 0.5F, 0.5F, false, CollectionView::TweenType::linear, 0.5F,
                         [&done] { ++done; });
    world.Run(0.25);
    EXPECT_TRUE(view.IsTweening());
    // Half of the time is half of the way for a linear tween. The tolerance leaves room for the
    // length of a step.
    EXPECT_NEAR(view.ScrollPosition(), (1090 + 2125) / 2, 60);
    world.Run(0.4);
    EXPECT_EQ(view.ScrollPosition(), 2125);
    EXPECT_EQ(done, 1);

    view.snapping = true;
    view.snapVelocityThreshold = 300;
    int snapped = -1;
    view.scrollerSnapped.Add(view,
                             [&snapped](int, int item, CollectionViewCell*) { snapped = item; });
    world.Drag({100, 60}, {100, 160}, 0.1);
    world.Run(3);
    EXPECT_GE(snapped, 20);
    // A snapped cell stands with its beginning at the window's edge, behind its gap, hence whole
    // multiples of 110.
    EXPECT_EQ(view.ScrollPosition(), float(snapped) * 110);
    // Also when the finger has held it still for a while.
    engine::Input::Press(0, {100, 60});
    world.Step();
    engine::Input::Move(0, {100, 100});
    world.Run(1.5);
    // Cleared just before the release, so an earlier snap can't satisfy the checks.
    snapped = -1;
    engine::Input::Release(0);
    world.Run(0.5);
    EXPECT_GE(snapped, 20);
    EXPECT_EQ(view.ScrollPosition(), float(snapped) * 110);
    // And when a tap stops it on its way.
    world.Drag({100, 60}, {100, 160}, 0.1);
    snapped = -1;
    world.Touch({100, 60});
    world.Run(0.5);
    EXPECT_GE(snapped, 20);
    EXPECT_EQ(view.ScrollPosition(), float(snapped) * 110);
}

TEST_F(CollectionViewTest, ALoopHasNoEnd) {
    count = 3;
    CollectionView& view = Make([](CollectionView& made) {
        made.loop = true;
        made.spacing = {0, 0};
    });
    world.Step();
    // A cell that ends right at the window's edge counts as seen.
    EXPECT_EQ(Shown(view), (std::vector{2, 0, 1, 2}));
    // Ten drags of 220 are 2200, more than seven rounds of the three cells, so the seam is crossed
    // repeatedly.
    for (int i = 0; i < 10; ++i) {
        world.Drag({100, 20}, {100, 240}, 0.1);
        world.Run(0.2);
        EXPECT_GE(view.ActiveCells().size(), 3U);
        EXPECT_LT(view.ScrollPosition(), view.ScrollSize());
    }
    // A finger that stands still behind the seam throws nothing back.
    world.Run(2);
    view.SetScrollPosition(595);
    engine::Input::Press(0, {100, 100});
    world.Step();
    engine::Input::Move(0, {100, 120});
    world.Run(0.05);
    // 595 and the finger's 20 make 615; one round is 3 * 100 long, so the view goes on at 315. The
    // step back by 300 must not count as speed, which would be negative.
    EXPECT_NEAR(view.ScrollPosition(), 315, 0.1);
    EXPECT_GE(view.LinearVelocity(), 0);
}

TEST_F(CollectionViewTest, AHiddenViewForgetsItsSnapAndTwoJumpsShareTheirClock) {
    count = 50;
    CollectionView& view = Make([](CollectionView& made) {
        made.snapTweenType = CollectionView::TweenType::easeOutCubic;
        made.snapTweenTime = 1;
    });
    world.Step();
    // Between two cells, so that the snap has a way to go. It turns inertia off while it runs, and
    // hiding the list must give that back.
    view.SetScrollPosition(150);
    view.Snap();
    auto& scroll = *list.Get<engine::ScrollView>();
    EXPECT_FALSE(scroll.inertia);
    list.SetActive(false);
    list.SetActive(true);
    EXPECT_TRUE(scroll.inertia);
    EXPECT_FALSE(view.IsTweening());
    std::string ended;
    auto jump = [&](int item, float seconds, const char* name) {
        view.JumpToDataIndex(item, 0, 0, false, CollectionView::TweenType::linear, seconds,
                             [&ended, name] { ended += name; });
    };
    jump(20, 0.5F, "a");
    world.Run(0.4);
    // Starts the clock anew for both jumps. At 0.6 seconds "a" has therefore not ended, though its
    // own half second is over; it ends at about 0.9 and "b" at about 1.4.
    jump(30, 1, "b");
    world.Run(0.2);
    EXPECT_EQ(ended, "");
    world.Run(0.4);
    EXPECT_EQ(ended, "a");
    world.Run(0.5);
    EXPECT_EQ(ended, "ab");
}

TEST_F(CollectionViewTest, ItStandsWhereItWasLastAskedTo) {
    count = 50;
    CollectionView& view = Make([](CollectionView&) {});
    world.Step();
    auto jump = [&view](int item, float seconds) {
        view.JumpToDataIndex(item, 0, 0, false, CollectionView::TweenType::linear, seconds);
    };
    // Back before it has moved.
    jump(20, 0.3F);
    // The target equals the present position, yet the call must still replace the jump to 20.
    jump(0, 0.3F);
    world.Run(0.5);
    EXPECT_EQ(view.ScrollPosition(), 0);
    jump(20, 0.3F);
    world.Run(0.1);
    jump(30, 0.3F);
    world.Run(0.5);
    // Only the later target counts: 30 * 110.
    EXPECT_EQ(view.ScrollPosition(), 3300);

    auto fling = [this, &view] {
        world.Drag({100, 60}, {100, 200}, 0.1);
        EXPECT_GT(view.LinearVelocity(), 100);
    };
    fling();
    // A jump without duration must also end the fling, or the list would have drifted off 1100
    // after the run. The reload further down is held to the same at 0.
    jump(10, 0);
    world.Run(0.3);
    EXPECT_EQ(view.ScrollPosition(), 1100);
    fling();
    view.ReloadData();
    world.Run(0.3);
    EXPECT_EQ(view.ScrollPosition(), 0);
}

TEST_F(CollectionViewTest, ItsBarShowsWhatIsSeen) {
    CollectionView& view = Make([](CollectionView&) {});
    auto& track = engine::SceneObject::Create("Track", screen);
    auto& bar = engine::UiRect::Of(engine::SceneObject::Create("Bar", track));
    list.Get<engine::ScrollView>()->verticalBar = bar;
    world.Run(0.05);
    EXPECT_TRUE(track.Active());
    EXPECT_EQ(bar.Form().anchorMax.y, 1);
    // The window shows 250 of 540, so the bar covers that share of its track, measured from the
    // top.
    EXPECT_NEAR(bar.Form().anchorMin.y, 1 - 250 / 540.0, 1e-6);
    // A single cell of 100 fits the window, and the track goes away with the reload itself,
    // without a step.
    count = 1;
    view.ReloadData();
    EXPECT_FALSE(track.Active());
    view.scrollbarVisibility = CollectionView::ScrollbarVisibilityEnum::Always;
    world.Step();
    EXPECT_TRUE(track.Active());
}

}  // namespace
