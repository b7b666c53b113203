/*
 * Deals the items of one list out to several columns and then stands between them and the real
 * delegate. Initialize fills columns_ with the item numbers and height of each column. The
 * delegate methods look up the asking view there and translate its local index into an item of the
 * whole list. When items or heights change, Initialize has to run before the columns read again,
 * as they see only what was dealt last.
 */
#include "module/QUVELO.GUI/lists/MultiCollectionView.h"

#include <algorithm>

#include "engine/base/Record.h"

ENGINE_COMPONENT(Quvelo::UI::MultiCollectionView, "Quvelo.UI.MultiCollectionView", collectionViews,
                 space, inTurn)

namespace Quvelo::UI {

void MultiCollectionView::ExcuteAllCollectionView(
    const std::function<void(CollectionView&)>& action) {
    for (const auto& column : collectionViews) {
        if (column) action(*column);
    }
}

void MultiCollectionView::OnStart() {
    ExcuteAllCollectionView([this](CollectionView& column) {
        auto& scroll = *column.Object().Get<engine::ScrollView>();
        // Emptied first, so a repeated start adds no duplicates. A column's own scroll view is
        // left out of its list.
        scroll.others.clear();
        ExcuteAllCollectionView([&](CollectionView& other) {
            if (&other != &column) {
                scroll.others.emplace_back(*other.Object().Get<engine::ScrollView>());
            }
        });
    });
}

void MultiCollectionView::Initialize() {
    columns_.clear();
    longest_ = 0;
    std::vector<CollectionView*> order;
    ExcuteAllCollectionView([&order](CollectionView& column) { order.push_back(&column); });
    if (order.empty() || !items_.Get() || !heights_.Get()) return;
    // Each column gets its entry up front, so one that receives no item is still found and filled
    // by the last cell.
    for (CollectionView* view : order) columns_[view] = {};
    int count = items_.Get()->GetNumberOfCells(*order[0]);
    for (int item = 0; item < count; ++item) {
        auto height = [this](CollectionView* each) { return columns_[each].height; };
        // Among equally short columns the first wins. Heights 50, 120 and 120 in two columns go to
        // the first, the second and again the first, giving 170 and 120.
        CollectionView* view = inTurn ? order[size_t(item) % order.size()]
                                      : *std::ranges::min_element(order, {}, height);
        Column& column = columns_[view];
        column.items.push_back(item);
        column.height += heights_.Get()->GetCellViewSize(*view, item);
        longest_ = std::max(longest_, column.height);
    }
}

const MultiCollectionView::Column* MultiCollectionView::Find(const CollectionViewBase& view) const {
    auto found = columns_.find(&view);
    return found == columns_.end() ? nullptr : &found->second;
}

int MultiCollectionView::GetNumberOfCells(CollectionViewBase& scroller) {
    const Column* column = Find(scroller);
    // One more than its items, for the space at the end. A view that was not dealt to has no
    // cells.
    return column ? int(column->items.size()) + 1 : 0;
}

CollectionViewCell* MultiCollectionView::GetCellView(CollectionViewBase& scroller, int dataIndex,
                                                     int) {
    const Column* column = Find(scroller);
    if (!column || dataIndex < 0 || !items_.Get()) return nullptr;
    auto place = size_t(dataIndex);
    if (place < column->items.size()) {
        int item = column->items[place];
        return items_.Get()->GetCellView(scroller, item, item);
    }
    // The place after the last item gets the copy of space. Without one the result is null, which
    // AskForCell takes as a missing cell.
    return place == column->items.size() && space ? scroller.GetCellView(*space) : nullptr;
}

float MultiCollectionView::GetCellViewSize(CollectionViewBase& scroller, int dataIndex) {
    const Column* column = Find(scroller);
    if (!column || dataIndex < 0 || !heights_.Get()) return 0;
    auto place = size_t(dataIndex);
    if (place < column->items.size()) {
        return heights_.Get()->GetCellViewSize(scroller, column->items[place]);
    }
    // Fills up to the longest column: with 170 and 120 the second gets 50, the first 0.
    return place == column->items.size() ? longest_ - column->height : 0;
}

}  // namespace Quvelo::UI
