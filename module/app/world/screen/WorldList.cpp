/*
 * Feeds a CollectionView from a count and a function that makes the item for a place, and looks
 * after choice, scroll position and cell width. Show hands both to Set, which reloads the view;
 * the view gets its cells through GetNumberOfCells and GetCellView. Reveal only notes a place, and
 * OnLateFrame does the scrolling.
 */
#include "module/app/world/screen/WorldList.h"

#include "engine/base/Record.h"
#include "engine/base/Time.h"
#include "engine/scene/SceneObject.h"

ENGINE_COMPONENT(QuveloWorld::WorldList, "QuveloWorld.WorldList", row, empty, fillsWidth, chosen)

namespace QuveloWorld {

using Quvelo::UI::CollectionView;
using Quvelo::UI::CollectionViewBase;
using Quvelo::UI::CollectionViewCell;

CollectionView& WorldList::View() const { return *Object().Get<CollectionView>(); }

void WorldList::OnCreate() {
    View().SelectedIndexChanged.Add(*this, [this] { chosen.Raise(Chosen()); });
    if (row) row->Object().SetActive(false);
    if (empty) empty->SetActive(count_ == 0);
}

void WorldList::Set(int count, std::function<std::any(size_t)> item, bool keepsPlace) {
    count_ = count;
    item_ = std::move(item);
    if (empty) empty->SetActive(count == 0);
    float place = View().ScrollPosition();
    int choice = Chosen();
    // A kept choice must still exist: with place 4 chosen, a new count of 4 clears it even if the
    // list keeps its place. Choosing -1 also drops a pending reveal.
    if (choice >= count || !keepsPlace) Choose(-1);
    View().SetDelegate(this);
    if (!Object().InScene()) return;
    float speed = View().LinearVelocity();
    View().ReloadData();
    if (!keepsPlace) return;
    View().SetScrollPosition(place);
    View().SetLinearVelocity(speed);
}

void WorldList::Refresh() { View().RefreshActiveCellViews(); }
int WorldList::Chosen() const { return View().SelectedIndex(); }
void WorldList::Choose(int place) {
    View().SetSelectedIndex(place);
    Reveal(place);
}

void WorldList::Reveal(int place) {
    // The list gets its cells in the next frame, and its last size in the one after it.
    constexpr int frames = 3;
    revealed_ = place;
    // Asked for in frame 100, the place is still brought into view in frame 103, but no longer in
    // 104.
    revealedUntil_ = engine::Time::Frame() + frames;
}

void WorldList::ScrollToRevealed() {
    using enum CollectionViewBase::CellViewPositionEnum;
    if (revealed_ < 0 || revealed_ >= count_ || engine::Time::Frame() > revealedUntil_) return;
    CollectionView& view = View();
    float begin = view.ScrollPosition();
    // Seen means wholly seen: a cell cut off at either end makes the view jump.
    bool isSeen =
        view.GetScrollPositionForDataIndex(revealed_, Before) >= begin &&
        view.GetScrollPositionForDataIndex(revealed_, After) <= begin + view.ScrollRectSize();
    if (!isSeen) view.JumpToDataIndex(revealed_, 0.5F, 0.5F);
}

void WorldList::OnLateFrame() {
    ScrollToRevealed();
    CollectionView& view = View();
    float width = engine::UiRect::Of(Object()).Width();
    if (!view.grid || !fillsWidth || width == fittedWidth_) return;
    fittedWidth_ = width;
    auto columns = float(std::max(view.gridConstraint, 1));
    // Width 340, paddings 10 and 10, spacing 10 and 3 columns leave 340 - 20 - 20 = 300, so each
    // cell gets 100.
    float free = width - view.padding.x - view.padding.z - view.spacing.x * (columns - 1);
    view.cellSize.x = free / columns;
    // New cell sizes need a reload; passing the normalized position lets the list stay about where
    // it was.
    view.ReloadData(view.NormalizedScrollPosition());
}

int WorldList::GetNumberOfCells(CollectionViewBase&) { return count_; }

CollectionViewCell* WorldList::GetCellView(CollectionViewBase& view, int place, int /*cell*/) {
    CollectionViewCell* cell = row ? view.GetCellView(*row) : nullptr;
    if (cell) cell->SetData(item_(size_t(place)));
    return cell;
}

}  // namespace QuveloWorld
