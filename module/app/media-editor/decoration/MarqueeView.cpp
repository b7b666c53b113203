/*
 * Shows a title in a label, or, when it is too wide, lets it run as a row of single letters in a
 * collection view. SetTitle chooses between the two and fills letters_ and widths_, which the view
 * asks for cell by cell after ReloadData. OnStart has to register the delegates for that, and
 * OnFrame moves the row on.
 */
#include "module/app/media-editor/decoration/MarqueeView.h"

#include "engine/base/Record.h"
#include "engine/base/Text.h"
#include "engine/base/Time.h"

ENGINE_COMPONENT(MarqueeView, "MarqueeView", collectionView, cellTemplate, fps)

using Quvelo::UI::CollectionViewBase;

void MarqueeView::SetTitle(const std::string& title) {
    engine::Label& label = Title();
    label.text = title;
    // Measured after the text is set. The label keeps its text even when transparent, since
    // SetVisible reads it there.
    bool isMoving = collectionView && label.PreferredSize().x > label.Rect().Width();
    label.color = {1, 1, 1, isMoving ? 0.0F : 1.0F};
    letters_.clear();
    if (isMoving) {
        // With a gap before it begins again.
        std::string round = title + "     ";
        for (auto letter : engine::Text::SplitElements(round)) letters_.emplace_back(letter);
        // Measured from the same text, gap included, so that each width belongs to the letter with
        // its index.
        widths_ = label.Advances(round);
    }
    if (!collectionView) return;
    collectionView->Object().SetActive(isMoving);
    if (isMoving) collectionView->ReloadData();
}

void MarqueeView::SetVisible(bool isVisible) {
    bool hasTitle = !engine::Text::Trim(Title().text).empty();
    Object().Parent()->SetActive(isVisible && hasTitle);
}

void MarqueeView::OnStart() {
    if (!collectionView) return;
    collectionView->SetDelegate(this);
    collectionView->SetCellViewSizeDelegate(this);
}

void MarqueeView::OnFrame() {
    if (letters_.empty()) return;
    sinceStep_ += engine::Time::Delta();
    // At an fps of 10 it moves 2 units each 0.1 seconds. Time left over is dropped, so a slow
    // frame makes one step, not several.
    if (sinceStep_ * float(fps) < 1) return;
    constexpr float step = 2;
    sinceStep_ = 0;
    collectionView->SetScrollPosition(collectionView->ScrollPosition() + step);
}

int MarqueeView::GetNumberOfCells(CollectionViewBase&) { return int(letters_.size()); }

Quvelo::UI::CollectionViewCell* MarqueeView::GetCellView(CollectionViewBase& scroller,
                                                         int dataIndex, int /*cellIndex*/) {
    auto* cell = cellTemplate ? scroller.GetCellView(*cellTemplate) : nullptr;
    if (!cell) return nullptr;
    if (cell->label) cell->label->text = letters_[size_t(dataIndex)];
    cell->Object().SetActive(true);
    return cell;
}

float MarqueeView::GetCellViewSize(CollectionViewBase&, int dataIndex) {
    return size_t(dataIndex) < widths_.size() ? widths_[size_t(dataIndex)] : 0;
}
