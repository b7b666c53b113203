/*
 * Feeds a list of tabs from two parallel vectors, the keywords and their marks for new ones. The
 * list asks this class, as its delegate, for the number of tabs, each tab's width and its filled
 * cell. Choosing a tab clears its mark twice: the cell hides its icon, and the row forgets the
 * mark so that a refilled cell does not show it again.
 */
#include "module/app/widgets/KeywordCollectionView.h"

#include "engine/base/Record.h"
#include "engine/ui/Label.h"
#include "module/QUVELO.API/catalogue/QuveloKeywords.h"

using Quvelo::UI::CollectionView;
using Quvelo::UI::CollectionViewBase;

ENGINE_COMPONENT(KeywordCollectionViewCell, "KeywordCollectionViewCell", keywordText, newIcon)
ENGINE_COMPONENT(KeywordCollectionView, "KeywordCollectionView", cell, margin, SelectedIndexChanged)

void KeywordCollectionViewCell::RefreshCellView() {
    keywordText->text = QuveloKeywords::Get(Data());
}

void KeywordCollectionViewCell::OnIsSelectedChanged(bool value) {
    CollectionViewCellOf::OnIsSelectedChanged(value);
    // Only ever hides; showing the icon is up to GetCellView, which knows the row's marks.
    if (value && newIcon) newIcon->SetActive(false);
}

void KeywordCollectionView::OnCreate() {
    // This cell is the pattern for the tabs and serves for measuring, so it must not be seen
    // itself.
    cell->Object().SetActive(false);
    View().SetDelegate(this);
    View().SetCellViewSizeDelegate(this);
    View().SelectedIndexChanged.Add(*this, [this] {
        // No selection is -1, which becomes a huge number as size_t and so fails the check below.
        auto chosen = size_t(SelectedIndex());
        if (chosen < isNew_.size()) isNew_[chosen] = false;
        SelectedIndexChanged.Raise();
    });
}

CollectionView& KeywordCollectionView::View() const { return *Object().Get<CollectionView>(); }

void KeywordCollectionView::SetKeywords(std::vector<std::string> keywords,
                                        std::vector<bool> isNew) {
    keywords_ = std::move(keywords);
    isNew_ = std::move(isNew);
    // Comes after both vectors are replaced, since the list reads them through the delegate calls.
    View().ReloadData();
}

int KeywordCollectionView::SelectedIndex() const { return View().SelectedIndex(); }
void KeywordCollectionView::SetSelectedIndex(int index) { View().SetSelectedIndex(index); }

std::string KeywordCollectionView::SelectedKeyword() const {
    auto chosen = size_t(SelectedIndex());
    return chosen < keywords_.size() ? keywords_[chosen] : std::string();
}

int KeywordCollectionView::GetNumberOfCells(CollectionViewBase& /*scroller*/) {
    return int(keywords_.size());
}

Quvelo::UI::CollectionViewCell* KeywordCollectionView::GetCellView(CollectionViewBase& scroller,
                                                                   int dataIndex,
                                                                   int /*cellIndex*/) {
    auto* tab = scroller.GetCellView(*cell);
    if (!tab) return nullptr;
    tab->SetData(keywords_[size_t(dataIndex)]);
    if (tab->newIcon) {
        // Set either way, because a reused cell still has the icon of its last keyword. Indices
        // past the end of isNew_ count as not new.
        tab->newIcon->SetActive(size_t(dataIndex) < isNew_.size() && isNew_[size_t(dataIndex)]);
    }
    return tab;
}

// Measures with the hidden pattern's own label, so its font and style decide the width: a name 100
// wide with the margin of 60 gives 160.
float KeywordCollectionView::GetCellViewSize(CollectionViewBase& /*scroller*/, int dataIndex) {
    engine::Label& label = *cell->keywordText;
    label.text = QuveloKeywords::Get(keywords_[size_t(dataIndex)]);
    return label.PreferredSize().x + margin;
}
