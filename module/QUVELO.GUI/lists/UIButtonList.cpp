/*
 * Shows a strip of button cells through a collection view and switches between them by toggles
 * that share one group. Initialize picks the full or the shorter set of cells and keeps it in
 * `active_`, from which the delegate methods then answer the view. Select looks among the cells
 * below the view, so it needs Initialize first.
 */
#include "module/QUVELO.GUI/lists/UIButtonList.h"

#include <algorithm>

#include "engine/base/Log.h"
#include "engine/base/Record.h"
#include "engine/ui/UiRect.h"
#include "module/QUVELO.GUI/screen/QuveloScreen.h"

ENGINE_RECORD(UIButtonList, collectionView, marginForWidth, cells, partCells)

using Quvelo::UI::CollectionViewBase;

// Measures all of `cells`, also when asked about the five of `partCells`. On a canvas 760 wide
// with spacing 10, a widest label of 90 and a margin of 20, seven cells get a share of (760 - 60)
// / 7 = 100, less than 110, and don't fit. Five get 144, so each is 110 wide and the strip 590.
UIButtonList::Sizes UIButtonList::GetSuitableSizes(int count) const {
    float widest = 0;
    for (const auto& cell : cells) widest = std::max(widest, cell->PreferredWidth());
    float gaps = collectionView->spacing.x * float(count - 1);
    float share = (QuveloScreen::BaseCanvasWidth - gaps) / float(count);
    float cell = std::min(share, widest + marginForWidth);
    return {share >= widest + marginForWidth, cell * float(count) + gaps, cell};
}

void UIButtonList::Initialize() {
    active_ = cells;
    if (marginForWidth > 0) {
        Sizes sizes = GetSuitableSizes(7);
        if (!sizes.fits) {
            sizes = GetSuitableSizes(5);
            active_ = partCells;
        }
        auto& rect = engine::UiRect::Of(collectionView->Object());
        engine::RectForm form = rect.Form();
        form.size.x = sizes.view;
        rect.SetForm(form);
        collectionView->cellSize.x = sizes.cell;
    } else {
        // Without a margin each cell keeps its own size, which the view asks of GetCellViewSize.
        collectionView->SetCellViewSizeDelegate(this);
    }
    cellNames_.clear();
    for (const auto& cell : active_) {
        // These are only the patterns that GetCellView hands to the view, so they are hidden
        // themselves.
        cell->Object().SetActive(false);
        // Spacers get no index: with A, EmptyLeft and B, Select(1) means B.
        if (!cell->Object().name.starts_with("Empty")) cellNames_.push_back(cell->Object().name);
    }
    group_ = collectionView->Object().GetOrAdd<engine::ToggleGroup>();
    collectionView->SetDelegate(this);
    // Comes last, since the view's questions are answered from `active_` and `group_`.
    collectionView->ReloadData();
}

int UIButtonList::GetNumberOfCells(CollectionViewBase&) { return int(active_.size()); }

Quvelo::UI::CollectionViewCell* UIButtonList::GetCellView(CollectionViewBase& scroller,
                                                          int dataIndex, int) {
    ButtonCellView* cell = scroller.GetCellView(*active_.at(size_t(dataIndex)));
    auto* toggle = cell ? cell->Object().GetBelow<engine::Toggle>(true) : nullptr;
    // A finger chooses as well.
    if (toggle) toggle->group = group_;
    return cell;
}

float UIButtonList::GetCellViewSize(CollectionViewBase& scroller, int dataIndex) {
    engine::Vector2 size = engine::UiRect::Of(active_.at(size_t(dataIndex))->Object()).Form().size;
    bool isRow = scroller.scrollDirection == CollectionViewBase::ScrollDirectionEnum::Horizontal;
    return isRow ? size.x : size.y;
}

void UIButtonList::Select(int index) {
    // Throws for an index outside the names.
    const std::string& name = cellNames_.at(size_t(index));
    auto shown = collectionView->Object().GetAllBelow<ButtonCellView>();
    auto found = std::ranges::find_if(
        shown, [&name](ButtonCellView* cell) { return cell->Object().name.starts_with(name); });
    if (found == shown.end()) {
        engine::Log::Info("Select() button is null " + std::to_string(index));
        return;
    }
    // Also what is on already is told anew.
    group_->allowsNone = true;
    // Turning on a toggle that is on already would change nothing, so the lit one goes out first.
    // The group has to allow none for that moment.
    if (engine::Toggle* before = group_->On()) before->SetOn(false);
    group_->allowsNone = false;
    if (auto* toggle = (*found)->Object().GetBelow<engine::Toggle>()) toggle->SetOn(true);
}
