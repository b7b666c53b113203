/*
 * Lists the colour filters of the catalogue and tries each chosen one on the picture at once
 * through the filter controller. OnOpened remembers the filter it finds in before_, and that value
 * then serves Save as the comparison and Cancel as the way back. Without a controller before_
 * stays empty, nothing is listed, and the buttons do no more than close.
 */
#include "module/app/media-editor/panels/DecoFilterPresenter.h"

#include "engine/base/Record.h"
#include "module/app/media-editor/panels/CameraRenderedContentCellView.h"

ENGINE_COMPONENT(DecoFilterPresenter, "DecoFilterPresenter", decoType, collectionView, cellTemplate)
ENGINE_CALLS(DecoFilterPresenter, OnClearFilter, Save, Cancel)

void DecoFilterPresenter::OnOpened() {
    if (!controller) controller = KivraAdapter::Get<IFilterController>();
    DecoPopupPresenter::OnOpened();
    if (!controller) return;
    before_ = controller->Filter();
    Start(List(*this));
}

engine::Routine DecoFilterPresenter::List(engine::Ref<DecoFilterPresenter> self) {
    Loading::LoadingScope overlay("DecoFilterPresenter");
    auto contents = co_await FindCatalogue("LUT");
    engine::Json names = co_await FetchProperty("FILTER_PROPERTIES");
    self->Contents = std::move(contents);
    // Stored before the cells are refreshed, because GetCellView takes their titles from it.
    self->names_ = names["json"];
    self->RefreshCells();
    self->ShowPresent(true);
}

Quvelo::UI::CollectionViewCell* DecoFilterPresenter::GetCellView(
    Quvelo::UI::CollectionViewBase& scroller, int dataIndex, int cellIndex) {
    auto* cell = DecoPopupPresenter::GetCellView(scroller, dataIndex, cellIndex);
    if (auto* shown = dynamic_cast<CameraRenderedContentCellView*>(cell)) {
        const QuveloContent& content = *shown->Data();
        std::string name = names_[content.id]["name"].AsText();
        // A filter that the service has no name for shows its catalogue title.
        shown->SetTitle(name.empty() ? content.title : name);
    }
    return cell;
}

void DecoFilterPresenter::Apply(const Content& content, const Asset& asset) {
    controller->SetFilter({content->id, asset.Get<engine::Texture>()});
}

void DecoFilterPresenter::OnClearFilter() {
    if (!before_ || IsClosing()) return;
    controller->SetFilter({});
    collectionView->SetSelectedIndex(-1);
}

void DecoFilterPresenter::Save() {
    // The picture may have gone with its screen.
    if (!before_ || IsClosing()) return Close();
    ColorFilter now = controller->Filter();
    // An unchanged filter closes without a result, so HasResult stays false and OnTryingEnds puts
    // the old dirty flag back.
    if (now == before_) return Close();
    Close(std::make_shared<QuveloContent>(QuveloContent::Default(now.id, {})));
}

void DecoFilterPresenter::Cancel() {
    // Goes back before Close, so that the dirty flag is restored after the last change to the
    // picture.
    if (before_ && !IsClosing()) controller->SetFilter(*before_);
    Close();
}
