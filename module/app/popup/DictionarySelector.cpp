/*
 * Shows a map as a list of key and value rows and closes with the pair that is tapped. OnStart
 * copies the map into a vector, as the list asks for cells by number; each cell receives its pair
 * and passes it to the selector above when chosen.
 */
#include "module/app/popup/DictionarySelector.h"

#include "engine/base/Record.h"

ENGINE_COMPONENT(DictionaryCollectionViewCell, "DictionaryCollectionViewCell", titleText,
                 subTitleText)
ENGINE_CALLS(DictionaryCollectionViewCell, Choose)
ENGINE_COMPONENT(DictionarySelectorController, "DictionarySelectorController", titleText,
                 cellTemplete, collectionView)

void DictionaryCollectionViewCell::RefreshCellView() {
    if (titleText) titleText->text = Data().first;
    if (subTitleText) subTitleText->text = Data().second;
}

void DictionaryCollectionViewCell::Choose() {
    auto* selector = Object().GetAbove<DictionarySelectorController>();
    if (selector) selector->Close(Data());
}

void DictionarySelectorController::OnStart() {
    PopupBase::OnStart();
    // In the map's order, by key; later changes to Data don't show.
    keyValues_.assign(Data.begin(), Data.end());
    if (titleText && !Title.empty()) titleText->text = Title;
    if (cellTemplete) cellTemplete->Object().SetActive(false);
    // Comes last, so that rows and template are ready whenever the list asks for cells.
    if (collectionView) collectionView->SetDelegate(this);
}

Quvelo::UI::CollectionViewCell* DictionarySelectorController::GetCellView(
    Quvelo::UI::CollectionViewBase& scroller, int dataIndex, int) {
    auto* cell = scroller.GetCellView(*cellTemplete);
    cell->SetData(keyValues_.at(size_t(dataIndex)));
    return cell;
}
