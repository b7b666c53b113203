/*
 * Keeps the strip of cells and one layer of the film in step with each other. Cells draw nothing
 * by themselves: they ask the panel above them to fill them and report their taps to it. A
 * selection in the strip goes through Select to the editor, while a move of the film goes through
 * Follow, which may select in the strip in turn.
 */
#include "module/app/regional-vlog/result/ItemPanel.h"

#include "engine/base/Record.h"
#include "module/app/regional-vlog/result/VlogResultController.h"

ENGINE_COMPONENT(QuveloHesparo::ItemCell, "QuveloHesparo.ItemCell", cellIdentifier, icon, text)
ENGINE_RECORD(QuveloHesparo::ItemPanel, strip, cell)

namespace QuveloHesparo {

void ItemCell::RefreshCellView() {
    if (FilmItem* item = Data().Get()) Object().GetAbove<ItemPanel>()->Fill(*this, *item);
}

void ItemCell::OnClick(const engine::PointerEvent& event) {
    CollectionViewCellOf::OnClick(event);
    if (FilmItem* item = Data().Get()) Object().GetAbove<ItemPanel>()->OnTapped(*item);
}

void ItemPanel::OnCreate() {
    cell->Object().SetActive(false);
    strip->SetDelegate(this);
    strip->SelectedIndexChanged.Add(*this, [this] { Select(); });
}

void ItemPanel::OnFilm() {
    Film().moved.Add(*this, [this] { Follow(); });
    // The panels share these fingers, so only one that is switched on may answer them.
    Editor().Fingers().edited.Add(*this, [this] {
        if (Object().Active()) OnEdited();
    });
}

void ItemPanel::OnOpen() {
    strip->ReloadData();
    seen_.assign(Items().size(), false);
    // Select also hangs on SelectedIndexChanged, so it is called by hand only where the index
    // stays as it was.
    if (strip->SelectedIndex() < 0 && !Items().empty()) return strip->SetSelectedIndex(0);
    Select();
}

int ItemPanel::GetNumberOfCells(Quvelo::UI::CollectionViewBase& /*scroller*/) {
    return Editor().HasFilm() ? int(Items().size()) : 0;
}
Quvelo::UI::CollectionViewCell* ItemPanel::GetCellView(Quvelo::UI::CollectionViewBase& scroller,
                                                       int dataIndex, int /*cellIndex*/) {
    auto* shown = scroller.GetCellView(*cell);
    shown->Object().SetActive(true);
    shown->SetData(engine::Ref<FilmItem>(*Items().at(size_t(dataIndex))));
    return shown;
}

FilmItem* ItemPanel::Selected() const {
    int index = strip->SelectedIndex();
    auto items = Items();
    return index >= 0 && size_t(index) < items.size() ? items[size_t(index)] : nullptr;
}

void ItemPanel::Select() {
    Editor().Select(Selected());
    OnSelected();
}

void ItemPanel::OnEdited() { Editor().SetChanged(true); }

void ItemPanel::OnTapped(FilmItem& item) {
    Film().Pause();
    // time.on is in milliseconds, Seek takes seconds: 2500 becomes 2.5.
    Film().Seek(item.time.on / 1000.0);
}

void ItemPanel::Follow() {
    if (!Object().Active()) return;
    auto items = Items();
    seen_.resize(items.size());
    int come = -1;
    for (size_t i = 0; i < items.size(); ++i) {
        bool isSeen = items[i]->time.Has(Film().Time());
        // Only an item that has just come into view counts, and the lowest index wins. With seen_
        // {true, false} and the film now in item 1 alone, come is 1. An item that merely stays in
        // view leaves the user's own selection alone.
        if (isSeen && !seen_[i] && come < 0) come = int(i);
        seen_[i] = isSeen;
    }
    if (come >= 0 && Editor().IsMoving()) strip->SetSelectedIndex(come);
}

}  // namespace QuveloHesparo
