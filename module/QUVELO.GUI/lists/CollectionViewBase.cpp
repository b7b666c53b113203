/*
 * Runs the part of a list that does not depend on its layout: cells come from the delegate, are
 * reused when their item leaves, and carry a mark for the selection. AskForCell turns a cell index
 * into an item and fills in the cell, while RecycleCell undoes that and stores the cell for
 * FindOrCopy. The selection is kept twice, as an index in the view and as a flag in the cells.
 * Their two setters call each other, and both write their own value before the call so that the
 * equality checks end the round.
 */
#include <algorithm>

#include "engine/base/Log.h"
#include "engine/base/Record.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Button.h"
#include "engine/ui/UiRect.h"
#include "module/QUVELO.GUI/lists/CollectionView.h"

ENGINE_ENUM(Quvelo::UI::CollectionViewBase::ScrollDirectionEnum, Vertical, Horizontal)
ENGINE_ENUM(Quvelo::UI::CollectionViewBase::ScrollbarVisibilityEnum, OnlyIfNeeded, Always, Never)
ENGINE_RECORD(Quvelo::UI::CollectionViewBase, scrollDirection, scrollbarVisibility, selectable,
              allowUnselected, padding, SelectedIndexChanged)
ENGINE_RECORD(Quvelo::UI::CollectionViewCell, cellIdentifier, clickable, canMultipleClick)

namespace Quvelo::UI {

// --- Cells -----------------------------------------------------------------------------------------

CollectionViewBase* CollectionViewCell::View() const { return collectionView_.Get(); }

void CollectionViewCell::SetActive(bool active) {
    active_ = active;
    OnActiveChanged(active);
}

void CollectionViewCell::SetSelected(bool value) {
    CollectionViewBase* view = View();
    bool takesPart = view && view->selectable;
    if (value == isSelected_) {
        if (value && canMultipleClick && takesPart) view->SelectedIndexChanged.Raise();
        return;
    }
    // Without a view that is selectable the flag stays as it was, and no one is told.
    if (!takesPart) return;
    bool isTheOne = view->SelectedIndex() == dataIndex;
    // The chosen cell refuses to be unselected here. A cell that loses its place to another
    // passes, because the view's index has already moved on by then.
    if (!value && !view->allowUnselected && isTheOne) return;
    isSelected_ = value;
    if (value) {
        view->SetSelectedIndex(dataIndex);
    } else if (isTheOne) {
        view->SetSelectedIndex(-1);
    }
    // Who heard of it may have read the list anew: then this cell shows another item.
    OnIsSelectedChanged(isSelected_);
}

void CollectionViewCell::Recycle() {
    // The flag is cleared directly further down, not through SetSelected, which could refuse or
    // set the view's index to -1. So the choice outlives the cell that showed it.
    cellIndex = dataIndex = 0;
    SetActive(false);
    isSelected_ = false;
    OnIsSelectedChanged(false);
}

void CollectionViewCell::OnClick(const engine::PointerEvent&) {
    if (!clickable) return;
    bool canUnselect = View() && View()->allowUnselected;
    // Flips the cell only where unselecting is allowed. Otherwise a click asks for true each time,
    // which on a chosen cell does nothing unless canMultipleClick is set.
    SetSelected(!canUnselect || !isSelected_);
}

void CollectionViewCell::OnIsSelectedChanged(bool value) {
    if (auto* toggle = Object().Get<engine::Toggle>()) toggle->SetOn(value);
}

// --- Their view ------------------------------------------------------------------------------------

void CollectionViewBase::SetDelegate(ICollectionViewDelegate* source) {
    delegate_ = source;
    // Only marks the list to be read; no cell is asked for here.
    reloadData_ = true;
}
void CollectionViewBase::SetCellViewSizeDelegate(ICollectionViewCellViewSizeDelegate* source) {
    sizes_ = source;
    reloadData_ = true;
}

int CollectionViewBase::NumberOfCells() {
    return delegate_.Get() ? delegate_.Get()->GetNumberOfCells(*this) : 0;
}

void CollectionViewBase::SetSelectedIndex(int value) {
    if (value == selectedIndex_) return;
    // Must be set before the cells hear of it. Going from 2 to 5, cell 2 then sees 5 as the index,
    // so it neither refuses nor resets the index to -1.
    selectedIndex_ = value;
    // Walks over a copy, since a cell's reaction may change the active cells during the loop.
    for (CollectionViewCell* cell : std::vector(activeCellViews_)) {
        cell->SetSelected(value == cell->dataIndex);
    }
    SelectedIndexChanged.Raise();
}

CollectionViewCell* CollectionViewBase::FindOrCopy(CollectionViewCell& original) {
    auto found = std::ranges::find(recycledCellViews_, original.cellIdentifier,
                                   &CollectionViewCell::cellIdentifier);
    if (found != recycledCellViews_.end()) {
        CollectionViewCell* cell = *found;
        // Taken out of the store, so that it can't be handed out twice.
        recycledCellViews_.erase(found);
        return cell;
    }
    engine::SceneObject& copy = engine::Instantiate(original.Object(), container_.Get());
    auto* cell = copy.Get<CollectionViewCell>();
    // Set once for a copy; a recycled cell still has it.
    if (cell) cell->collectionView_ = *this;
    return cell;
}

CollectionViewCell* CollectionViewBase::AskForCell(int cellIndex) {
    int count = NumberOfCells();
    if (count <= 0) return nullptr;
    // Cell indices may run past the items: with 3 items, cell 7 shows item 1. The check above also
    // keeps the divisor from being 0.
    int dataIndex = cellIndex % count;
    CollectionViewCell* cell = delegate_.Get()->GetCellView(*this, dataIndex, cellIndex);
    if (!cell) {
        // Warns on the first miss only, as long as the flag stays set.
        if (!std::exchange(missesCells_, true)) {
            engine::Log::Warning("a list got no cell for its item " + std::to_string(dataIndex));
        }
        return nullptr;
    }
    cell->cellIndex = cellIndex;
    cell->dataIndex = dataIndex;
    cell->SetActive(true);
    cell->Object().SetActive(true);
    // Needs dataIndex from above. For the chosen item the view finds its index unchanged, so the
    // mark comes back without the event.
    if (selectable) cell->SetSelected(dataIndex == selectedIndex_);
    return cell;
}

void CollectionViewBase::RecycleCell(size_t active) {
    CollectionViewCell* cell = activeCellViews_[active];
    // Listeners still find the cell's old indices here. At the second event below they are 0 and
    // the cell is inactive.
    cellViewWillRecycle.Raise(*cell);
    activeCellViews_.erase(activeCellViews_.begin() + ptrdiff_t(active));
    recycledCellViews_.push_back(cell);
    cell->Object().SetActive(false);
    cell->Recycle();
    cellViewVisibilityChanged.Raise(*cell);
}

void CollectionViewBase::RecycleAllCells() {
    while (!activeCellViews_.empty()) RecycleCell(0);
}

void CollectionViewBase::RefreshActiveCellViews() {
    for (size_t i = 0; i < activeCellViews_.size(); ++i) activeCellViews_[i]->RefreshCellView();
}

void CollectionViewBase::Clear(std::vector<CollectionViewCell*>& cells) {
    // The list is emptied before the first cell is destroyed, so whatever runs meanwhile finds no
    // dying cells in it.
    for (CollectionViewCell* cell : std::exchange(cells, {})) DestroyNow(cell->Object());
}
void CollectionViewBase::ClearAll() {
    ClearActive();
    ClearRecycled();
}

}  // namespace Quvelo::UI
