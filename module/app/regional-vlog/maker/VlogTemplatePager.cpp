/*
 * Shows one page for each tag of the maker, with the tag's templates in columns. The pager gives a
 * page its tag, and the page asks the maker for the templates and shows a waiting sign, a notice
 * or the list. Sideways drags that begin on a column are handed on to the pager.
 */
#include "module/app/regional-vlog/maker/VlogTemplatePager.h"

#include "engine/base/Record.h"
#include "module/QUVELO.GUI/lists/ScrollViews.h"

ENGINE_COMPONENT(QuveloHesparo::VlogTemplatePage, "QuveloHesparo.VlogTemplatePage", list, waiting,
                 nothing)
ENGINE_COMPONENT(QuveloHesparo::VlogTemplatePager, "QuveloHesparo.VlogTemplatePager")

namespace QuveloHesparo {

/// Fingers that go sideways turn the page.
void VlogTemplatePage::OnStart() {
    auto* pager = Object().GetAbove<VlogTemplatePager>();
    auto& columns = *list->Object().Get<Quvelo::UI::MultiCollectionView>();
    columns.ExcuteAllCollectionView([pager](Quvelo::UI::CollectionView& column) {
        auto& scroll = *column.Object().Get<DirectionScrollView>();
        scroll.nextBeginDragHandler = [pager](const auto& event) { pager->OnDragBegin(event); };
        scroll.nextDragHandler = [pager](const auto& event) { pager->OnDrag(event); };
        scroll.nextEndDragHandler = [pager](const auto& event) { pager->OnDragEnd(event); };
    });
}

void VlogTemplatePage::TellWhyEmpty(Arrival arrival, std::function<void()> askAgain) {
    waiting->SetActive(arrival == Arrival::Waits);
    nothing->Object().SetActive(arrival != Arrival::Waits);
    nothing->Tell(arrival, "VLOG_NO_TEMPLATES", std::move(askAgain));
}

void VlogTemplatePage::RefreshView() {
    auto* maker = VLogController::Instance();
    if (!maker || !Data() || Data()->empty()) return;
    isMissing_ = false;
    TellWhyEmpty(Arrival::Waits, {});
    // Emptied at once, so the templates of the tag shown before don't stay while this one is
    // awaited.
    list->SetData({});
    templates_.Ask(maker->GetTemplates(*Data()), [this](const auto& templates) {
        isMissing_ = !templates;
        // After a failure the notice can call RefreshView, which starts again from the waiting
        // state.
        TellWhyEmpty(templates ? Arrival::HasCome : Arrival::HasFailed, [this] { RefreshView(); });
        if (!templates || templates->empty()) return;
        // TellWhyEmpty shows the notice for every answer, so it has to be hidden again once there
        // are templates.
        nothing->Object().SetActive(false);
        list->SetData(*templates);
    });
}

void VlogTemplatePage::OnActive() {
    SwipeablePageView::OnActive();
    // A failed request is made again when the user comes back to the page.
    if (isMissing_) RefreshView();
}

bool VlogTemplatePager::IsValidIndex(int index) {
    auto* maker = VLogController::Instance();
    return maker && index >= 0 && size_t(index) < maker->Tags().size();
}

std::string VlogTemplatePager::GetData(int index) {
    // An index out of range gives an empty tag, which RefreshView passes over.
    return IsValidIndex(index) ? VLogController::Instance()->Tags()[size_t(index)].tag : "";
}

}  // namespace QuveloHesparo
