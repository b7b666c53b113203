/*
 * Passes a tap on a cell up to the popup above it, which decides what is chosen, and shows the
 * outcome when the selection changes. The cell doesn't mark itself on a tap.
 */
#include "module/app/media-editor/panels/CameraRenderedContentCellView.h"

#include "engine/base/Record.h"
#include "module/app/media-editor/panels/DecoPopupPresenter.h"

ENGINE_COMPONENT(CameraRenderedContentCellView, "CameraRenderedContentCellView", selection, title,
                 subTitle)

void CameraRenderedContentCellView::OnClick(const engine::PointerEvent& /*event*/) {
    if (auto* popup = Object().GetAbove<DecoPopup>()) popup->OnSelectContent(this);
}

void CameraRenderedContentCellView::OnIsSelectedChanged(bool value) {
    QuveloRenderedContentCellView::OnIsSelectedChanged(value);
    if (selection) selection->SetActive(value);
}

void CameraRenderedContentCellView::Show(const engine::Ref<engine::Label>& label,
                                         const std::string& value) {
    // A template may lack the label. Where there is one, setting a text also switches it on.
    if (!label) return;
    label->text = value;
    label->Object().SetActive(true);
}
