/*
 * Runs the row from its real template through choosing by code, by touch and by code again, and
 * checks widths, marks and the count of changes.
 */
#include "module/app/widgets/KeywordCollectionView.h"

#include <gtest/gtest.h>

#include "engine/assets/Resources.h"
#include "engine/scene/Template.h"
#include "engine/testing/TestWorld.h"
#include "engine/ui/Canvas.h"

namespace {

TEST(KeywordCollectionView, TabsAreAsWideAsTheirNamesAndNewOnesAreMarkedUntilChosen) {
    engine::TestWorld world;
    auto& canvas = world.Create("Canvas").Add<engine::Canvas>();
    auto& row = *engine::Instantiate(*engine::Resources::Load<engine::Template>("widgets/Keywords"),
                                     &canvas.Object())
                     .Get<KeywordCollectionView>();
    int changes = 0;
    row.SelectedIndexChanged.Add(canvas, [&changes] { ++changes; });
    // Two marks for three keywords: the last one has none and counts as not new.
    row.SetKeywords({"all", "summer holidays", "sea"}, {false, true});
    row.SetSelectedIndex(0);
    world.Run(0.1);
    auto tabs = row.Object().Get<Quvelo::UI::CollectionView>()->ActiveCells();
    ASSERT_EQ(tabs.size(), 3);
    auto widthOf = [&](size_t i) { return engine::UiRect::Find(tabs[i]->Object())->Width(); };
    // Both tabs include the same margin, so the 60 here must come from the longer name.
    EXPECT_GT(widthOf(1), widthOf(0) + 60);
    auto* mark = tabs[1]->Object().Child("New");
    EXPECT_TRUE(mark->Active());
    EXPECT_FALSE(tabs[2]->Object().Child("New")->Active());

    engine::Rect tab = engine::UiRect::Find(tabs[1]->Object())->Local();
    // The middle of the second tab in its own coordinates, turned into a world point for the
    // touch.
    engine::Vector3 middle(tab.x + tab.width / 2, tab.y + tab.height / 2, 0);
    world.Touch(engine::Vector2(tabs[1]->Object().PointToWorld(middle)));
    EXPECT_EQ(row.SelectedKeyword(), "summer holidays");
    // One for the index set by code and one for the touch.
    EXPECT_EQ(changes, 2);
    row.SetSelectedIndex(2);
    EXPECT_FALSE(mark->Active()) << "for good";
    // Emptying the row must also leave no keyword chosen.
    row.SetKeywords({});
    EXPECT_EQ(row.SelectedKeyword(), "");
}

}  // namespace
