/*
 * Fills a list with the outfits of a QuveloCharacterCoordi, behind one leading cell of another
 * kind. SetCoordi stores the record and reloads the view, which asks back through GetNumberOfCells
 * and GetCellView. An outfit's cell finds the list above it in ShowMore and raises the list's
 * event with its slot id.
 */
#include "module/app/studio/shop/CoordiCollectionView.h"

#include "engine/base/Record.h"
#include "module/QUVELO.Assets/TextureDownloaderExtensions.h"

ENGINE_COMPONENT(CoordiCollectionViewCell, "CoordiCollectionViewCell", image)
ENGINE_CALLS(CoordiCollectionViewCell, ShowMore)
ENGINE_COMPONENT(CoordiCollectionView, "CoordiCollectionView", customCell, cellTemplate)

void CoordiCollectionViewCell::RefreshCellView() {
    if (!Data()) return;
    const engine::Color32 clear{0, 0, 0, 0};
    TextureDownloaderExtensions::SetTextureFromUrl(*image, Data()->coordiPic, clear);
}

void CoordiCollectionViewCell::ShowMore() {
    auto* list = Object().GetAbove<CoordiCollectionView>();
    if (list && Data()) list->more.Raise(Data()->coordiSlotId);
}

void CoordiCollectionView::OnStart() {
    customCell->Object().SetActive(false);
    cellTemplate->Object().SetActive(false);
    View().SetDelegate(this);
}

void CoordiCollectionView::SetCoordi(QuveloCharacterCoordi coordi) {
    coordi_ = std::move(coordi);
    View().ReloadData();
}

int CoordiCollectionView::GetNumberOfCells(Quvelo::UI::CollectionViewBase&) {
    // The leading cell is counted too: 3 outfits give 4 cells, and no outfits still give 1.
    return int(coordi_.coordiList.size()) + 1;
}

Quvelo::UI::CollectionViewCell* CoordiCollectionView::GetCellView(
    Quvelo::UI::CollectionViewBase& scroller, int dataIndex, int) {
    Quvelo::UI::CollectionViewCell* cell = nullptr;
    if (dataIndex == 0) {
        cell = scroller.GetCellView(*customCell);
    } else {
        auto* outfit = scroller.GetCellView(*cellTemplate);
        // Shifted by the leading cell, so index 1 is outfit 0.
        const auto& coordi = coordi_.coordiList.at(size_t(dataIndex) - 1);
        // The cell gets its own copy, which outlives the list that SetCoordi replaces.
        outfit->SetData(std::make_shared<const QuveloCharacterCoordiModel>(coordi));
        cell = outfit;
    }
    // OnStart switched the templates off, so a cell made from one has to be switched on.
    cell->Object().SetActive(true);
    return cell;
}
